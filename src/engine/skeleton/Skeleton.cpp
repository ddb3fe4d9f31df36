/*
 * Keeps the pose of one puppet and works out where its bones and vertices lie. Animations or
 * callers write local poses, slots and reaches; UpdateWorld derives origins and axes from them,
 * and AppendVertices reads those for the mesh. Nothing is derived by itself, so UpdateWorld must
 * follow a change of pose before places are read. What reaching adds goes into `turned` and not
 * into the bones' own rotations, so it doesn't build up from one update to the next.
 */
#include "engine/skeleton/Skeleton.h"

#include <algorithm>
#include <numeric>

#include "base/Errors.h"

namespace {

// Gives the same turn by the shorter side, within -180 to 180: 350 becomes -10, and -270 becomes
// 90.
float ShortWay(float degrees) { return degrees - 360 * std::round(degrees / 360); }

float AngleOf(vec2 direction) { return glm::degrees(std::atan2(direction.y, direction.x)); }

// Scales first, then turns. The columns are the turned x and y axes: 90 degrees with scale (2, 1)
// gives (0, 2) and (-1, 0), so the point (1, 0) lands on (0, 2).
glm::mat2 Turned(float degrees, vec2 scale) {
    const float angle = glm::radians(degrees), cosine = std::cos(angle), sine = std::sin(angle);
    return {cosine * scale.x, sine * scale.x, -sine * scale.y, cosine * scale.y};
}

}  // namespace

// Bones and slots are made in the order of the data, so an index is good for both. They point into
// the data, which the shared pointer keeps alive. The default skin has to be chosen before the
// setup pose, which looks attachments up in it.
Skeleton::Skeleton(std::shared_ptr<const SkeletonData> given) : data(std::move(given)) {
    for (const auto& bone : data->bones) bones.push_back({&bone});
    for (const auto& slot : data->slots) slots.push_back({&slot});
    if (data->hasDefaultSkin) skin = &data->skins.front();
    SetToSetupPose();
    UpdateWorld();
}

// Takes back bones, slots, reaches and draw order, but keeps the skin and the colour of the whole
// puppet. Origins and axes stay old until UpdateWorld.
void Skeleton::SetToSetupPose() {
    for (Bone& bone : bones) {
        bone.position = bone.data->position;
        bone.rotation = bone.data->rotation;
        bone.scale = bone.data->scale;
    }
    for (Slot& slot : slots) {
        slot.color = slot.data->color;
        // SetAttachment leaves the offsets alone if the attachment stays the same, so they are
        // cleared here.
        slot.offsets.clear();
        SetAttachment(slot, slot.data->attachment);
    }
    reaches.clear();
    for (const auto& reach : data->reaches) reaches.push_back({reach.mix, reach.bendDirection});
    drawOrder.resize(slots.size());
    std::iota(drawOrder.begin(), drawOrder.end(), 0);
}

Skeleton::Bone* Skeleton::FindBone(std::string_view name) {
    const int index = data->FindBone(name);
    return index < 0 ? nullptr : &bones[static_cast<std::size_t>(index)];
}
Skeleton::Slot* Skeleton::FindSlot(std::string_view name) {
    const int index = data->FindSlot(name);
    return index < 0 ? nullptr : &slots[static_cast<std::size_t>(index)];
}

// ---- Skins and attachments

void Skeleton::SetSkin(std::string_view name) {
    const auto* found = data->FindSkin(name);
    if (!found) Fail("the puppet '{}' has no skin '{}'", data->Path(), name);
    skin = found;
    // Looks each name up again in the new skin. A name that the old skin lacked is still in
    // `shown`, so its attachment can appear now.
    for (Slot& slot : slots) SetAttachment(slot, slot.shown);
}

const SkeletonData::Attachment* Skeleton::FindAttachment(int slot, const std::string& name) const {
    const auto* found = skin ? skin->Find(slot, name) : nullptr;
    return found || !data->hasDefaultSkin ? found : data->skins.front().Find(slot, name);
}

