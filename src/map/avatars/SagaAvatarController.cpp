#include "map/SagaAvatarController.h"

#include <algorithm>
#include <limits>

#include "base/Lists.h"
#include "runtime/FiberHelper.h"
#include "ui/HeldInput.h"

SagaAvatarController::~SagaAvatarController() {
    dots = nullptr;
    friendsFiber->Terminate();
}

// ---- The map comes and goes

void SagaAvatarController::AttachToDotProvider(const IDotPositions& newDots, IAvatarInfoProvider& newProvider,
                                               float depth, Rect bounds) {
    dots = &newDots;
    provider = &newProvider;
    visualBounds = bounds;
    avatarRoot = &SceneObject::Create("AvatarsRoot", dots->ContentRoot());
    avatarRoot->SetLocalPosition({0, 0, depth});
    avatarRoot->SetLayer(dots->ContentRoot()->Layer());
    if (!current) current = Read();
    Rebuild();
}

void SagaAvatarController::DetachFromDotProvider() {
    avatars.clear();
    if (avatarRoot) avatarRoot->Destroy();
    avatarRoot = nullptr;
    dots = nullptr;
    provider = nullptr;
    friendsFiber->Terminate();
    AvatarsChanged.Raise();
}

void SagaAvatarController::Refresh() {
    isRefreshDue = areFriendsMoving;
    if (isPlayerMoving || areFriendsMoving || !dots) return;
    current = Read();
    Rebuild();
}

// ---- Who stands where

const SagaAvatarInfo* SagaAvatarController::State::Find(const std::string& id) const {
    const auto found = std::ranges::find(avatars, id, &std::pair<std::string, SagaAvatarInfo>::first);
    return found == avatars.end() ? nullptr : &found->second;
}

SagaAvatarController::State SagaAvatarController::Read() const {
    State state;
    if (!provider) return state;
    state.progress = provider->GetProgressMarkerDotIndex();
    if (const auto me = provider->CreateMeAvatarInfo()) state.avatars.emplace_back(ME_ID, *me);
    if (const auto user = provider->GetMe()) state.users.emplace(ME_ID, *user);
    for (auto& [user, info] : provider->CreateFriendsAvatarInfos()) {
        if (state.Find(user.cloudId)) continue;
        state.avatars.emplace_back(user.cloudId, info);
        state.users.emplace(user.cloudId, user);
    }
    return state;
}

MapAvatar* SagaAvatarController::GetAvatar(const std::string& id) const {
    const auto found = avatars.find(id);
    return found == avatars.end() ? nullptr : found->second.Get();
}

void SagaAvatarController::Rebuild() {
    for (const auto& [id, avatar] : avatars) {
        if (!avatar) continue;
        avatar->Owner().SetActive(false);  // destroyed objects are still drawn in this frame
        avatar->Owner().Destroy();
    }
    avatars.clear();
    if (progressMarker) progressMarker->Destroy();
    const auto& setup = MapSystemSetup::Instance();
    for (const auto& [id, info] : current->avatars) {
        const Handle<SceneObject> original = info.visualTemplate ? info.visualTemplate
                                             : id == ME_ID       ? setup.playerAvatar
                                                                 : setup.friendAvatar;
        if (!original) continue;
        SceneObject& object = SceneObject::Clone(*original, avatarRoot.Get());
        object.SetLayerOfTree(avatarRoot->Layer());
        MapAvatar& avatar = object.Need<MapAvatar>();
        const auto user = current->users.find(id);
        avatar.Initialize(*this, user == current->users.end() ? std::nullopt : std::optional(user->second));
        avatar.UpdateFromLocalPosition(dots->DotPosition(info.dotIndex));
        avatars[id] = &avatar;
    }
    if (setup.progressMarker) {
        progressMarker = &SceneObject::Clone(*setup.progressMarker, avatarRoot.Get());
        progressMarker->SetLayerOfTree(avatarRoot->Layer());
        PlaceMarker(current->progress);
    }
    AvatarsChanged.Raise();
}

