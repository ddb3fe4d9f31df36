/*
 * Plays small scenes through and compares what happened with what should have: the life of
 * components, the reporting of errors, cloning, moving in the tree and components that require
 * others. A Diarist adds an entry to one shared string at each moment, and Diary() hands that
 * string over, so a test checks which moments came and in which order. Creating, switching and
 * cloning write at once, while starting, updating and destroying wait for scene.Frame().
 */
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/MethodReference.h"
#include "engine/scene/NeedsComponent.h"

namespace {

std::string diary;

class Diarist : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>()
            .Field("title", &Diarist::title)
            .Field("friend", &Diarist::companion)
            .Field("guests", &Diarist::guests)
            .Field("method", &Diarist::method)
            .Message("Greet", &Diarist::Greet)
            .Message("Confess", &Diarist::Confess);
    }
    void Write(const char* what) { diary += title + "." + what + " "; }
    void Created() override { Write("created"); }
    void Enabled() override { Write("enabled"); }
    void Started() override { Write("started"); }
    void Disabled() override { Write("disabled"); }
    void Destroyed() override { Write("destroyed"); }
    void Update() override {
        Write("update");
        if (failsNext) {
            // Put back before Fail throws, as nothing after it would run; so one update fails and
            // the next one works.
            failsNext = false;
            Fail("no ink");
        }
    }
    void Greet() { Write("greet"); }
    // With no companion set, the arrow itself throws and no Send takes place.
    void Confess() { companion->Send("Greet"); }

    std::string title = "?";
    Handle<SceneObject> companion;
    std::vector<Handle<Diarist>> guests;
    MethodReference method;
    bool failsNext = false;
};

class Reader : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>().With(NeedsComponent{&TypeOf<Diarist>()}); }
};

struct SceneTest : testing::Test {
    // The diary is global, so what an earlier test left in it has to go first.
    SceneTest() { diary.clear(); }
    // Taking the text empties it too, so an expectation sees just what came since the last call.
    std::string Diary() { return std::exchange(diary, {}); }
    Scene scene;
};

}  // namespace

TEST_F(SceneTest, LeadsComponentsThroughTheirLife) {
    SceneObject& parent = SceneObject::Create("parent");
    // Switched off before anything is added: components are created when their object first
    // becomes active, and by then the titles are set. Otherwise the diary would begin with
    // "?.created".
    parent.SetActive(false);
    SceneObject& child = SceneObject::Create("child", &parent);
    Diarist& a = parent.Add<Diarist>();
    Diarist& b = child.Add<Diarist>();
    a.title = "a", b.title = "b";
    EXPECT_EQ(Diary(), "");

    parent.SetActive(true);
    // Each component is created and enabled before the next one's turn, parent before child.
    EXPECT_EQ(Diary(), "a.created a.enabled b.created b.enabled ");
    scene.Frame();
    // Here the order is by moment instead: both have started before either is updated.
    EXPECT_EQ(Diary(), "a.started b.started a.update b.update ");
    b.SetEnabled(false);
    scene.Frame();
    EXPECT_EQ(Diary(), "b.disabled a.update ");

    Handle<Diarist> handle = &b;
    parent.Destroy();
    EXPECT_TRUE(handle);
    scene.Frame();
    // The doomed object still gets the update of this frame. b was disabled earlier, so it is
    // destroyed without a second "disabled".
    EXPECT_EQ(Diary(), "a.update a.disabled a.destroyed b.destroyed ");
    EXPECT_FALSE(handle);
    try {
        handle->Greet();
        FAIL();
    } catch (const Error& error) {
        // The empty handle still knows what it pointed to, so the message can name it.
        EXPECT_NE(std::string(error.what()).find("child (Diarist)"), std::string::npos) << error.what();
    }
}

TEST_F(SceneTest, ReportsAnErrorOfOneComponentAndGoesOnWithTheOthers) {
    Diarist& a = SceneObject::Create("a").Add<Diarist>();
    SceneObject::Create("b").Add<Diarist>().title = "b";
    a.failsNext = true;
    Log::Capture log;
    // Throws away the "created" and "enabled" entries of the preparation.
    Diary();
    scene.Frame();
    EXPECT_EQ(Diary(), "?.started b.started ?.update b.update ");
    EXPECT_EQ(log.Text(), "error: Update of Diarist on 'a': no ink\n");
}

