// Arithmetic that screens need: indices and angles that wrap, sizes and grids, springs, colours as numbers.
#pragma once

#include <cstdint>
#include <vector>

#include "base/Color.h"
#include "base/Vectors.h"
#include "ui/UILayouts.h"

class SceneObject;

namespace UIMath {

// `count` is the length of the list that the index belongs to. Angles are in degrees.
int ClampIndex(int index, int count);
int RepeatIndex(int index, int count);
float WrapAngle(float degrees);  // -180 to 180
float RotateTowards(float from, float to, float maxAngle);

// How much to scale a size so that it fits inside another, or covers it.
float FindScaleFactorToFit(vec2 size, vec2 inside, AspectCorrection correction);
// The size grows to the proportions of the screen.
vec2 AdjustSizeForScreenAspect(vec2 size);
// The centres of equal cells, row by row from the top, around a centre or from it to the right and down.
std::vector<vec2> GetPositionsForGridLayout(vec2 cellSize, int rows, int columns, vec2 center = vec2(0),
                                            bool isCentered = true);
// Cells on pages that lie side by side, the first one around the origin.
std::vector<Rect> GetPagedGridRects(int rowsInPage, int columnsInPage, vec2 pageSize, int amount);
// How far to move a rectangle so that it lies within the area, or covers it when it is larger.
vec2 ConstrainRect(Rect rect, Rect area);

// The box around all widgets of a tree, in the world or as another object sees it. Without widgets it is a point.
struct Bounds {
    vec3 center{0}, size{0};
};
Bounds CalculateAbsoluteWidgetBounds(const SceneObject& object);
Bounds CalculateRelativeWidgetBounds(const SceneObject& root, const SceneObject& child);

// Returns the share of the way that a spring covers in this time. It is computed in steps of a millisecond, so that the
// frame rate makes no difference.
float SpringLerp(float strength, float seconds);
template <class Value>
Value SpringLerp(Value from, Value to, float strength, float seconds) {
    return from + (to - from) * SpringLerp(strength, seconds);
}
inline quat SpringLerp(quat from, quat to, float strength, float seconds) {
    return glm::slerp(from, to, SpringLerp(strength, seconds));
}
// How far something glides while its velocity fades.
vec2 SpringDampen(vec2& velocity, float strength, float seconds);

// The number holds red, green, blue and opacity as its bytes, from the highest to the lowest.
std::uint32_t ColorToInt(Color color);
Color IntToColor(std::uint32_t value);

}  // namespace UIMath
