/*
 * Plays the animations of a skeleton in a scene object and turns each pose into meshes, on the
 * object itself and on companion objects. Each frame Advance moves the AnimationState, applies it
 * to the Skeleton and places the bones; RebuildMesh then shares the slots out between the puppet's
 * own renderer and the registered parts. Followers listen to `updated`, so they move between those
 * two steps. Skeleton and state are made together by Initialize on first need, so the methods that
 * play or dress the puppet go through it first.
 */
#include "engine/skeleton/SkeletalAnimation.h"

#include <algorithm>
#include <set>

#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/scene/NeedsComponent.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SourceLine.h"

// The field named "skeleton" fills `data`; the member `skeleton` is built from that in Initialize.
void SkeletalAnimation::Describe(Description<SkeletalAnimation>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<MeshRenderer>()})
        .Field("skeleton", &SkeletalAnimation::data)
        .Field("initialSkinName", &SkeletalAnimation::initialSkinName)
        .Field("animationName", &SkeletalAnimation::animationName)
        .Field("loop", &SkeletalAnimation::loop)
        .Field("timeScale", &SkeletalAnimation::timeScale)
        .Field("defaultMix", &SkeletalAnimation::defaultMix)
        .Message("SetAlpha", &SkeletalAnimation::SetAlpha);
}

// ---- Its life

bool SkeletalAnimation::Initialize() {
    // Repeated calls end here: true once the skeleton exists, false as long as there is no data to
    // make it from.
    if (skeleton || !data) return skeleton != nullptr;
    skeleton = std::make_shared<Skeleton>(data);
    state = std::make_shared<AnimationState>(data, defaultMix);
    if (!initialSkinName.empty()) skeleton->SetSkin(initialSkinName);
    // PlayAnimation calls Initialize again, which returns at once because the skeleton is set by
    // now. So both objects must exist before this line.
    if (!animationName.empty()) PlayAnimation(0, animationName, loop);
    return true;
}

void SkeletalAnimation::Created() { Initialize(); }

void SkeletalAnimation::Enabled() {
    eachFrame = Scene::Current().animate.Subscribe([this] {
        Scene::Current().Guard(
            [this] {
                // Time first, then the mesh, or the picture would lag one frame behind the bones.
                Advance(Time::Delta());
                RebuildMesh();
            },
            "animation of " + Whereabouts(Owner()));
    });
    // Only places the bones: no time passes and neither event is raised.
    UpdateWorld();
    RebuildMesh();  // this frame's turn may be over already
}
void SkeletalAnimation::Disabled() { eachFrame.End(); }

// The data stays, and so does animationName, so what was last started on track 0 begins again from
// its start. The skin goes back to initialSkinName, and colours or attachments set on the old
// skeleton are lost. Pointers taken from GetSkeleton or GetState before this must be fetched
// again.
void SkeletalAnimation::Reload() {
    skeleton = nullptr;
    state = nullptr;
    Initialize();
}

Skeleton* SkeletalAnimation::GetSkeleton() { return Initialize() ? skeleton.get() : nullptr; }
AnimationState* SkeletalAnimation::GetState() { return Initialize() ? state.get() : nullptr; }
std::shared_ptr<TrackEntry> SkeletalAnimation::Current(int track) {
    return Initialize() ? state->Current(track) : nullptr;
}

// ---- What it plays and wears

void SkeletalAnimation::SetAnimationName(std::string name) {
    if (name == animationName) return;
    // Must be read before Initialize. If that call makes the skeleton, it also starts the new
    // animationName, and playing it here once more would be a second start.
    const bool wasThere = skeleton != nullptr;
    animationName = std::move(name);
    if (!Initialize() || !wasThere) return;
    if (animationName.empty())
        state->Clear(0);
    else
        PlayAnimation(0, animationName, loop);
}

