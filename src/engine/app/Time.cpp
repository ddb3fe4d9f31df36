#include "engine/app/Time.h"

#include <chrono>

namespace {

using SteadyClock = std::chrono::steady_clock;

struct State {
    float delta = 0, unscaledDelta = 0, scale = 1;
    double now = 0, frames = 0;
    int frameCount = 0;
    bool isFixed = false;
    SteadyClock::time_point start = SteadyClock::now();
};

State state;

}  // namespace

float Time::Delta() { return state.delta; }
float Time::UnscaledDelta() { return state.unscaledDelta; }
float Time::Now() { return static_cast<float>(state.now); }
int Time::FrameCount() { return state.frameCount; }
float Time::Scale() { return state.scale; }
void Time::SetScale(float scale) { state.scale = scale; }

double Time::RealTime() {
    return state.isFixed ? state.frames : std::chrono::duration<double>(SteadyClock::now() - state.start).count();
}

void Time::NextFrame(float seconds) {
    state.unscaledDelta = seconds;
    state.delta = seconds * state.scale;
    state.now += state.delta;
    state.frames += seconds;
    ++state.frameCount;
}

void Time::UseFixedFrames() { state.isFixed = true; }
bool Time::HasFixedFrames() { return state.isFixed; }
void Time::Reset() { state = State(); }
