#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "cloud/client/ScriptedWeb.h"
#include "content/AutomaticAssetBundles.h"
#include "content/BundleFile.h"
#include "content/DeviceTier.h"
#include "content/TieredPerformanceSystemBuilder.h"
#include "content/bundles/AssetBundleDownloader.h"
#include "content/bundles/ManagedAssetBundleManager.h"
#include "content/files/UrlCacher.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "platform/PretendDevice.h"
#include "runtime/Codecs.h"
#include "runtime/FiberCtrl.h"
#include "runtime/Files.h"
#include "runtime/RunOnThread.h"

namespace {

using State = IManagedAssetBundle::State;

struct Offered final : IAvailableAssetBundleHandler {
    std::map<std::string, AssetBundleInfo> bundles;
    const std::map<std::string, AssetBundleInfo>& AvailableAssetBundles() const override { return bundles; }
    void Offer(std::map<std::string, std::string> files) {
        bundles.clear();
        for (const auto& [name, file] : files) bundles[name] = {file, "https://there/" + file, "", "id-" + file};
        AvailableAssetBundlesUpdated.Raise();
    }
};

struct ContentTest : testing::Test {
    ContentTest() {
        Files::Write(folder / "game/Note.txt", "built in");
        Resources::SetFolders({folder / "game"});
    }

    // A packed bundle whose note says this.
    std::string Bundle(const std::string& note) const {
        std::filesystem::remove_all(folder / "source");
        Files::Write(folder / "source/Note.txt", note);
        Files::Write(folder / "source/deep/er/Other.txt", "other");
        return BundleFile::Pack(folder / "source");
    }
    std::string Note() const { return Resources::LoadBytes("Note.txt").value_or("none"); }
    void Run(const std::function<bool()>& until) {
        for (int frame = 0; frame < 1000 && !until(); ++frame) scene.Step();
        ASSERT_TRUE(until());
    }

    const std::filesystem::path folder = testing::TempDir() + "content";
    Scene scene;
    std::shared_ptr<AnalyticsMemory> analytics = std::make_shared<AnalyticsMemory>();
    std::shared_ptr<ScriptedWeb> web = std::make_shared<ScriptedWeb>();
    std::shared_ptr<AssetBundleDownloader> downloader =
        std::make_shared<AssetBundleDownloader>(analytics, web, folder / "cache");
};

}  // namespace

TEST_F(ContentTest, AHostileOrDamagedBundleWritesNothingOutsideItsFolder) {
    const auto packed = [](std::string_view content) { return Codecs::Gzip(std::string(content)); };
    const std::string whole = Bundle("new"), first = "Dabbleroo bundle 1\n";
    const std::pair<std::string, std::string> refused[] = {
        {whole.substr(0, whole.size() / 2), "it is damaged or too large"},
        {"no bundle", "it is damaged or too large"},
        {packed("Dabbleroo bundle 2\n"), "it is no bundle of this version"},
        {packed(first + "2 ../../a\nhi"), "it has a file named '../../a'"},
        {packed(first + "2 /tmp/a\nhi"), "it has a file named '/tmp/a'"},
        {packed(first + "2 b/./a\nhi"), "it has a file named 'b/./a'"},
        {packed(first + "2 b\\a\nhi"), "it has a file named 'b\\a'"},
        {packed(first + "99999999999999999999 a\nhi"), "it is cut or damaged"},
        {packed(first + "3 a\nhi"), "it is cut or damaged"},
        {packed(first + "-1 a\nhi"), "it is cut or damaged"},
        {packed(first + "nothing"), "it is cut or damaged"}};
    for (const auto& [bundle, problem] : refused)
        EXPECT_EQ(BundleFile::Unpack(bundle, folder / "unpacked/here"), problem);
    EXPECT_EQ(Files::List(folder / "unpacked", "*", true).size(), 0);

    EXPECT_EQ(BundleFile::Unpack(whole, folder / "unpacked/here"), "");
    EXPECT_EQ(Files::Read(folder / "unpacked/here/Note.txt"), "new");
    EXPECT_EQ(Files::Read(folder / "unpacked/here/deep/er/Other.txt"), "other");
}

