// Writes a puppet in the binary layout of skeletons: numbers with the highest byte first, counts in groups of seven
// bits.
#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>
#include <numeric>
#include <set>

#include "Puppet.h"

namespace Puppets {

namespace {

class Writer {
public:
    // Keeps the low eight bits, so -1 is written as 255.
    Writer& Byte(int value) {
        bytes += static_cast<char>(value);
        return *this;
    }
    Writer& Fixed(std::uint32_t value) {
        for (const int shift : {24, 16, 8, 0}) Byte(static_cast<int>(value >> shift & 255));
        return *this;
    }
    Writer& Float(double value) { return Fixed(std::bit_cast<std::uint32_t>(static_cast<float>(value))); }
    Writer& Pair(Vector value) { return Float(value.x).Float(value.y); }
    // Writes seven bits at a time, the lowest first; the high bit of a byte says that more follow.
    // 300 becomes 172 and 2. A negative number wraps to a large one and takes five bytes.
    Writer& Count(auto count) {
        auto value = static_cast<std::uint32_t>(count);
        for (; value > 127; value >>= 7) Byte(static_cast<int>(value & 127) | 128);
        return Byte(static_cast<int>(value));
    }
    // Folds the sign into the lowest bit, so that small negative numbers stay short too: 0, -1, 1,
    // -2 become 0, 1, 2, 3.
    Writer& Signed(int value) {
        return Count(static_cast<std::uint32_t>(value) << 1 ^ static_cast<std::uint32_t>(value >> 31));
    }
    // The number ahead is one more than that of the characters, not the bytes: bytes that continue
    // a UTF-8 character aren't counted. An "é" gives 2 and then its two bytes. An empty text gives
    // 1, which keeps it apart from Nothing.
    Writer& Text(const std::string& text) {
        Count(1 + std::ranges::count_if(text, [](char letter) { return (letter & 0xC0) != 0x80; }));
        bytes += text;
        return *this;
    }
    Writer& Nothing() { return Byte(0); }

    std::string bytes;
};

// ---- Pictures that bones bend

struct Place {
    double a = 1, b = 0, c = 0, d = 1, x = 0, y = 0;  // columns (a, b) and (c, d)

