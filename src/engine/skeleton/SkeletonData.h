#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Color.h"
#include "base/Vectors.h"
#include "engine/render/TextureAtlas.h"

// A puppet as it was authored: bones, what hangs on them, and how they move. It never changes, and all puppets of its
// kind share it. Angles are in degrees, counter-clockwise; y points up.
class SkeletonData : public Asset {
public:
    static void Describe(Description<SkeletonData>& type);

    struct Bone {
        std::string name;
        int parent = -1;  // an earlier one
        vec2 position{0};
        float rotation = 0;
        vec2 scale{1};
        float length = 0;
        bool inheritsScale = true, inheritsRotation = true;
    };

    // Turns one bone, or a bone and its child, so that the end reaches for a target.
    struct Reach {
        std::string name;
        std::vector<int> bones;
        int target = 0;
        float mix = 1;
        int bendDirection = 1;
    };

    enum class Blend { Normal, Additive, Multiply, Screen };

    // A place for one attachment at a time.
    struct Slot {
        std::string name;
        int bone = 0;
        Color color = Color::white;
        std::optional<std::string> attachment;
        Blend blend = Blend::Normal;
    };

    // A picture on triangles that one bone carries or several bend; without triangles an area that is never drawn.
    struct Attachment {
        enum class Kind { Region, Box, Mesh };
        struct Influence {
            int bone;
            float weight;
        };

        Kind kind = Kind::Region;
        std::string name, path;
        Color color = Color::white;
        std::vector<vec2> vertices;  // in the space of their bone: one for each vertex, or for each influence
        std::vector<vec2> uvs;       // one for each vertex
        std::vector<std::uint32_t> triangles;
        std::vector<Influence> influences;
        std::vector<std::uint32_t> influenceCounts;  // for each vertex; empty when the slot's bone carries all

        std::size_t VertexCount() const { return influenceCounts.empty() ? vertices.size() : influenceCounts.size(); }
    };

    struct Skin {
        std::string name;
        std::map<std::pair<int, std::string>, std::shared_ptr<const Attachment>> attachments;  // by slot and name

        const Attachment* Find(int slot, const std::string& attachment) const;
    };

    struct EventData {
        std::string name;
        int integer = 0;
        float number = 0;
        std::string text;
    };

    // How a value goes from one key to the next.
    struct Easing {
        enum class Kind { Linear, Stepped, Bezier };
        Kind kind = Kind::Linear;
        vec2 first{0}, second{1};

        float At(float part) const;
    };

    // The times of some keys, and how the way between them is eased.
    struct Keys {
        std::vector<float> times;
        std::vector<Easing> easings;  // behind each key but the last

        // The last key that has begun, and the eased part of the way to the next one. False before the first key.
        bool Find(float time, std::size_t& key, float& part) const;
    };

    // Rotations and positions add to the bone's own, scales multiply it; colours are absolute; a reach has its mix and
    // its direction.
    struct ValueTimeline {
        enum class Kind { Rotate, Translate, Scale, Color, Reach };
        Kind kind;
        int target;  // a bone, a slot or a reach
        Keys keys;
        std::vector<vec4> values;

        std::optional<vec4> At(float time) const;
    };
    struct AttachmentTimeline {
        int slot;
        Keys keys;
        std::vector<std::optional<std::string>> names;
    };
    // Moves vertices of a mesh away from where they belong, from one of them on.
    struct DeformTimeline {
        struct Offsets {
            std::size_t first = 0;
            std::vector<vec2> list;
        };
        int slot;
        const Attachment* attachment;
        Keys keys;
        std::vector<Offsets> offsets;
    };
    struct OrderTimeline {
        Keys keys;
        std::vector<std::vector<std::pair<int, int>>>
            moves;  // slots, upwards, and how many places each goes to the front
    };
    struct EventKey : EventData {
        float time = 0;
    };

    struct Animation {
        std::string name;
        float duration = 0;
        std::vector<ValueTimeline> values;
        std::vector<AttachmentTimeline> attachments;
        std::vector<DeformTimeline> deforms;
        OrderTimeline order;
        std::vector<EventKey> events;  // in order of time
    };

    // Names are exact; without one of that name they give null, or -1.
    const Animation* FindAnimation(std::string_view name) const;
    const Skin* FindSkin(std::string_view name) const;
    int FindBone(std::string_view name) const;
    int FindSlot(std::string_view name) const;

    std::string hash, version;
    vec2 size{0};
    std::shared_ptr<const TextureAtlas> atlas;
    std::vector<Bone> bones;
    std::vector<Reach> reaches;
    std::vector<Slot> slots;
    std::vector<Skin> skins;
    bool hasDefaultSkin = false;  // the first one: what other skins don't have is taken from it
    std::vector<EventData> events;
    std::vector<Animation> animations;
};