TEST_F(ContentTest, BundlesAreKeptWholeOrNotAtAll) {
    const auto download = [&](const std::string& url) {
        EnumeratorResult<DownloadResult> result;
        const auto fiber = std::make_shared<Fiber>();
        fiber->Start(downloader->DownloadAssetBundle(url, result, {}, {}));
        Run([&] { return fiber->IsTerminated(); });
        return result.value;
    };
    web->respond = [&](ScriptedWebRequest& request) { request.Answer(Bundle("new").substr(0, 60)); };
    EXPECT_FALSE(download("https://there/a.assetbundle").Success());
    EXPECT_FALSE(downloader->IsAssetBundleCached("https://there/a.assetbundle"));
    EXPECT_EQ(std::ranges::count(analytics->events, "clientError", &AnalyticsMemory::Entry::name), 1);

    web->respond = [&](ScriptedWebRequest& request) { request.Answer(Bundle("new")); };
    EXPECT_FALSE(download("http://there/a.assetbundle").Success());
    EXPECT_TRUE(download("https://there/a.assetbundle").Success());
    web->respond = [](ScriptedWebRequest& request) { request.Break("no net"); };
    EXPECT_TRUE(download("https://elsewhere/a.assetbundle").Success()) << "the name stands for the content";
    EXPECT_FALSE(downloader->LoadAssetBundle("https://there/b.assetbundle", {}).Success());

    // Deleted while the game is open.
    Files::Delete(folder / "cache");
    web->respond = [&](ScriptedWebRequest& request) { request.Answer(Bundle("new")); };
    EXPECT_TRUE(download("https://there/a.assetbundle").Success());

    // The game was killed while it unpacked the bundle.
    Files::Write(folder / "cache/abc.part/Note.txt", "half");
    EXPECT_TRUE(AssetBundleDownloader(analytics, web, folder / "cache").IsAssetBundleCached("a.assetbundle"));
    EXPECT_FALSE(Files::Exists(folder / "cache/abc.part"));

    // Cut by a device that lost its power, and fetched again.
    Files::Write(Files::ListFolders(folder / "cache").front() / "Note.txt", "n");
    downloader = std::make_shared<AssetBundleDownloader>(analytics, web, folder / "cache");
    EXPECT_FALSE(downloader->IsAssetBundleCached("a.assetbundle"));
    EXPECT_TRUE(download("https://there/a.assetbundle").Success());

    // Replaced long ago.
    using namespace std::chrono_literals;
    const auto now = std::filesystem::file_time_type::clock::now();
    for (const auto& [name, age] : {std::pair{"old", 24h * 80}, {"older", 24h * 120}}) {
        std::filesystem::create_directories(folder / "cache" / name);
        std::filesystem::last_write_time(folder / "cache" / name, now - age);
    }
    AssetBundleDownloader(analytics, web, folder / "cache");
    EXPECT_EQ(Files::ListFolders(folder / "cache").size(), 1);
    EXPECT_TRUE(downloader->IsAssetBundleCached("a.assetbundle"));

    // Another one was loaded while the clock was a year ahead.
    Files::Write(folder / "cache/ahead/Note.txt", "");
    std::filesystem::last_write_time(folder / "cache/ahead", now + 24h * 365);
    EXPECT_TRUE(AssetBundleDownloader(analytics, web, folder / "cache").IsAssetBundleCached("a.assetbundle"));
    const auto bundle = Files::ListFolders(folder / "cache").front();
    std::filesystem::last_write_time(bundle, now + 24h * 365);
    AssetBundleDownloader(analytics, web, folder / "cache");
    EXPECT_LT(std::filesystem::last_write_time(bundle), now + 24h) << "or it would stay for a year after its last use";
}