    Vector ToWorld(Vector point) const { return {x + a * point.x + c * point.y, y + b * point.x + d * point.y}; }
    // Undoes ToWorld by the inverse of the two columns. Their determinant must not be zero, so
    // neither scale of a bone may be zero here.
    Vector ToLocal(Vector point) const {
        const double size = a * d - b * c, dx = point.x - x, dy = point.y - y;
        return {(d * dx - c * dy) / size, (a * dy - b * dx) / size};
    }
};

// Where a bone lies at rest.
Place PlaceOf(const Rig& rig, int index) {
    const Bone& bone = rig.bones[static_cast<std::size_t>(index)];
    const double angle = bone.angle * std::numbers::pi / 180, cosine = std::cos(angle), sine = std::sin(angle);
    const Place parent = bone.parent < 0 ? Place{} : PlaceOf(rig, bone.parent);
    const Vector origin = parent.ToWorld(bone.at);
    const auto turn = [&](Vector way) {
        return Vector{parent.a * way.x + parent.c * way.y, parent.b * way.x + parent.d * way.y};
    };
    const Vector right = turn({cosine * bone.scale.x, sine * bone.scale.x}),
                 up = turn({-sine * bone.scale.y, cosine * bone.scale.y});
    return {right.x, right.y, up.x, up.y, origin.x, origin.y};
}

double Distance(Vector a, Vector b) { return std::hypot(a.x - b.x, a.y - b.y); }

// Returns how strongly each bone of a chain holds a point. Around a joint, one bone gives way to the next.
std::vector<double> WeightsAt(Vector point, const std::vector<Place>& chain) {
    std::vector<double> weights(chain.size(), 0);
    // The first bone starts with the whole weight, so the chain must not be empty; WriteLook sees
    // to that.
    weights[0] = 1;
    for (std::size_t i = 1; i < chain.size(); ++i) {
        const Vector joint{chain[i].x, chain[i].y}, before{chain[i - 1].x, chain[i - 1].y};
        const double length = std::max(Distance(joint, before), 1e-6);
        // How far the point lies past the joint, in lengths of the bone before: -1 at that bone's
        // start, 0 at the joint.
        const double along = ((point.x - joint.x) * (joint.x - before.x) + (point.y - joint.y) * (joint.y - before.y)) /
                             (length * length);
        // The change begins half a length before the joint and ends half a length after it. At the
        // joint itself smooth is 0.5; at along = 0.25 the share is 0.75 and smooth is about 0.84.
        const double share = std::clamp(along + 0.5, 0.0, 1.0), smooth = share * share * (3 - 2 * share);
        // What the new bone takes is taken from the earlier ones in proportion, so the sum stays
        // 1.
        for (std::size_t j = 0; j < i; ++j) weights[j] *= 1 - smooth;
        weights[i] = smooth;
    }
    return weights;
}

// Writes the picture as a net of squares, so fine that its lines stay smooth when it is bent.
void WriteBentLook(Writer& out, const Rig& rig, const Part& part, const Look& look) {
    std::vector<Place> chain;
    for (const int bone : look.bendingBones) chain.push_back(PlaceOf(rig, bone));
    const Place home = PlaceOf(rig, part.bone);
    const double angle = look.angle * std::numbers::pi / 180, cosine = std::cos(angle), sine = std::sin(angle);
    // Six squares for each bone along the longer side, and squares of about the same size along
    // the other. Two bones and a picture of 200 by 50 give 12 columns and 3 rows.
    const double steps = 6 * static_cast<double>(chain.size()) / std::max(look.size.x, look.size.y);
    const int columns = std::max(1, static_cast<int>(std::lround(look.size.x * steps)));
    const int rows = std::max(1, static_cast<int>(std::lround(look.size.y * steps)));

    // One loop fills the three lists, but the file wants them one after another, each behind its
    // length, so they are gathered apart.
    Writer uvs, triangles, weights;
    int weightCount = 0;
    for (int i = 0; i < (columns + 1) * (rows + 1); ++i) {
        const int column = i % (columns + 1), row = i / (columns + 1);
        const double u = static_cast<double>(column) / columns, v = static_cast<double>(row) / rows;
        uvs.Float(u).Float(v);
        const double x = (u - 0.5) * look.size.x * look.scale.x, y = (0.5 - v) * look.size.y * look.scale.y;
        const Vector point = home.ToWorld({look.at.x + cosine * x - sine * y, look.at.y + sine * x + cosine * y});
        const auto shares = WeightsAt(point, chain);
        const auto count = std::ranges::count_if(shares, [](double share) { return share > 0; });
        weights.Float(static_cast<double>(count));
        // One number for the count, then four for each bone: its index, the point's two
        // coordinates and the weight. A point held by two bones takes 9.
        weightCount += 1 + 4 * static_cast<int>(count);
        for (std::size_t bone = 0; bone < chain.size(); ++bone) {
            if (shares[bone] <= 0) continue;
            // The point is stored as each bone sees it at rest, so it goes along when that bone
            // moves.
            weights.Float(look.bendingBones[bone]).Pair(chain[bone].ToLocal(point)).Float(shares[bone]);
        }
        if (column == columns || row == rows) continue;
        const int below = i + columns + 1;
        // Two triangles for a square. With two columns, the first square gives 0, 1, 4 and 0, 4,
        // 3. A corner has two bytes, so the net may have at most 65536 points.
        for (const int corner : {i, i + 1, below + 1, i, below + 1, below})
            triangles.Byte(corner >> 8).Byte(corner & 255);
    }
    out.Count(2 * (columns + 1) * (rows + 1)).bytes += uvs.bytes;
    out.Count(6 * columns * rows).bytes += triangles.bytes;
    out.Count(weightCount).bytes += weights.bytes;
    out.Fixed(look.color).Count(0);  // this look has no outline
    out.Count(0).Pair(look.size);    // nor edges, for editors
}

// ---- The file

class Compiler {
public:
    // Keeps references, so the rig and the animations must outlive the compiler. Write gives its
    // bytes away at the end, so a compiler is for one call.
    Compiler(const Rig& rig, const std::vector<Animation>& animations) : rig(rig), animations(animations) {}

