/*
 * Compiles small puppets from text, reads the binary result back with the engine's own reader and
 * checks the skeleton that comes out. So the tests cover the writer and the reader together, and a
 * layout on which the two disagree shows up here. Most of them go through Read, which wraps
 * Compile with a fixed set of sprites; the one for errors calls Compile directly, as nothing is
 * left to read back. The larger puppet `dog` is shared by the tests for motion and for bending, so
 * a change to its numbers changes what both expect.
 */
#include <gtest/gtest.h>

#include "Puppet.h"
#include "engine/skeleton/Skeleton.h"
#include "engine/skeleton/SkeletonReader.h"

namespace {

// Finds a region for any name and has no material, so that a skeleton can be read without an atlas
// file.
struct Atlas : TextureAtlas {
    std::optional<Rect> FindRegion(const std::string&) const override { return Rect{0, 0, 1, 1}; }
    std::shared_ptr<Material> GetMaterial() const override { return nullptr; }
};

// The sizes matter to the tests: the tail's 100 by 10 decides the corners expected in
// BendPicturesAlongTheirBones.
std::string Compile(const std::string& text) {
    return Puppets::Compile(text, {{"body", {40, 20}}, {"tail", {100, 10}}, {"eye", {4, 4}}, {"lid", {4, 4}}},
                            "Atlases/Test");
}

// The callback notes the path it is asked for, which shows that the atlas name survives the way
// through the binary layout.
std::shared_ptr<SkeletonData> Read(const std::string& text) {
    std::string atlas;
    const auto data = ReadSkeleton(Compile(text), [&](const std::string& path) {
        atlas = path;
        return std::make_shared<Atlas>();
    });
    EXPECT_EQ(atlas, "Atlases/Test");
    return data;
}

// The tail names its bending bones before they are written, "Bark" replaces some motions of its
// model "Idle", and "Roll" is partial. The tests below rely on all three.
constexpr const char* dog = R"(<puppet size="200 100">
  <bone name="Body" at="0 50">
    <part name="Tail" sprite="tail" at="-50 0" bend="Tail1 Tail2"/>
    <part sprite="body"/>
    <bone name="Tail1" angle="180" length="50"><bone name="Tail2" at="50 0" length="50"/></bone>
    <bone name="Head" at="20 0">
      <part name="Eye" sprite="eye" depth="1"><look name="Closed" sprite="lid"/><look name="Eye" skin="Sleepy" sprite="lid"/></part>
      <part name="Spark" sprite="eye" blend="add" hidden="true"/>
    </bone>
  </bone>
  <reach name="Point" bones="Tail1" target="Head" mix="0"/>
  <animation name="Idle" length="2">
    <swing bone="Tail1" angle="20" times="2"/>
    <bob bone="Body" at="0 10"/>
    <show part="Eye" look="0 Eye; 1 Closed; 1.2 Eye"/>
  </animation>
  <animation name="Bark" like="Idle" length="0">
    <move bone="Head" angle="0 0; 0.5 30 out; 1 0"/>
    <move bone="Body" at="0 0; 1 6 linear"/>
    <show part="Spark" alpha="0.5 0; 1 1" look="0.5 Spark"/>
    <lift part="Tail" over="Eye" from="0.25" to="0.5"/>
    <event name="Woof" at="0.5" integer="-3" text="wuff"/>
  </animation>
  <animation name="Roll" length="1" partial="true"><spin bone="Body" times="-1"/></animation>
</puppet>)";

}  // namespace

TEST(Puppets, ReadAsTheyWereWritten) {
    const auto data = Read(dog);
    Skeleton puppet(data);
    // The head lies 20 to the right of the body, which is at (0, 50).
    EXPECT_EQ(puppet.FindBone("Head")->origin, vec2(20, 50));
    EXPECT_EQ(data->slots.back().name, "Eye");  // the nearest
    EXPECT_FALSE(puppet.FindSlot("Spark")->attachment);

    // Starts from the setup pose each time, so that a check doesn't depend on the one before.
    const auto at = [&](const char* animation, float time) {
        puppet.SetToSetupPose();
        ApplyAnimation(puppet, *data->FindAnimation(animation), time);
        puppet.UpdateWorld();
    };
    at("Idle", 0.25f);
    // Two swings in 2 s put the first peak at 0.25 s: the bone's own 180 plus 20.
    EXPECT_NEAR(puppet.FindBone("Tail1")->rotation, 200, 1e-3f);
    at("Idle", 1);
    // A bob is at its peak half way through: 50 plus 10.
    EXPECT_NEAR(puppet.FindBone("Body")->position.y, 60, 1e-3f);
    EXPECT_EQ(puppet.FindSlot("Eye")->attachment->name, "Closed");
    EXPECT_EQ(data->FindAnimation("Idle")->duration, 2);

    at("Bark", 0.5f);
    EXPECT_NEAR(puppet.FindBone("Head")->rotation, 30, 1e-3f);
    // "1 6 linear" means 6 in both directions at 1 s, so 3 at half that time. It also shows that
    // the key list has replaced the model's bob, which doesn't move x.
    EXPECT_NEAR(puppet.FindBone("Body")->position.x, 3, 1e-3f);
    EXPECT_TRUE(puppet.FindSlot("Spark")->attachment);
    EXPECT_EQ(data->FindAnimation("Bark")->events[0].text, "wuff");
    EXPECT_EQ(data->FindAnimation("Bark")->events[0].integer, -3);
    at("Bark", 0.3f);
    // 0.3 s lies within the lift from 0.25 to 0.5. Over the eye, the nearest part, the tail is
    // drawn last.
    EXPECT_EQ(data->slots[static_cast<std::size_t>(puppet.drawOrder.back())].name, "Tail");
    // An animation brings back to rest what only other animations move, unless it is made to be played over them.
    puppet.FindBone("Head")->rotation = 77;
    // Doesn't go back to the setup pose, unlike `at`, because the 77 left on the head is what is
    // being tested.
    ApplyAnimation(puppet, *data->FindAnimation("Roll"), 0.5f);
    EXPECT_EQ(puppet.FindBone("Head")->rotation, 77);
    // Half of one backward turn may come out as 180 or -180.
    EXPECT_NEAR(std::abs(puppet.FindBone("Body")->rotation), 180, 1e-3f);
    ApplyAnimation(puppet, *data->FindAnimation("Idle"), 0.5f);
    // "Idle" never mentions the head. It has a rest key for it because "Bark" moves it.
    EXPECT_EQ(puppet.FindBone("Head")->rotation, 0);
}

