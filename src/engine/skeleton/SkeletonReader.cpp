/*
 * Turns the bytes of a puppet file into a SkeletonData in one pass from front to back. The Read
 * methods all take their part off the same ByteReader, so the order of the calls is the layout of
 * the file, and a value that nobody needs still has to be read to reach the next. Later parts
 * point at earlier ones by number: slots at bones, skins at slots, timelines at all of these. That
 * is why such a number can be checked at once against a list that is already filled.
 */
#include "engine/skeleton/SkeletonReader.h"

#include <algorithm>
#include <charconv>
#include <set>

#include "engine/skeleton/ByteReader.h"

namespace {

using Attachment = SkeletonData::Attachment;
using Animation = SkeletonData::Animation;
using ValueTimeline = SkeletonData::ValueTimeline;

// "3.x.y" with an x below 4.
bool IsKnown(std::string_view version) {
    // A part without digits stays 0, so a version that starts with none is refused, while "3"
    // alone counts as 3.0. "3.3.14" gives 3 and 3; what follows the second dot is not looked at.
    int parts[2] = {};
    for (int& part : parts) {
        const auto end = std::min(version.find('.'), version.size());
        std::from_chars(version.data(), version.data() + end, part);
        version.remove_prefix(std::min(end + 1, version.size()));
    }
    return parts[0] == 3 && parts[1] < 4;
}

class SkeletonReader {
public:
    SkeletonReader(std::string_view bytes, const AtlasFinder& findAtlas, float scale)
        : in(bytes), findAtlas(findAtlas), scale(scale) {}

    std::shared_ptr<SkeletonData> Read() {
        data->hash = in.Text();
        data->version = in.Text();
        if (!IsKnown(data->version)) in.Refuse("the version '{}' is not known", data->version);
        data->size.x = in.Float();
        data->size.y = in.Float();
        isDetailed = in.Boolean();
        const std::string images = isDetailed ? in.Text() : "";
        data->atlas = findAtlas(images);  // without pictures it needs none
        ReadBones();
        ReadReaches();
        ReadSlots();
        ReadSkins();
        for (std::size_t count = in.Count(7); count > 0; --count) {
            auto& event = data->events.emplace_back();
            event.name = in.Name("event");
            event.integer = in.Signed();
            event.number = in.Float();
            event.text = in.Text();
        }
        for (std::size_t count = in.Count(7); count > 0; --count) ReadAnimation();
        return data;
    }

private:
    vec2 ReadVector() {
        const float x = in.Float();
        return {x, in.Float()};
    }

    void ReadBones() {
        // 28 is the fewest bytes that a bone takes: one each for name, parent and two flags, and
        // six floats of four. It has to change together with the layout.
        for (std::size_t i = 0, count = in.Count(28); i < count; ++i) {
            SkeletonData::Bone bone;
            bone.name = in.Name("bone");
            // 0 in the file stands for no parent and n for bone n - 1. With the limit i + 1, bone
            // 2 may name 0, 1 or 2, thus -1, 0 or 1: a parent comes before its children, and one
            // walk through the list meets it first.
            bone.parent = in.Index(i + 1, "parent bone") - 1;
            // The scale touches only what is measured in lengths, here the position and the
            // length; the bone's own scale and its angle stay as they are.
            bone.position = ReadVector() * scale;
            bone.scale = ReadVector();
            bone.rotation = in.Float();
            bone.length = in.Float() * scale;
            bone.inheritsScale = in.Boolean();
            bone.inheritsRotation = in.Boolean();
            if (isDetailed) in.Fixed();  // how an editor paints it
            data->bones.push_back(std::move(bone));
        }
    }

    void ReadReaches() {
        for (std::size_t count = in.Count(8); count > 0; --count) {
            SkeletonData::Reach reach;
            reach.name = in.Name("constraint");
            for (std::size_t bones = in.Count(1); bones > 0; --bones)
                reach.bones.push_back(in.Index(data->bones.size(), "bone"));
            reach.target = in.Index(data->bones.size(), "bone");
            reach.mix = in.Float();
            reach.bendDirection = in.SignedByte();
            data->reaches.push_back(std::move(reach));
        }
    }

