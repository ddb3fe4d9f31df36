#include "runtime/Random.h"

#include <cmath>
#include <cstdlib>
#include <random>

#include "base/Errors.h"

namespace {

std::uint64_t globalState = 0x9E3779B97F4A7C15;

std::uint64_t Advance(std::uint64_t& state) {
    std::uint64_t value = state += 0x9E3779B97F4A7C15;
    value = (value ^ value >> 30) * 0xBF58476D1CE4E5B9;
    value = (value ^ value >> 27) * 0x94D049BB133111EB;
    return value ^ value >> 31;
}

// minValue is below maxValue.
int DrawBetween(std::uint64_t& state, int minValue, int maxValue) {
    const auto width = static_cast<std::uint64_t>(static_cast<std::int64_t>(maxValue) - minValue);
    return static_cast<int>(minValue + static_cast<std::int64_t>((Advance(state) >> 32) * width >> 32));
}

// The order matters: it decides which name belongs to a seed.
constexpr const char* names[199] = {
    "Emma",     "Noah",     "Olivia",   "Liam",     "Ava",      "Mason",    "Sofia",    "Jacob",     "Isabella",
    "Lucas",    "Mia",      "Ethan",    "Amelia",   "Oliver",   "Harper",   "Elijah",   "Ella",      "Aiden",
    "Lily",     "James",    "Aria",     "Logan",    "Chloe",    "Benjamin", "Grace",    "Alexander", "Zoe",
    "Daniel",   "Nora",     "Henry",    "Hannah",   "Samuel",   "Lea",      "David",    "Ellie",     "Joseph",
    "Ruby",     "Carter",   "Alice",    "Owen",     "Clara",    "Wyatt",    "Freya",    "John",      "Ida",
    "Jack",     "Maja",     "Luke",     "Alma",     "Jayden",   "Laura",    "Dylan",    "Anna",      "Leo",
    "Karla",    "Gabriel",  "Josefine", "Isaac",    "Emil",     "Agnes",    "William",  "Ellen",     "Oscar",
    "Mathilde", "Victor",   "Marie",    "Malthe",   "Victoria", "August",   "Nanna",    "Valdemar",  "Signe",
    "Felix",    "Astrid",   "Theo",     "Luna",     "Otto",     "Sara",     "Anton",    "Liva",      "Storm",
    "Julie",    "Elias",    "Asta",     "Magnus",   "Caroline", "Frida",    "Karl",     "Vigga",     "Alfred",
    "Filippa",  "Arthur",   "Rosa",     "Adam",     "Johanne",  "Villads",  "Silje",    "Viggo",     "Merle",
    "Liam",     "Ella",     "Noah",     "Lily",     "Lucas",    "Clara",    "Emil",     "Anna",      "Oscar",
    "Alma",     "Emma",     "Noah",     "Olivia",   "Liam",     "Ava",      "Mason",    "Sofia",     "Jacob",
    "Isabella", "Lucas",    "Mia",      "Ethan",    "Amelia",   "Oliver",   "Harper",   "Elijah",    "Ella",
    "Aiden",    "Lily",     "James",    "Aria",     "Logan",    "Chloe",    "Benjamin", "Grace",     "Alexander",
    "Zoe",      "Daniel",   "Nora",     "Henry",    "Hannah",   "Samuel",   "Lea",      "David",     "Ellie",
    "Joseph",   "Ruby",     "Carter",   "Alice",    "Owen",     "Clara",    "Wyatt",    "Freya",     "John",
    "Ida",      "Jack",     "Maja",     "Luke",     "Alma",     "Jayden",   "Laura",    "Dylan",     "Anna",
    "Leo",      "Karla",    "Gabriel",  "Josefine", "Isaac",    "Emil",     "Agnes",    "William",   "Ellen",
    "Oscar",    "Mathilde", "Victor",   "Marie",    "Malthe",   "Victoria", "August",   "Nanna",     "Valdemar",
    "Signe",    "Felix",    "Astrid",   "Theo",     "Luna",     "Otto",     "Sara",     "Anton",     "Liva",
    "Storm",    "Julie",    "Elias",    "Asta",     "Magnus",   "Caroline", "Frida",    "Karl",      "Vigga",
    "Alfred",
};

}  // namespace

void GlobalRandom::Seed(std::uint64_t seed) { globalState = seed; }

std::uint64_t GlobalRandom::Next() { return Advance(globalState); }

float GlobalRandom::Value() { return static_cast<float>(static_cast<double>(Next() >> 32) / 4294967295.0); }

int GlobalRandom::Range(int minValue, int maxValue) {
    return minValue >= maxValue ? minValue : DrawBetween(globalState, minValue, maxValue);
}

float GlobalRandom::Range(float minValue, float maxValue) { return minValue + (maxValue - minValue) * Value(); }

std::uint32_t NoiseRngMath::Value(std::uint32_t position, std::uint32_t seed) {
    std::uint32_t value = seed + position * 0xB529711D;
    value ^= value >> 8;
    value += 0x5BC2D348;
    value ^= value << 8;
    value *= 0x1B56C4F5;
    return value ^ value >> 8;
}

int NoiseRngMath::GetIntInRangeFromUint(std::uint32_t value, int minInclusive, int maxExclusive) {
    const double share = value / 4294967295.0;
    return std::max(
        minInclusive,
        static_cast<int>(std::ceil(minInclusive + share * (static_cast<double>(maxExclusive) - minInclusive)) - 1));
}

float NoiseRngMath::GetFloatInRangeFromUint(std::uint32_t value, float minInclusive, float maxInclusive) {
    return minInclusive + (maxInclusive - minInclusive) * static_cast<float>(value / 4294967295.0);
}

int NoiseRng::Range(int minValue, int maxValue) {
    const std::uint32_t value = GetNextValue();
    return minValue >= maxValue ? minValue : NoiseRngMath::GetIntInRangeFromUint(value, minValue, maxValue);
}

float NoiseRng::RangeFloat(float minValue, float maxValue) {
    const std::uint32_t value = GetNextValue();
    return minValue >= maxValue ? minValue : NoiseRngMath::GetFloatInRangeFromUint(value, minValue, maxValue);
}

// 24 bits fit into a float unrounded: it stays below 1.
float SeededRandom::GetNextFloat() { return static_cast<float>(Advance(state) >> 40) / 16777216.0f; }

int SeededRandom::Range(int minValue, int maxValue) {
    if (minValue > maxValue) Fail("a random draw from {} to {} has its bounds reversed", minValue, maxValue);
    return minValue == maxValue ? minValue : DrawBetween(state, minValue, maxValue);
}

float SeededRandom::RangeFloat(float minValue, float maxValue) {
    const float share = GetNextFloat();
    return minValue >= maxValue ? minValue : minValue + (maxValue - minValue) * share;
}

std::unique_ptr<IRandom> EngineRandomFactory::MakeRandom(int seed) {
    if (seed != 0) Fail("the engine's global generator takes no seed of a single source, got {}", seed);
    return std::make_unique<EngineRandom>();
}

std::string MakeGuid() {
    std::random_device device;
    std::string id;
    for (const int length : {8, 4, 4, 4, 12}) {
        if (!id.empty()) id += '-';
        for (int i = 0; i < length; ++i) id += "0123456789abcdef"[device() & 15];
    }
    return id;
}

int DrawUnrepeatable(int maxValue) {
    std::random_device device;
    return std::uniform_int_distribution<int>(0, maxValue - 1)(device);
}

std::string RandomName(int seed) {
    if (seed == -1) seed = GlobalRandom::Range(0, 1000);
    return names[std::abs(seed % static_cast<int>(std::size(names)))];
}
