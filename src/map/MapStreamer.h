#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/scene/ObjectPool.h"
#include "map/MapDotBase.h"
#include "map/MapLayout.h"
#include "runtime/Fiber.h"
#include "ui/UIScrollablePanel.h"

template <class T>
class Overlap1DChecker;

// Finds what a map is made of. Newer assets that were downloaded are found in place of those that are built in; a theme
// has assets of its own, under its own name.
class IMapStreamerCollection {
public:
    virtual ~IMapStreamerCollection() = default;
    virtual std::shared_ptr<MapViewSetup> GetMapViewSetupFromMapIdentifier(MapIdentifier map) const = 0;  // or null
    virtual std::shared_ptr<MapSettings> GetMapSettingsFromMapIdentifier(MapIdentifier map) const = 0;
    // The first theme of a map is used until it is removed.
    virtual void AddTheme(MapIdentifier map, MapIdentifier theme) = 0;
    virtual void RemoveTheme(MapIdentifier map) = 0;
};
class MapStreamerCollection final : public IMapStreamerCollection {
public:
    std::shared_ptr<MapViewSetup> GetMapViewSetupFromMapIdentifier(MapIdentifier map) const override;
    std::shared_ptr<MapSettings> GetMapSettingsFromMapIdentifier(MapIdentifier map) const override;
    void AddTheme(MapIdentifier map, MapIdentifier theme) override;
    void RemoveTheme(MapIdentifier map) override;

private:
    MapIdentifier LookOf(MapIdentifier map) const;
    std::vector<std::pair<MapIdentifier, MapIdentifier>> themes;
};

// Turns the assets of a map into what the player scrolls through, on the object of its panel. Pictures and elements are
// there only while they are near the window, so a long map costs no more than a short one.
class MapStreamer final : public Component {
public:
    using SpawnFilter = std::function<bool(const MapElementData&)>;

    static void Describe(Description<MapStreamer>& type);
    MapStreamer();
    ~MapStreamer() override;

    Event<MapDotBase&> MapDotClicked;

    // Call this once. If the map ends at `maxAvailableLevel`, that level has the last dot, and the end piece covers the
    // rest.
    void Initialize(MapIdentifier map, const IMapStreamerCollection& collection,
                    std::optional<int> maxAvailableLevel = {}, SpawnFilter filter = {});

    bool IsInitialized() const { return checker != nullptr; }

    UIScrollablePanel& ScrollPanel() const { return Owner().Need<UIScrollablePanel>(); }
    SceneObject& SpawnedContentRoot() const { return *contentRoot; }
    std::span<const vec2> DotPositions() const { return layout->dotPositions; }
    vec3 DotPosition(int dotIndex) const;   // on the map; beyond its ends that of the last dot there
    std::vector<MapDotBase*> Dots() const;  // those near the window

    void FocusCameraOnLevel(int dotIndex);
    Routine FocusCameraOnLevel(int dotIndex, float duration, Curve curve);
    Routine FocusCameraBetweenTwoLevels(int from, int to, float duration, Curve curve);

    void ForceRespawn();  // makes every element again
    // Adds a filter. The last filter decides whether an element appears. One that was refused is asked for again after
    // it has left the window, or with ForceRespawn.
    void AddSpawnFilter(SpawnFilter filter) { filters.push_back(std::move(filter)); }
    void RemoveAllSpawnFilters() { filters.clear(); }

    float preloadMargin = 200;  // above and below the window
    bool DisableSpawning = false;

protected:
    void Update() override { SpawnOrDespawnElements(); }
    void Destroyed() override;

private:
    void CreateSegments(const MapSettings& settings, vec2 size);
    template <class Picture>
    Picture& CreateSegment(const MapSettings& settings, const std::string& name, vec3 place, float size);
    vec2 PlaceEndPiece(const MapSettings& settings, int lastDot);
    void FindElements(std::optional<int> maxAvailableLevel);
    void SpawnOrDespawnElements();
    void Spawn(const MapElementData& data);
    Routine SpawnFromBundle(const MapElementData* data);
    void Place(SceneObject& object, const MapElementData& data);
    void Despawn(const MapElementData& data);
    void ContentClicked(SceneObject& object);
    vec2 OffsetTo(float height) const;

    MapIdentifier identifier;
    std::shared_ptr<MapViewSetup> layout;
    std::map<std::string, Handle<SceneObject>, std::less<>> templates;
    std::vector<SpawnFilter> filters;
    std::unique_ptr<Overlap1DChecker<const MapElementData*>> checker;
    std::map<const MapElementData*, Handle<SceneObject>> spawned;
    std::map<const MapElementData*, std::shared_ptr<Fiber>>
        fetching;  // each holds its bundle while its element is there
    std::unique_ptr<ObjectPool> pool;
    Handle<SceneObject> contentRoot;
    Subscription clicked;
};

// On the template of a map's end: the lowest point at which it hides everything.
class RuntimeEndPiece final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>().Field("lowestFullyOpaquePosition",
                                                 &RuntimeEndPiece::lowestFullyOpaquePosition);
    }
    Handle<SceneObject> lowestFullyOpaquePosition;
};
