#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/skeleton/SkeletonData.h"

// One puppet in its present pose. Whatever is set here stays until an animation moves it or the pose is taken back.
class Skeleton {
public:
    struct Bone {
        const SkeletonData::Bone* data;
        // Relative to its parent.
        vec2 position;
        float rotation;
        vec2 scale;
        // In the space of the puppet, as of the last UpdateWorld.
        vec2 origin{0};
        glm::mat2 axes{1};

        float WorldRotation() const { return glm::degrees(std::atan2(axes[0].y, axes[0].x)); }
        vec2 ToWorld(vec2 point) const { return origin + axes * point; }
    };
    struct Slot {
        const SkeletonData::Slot* data;
        Color color;
        const SkeletonData::Attachment* attachment = nullptr;
        std::vector<vec2> offsets = {};         // of the attachment's vertices; empty: none
        std::optional<std::string> shown = {};  // the attachment's name, also while the skin has none of it
    };
    struct Reach {
        float mix;
        int bendDirection;
    };

    explicit Skeleton(std::shared_ptr<const SkeletonData> data);

    const SkeletonData& Data() const { return *data; }
    void SetToSetupPose();
    // Places all bones, once their poses have changed.
    void UpdateWorld();

    // By exact name, null when there is none.
    Bone* FindBone(std::string_view name);
    Slot* FindSlot(std::string_view name);

    // The clothes that it wears; what they lack is taken from the default skin. Unknown ones are an error.
    std::string SkinName() const { return skin ? skin->name : ""; }
    void SetSkin(std::string_view name);

    // What a slot shows, by the name that it has in the skin; without a name, or with an unknown one, nothing.
    const SkeletonData::Attachment* FindAttachment(int slot, const std::string& name) const;
    void SetAttachment(Slot& slot, const std::optional<std::string>& name);

    // Appends the vertices of the attachment that a slot shows, in the space of the puppet.
    void AppendVertices(const Slot& slot, std::vector<vec2>& vertices) const;

    std::vector<Bone> bones;
    std::vector<Slot> slots;
    std::vector<Reach> reaches;
    std::vector<int> drawOrder;  // slots, the farthest first
    Color color = Color::white;

private:
    void PlaceBones();
    void TurnOne(int bone, vec2 target, float mix);
    void TurnTwo(int upper, int lower, vec2 target, const Reach& reach);
    glm::mat2 BasisOf(const SkeletonData::Bone& bone) const;

    std::shared_ptr<const SkeletonData> data;
    const SkeletonData::Skin* skin = nullptr;
    std::vector<float> turned;  // the bones' rotations with what reaching adds
};

// Poses a puppet as one animation has it at a time. A weight below 1 moves it only that part of the way.
void ApplyAnimation(Skeleton& skeleton, const SkeletonData::Animation& animation, float time, float weight = 1);
