#include "map/SagaAvatarController.h"

#include <cmath>

#include <gtest/gtest.h>

#include "accounts/Portraits.h"
#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "map/MapLayout.h"
#include "runtime/Fiber.h"
#include "ui/UICamera.h"

namespace {

using Controller = SagaAvatarController;

// A map whose dots lie 100 apart. It can be closed and built anew around the same faces.
struct SagaAvatarControllerTest : testing::Test, Controller::IDotPositions, Controller::IAvatarInfoProvider {
    SagaAvatarControllerTest() {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        face.Add<UIElement>();
        face.Add<MapAvatar>();
        Open();
    }

    void Open() {
        content = &SceneObject::Create("content");
        faces.AttachToDotProvider(*this, *this, -30, {0, 0, 640, 5000});
    }
    void Close() {
        faces.DetachFromDotProvider();
        content->Destroy();
    }

    SceneObject* ContentRoot() const override { return content.Get(); }
    vec3 DotPosition(int dot) const override {
        return way.empty() ? vec3(0, 100 * dot, 0) : vec3(way[static_cast<std::size_t>(dot)], 0);
    }
    std::span<const vec2> DotsToLeaveVisible() const override { return way; }
    std::optional<SagaAvatarInfo> CreateMeAvatarInfo() override { return SagaAvatarInfo{me, myFace}; }
    std::optional<CloudUser> GetMe() const override { return signedIn; }
    std::vector<std::pair<CloudUser, SagaAvatarInfo>> CreateFriendsAvatarInfos() override {
        std::vector<std::pair<CloudUser, SagaAvatarInfo>> infos;
        for (const auto& [id, dot] : friends) infos.emplace_back(CloudUser{.cloudId = id}, SagaAvatarInfo{dot, &face});
        return infos;
    }
    int GetProgressMarkerDotIndex() const override { return me; }

    // The dot at which a face is shown; -1 when there is no such face.
    float DotOf(const std::string& id) const {
        const MapAvatar* avatar = faces.GetAvatar(id);
        return avatar ? avatar->Owner().LocalPosition().y / 100 : -1;
    }
    void Seconds(float seconds) {
        for (int i = 0; i < static_cast<int>(seconds * 32); ++i) scene.Frame(1.0f / 32);
    }

    Scene scene;
    SceneObject& face = SceneObject::Create("face");
    Handle<SceneObject> content;
    Handle<SceneObject> myFace = &face;
    std::optional<CloudUser> signedIn;
    std::vector<vec2> way;  // where the dots are instead
    int me = 10;
    std::map<std::string, int> friends{{"ann", 3}, {"bob", 10}};
    Controller faces;
};

}  // namespace

TEST_F(SagaAvatarControllerTest, MovesOnAMapThatWasBuiltAnew) {
    Close();
    friends = {{"ann", 5}, {"cat", 7}};
    Open();
    EXPECT_TRUE(faces.AnyAvatarsNeedMoving());
    EXPECT_FALSE(faces.NeedsMoving(Controller::ME_ID));
    me = 11;
    EXPECT_TRUE(faces.NeedsMoving(Controller::ME_ID));
    EXPECT_EQ(DotOf("me"), 10) << "where it was last seen";
    const auto fiber = Fiber::Run(faces.AnimateProgressIfAny());
    Seconds(0.4f);
    EXPECT_GT(DotOf("me"), 10);
    EXPECT_GT(DotOf("ann"), 3) << "all at once";
    Seconds(3);
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_FALSE(faces.AnyAvatarsNeedMoving());
    EXPECT_EQ(DotOf("me"), 11);
    EXPECT_EQ(DotOf("ann"), 5);
    EXPECT_EQ(DotOf("cat"), -1) << "who is new comes with the next map";
    faces.Refresh();
    EXPECT_EQ(DotOf("cat"), 7);
    EXPECT_EQ(DotOf("bob"), -1);
}

TEST_F(SagaAvatarControllerTest, FriendsKeepNobodyWaiting) {
    friends = {{"ann", 5}, {"bob", 12}};
    const auto fiber = Fiber::Run(faces.AnimateProgressIfAny());
    Seconds(0.2f);
    EXPECT_TRUE(fiber->IsTerminated());
    EXPECT_FALSE(UICamera::InputDisabled());
    EXPECT_FALSE(faces.AnyAvatarsNeedMoving());
    Fiber::Run(faces.AnimateProgressIfAny());  // does nothing, since nobody has moved
    friends["cat"] = 7;
    faces.Refresh();
    EXPECT_LT(DotOf("ann"), 5) << "still on her way";
    friends["ann"] = 6, me = 11;
    Fiber::Run(faces.AnimateProgressIfAny());
    Seconds(0.1f);
    EXPECT_LT(DotOf("me"), 11) << "he walks, too";
    Seconds(3);
    EXPECT_EQ(DotOf("me"), 11);
    EXPECT_EQ(DotOf("ann"), 6);
    EXPECT_EQ(DotOf("cat"), 7) << "who came meanwhile";
}

