#pragma once

#include <limits>
#include <map>
#include <optional>
#include <string>

#include "base/Curve.h"
#include "cloud/sync/CloudUser.h"
#include "runtime/Routine.h"
#include "runtime/SingletonAsset.h"
#include "ui/UIElement.h"

class IAvatarDataRetriever;

// A face in a frame beside a dot. The frame stands on the side where there is room.
class MapAvatar final : public Component {
public:
    enum class BackgroundSide : int { Left = 0, None = 1, Right = 2 };

    static void Describe(Description<MapAvatar>& type);

    void Initialize(const IAvatarDataRetriever& retriever, std::optional<CloudUser> user);
    const std::optional<CloudUser>& User() const { return user; }
    SceneObject* FramePivot() const { return pivot.Get(); }

    void UpdateFromLocalPosition(vec3 position);
    void StandBeside(vec3 dot);  // the frame does, wherever the face is
    void StandAbove();
    Routine AnimateFrameAbove();
    Routine AnimateFrameBeside();
    Routine AnimateToLocalPosition(vec3 target, Curve curve);

    // Other modules can attach small pictures to the face, one of each type.
    void AddAdditionalIcon(const std::string& type, const SceneObject& icon);
    void RemoveAdditionalIcon(const std::string& type);

private:
    struct Place {
        BackgroundSide side;
        vec3 ofPivot;
    };
    Place PlaceOn(BackgroundSide side) const;
    Place PlaceBeside(vec3 dot) const;
    void ShowAt(const Place& place);
    void ShowTail(BackgroundSide side);

    const IAvatarDataRetriever* retriever = nullptr;
    std::optional<CloudUser> user;
    Handle<SceneObject> backgroundLeft, backgroundRight, backgroundNone, pivot;
    float height = 0;  // of the frame over the dot
    Handle<UIElement> additionalIconsLayout;
    std::map<std::string, Handle<SceneObject>> additionalIcons;
};

// What faces ask of their map.
class IAvatarDataRetriever {
public:
    virtual ~IAvatarDataRetriever() = default;
    virtual MapAvatar::BackgroundSide DetermineSideFromLocalPosition(vec3 position) const = 0;
    virtual float DistanceToNearestDot(vec2) const { return std::numeric_limits<float>::infinity(); }
};

// How faces look and move on all maps.
class MapSystemSetup final : public SingletonAsset<MapSystemSetup> {
public:
    static constexpr std::string_view resourcePath = "Map/MapSystemSetup";
    static void Describe(auto& type) {
        type.template Extends<Asset>()
            .Field("avatarMoveCurve", &MapSystemSetup::avatarMoveCurve)
            .Field("playerAvatar", &MapSystemSetup::playerAvatar);
        type.Field("friendAvatar", &MapSystemSetup::friendAvatar)
            .Field("progressMarker", &MapSystemSetup::progressMarker);
    }
    Curve avatarMoveCurve;  // also says how long a move takes
    Handle<SceneObject> playerAvatar, friendAvatar, progressMarker;
};
