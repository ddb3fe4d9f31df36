/*
 * Tests the store, the uploader and the count logger with real files and an invented service. The
 * fixture puts Service::Answer in the place of the network, so each request lands in heard and
 * takes the next text from answers. A test fills answers, runs an upload with Pass, Frames or a
 * fiber of its own, and compares what was heard or what is left on disk. Making a second uploader
 * or counter plays a restart, since the new one reads what the old one stored.
 */
#include <sys/resource.h>

#include <csignal>
#include <deque>
#include <fstream>

#include <gtest/gtest.h>

#include "analytics/pipeline/EventCountLogger.h"
#include "analytics/pipeline/EventsUploader.h"
#include "base/Log.h"
#include "engine/scene/Scene.h"
#include "platform/PretendDevice.h"
#include "runtime/FiberCtrl.h"
#include "runtime/Files.h"
#include "runtime/RunToEnd.h"
#include "runtime/SettableClock.h"

namespace {

// Answers in the place of both collectors; at first it takes everything.
struct Service {
    std::vector<HttpRequest> heard;
    std::deque<std::string> answers;  // an empty one: no answer comes; a number: the status of an error
    int frames = 1;                   // how many frames an answer takes

    // The request is noted and its answer chosen before the frames pass, so a test sees it in
    // heard even while the answer is still on its way.
    Routine Answer(HttpRequest request, EnumeratorResult<PostAnswer> answer) {
        heard.push_back(std::move(request));
        std::string body = R"({"rc":0})";
        if (!answers.empty()) {
            body = answers.front();
            answers.pop_front();
        }
        for (int i = 0; i < frames; ++i) co_yield NextFrame{};
        // atoi gives 0 for a body that starts with a brace, so JSON is no error, while "413"
        // becomes both the status and an error.
        const int status = std::atoi(body.c_str());
        answer.value = {body.empty() || status > 0 ? "no answer" : "", body, status};
    }
};

struct UploadTest : testing::Test {
    UploadTest() {
        // Without an install id CanSend would be false, and nothing would reach the service.
        installId->Set("install-1");
        // Must be set before MakeCollector is called, because the collector takes its own copy of
        // post.
        access.post = [this](HttpRequest request, EnumeratorResult<PostAnswer> answer) {
            return service.Answer(std::move(request), answer);
        };
    }

    CollectorLoadBalancer MakeCollector(std::string_view path = "/collect/v4/") {
        return {{"https://one", "https://two"}, path, access, device, installId};
    }
    std::shared_ptr<EventsUploader> MakeUploader() { return std::make_shared<EventsUploader>(folder, MakeCollector()); }
    std::shared_ptr<EventCountLogger> MakeCounter() {
        return std::make_shared<EventCountLogger>("production", MakeCollector("/count/v2/"), device, clock);
    }
    void Pass(EventsUploader& uploader) { RunToEnd(uploader.UploadEvents()); }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) scene.Frame();
    }
    std::string HostsAndBodies() {
        std::string text;
        for (const HttpRequest& request : std::exchange(service.heard, {}))
            text += request.url.substr(8, 3) + " " + *request.text + "\n";
        return text;
    }

    Scene scene;
    const std::filesystem::path folder = testing::TempDir() + "upload";
    Service service;
    AnalyticsAccess access{
        .appId = "dabbleroo", .secret = "00000000-0000-0000-0000-000000000000", .productionHosts{}, .stagingHosts{}};
    // The device id decides which host comes first. For this one it is "two", which the expected
    // texts below rely on.
    std::shared_ptr<PretendDevice> device = std::make_shared<PretendDevice>(
        DeviceFacts{.deviceId = "00000000-0000-0000-0000-000000000001", .versionName = "1.2.3", .versionCode = 45});
    // One second before midnight, so that a single second leads into the next day.
    std::shared_ptr<SettableClock> clock = std::make_shared<SettableClock>(DateTime::Of(2026, 3, 5, 23, 59, 59));
    std::shared_ptr<InstallId> installId = std::make_shared<InstallId>();
};

Json EventNumber(int number) { return JsonTable{{"n", number}}; }

}  // namespace

