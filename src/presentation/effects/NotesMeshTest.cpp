/*
 * Checks the geometry that a band and the notes on it build from a path: nothing without a path,
 * then exact counts, end points and edge alpha. The notes take their path from the band through
 * notesMesh.
 */
#include "presentation/effects/NotesMesh.h"

#include <gtest/gtest.h>

#include "engine/scene/Scene.h"

TEST(NotesMesh, LiesAlongItsWayAndCarriesNotes) {
    Scene scene;
    auto& band = SceneObject::Create("Band").Add<NotesMesh>();
    auto& notes = SceneObject::Create("Notes").Add<AnimatingNotesMesh>();
    notes.notesMesh = &band;
    notes.numberOfNotesNextToEachOther = 2;
    band.alphaCurve = notes.alphaCurve = Curve::Linear(0, 1, 1, 1);
    band.length = 1;
    notes.UpdateMesh();
    band.UpdateMesh();  // without a way there is nothing
    const Mesh &bandMesh = *band.Get<MeshRenderer>()->mesh, &noteMesh = *notes.Get<MeshRenderer>()->mesh;
    EXPECT_TRUE(bandMesh.vertices.empty());

    band.nodePositions = {{0, 0, 0}, {200, 0, 0}};
    band.UpdateMesh();
    // 20 vertices fit a grid of 4 by 5, whose 12 quads need 12 * 6 = 72 indices.
    ASSERT_EQ(bandMesh.vertices.size(), 20u);
    EXPECT_EQ(bandMesh.submeshes[0].size(), 72u);
    EXPECT_EQ(bandMesh.vertices[0], vec3(0, -4, 0));
    EXPECT_NEAR(glm::distance(bandMesh.vertices[19], vec3(200, 4, 0)), 0, 1e-3f);
    EXPECT_EQ(bandMesh.colors[0].a, 0);
    EXPECT_EQ(bandMesh.colors[1].a, 1);

    notes.UpdateMesh();
    EXPECT_TRUE(noteMesh.vertices.empty());
    notes.length = 1;
    notes.UpdateMesh();
    EXPECT_EQ(noteMesh.vertices.size(), 60u * 4);
    // 5 rows of 2 notes make 10 quads with 4 vertices each.
    notes.numberOfNotes = 5;
    notes.UpdateMesh();
    EXPECT_EQ(noteMesh.vertices.size(), 10u * 4);
}
