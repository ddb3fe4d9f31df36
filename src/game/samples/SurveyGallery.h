#pragma once

#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

struct SurveyMetaData;
SurveyMetaData LoadSampleSurvey();  // Gallery/Survey.json

// The survey of Gallery/Survey.json, and what would be reported of it: `./play --show Gallery/Survey`.
class SurveyGallery final : public UIView {
public:
    static void Describe(Description<SurveyGallery>& type);

protected:
    void ViewDidAppear() override { Ask(); }

private:
    void AskClicked() { Ask(); }
    void Ask();

    Handle<UILabel> reports;
    std::shared_ptr<Fiber> fiber = Fiber::Of(*this);
};
