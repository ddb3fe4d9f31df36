/*
 * Checks that a spline meets its nodes, is clamped at its ends and closes when cyclic, and that
 * linear positions advance at a nearly even speed. Where nodes change after a first evaluation,
 * MakeDirty has to come before the next one.
 */
#include "runtime/Spline2.h"

#include <gtest/gtest.h>

TEST(Spline2, GoesThroughItsPoints) {
    Spline2 spline;
    // Without nodes the result is the origin. This call also clears the dirty flag, so the nodes
    // set next need MakeDirty.
    EXPECT_EQ(spline.Evaluate(3), vec2(0));
    spline.nodes = {{0, 0}, {3, 0}};
    spline.MakeDirty();
    EXPECT_EQ(spline.EvaluateWithInfo(0).curve.startTangent, vec2(1, 0));
    EXPECT_NEAR(spline.Evaluate(1.5f).x, 1.5f, 1e-6f);
    EXPECT_NEAR(spline.RealLength(), 3, 1e-4f);

    // The doubled node makes a curve of length zero, which must neither divide by zero nor shift
    // later positions.
    spline.nodes = {{0, 0}, {10, 0}, {10, 10}, {10, 10}, {20, 10}};
    spline.MakeDirty();
    for (const auto& [position, point] :
         {std::pair(-5.0f, vec2(0, 0)), {10.0f, vec2(10, 0)}, {20.0f, vec2(10, 10)}, {1000.0f, vec2(20, 10)}}) {
        EXPECT_NEAR(glm::distance(spline.Evaluate(position), point), 0, 1e-5f) << position;
    }
    const auto [corner, next] = spline.EvaluateTwoPositions(10);
    EXPECT_NEAR(DirectionToDegrees(next - corner), 45, 0.1f);  // half way between the lines that meet there

    Spline2 ring;
    ring.nodes = {{0, 0}, {1, 0}, {1, 1}};
    ring.isCyclic = true;
    ring.Calculate();
    EXPECT_NEAR(ring.FullLength(), 2 + std::sqrt(2.0f), 1e-5f);
    // Past the end the ring stays on the end of its closing curve, which is the first node.
    EXPECT_NEAR(glm::length(ring.Evaluate(100)), 0, 1e-5f);
}

TEST(Spline2, KeepsAnEvenSpeedOnItsSegments) {
    Spline2 spline;
    spline.nodes = {{0, 0}, {100, 0}, {100, 10}, {0, 10}};
    spline.CalculateSegments(200);
    const float step = spline.SegmentsLength() / 20;
    for (int i = 0; i < 20; ++i) {
        const float position = static_cast<float>(i) * step;
        // Distances are measured straight across, so a step around one of the tight turns comes
        // out shorter; hence the wide tolerance.
        EXPECT_NEAR(glm::distance(spline.GetLinearPosition(position), spline.GetLinearPosition(position + step)), step,
                    step * 0.35f);
    }
    EXPECT_EQ(spline.GetLinearPosition(-1), vec2(0));
    EXPECT_NEAR(glm::distance(spline.GetLinearPosition(1e6f), vec2(0, 10)), 0, 1e-4f);
}
