#include "map/SagaMapView.h"

#include <algorithm>

vec2 SagaMapView::CalculateViewSizeForScreen(vec2 screen) const {
    if (screen.x <= 0 || screen.y <= 0) return OriginalSize();
    const float aspect = screen.x / screen.y;
    const float seen = std::max(height * aspect, width);
    return {seen, seen / aspect};
}

void SagaMapView::ViewWillAppear() {
    if (!Streamer().IsInitialized()) Streamer().Initialize(map, MapStreamerCollection());
}