    void ReadSlots() {
        for (std::size_t count = in.Count(8); count > 0; --count) {
            SkeletonData::Slot slot;
            slot.name = in.Name("slot");
            slot.bone = in.Index(data->bones.size(), "bone");
            slot.color = in.ReadColor();
            slot.attachment = in.OptionalText();
            // The file's number becomes the enum value as it is, so the order of Blend is part of
            // the file format.
            slot.blend = static_cast<SkeletonData::Blend>(in.Index(4, "blend mode"));
            data->slots.push_back(std::move(slot));
        }
    }

    // ---- Skins

    void ReadSkins() {
        // The default skin comes first, ahead of the count of the others and without a name. An
        // empty one is left out, and then skins[0] is an ordinary skin; ReadDeforms counts skins
        // in the list as it is after that.
        auto standard = ReadSkin("default");
        data->hasDefaultSkin = !standard.attachments.empty();
        if (data->hasDefaultSkin) data->skins.push_back(std::move(standard));
        for (std::size_t count = in.Count(2); count > 0; --count) {
            std::string name = in.Name("skin");
            data->skins.push_back(ReadSkin(std::move(name)));
        }
    }

    SkeletonData::Skin ReadSkin(std::string name) {
        SkeletonData::Skin skin{std::move(name), {}};
        for (std::size_t slots = in.Count(2); slots > 0; --slots) {
            const int slot = in.Index(data->slots.size(), "slot");
            for (std::size_t count = in.Count(3); count > 0; --count) {
                std::string key = in.Name("attachment");
                auto attachment = ReadAttachment(key);
                skin.attachments[{slot, std::move(key)}] = std::move(attachment);
            }
        }
        return skin;
    }

    std::shared_ptr<Attachment> ReadAttachment(const std::string& key) {
        auto attachment = std::make_shared<Attachment>();
        // What is left out falls back step by step: the name on the key, the path on the name. The
        // key "skin" can thus stand for an attachment "mesh" with the picture "Body".
        attachment->name = in.OptionalText().value_or(key);
        const int type = in.Byte();
        // 0 is a picture, 1 a box, 2 a mesh on the slot's bone and 3 a mesh with weights.
        if (type > 3) in.Refuse("'{}' is of the unknown kind {}", attachment->name, type);
        if (type == 1) {
            attachment->kind = Attachment::Kind::Box;
            attachment->vertices = ReadPoints(scale);
            return attachment;
        }
        attachment->path = in.OptionalText().value_or(attachment->name);
        if (!data->atlas) in.Refuse("there is no atlas with the picture '{}'", attachment->path);
        const auto region = data->atlas->FindRegion(attachment->path);
        if (!region) in.Refuse("there is no picture '{}'", attachment->path);
        if (type == 0) {
            ReadRegion(*attachment);
        } else {
            attachment->kind = Attachment::Kind::Mesh;
            ReadMesh(*attachment, type == 3);
        }
        // The file counts from the upper left corner of the picture.
        for (vec2& uv : attachment->uvs) uv = {region->x + uv.x * region->width, region->Top() - uv.y * region->height};
        return attachment;
    }

    void ReadRegion(Attachment& attachment) {
        const vec2 center = ReadVector() * scale, stretch = ReadVector();
        const float angle = glm::radians(in.Float());
        const vec2 half = ReadVector() * scale * stretch / 2.0f;
        attachment.color = in.ReadColor();
        const vec2 right = vec2(std::cos(angle), std::sin(angle)) * half.x,
                   up = vec2(-std::sin(angle), std::cos(angle)) * half.y;
        // Lower left, upper left, upper right, lower right, before the turn. The uvs below keep
        // the same order, and the two triangles share the diagonal from corner 0 to corner 2.
        attachment.vertices = {center - right - up, center - right + up, center + right + up, center + right - up};
        // Parts of the picture, with y downwards; ReadAttachment fits them into the region. In a
        // region {0, 0, 0.5, 1} the corner {1, 0} becomes (0.5, 1).
        attachment.uvs = {{0, 1}, {0, 0}, {1, 0}, {1, 1}};
        attachment.triangles = {0, 1, 2, 0, 2, 3};
    }