    std::string Write(const std::string& atlas, Vector size) {
        out.Text("").Text("3.3.0").Pair(size).Byte(1).Text(atlas);
        out.Count(rig.bones.size());
        for (const Bone& bone : rig.bones) {
            // The parent is shifted by one to make room for none: -1 becomes 0, and parent 0
            // becomes 1.
            out.Text(bone.name)
                .Count(bone.parent + 1)
                .Pair(bone.at)
                .Pair(bone.scale)
                .Float(bone.angle)
                .Float(bone.length);
            out.Byte(!bone.isRigid).Byte(!bone.isUpright).Fixed(0);
        }
        out.Count(rig.reaches.size());
        for (const Reach& reach : rig.reaches) {
            out.Text(reach.name).Count(reach.bones.size());
            for (const int bone : reach.bones) out.Count(bone);
            out.Count(reach.target).Float(reach.mix).Byte(reach.bendsBack ? -1 : 1);
        }
        out.Count(rig.parts.size());
        for (const Part& part : rig.parts) {
            out.Text(part.name).Count(part.bone).Fixed(part.color);
            WriteShown(part.shown.value_or(""));
            out.Count(part.blend);
        }
        WriteSkins();
        WriteEvents();
        out.Count(animations.size());
        for (const Animation& animation : animations) WriteAnimation(animation);
        return std::move(out.bytes);
    }

private:
    void WriteShown(const std::string& look) {
        if (look.empty())
            out.Nothing();
        else
            out.Text(look);
    }

    void WriteSkins() {
        // This skin comes first, without a name or a place in the count, and is erased from the
        // set below lest it be written twice.
        WriteSkin("");
        std::set<std::string> skins;
        for (const Part& part : rig.parts) {
            for (const Look& look : part.looks) skins.insert(look.skin);
        }
        skins.erase("");
        out.Count(skins.size());
        for (const std::string& skin : skins) {
            out.Text(skin);
            WriteSkin(skin);
        }
    }

    void WriteSkin(const std::string& skin) {
        Writer slots;
        int count = 0;
        std::swap(out, slots);  // what is written next lands in a text of its own
        for (std::size_t i = 0; i < rig.parts.size(); ++i) {
            const Part& part = rig.parts[i];
            const auto looks = std::ranges::count(part.looks, skin, &Look::skin);
            if (looks == 0) continue;
            ++count;
            out.Count(i).Count(looks);
            for (const Look& look : part.looks) {
                if (look.skin == skin) WriteLook(part, look);
            }
        }
        // After this swap, out holds the earlier text again and slots the new one, so the count
        // can go between them.
        std::swap(out, slots);
        out.Count(count).bytes += slots.bytes;
    }

    void WriteLook(const Part& part, const Look& look) {
        // The byte tells which of the two layouts follows, so its condition must match that of the
        // next line.
        out.Text(look.name).Nothing().Byte(look.bendingBones.empty() ? 0 : 3).Text(look.sprite);
        if (!look.bendingBones.empty()) return WriteBentLook(out, rig, part, look);
        out.Pair(look.at).Pair(look.scale).Float(look.angle).Pair(look.size).Fixed(look.color);
    }

    void WriteEvents() {
        // The set merges events of the same name and sorts them; a name's position in it is its
        // number in the file. WriteAnimation looks the names up there, so this must run first.
        for (const Animation& animation : animations) {
            for (const EventKey& event : animation.events) events.insert(event.name);
        }
        out.Count(events.size());
        for (const std::string& event : events) out.Text(event).Signed(0).Float(0).Text("");
    }

    using Timelines = std::vector<std::pair<Property, const std::vector<Key>*>>;

    void WriteAnimation(const Animation& animation) {
        out.Text(animation.name);
        std::map<int, Timelines> parts, bones, reaches;
        for (const auto& [target, keys] : animation.keys) {
            const auto& [property, index] = target;
            // Relies on the order of the enumerators: apart from Reach, those from Look on belong
            // to parts and those before it to bones.
            auto& group = property == Property::Reach ? reaches : property >= Property::Look ? parts : bones;
            group[index].emplace_back(property, &keys);
        }
        for (const auto* group : {&parts, &bones}) {
            out.Count(group->size());
            for (const auto& [index, timelines] : *group) {
                out.Count(index).Count(timelines.size());
                for (const auto& [property, keys] : timelines) {
                    // The enumerator's own number goes into the file, so renumbering Property
                    // changes the format.
                    out.Byte(static_cast<int>(property));
                    WriteKeys(property, *keys, animation.length);
                }
            }
        }
        out.Count(reaches.size());
        for (const auto& [index, timelines] : reaches) {
            reach = index;
            out.Count(index);
            WriteKeys(Property::Reach, *timelines[0].second, animation.length);
        }
        out.Count(0);  // no animation moves the mesh itself: it is bent by bones alone
        WriteLifts(animation);
        out.Count(animation.events.size());
        for (const EventKey& event : animation.events) {
            out.Float(event.time).Count(std::distance(events.begin(), events.find(event.name)));
            out.Signed(event.integer).Float(event.number).Byte(!event.text.empty());
            if (!event.text.empty()) out.Text(event.text);
        }
    }

