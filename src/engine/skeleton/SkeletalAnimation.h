#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/render/MeshRenderer.h"
#include "engine/skeleton/AnimationState.h"
#include "engine/skeleton/Skeleton.h"

class SkeletalPartsRenderer;

// A puppet in the scene: it plays the animations of its skeleton and draws itself, at the depth of its object. Each
// frame it moves after all updates. Without a skeleton it draws a stand-in, and plays nothing.
class SkeletalAnimation : public Component {
public:
    static void Describe(Description<SkeletalAnimation>& type);

    // Both are null without a skeleton file. They are made when somebody asks for them first, even before the object is
    // active.
    Skeleton* GetSkeleton();
    AnimationState* GetState();
    std::shared_ptr<TrackEntry> Current(int track = 0);
    bool HasAnimation(std::string_view name) const { return data && data->FindAnimation(name); }
    const std::shared_ptr<SkeletonData>& Data() const { return data; }

    // What plays on track 0, by name: the same name changes nothing, an empty one stops it.
    const std::string& AnimationName() const { return animationName; }
    void SetAnimationName(std::string name);
    // Reads "" without a skin.
    std::string SkinName();
    void SetSkinName(std::string name);
    void SetColor(Color color);
    void SetAlpha(float alpha);
    void SetSlotAttachment(std::string_view slot, const std::string& attachment);
    // Draws everything nearer to this colour: 0 not at all, 1 completely.
    void SetTint(Color color, float amount);

    // Plays an animation at once, or after what plays. With `forceUpdate` the puppet takes its pose of rest first and
    // shows the new one now, without a transition. An animation that is missing changes nothing, and is over at once.
    std::shared_ptr<TrackEntry> PlayAnimation(int track, std::string_view animation, bool isLooping,
                                              bool forceUpdate = false);
    std::shared_ptr<TrackEntry> AddAnimationInQueue(int track, std::string_view animation, bool isLooping,
                                                    float delay = 0, bool forceUpdate = false);
    std::shared_ptr<TrackEntry> SetToAnimationTimeInstantly(int track, std::string_view animation, float time);
    std::shared_ptr<TrackEntry> SetToAnimationEndTimeInstantly(int track, std::string_view animation);

    // Moves on by itself each frame; these do it now.
    void Advance(float seconds);
    void UpdateWorld();
    void SetToSetupPose();
    void RebuildMesh();
    // Starts anew, as if it had just been made.
    void Reload();

    // Both are raised within Advance: `posed` when the bones have their poses but not their places yet, and `updated`
    // at the end. Whoever sets the time of an entry in `posed` changes this very frame.
    Event<> posed;
    Event<> updated;

    // Where a bone is in the world, and how it is turned.
    vec3 PositionOf(const Skeleton::Bone& bone) const;
    quat RotationOf(const Skeleton::Bone& bone) const;

    float timeScale = 1;
    bool loop = true;  // of what is played by setting the name

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;

private:
    friend class SkeletalPartsRenderer;

    bool Initialize();
    std::shared_ptr<TrackEntry> MakeMissing(std::string_view animation) const;
    void BuildMesh(MeshRenderer& renderer, std::size_t begin, std::size_t end);
    std::shared_ptr<Material> MaterialFor(SkeletonData::Blend blend);

    std::shared_ptr<SkeletonData> data;
    std::string initialSkinName, animationName;
    float defaultMix = 0.15f;

    std::shared_ptr<Skeleton> skeleton;
    std::shared_ptr<AnimationState> state;
    std::shared_ptr<Material> materials[4];  // by blend
    Color tint = Color::clear;
    float tintAmount = 0;
    std::vector<SkeletalPartsRenderer*> parts;
    std::vector<vec2> places;
    Subscription eachFrame;
};

// Draws what a puppet above it has from one slot on, as an object of its own: it can have another depth, or be switched
// off.
class SkeletalPartsRenderer : public Component {
public:
    static void Describe(Description<SkeletalPartsRenderer>& type);

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;

private:
    friend class SkeletalAnimation;
    Handle<SkeletalAnimation> puppet;
    std::string firstSlot;
};

// Keeps its object where a bone of a puppet is.
class BoneFollower : public Component {
public:
    static void Describe(Description<BoneFollower>& type);

    void Follow();

    Handle<SkeletalAnimation> skeleton;  // by itself the nearest above it
    std::string boneName;
    bool followRotation = true;

protected:
    void Enabled() override;
    void Disabled() override { subscription.End(); }

private:
    Subscription subscription;
};