std::string SkeletalAnimation::SkinName() { return Initialize() ? skeleton->SkinName() : ""; }
void SkeletalAnimation::SetSkinName(std::string name) {
    if (Initialize()) skeleton->SetSkin(name);
}
void SkeletalAnimation::SetColor(Color color) {
    if (Initialize()) skeleton->color = color;
}
// Replaces only the alpha of the whole puppet and keeps its colour. The mesh takes it over at the
// next rebuild, where an alpha of 0 leaves all slots out.
void SkeletalAnimation::SetAlpha(float alpha) {
    if (Initialize()) skeleton->color.a = alpha;
}
// An unknown slot is ignored, whereas an unknown attachment empties the slot.
void SkeletalAnimation::SetSlotAttachment(std::string_view name, const std::string& attachment) {
    auto* slot = Initialize() ? skeleton->FindSlot(name) : nullptr;
    if (slot) skeleton->SetAttachment(*slot, attachment);
}

// Returns an empty entry in place of an animation that the skeleton doesn't have, so that the game goes on.
std::shared_ptr<TrackEntry> SkeletalAnimation::MakeMissing(std::string_view animation) const {
    // Lives until the program ends, so an entry may refer to it at any later time.
    static const SkeletonData::Animation nothing{};
    static std::set<std::string> told;
    // The insertion succeeds only for a new pair of puppet and animation, so a game that asks for
    // a missing one every frame logs it once.
    if (data && told.insert(fmt::format("{}:{}", data->Path(), animation)).second)
        Log::Error("the puppet '{}' has no animation '{}'", data->Path(), animation);
    // This entry belongs to no AnimationState. Callers can set its fields as usual, and nothing
    // that plays is touched.
    return std::make_shared<TrackEntry>(data, nothing, false, 0);
}

std::shared_ptr<TrackEntry> SkeletalAnimation::PlayAnimation(int track, std::string_view animation, bool isLooping,
                                                             bool forceUpdate) {
    if (!Initialize() || !HasAnimation(animation)) return MakeMissing(animation);
    // The copy keeps this state alive through the calls below, even if a listener reloads the
    // puppet and `state` is replaced.
    const auto playing = state;
    const auto entry = playing->Set(track, animation, isLooping);
    // Keeps the name in step with track 0, so that SetAnimationName can tell a repeat and Reload
    // knows what to start.
    if (track == 0) animationName = animation;
    if (forceUpdate) {
        entry->mixDuration = 0;
        // Clears what earlier animations left on bones that the new one doesn't move. Advance(0)
        // then applies the first pose and raises both events, without time passing.
        SetToSetupPose();
        Advance(0);
    }
    return entry;
}

std::shared_ptr<TrackEntry> SkeletalAnimation::AddAnimationInQueue(int track, std::string_view animation,
                                                                   bool isLooping, float delay, bool forceUpdate) {
    if (!Initialize() || !HasAnimation(animation)) return MakeMissing(animation);
    const auto playing = state;
    const auto entry = playing->Add(track, animation, isLooping, delay);
    // Here the entry keeps its mixDuration; the pose is rebuilt from whatever the state plays once
    // the entry has been added.
    if (forceUpdate) {
        SetToSetupPose();
        Advance(0);
    }
    return entry;
}

// Starts the animation from its beginning without a loop, then covers the whole way to the wanted
// time in a single Advance. The mesh is rebuilt here too, so the pose shows without waiting for
// the next frame's turn.
std::shared_ptr<TrackEntry> SkeletalAnimation::SetToAnimationTimeInstantly(int track, std::string_view animation,
                                                                           float time) {
    const auto entry = PlayAnimation(track, animation, false);
    entry->mixDuration = 0;
    SetToSetupPose();
    Advance(time);
    RebuildMesh();
    return entry;
}

std::shared_ptr<TrackEntry> SkeletalAnimation::SetToAnimationEndTimeInstantly(int track, std::string_view animation) {
    // Looked up separately because the length is needed before anything plays; without data or
    // animation it counts as 0.
    const auto* found = data ? data->FindAnimation(animation) : nullptr;
    return SetToAnimationTimeInstantly(track, animation, found ? found->duration : 0);
}

// ---- Each frame

void SkeletalAnimation::Advance(float seconds) {
    if (!Initialize()) return;
    // A listener may start the puppet anew, which replaces both.
    const auto moved = skeleton;
    const auto playing = state;
    playing->Update(seconds * timeScale);
    playing->Apply(*moved);
    // Listeners may have changed the times of entries, so the pose is applied again from those. A
    // bone that they turned by hand is overwritten if an animation moves it. Without listeners the
    // second pass is saved.
    if (posed.HasListeners()) {
        posed.Raise();
        playing->Apply(*moved);
    }
    // Must come before `updated`, whose listeners read the origins and axes that are worked out
    // here.
    moved->UpdateWorld();
    updated.Raise();
}