// The map may be closed while a face moves. The routine that moves it may be stopped then, or go on.
TEST_F(SagaAvatarControllerTest, ACutMoveIsShownAgain) {
    for (const bool isStopped : {true, false}) {
        SCOPED_TRACE(isStopped);
        const int before = me++;
        const auto fiber = Fiber::Run(faces.AnimateProgressIfAny());
        Seconds(0.2f);
        EXPECT_TRUE(UICamera::InputDisabled());
        if (isStopped) fiber->Terminate();
        Close();
        Seconds(3);
        EXPECT_TRUE(fiber->IsTerminated());
        EXPECT_FALSE(UICamera::InputDisabled());
        Open();
        EXPECT_EQ(DotOf("me"), before);
        EXPECT_TRUE(faces.AnyAvatarsNeedMoving());
        faces.Refresh();
        EXPECT_EQ(DotOf("me"), me);
    }
}

TEST_F(SagaAvatarControllerTest, LeavesAllLevelsOfTheMainMapVisible) {
    way = Resources::Load<MapViewSetup>("MainMapViewSetup")->dotPositions;
    ASSERT_GT(way.size(), 100);
    friends.clear();
    myFace = &Resources::Clone("Map/Avatars/PlayerAvatar");
    for (me = 0; me < std::ssize(way); ++me) {
        const vec2 dot = way[static_cast<std::size_t>(me)];
        EXPECT_LE(std::abs(dot.x - 320), 170) << "the buttons beside the map cover level " << me + 1;
        faces.Refresh();
        const MapAvatar& avatar = *faces.GetMeAvatar();
        const vec2 frame(avatar.Owner().LocalPosition() + avatar.FramePivot()->LocalPosition());
        EXPECT_GT(faces.DistanceToNearestDot(frame), 74) << "the frame covers a number beside level " << me + 1;
    }
}

TEST_F(SagaAvatarControllerTest, CupsLeaveAllNumbersOfTheMainMapVisible) {
    way = Resources::Load<MapViewSetup>("MainMapViewSetup")->dotPositions;
    friends.clear();
    const vec2 cup = GetElementSize(*Resources::LoadTemplate("LevelDash/LevelDashTrophyIcon1")), number(40, 24);
    for (const char* path : {"Map/Avatars/PlayerAvatar", "Map/Avatars/FriendAvatar"}) {
        Close();
        myFace = &Resources::Clone(path);
        Open();
        for (me = 0; me < std::ssize(way); ++me) {
            faces.Refresh();
            const SceneObject& icons = *faces.GetMeAvatar()->Owner().Find("Pivot/Icons");
            const vec2 middle = icons.Position(), corner = icons.PointToWorld(vec3(cup / 2.0f, 0));
            for (const vec2 dot : way)
                EXPECT_FALSE(glm::all(glm::lessThan(glm::abs(dot - middle), corner - middle + number / 2.0f)))
                    << path << " beside level " << me + 1;
        }
    }
}

TEST_F(SagaAvatarControllerTest, NobodysCupCoversThePlayersFace) {
    const auto depth = [](const char* face, const char* part) {
        return Resources::LoadTemplate(face)->Find(part)->Position().z;
    };
    EXPECT_LT(depth("Map/Avatars/PlayerAvatar", "Pivot/Frame"), depth("Map/Avatars/FriendAvatar", "Pivot/Icons"));
}

TEST_F(SagaAvatarControllerTest, ThePlayerWearsHisOwnPictureWhileHeIsSignedIn) {
    struct Portraits final : IPortraitLoader {
        std::shared_ptr<Texture> picture = std::make_shared<Texture>(4, 4);
        Routine LoadPortrait(std::string facebookId, Callback callback) override {
            if (facebookId == "kim")
                callback({}, picture);
            else
                callback("Error loading portrait", nullptr);
            co_return;
        }
    };
    ManagerRepository repository;
    const auto portraits = std::make_shared<Portraits>();
    repository.Register<IPortraitLoader>(portraits);
    myFace = &Resources::Clone("Map/Avatars/PlayerAvatar");
    for (const char* id : {"", "nobody", "kim"}) {
        SCOPED_TRACE(id);
        signedIn = *id ? std::optional(CloudUser{.cloudId = "1", .externalId = id}) : std::nullopt;
        faces.Refresh();
        const auto* shown = faces.GetMeAvatar()->Owner().GetInTree<RoundPicture>();
        ASSERT_TRUE(shown);
        const bool isHis = std::string_view(id) == "kim";
        EXPECT_EQ(shown->GetColor().a, isHis ? 1 : 0) << "that of his cat lies below";
        EXPECT_EQ(shown->MainTexture() == portraits->picture, isHis);
    }
}