TEST_F(ContentTest, AGameThatIsKilledLeavesAWholeBundleOrNone) {
    Bundle("new");
    for (int i = 0; i < 100; ++i) Files::Write(folder / "source" / std::to_string(i), std::string(5000, 'x'));
    const std::string packed = BundleFile::Pack(folder / "source"), url = "https://there/a.assetbundle";
    const auto place = folder / "killed";
    JoinThreads();  // the copy of this process would wait for threads that it hasn't got
    for (int i = 0; i < 10; ++i) {
        const pid_t game = fork();
        if (game == 0) {
            BundleCache cache(place);
            const auto fiber = std::make_shared<Fiber>();
            fiber->Start(cache.Store(url, packed, {}));
            while (!fiber->IsTerminated()) scene.Step();
            _exit(0);
        }
        ASSERT_GT(game, 0);
        while (Files::List(place, "*", true).size() <= static_cast<std::size_t>(10 * i)) continue;
        kill(game, SIGKILL);
        waitpid(game, nullptr, 0);

        const bool isThere = BundleCache(place).Contains(url);
        EXPECT_EQ(Files::List(place, "*", true).size(), isThere ? 102 : 0);
        Files::Delete(place);
    }
}

TEST_F(ContentTest, TheGameMayEndDuringADownload) {
    const auto offered = std::make_shared<Offered>();
    auto manager = std::make_shared<ManagedAssetBundleManager>([] { return false; }, downloader, offered);
    manager->RegisterManagedAssetBundleHandler("Main", {});
    offered->Offer({{"Main", "main-1"}});
    Run([&] { return web->requests.size() == 1; });
    manager.reset();
    web->requests[0]->Break("cut");
    for (int frame = 0; frame < 5; ++frame) scene.Step();
}

TEST_F(ContentTest, ANewerBundleComesIntoUseWhenItsUserSaysSoAndTheOldOneStaysUntilThen) {
    const auto offered = std::make_shared<Offered>();
    bool isPaused = false;
    const auto manager = std::make_shared<ManagedAssetBundleManager>([&] { return isPaused; }, downloader, offered);
    std::string news;
    const auto bundle = manager->RegisterManagedAssetBundleHandler(
        "Main", [&](IManagedAssetBundle&, State state) { news += std::string(NameOf(state)) + " "; });
    EXPECT_EQ(news, "Unavailable ");
    news.clear();

    isPaused = true;
    offered->Offer({{"Main", "main-1"}});
    for (int frame = 0; frame < 5; ++frame) scene.Step();
    EXPECT_EQ(web->requests.size(), 0) << "nothing is begun while a level is played";
    isPaused = false;
    web->respond = [&](ScriptedWebRequest& request) { request.Answer(Bundle("first")); };
    Run([&] { return bundle->CurrentState() == State::AwaitingConsumption; });
    EXPECT_EQ(news, "Available Loading AwaitingConsumption ");
    EXPECT_EQ(Note(), "built in");
    bundle->ConsumeChanges();
    EXPECT_EQ(Note(), "first");

    // The next one can't be had: all stays as it is until a later list.
    web->respond = [](ScriptedWebRequest& request) { request.Break("cut"); };
    offered->Offer({{"Main", "main-2"}});
    Run([&] { return web->requests.size() == 2; });
    for (int frame = 0; frame < 5; ++frame) scene.Step();
    EXPECT_EQ(bundle->CurrentState(), State::Consumed);
    EXPECT_EQ(Note(), "first");
    web->respond = [&](ScriptedWebRequest& request) { request.Answer(Bundle("second")); };
    offered->Offer({{"Main", "main-2"}});
    Run([&] { return bundle->CurrentState() == State::AwaitingConsumption; });
    EXPECT_EQ(Note(), "first");
    bundle->ConsumeChanges();
    EXPECT_EQ(Note(), "second");

    // The server has moved, and offers the same file from there.
    offered->bundles["Main"].Url = "https://elsewhere/main-2";
    offered->AvailableAssetBundlesUpdated.Raise();
    Run([&] { return bundle->CurrentState() == State::AwaitingConsumption; });
    bundle->ConsumeChanges();
    EXPECT_EQ(Note(), "second");

    offered->Offer({});
    EXPECT_EQ(bundle->CurrentState(), State::Unavailable);
    EXPECT_EQ(Note(), "second");
    bundle->ConsumeChanges();
    EXPECT_EQ(Note(), "built in");

    // It was taken back by mistake.
    offered->Offer({{"Main", "main-2"}});
    Run([&] { return bundle->CurrentState() == State::AwaitingConsumption; });
    offered->Offer({});
    offered->Offer({{"Main", "main-2"}});
    Run([&] { return bundle->CurrentState() == State::AwaitingConsumption; });
    bundle->ConsumeChanges();
    EXPECT_EQ(Note(), "second");
}

