/*
 * Checks the byte reader, the skeleton reader, the pose and what plays, on puppets small enough to
 * work out by hand. Bytes writes files in the layout that the reader expects; WholeFile uses it
 * for a file that is read back, played, cut short and damaged byte by byte. The tests of the pose
 * and of the animation states use MakeArm instead, which is built in memory. Diary turns the
 * signals of a state into a line of text, so that a test can compare their order at once.
 */
#include <gtest/gtest.h>

#include <bit>
#include <fstream>

#include "base/Errors.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/ByteReader.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "engine/skeleton/SkeletonReader.h"

namespace {

// An atlas with one picture, "Body", in the left half of its texture.
struct Atlas : TextureAtlas {
    std::optional<Rect> FindRegion(const std::string& name) const override {
        return name == "Body" ? std::optional(Rect{0, 0, 0.5f, 1}) : std::nullopt;
    }
    std::shared_ptr<Material> GetMaterial() const override { return material; }
    std::shared_ptr<Material> material = std::make_shared<Material>();
};

// Writes what the reader reads.
struct Bytes {
    std::string text;
    Bytes& Byte(int value) { return text += static_cast<char>(value), *this; }
    Bytes& Fixed(std::uint32_t value) {
        return Byte(value >> 24 & 255).Byte(value >> 16 & 255).Byte(value >> 8 & 255).Byte(value & 255);
    }
    template <class... More>
    Bytes& Floats(double value, More... more) {
        Fixed(std::bit_cast<std::uint32_t>(static_cast<float>(value)));
        if constexpr (sizeof...(more) > 0) Floats(more...);
        return *this;
    }
    template <class... More>
    Bytes& Counts(std::uint32_t value, More... more) {
        // Seven bits a byte, the lowest first; 128 marks that more follow. 150 becomes 0x96 0x01:
        // 150 & 127 is 22, with the mark 0x96, and 150 >> 7 is 1.
        for (; value > 127; value >>= 7) Byte(static_cast<int>(value & 127) | 128);
        Byte(static_cast<int>(value));
        if constexpr (sizeof...(more) > 0) Counts(static_cast<std::uint32_t>(more)...);
        return *this;
    }
    Bytes& Text(const std::string& value) {
        // The length goes in one too high, which leaves 0 free for no text at all. The reader
        // counts characters, so size() fits only plain ASCII, which is all that these tests write.
        Counts(static_cast<std::uint32_t>(value.size() + 1));
        text += value;
        return *this;
    }
};

std::shared_ptr<SkeletonData> Read(const std::string& bytes, float scale = 1) {
    return ReadSkeleton(bytes, [](const std::string&) { return std::make_shared<Atlas>(); }, scale);
}

// Two bones, a picture, a bent mesh, a skin without clothes, and an animation with a timeline of each kind.
std::string WholeFile() {
    Bytes file;
    file.Text("hash").Text("3.3.14").Floats(100, 200).Byte(0);
    file.Counts(2);
    // Parent 0 is none, and the arm's 1 is the root. The floats are position, scale, rotation and
    // length; the flags for inheriting scale and rotation follow.
    file.Text("root").Counts(0).Floats(1, 2, 1, 1, 0, 0).Byte(1).Byte(1);
    file.Text("arm").Counts(1).Floats(10, 4, 1, 1, 90, 20).Byte(0).Byte(1);
    file.Counts(1).Text("reach").Counts(1, 1, 0).Floats(0.5).Byte(255);
    file.Counts(4);
    for (const char* slot : {"a", "b", "c", "d"})
        file.Text(slot).Counts(1).Fixed(0xFF8000FF).Text("skin").Counts(*slot == 'a' ? 1 : 0);
    file.Counts(2);  // the default skin
    file.Counts(0, 1).Text("skin").Text("").Byte(0).Text("Body").Floats(0, 0, 1, 1, 0, 8, 6).Fixed(0xFFFFFFFF);
    file.Counts(1, 1).Text("skin").Text("mesh").Byte(3).Text("Body");
    file.Counts(6).Floats(0, 0, 1, 0, 0, 1).Counts(3).Byte(0).Byte(0).Byte(0).Byte(1).Byte(0).Byte(2);
    // 19 floats for three vertices. The first has two influences, each with bone, x, y and weight,
    // and takes 9; the others have one and take 5. The 3 behind the colour is the outline, which
    // is skipped.
    file.Counts(19)
        .Floats(2, 0, 1, 2, 0.5, 1, 3, 4, 0.5)
        .Floats(1, 0, 5, 5, 1)
        .Floats(1, 1, 6, 6, 1)
        .Fixed(0xFFFFFFFF)
        .Counts(3);
    file.Counts(1).Text("bare").Counts(0);
    file.Counts(1).Text("bite").Counts(5).Floats(1.5).Text("words");
    file.Counts(1).Text("dance");
    file.Counts(1, 0, 2);
    file.Byte(4).Counts(2).Floats(0).Fixed(0).Byte(1).Floats(1).Fixed(0xFFFFFFFF);
    file.Byte(3).Counts(1).Floats(0.5).Counts(0);
    file.Counts(1, 1, 4);
    file.Byte(1).Counts(2).Floats(0, 0).Byte(2).Floats(0.25, 0, 0.75, 1).Floats(2, 350);
    file.Byte(2).Counts(1).Floats(0, 10, 4);
    file.Byte(0).Counts(1).Floats(0, 2, 2);
    // Skipped by the reader, so "dance" ends up with five value timelines: colour, rotation,
    // translation, scale and reach.
    file.Byte(5).Counts(1).Floats(0).Byte(1);
    file.Counts(1, 0, 1).Floats(0, 1).Byte(1);
    // The mesh in slot 1 of skin 0: unmoved at 0 s, and at 1 s two values from number 5 on. Number
    // 5 is a weight, number 6 the x of the third influence.
    file.Counts(1, 0, 1, 1, 1).Text("skin").Counts(2).Floats(0).Counts(0).Byte(0).Floats(1).Counts(2, 5).Floats(7, 9);
    file.Counts(1, 1, 1, 2).Floats(0);
    file.Counts(1).Floats(0.25).Counts(0, 6).Floats(2).Byte(0);
    return file.text;
}

}  // namespace

