#include "liveops/eventmaps/quest/DailyQuestSpline.h"

#include <algorithm>
#include <cmath>

void DailyQuestSpline::Describe(Description<DailyQuestSpline>& type) {
    type.Extends<UISprite>()
        .Field("shadowOffset", &DailyQuestSpline::shadowOffset)
        .Field("shadowColor", &DailyQuestSpline::shadowColor);
}

void DailyQuestSpline::OnFill(MeshData& data) {
    Picture picture;
    if (!FindPicture(picture)) return;
    constexpr int rowsInPicture = 14, samples = 256;
    Spline2 way;
    for (const auto& point : Owner().Children()) {
        if (point->Get<UIElement>()) way.nodes.emplace_back(point->LocalPosition());
    }
    way.CalculateSegments(samples);

    const Rect uv = picture.outer;
    const vec2 tile = uv.Size() * picture.pixels, upperLeft = Size() * vec2(-0.5f, 0.5f);
    const int rows = std::max(static_cast<int>(std::round(way.SegmentsLength() / tile.y)), 1) * rowsInPicture;
    const float step = way.SegmentsLength() / static_cast<float>(rows);
    // The left and the right edge of the ribbon after this many rows.
    const auto edges = [&](int row) {
        const float position = static_cast<float>(row) * step;
        const vec2 along =
            glm::normalize(way.GetLinearPosition(position + step) - way.GetLinearPosition(position - step));
        const vec2 middle = way.GetLinearPosition(position) - upperLeft, side = vec2(-along.y, along.x) * tile.x * 0.5f;
        return std::pair(middle + side, middle - side);
    };
    auto [left, right] = edges(0);
    for (int row = 0; row < rows; ++row) {
        const auto [nextLeft, nextRight] = edges(row + 1);
        const float low = uv.y + uv.height * static_cast<float>(row % rowsInPicture) / rowsInPicture,
                    high = low + uv.height / rowsInPicture;
        for (const vec2 corner : {nextRight, right, left, nextLeft}) data.verts.emplace_back(corner, 0);
        for (const vec2 corner : {vec2(uv.Right(), high), {uv.Right(), low}, {uv.x, low}, {uv.x, high}})
            data.uvs.push_back(corner);
        data.colors.insert(data.colors.end(), 4, color);
        left = nextLeft, right = nextRight;
    }
    data.AddTrisAutomatically();
    data.AddEffects({.hasShadow = true, .shadow = shadowOffset, .shadowColor = shadowColor});
}