TEST_F(ContentTest, ABundleThatIsTakenBackWhileItIsLoadedDoesNotComeIntoUse) {
    const auto offered = std::make_shared<Offered>();
    bool isPaused = false;
    const auto manager = std::make_shared<ManagedAssetBundleManager>([&] { return isPaused; }, downloader, offered);
    const auto bundle = manager->RegisterManagedAssetBundleHandler("Main", {});
    const auto load = [&](const std::string& file) {  // until it waits for the end of a level
        isPaused = false;
        offered->Offer({{"Main", file}});
        Run([&] { return !web->requests.empty(); });
        isPaused = true;
        web->requests.back()->Answer(Bundle(file));
        web->requests.clear();
        Run([&] { return downloader->IsAssetBundleCached(file); });
    };
    load("broken");
    offered->Offer({});
    isPaused = false;
    for (int frame = 0; frame < 5; ++frame) scene.Step();
    EXPECT_EQ(bundle->CurrentState(), State::Unavailable);

    load("old");
    offered->Offer({{"Main", "new"}});
    isPaused = false;
    Run([&] { return !web->requests.empty(); });
    web->requests.back()->Answer(Bundle("new"));
    Run([&] { return bundle->CurrentState() == State::AwaitingConsumption; });
    bundle->ConsumeChanges();
    EXPECT_EQ(Note(), "new");
}

TEST_F(ContentTest, AListThatComesAgainDuringADownloadBringsTheBundleOnce) {
    const auto offered = std::make_shared<Offered>();
    const auto manager = std::make_shared<ManagedAssetBundleManager>([] { return false; }, downloader, offered);
    int uses = 0;
    manager->RegisterManagedAssetBundleHandler("Main", [&](IManagedAssetBundle& bundle, State state) {
        if (state != State::AwaitingConsumption) return;
        ++uses;
        bundle.UnloadBundle();
    });
    for (int list = 0; list < 2; ++list) {
        offered->Offer({{"Main", "main"}});
        Run([&] { return web->requests.size() == 1; });
    }
    web->requests[0]->Answer(Bundle("new"));
    Run([&] { return uses > 0; });
    for (int frame = 0; frame < 5; ++frame) scene.Step();
    EXPECT_EQ(uses, 1);
}

TEST_F(ContentTest, CachedBundlesComeBeforeThoseThatAreDownloaded) {
    const auto offered = std::make_shared<Offered>();
    offered->bundles["B"] = {"b", "https://there/b", "", ""};
    web->respond = [&](ScriptedWebRequest& request) { request.Answer(Bundle("x")); };
    const auto manager = std::make_shared<ManagedAssetBundleManager>([] { return false; }, downloader, offered);
    const auto first = manager->RegisterManagedAssetBundleHandler("B", {});
    Run([&] { return first->CurrentState() == State::AwaitingConsumption; });

    std::string order;
    const auto later = std::make_shared<ManagedAssetBundleManager>([] { return false; }, downloader, offered);
    std::vector<std::shared_ptr<IManagedAssetBundle>> all;
    for (const std::string name : {"A", "B", "C"}) {
        all.push_back(later->RegisterManagedAssetBundleHandler(name, [&, name](IManagedAssetBundle&, State state) {
            if (state == State::AwaitingConsumption) order += name;
        }));
    }
    offered->Offer({{"A", "a"}, {"B", "b"}, {"C", "c"}});
    Run([&] { return order.size() == 3; });
    EXPECT_EQ(order, "BAC");

    // Nobody needs it any more once all who asked for it agree.
    all[0]->UnloadBundle();
    EXPECT_EQ(all[0]->CurrentState(), State::Unloaded);
}

