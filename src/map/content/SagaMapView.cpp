#include "map/SagaMapView.h"

vec2 SagaMapView::CalculateViewSizeForScreen(vec2 screen) const {
    if (screen.x <= 0 || screen.y <= 0) return OriginalSize();
    if (height > 0) return {height * screen.x / screen.y, height};
    const float width = screen.x > screen.y ? 960 : 640;
    return {width, width * screen.y / screen.x};
}

void SagaMapView::ViewWillAppear() {
    if (!Streamer().IsInitialized()) Streamer().Initialize(map, MapStreamerCollection());
}
