#pragma once

#include <span>
#include <string>

namespace Sound {

// An Ogg file with Vorbis. What is read from it has as many frames as went in, and is as close to them at both ends as
// everywhere else: music can go round. The quality is 0 to 1.
std::string ToOgg(std::span<const float> left, std::span<const float> right, int sampleRate, float quality);

}  // namespace Sound