TEST_F(ContentTest, FilesOfTheWebAreKeptByTheirAddress) {
    UrlCacher cacher(analytics, web, folder / "cache", "Pictures");
    const std::string url = "https://cdn.example/a/cat.png?v=2";
    EXPECT_EQ(cacher.GetCachePath(url).filename(), "C77C8C0A1C7B4F942BC7A9FB6D3E3C72.png?v=2");
    EXPECT_LT(cacher.GetCachePath(url + std::string(1000, 'x')).filename().string().size(), 80);

    const auto cache = [&](const std::string& address) {
        EnumeratorResult<bool> result;
        const auto fiber = std::make_shared<Fiber>();
        fiber->Start(cacher.Cache(address, result));
        Run([&] { return fiber->IsTerminated(); });
        return result.value;
    };
    EXPECT_FALSE(cache("http://cdn.example/a.png"));
    EXPECT_EQ(web->requests.size(), 0);
    EXPECT_EQ(analytics->events.back().name, "urlCachingError");
    web->respond = [](ScriptedWebRequest& request) { request.Break("gone", 404); };
    EXPECT_FALSE(cache(url));
    web->respond = [](ScriptedWebRequest& request) { request.Answer("no picture"); };
    EXPECT_TRUE(cache(url));
    EXPECT_TRUE(cache(url));
    EXPECT_EQ(web->requests.size(), 2);
    EXPECT_TRUE(UrlCacher(analytics, web, folder / "cache", "Pictures").IsCached(url)) << "at the next start";
    EXPECT_EQ(cacher.LoadTextureFromCache(url)->Width(), 1);
    EXPECT_TRUE(cache(url) && cacher.IsCached(url)) << "an offer that the player sees doesn't end";
    EXPECT_EQ(web->requests.size(), 2);
    EXPECT_FALSE(UrlCacher(analytics, web, folder / "cache", "Pictures").IsCached(url)) << "it may be a picture then";
    Files::Write(cacher.GetCachePath(url), "");
    EXPECT_FALSE(UrlCacher(analytics, web, folder / "cache", "Pictures").IsCached(url)) << "after a power cut";
    cacher.Delete(cacher.GetCachePath(url));
    EXPECT_FALSE(cacher.IsCached(url));
}

TEST_F(ContentTest, IdentifiersOfBundlesAreTheSameEverywhere) {
    EXPECT_EQ((AssetIdentifier{"season-pass", {}}.GetHashCode()), 218245469);
    EXPECT_EQ((AssetIdentifier{"season-pass", {"a", "b"}}.GetHashCode()), 218245408);
    EXPECT_EQ((AssetIdentifier{"season-pass", {"b", "a"}}.GetHashCode()), 218245408);
    EXPECT_EQ((AssetIdentifier{"season-pass", {"x", "x"}}.GetHashCode()), 218245469);
    EXPECT_EQ((AssetIdentifier{"abc", {}}.GetHashCode()), -320589142);
    EXPECT_EQ((AssetIdentifier{"season-pass", {"b", "a c"}}.GetFilenameId()), "season_pass-a_c-b");
}

TEST_F(ContentTest, TheTierFollowsTheScoreOfTheModel) {
    Files::Write(folder / "game/Scores.json", R"({"a": 9000, "b": 8999, "c": 5501, "d": 5500, "e": 0, "known": -1})");
    Files::Write(folder / "game/RawModelToTier.json", R"({"known": "Low"})");
    Resources::SetFolders({folder / "game"});
    const auto configuration = std::make_shared<ConfigurationRepository>(
        R"({"tieredPerformanceConfig": {"passmarkDatabaseConfigurationAndroid": [{"file": "Scores"}]}})");
    using enum Tier::TierType;
    const std::pair<const char*, Tier::TierType> tiers[] = {{"a", High}, {"b", Normal},  {"c", Normal},    {"d", Low},
                                                            {"e", Low},  {"known", Low}, {"unknown", High}};
    for (const auto& [model, expected] : tiers) {
        const auto phone = std::make_shared<PretendDevice>();
        phone->facts.model = model;
        const auto tier =
            TieredPerformanceSystemBuilder({configuration, analytics, phone, std::make_shared<ApplicationExit>()})
                .Build()
                .deviceTier;
        EXPECT_EQ(tier->GetTier().CurrentTier, expected) << model;
    }
}