TEST(Puppets, WearALookInEachSkin) {
    // One sprite name with "{skin}" becomes three looks: "eye" without a skin, "eye" in the skin
    // "eye" and "lid" in the skin "lid".
    const auto data = Read(R"(<puppet skins="eye lid"><part name="Eye" sprite="{skin}"/></puppet>)");
    Skeleton puppet(data);
    EXPECT_TRUE(puppet.FindSlot("Eye")->attachment);  // without a skin
    for (const char* skin : {"lid", "eye"}) {
        puppet.SetSkin(skin);
        EXPECT_EQ(puppet.FindSlot("Eye")->attachment, data->FindSkin(skin)->Find(0, "Eye"));
    }
}

TEST(Puppets, BendPicturesAlongTheirBones) {
    Skeleton puppet(Read(dog));
    const auto& tail = *puppet.FindSlot("Tail");
    std::vector<vec2> straight, bent;
    puppet.AppendVertices(tail, straight);
    puppet.FindBone("Tail2")->rotation = 90;
    puppet.UpdateWorld();
    puppet.AppendVertices(tail, bent);
    ASSERT_EQ(straight.size(), 26u);
    // The picture is 100 by 10 with its middle 50 to the left of the body at (0, 50), so it spans
    // -100 to 0 and 45 to 55.
    EXPECT_NEAR(glm::distance(straight.front(), vec2(-100, 55)), 0, 1e-3f);
    EXPECT_NEAR(glm::distance(straight.back(), vec2(0, 45)), 0, 1e-3f);
    // The second bone starts at (-50, 50). The quarter turn takes the corner's offset from there,
    // (-50, 5), to (-5, -50), which ends at (-55, 0).
    EXPECT_NEAR(glm::distance(bent.front(), vec2(-55, 0)), 0, 1e-3f);  // the tip hangs down
    EXPECT_NEAR(glm::distance(bent.back(), vec2(0, 45)), 0, 1e-3f);
}

TEST(Puppets, SayWhatIsWrongAndWhere) {
    // Pairs of a puppet and its whole message. The line breaks in some of them show that the line
    // is counted and not just always 1.
    const std::pair<const char*, const char*> cases[] = {
        {"<puppet>\n<part sprite=\"cat\"/></puppet>", "line 2: the atlas has no sprite 'cat'"},
        {"<puppet>\n\n<bone name=\"A\" color=\"red\"/></puppet>", "line 3: <bone> knows no 'color'"},
        {"<puppet><bone name=\"A\"/><bone name=\"A\"/></puppet>", "line 1: there are two bones 'A'"},
        {"<puppet><bone name=\"A\"/><animation name=\"B\" length=\"1\"><spin bone=\"A\"/><swing bone=\"A\" "
         "angle=\"3\"/></animation></puppet>",
         "line 1: this is moved twice in 'B'"},
        {"<puppet><bone name=\"A\"/><animation name=\"B\"><move bone=\"A\" angle=\"0 0; 1 200\"/></animation></puppet>",
         "line 1: a bone turns the short way: add a key before 1 s, or use <spin>"},
        {"<puppet><bone name=\"A\"/><animation name=\"B\"><move bone=\"A\" at=\"0 x 1\"/></animation></puppet>",
         "line 1: 'x' is no number"},
        {"<puppet>\n<part></puppet>", "line 2: Start-end tags mismatch"},
    };
    for (const auto& [text, expected] : cases) {
        try {
            Compile(text);
            // Reached when nothing was thrown. It names the missing message, and the loop goes on
            // with the next case.
            ADD_FAILURE() << expected;
        } catch (const std::runtime_error& error) {
            EXPECT_STREQ(error.what(), expected);
        }
    }
}
