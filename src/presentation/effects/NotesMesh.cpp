#include "presentation/effects/NotesMesh.h"

#include <algorithm>
#include <cmath>

#include "engine/app/Time.h"
#include "engine/scene/NeedsComponent.h"
#include "runtime/FiberAnimation.h"
#include "runtime/Random.h"

namespace {

vec2 Unit(vec2 vector) {
    const float length = glm::length(vector);
    return length > 0 ? vector / length : vec2(0);
}

std::unique_ptr<Spline2> CopyOf(const Spline2& spline) {
    auto copy = std::make_unique<Spline2>();
    copy->nodes = spline.nodes;
    return copy;
}

Mesh& MeshOf(const Component& component) {
    auto& renderer = component.Owner().Need<MeshRenderer>();
    if (!renderer.mesh) renderer.mesh = std::make_shared<Mesh>();
    return *renderer.mesh;
}

}  // namespace

// ---- The band

void NotesMesh::Describe(Description<NotesMesh>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<MeshRenderer>()})
        .Field("width", &NotesMesh::width)
        .Field("startU", &NotesMesh::startU)
        .Field("endU", &NotesMesh::endU)
        .Field("segmentEvery", &NotesMesh::segmentEvery)
        .Field("alphaCurve", &NotesMesh::alphaCurve)
        .Field("position", &NotesMesh::position)
        .Field("length", &NotesMesh::length)
        .Field("update", &NotesMesh::update)
        .Field("sourcePositions", &NotesMesh::sourcePositions);
}

void NotesMesh::Created() { MeshOf(*this); }
void NotesMesh::Update() {
    if (update) UpdateMesh();
}

void NotesMesh::UpdateMesh() {
    if (nodePositions.size() >= 2) return CreateSplineMesh(nodePositions);
    std::vector<vec3> points;
    for (const auto& source : sourcePositions) {
        if (source) points.push_back(Owner().PointToLocal(source->Position()));
    }
    if (points.size() >= 2) CreateSplineMesh(points);
}

void NotesMesh::CreateSplineMesh(const std::vector<vec3>& points) {
    Spline2 left, right;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const vec2 point(points[i]);
        const vec2 arriving = i > 0 ? Unit(point - vec2(points[i - 1])) : vec2(0);
        const vec2 leaving = i + 1 < points.size() ? Unit(vec2(points[i + 1]) - point) : vec2(0);
        const vec2 direction = Unit(arriving + leaving), side(direction.y, -direction.x);
        left.nodes.push_back(point + side * width);
        right.nodes.push_back(point - side * width);
    }
    CreateMesh(left, right);
    if (MeshUpdated) MeshUpdated(left, right);
}

// Rows of four points: the outer two fade away.
void NotesMesh::CreateMesh(Spline2& left, Spline2& right) {
    constexpr std::uint32_t triangles[] = {0, 4, 1, 4, 5, 1, 1, 5, 2, 5, 6, 2, 2, 6, 3, 6, 7, 3};
    builder.Clear();
    left.Calculate();
    right.Calculate();
    const float leftLength = left.FullLength(), rightLength = right.FullLength();
    const auto rows = static_cast<int>(std::ceil(std::max(leftLength, rightLength) * length / segmentEvery));
    for (int row = 0; row <= rows && rows > 0; ++row) {
        const float part = static_cast<float>(row) / static_cast<float>(rows);
        const float place = leftLength * (position + length * part);
        const vec3 p(left.Evaluate(place), 0), q(right.Evaluate(place * rightLength / leftLength), 0);
        const Color clear(1, 1, 1, 0), visible(1, 1, 1, alphaCurve.Evaluate(part));
        const auto first = static_cast<std::uint32_t>(builder.vertices.size()), v = static_cast<std::uint32_t>(row);
        builder.vertices.insert(builder.vertices.end(), {p, p, q, q});
        builder.colors.insert(builder.colors.end(), {clear, visible, visible, clear});
        for (const float u : {startU, startU, endU, endU}) builder.uvs.emplace_back(u, v);
        if (row == rows) continue;
        for (const std::uint32_t corner : triangles) builder.triangles.push_back(first + corner);
    }
    builder.ApplyToMesh(MeshOf(*this));
}

// ---- The notes on it

void AnimatingNotesMesh::Describe(Description<AnimatingNotesMesh>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<MeshRenderer>()})
        .Field("notesMesh", &AnimatingNotesMesh::notesMesh)
        .Field("phaseSpeed", &AnimatingNotesMesh::phaseSpeed)
        .Field("numberOfNotes", &AnimatingNotesMesh::numberOfNotes)
        .Field("numberOfNotesNextToEachOther", &AnimatingNotesMesh::numberOfNotesNextToEachOther)
        .Field("noteSize", &AnimatingNotesMesh::noteSize)
        .Field("alphaCurve", &AnimatingNotesMesh::alphaCurve);
}

void AnimatingNotesMesh::Created() {
    MeshOf(*this);
    Listen();
    length = 0;
}

