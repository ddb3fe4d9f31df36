#include <algorithm>

#include "engine/assets/Resources.h"
#include "map/MapStreamer.h"

MapIdentifier MapStreamerCollection::LookOf(MapIdentifier map) const {
    const auto theme = std::ranges::find(themes, map, &std::pair<MapIdentifier, MapIdentifier>::first);
    return theme == themes.end() ? map : theme->second;
}

void MapStreamerCollection::AddTheme(MapIdentifier map, MapIdentifier theme) {
    if (LookOf(map) == map) themes.emplace_back(map, theme);
}
void MapStreamerCollection::RemoveTheme(MapIdentifier map) {
    std::erase_if(themes, [map](const auto& theme) { return theme.first == map; });
}

// Finds the layout of a map. If the theme lacks one or a download is damaged, the built-in layout is used.
std::shared_ptr<MapViewSetup> MapStreamerCollection::GetMapViewSetupFromMapIdentifier(MapIdentifier map) const {
    for (const MapIdentifier look : {LookOf(map), map}) {
        const auto layout = Resources::Load<MapViewSetup>(look.Text() + "MapViewSetup");
        if (layout && !layout->dotPositions.empty() && layout->totalContentSize.x >= 1) return layout;
    }
    return nullptr;
}

std::shared_ptr<MapSettings> MapStreamerCollection::GetMapSettingsFromMapIdentifier(MapIdentifier map) const {
    for (const MapIdentifier look : {LookOf(map), map}) {
        if (auto settings = Resources::Load<MapSettings>("MapSettings/" + look.Text())) return settings;
    }
    return nullptr;
}