TEST(ByteReader, ReadsNumbersAndTexts) {
    // The same two bytes read as 150 unsigned and 75 signed: a signed number keeps its sign in the
    // lowest bit, so 3 is -2. The five 0xFF bytes at the end fill all 32 bits.
    ByteReader numbers("\x96\x01\x96\x01\x03\xFF\xFF\xFF\xFF\xFF");
    EXPECT_EQ(numbers.Unsigned(), 150u);
    EXPECT_EQ(numbers.Signed(), 75);
    EXPECT_EQ(numbers.Signed(), -2);
    EXPECT_EQ(static_cast<int>(numbers.Unsigned()), -1);
    // The size is given because the text starts with a zero byte. The 3 announces two characters,
    // which take three bytes here, as lengths count characters.
    ByteReader texts(std::string_view("\0\1\4abc\3\xC3\xA9!", 10));
    EXPECT_FALSE(texts.OptionalText());
    EXPECT_EQ(texts.OptionalText(), "");
    EXPECT_EQ(texts.Text(), "abc");
    EXPECT_EQ(texts.Text(), "\xC3\xA9!");
    // Shorter than announced, an impossible first byte, and a character cut in half. "ab" stands
    // apart because the \x escape would swallow its letters.
    for (const char* broken : {"\x05"
                               "ab",
                               "\x02\xFF", "\x02\xC3"})
        EXPECT_THROW(ByteReader(broken).Text(), Error);
}

TEST(SkeletonReader, ReadsEveryPartOfAFile) {
    const auto data = Read(WholeFile());
    EXPECT_EQ(data->bones[1].parent, 0);
    EXPECT_FALSE(data->bones[1].inheritsScale);
    EXPECT_EQ(data->reaches[0].bendDirection, -1);
    EXPECT_EQ(data->slots[0].color, (Color{1, 128 / 255.0f, 0, 1}));
    EXPECT_EQ(data->slots[0].blend, SkeletonData::Blend::Additive);
    ASSERT_EQ(data->skins.size(), 2u);
    EXPECT_EQ(data->skins[0].Find(0, "skin")->uvs[2], vec2(0.5f, 1));
    const auto& mesh = *data->skins[0].Find(1, "skin");
    EXPECT_EQ(mesh.name, "mesh");
    EXPECT_EQ(mesh.influenceCounts, (std::vector<std::uint32_t>{2, 1, 1}));
    EXPECT_EQ(mesh.vertices[1], vec2(3, 4));
    const auto& dance = *data->FindAnimation("dance");
    EXPECT_EQ(dance.duration, 2);
    EXPECT_EQ(dance.values.size(), 5u);
    EXPECT_EQ(dance.deforms[0].offsets[1].list[1].x, 9);  // behind a weight, which stays
    EXPECT_EQ(dance.deforms[0].offsets[1].first, 1u);
    EXPECT_EQ(dance.events[0].text, "words");
    EXPECT_EQ(dance.events[0].integer, 3);
    Skeleton puppet(data);
    // At 1 s half of the curve is done. The rotation goes 350 - 360 = -10 degrees, so the arm's
    // own 90 becomes 85.
    ApplyAnimation(puppet, dance, 1);
    EXPECT_EQ(puppet.drawOrder, (std::vector<int>{0, 2, 3, 1}));
    EXPECT_EQ(puppet.slots[0].attachment, nullptr);
    EXPECT_NEAR(puppet.bones[1].rotation, 85, 0.01f);  // half of the short way to 350 degrees

    // Half the size halves positions and translations, but not scales: values[2] goes from (10, 4)
    // to (5, 2), while values[3] stays (2, 2).
    const auto half = Read(WholeFile(), 0.5f);
    EXPECT_EQ(half->bones[1].position, vec2(5, 2));
    EXPECT_EQ(vec2(half->animations[0].values[2].values[0]), vec2(5, 2));
    EXPECT_EQ(vec2(half->animations[0].values[3].values[0]), vec2(2, 2));
}

