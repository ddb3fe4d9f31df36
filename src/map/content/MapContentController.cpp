#include "map/MapContentController.h"

#include "engine/assets/Resources.h"
#include "map/avatars/PlayerAvatarMapLocation.h"
#include "ui/UIViewManager.h"

void MapContentController::CreateViews(SagaAvatarController::IAvatarInfoProvider& avatarInfos,
                                       std::optional<int> maxAvailableLevel) {
    view = &Resources::Clone("Map/" + map.Text() + "MapSagaView").Need<SagaMapView>();
    MapStreamer& streamer = view->Streamer();
    streamer.Initialize(map, *collection, maxAvailableLevel);
    UIViewManager::Instance().ShowViewInstance(*view);
    dotClicked = streamer.MapDotClicked.Subscribe([this](MapDotBase& dot) { DotClicked.Raise(dot); });
    const vec2 size = streamer.ScrollPanel().TotalContentSize();
    avatars.AttachToDotProvider(*this, avatarInfos, -30, {0, 0, size.x, size.y});
    streamer.FocusCameraOnLevel(currentFocusedDotIndex);
    if (auto* location = view->Owner().GetInTree<PlayerAvatarMapLocation>())
        location->Initialize(avatars, streamer.ScrollPanel());
}

void MapContentController::DestroyViews() {
    dotClicked = {};
    avatars.DetachFromDotProvider();
    if (view && UIViewManager::Exists()) {
        if (UIViewLayer* layer = UIViewManager::Instance().GetViewLayerWithView(*view)) layer->CloseInstantly();
    }
    view = nullptr;
}

void MapContentController::Refresh() {
    if (!view) return;
    view->Streamer().ForceRespawn();
    avatars.Refresh();
}

void MapContentController::JumpToDot(int dotIndex) {
    currentFocusedDotIndex = dotIndex;
    if (view) view->Streamer().FocusCameraOnLevel(dotIndex);
}

Routine MapContentController::PanToDot(int dotIndex, float duration, Curve curve) {
    currentFocusedDotIndex = dotIndex;
    return view ? view->Streamer().FocusCameraOnLevel(dotIndex, duration, std::move(curve)) : Routine();
}

SceneObject* MapContentController::ContentRoot() const {
    return view ? &view->Streamer().ScrollPanel().ScrollRoot() : nullptr;
}
vec3 MapContentController::DotPosition(int dotIndex) const {
    return view ? view->Streamer().DotPosition(dotIndex) : vec3(0);
}
std::span<const vec2> MapContentController::DotsToLeaveVisible() const {
    return view ? view->Streamer().DotPositions() : std::span<const vec2>();
}
