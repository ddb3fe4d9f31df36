#pragma once

#include "Score.h"

namespace Sound {

// How loud a recording seems: the loudest moment of a short sound, the mean of a piece of music. In dB below full
// scale.
double MeasureLoudness(const Stereo& sound, bool isMusic);

// Plays a score in its room and masters it: as loud as it asks for, without clipping, clean at both ends. Music goes
// round without a seam: what still rings at its end is heard at its beginning.
Stereo Record(const Score& score);

}  // namespace Sound