TEST_F(UploadTest, PoolsKeepWhatASuddenEndLeaves) {
    // The text contains "},{", which looks like the border between two events; a search for that
    // alone would cut in the wrong place.
    const Json event(JsonTable{{"text", "a},{b"}});
    {
        EventsStore store(folder, 2);
        store.AddEvent(event);
        store.AddEvent(event);
        // Plays a program that was killed while it wrote a third event.
        std::ofstream(store.Pools()[0]->file, std::ios::app) << R"({"text":"a},{)";
    }
    // An empty pool is deleted on loading, and a file with another extension is ignored, so only
    // one pool is left.
    std::ofstream(folder / "12.rawevents");
    std::ofstream(folder / "other") << "x";
    const Log::Capture log;
    EventsStore store(folder, 2);
    ASSERT_EQ(store.Pools().size(), 1u);
    const auto first = store.LockNextReadableEventsPool();
    EXPECT_EQ(Json::Parse(EventsStore::ConvertToJsonList(Files::Read(first->file).value())).AsList()->size(), 2u);

    store.AddEvent(event);  // into another pool, since the first one may be on its way
    EXPECT_EQ(store.Pools().size(), 2u);
    // Unlocking doesn't open the pool again, so this event joins the previous one in the second
    // pool.
    store.UnlockPool(*first);
    store.AddEvent(event);
    EXPECT_EQ(store.Pools().size(), 2u);
    // Still fits the second pool, as the size is checked before writing. It makes that pool too
    // large, so the next event opens a third one, and with a limit of two the first has to go.
    store.AddEvent(JsonTable{{"text", std::string(20000, 'x')}});
    store.AddEvent(event);  // the oldest one makes room
    EXPECT_EQ(store.Pools().size(), 2u);
    EXPECT_FALSE(Files::Read(first->file));
    EXPECT_EQ(EventsStore::ConvertToJsonList(""), "[]");
}