void Skeleton::SetAttachment(Slot& slot, const std::optional<std::string>& name) {
    if (slot.shown != name) slot.shown = name;
    // The index comes from the slot's address, so the slot must be an element of `slots` and not a
    // copy.
    const auto* next = name ? FindAttachment(static_cast<int>(&slot - slots.data()), *name) : nullptr;
    // Animations set the same attachment again and again; returning here keeps its deformation.
    // Another attachment has other vertices, so the old offsets can't apply to it.
    if (next == slot.attachment) return;
    slot.attachment = next;
    slot.offsets.clear();
}

// The slot must show an attachment, as BuildMesh checks beforehand. Offsets are added before the
// bones move the points.
void Skeleton::AppendVertices(const Slot& slot, std::vector<vec2>& vertices) const {
    const SkeletonData::Attachment& shown = *slot.attachment;
    const auto place = [&](std::size_t i) {
        return i < slot.offsets.size() ? shown.vertices[i] + slot.offsets[i] : shown.vertices[i];
    };
    // Without influences all vertices lie in the space of the slot's one bone.
    if (shown.influenceCounts.empty()) {
        const Bone& bone = bones[static_cast<std::size_t>(slot.data->bone)];
        for (std::size_t i = 0; i < shown.vertices.size(); ++i) vertices.push_back(bone.ToWorld(place(i)));
        return;
    }
    // With influences, `vertices` and the offsets have one entry per influence, not per finished
    // vertex. Counts of 1 and 2 use entry 0 for the first vertex and entries 1 and 2 for the
    // second, each placed by its own bone and summed by weight.
    std::size_t influence = 0;
    for (const std::uint32_t count : shown.influenceCounts) {
        vec2 vertex(0);
        for (const std::size_t end = influence + count; influence < end; ++influence) {
            const auto& [bone, weight] = shown.influences[influence];
            vertex += bones[static_cast<std::size_t>(bone)].ToWorld(place(influence)) * weight;
        }
        vertices.push_back(vertex);
    }
}

// ---- Where the bones are

// The space in which a bone is turned: its parent's, less what it doesn't inherit.
glm::mat2 Skeleton::BasisOf(const SkeletonData::Bone& bone) const {
    if (bone.parent < 0) return glm::mat2(1);
    const glm::mat2& parent = bones[static_cast<std::size_t>(bone.parent)].axes;
    if (bone.inheritsRotation && bone.inheritsScale) return parent;
    const float rotation = bone.inheritsRotation ? AngleOf(parent[0]) : 0;
    // Lengths lose the sign of a mirrored parent, so it is put back on the y axis. A parent scaled
    // by (1, -1) has lengths 1 and 1 and determinant -1, which gives (1, -1) again.
    const float mirrored = glm::determinant(parent) < 0 ? -1.0f : 1.0f;
    return Turned(rotation,
                  bone.inheritsScale ? vec2(glm::length(parent[0]), mirrored * glm::length(parent[1])) : vec2(1));
}

// One pass is enough only if parents come before their children in the data. A bone's origin
// follows its parent fully, even where the bone doesn't inherit rotation or scale.
void Skeleton::PlaceBones() {
    for (std::size_t i = 0; i < bones.size(); ++i) {
        Bone& bone = bones[i];
        const int parent = bone.data->parent;
        bone.origin = parent < 0 ? bone.position : bones[static_cast<std::size_t>(parent)].ToWorld(bone.position);
        bone.axes = BasisOf(*bone.data) * Turned(turned[i], bone.scale);
    }
}