void SkeletalAnimation::UpdateWorld() {
    if (Initialize()) skeleton->UpdateWorld();
}
void SkeletalAnimation::SetToSetupPose() {
    if (Initialize()) skeleton->SetToSetupPose();
}

// Uses the origin from the last UpdateWorld, so a bone changed since then still reports its old
// place. The z of 0 puts the point in the puppet's own plane.
vec3 SkeletalAnimation::PositionOf(const Skeleton::Bone& bone) const {
    return Owner().PointToWorld(vec3(bone.origin, 0));
}
quat SkeletalAnimation::RotationOf(const Skeleton::Bone& bone) const {
    return Owner().Rotation() * RotationFromEuler({0, 0, bone.WorldRotation()});
}

// ---- Its picture

void SkeletalAnimation::SetTint(Color color, float amount) {
    tint = color;
    tintAmount = amount;
    // MaterialFor copies the tint only when it makes a material, so the cached ones are dropped
    // and made anew at the next rebuild.
    std::ranges::fill(materials, nullptr);
}

// Puppets share the material of their atlas, so that neighbours are drawn in one go, unless they look special.
std::shared_ptr<Material> SkeletalAnimation::MaterialFor(SkeletonData::Blend blend) {
    // Indexed by the value of Blend, as `materials` is, so the order here has to match that enum.
    constexpr const char* shaders[] = {"Unlit/Transparent Colored", "Unlit/Additive", "Unlit/Multiply", "Unlit/Screen"};
    const auto shared = data->atlas->GetMaterial();
    if (blend == SkeletonData::Blend::Normal && tintAmount == 0) return shared;
    auto& own = materials[static_cast<int>(blend)];
    if (!own) {
        // A copy, since shader and tint set on the shared material would change every puppet of
        // the atlas. It is cached, so that slots of one blend get the same pointer, by which
        // BuildMesh joins them.
        own = shared ? shared->Copy() : std::make_shared<Material>();
        own->shader = shaders[static_cast<int>(blend)];
        own->colors["_TintColor"] = tint;
        own->numbers["_TintAmount"] = tintAmount;
    }
    return own;
}

// Draws the slots at positions begin up to, but not including, end of the draw order. The skeleton
// must exist; an empty range leaves an empty mesh.
void SkeletalAnimation::BuildMesh(MeshRenderer& renderer, std::size_t begin, std::size_t end) {
    if (!renderer.mesh) renderer.mesh = std::make_shared<Mesh>();
    Mesh& mesh = *renderer.mesh;
    mesh.Clear();
    renderer.materials.clear();
    for (std::size_t i = begin; i < end; ++i) {
        const auto& slot = skeleton->slots[static_cast<std::size_t>(skeleton->drawOrder[i])];
        if (!slot.attachment || slot.attachment->triangles.empty()) continue;
        const Color color = skeleton->color * slot.color * slot.attachment->color;
        if (color.a <= 0) continue;
        auto material = MaterialFor(slot.data->blend);
        // Only neighbours are joined, since the order decides what covers what. Slots with the
        // blends normal, normal, additive, normal give three submeshes, and the normal material is
        // listed twice. Materials and submeshes grow together, so equal positions belong together.
        if (renderer.materials.empty() || renderer.materials.back() != material) {
            renderer.materials.push_back(std::move(material));
            mesh.submeshes.emplace_back();
        }
        // An attachment counts its vertices from 0. After a slot with 4 vertices, index 2 of the
        // next one becomes 6.
        const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
        places.clear();
        skeleton->AppendVertices(slot, places);
        for (const vec2 place : places) mesh.vertices.emplace_back(place, 0);
        mesh.uvs.insert(mesh.uvs.end(), slot.attachment->uvs.begin(), slot.attachment->uvs.end());
        // Fills only the vertices just added; those of earlier slots keep their colours.
        mesh.colors.resize(mesh.vertices.size(), color);
        for (const std::uint32_t index : slot.attachment->triangles) mesh.submeshes.back().push_back(first + index);
    }
    mesh.Changed();
}