TEST(SkeletonReader, ReadsAFileFromElsewhere) {
    const std::string_view digits =
        "026807332e332e303742c8000042480000000205726f6f740000000000000000003f8000003f800000000000000000000001"
        "010461726d0141200000000000003f8000003f800000000000000000000001010001027301ffffffff000000000104686974"
        "0000000000000102610001000101020000000000000000003f80000042b40000000000013f00000000000000000000";
    std::string bytes;
    for (std::size_t i = 0; i < digits.size(); i += 2)
        bytes += static_cast<char>(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16));
    const auto data = ReadSkeleton(bytes, [](const std::string&) { return nullptr; });
    EXPECT_EQ(data->version, "3.3.07");
    EXPECT_EQ(data->animations[0].events[0].time, 0.5f);
    Skeleton puppet(data);
    // The hand goes a quarter of a circle in a second; halfway, at 45 degrees, both parts are 10 *
    // 0.7071.
    for (const auto& [time, hand] :
         {std::pair(0.0f, vec2(10, 0)), {0.5f, vec2(7.0711f, 7.0711f)}, {1.0f, vec2(0, 10)}}) {
        ApplyAnimation(puppet, data->animations[0], time);
        puppet.UpdateWorld();
        EXPECT_NEAR(glm::distance(puppet.FindBone("arm")->origin, hand), 0, 1e-4f) << time;
    }
}

TEST(SkeletonReader, RefusesWhatIsBrokenWhereverItIs) {
    const std::string whole = WholeFile();
    // Nothing at the end is optional, so each shorter file has to fail.
    for (std::size_t length = 0; length < whole.size(); ++length)
        EXPECT_THROW(Read(whole.substr(0, length)), Error) << length;
    // A changed file may still be valid. Then it must load and play through; otherwise only an
    // Error may come out, and any other exception or a crash fails the test.
    for (std::size_t i = 0; i < whole.size(); ++i) {
        for (const int value : {0, 1, 0x7F, 0x80, 0xFF}) {
            std::string changed = whole;
            changed[i] = static_cast<char>(value);
            try {  // whatever can be read can be played
                const auto data = Read(changed);
                Skeleton puppet(data);
                for (const auto& animation : data->animations) ApplyAnimation(puppet, animation, 0.7f, 0.5f);
                puppet.UpdateWorld();
                std::vector<vec2> vertices;
                for (const auto& slot : puppet.slots) {
                    if (slot.attachment) puppet.AppendVertices(slot, vertices);
                }
            } catch (const Error&) {
            }
        }
    }
    // The hash and the version take 5 + 7 = 12 bytes, so the rest of the file follows unchanged
    // behind another version.
    for (const char* version : {"3.4.02", "2.1.27", ""})
        EXPECT_THROW(Read(Bytes().Text("").Text(version).text + whole.substr(12)), Error) << version;
}

// ---- The pose

