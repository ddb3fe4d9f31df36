#include <gtest/gtest.h>

#include "accounts/PretendFriends.h"
#include "accounts/friends/PortraitLoader.h"
#include "cloud/client/ScriptedWeb.h"
#include "engine/scene/Scene.h"
#include "runtime/Files.h"
#include "runtime/Random.h"
#include "runtime/SettableClock.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

struct Faces final : PretendGraph {
    PortraitAnswer special;  // of a friend who has closed his account, or never had a picture
    int questions = 0;
    Routine LoadPortraitData(std::string facebookId, EnumeratorResult<PortraitAnswer> answer) override {
        ++questions;
        answer.value = special;
        if (special.DidCompleteWithoutError()) answer.value.url = "https://faces/" + facebookId;
        co_return;
    }
};

struct Web final : IVantrelRequest {
    std::string picture;
    int requests = 0;
    std::function<void()> meanwhile;
    bool isSlow = false;
    Routine Run(HttpRequest request, RequestPriority, EnumeratorResult<std::shared_ptr<IWebRequest>> answer) override {
        ++requests;
        while (isSlow) co_yield NextFrame{};
        if (meanwhile) meanwhile();
        const auto made = std::make_shared<ScriptedWebRequest>(request);
        made->Answer(picture);
        answer.value = made;
        co_return;
    }
};

struct PortraitsTest : testing::Test {
    PortraitsTest() {
        const std::string picture = testing::TempDir() + "face.png";
        Texture(3, 3).Save(picture);
        web->picture = Files::Read(picture).value();
        Restart();
    }
    void Restart() {
        loader = std::make_shared<PortraitLoader>(faces, web, lifeCycle, account, PortraitCache(folder, clock));
        lifeCycle.BootWasCompleted();
    }
    // How wide the picture is; 0 when none came.
    int Load(const std::string& id) {
        int width = -1;
        Fiber::Run(loader->LoadPortrait(id, [&](const auto& error, const auto& texture) {
            EXPECT_NE(error.has_value(), texture != nullptr);
            width = texture ? texture->Width() : 0;
        }));
        return width;
    }

    const std::filesystem::path folder = testing::TempDir() + "faces";
    Scene scene;
    Event<> resumed;
    ApplicationLifeCycleEvents lifeCycle{resumed};
    std::shared_ptr<Faces> faces = std::make_shared<Faces>();
    std::shared_ptr<Web> web = std::make_shared<Web>();
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>();
    std::shared_ptr<PretendAccount> account = std::make_shared<PretendAccount>();
    std::shared_ptr<PortraitLoader> loader;
};

}  // namespace

TEST_F(PortraitsTest, AreFetchedOnceAWeek) {
    clock->now = DateTime::Of(2026, 3, 2, 23, 59, 59, DateTime::Kind::Utc);
    EXPECT_EQ(Load("12"), 3);
    EXPECT_EQ(Load("12"), 3);
    EXPECT_EQ(VantrelPlayerPrefs::GetInt("portraitsCacheId"), 686);
    Restart();
    EXPECT_EQ(Load("12"), 3);
    EXPECT_EQ(web->requests, 1);
    clock->Move(1);
    resumed.Raise();
    EXPECT_EQ(VantrelPlayerPrefs::GetInt("portraitsCacheId"), 687);
    EXPECT_TRUE(Files::List(folder).empty());
    Restart();
    EXPECT_EQ(Load("12"), 3);
    EXPECT_EQ(web->requests, 2);
}

TEST_F(PortraitsTest, WhatIsNoPictureIsFetchedAnew) {
    EXPECT_EQ(Load("12"), 3);
    Files::Write(folder / "p12", "damaged");
    Restart();
    EXPECT_EQ(Load("12"), 3);
    EXPECT_EQ(web->requests, 2);
    web->picture = "<html>";
    EXPECT_EQ(Load("13"), 0);
    EXPECT_EQ(Files::List(folder).size(), 1u);
}

TEST_F(PortraitsTest, AreAskedForOnceWhereNoneIs) {
    SocialAnswer busy, closed;
    busy.error = closed.error = "HTTP status 400";
    closed.isMissing = true;
    const struct {
        PortraitAnswer answer;
        int questions;
    } cases[] = {{{busy}, 2}, {{closed}, 1}, {{{}, "", true}, 1}};
    for (const auto& [answer, questions] : cases) {
        Restart();
        faces->special = answer;
        faces->questions = 0;
        for (int i = 0; i < 2; ++i) EXPECT_EQ(Load("12"), 0);
        EXPECT_EQ(faces->questions, questions);
    }
    faces->special = {};
    account->userChanged.Raise(account->user);
    EXPECT_EQ(Load("12"), 3) << "another player's network may say more";
}

TEST_F(PortraitsTest, GoWithThePlayer) {
    EXPECT_EQ(Load("12"), 3);
    // The player signs out while a picture is being loaded.
    web->meanwhile = [&] {
        account->user.reset();
        account->userChanged.Raise(account->user);
    };
    EXPECT_EQ(Load("13"), 0);
    EXPECT_TRUE(Files::List(folder).empty());
    web->meanwhile = {};
    EXPECT_EQ(Load("12"), 3) << "fetched anew";
    EXPECT_EQ(web->requests, 3);
}

// Many friends at once must leave the network to what the player waits for.
TEST_F(PortraitsTest, ComeOneAfterTheOther) {
    web->isSlow = true;
    std::vector<std::shared_ptr<Fiber>> faces;
    for (const char* id : {"1", "2", "3", "3"}) {
        faces.push_back(std::make_shared<Fiber>());
        faces.back()->Start(loader->LoadPortrait(id, {}));
    }
    const auto step = [&] {
        for (const auto& face : faces) face->Step();
    };
    step();
    EXPECT_EQ(web->requests, 1);
    faces[0]->Terminate();  // its view has closed
    step();
    EXPECT_EQ(web->requests, 2);
    web->isSlow = false;
    for (int i = 0; i < 4; ++i) step();
    EXPECT_EQ(web->requests, 3);
    for (const auto& face : faces) EXPECT_TRUE(face->IsTerminated());
}

// Ids of friends come from other players' records.
TEST_F(PortraitsTest, AnIdNeverLeadsOutOfTheFolder) {
    for (const char* id : {"/../../evil", "me/permissions?method=DELETE", "..", "é"}) EXPECT_EQ(Load(id), 3) << id;
    EXPECT_EQ(Files::List(folder, "p*").size(), 4u);
    for (const auto& file : Files::List(folder, "p*")) EXPECT_EQ(file.filename().string().size(), 65u);
}

TEST(RandomPortraits, NamesStayTheSame) {
    for (const int seed : {200, -200, -1, 1 + 199 * 5})
        EXPECT_EQ(PortraitsTextureDatabase::GetRandomName(seed), RandomName(1)) << seed;
    EXPECT_EQ(PortraitsTextureDatabase::GetRandomName(std::numeric_limits<int>::min()), RandomName(23));
}