void SkeletalAnimation::RebuildMesh() {
    auto* renderer = Get<MeshRenderer>();
    if (!renderer) return;
    if (!Initialize()) {
        if (renderer->mesh) return;
        renderer->mesh = std::make_shared<Mesh>();
        renderer->mesh->vertices = {{-50, 0, 0}, {-50, 100, 0}, {50, 100, 0}, {50, 0, 0}};
        renderer->mesh->uvs = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        renderer->mesh->submeshes = {{0, 1, 2, 0, 2, 3}};
        renderer->materials = {std::make_shared<Material>("Unlit/Transparent Colored", Texture::Missing())};
        return;
    }
    // Each part draws the slots from its own first one on, as far as the parts before it have left them.
    std::size_t end = skeleton->drawOrder.size();
    std::vector<std::pair<std::size_t, SkeletalPartsRenderer*>> sections;
    for (SkeletalPartsRenderer* part : parts) {
        // Searched anew at each rebuild, because animations can change the draw order. An unknown
        // name isn't found, which gives the position past the last slot and so an empty section.
        const auto first = std::ranges::find(skeleton->drawOrder, data->FindSlot(part->firstSlot));
        sections.emplace_back(first - skeleton->drawOrder.begin(), part);
    }
    // From the back of the list to the front. With 10 slots and parts that begin at 3 and 7, the
    // second part draws 7 to 9, the first 3 to 6, and the puppet itself 0 to 2.
    std::ranges::sort(sections, std::greater(), [](const auto& section) { return section.first; });
    for (const auto& [begin, part] : sections) {
        BuildMesh(part->Owner().Need<MeshRenderer>(), begin, end);
        end = begin;
    }
    BuildMesh(*renderer, 0, end);
}

// ---- Its companions

void SkeletalPartsRenderer::Describe(Description<SkeletalPartsRenderer>& type) {
    type.Extends<Component>()
        .With(NeedsComponent{&TypeOf<MeshRenderer>()})
        .Field("firstSlot", &SkeletalPartsRenderer::firstSlot);
}

// The puppet keeps a plain pointer to this part, which Destroyed has to take back.
void SkeletalPartsRenderer::Created() {
    puppet = Owner().GetAbove<SkeletalAnimation>();
    if (puppet) puppet->parts.push_back(this);
}
void SkeletalPartsRenderer::Enabled() { Owner().Need<MeshRenderer>().SetEnabled(true); }
// The part stays registered, so its slots disappear instead of going back to the puppet.
void SkeletalPartsRenderer::Disabled() { Owner().Need<MeshRenderer>().SetEnabled(false); }
void SkeletalPartsRenderer::Destroyed() {
    if (puppet) std::erase(puppet->parts, this);
}

void BoneFollower::Describe(Description<BoneFollower>& type) {
    type.Extends<Component>()
        .Field("skeleton", &BoneFollower::skeleton)
        .Field("boneName", &BoneFollower::boneName)
        .Field("followRotation", &BoneFollower::followRotation);
}

// A puppet set beforehand wins over the nearest one above. Follow runs at once, since `updated`
// may not come again before this frame is drawn.
void BoneFollower::Enabled() {
    if (!skeleton) skeleton = Owner().GetAbove<SkeletalAnimation>();
    if (!skeleton) return;
    subscription = skeleton->updated.Subscribe([this] { Follow(); });
    Follow();
}

void BoneFollower::Follow() {
    // Fetched anew each time, because Reload replaces the skeleton and its bones.
    auto* posed = skeleton ? skeleton->GetSkeleton() : nullptr;
    const auto* bone = posed ? posed->FindBone(boneName) : nullptr;
    if (!bone) return;
    // The world position would also bring along the puppet's depth. With a local z of -0.5 the
    // object moves with the bone in x and y and keeps -0.5.
    const float z = Owner().LocalPosition().z;
    Owner().SetPosition(skeleton->PositionOf(*bone));
    Owner().SetLocalPosition({vec2(Owner().LocalPosition()), z});
    if (followRotation) Owner().SetRotation(skeleton->RotationOf(*bone));
}
