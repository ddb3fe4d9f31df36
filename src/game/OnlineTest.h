#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include "boot/Constants.h"
#include "cloud/sync/IAccount.h"
#include "engine/app/Application.h"
#include "engine/assets/Resources.h"
#include "engine/device/NativeAlert.h"
#include "game/GameTypes.h"
#include "game/TestBoots.h"
#include "levels/LevelDatabaseCollection.h"
#include "peer/Peer.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"

// Lets the game go on until it is so. Servers take their time, which isn't counted in frames.
inline bool Await(Application& application, const std::function<bool()>& isSo) {
    for (int i = 0; i < 20000 && !isSo(); ++i) {
        application.Frame();
        usleep(1000);
    }
    return isSo();
}

// A game that runs from here to the end of its block, on a device of its own.
template <class TestBoot>
class OnlineGame {
public:
    OnlineGame(const std::filesystem::path& device, const std::filesystem::path& constants)
        : application({.title = "online", .width = 64, .height = 96, .isHeadless = true, .dataFolder = device}),
          boot(std::make_shared<TestBoot>(application, constants)) {
        boot->Start();
        while (!boot->HasBooted()) application.Frame();
    }

    template <class T>
    std::shared_ptr<T> Get() const {
        return boot->GetBuildResults().template Get<T>();
    }
    bool Await(const std::function<bool()>& isSo) { return ::Await(application, isSo); }
    void Frames(int count) {
        while (count-- > 0) application.Frame();
    }
    void Run(const Routine& routine) {
        const auto fiber = Fiber::Run(routine);
        EXPECT_TRUE(Await([&] { return fiber->IsTerminated(); }));
    }
    void SignIn() {
        const auto account = Get<IAccount>();
        if (account->IsUserLoggedIn()) return;
        const EnumeratorResult<SignInOutcome> outcome;
        Run(account->DoLogin("facebook", outcome));
        EXPECT_EQ(outcome.value, SignInOutcome::Succeeded);
    }

private:
    Application application;
    std::shared_ptr<TestBoot> boot;
};
using QuietGame = OnlineGame<QuietBoot>;
using MapGame = OnlineGame<MapBoot>;

// For tests of games that play with the peer, one after another. The player says yes to whatever the device asks.
struct OnlineTest : testing::Test {
    OnlineTest() {
        RegisterGameTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        // Other tests bring levels of their own.
        LevelDatabaseCollection::Instance().Add(Resources::Load<LevelDatabase>("LevelDatabases/Main"));
        peer = std::make_unique<Peer>(folder / "peer", ReadConstants());
    }
    ~OnlineTest() override {
        NativeAlert::SetPresenter(presenter);
        peer.reset();
        Files::Delete(folder);
    }

    // For a game whose player is this person of the social network.
    std::filesystem::path ConstantsOf(const std::string& person) const {
        const auto file = folder / (person + ".txt");
        Files::Write(file, *Files::Read(peer->Constants()) + "SOCIAL_PERSON " + person + "\n");
        return file;
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("dabbleroo-online-{}", getpid());
    std::unique_ptr<Peer> peer;
    const NativeAlert::Presenter presenter =
        NativeAlert::SetPresenter([](const NativeAlert& alert) { alert.answered(0); });
};