    void ReadMesh(Attachment& attachment, bool isWeighted) {
        attachment.uvs = ReadPoints(1);
        for (std::size_t count = in.Count(2); count > 0; --count) {
            // The high byte comes first: 1 and 2 make 258. It gets a statement of its own because
            // the operands of | are evaluated in no fixed order.
            const std::uint32_t high = in.Byte();
            attachment.triangles.push_back(high << 8 | in.Byte());
        }
        if (isWeighted)
            ReadWeights(attachment);
        else
            attachment.vertices = ReadPoints(scale);
        const std::size_t count = attachment.uvs.size();
        if (attachment.VertexCount() != count)
            in.Refuse("the mesh '{}' has {} points in its picture, but {} vertices", attachment.name, count,
                      attachment.VertexCount());
        if (attachment.triangles.size() % 3 != 0 ||
            std::ranges::any_of(attachment.triangles, [&](std::uint32_t index) { return index >= count; })) {
            in.Refuse("the mesh '{}' has a broken triangle", attachment.name);
        }
        attachment.color = in.ReadColor();
        in.Unsigned();  // its outline, for editors
        if (!isDetailed) return;
        for (std::size_t edges = in.Count(1); edges > 0; --edges) in.Unsigned();
        ReadVector();
    }

    void ReadWeights(Attachment& attachment) {
        // Counts floats, not vertices: a vertex takes 1 + 4 * its influences, as even counts and
        // bone numbers are stored as floats. 19 can be 9 + 5 + 5, a vertex with two influences and
        // two with one.
        const std::size_t total = in.Count(4);
        const auto countFrom = [&](float value, std::size_t limit, const char* what) {
            if (value < 0 || value >= static_cast<float>(limit)) in.Refuse("there is no {} {}", what, value);
            return static_cast<std::uint32_t>(value);
        };
        for (std::size_t read = 0; read < total;) {
            // The limit lies one above what still fits. With 19 floats left it is 18 / 4 + 1 = 5,
            // so at most 4 influences, which take 17. That way the sum never runs past the total,
            // and the loop ends exactly on it.
            const std::uint32_t influences = countFrom(in.Float(), (total - read - 1) / 4 + 1, "weight");
            attachment.influenceCounts.push_back(influences);
            for (std::uint32_t i = 0; i < influences; ++i) {
                const auto bone = static_cast<int>(countFrom(in.Float(), data->bones.size(), "bone"));
                // One vertex for each influence, in the space of that bone, so vertices and
                // influences stay in step.
                attachment.vertices.push_back(ReadVector() * scale);
                attachment.influences.push_back({bone, in.Float()});
            }
            read += 1 + 4 * influences;
        }
    }

    std::vector<vec2> ReadPoints(float factor) {
        const std::size_t count = in.Count(4);
        if (count % 2 != 0) in.Refuse("a point lacks its second number");
        std::vector<vec2> points(count / 2);
        for (vec2& point : points) point = ReadVector() * factor;
        return points;
    }

    // ---- Animations

    void ReadTime(SkeletonData::Keys& keys) {
        const float time = in.Float();
        // Equal times may follow each other, but not an earlier one: Keys::Find searches by
        // halving and needs them sorted.
        if (!keys.times.empty() && time < keys.times.back())
            in.Refuse("the key at {} s comes after one at {} s", time, keys.times.back());
        keys.times.push_back(time);
        duration = std::max(duration, time);
    }

    void ReadEasing(SkeletonData::Keys& keys) {
        SkeletonData::Easing easing;
        const int kind = in.Byte();
        if (kind == 1) easing.kind = SkeletonData::Easing::Kind::Stepped;
        if (kind == 2) {
            easing.kind = SkeletonData::Easing::Kind::Bezier;
            easing.first = ReadVector();
            easing.second = ReadVector();
            // Easing::At can only search for x if it rises. y stays free, so a value may swing
            // past its key.
            easing.first.x = std::clamp(easing.first.x, 0.0f, 1.0f);  // time doesn't run backwards
            easing.second.x = std::clamp(easing.second.x, 0.0f, 1.0f);
        }
        keys.easings.push_back(easing);
    }