void AnimatingNotesMesh::Listen() {
    if (!notesMesh) return;
    notesMesh->MeshUpdated = [self = Handle<AnimatingNotesMesh>(this)](const Spline2& newLeft,
                                                                       const Spline2& newRight) {
        if (!self) return;
        self->left = CopyOf(newLeft);
        self->right = CopyOf(newRight);
    };
}

void AnimatingNotesMesh::Update() {
    UpdateMesh();
    phase += phaseSpeed * Time::Delta();
}

void AnimatingNotesMesh::UpdateMesh() {
    Listen();
    if (!notesMesh || !left) return;
    if (static_cast<int>(notes.size()) != numberOfNotes * numberOfNotesNextToEachOther) CreateNotes(numberOfNotes);
    BuildMesh();
}

void AnimatingNotesMesh::CreateNotes(int count) {
    notes.clear();
    const float step = 1 / static_cast<float>(std::max(count, 1)),
                lanes = static_cast<float>(numberOfNotesNextToEachOther);
    for (int i = 0; i < count; ++i) {
        for (int lane = 0; lane < numberOfNotesNextToEachOther; ++lane) {
            const vec2 place(step * static_cast<float>(i) + GlobalRandom::Range(-step / 4, step / 4),
                             (static_cast<float>(lane) + 0.5f) / lanes);
            notes.push_back({GlobalRandom::Range(0, 4), place, GlobalRandom::Range(-30.0f, 30.0f)});
        }
    }
}

void AnimatingNotesMesh::BuildMesh() {
    constexpr Rect pictures[] = {
        {0, 0, 0.5f, 0.5f}, {0.5f, 0, 0.5f, 0.5f}, {0.5f, 0.5f, 0.5f, 0.5f}, {0, 0.5f, 0.5f, 0.5f}};
    builder.Clear();
    left->Calculate();
    right->Calculate();
    for (const Note& note : notes) {
        if (length <= 0.0001f) break;
        const double raw = note.position.x + phase * 0.1;
        const auto way = static_cast<float>(raw - std::floor(raw));
        const vec2 p = left->Evaluate(way * left->FullLength()), q = right->Evaluate(way * right->FullLength());
        const vec2 center = glm::mix(p, q, std::clamp(note.position.y, 0.0f, 1.0f));
        const mat4 place = glm::scale(
            glm::translate(mat4(1), vec3(center, 0)) * glm::mat4_cast(RotationFromEuler({0, 0, note.rotation})),
            vec3(noteSize));
        builder.AddQuad(place, vec2(1), pictures[note.type],
                        Color::white.WithAlpha(alphaCurve.Evaluate((way - position) / length)));
    }
    builder.ApplyToMesh(MeshOf(*this));
}

// ---- The effect

void NoteHitEffect::Describe(Description<NoteHitEffect>& type) {
    type.Extends<SpawnedEffect>()
        .Field("notesMesh", &NoteHitEffect::notesMesh)
        .Field("animatingNotesMesh", &NoteHitEffect::animatingNotesMesh)
        .Field("flashEffect", &NoteHitEffect::flashEffect)
        .Field("bubble", &NoteHitEffect::bubble)
        .Field("noteMeshNodesWorldPositions", &NoteHitEffect::noteMeshNodesWorldPositions)
        .Field("noteMeshWidth", &NoteHitEffect::noteMeshWidth)
        .Field("numberOfNotes", &NoteHitEffect::numberOfNotes);
}

void NoteHitEffect::Show(float position, float length) {
    notesMesh->position = animatingNotesMesh->position = position;
    notesMesh->length = animatingNotesMesh->length = length;
}

Routine NoteHitEffect::AnimationLogic(EffectParameters) {
    constexpr float widestWithFlash = 140, pictureByWidth = 0.0848f, lanesByWidth = 0.02f;
    co_yield NextFrame{};
    if (noteMeshWidth < widestWithFlash && flashEffect) flashEffect->Play();
    if (bubble) bubble->SetActive(false);
    if (noteMeshNodesWorldPositions.empty()) co_return;

    notesMesh->width = noteMeshWidth;
    notesMesh->endU = noteMeshWidth * pictureByWidth;
    notesMesh->nodePositions.clear();
    for (const vec3& point : noteMeshNodesWorldPositions)
        notesMesh->nodePositions.push_back(Owner().PointToLocal(point));
    animatingNotesMesh->numberOfNotes = numberOfNotes;
    animatingNotesMesh->numberOfNotesNextToEachOther = std::max(1, static_cast<int>(noteMeshWidth * lanesByWidth));
    Show(0, 0);
    animatingNotesMesh->UpdateMesh();
    notesMesh->UpdateMesh();
    animatingNotesMesh->UpdateMesh();

    const Curve smooth = Curve::EaseInOut(0, 0, 1, 1);
    co_yield FiberAnimation::Animate(1, smooth, [this](float t) { Show(0, t); });
    co_yield FiberAnimation::Animate(1, smooth, [this](float t) { Show(t, 1 - t); });
}
