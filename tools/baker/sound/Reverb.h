#pragma once

#include <array>
#include <vector>

namespace Sound {

// A small room of wood: eight echoes that feed each other and lose their edges on the way.
class Reverb {
public:
    explicit Reverb(double size);  // 0.1 a box, 0.5 a room, 1 a hall
    // Takes a sample of each side and gives what the room answers.
    std::array<float, 2> Next(float left, float right);

    const double fadeTime;  // in seconds

private:
    struct Delay {
        std::vector<float> samples;
        std::size_t place = 0;
        float Next(float value);
    };
    struct Diffuser {
        Delay delay;
        float last = 0;
        float Next(float value);
    };

    std::array<Delay, 8> echoes;
    std::array<float, 8> damped{}, fades{}, returns{};
    std::array<std::array<Diffuser, 3>, 2> diffusers;
    float damping;
};

}  // namespace Sound