    // The common shape of the value timelines: time, value, and an easing except behind the last
    // key, so there is one easing fewer than keys. The callback must read exactly one value, since
    // the easing is taken from the bytes right behind it.
    template <class ReadValue>
    void ReadValues(Animation& animation, ValueTimeline::Kind kind, int target, std::size_t count,
                    ReadValue readValue) {
        ValueTimeline timeline{kind, target, {}, {}};
        for (std::size_t i = 0; i < count; ++i) {
            ReadTime(timeline.keys);
            timeline.values.push_back(readValue());
            if (i + 1 < count) ReadEasing(timeline.keys);
        }
        if (count > 0) animation.values.push_back(std::move(timeline));
    }

    void ReadAnimation() {
        Animation animation;
        animation.name = in.Name("animation");
        duration = 0;
        for (std::size_t count = in.Count(2); count > 0; --count) ReadSlotTimelines(animation);
        for (std::size_t count = in.Count(2); count > 0; --count) ReadBoneTimelines(animation);
        for (std::size_t count = in.Count(2); count > 0; --count) {
            const int reach = in.Index(data->reaches.size(), "constraint");
            ReadValues(animation, ValueTimeline::Kind::Reach, reach, in.Count(9), [&] {
                // The mix goes into a variable first, as the arguments of vec4 could be evaluated
                // in any order.
                const float mix = in.Float();
                return vec4(mix, in.SignedByte(), 0, 0);
            });
        }
        for (std::size_t count = in.Count(2); count > 0; --count) ReadDeforms(animation);
        ReadOrder(animation);
        ReadEvents(animation);
        animation.duration = duration;
        data->animations.push_back(std::move(animation));
    }

    void ReadSlotTimelines(Animation& animation) {
        const int slot = in.Index(data->slots.size(), "slot");
        for (std::size_t count = in.Count(2); count > 0; --count) {
            const int type = in.Byte();
            const std::size_t keys = in.Count(5);
            if (type == 4) {
                ReadValues(animation, ValueTimeline::Kind::Color, slot, keys, [&] {
                    const Color color = in.ReadColor();
                    return vec4(color.r, color.g, color.b, color.a);
                });
            } else if (type == 3) {
                // Attachments switch at their key and have no easings, so Keys::Find gives 0 as
                // the part. A null name empties the slot.
                SkeletonData::AttachmentTimeline timeline{slot, {}, {}};
                for (std::size_t i = 0; i < keys; ++i) {
                    ReadTime(timeline.keys);
                    timeline.names.push_back(in.OptionalText());
                }
                animation.attachments.push_back(std::move(timeline));
            } else {
                in.Refuse("a slot's timeline is of the unknown kind {}", type);
            }
        }
    }

    void ReadBoneTimelines(Animation& animation) {
        const int bone = in.Index(data->bones.size(), "bone");
        for (std::size_t count = in.Count(2); count > 0; --count) {
            const int type = in.Byte();
            const std::size_t keys = in.Count(5);
            if (type == 1) {
                ReadValues(animation, ValueTimeline::Kind::Rotate, bone, keys,
                           [&] { return vec4(in.Float(), 0, 0, 0); });
            } else if (type == 0 || type == 2) {
                const float factor = type == 2 ? scale : 1;
                ReadValues(animation, type == 2 ? ValueTimeline::Kind::Translate : ValueTimeline::Kind::Scale, bone,
                           keys, [&] { return vec4(ReadVector() * factor, 0, 0); });
            } else if (type == 5 || type == 6) {  // mirrors a bone, which puppets no longer do
                // Passed over without ReadTime, so these keys add nothing to the duration.
                for (std::size_t i = 0; i < keys; ++i) {
                    in.Float();
                    in.Byte();
                }
            } else {
                in.Refuse("a bone's timeline is of the unknown kind {}", type);
            }
        }
    }

    void ReadDeforms(Animation& animation) {
        // All skins are read by now, so this reference stays valid. The timelines keep plain
        // pointers to the meshes, which the skins of the same data own.
        const SkeletonData::Skin& skin = data->skins[static_cast<std::size_t>(in.Index(data->skins.size(), "skin"))];
        for (std::size_t slots = in.Count(2); slots > 0; --slots) {
            const int slot = in.Index(data->slots.size(), "slot");
            for (std::size_t count = in.Count(2); count > 0; --count) {
                const std::string name = in.Name("attachment");
                const auto found = skin.attachments.find({slot, name});
                if (found == skin.attachments.end() || found->second->kind != Attachment::Kind::Mesh)
                    in.Refuse("'{}' is no mesh that can be bent", name);
                ReadDeform(animation, slot, *found->second);
            }
        }
    }

