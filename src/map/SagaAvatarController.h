#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/Event.h"
#include "cloud/sync/CloudUser.h"
#include "map/MapAvatar.h"
#include "runtime/Fiber.h"

struct SagaAvatarInfo {
    int dotIndex = 0;
    Handle<SceneObject> visualTemplate = {};  // null for the map's usual face
    bool walks = true;                        // whether the face is seen walking to a new dot, or just appears there
};

// The faces on one map: the player's, and those of friends. It remembers where they were last seen, so that a map that
// is built anew after a level can still show how they move on.
class SagaAvatarController final : public IAvatarDataRetriever {
public:
    static constexpr std::string_view ME_ID = "me";

    // Where the dots are, and who stands where. Both are there while the map is shown.
    class IDotPositions {
    public:
        virtual ~IDotPositions() = default;
        virtual SceneObject* ContentRoot() const = 0;
        virtual vec3 DotPosition(int dotIndex) const = 0;
        virtual std::span<const vec2> DotsToLeaveVisible() const { return {}; }
    };
    class IAvatarInfoProvider {
    public:
        virtual ~IAvatarInfoProvider() = default;
        virtual std::optional<SagaAvatarInfo> CreateMeAvatarInfo() = 0;
        virtual std::optional<CloudUser> GetMe() const { return {}; }  // while he is signed in
        virtual std::vector<std::pair<CloudUser, SagaAvatarInfo>> CreateFriendsAvatarInfos() = 0;
        virtual int GetProgressMarkerDotIndex() const = 0;  // -1 for none
    };
    using AvatarMoveAnimation = std::function<Routine(Handle<MapAvatar> avatar, vec3 from, vec3 to)>;

    SagaAvatarController() = default;
    ~SagaAvatarController() override;

    Event<> AvatarsChanged;  // raised when the faces have changed

    void AttachToDotProvider(const IDotPositions& dots, IAvatarInfoProvider& provider, float depth, Rect visualBounds);
    void DetachFromDotProvider();
    void Refresh();  // updates the faces of friends that aren't moving; does nothing while the player's face moves

    MapAvatar* GetMeAvatar() const { return GetAvatar(std::string(ME_ID)); }
    MapAvatar* GetAvatar(const std::string& id) const;  // by the friend's cloud id
    SceneObject* AvatarRoot() const { return avatarRoot.Get(); }

    bool AnyAvatarsNeedMoving() const;
    bool NeedsMoving(std::string_view id) const;
    // Moves all faces that have new places at the same time. The player can't tap until his own face has arrived, but
    // doesn't wait for friends.
    Routine AnimateProgressIfAny();
    Routine MoveAvatar(Handle<MapAvatar> avatar, int fromDot, int toDot, AvatarMoveAnimation animation = {});

    MapAvatar::BackgroundSide DetermineSideFromLocalPosition(vec3 position) const override;
    float DistanceToNearestDot(vec2 place) const override;

private:
    struct State {
        std::vector<std::pair<std::string, SagaAvatarInfo>> avatars;  // the player first
        std::map<std::string, CloudUser> users;
        int progress = -1;
        const SagaAvatarInfo* Find(const std::string& id) const;
    };
    struct StateChange {
        std::string id;
        int oldDotIndex, newDotIndex;
    };
    Routine MovePlayer(Handle<MapAvatar> avatar, int fromDot, int toDot);
    Routine MoveFriends(std::vector<Routine> moves);
    State Read() const;
    std::vector<StateChange> MovesTo(const State& next) const;
    void Rebuild();
    void PlaceMarker(int dot);

    const IDotPositions* dots = nullptr;
    IAvatarInfoProvider* provider = nullptr;
    std::optional<State> current;  // as last shown
    std::map<std::string, Handle<MapAvatar>> avatars;
    Handle<SceneObject> avatarRoot, progressMarker;
    Rect visualBounds;
    bool isPlayerMoving = false, areFriendsMoving = false, isRefreshDue = false;
    std::shared_ptr<Fiber> friendsFiber = std::make_shared<Fiber>();
};