    // Writes the keys, and repeats the last one at the end of the animation, as the file doesn't name its length.
    void WriteKeys(Property property, std::vector<Key> keys, double length) {
        // The vector is a copy, so it can grow, and it must not be empty. If the length is 2 and
        // the last key is at 1.5, another with the same values follows at 2.
        if (keys.back().time < length) {
            keys.push_back(keys.back());
            keys.back().time = length;
            keys.back().ease = {Ease::Linear, {}};
        }
        out.Count(keys.size());
        for (std::size_t i = 0; i < keys.size(); ++i) {
            // The ease belongs to the stretch that leads to this key, so the first key has none.
            // Looks change at once and have none either.
            if (i > 0 && property != Property::Look) WriteEase(keys[i].ease);
            out.Float(keys[i].time);
            if (property == Property::Look) {
                WriteShown(keys[i].text);
            } else if (property == Property::Color) {
                for (const double channel : keys[i].values)
                    out.Byte(static_cast<int>(std::lround(std::clamp(channel, 0.0, 1.0) * 255)));
            } else {
                for (const double value : keys[i].values) out.Float(value);
                if (property == Property::Reach)
                    out.Byte(rig.reaches[static_cast<std::size_t>(reach)].bendsBack ? -1 : 1);
            }
        }
    }

    void WriteEase(const Ease& ease) {
        out.Byte(ease.kind == Ease::Step ? 1 : ease.kind == Ease::Curve ? 2 : 0);
        if (ease.kind != Ease::Curve) return;
        for (const double value : ease.points) out.Float(value);
    }

    // Writes the whole drawing order for each time at which a part goes up or down.
    void WriteLifts(const Animation& animation) {
        std::set<double> times;
        // Gives the start a key even if the first lift begins later; that key then lists no parts.
        if (!animation.lifts.empty()) times.insert(0);
        for (const Lift& lift : animation.lifts) {
            times.insert(lift.from);
            if (lift.to < animation.length) times.insert(lift.to);
        }
        out.Count(times.size());
        for (const double time : times) {
            std::vector<int> order(rig.parts.size());
            std::iota(order.begin(), order.end(), 0);
            std::set<int> lifted;
            for (const Lift& lift : animation.lifts) {
                // A lift counts from its start up to but not including its end. A part over itself
                // must be skipped: once erased, it couldn't be found again as the place to insert.
                if (time < lift.from || time >= lift.to || lift.part == lift.over) continue;
                // Lifts build on one another in their order. With four parts, 0 lifted over 2
                // gives 1, 2, 0, 3.
                std::erase(order, lift.part);
                order.insert(std::ranges::find(order, lift.over) + 1, lift.part);
                lifted.insert(lift.part);
            }
            out.Count(lifted.size());
            for (const int part : lifted) {
                const auto place = std::ranges::find(order, part) - order.begin();
                // Stores how far a lifted part has moved: 2 in that example, as part 0 now stands
                // at 2. Moves down are negative and wrap to 32 bits. The parts that aren't listed
                // keep their order and fill the places left.
                out.Count(part).Count(static_cast<std::uint32_t>(static_cast<int>(place) - part));
            }
            out.Float(time);
        }
    }

    const Rig& rig;
    const std::vector<Animation>& animations;
    Writer out;
    std::set<std::string> events;
    // The reach whose keys are being written. WriteAnimation sets it before WriteKeys, which needs
    // it for the bending direction.
    int reach = 0;
};

}  // namespace

std::string Compile(const std::string& source, const SpriteSizes& sprites, const std::string& atlas) {
    pugi::xml_document document;
    const auto result = document.load_string(source.c_str());
    const pugi::xml_node root = document.document_element();
    if (!result) {
        const auto line =
            1 + std::count(source.begin(), source.begin() + std::min<std::ptrdiff_t>(result.offset, std::ssize(source)),
                           '\n');
        throw std::runtime_error(fmt::format("line {}: {}", line, result.description()));
    }
    Words words(root, source);
    if (words.Name() != "puppet") words.Refuse("a puppet begins with <puppet>");
    // The values are dropped here; the atlas that the file names comes from the parameter.
    for (const char* known : {"atlas", "skins"}) words.Text(known);
    const Vector size = words.Pair("size", {100, 100});
    words.End();
    const Rig rig = ReadRig(root, source, sprites);
    const auto animations = ReadAnimations(root, source, rig);
    return Compiler(rig, animations).Write(atlas, size);
}

}  // namespace Puppets
