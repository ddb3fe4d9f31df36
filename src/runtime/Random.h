#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

// A source of random draws.
class IRandom {
public:
    virtual ~IRandom() = default;
    virtual float GetNextFloat() = 0;                              // 0 to 1, both possible
    virtual int Range(int minValue, int maxValue) = 0;             // below maxValue
    virtual float RangeFloat(float minValue, float maxValue) = 0;  // both possible
};

// The game's one global generator. A seed makes a whole run repeatable.
namespace GlobalRandom {

void Seed(std::uint64_t seed);
std::uint64_t Next();
float Value();  // 0 to 1, both possible
int Range(int minValue, int maxValue);
float Range(float minValue, float maxValue);

}  // namespace GlobalRandom

class EngineRandom final : public IRandom {
public:
    float GetNextFloat() override { return GlobalRandom::Value(); }
    int Range(int minValue, int maxValue) override { return GlobalRandom::Range(minValue, maxValue); }
    float RangeFloat(float minValue, float maxValue) override { return GlobalRandom::Range(minValue, maxValue); }
};

// The random number at a position of the sequence that this seed stands for.
namespace NoiseRngMath {

std::uint32_t Value(std::uint32_t position, std::uint32_t seed);
int GetIntInRangeFromUint(std::uint32_t value, int minInclusive, int maxExclusive);
float GetFloatInRangeFromUint(std::uint32_t value, float minInclusive, float maxInclusive);

}  // namespace NoiseRngMath

// Draws that can be repeated: the same seed gives the same sequence everywhere.
class NoiseRng final : public IRandom {
public:
    explicit NoiseRng(int seed = 0) : seed(static_cast<std::uint32_t>(seed)) {}
    std::uint32_t GetNextValue() { return NoiseRngMath::Value(++position, seed); }
    float GetNextFloat() override { return static_cast<float>(GetNextValue() / 4294967295.0); }
    int Range(int minValue, int maxValue) override;
    float RangeFloat(float minValue, float maxValue) override;

private:
    std::uint32_t seed, position = 0;
};

// Draws one after the other, like the global generator, but repeatable and for its owner alone.
class SeededRandom final : public IRandom {
public:
    explicit SeededRandom(int seed) : state(static_cast<std::uint64_t>(seed)) {}
    float GetNextFloat() override;                   // below 1
    int Range(int minValue, int maxValue) override;  // refuses a maxValue below minValue
    float RangeFloat(float minValue, float maxValue) override;

private:
    std::uint64_t state;
};

// Makes random sources with seeds of their own. The caller doesn't know which kind of source it gets.
class IRandomFactory {
public:
    virtual ~IRandomFactory() = default;
    virtual std::unique_ptr<IRandom> MakeRandom(int seed) = 0;
};
template <class Source>
class RandomFactory final : public IRandomFactory {
public:
    std::unique_ptr<IRandom> MakeRandom(int seed) override { return std::make_unique<Source>(seed); }
};
using NoiseRngFactory = RandomFactory<NoiseRng>;
using SeededRandomFactory = RandomFactory<SeededRandom>;
class EngineRandomFactory final : public IRandomFactory {
public:
    std::unique_ptr<IRandom> MakeRandom(int seed) override;  // refuses every seed but 0
};

// Picks one item, each with a chance that grows with its weight.
template <class T>
class Lottery {
public:
    struct Ticket {
        T item;
        float weight;
    };
    // Changes the weights while drawing. It has no memory: it is asked twice for each ticket.
    std::function<float(const T& item, float weight)> chanceModifier;

    Lottery() = default;
    explicit Lottery(const std::vector<T>& items) {
        for (const T& item : items) Add(1, item);
    }

    void Add(float weight, T item) { tickets.push_back({std::move(item), weight}); }
    void Remove(const T& item) {
        const auto found = std::ranges::find(tickets, item, &Ticket::item);
        if (found != tickets.end()) tickets.erase(found);
    }
    void Clear() { tickets.clear(); }
    int Count() const { return static_cast<int>(tickets.size()); }
    bool Contains(const T& item) const { return std::ranges::find(tickets, item, &Ticket::item) != tickets.end(); }
    const std::vector<Ticket>& Tickets() const { return tickets; }

    // Picks an item at random. Without tickets it returns a default T().
    T PickRandomItem(bool remove = false) {
        EngineRandom random;
        return PickRandomItem(random, remove);
    }
    T PickRandomItem(IRandom& random, bool remove = false) {
        const float drawn = random.GetNextFloat();
        float total = 0, sum = 0;
        for (const Ticket& ticket : tickets) total += WeightOf(ticket);
        for (auto ticket = tickets.begin(); ticket != tickets.end(); ++ticket) {
            sum += WeightOf(*ticket);
            if (sum < drawn * total) continue;
            T item = ticket->item;
            if (remove) tickets.erase(ticket);
            return item;
        }
        return T();
    }

private:
    float WeightOf(const Ticket& ticket) const {
        return chanceModifier ? chanceModifier(ticket.item, ticket.weight) : ticket.weight;
    }
    std::vector<Ticket> tickets;
};

// Puts a list in random order. The same source and seed give the same order everywhere.
template <class T>
void Shuffle(std::vector<T>& list, IRandom& random) {
    const int count = static_cast<int>(list.size());
    for (int i = 0; i < count - 1; ++i)
        std::swap(list[static_cast<std::size_t>(i)], list[static_cast<std::size_t>(random.Range(i, count))]);
}
template <class T>
void Shuffle(std::vector<T>& list) {
    EngineRandom random;
    Shuffle(list, random);
}
// Puts a list in random order in which no item keeps its place.
template <class T>
void ShuffleNoSameIndices(std::vector<T>& list, IRandom& random) {
    const int count = static_cast<int>(list.size());
    for (int i = 0; i < count - 1; ++i)
        std::swap(list[static_cast<std::size_t>(i)], list[static_cast<std::size_t>(random.Range(i + 1, count))]);
}
// Nothing special, a T(), when there is nothing to pick from.
template <class T>
T PickRandom(const std::vector<T>& list) {
    if (list.empty()) return T();
    return list[static_cast<std::size_t>(GlobalRandom::Range(0, static_cast<int>(list.size())))];
}

// An id that nobody else has: "8-4-4-4-12" lower-case hexadecimal digits. Not made by the generators above.
std::string MakeGuid();
// A random number from 0 to below maxValue. It comes from the same source as MakeGuid, so no seed can repeat it.
int DrawUnrepeatable(int maxValue);

// A made-up opponent's name; the same seed always gives the same one, -1 any.
std::string RandomName(int seed = -1);