namespace {

// Moves bone 1 along x, from 0 to ten times the duration, so by 10 a second however long it lasts.
// The single {} is a linear easing between the two keys.
SkeletonData::Animation MakeAnimation(std::string name, float duration,
                                      std::vector<std::pair<std::string, float>> events = {}) {
    SkeletonData::Animation animation{.name = std::move(name), .duration = duration};
    animation.values.push_back({SkeletonData::ValueTimeline::Kind::Translate,
                                1,
                                {{0, duration}, {{}}},
                                {vec4(0), vec4(duration * 10, 0, 0, 0)}});
    for (const auto& [event, time] : events) {
        auto& key = animation.events.emplace_back();
        key.name = event;
        key.time = time;
    }
    return animation;
}

// An upper and a lower arm, each 10 long, that lie along x. "Walk" moves the lower one by 10 a second.
std::shared_ptr<SkeletonData> MakeArm() {
    auto data = std::make_shared<SkeletonData>();
    data->atlas = std::make_shared<Atlas>();
    data->bones = {{.name = "upper", .length = 10},
                   {.name = "lower", .parent = 0, .position = {10, 0}, .length = 10},
                   {.name = "target", .position = {10, 10}}};
    auto body = std::make_shared<SkeletonData::Attachment>();
    body->vertices = {{0, 0}, {0, 1}, {1, 1}};
    body->uvs = {{0, 0}, {0, 1}, {1, 1}};
    body->triangles = {0, 1, 2};
    // "red" has only a copy of the body, for slot 0. Equal in content but at another address, it
    // lets a test tell by the pointer which skin a slot wears.
    data->skins = {{"default", {{{0, "body"}, body}, {{1, "body"}, body}, {{2, "body"}, body}}},
                   {"red", {{{0, "body"}, std::make_shared<SkeletonData::Attachment>(*body)}}}};
    data->hasDefaultSkin = true;
    // The additive "glow" lies between two normal slots, so drawing in order takes three batches.
    // Only "front" hangs on the lower arm.
    data->slots = {{.name = "back", .attachment = "body"},
                   {.name = "glow", .attachment = "body", .blend = SkeletonData::Blend::Additive},
                   {.name = "front", .bone = 1, .attachment = "body"}};
    data->animations = {MakeAnimation("Walk", 1, {{"first", 0}, {"step", 0.5f}}),
                        MakeAnimation("Jump", 2, {{"land", 2}})};
    return data;
}

}  // namespace

TEST(Skeleton, ReachesForATargetWithOneBoneOrTwo) {
    const auto data = MakeArm();
    // Both bones are 10 long and the target is at (10, 10), so the elbow can be at (10, 0) or at
    // (0, 10). The sign of the direction chooses between them.
    for (const int bend : {1, -1}) {
        data->reaches = {{"reach", {0, 1}, 2, 1, bend}};
        Skeleton arm(data);
        const vec2 hand = arm.bones[1].ToWorld({10, 0});
        EXPECT_NEAR(glm::distance(hand, vec2(10, 10)), 0, 1e-3f);
        EXPECT_NEAR(arm.bones[1].origin.x, bend > 0 ? 10 : 0, 1e-3f);
        EXPECT_EQ(arm.bones[0].rotation, 0);  // its own pose stays as it is
    }
    // The target lies at 45 degrees, and half the mix turns the bone half of that.
    data->reaches = {{"reach", {0}, 2, 0.5f, 1}};
    EXPECT_NEAR(Skeleton(data).bones[0].WorldRotation(), 22.5f, 1e-3f);
}

TEST(Skeleton, InheritsOnlyWhatABoneWants) {
    const auto data = MakeArm();
    data->bones[0].rotation = 90;
    data->bones[0].scale = {2, 3};
    // The vectors are the lower arm's x axis in the world. The upper arm is turned by 90 degrees
    // and scaled by 2 along x: with both inherited the axis is (0, 2), with neither (1, 0).
    for (const auto& [rotation, scale, expected] : {std::tuple(true, true, vec2(0, 2)),
                                                    {true, false, vec2(0, 1)},
                                                    {false, true, vec2(2, 0)},
                                                    {false, false, vec2(1, 0)}}) {
        data->bones[1].inheritsRotation = rotation;
        data->bones[1].inheritsScale = scale;
        const Skeleton arm(data);
        EXPECT_NEAR(glm::distance(arm.bones[1].axes[0], expected), 0, 1e-5f) << rotation << scale;
        // The place follows the parent in all four cases: 10 along its x, times 2, turned upwards.
        EXPECT_NEAR(glm::distance(arm.bones[1].origin, vec2(0, 20)), 0, 1e-5f);
    }
}

