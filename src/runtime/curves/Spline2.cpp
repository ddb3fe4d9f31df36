/*
 * Turns the nodes into cubic Bézier curves, one from each node to the next, and finds points on
 * them by position. The curves are made lazily: MakeDirty only sets a flag, and the next
 * evaluation rebuilds them through Calculate. Segments are a second, separate table that
 * CalculateSegments fills from the curves. It isn't renewed with them, so it has to be made again
 * after the nodes change.
 */
#include "runtime/Spline2.h"

namespace {

// A vector of length zero stays zero, so two equal nodes in a row cause no division by zero.
vec2 Unit(vec2 vector) {
    const float length = glm::length(vector);
    return length > 0 ? vector / length : vec2(0);
}

}  // namespace

vec2 Spline2::Curve::At(float alpha) const {
    const float rest = 1 - alpha;
    return start * (rest * rest * rest) + startTangent * (3 * rest * rest * alpha) +
           endTangent * (3 * rest * alpha * alpha) + end * (alpha * alpha * alpha);
}

void Spline2::MakeDirty() {
    isDirty = true;
    wasMadeDirty.Raise(*this);
}

void Spline2::Calculate() {
    // The flag is cleared first because Evaluate, used below to measure the length, calls
    // Calculate again; otherwise the two would call each other without end.
    if (!std::exchange(isDirty, false)) return;
    curves.clear();
    fullLength = realLength = 0;
    const int points = static_cast<int>(nodes.size()), count = isCyclic ? points : points - 1;
    // Wraps around at both ends: index -1 is the last node. Only cyclic splines get that far.
    const auto node = [&](int index) { return nodes[static_cast<std::size_t>((index + points) % points)]; };
    for (int i = 0; i < count; ++i) {
        Curve curve{.start = node(i), .end = node(i + 1)};
        const vec2 chord = curve.end - curve.start, unit = Unit(chord);
        curve.length = glm::length(chord);
        // With the tangent points at a third of the way, a straight curve is passed at an even
        // speed.
        const float reach = curve.length / 3;
        const bool isFirst = !isCyclic && i == 0, isLast = !isCyclic && i == count - 1;
        // At an inner node the direction is half way between the lines that meet there. The next
        // curve's leaving is the exact opposite of this curve's arriving, which makes the joint
        // smooth. The ends of an open spline simply follow their line.
        const vec2 leaving = isFirst ? unit : Unit(Unit(curve.start - node(i - 1)) + unit);
        const vec2 arriving = isLast ? -unit : Unit(Unit(curve.end - node(i + 2)) - unit);
        curve.startTangent = curve.start + leaving * reach;
        curve.endTangent = curve.end + arriving * reach;
        fullLength += curve.length;
        curves.push_back(curve);
    }
    constexpr int samples = 60;
    // 60 samples span 59 steps. The last pair begins at the end, where positions are clamped, and
    // adds next to nothing.
    const float step = fullLength / (samples - 1);
    for (int i = 0; i < samples; ++i) {
        const float position = static_cast<float>(i) * step;
        realLength += glm::distance(Evaluate(position), Evaluate(position + step));
    }
}

Spline2::Info Spline2::EvaluateWithInfo(float position) {
    Calculate();
    if (curves.empty()) return {};
    std::size_t index = 0;
    float alpha = 0, begin = 0;
    // Positions outside are clamped to the ends, for cyclic splines too: they don't start another
    // round.
    if (position >= fullLength) {
        index = curves.size() - 1;
        alpha = 1;
    } else if (position > 0) {
        while (index + 1 < curves.size() && begin + curves[index].length <= position) begin += curves[index++].length;
        // With lengths 10, 10, 0 and 10, position 20 skips the empty curve and gives the start of
        // the fourth, alpha 0.
        alpha = curves[index].length > 0 ? (position - begin) / curves[index].length : 0;
    }
    return {curves[index].At(alpha), curves[index], static_cast<int>(index), alpha};
}

std::pair<vec2, vec2> Spline2::EvaluateTwoPositions(float position) {
    const Info info = EvaluateWithInfo(position);
    // The step is one in alpha, not in distance. At the very end it reaches past the last node, so
    // there is still a direction.
    return {info.position, info.curve.At(info.alpha + 0.001f)};
}

void Spline2::CalculateSegments(int count) {
    Calculate();
    segments.clear();
    segmentsLength = 0;
    const float step = fullLength / static_cast<float>(count);
    for (int i = 0; i < count; ++i) {
        // Equal steps of position give pieces of unequal length; each piece's real length is
        // measured and stored.
        const vec2 from = Evaluate(static_cast<float>(i) * step), to = Evaluate(static_cast<float>(i + 1) * step);
        segments.push_back({from, to, glm::distance(from, to)});
        segmentsLength += segments.back().length;
    }
}

vec2 Spline2::GetLinearPosition(float position) const {
    if (segments.empty()) return vec2(0);
    if (position < 0) return segments.front().from;
    for (const Segment& segment : segments) {
        // The position is never negative here, so a piece that passes this test is longer than
        // zero. With pieces of 2 and 3, position 4 lies 2/3 along the second.
        if (position < segment.length) return glm::mix(segment.from, segment.to, position / segment.length);
        position -= segment.length;
    }
    return segments.back().to;
}