void Skeleton::UpdateWorld() {
    turned.resize(bones.size());
    // Starts from the plain rotations each time, or the reaching of the last update would be added
    // once more.
    for (std::size_t i = 0; i < bones.size(); ++i) turned[i] = bones[i].rotation;
    PlaceBones();
    for (std::size_t i = 0; i < reaches.size(); ++i) {
        const auto& reach = data->reaches[i];
        const vec2 target = bones[static_cast<std::size_t>(reach.target)].origin;
        if (reaches[i].mix == 0 || reach.bones.empty()) continue;
        // Two bones bend together only if the second hangs directly on the first; otherwise the
        // first alone turns to the target.
        if (reach.bones.size() > 1 && data->bones[static_cast<std::size_t>(reach.bones[1])].parent == reach.bones[0])
            TurnTwo(reach.bones[0], reach.bones[1], target, reaches[i]);
        else
            TurnOne(reach.bones[0], target, reaches[i].mix);
        // Children of the turned bones have moved too, and the next reach has to start from their
        // new places.
        PlaceBones();
    }
}

void Skeleton::TurnOne(int index, vec2 target, float mix) {
    const Bone& bone = bones[static_cast<std::size_t>(index)];
    // Brings the target into the space in which the bone's rotation is counted, so that the angle
    // of `way` is the rotation wanted.
    const vec2 way = glm::inverse(BasisOf(*bone.data)) * (target - bone.origin);
    float& rotation = turned[static_cast<std::size_t>(index)];
    // A target right on the bone gives no direction, so the bone stays. With rotation 350, a
    // wanted angle of 10 and a mix of 0.5, it goes to 360 and not back through 180.
    if (glm::dot(way, way) > 0) rotation += ShortWay(AngleOf(way) - rotation) * mix;
}

// The two bones and the line to the target form a triangle, whose sides are known.
void Skeleton::TurnTwo(int upperIndex, int lowerIndex, vec2 target, const Reach& reach) {
    const Bone &upper = bones[static_cast<std::size_t>(upperIndex)],
               &lower = bones[static_cast<std::size_t>(lowerIndex)];
    const vec2 way = glm::inverse(BasisOf(*upper.data)) * (target - upper.origin), elbow = lower.position * upper.scale;
    const float first = glm::length(elbow), second = lower.data->length * std::abs(lower.scale.x * upper.scale.x);
    // Without two real lengths there is no triangle, and the cosine below would divide by zero.
    if (first <= 0 || second <= 0) return TurnOne(upperIndex, target, reach.mix);
    // The law of cosines, for the bend away from a straight arm. Lengths 3 and 4 with the target
    // at 5 give 0, a bend of 90 degrees. At distance 10 the value is clamped to 1 and the arm
    // points straight at the target; too near a target gives -1 and folds it.
    const float cosine =
        std::clamp((glm::dot(way, way) - first * first - second * second) / (2 * first * second), -1.0f, 1.0f);
    const float bend = std::acos(cosine) * (reach.bendDirection < 0 ? -1.0f : 1.0f);
    // The angle between the first bone and the line to the target: for 3, 4 and 5 about 53
    // degrees. `elbowAngle` allows for a lower bone that doesn't sit on the upper one's x axis; it
    // is taken from one rotation and added to the other.
    const float lean = glm::degrees(std::atan2(second * std::sin(bend), first + second * cosine)),
                elbowAngle = AngleOf(elbow);
    float &upperRotation = turned[static_cast<std::size_t>(upperIndex)],
          &lowerRotation = turned[static_cast<std::size_t>(lowerIndex)];
    upperRotation += ShortWay(AngleOf(way) - lean - elbowAngle - upperRotation) * reach.mix;
    lowerRotation += ShortWay(glm::degrees(bend) + elbowAngle - lowerRotation) * reach.mix;
}

// ---- Animations

