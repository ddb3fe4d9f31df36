#include "lobby/lives/HeartFan.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr int mostHearts = 12;  // more would be too small to count

}  // namespace

void HeartFan::Show(int lives, int most, bool areOfTournament) {
    const std::string kind = areOfTournament ? "-tournament" : "";
    const auto count = static_cast<std::size_t>(std::clamp(most, 1, mostHearts));
    if (hearts.size() != count) Arrange(count);
    for (int i = 0; i < std::ssize(hearts); ++i)
        hearts[static_cast<std::size_t>(i)]->SetSpriteName(i < lives    ? "heart-full" + kind
                                                           : i == lives ? "heart-filling" + kind
                                                                        : "heart-empty");
}

void HeartFan::Arrange(std::size_t count) {
    for (const auto& old : hearts) old->Owner().Destroy();
    hearts.clear();
    heart->Owner().SetActive(false);
    // How far a heart stands from the middle. With an odd number one heart stands in the middle, and the others stand
    // in pairs.
    const auto distanceOf = [&](std::size_t i) { return count % 2 ? static_cast<float>((i + 1) / 2) : i / 2 + 0.5f; };
    const auto weightOf = [&](std::size_t i) { return 1 / (1 + 0.6f * distanceOf(i)); };
    float sum = 0;
    for (std::size_t i = 0; i < count; ++i) sum += weightOf(i);

    constexpr float overlap = 0.9f;
    std::array<float, 2> edges{};  // how far the hearts reach to the left and to the right so far
    for (std::size_t i = 0; i < count; ++i) {
        const float distance = distanceOf(i), size = width * weightOf(i) / sum / overlap, half = size * overlap / 2;
        const std::size_t side = (i + count) % 2;
        const float x = distance == 0 ? 0 : edges[side] + half;
        if (distance == 0)
            edges = {half, half};
        else
            edges[side] = x + half;
        SceneObject& copy = SceneObject::Clone(heart->Owner(), &Owner());
        copy.SetLocalPosition({side == 0 ? -x : x, -20 * distance, distance * 0.1f});
        copy.SetActive(true);
        hearts.push_back(&copy.Need<UISprite>());
        hearts.back()->SetSize(vec2(size));
    }
}
