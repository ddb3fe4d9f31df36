#include "levelplay/board/Intersect2D.h"

#include <cmath>
#include <limits>

bool Intersect2D::LineSegmentsIntersect(vec2 a0, vec2 a1, vec2 b0, vec2 b1, vec2& point) {
    const vec2 r = a1 - a0, s = b1 - b0, d = a0 - b0;
    const float denominator = r.x * s.y - r.y * s.x;
    const float u = (d.y * s.x - d.x * s.y) / denominator, t = (r.x * d.y - r.y * d.x) / denominator;
    const bool meets = u >= 0 && u <= 1 && t >= 0 && t <= 1;  // not for parallel ones, where both are no numbers
    point = meets ? a0 + u * r : vec2(0);
    return meets;
}

int Intersect2D::FindLineCircleIntersections(vec2 center, float radius, vec2 p1, vec2 p2, vec2& first, vec2& second) {
    first = second = vec2(std::numeric_limits<float>::quiet_NaN());
    const vec2 d = p2 - p1, f = p1 - center;
    const float a = glm::dot(d, d);
    if (a <= 0.0000001f) return 0;
    const float b = 2 * glm::dot(f, d), c = glm::dot(f, f) - radius * radius;
    const float determinant = b * b - 4 * a * c;
    if (determinant < 0) return 0;
    if (determinant == 0) {
        first = p1 + -b / (2 * a) * d;
        return 1;
    }
    const float root = std::sqrt(determinant), t = (-b + root) / (2 * a);
    if (t < 0 || t > 1) return 0;
    first = p1 + t * d;
    second = p1 + (-b - root) / (2 * a) * d;
    return 2;
}

bool Intersect2D::ClosestCircleLineIntersection(vec2 start, vec2 end, vec2 center, float radius, vec2& point) {
    vec2 first, second;
    const int count = FindLineCircleIntersections(center, radius, start, end, first, second);
    const bool isFirst = count == 1 || (count == 2 && glm::distance(first, start) < glm::distance(second, start));
    point = count == 0 ? vec2(0) : isFirst ? first : second;
    return count > 0;
}

bool Intersect2D::MovingCircleToCircleIntersect(vec2 moving, float movingRadius, vec2 resting, float restingRadius,
                                                vec2 move, vec2& center) {
    center = vec2(0);
    const vec2 between = resting - moving;
    const double sum = static_cast<double>(movingRadius) + restingRadius, length = glm::length(move),
                 distance = glm::length(between);
    if (distance - sum > length || length == 0) return false;
    const vec2 direction = glm::normalize(move);
    const double ahead = glm::dot(direction, between);
    if (ahead <= 0) return false;
    const double aside = distance * distance - ahead * ahead;
    if (aside >= sum * sum) return false;
    const double way = ahead - std::sqrt(sum * sum - aside);
    if (way > length) return false;
    center = moving + direction * static_cast<float>(way);
    return true;
}
