#pragma once

#include <memory>
#include <optional>

#include "map/SagaAvatarController.h"
#include "map/SagaMapView.h"

// The content of one map: its view, which is there only while the map has the screen, and its faces. Map flows own it
// for their whole life; others hang their own things on ContentRoot.
class MapContentController final : public SagaAvatarController::IDotPositions {
public:
    MapContentController(MapIdentifier map, std::shared_ptr<const IMapStreamerCollection> collection)
        : map(map), collection(std::move(collection)) {}
    // The faces let go of the view. If it still exists, it is destroyed together with the scene.
    ~MapContentController() override { avatars.DetachFromDotProvider(); }

    Event<MapDotBase&> DotClicked;

    void CreateViews(SagaAvatarController::IAvatarInfoProvider& avatarInfos, std::optional<int> maxAvailableLevel);
    void DestroyViews();
    void Refresh();  // shows the present state of dots and faces

    // Without a view, the dot or movement is remembered for the next view.
    void JumpToDot(int dotIndex);
    Routine PanToDot(int dotIndex, float duration, Curve curve = {});

    MapIdentifier GetMapIdentifier() const { return map; }
    SagaMapView* MapView() const { return view.Get(); }
    SagaAvatarController& Avatars() { return avatars; }
    SceneObject* ContentRoot() const override;      // null without a view
    vec3 DotPosition(int dotIndex) const override;  // the same
    std::span<const vec2> DotsToLeaveVisible() const override;

private:
    MapIdentifier map;
    std::shared_ptr<const IMapStreamerCollection> collection;
    SagaAvatarController avatars;
    Handle<SagaMapView> view;
    int currentFocusedDotIndex = 0;
    Subscription dotClicked;
};
