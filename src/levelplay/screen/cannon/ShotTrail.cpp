#include "levelplay/screen/cannon/ShotTrail.h"

#include "levelplay/board/TWPiece.h"
#include "levelplay/session/LevelVisuals.h"

void ShotTrail::LevelBegins() {
    particles->Stop();
    On(session->Turn().ShotMovementStarted, [this](TWPiece& piece, const Callback&) {
        if (session->Powers().AnyActive()) return;
        ball = &piece.Owner();
        Follow();  // moves the trail to the ball at once, away from where the last one ended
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
    if (ball) Follow();
}

void ShotTrail::Follow() { Owner().SetPosition({vec2(ball->Position()), Owner().Position().z}); }
