#pragma once

#include <memory>
#include <vector>

#include "map/EventEntrance.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// What always waits for the player beside the map, a row for each: how it stands, and the way there.
class EventRow final : public Component {
public:
    static void Describe(Description<EventRow>& type);

    void Show(std::shared_ptr<IEventEntrance> shown);

protected:
    void Update() override;

private:
    void Refresh();
    void OpenClicked();

    Handle<UILabel> status;
    Handle<SceneObject> playButton, lockedButton, badge;
    std::shared_ptr<IEventEntrance> entrance;
    float waited = 0;
};

class EventsView final : public UIView {
public:
    static void Describe(Description<EventsView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    std::vector<Handle<EventRow>> rows;  // by the names of their objects; the frame is as high as those that are there
    Handle<UIElement> frame, list;
    float rowHeight = 0;
};
