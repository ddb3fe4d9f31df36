#include "ui/unused/UIMath.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Screen.h"
#include "engine/scene/SceneObject.h"
#include "ui/UIWidget.h"

int UIMath::ClampIndex(int index, int count) { return std::max(std::min(index, count - 1), 0); }

int UIMath::RepeatIndex(int index, int count) { return count < 1 ? 0 : (index % count + count) % count; }

float UIMath::WrapAngle(float degrees) { return std::remainder(degrees, 360.0f); }

float UIMath::RotateTowards(float from, float to, float maxAngle) {
    return from + std::clamp(WrapAngle(to - from), -maxAngle, maxAngle);
}

float UIMath::FindScaleFactorToFit(vec2 size, vec2 inside, AspectCorrection correction) {
    const vec2 factors = inside / size;
    return correction == AspectCorrection::Fit ? std::min(factors.x, factors.y) : std::max(factors.x, factors.y);
}

vec2 UIMath::AdjustSizeForScreenAspect(vec2 size) {
    if (size.x <= 0 || Screen::Width() <= 0) return size;
    const float slope = static_cast<float>(Screen::Height()) / static_cast<float>(Screen::Width());
    return glm::max(size, vec2(size.y / slope, size.x * slope));
}

std::vector<vec2> UIMath::GetPositionsForGridLayout(vec2 cellSize, int rows, int columns, vec2 center,
                                                    bool isCentered) {
    const vec2 first = isCentered ? vec2(1 - columns, rows - 1) / 2.0f : vec2(0);
    std::vector<vec2> positions;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column)
            positions.push_back(center + (first + vec2(column, -row)) * cellSize);
    }
    return positions;
}

std::vector<Rect> UIMath::GetPagedGridRects(int rowsInPage, int columnsInPage, vec2 pageSize, int amount) {
    std::vector<Rect> rects;
    const int onPage = rowsInPage * columnsInPage;
    if (onPage <= 0) return rects;
    const vec2 cell = pageSize / vec2(columnsInPage, rowsInPage);
    for (int i = 0; i < amount; ++i) {
        const vec2 page(i / onPage, 0), place(i % onPage % columnsInPage, i % onPage / columnsInPage);
        const vec2 corner =
            page * pageSize + vec2(place.x * cell.x, pageSize.y - (place.y + 1) * cell.y) - pageSize / 2.0f;
        rects.push_back({corner.x, corner.y, cell.x, cell.y});
    }
    return rects;
}

vec2 UIMath::ConstrainRect(Rect rect, Rect area) {
    const auto constrain = [](float low, float high, float areaLow, float areaHigh) {
        const float excess = std::max((high - low) - (areaHigh - areaLow), 0.0f);
        return std::max(areaLow - excess - low, 0.0f) - std::max(high - areaHigh - excess, 0.0f);
    };
    return {constrain(rect.x, rect.Right(), area.x, area.Right()), constrain(rect.y, rect.Top(), area.y, area.Top())};
}

namespace {

template <class Convert>
UIMath::Bounds BoundsOfWidgets(const SceneObject& object, vec3 otherwise, Convert convert) {
    vec3 low(std::numeric_limits<float>::max()), high = -low;
    for (const UIWidget* widget : object.GetAllInTree<UIWidget>(true)) {
        const vec2 half = widget->Size() / 2.0f;
        for (const vec2 corner : {vec2(-1, -1), vec2(1, -1), vec2(1, 1), vec2(-1, 1)}) {
            const vec3 place = convert(widget->Owner().PointToWorld(vec3(corner * half, 0)));
            low = glm::min(low, place);
            high = glm::max(high, place);
        }
    }
    if (low.x > high.x) return {otherwise, vec3(0)};
    return {(low + high) / 2.0f, high - low};
}

}  // namespace

UIMath::Bounds UIMath::CalculateAbsoluteWidgetBounds(const SceneObject& object) {
    return BoundsOfWidgets(object, object.Position(), [](vec3 place) { return place; });
}

UIMath::Bounds UIMath::CalculateRelativeWidgetBounds(const SceneObject& root, const SceneObject& child) {
    return BoundsOfWidgets(child, vec3(0), [toLocal = glm::inverse(root.ToWorld())](vec3 place) {
        return vec3(toLocal * vec4(place, 1));
    });
}

namespace {

float WholeMilliseconds(float seconds) { return std::nearbyint(std::clamp(seconds, 0.0f, 1.0f) * 1000); }

}  // namespace

float UIMath::SpringLerp(float strength, float seconds) {
    return 1 - std::pow(1 - std::clamp(strength / 1000, 0.0f, 1.0f), WholeMilliseconds(seconds));
}

vec2 UIMath::SpringDampen(vec2& velocity, float strength, float seconds) {
    vec2 way(0);
    for (float step = WholeMilliseconds(seconds); step > 0; --step) {
        way += velocity * 0.06f;
        velocity *= 1 - strength / 1000;
    }
    return way;
}

std::uint32_t UIMath::ColorToInt(Color color) {
    return std::uint32_t{ToByte(color.r)} << 24 | std::uint32_t{ToByte(color.g)} << 16 |
           std::uint32_t{ToByte(color.b)} << 8 | ToByte(color.a);
}

Color UIMath::IntToColor(std::uint32_t value) {
    const auto channel = [value](int shift) { return static_cast<float>(value >> shift & 0xFF) / 255; };
    return {channel(24), channel(16), channel(8), channel(0)};
}
