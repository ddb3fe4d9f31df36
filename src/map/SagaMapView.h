#pragma once

#include "levels/LevelProxy.h"
#include "map/MapStreamer.h"
#include "ui/UIView.h"

// The screen of a map. The flow that shows it sets up its streamer. Shown by itself, it opens its map.
class SagaMapView : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>()
            .Field("map", &SagaMapView::map)
            .Field("height", &SagaMapView::height)
            .Field("width", &SagaMapView::width);
    }

    MapStreamer& Streamer() const { return *Owner().GetInTree<MapStreamer>(true); }
    vec2 CalculateViewSizeForScreen(vec2 screenSize) const override;

protected:
    void ViewWillAppear() override;

private:
    MapIdentifier map = "Main";
    float height = 0, width = 640;  // at least this much of the map is seen
};
