// How a puppet moves: keys that are written out, and short forms for what puppets do all the time.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>
#include <sstream>

#include "Puppet.h"

namespace Puppets {

namespace {

// Angles are in degrees. Half of this is the widest step that two neighbouring written angle keys
// may make.
constexpr double fullTurn = 360;

struct NamedEase {
    const char* name;
    Ease ease;
};
// Words that may end a key. "smooth" has the default curve of Ease, which a key without such a
// word gets, too.
const NamedEase eases[] = {
    {"smooth", {}},
    {"linear", {Ease::Linear, {}}},
    {"step", {Ease::Step, {}}},
    {"in", {Ease::Curve, {0.5, 0, 0.9, 0.6}}},
    {"out", {Ease::Curve, {0.1, 0.4, 0.5, 1}}},
    {"over", {Ease::Curve, {0.34, 1.56, 0.64, 1}}},  // past its aim and back
};

class MotionReader {
public:
    MotionReader(const std::string& source, const Rig& rig) : source(source), rig(rig) {}

    // Builds the animation in layers: a copy of the model, then the element's own attributes, then
    // its motions. The result is moved out at the end, so a reader serves for one animation.
    Animation Read(pugi::xml_node node, const std::vector<Animation>& before) {
        Words words(node, source);
        if (const std::string model = words.Text("like"); !model.empty()) {
            const auto found = std::ranges::find(before, model, &Animation::name);
            if (found == before.end()) words.Refuse("there is no animation '{}' above", model);
            made = *found;
        }
        // Has to follow the copy, which brings the model's name along. The length falls back to
        // that of the model, but isPartial is set from this element alone.
        made.name = words.Need("name");
        made.length = words.Number("length", made.length);
        made.isPartial = words.Flag("partial");
        words.End();
        // The order of the motions counts: a wave or a spin spreads over the length known so far.
        // An event above it may have stretched that, while written keys stretch it only after this
        // loop.
        for (const pugi::xml_node child : node.children()) ReadMotion(child);
        // Put never gets an empty list, so there is a last key. Inherited keys count as well: with
        // length="0" and a model whose remaining keys run to 2 s, the length becomes 2.
        for (const auto& [target, keys] : made.keys) made.length = std::max(made.length, keys.back().time);
        // Events of the same time stay in the order in which they were added, those of the model
        // first.
        std::ranges::stable_sort(made.events, {}, &EventKey::time);
        return std::move(made);
    }

private:
    void ReadMotion(pugi::xml_node node) {
        Words words(node, source);
        const std::string name = words.Name();
        if (name == "move") {
            const int bone = rig.FindBone(words.Need("bone"), words);
            // ReadKeys skips an attribute that is missing, so one <move> can set a single property
            // or all three.
            ReadKeys(words, "angle", {Property::Angle, bone}, 1);
            ReadKeys(words, "at", {Property::Place, bone}, 2);
            ReadKeys(words, "scale", {Property::Scale, bone}, 2);
        } else if (name == "swing" || name == "bob") {
            ReadWave(words, name == "bob");
        } else if (name == "spin") {
            ReadSpin(words);
        } else if (name == "show") {
            const int part = rig.FindPart(words.Need("part"), words);
            ReadKeys(words, "look", {Property::Look, part}, 0);
            // Colour and opacity are one property, so giving both for a part is refused as moving
            // it twice.
            ReadKeys(words, "color", {Property::Color, part}, -1);
            ReadKeys(words, "alpha", {Property::Color, part}, -2);
        } else if (name == "reach") {
            ReadReach(words);
        } else if (name == "event") {
            made.events.push_back({words.Number("at", 0), words.Need("name"), words.Text("text"),
                                   static_cast<int>(words.Number("integer", 0)), words.Number("number", 0)});
            made.length = std::max(made.length, made.events.back().time);
        } else if (name == "lift") {
            made.lifts.push_back({rig.FindPart(words.Need("part"), words), rig.FindPart(words.Need("over"), words),
                                  words.Number("from", 0), words.Number("to", 1e9)});
        } else {
            words.Refuse("<{}> is no motion", name);
        }
        words.End();
    }

    // Checks `own` rather than `made.keys`, which also holds what came from the model. So an
    // animation may replace its model's keys, but can't set the same property twice itself.
    void Put(const Words& words, std::pair<Property, int> target, std::vector<Key> keys) {
        if (!own.insert(target).second) words.Refuse("this is moved twice in '{}'", made.name);
        made.keys[target] = std::move(keys);
    }

