#include "levelplay/screen/ShotTrail.h"

#include "levelplay/session/LevelVisuals.h"

void ShotTrail::LevelBegins() {
    particles->Stop();
    On(session->Turn().ShotMovementStarted, [this](TWPiece& piece, const Callback&) {
        if (session->Powers().AnyActive()) return;
        ball = &piece.Owner();
        particles->tint = LevelVisuals::Instance().GetAimColorFromMatchColor(piece.GetMatchFlag());
        particles->Play();
    });
    On(session->Turn().ShotMovementEnded, [this](TWPiece&) {
        ball = {};
        particles->Stop();
    });
}

void ShotTrail::Update() {
    LevelComponent::Update();
    if (ball) Owner().SetPosition({vec2(ball->Position()), Owner().Position().z});
}
