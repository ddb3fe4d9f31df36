// A band of music notes that grows along a way and runs off its end.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Curve.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/MeshRenderer.h"
#include "presentation/SpawnedEffect.h"
#include "runtime/MeshBuilder.h"
#include "runtime/Spline2.h"

// The band itself, between two smooth lines beside the way. The visible part begins at `position` and is `length` long,
// both as parts of the whole.
class NotesMesh : public Component {
public:
    static void Describe(Description<NotesMesh>& type);

    // Both make the mesh anew: along these points, or along `nodePositions`, or else along the objects of the template.
    void UpdateMesh();
    void CreateSplineMesh(const std::vector<vec3>& points);

    float width = 4;  // to each side
    float startU = 0, endU = 3.005f;
    float segmentEvery = 50;
    Curve alphaCurve;
    float position = 0, length = 0;
    bool update = false;  // each frame
    std::vector<vec3> nodePositions;
    std::vector<Handle<SceneObject>> sourcePositions;
    std::function<void(const Spline2& left, const Spline2& right)> MeshUpdated;

protected:
    void Created() override;
    void Update() override;

private:
    void CreateMesh(Spline2& left, Spline2& right);
    MeshBuilder builder;
};

// The notes on the band. They move along all of it, and are seen where the band is.
class AnimatingNotesMesh : public Component {
public:
    static void Describe(Description<AnimatingNotesMesh>& type);
    void UpdateMesh();
    void CreateNotes(int count);

    Handle<NotesMesh> notesMesh;
    float position = 0, length = 0, phaseSpeed = 0.01f, noteSize = 30;
    double phase = 0;
    int numberOfNotes = 30, numberOfNotesNextToEachOther = 1;
    Curve alphaCurve;

protected:
    void Created() override;
    void Update() override;

private:
    struct Note {
        int type;
        vec2 position;  // along the way, and across it
        float rotation;
    };
    void Listen();
    void BuildMesh();

    std::vector<Note> notes;
    std::unique_ptr<Spline2> left, right;
    MeshBuilder builder;
};

// What a hit on a singing animal looks like: a flash, and notes that fly along a way.
class NoteHitEffect : public SpawnedEffect {
public:
    static void Describe(Description<NoteHitEffect>& type);

    std::vector<vec3> noteMeshNodesWorldPositions;
    float noteMeshWidth = 0;
    int numberOfNotes = 0;

protected:
    Routine AnimationLogic(EffectParameters parameters) override;

private:
    void Show(float position, float length);

    Handle<NotesMesh> notesMesh;
    Handle<AnimatingNotesMesh> animatingNotesMesh;
    Handle<ParticleSystem> flashEffect;
    Handle<SceneObject> bubble;
};