    // Reads keys like "time value; time value ease". `numbers` says how many numbers a key has; 0 means the name of a
    // look, -1 a colour, -2 an opacity.
    void ReadKeys(Words& words, const char* attribute, std::pair<Property, int> target, int numbers) {
        const std::string text = words.Text(attribute);
        if (text.empty()) return;
        std::vector<Key> keys;
        std::istringstream list(text);
        // An entry is taken apart from both ends: the ease from the back, then the time from the
        // front, and the rest is the value. "0.5 30 out" gives the "out" curve, 0.5 s and 30.
        for (std::string entry; std::getline(list, entry, ';');) {
            std::istringstream stream(entry);
            std::vector<std::string> tokens;
            for (std::string token; stream >> token;) tokens.push_back(token);
            // Lets a list end with a semicolon.
            if (tokens.empty()) continue;
            Key key;
            key.ease = TakeEase(tokens);
            key.time = ReadNumbers(tokens[0], words)[0];
            tokens.erase(tokens.begin());
            ReadValue(words, key, tokens, numbers);
            // Equal times pass, falling ones don't, and the first key can't lie before 0.
            if (key.time < (keys.empty() ? 0 : keys.back().time))
                words.Refuse("the key at {} s comes too late", key.time);
            // ReadValue has already made sure that an angle key has its one number. A step from 0
            // to 200 is refused, one of exactly 180 passes.
            const bool isFar = target.first == Property::Angle && !keys.empty() &&
                               std::abs(key.values[0] - keys.back().values[0]) > fullTurn / 2;
            if (isFar) words.Refuse("a bone turns the short way: add a key before {} s, or use <spin>", key.time);
            keys.push_back(std::move(key));
        }
        // A list without any entries changes nothing, so the model's keys stay.
        if (!keys.empty()) Put(words, target, std::move(keys));
    }

    // Needs at least one token, and removes the last one if it names an ease. A lone token stays,
    // as it has to be the time. An unknown word stays as well and is left to ReadValue.
    static Ease TakeEase(std::vector<std::string>& tokens) {
        const auto named =
            std::ranges::find_if(eases, [&](const NamedEase& ease) { return tokens.back() == ease.name; });
        if (tokens.size() < 2 || named == std::end(eases)) return {};
        tokens.pop_back();
        return named->ease;
    }

    static void ReadValue(const Words& words, Key& key, const std::vector<std::string>& tokens, int numbers) {
        if (numbers == 0) {
            // "-" gives the empty name, the same that Rest uses for a part that shows nothing.
            key.text = tokens.empty() || tokens[0] == "-" ? "" : tokens[0];
        } else if (numbers == -1) {
            const std::uint32_t color = ReadColor(tokens.empty() ? "" : tokens[0], words);
            // The highest byte comes first, and each is brought to the range from 0 to 1: 0x33
            // becomes 51 / 255 = 0.2.
            for (const int shift : {24, 16, 8, 0}) key.values.push_back((color >> shift & 255) / 255.0);
        } else {
            for (const std::string& token : tokens) key.values.push_back(ReadNumbers(token, words)[0]);
            // An opacity is stored as a whole colour: "0.5" becomes 1, 1, 1, 0.5. The part's own
            // colour doesn't enter into it.
            if (numbers == -2 && key.values.size() == 1) key.values = {1, 1, 1, key.values[0]};
            // One number stands for both directions: the key "1 6" means 6 in x and in y at 1 s.
            if (numbers == 2 && key.values.size() == 1) key.values.push_back(key.values[0]);
            if (static_cast<int>(key.values.size()) != (numbers == -2 ? 4 : numbers))
                words.Refuse("the key at {} s has {} numbers", key.time, tokens.size());
        }
    }

    // Reads a sine over the whole length, which swings to both sides, or to one side and back.
    void ReadWave(Words& words, bool isOneSided) {
        const int bone = rig.FindBone(words.Need("bone"), words);
        // The delay counts in swings, not in seconds: with 0.25 a swing starts at sin(-90°) = -1
        // instead of 0.
        const double times = words.Number("times", 1), delay = words.Number("delay", 0);
        if (made.length <= 0) words.Refuse("the animation needs a length for this");
        // The upper bound also limits the keys, to 16001 for each property.
        if (times <= 0 || times > 1000) words.Refuse("this cannot happen {} times", times);
        const auto put = [&](Property property, Vector size, Vector middle, std::size_t numbers) {
            // Sixteen straight pieces make up one swing. Rounding up leaves at least one piece, so
            // that the division by `steps` works: 0.1 times gives 2.
            const int steps = static_cast<int>(std::ceil(16 * times));
            std::vector<Key> keys;
            for (int i = 0; i <= steps; ++i) {
                // With a length of 4 s and 2 times there are 32 steps. At i = 4, `part` is 0.125,
                // the time 0.5 s and the phase a quarter of a circle, where the sine is 1.
                const double part = static_cast<double>(i) / steps,
                             phase = (part * times - delay) * 2 * std::numbers::pi;
                const double wave = isOneSided ? (1 - std::cos(phase)) / 2 : std::sin(phase);
                Key key{.time = part * made.length, .ease = {Ease::Linear, {}}};
                key.values = {middle.x + size.x * wave, middle.y + size.y * wave};
                // An angle keeps x alone.
                key.values.resize(numbers);
                keys.push_back(std::move(key));
            }
            Put(words, {property, bone}, std::move(keys));
        };
        if (words.Has("angle")) put(Property::Angle, {words.Number("angle", 0), 0}, {}, 1);
        if (words.Has("at")) put(Property::Place, words.Pair("at", {}), {}, 2);
        if (words.Has("scale")) {
            const Vector size = words.Pair("scale", {});
            // The author gives the scale at the peak, and the wave needs its distance from 1. For
            // 1.2, a bob runs from 1 to 1.2 and a swing from 0.8 to 1.2.
            put(Property::Scale, {size.x - 1, size.y - 1}, {1, 1}, 2);
        }
    }