TEST_F(UploadTest, AFullDiskLeavesNoHalfEvents) {
    const Log::Capture log;
    EventsStore store(folder);
    ASSERT_TRUE(store.AddEvent(EventNumber(1)));
    // By default this signal ends the program when a file passes the limit. Ignored, it lets the
    // write fail, which is what the test needs.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit old{};
    getrlimit(RLIMIT_FSIZE, &old);
    // The first event takes 8 bytes and the next would take 112, so at most 42 of them fit before
    // the limit. Only the soft limit changes, so that it can be raised again.
    const rlimit small{.rlim_cur = 50, .rlim_max = old.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_FALSE(store.AddEvent(JsonTable{{"text", std::string(100, 'x')}}));
    setrlimit(RLIMIT_FSIZE, &old);
    std::signal(SIGXFSZ, handler);
    // Goes into the same pool; the list below shows that the failed event left nothing between the
    // two.
    EXPECT_TRUE(store.AddEvent(EventNumber(2)));
    EXPECT_EQ(EventsStore::ConvertToJsonList(Files::Read(store.Pools()[0]->file).value()), R"([{"n":1},{"n":2}])");

    Files::Delete(folder);
    // Neither the folder nor a pool can be made now. The pool that AddEvent opened must be gone
    // again, so there is none to lock.
    Files::Write(folder, "a file where the folder should be");
    EventsStore lost(folder);
    EXPECT_FALSE(lost.AddEvent(EventNumber(1)));
    EXPECT_FALSE(lost.LockNextReadableEventsPool());
}

TEST_F(UploadTest, SignsWhatItSends) {
    Fiber fiber(FiberBucket::Manual);
    EnumeratorResult<CollectorAnswer> answer;
    const std::string event = R"({"eventName":"gameEnded","eventTimestamp":1000})";
    // Cut towards zero this is -999; rounding down would give -1000 and send the message to
    // another collector.
    service.answers = {R"({"rc":-999.5})"};
    CollectorLoadBalancer collector = MakeCollector();
    fiber.Start(collector.Send(R"({"eventList":[)" + event + "," + event + "]}", answer));
    fiber.StepUntilTerminated();
    const HttpRequest& request = service.heard.at(0);
    EXPECT_EQ(request.url, "https://two/collect/v4/dabbleroo");  // this player's
    // Headers are found by position here, 1 for the install id and 3 for the signature, so a new
    // order in MakeRequest has to be followed.
    EXPECT_EQ(request.headers.size(), 7u);
    EXPECT_EQ(request.headers[1].second, "install-1");
    EXPECT_EQ(request.headers[3].second, "d8f9b334699ae0c453315bdd8b22df11e4ec61473b0627854bdb1b7eb21199e9");
    EXPECT_EQ(answer.value.code, -999);
}

TEST_F(UploadTest, EachPoolGoesWhenItWasTaken) {
    for (const char* name : {"1", "2", "3"})
        Files::Write(folder / (std::string(name) + ".rawevents"), std::string("{\"n\":") + name + "},");
    auto uploader = MakeUploader();
    // The first and third pools are accepted and deleted. The second is refused with -1, stays
    // locked, and so is missing from the next pass.
    service.answers = {R"({"rc":0.7})", R"({"rc":-1})", R"({"rc":0})"};
    Pass(*uploader);
    EXPECT_EQ(HostsAndBodies(),
              "two {\"eventList\":[{\"n\":1}]}\ntwo {\"eventList\":[{\"n\":2}]}\n"
              "two {\"eventList\":[{\"n\":3}]}\n");
    Pass(*uploader);
    EXPECT_EQ(HostsAndBodies(), "");
    uploader = MakeUploader();  // the next start
    // Gets a pool of its own, since one loaded from disk takes no more events.
    uploader->Store().AddEvent(EventNumber(4));
    service.answers = {"413"};
    Pass(*uploader);
    EXPECT_EQ(HostsAndBodies(), "two {\"eventList\":[{\"n\":2}]}\ntwo {\"eventList\":[{\"n\":4}]}\n")
        << "one that is too large holds up all others";
    uploader = MakeUploader();

    // No answer, none that says anything, and a collector that has too much to do.
    service.answers = {"", "{}", R"({"rc":-1001})"};
    // The first three passes end at pool 2 with -10000, -20000 and -1001, and each moves on to the
    // other host. The fourth is accepted by "one", which then also gets 10 to 13; they share a
    // pool because it was never offered before.
    for (int i = 0; i < 4; ++i) {
        uploader->Store().AddEvent(EventNumber(10 + i));
        Pass(*uploader);
    }
    const std::string second = "{\"eventList\":[{\"n\":2}]}\n";
    // What may have arrived comes again as it was. What came later waits beside it.
    EXPECT_EQ(HostsAndBodies(), "two " + second + "one " + second + "two " + second + "one " + second +
                                    "one {\"eventList\":[{\"n\":10},{\"n\":11},{\"n\":12},{\"n\":13}]}\n");
    EXPECT_TRUE(uploader->Store().Pools().empty());

    // Without an install id the event is stored, but the pass ends before it locks a pool.
    installId->Delete();
    uploader->Store().AddEvent(EventNumber(1));
    Pass(*uploader);
    EXPECT_EQ(HostsAndBodies(), "");
}

TEST_F(UploadTest, CountsArriveOnceAfterALongTimeOffline) {
    auto counter = MakeCounter();
    // One empty answer for each event is enough to let all uploads in the loop fail.
    service.answers.assign(500, "");
    for (int i = 0; i < 500; ++i) {
        counter->LogEvent("hash", i % 2 ? "odd" : "even", clock->now.ToUnixSeconds());
        Frames(3);
        if (i == 250) clock->Move(1);           // the next day
        if (i == 400) counter = MakeCounter();  // a restart
    }
    // A refused package is dropped like an accepted one, so it must appear only once, too.
    service.answers = {R"({"rc":-5})"};
    service.heard.clear();
    counter->LogEvent("hash", "last", clock->now.ToUnixSeconds());
    Frames(20);
    // Summed by day and name, since the package made at the first event is already closed and the
    // later counts of that day come in another.
    std::map<std::string, int> received;
    std::set<std::string> packages;
    for (const HttpRequest& request : service.heard) {
        const Json package = Json::Parse(*request.text);
        EXPECT_TRUE(packages.insert(package["packageId"].ToText()).second);
        for (const Json& count : *package["eventCounts"].AsList())
            received[package["eventDate"].ToText() + count["eventName"].ToText()] +=
                static_cast<int>(*count["eventCount"].AsInteger());
    }
    // Numbers 0 to 250 fall on the first day, 126 even and 125 odd; 251 to 499 fall on the second,
    // 124 even and 125 odd.
    const std::map<std::string, int> expected{{"2026-03-05even", 126},
                                              {"2026-03-05odd", 125},
                                              {"2026-03-06even", 124},
                                              {"2026-03-06odd", 125},
                                              {"2026-03-06last", 1}};
    EXPECT_EQ(received, expected);
}

TEST_F(UploadTest, CountsAreForgottenAfterAMonth) {
    // -1000 is exactly retryLater, so the package stays in storage for the counters made below.
    service.answers = {R"({"rc":-1000})"};
    MakeCounter()->LogEvent("hash", "a", clock->now.ToUnixSeconds());
    Frames(5);
    const auto isKeptAfter = [&](int days) {
        const DateTime then = std::exchange(clock->now, clock->now + TimeSpan::FromDays(days));
        // The new counter forgets old days as it is made, so the clock has to be moved before.
        const auto counter = MakeCounter();
        service.heard.clear();
        service.answers = {""};
        counter->LogEvent("hash", "b", clock->now.ToUnixSeconds());
        Frames(5);
        clock->now = then;
        // The oldest package is sent first, so the first request shows whether the one of 5 March
        // is still there.
        return service.heard.at(0).text->find("2026-03-05") != std::string::npos;
    };
    // Must run before the check with 31 days, which removes the package from storage for good.
    // From midnight of 5 March to the moved clock it is 30.99 days, cut to 30.
    EXPECT_TRUE(isKeptAfter(30));
    EXPECT_FALSE(isKeptAfter(31));
}