TEST(Skeleton, WearsSkinsOverTheDefaultOne) {
    Skeleton puppet(MakeArm());
    const auto* plain = puppet.slots[0].attachment;
    puppet.SetAttachment(puppet.slots[2], std::nullopt);
    puppet.SetSkin("red");
    EXPECT_NE(puppet.slots[0].attachment, plain);
    EXPECT_TRUE(puppet.slots[1].attachment);
    EXPECT_FALSE(puppet.slots[2].attachment);  // taken off, it stays off
    EXPECT_THROW(puppet.SetSkin("blue"), Error);
    EXPECT_EQ(puppet.SkinName(), "red");
}

// ---- What plays

namespace {

// Writes down what a state tells.
struct Diary {
    // The callbacks hold this diary and the state by reference, so the diary must stay where it
    // was made while its subscriptions live.
    explicit Diary(AnimationState& state) {
        started = state.started.Subscribe(
            [&](int track) { text += fmt::format("+{} ", state.Current(track)->animation.name); });
        ended = state.ended.Subscribe(
            [&](int track) { text += fmt::format("-{} ", state.Current(track)->animation.name); });
        event = state.event.Subscribe(
            [&](int, const SkeletonEvent& event) { text += fmt::format("{}@{:.4g} ", event.key.name, event.time); });
    }
    std::string Take() { return std::exchange(text, ""); }
    std::string text;
    Subscription started, ended, event;
};

}  // namespace

TEST(AnimationState, TellsEventsInOrderInEachLoopAndEndsOnce) {
    AnimationState state(MakeArm(), 0);
    Diary diary(state);
    const auto walk = state.Set(0, "Walk", true);
    // A step of 0 leaves out the event at 0; it is told with the first step that takes time.
    state.Update(0);
    EXPECT_EQ(diary.Take(), "+Walk ");
    // Event times run on over the loops: the second one starts at 1, so its step comes at 1.5,
    // while PoseTime is back at 0.75.
    state.Update(1.75f);
    EXPECT_EQ(diary.Take(), "first@0 step@0.5 first@1 step@1.5 ");
    EXPECT_FLOAT_EQ(walk->PoseTime(), 0.75f);
    walk->SetTime(0.5f);  // at an event: it is still to come
    state.Update(0.25f);
    EXPECT_EQ(diary.Take(), "step@0.5 ");
    state.Set(0, "Jump", false);
    EXPECT_EQ(diary.Take(), "-Walk +Jump ");
    state.Update(1);
    state.Update(1);
    state.Update(1);
    EXPECT_EQ(diary.Take(), "land@2 -Jump ");
    EXPECT_EQ(state.Current(0)->PoseTime(), 2);  // it stays, in its last pose
    state.Clear(0);
    EXPECT_EQ(diary.Take(), "");
    EXPECT_FALSE(state.Current(0));
    EXPECT_THROW(state.Set(0, "Fly", false), Error);
    state.Set(0, "Walk", true)->timeScale = 1e30f;  // too many loops to tell each one
    state.Update(1);
}

TEST(AnimationState, QueuesAfterTheEndOrADelay) {
    AnimationState state(MakeArm(), 0.25f);
    Diary diary(state);
    state.Set(0, "Walk", true);
    state.Update(1.5f);
    diary.Take();
    state.Add(0, "Jump", false);         // at the end of this loop, less the transition: 1.75
    state.Add(0, "Walk", true, 0.125f);  // so long after the jump has begun
    state.Update(0.125f);
    EXPECT_EQ(diary.Take(), "");
    // At 1.8125 the jump has begun 0.0625 ago; the time beyond its start is not lost.
    state.Update(0.1875f);
    EXPECT_EQ(diary.Take(), "-Walk +Jump ");
    EXPECT_FLOAT_EQ(state.Current(0)->Time(), 0.0625f);
    state.Update(0.0625f);
    EXPECT_EQ(diary.Take(), "-Jump +Walk ");

    state.Set(0, "Jump", false);
    state.Update(10);
    diary.Take();
    state.Add(0, "Walk", false);  // that end is long gone
    state.Update(0.1f);
    EXPECT_EQ(diary.Take(), "+Walk ");
    // The walk starts within this step, not back at the end of the jump 8 seconds ago.
    EXPECT_LE(state.Current(0)->Time(), 0.1f);
}

TEST(AnimationState, ListenersMayPlaySomethingElse) {
    AnimationState state(MakeArm(), 0);
    const Subscription idle = state.ended.Subscribe([&](int track) { state.Set(track, "Walk", true); });
    state.Set(0, "Jump", false);
    state.Update(2);
    EXPECT_EQ(state.Current(0)->animation.name, "Walk");
    // The end of the walk makes the listener set another walk in the middle of this call; still,
    // the outer call has to win.
    state.Set(0, "Jump", false);
    EXPECT_EQ(state.Current(0)->animation.name, "Jump");
    // Clears the track from within an event that the track is telling; the step only has to get
    // through it.
    const Subscription onLanding = state.event.Subscribe([&](int track, const SkeletonEvent& event) {
        if (event.key.name == "land") state.Clear(track);
    });
    state.Update(2);
}

