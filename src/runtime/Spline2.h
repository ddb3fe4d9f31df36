#pragma once

#include <vector>

#include "base/Event.h"
#include "base/Vectors.h"

// A smooth way through points, made of Bézier pieces. Places on it are measured along the straight lines between the
// points; for an even speed use the linear positions.
class Spline2 {
public:
    struct Curve {
        vec2 start{0}, startTangent{0}, end{0}, endTangent{0};  // the tangents are points, too
        float length = 0;                                       // from end to end, straight

        vec2 At(float alpha) const;
    };
    struct Info {
        vec2 position{0};
        Curve curve;
        int curveIndex = 0;
        float alpha = 0;
    };

    std::vector<vec2> nodes;
    bool isCyclic = false;

    // Call this after changing the points of a spline that has been used already.
    void MakeDirty();
    Event<Spline2&> wasMadeDirty;
    void Calculate();

    vec2 Evaluate(float position) { return EvaluateWithInfo(position).position; }
    Info EvaluateWithInfo(float position);
    // The point at this position, and another one a little further on. Together they give the direction of the spline.
    std::pair<vec2, vec2> EvaluateTwoPositions(float position);
    float FullLength() const { return fullLength; }
    float RealLength() const { return realLength; }

    // Divides the spline into straight pieces, along which something can move at an even speed.
    void CalculateSegments(int count);
    vec2 GetLinearPosition(float position) const;
    float SegmentsLength() const { return segmentsLength; }

private:
    struct Segment {
        vec2 from, to;
        float length;
    };

    std::vector<Curve> curves;
    std::vector<Segment> segments;
    float fullLength = 0, realLength = 0, segmentsLength = 0;
    bool isDirty = true;
};
