#pragma once

#include "ui/UILabel.h"
#include "ui/UIView.h"

struct UIEvent;

// Music and sounds on or off (the switches know their work), and which build this is.
class SettingsView final : public UIView {
public:
    static void Describe(Description<SettingsView>& type);

protected:
    void ViewLoad(const ViewParameters&) override;

private:
    void ButtonCloseClicked(UIEvent&) { Close(0); }

    Handle<UILabel> versionLabel, levelDatabaseLabel, configVersionLabel;
};
