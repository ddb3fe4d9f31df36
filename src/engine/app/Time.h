#pragma once

// The clock of the game. Everything but RealTime stays the same within a frame.
namespace Time {

float Delta();          // seconds of this frame, scaled
float UnscaledDelta();  // the same at scale 1
double Now();           // scaled seconds since the start, exact also after weeks
int FrameCount();
double RealTime();  // seconds since the start, running on at scale 0 and within a frame

float Scale();
void SetScale(float scale);
inline constexpr int targetFrameRate = 60;
inline float FramesPassed() { return UnscaledDelta() * targetFrameRate; }  // of that rate, in the time of this one

// For the loop, and for tests that play one: begins the next frame.
void NextFrame(float seconds);
// Real time comes from the frames alone from now on, so that every run is the same.
void UseFixedFrames();
bool HasFixedFrames();
// Sets everything back to the start of the program.
void Reset();

}  // namespace Time
