#pragma once

#include <pugixml.hpp>

#include <map>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include <fmt/format.h>

// A puppet as its author writes it, in XML, and as the game reads it. The words are explained in docs/art.md.
namespace Puppets {

struct Vector {
    double x = 0, y = 0;
};

// Reads the attributes of an element. The reader has to ask for every attribute: one that is left over is an error.
class Words {
public:
    Words(pugi::xml_node node, const std::string& source) : node(node), source(source) {}

    template <class... Arguments>
    [[noreturn]] void Refuse(fmt::format_string<Arguments...> text, Arguments&&... arguments) const {
        throw std::runtime_error(
            fmt::format("line {}: {}", Line(), fmt::format(text, std::forward<Arguments>(arguments)...)));
    }

    bool Has(const char* name) const { return node.attribute(name); }
    std::string Text(const char* name, const std::string& otherwise = "");
    std::string Need(const char* name);
    double Number(const char* name, double otherwise);
    Vector Pair(const char* name, Vector otherwise);  // a single number stands for both
    bool Flag(const char* name);
    // Returns the place of the attribute's word in this list.
    int Choice(const char* name, std::initializer_list<const char*> choices);
    void End() const;

    std::string Name() const { return node.name(); }
    pugi::xml_node Node() const { return node; }

private:
    int Line() const;

    pugi::xml_node node;
    const std::string& source;
    std::vector<std::string> asked;
};

// Numbers separated by blanks.
std::vector<double> ReadNumbers(const std::string& text, const Words& words);
std::uint32_t ReadColor(const std::string& text, const Words& words);

struct Bone {
    std::string name;
    int parent = -1;
    Vector at, scale{1, 1};
    double angle = 0, length = 0;
    bool isRigid = false, isUpright = false;  // isRigid: doesn't scale with its parent; isUpright: doesn't turn with it
};

// One picture that a part can show.
struct Look {
    std::string name, skin, sprite;  // an empty skin is the default one
    Vector at, scale{1, 1}, size;
    double angle = 0;
    std::uint32_t color = 0xFFFFFFFF;
    std::vector<int> bendingBones;  // a chain of bones that bends the picture along its length
};

struct Part {
    std::string name;
    int bone = 0, blend = 0;
    double depth = 0;
    std::uint32_t color = 0xFFFFFFFF;
    std::optional<std::string> shown;
    std::vector<Look> looks;
};

struct Reach {
    std::string name;
    std::vector<int> bones;
    int target = 0;
    double mix = 1;
    bool bendsBack = false;
};

struct Rig {
    std::vector<Bone> bones;
    std::vector<Part> parts;  // the farthest first
    std::vector<Reach> reaches;

    int FindBone(const std::string& name, const Words& words) const;
    int FindPart(const std::string& name, const Words& words) const;
};

// The way to a key, as a curve through (0, 0) and (1, 1).
struct Ease {
    enum Kind { Linear, Step, Curve } kind = Curve;
    double points[4] = {0.45, 0, 0.55, 1};
};

struct Key {
    double time = 0;
    std::vector<double> values;
    std::string text;  // the name of the look, in keys of looks
    Ease ease;         // how the value gets here from the key before
};

// What changes on a bone, a part or a reach. The numbers are those of the file.
enum class Property { Scale = 0, Angle = 1, Place = 2, Look = 3, Color = 4, Reach = 10 };

struct EventKey {
    double time = 0;
    std::string name, text;
    int integer = 0;
    double number = 0;
};

// A part that lies directly over another one for a while.
struct Lift {
    int part, over;
    double from, to;
};

struct Animation {
    std::string name;
    double length = 0;
    bool isPartial = false;  // whether it is played over another animation, and leaves alone what it doesn't move
    std::map<std::pair<Property, int>, std::vector<Key>> keys;
    std::vector<EventKey> events;
    std::vector<Lift> lifts;
};

bool Has(const auto& list, const std::string& name) {
    for (const auto& item : list) {
        if (item.name == name) return true;
    }
    return false;
}

using SpriteSizes = std::map<std::string, Vector>;

Rig ReadRig(pugi::xml_node root, const std::string& source, const SpriteSizes& sprites);
std::vector<Animation> ReadAnimations(pugi::xml_node root, const std::string& source, const Rig& rig);

// The whole way, from text to the binary layout. Throws an error that begins with its line.
std::string Compile(const std::string& source, const SpriteSizes& sprites, const std::string& atlas);

}  // namespace Puppets
