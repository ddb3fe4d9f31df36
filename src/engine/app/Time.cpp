#include "engine/app/Time.h"

#include <chrono>

namespace {

using SteadyClock = std::chrono::steady_clock;

struct Frame {
    float delta = 0, unscaledDelta = 0, scale = 1;
    double now = 0, frames = 0;
    int frameCount = 0;
    bool isFixed = false;
    SteadyClock::time_point start = SteadyClock::now();
};

Frame frame;

}  // namespace

float Time::Delta() { return frame.delta; }
float Time::UnscaledDelta() { return frame.unscaledDelta; }
double Time::Now() { return frame.now; }
int Time::FrameCount() { return frame.frameCount; }
float Time::Scale() { return frame.scale; }
void Time::SetScale(float scale) { frame.scale = scale; }

double Time::RealTime() {
    return frame.isFixed ? frame.frames : std::chrono::duration<double>(SteadyClock::now() - frame.start).count();
}

void Time::NextFrame(float seconds) {
    frame.unscaledDelta = seconds;
    frame.delta = seconds * frame.scale;
    frame.now += frame.delta;
    frame.frames += seconds;
    ++frame.frameCount;
}

void Time::UseFixedFrames() { frame.isFixed = true; }
bool Time::HasFixedFrames() { return frame.isFixed; }
void Time::Reset() { frame = Frame(); }
