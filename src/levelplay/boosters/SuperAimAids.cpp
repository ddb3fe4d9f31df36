#include "levelplay/boosters/SuperAimAids.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/app/Time.h"
#include "engine/render/Camera.h"
#include "inventory/BoostersForSaga.h"
#include "levelplay/session/LevelConfig.h"

void LensPicture::OnFill(MeshData& data) {
    constexpr int quads = 20;
    const auto onEdge = [&](int step) {
        const float angle = std::numbers::pi_v<float> * static_cast<float>(step) / quads;
        return vec2(std::cos(angle), std::sin(angle));
    };
    for (int i = 0; i < quads; ++i) {
        for (const vec2 corner : {vec2(0), onEdge(2 * i), onEdge(2 * i + 1), onEdge(2 * i + 2)}) {
            const vec2 uv = (corner + 1.0f) / 2.0f;
            data.verts.emplace_back(uv.x * Size().x, (uv.y - 1) * Size().y, 0);
            data.uvs.push_back(uv);
            data.colors.push_back(color);
        }
    }
}

void SuperAimAids::Describe(Description<SuperAimAids>& type) {
    type.Extends<LevelComponent>()
        .Field("ocular", &SuperAimAids::ocular)
        .Field("camera", &SuperAimAids::camera)
        .Field("visibleArea", &SuperAimAids::visibleArea)
        .Field("quads", &SuperAimAids::quads);
}

void SuperAimAids::LevelBegins() {
    usesMonocular = LevelConfig<BoosterConfig>(session->Services()).UseSuperAimMonocular;
    camera->cullingMask = std::uint64_t{1} << Owner().Layer();
    if (!camera->target) camera->target = std::make_shared<Texture>(256, 256);
    for (const auto& quad : quads) {
        if (auto* picture = dynamic_cast<LensPicture*>(quad.Get())) picture->SetTexture(camera->target);
    }
    SetAlpha(0);
    On(session->Cannon()->AimingStarted, [this](GameCannon::AimingState&) { AimingStarted(); });
    On(session->Cannon()->AimingEnded, [this](GameCannon::AimingState&) { AimingEnded(); });
}

void SuperAimAids::LevelEnds() { SetAlpha(0); }

// ---- What goes with the ball

void SuperAimAids::AimingStarted() {
    if (!session->Cannon()->HasSuperAim) return;
    isAiming = true;
    const MatchFlag color = session->GetNextPieceToShoot().matchFlag;
    if (color.IsEmpty()) return;
    isHighlighting = true;
    for (Piece* piece : session->Turn().Board().GetAllPiecesOnBoard())
        piece->Get<PieceVisuals>()->SetHighlighted(piece->GetMatchFlag() == color);
}

void SuperAimAids::AimingEnded() {
    isAiming = false;
    SetAlpha(0);
    if (!std::exchange(isHighlighting, false)) return;
    for (Piece* piece : session->Turn().Board().GetAllPiecesOnBoard()) piece->Get<PieceVisuals>()->SetHighlighted(true);
}

// ---- The lens

void SuperAimAids::SetAlpha(float alpha) {
    shownAlpha = alpha;
    if (!ocular) return;
    ocular->SetActive(alpha > 0.001f);
    camera->Owner().SetActive(alpha > 0.001f);
    for (const auto& quad : quads) quad->SetAlpha(alpha);
}

void SuperAimAids::Update() {
    LevelComponent::Update();
    if (!session || !isAiming || !usesMonocular || !ocular) return;
    GameCannon::AimInfo& aim = session->Cannon()->CurrentAimingState().Main();
    if (aim.collisionPoints.empty()) return;
    SceneObject& root = session->Turn().Board().Root();
    const vec3 edge = visibleArea->Owner().PointToWorld({0, visibleArea->Size().y / 2, 0});
    vec2 crossing(0);
    const bool leaves = aim.TryFindIntersectionWithHorizontalLine(root.PointToLocal(edge).y, crossing);
    SetAlpha(std::lerp(shownAlpha, leaves ? 1.0f : 0.0f, std::min(1.0f, 10 * Time::Delta())));
    if (!leaves) return;
    const auto moveTo = [&](SceneObject& object, vec2 onBoard) {
        const vec3 place = root.PointToWorld(vec3(onBoard, 0));
        object.SetPosition({place.x, place.y, object.Position().z});
    };
    moveTo(camera->Owner(), aim.collisionPoints.back());
    moveTo(*ocular, crossing);
}