void SagaAvatarController::PlaceMarker(int dot) {
    if (!progressMarker) return;
    progressMarker->SetActive(dot >= 0);
    if (dot >= 0) progressMarker->SetLocalPosition(dots->DotPosition(dot) + vec3(0, 0, 25));
}

MapAvatar::BackgroundSide SagaAvatarController::DetermineSideFromLocalPosition(vec3 position) const {
    if (visualBounds == Rect()) return MapAvatar::BackgroundSide::None;
    return position.x > visualBounds.x + visualBounds.width / 2 ? MapAvatar::BackgroundSide::Left
                                                                : MapAvatar::BackgroundSide::Right;
}

float SagaAvatarController::DistanceToNearestDot(vec2 place) const {
    float least = std::numeric_limits<float>::infinity();
    if (!dots) return least;
    for (const vec2 dot : dots->DotsToLeaveVisible()) least = std::min(least, glm::distance(dot, place));
    return least;
}

// ---- How they move on

// The faces that have moved to another dot. Those that appear or disappear aren't listed.
std::vector<SagaAvatarController::StateChange> SagaAvatarController::MovesTo(const State& next) const {
    std::vector<StateChange> moves;
    for (const auto& [id, info] : next.avatars) {
        const SagaAvatarInfo* before = current ? current->Find(id) : nullptr;
        if (info.walks && before && before->dotIndex >= 0 && info.dotIndex >= 0 && before->dotIndex != info.dotIndex)
            moves.push_back({id, before->dotIndex, info.dotIndex});
    }
    return moves;
}

bool SagaAvatarController::AnyAvatarsNeedMoving() const { return !MovesTo(Read()).empty(); }
bool SagaAvatarController::NeedsMoving(std::string_view id) const {
    return Contains(MovesTo(Read()), id, &StateChange::id);
}

Routine SagaAvatarController::AnimateProgressIfAny() {
    const State next = Read();
    std::vector<Routine> friends;
    Routine mine;
    for (const auto& [id, from, to] : MovesTo(next)) {
        MapAvatar* avatar = GetAvatar(id);
        if (!avatar) continue;
        if (id == ME_ID)
            mine = MovePlayer(avatar, from, to);
        else
            friends.push_back(MoveAvatar(avatar, from, to));
    }
    if (!friends.empty()) {
        // This ends an earlier walk. A refresh that waits for it would replace the faces that are about to move.
        const bool wasRefreshDue = std::exchange(isRefreshDue, false);
        friendsFiber->Start(MoveFriends(std::move(friends)));
        isRefreshDue = wasRefreshDue;
    }
    co_yield std::move(mine);
    if (!dots) co_return;  // the map was closed meanwhile, and the next one shows the move again
    PlaceMarker(next.progress);
    current = next;
}

Routine SagaAvatarController::MovePlayer(Handle<MapAvatar> avatar, int fromDot, int toDot) {
    isPlayerMoving = true;
    const HeldInput held;
    co_yield OnExit{[this] { isPlayerMoving = false; }};
    PlaceMarker(-1);
    co_yield MoveAvatar(avatar, fromDot, toDot);
}

Routine SagaAvatarController::MoveFriends(std::vector<Routine> moves) {
    areFriendsMoving = true;
    co_yield OnExit{[this] {
        areFriendsMoving = false;
        if (std::exchange(isRefreshDue, false)) Refresh();
    }};
    co_yield FiberHelper::RunParallel(std::move(moves));
}

Routine SagaAvatarController::MoveAvatar(Handle<MapAvatar> avatar, int fromDot, int toDot,
                                         AvatarMoveAnimation animation) {
    if (!dots || !avatar) return {};
    const vec3 from = dots->DotPosition(fromDot), to = dots->DotPosition(toDot);
    if (animation) return animation(avatar, from, to);
    avatar->UpdateFromLocalPosition(from);
    return avatar->AnimateToLocalPosition(to, MapSystemSetup::Instance().avatarMoveCurve);
}