TEST(AnimationState, MixesAnimationsAndTracks) {
    AnimationState state(MakeArm(), 0.5f);
    Skeleton puppet(MakeArm());
    const auto x = [&] {
        state.Apply(puppet);
        return puppet.bones[1].position.x - 10;
    };
    state.Set(0, "Jump", false);
    state.Update(1);
    EXPECT_FLOAT_EQ(x(), 10);
    state.Set(0, "Walk", false);
    // The old animation runs on while it fades: the jump at 1.25 gives 12.5, the walk at 0.25
    // gives 2.5, and 0.25 is half of the transition.
    state.Update(0.25f);  // half way from 12.5 to 2.5
    EXPECT_FLOAT_EQ(x(), 7.5f);
    state.Update(0.25f);
    EXPECT_FLOAT_EQ(x(), 5);
    const auto upper = state.Set(1, "Jump", false);
    // No transition, so just the weight counts: the jump at 2 gives 20, and a quarter of the way
    // there from 5 is 8.75.
    upper->mixDuration = 0;
    upper->weight = 0.25f;
    upper->SetTime(2);
    EXPECT_FLOAT_EQ(x(), 5 + 0.25f * 15);
}

// ---- In the scene

TEST(SkeletalAnimation, DrawsItselfInBatchesAndLetsPartsBeSwitchedOff) {
    Scene scene;
    SceneObject& object = SceneObject::Create("Puppet");
    auto& puppet = object.Add<SkeletalAnimation>();
    scene.Frame();
    EXPECT_EQ(object.Need<MeshRenderer>().materials[0]->texture, Texture::Missing());

    std::shared_ptr<Asset> data = MakeArm();
    void* self = &puppet;
    const Member* field = TypeOf<SkeletalAnimation>().FindMember(&TypeInfo::fields, "skeleton", self);
    ASSERT_TRUE(static_cast<const AssetReferenceType*>(field->type)->Set(field->In(self), data));
    puppet.PlayAnimation(0, "Walk", true, true);
    scene.Frame(0.5f);
    const auto& renderer = object.Need<MeshRenderer>();
    EXPECT_EQ(renderer.mesh->vertices.size(), 9u);
    // Normal, additive, normal: the order of drawing keeps the two normal batches apart, but they
    // share one material.
    ASSERT_EQ(renderer.materials.size(), 3u);
    EXPECT_EQ(renderer.materials[0], renderer.materials[2]);
    EXPECT_EQ(renderer.materials[1]->shader, "Unlit/Additive");
    // The first vertex of "front", at the origin of the lower arm: 10 + 0.5 s * 10.
    EXPECT_EQ(renderer.mesh->vertices[6], vec3(15, 0, 0));

    SceneObject& front = SceneObject::Create("Front", &object);
    auto& part = front.Add<SkeletalPartsRenderer>();
    void* partSelf = &part;
    *static_cast<std::string*>(
        TypeOf<SkeletalPartsRenderer>().FindMember(&TypeInfo::fields, "firstSlot", partSelf)->In(partSelf)) = "front";
    scene.Frame();
    EXPECT_EQ(renderer.mesh->vertices.size(), 6u);
    EXPECT_EQ(front.Need<MeshRenderer>().mesh->vertices.size(), 3u);
    part.SetEnabled(false);
    EXPECT_FALSE(front.Need<MeshRenderer>().IsActive());

    object.SetPosition({100, 0, 0});
    object.SetLocalAngle(90);
    SceneObject& hat = SceneObject::Create("Hat", &object);
    auto& follower = hat.Add<BoneFollower>();
    follower.boneName = "lower";
    // Whoever writes a time while the puppet is posed sees it in this very frame.
    const Subscription scrub = puppet.posed.Subscribe([&] { puppet.Current()->SetTime(0.25f); });
    scene.Frame();
    follower.Follow();
    // At 0.25 s the bone is 12.5 along x; the puppet's turn by 90 degrees points that upwards from
    // (100, 0).
    EXPECT_NEAR(glm::distance(hat.Position(), vec3(100, 12.5f, 0)), 0, 1e-3f);
}