    // Of a mesh that several bones bend, the file moves x, y and weight of each influence; weights stay as they are.
    void ReadDeform(Animation& animation, int slot, const Attachment& mesh) {
        // How many numbers a key may move: 2 for each vertex, or 3 for each influence, as vertices
        // then holds one entry for each of those. Four influences give 12.
        const std::size_t stride = mesh.influenceCounts.empty() ? 2 : 3, size = stride * mesh.vertices.size();
        SkeletonData::DeformTimeline timeline{slot, &mesh, {}, {}};
        for (std::size_t i = 0, keys = in.Count(5); i < keys; ++i) {
            ReadTime(timeline.keys);
            auto& offsets = timeline.offsets.emplace_back();
            if (const std::size_t count = in.Count(4); count > 0) {
                const std::size_t start = in.Unsigned();
                // Compared with size - start, so that no sum of two numbers from the file can
                // overflow.
                if (start > size || count > size - start)
                    in.Refuse("the mesh '{}' has only {} values", mesh.name, size);
                // Whole points are stored. Start 5 and count 2 with stride 3 cover the values 5
                // and 6: first is 1, the list gets 6 / 3 - 1 + 1 = 2 points, 5 is a weight and is
                // dropped, and 6 becomes list[1].x.
                offsets.first = start / stride;
                offsets.list.resize((start + count - 1) / stride - offsets.first + 1);
                for (std::size_t at = start; at < start + count; ++at) {
                    const float value = in.Float() * scale;
                    if (at % stride < 2)
                        offsets.list[at / stride - offsets.first][static_cast<int>(at % stride)] = value;
                }
            }
            if (i + 1 < keys) ReadEasing(timeline.keys);
        }
        animation.deforms.push_back(std::move(timeline));
    }

    void ReadOrder(Animation& animation) {
        const auto slotCount = static_cast<int>(data->slots.size());
        for (std::size_t keys = in.Count(5); keys > 0; --keys) {
            auto& moves = animation.order.moves.emplace_back();
            std::set<int> places;
            for (std::size_t count = in.Count(2); count > 0; --count) {
                // Offsets may be negative: they come as large unsigned numbers, and the cast makes
                // -1 of 0xFFFFFFFF.
                const int slot = in.Index(data->slots.size(), "slot"), offset = static_cast<int>(in.Unsigned());
                // Slots come upwards, and each lands on a place of its own. Of 4 slots, slot 1 may
                // move by -1 to 2. The range is tested before the insert, so slot + offset is a
                // real place by then.
                const bool isUpwards = moves.empty() || slot > moves.back().first;
                if (!isUpwards || offset < -slot || offset >= slotCount - slot || !places.insert(slot + offset).second)
                    in.Refuse("the slot {} cannot move by {}", slot, offset);
                moves.emplace_back(slot, offset);
            }
            ReadTime(animation.order.keys);
        }
    }

    void ReadEvents(Animation& animation) {
        // Only there for ReadTime, which checks the order and stretches the duration.
        SkeletonData::Keys keys;
        for (std::size_t count = in.Count(11); count > 0; --count) {
            ReadTime(keys);
            const auto& event = data->events[static_cast<std::size_t>(in.Index(data->events.size(), "event"))];
            auto& key = animation.events.emplace_back();
            key.time = keys.times.back();
            key.name = event.name;
            key.integer = in.Signed();
            key.number = in.Float();
            // A key always brings its own integer and number, but its text only behind a flag;
            // without it the text of the event holds.
            key.text = in.Boolean() ? in.Text() : event.text;
        }
    }

    ByteReader in;
    const AtlasFinder& findAtlas;
    float scale;
    float duration = 0;
    bool isDetailed = false;
    std::shared_ptr<SkeletonData> data = std::make_shared<SkeletonData>();
};

}  // namespace

std::shared_ptr<SkeletonData> ReadSkeleton(std::string_view bytes, const AtlasFinder& findAtlas, float scale) {
    return SkeletonReader(bytes, findAtlas, scale).Read();
}