namespace {

using Kind = SkeletonData::ValueTimeline::Kind;

// Moves a value from where it is now towards the key by the weight. Rotation and translation are
// added to the setup pose and scale multiplies it, while colour and reach are taken as they are.
// With a setup rotation of 30, a key of 20 and a present 40, weight 0.5 gives 45.
void ApplyValue(Skeleton& skeleton, const SkeletonData::ValueTimeline& timeline, vec4 value, float weight) {
    const auto target = static_cast<std::size_t>(timeline.target);
    if (timeline.kind == Kind::Color) {
        Color& color = skeleton.slots[target].color;
        color = color * (1 - weight) + Color{value.x, value.y, value.z, value.w} * weight;
        return;
    }
    if (timeline.kind == Kind::Reach) {
        auto& reach = skeleton.reaches[target];
        reach.mix += (value.x - reach.mix) * weight;
        // There is nothing between two directions, so it switches at once, whatever the weight.
        reach.bendDirection = static_cast<int>(value.y);
        return;
    }
    Skeleton::Bone& bone = skeleton.bones[target];
    if (timeline.kind == Kind::Rotate)
        bone.rotation += ShortWay(bone.data->rotation + value.x - bone.rotation) * weight;
    if (timeline.kind == Kind::Translate) bone.position += (bone.data->position + vec2(value) - bone.position) * weight;
    if (timeline.kind == Kind::Scale) bone.scale += (bone.data->scale * vec2(value) - bone.scale) * weight;
}

void ApplyDeform(Skeleton& skeleton, const SkeletonData::DeformTimeline& timeline, float time, float weight) {
    Skeleton::Slot& slot = skeleton.slots[static_cast<std::size_t>(timeline.slot)];
    std::size_t key = 0;
    float part = 0;
    // Offsets fit only the attachment they were made for, so nothing happens while the slot shows
    // another.
    if (slot.attachment != timeline.attachment || !timeline.keys.Find(time, key, part)) return;
    slot.offsets.resize(timeline.attachment->vertices.size());
    // What is there fades by as much as the new offsets gain. Vertices outside the stored run
    // count as 0 and so fade back to their places.
    for (vec2& offset : slot.offsets) offset *= 1 - weight;
    const auto add = [&](const SkeletonData::DeformTimeline::Offsets& offsets, float share) {
        for (std::size_t i = 0; i < offsets.list.size(); ++i)
            slot.offsets[offsets.first + i] += offsets.list[i] * share;
    };
    add(timeline.offsets[key], weight * (1 - part));
    // With a part of 0 the next key isn't read, so none needs to exist after this one.
    if (part != 0) add(timeline.offsets[key + 1], weight * part);
}

// The slots that are named go to their places; the others keep their order around them.
void ApplyOrder(Skeleton& skeleton, const std::vector<std::pair<int, int>>& moves) {
    auto& order = skeleton.drawOrder;
    std::vector<int> others;
    // Starts from the setup order, not from the present one, so empty moves bring it back. Moves
    // must be sorted by slot. With four slots, moving slot 0 by 2 gives 1, 2, 0, 3.
    std::ranges::fill(order, -1);
    int slot = 0;
    for (const auto& [moved, offset] : moves) {
        while (slot < moved) others.push_back(slot++);
        order[static_cast<std::size_t>(slot++ + offset)] = moved;
    }
    while (slot < static_cast<int>(order.size())) others.push_back(slot++);
    auto next = others.begin();
    for (int& place : order) {
        if (place < 0) place = *next++;
    }
}

}  // namespace

void ApplyAnimation(Skeleton& skeleton, const SkeletonData::Animation& animation, float time, float weight) {
    // Attachments and draw order ignore the weight, so without this line an animation of weight 0
    // would still change them.
    if (weight <= 0) return;
    for (const auto& timeline : animation.values) {
        if (const auto value = timeline.At(time)) ApplyValue(skeleton, timeline, *value, weight);
    }
    std::size_t key = 0;
    float part = 0;
    for (const auto& timeline : animation.attachments) {
        if (timeline.keys.Find(time, key, part))
            skeleton.SetAttachment(skeleton.slots[static_cast<std::size_t>(timeline.slot)], timeline.names[key]);
    }
    // After the attachments, because a deformation is applied only to the one that the slot shows
    // by now.
    for (const auto& timeline : animation.deforms) ApplyDeform(skeleton, timeline, time, weight);
    if (animation.order.keys.Find(time, key, part)) ApplyOrder(skeleton, animation.order.moves[key]);
}