    void ReadSpin(Words& words) {
        const int bone = rig.FindBone(words.Need("bone"), words);
        const double times = words.Number("times", 1);
        if (made.length <= 0) words.Refuse("the animation needs a length for this");
        if (std::abs(times) > 1000) words.Refuse("this cannot happen {} times", times);
        // A step is a quarter turn at most, well below the half turn from which the short way
        // would lead back. -1 times gives 0, -90, -180, -270 and -360. Zero times still takes one
        // step, as `part` divides by it.
        const int steps = std::max(1, static_cast<int>(std::ceil(std::abs(times) * 4)));
        std::vector<Key> keys;
        for (int i = 0; i <= steps; ++i) {
            const double part = static_cast<double>(i) / steps;
            keys.push_back({part * made.length, {part * times * fullTurn}, "", {Ease::Linear, {}}});
        }
        Put(words, {Property::Angle, bone}, std::move(keys));
    }

    void ReadReach(Words& words) {
        const std::string name = words.Need("name");
        const auto found = std::ranges::find(rig.reaches, name, &Reach::name);
        if (found == rig.reaches.end()) words.Refuse("there is no reach '{}'", name);
        // The target is the reach's place in rig.reaches, which Rest uses as an index again.
        ReadKeys(words, "mix", {Property::Reach, static_cast<int>(found - rig.reaches.begin())}, 1);
    }

    const std::string& source;
    const Rig& rig;
    Animation made;
    // The properties that the animation moves itself, without those of its model.
    std::set<std::pair<Property, int>> own;
};

// Gives the state without motion as a single key at time 0. Angle, place and scale are relative to
// the bone, so their rest is the same for all bones. Look, colour and mix are absolute and come
// from the rig.
std::vector<Key> Rest(const Rig& rig, std::pair<Property, int> target) {
    Key key;
    const auto index = static_cast<std::size_t>(target.second);
    switch (target.first) {
        case Property::Angle:
            key.values = {0};
            break;
        case Property::Place:
            key.values = {0, 0};
            break;
        case Property::Scale:
            key.values = {1, 1};
            break;
        case Property::Look:
            key.text = rig.parts[index].shown.value_or("");
            break;
        case Property::Color:
            for (const int shift : {24, 16, 8, 0})
                key.values.push_back((rig.parts[index].color >> shift & 255) / 255.0);
            break;
        case Property::Reach:
            key.values = {rig.reaches[index].mix};
            break;
    }
    return {key};
}

}  // namespace

std::vector<Animation> ReadAnimations(pugi::xml_node root, const std::string& source, const Rig& rig) {
    std::vector<Animation> animations;
    for (const pugi::xml_node node : root.children("animation")) {
        // The reader sees just the animations above this one, so a model has to be written first.
        // Those hold no rest keys yet, and none are inherited.
        auto animation = MotionReader(source, rig).Read(node, animations);
        if (Has(animations, animation.name))
            Words(node, source).Refuse("there are two animations '{}'", animation.name);
        animations.push_back(std::move(animation));
    }
    // Each animation brings back to rest what only others move, so that nothing is left over when they follow each
    // other.
    std::map<std::pair<Property, int>, std::vector<Key>> moved;
    // Collects the targets of all animations, partial ones included, before any animation is
    // extended below.
    for (const Animation& animation : animations) {
        for (const auto& [target, keys] : animation.keys) moved.try_emplace(target, Rest(rig, target));
    }
    for (Animation& animation : animations) {
        for (auto& [target, keys] : animation.keys) {
            // An animation that starts to move something later sets out from rest, and its first
            // written key is eased from there. This goes for partial ones, too.
            if (keys.front().time > 0) keys.insert(keys.begin(), Rest(rig, target)[0]);
        }
        // Inserting into a map leaves existing targets as they are, so just the missing ones are
        // added. Their keys lie at time 0 and don't change the length.
        if (!animation.isPartial) animation.keys.insert(moved.begin(), moved.end());
    }
    return animations;
}

}  // namespace Puppets