TEST_F(SceneTest, AnErrorTellsWhereItCameThrough) {
    SceneObject::Create("a").Add<Diarist>();
    try {
        // An error in a message reaches the sender, unlike one in Update, which is logged.
        scene.Find("a")->Send("Confess");
        FAIL();
    } catch (const Error& error) {
        EXPECT_STREQ(error.what(), "a SceneObject is used where there is none\nin Confess of Diarist on 'a'");
    }
}

TEST_F(SceneTest, ClonesPointIntoThemselvesAndOutwardsWhereTheOriginalDid) {
    auto original = SceneObject::MakeTemplate("card");
    auto inner = SceneObject::MakeTemplate("inner");
    SceneObject& outside = SceneObject::Create("outside");
    inner->SetLocalPosition({1, 2, 3});
    SceneObject* innerObject = inner.get();
    inner->SetParent(original.get());
    Diarist& writer = original->Add<Diarist>();
    Diarist& guest = innerObject->Add<Diarist>();
    writer.title = "w", guest.title = "g";
    writer.companion = &outside;
    // The empty guest makes the clone copy a null reference as well.
    writer.guests = {&guest, nullptr};
    writer.method = {innerObject, "Greet"};
    EXPECT_EQ(Diary(), "");

    SceneObject& copy = SceneObject::Clone(*original, &outside);
    auto& copied = copy.Need<Diarist>();
    EXPECT_EQ(Diary(), "w.created w.enabled g.created g.enabled ");
    EXPECT_EQ(copied.companion, &outside);
    ASSERT_TRUE(copied.guests.at(0));
    // The guest lay inside the tree, so the copy refers to its own inner object; the companion lay
    // outside and stays the same.
    EXPECT_EQ(&copied.guests[0]->Owner(), copy.Find("inner"));
    EXPECT_EQ(copy.Find("inner")->LocalPosition(), vec3(1, 2, 3));
    EXPECT_TRUE(copied.method.Call());
    EXPECT_EQ(Diary(), "g.greet ");
}

TEST_F(SceneTest, MovesBetweenParentsWithOrWithoutItsPlaceInTheWorld) {
    SceneObject& left = SceneObject::Create("left");
    SceneObject& right = SceneObject::Create("right");
    left.SetLocalPosition({10, 0, 0});
    left.SetLocalScale(2);
    right.SetLocalPosition({0, 5, 0});
    right.SetLocalAngle(90);
    SceneObject& moved = SceneObject::Create("moved", &left);
    moved.SetLocalPosition({1, 1, 0});
    // The parent's scale applies before its position: 10 + 2 * 1 = 12 and 0 + 2 * 1 = 2.
    EXPECT_TRUE(AlmostEqual(moved.Position(), vec3(12, 2, 0)));
    moved.SetParent(&right, SceneObject::Keep::World);
    EXPECT_LT(glm::length(moved.Position() - vec3(12, 2, 0)), 1e-4f);
    // The new parent is turned by 90 degrees and not scaled, so keeping the place takes a local
    // angle of -90 and the scale 2 that came from the old parent.
    EXPECT_NEAR(moved.LocalAngle(), -90, 1e-3f);
    EXPECT_NEAR(moved.LocalScale().x, 2, 1e-4f);
    // moved is below right by now, so this would close a ring in the tree.
    EXPECT_THROW(right.SetParent(&moved), Error);
    right.SetActive(false);
    EXPECT_FALSE(moved.IsActive());
}

TEST_F(SceneTest, AddsTheCompanionsThatAClassNeeds) {
    SceneObject& object = SceneObject::Create("object");
    object.Add<Reader>();
    EXPECT_TRUE(object.Get<Diarist>());
    // Two and not three: the clone copies the Diarist that came with the Reader and gets no extra
    // one.
    EXPECT_EQ(SceneObject::Clone(object).Components().size(), 2u);
    object.Add<BoxCollider>().size = {1, 2, 3};
    object.Remove(object.Need<Diarist>());
    EXPECT_EQ(SceneObject::Clone(object).Need<BoxCollider>().size, vec3(1, 2, 3));
}
