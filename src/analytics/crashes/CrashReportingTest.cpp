/*
 * Follows a crash from exception to upload: MakeCrashLog turns an exception and the decorators'
 * extra data into JSON, CrashReportsStore keeps such logs as files, and CrashReportUploader posts
 * them and deletes those that were accepted. The RunMark tests cover a marker file that outlives a
 * session which was cut off, so that the next session can tell. Extra, Plugin and Refuse take the
 * place of decorators, plugin and network. The tests write real files below the temporary folder,
 * and both RunMark tests share one folder.
 */
#include "analytics/crashes/CrashReportUploader.h"

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/app/Application.h"
#include "platform/PretendDevice.h"
#include "runtime/Codecs.h"
#include "runtime/Fiber.h"
#include "runtime/Files.h"

namespace {

struct Extra final : ICrashLogDecorator {
    std::string name;
    Json data;
    Extra(std::string name, Json data) : name(std::move(name)), data(std::move(data)) {}
    std::string GetDecoratorName() const override { return name; }
    Json GetExtraData() const override { return data; }
};
struct Plugin final : ICrashReporterPlugin {
    std::string GetInstallId() const override { return "install-7"; }
};

// Refuses the crash log with this text.
Routine Refuse(std::string text, std::shared_ptr<std::string> heard, HttpRequest request,
               EnumeratorResult<PostAnswer> answer) {
    *heard += request.url + " " + request.headers[1].second + " " + *request.text + "\n";
    // The request is noted before this pause and answered after it, so a second upload gets a
    // chance to run in between. The coroutine keeps its parameters by value, since the caller's
    // lambda has returned by then.
    co_yield NextFrame{};
    if (request.text->find(text) != std::string::npos) answer.value.error = "HTTP status 500";
}

}  // namespace

TEST(CrashLog, HoldsTheErrorAndWhatDecoratorsAdd) {
    // The first line becomes the message, each further line that isn't blank a stack frame, and
    // the given "Update of C" the last frame.
    const auto error = std::make_exception_ptr(Error("broken\nstarted at A.cpp:1\n\nin B\n"));
    const ScriptException exception = ScriptException::Of(error, "Update of C");
    EXPECT_EQ(exception.type, "Error");
    const PretendDevice device({.deviceId = "me", .operatingSystem = "Linux 6.1.0"});
    // A TimeSpan counts ticks of 100 ns, so 1234567 of them show up as .1234567 seconds.
    const DateTime now = DateTime::Of(2024, 3, 5, 14, 7, 9) + TimeSpan{1234567};
    const Json log = MakeCrashLog(
        exception, device,
        {std::make_shared<Extra>("Client", JsonTable{{"view", "Übersicht"}}), std::make_shared<Extra>("empty", Json())},
        now);

    const Json::List& logs = *log["logs"].AsList();
    EXPECT_EQ(logs[0]["exception"]["message"].ToText(), "broken");
    EXPECT_EQ(logs[0]["exception"]["stackTrace"].ToText(), "  at started at A.cpp:1\n  at in B\n  at Update of C\n");
    EXPECT_EQ(logs[0]["timestamp"].ToText(), "2024-03-05T14:07:09.1234567Z");
    EXPECT_EQ(logs[0]["device"]["osName"].ToText(), "linux");
    EXPECT_EQ(logs[1]["errorId"], logs[0]["id"]);
    // The decorators' data travels as Base64 of a JSON object keyed by decorator name. The
    // decorator whose data is null leaves no key behind.
    const Json extra = Json::Parse(Codecs::FromBase64(logs[1]["data"].ToText()).value());
    EXPECT_EQ(extra.Write(), R"({"Client":{"view":"\u00dcbersicht"}})");
    EXPECT_TRUE((*MakeCrashLog(exception, device, {}, now)["logs"].AsList())[1]["data"].IsNull());
}

TEST(CrashReportsStore, ForgetsOldCrashesAndKeepsTheNewestOfMany) {
    const std::filesystem::path folder = testing::TempDir() + "crashes";
    const DateTime now = DateTime::UtcNow();
    CrashReportsStore store(folder, now);
    // 1230000 ticks are 123 ms, which end the file name: 20240305140709123.
    store.Write(JsonTable{{"logs", 1}}, DateTime::Of(2024, 3, 5, 14, 7, 9) + TimeSpan{1230000});
    ASSERT_EQ(store.Enumerate(), std::vector{folder / "20240305140709123.crashlog"});
    // The age can't come from the name, which says March 2024, or the file would be gone already.
    // The limit lies between 15.9 and 16.1 days after the writing.
    EXPECT_EQ(CrashReportsStore(folder, now + TimeSpan::FromDays(15.9)).Enumerate().size(), 1u);
    EXPECT_EQ(CrashReportsStore(folder, now + TimeSpan::FromDays(16.1)).Enumerate().size(), 0u);

    // Day 60 is 1 March 2024. The log of 5 March would come before it, so the check of the front
    // also shows that the old file was really deleted.
    for (int day = 1; day <= 60; ++day) store.Write(day, DateTime::Of(2024, 1, 1) + TimeSpan::FromDays(day));
    const auto kept = CrashReportsStore(folder, now).Enumerate();
    ASSERT_EQ(kept.size(), 50u);
    EXPECT_EQ(Files::Read(kept.front()), "60");
    // Of 60 logs the 50 newest stay, newest first, so 1 to 10 are dropped and 11 is the last.
    EXPECT_EQ(Files::Read(kept.back()), "11");
}

TEST(CrashReportUploader, DeletesWhatWasTaken) {
    const std::filesystem::path folder = testing::TempDir() + "crashes-up";
    const auto store = std::make_shared<CrashReportsStore>(folder, DateTime::UtcNow());
    for (const int number : {1, 2, 3}) store->Write(number, DateTime::Of(2024, 3, number));
    const auto heard = std::make_shared<std::string>();
    const auto uploader =
        std::make_shared<CrashReportUploader>("https://crashes", "secret", std::make_shared<Plugin>(),
                                              [heard](HttpRequest request, EnumeratorResult<PostAnswer> answer) {
                                                  return Refuse("2", heard, std::move(request), answer);
                                              });
    const Log::Capture log;
    Fiber first(FiberBucket::Manual), second(FiberBucket::Manual);
    first.Start(uploader->UploadCrashReports(store));
    second.Start(uploader->UploadCrashReports(store));
    // Both uploads advance in turn. If they overlapped, log 3 would be sent twice; instead the
    // second one starts after the first has ended and finds just the refused log 2.
    for (int i = 0; i < 20; ++i) first.Step(), second.Step();
    const std::string start = "https://crashes/logs?Api-Version=1.0.0 secret ";
    EXPECT_EQ(*heard, start + "3\n" + start + "2\n" + start + "1\n" + start + "2\n");
    EXPECT_EQ(store->Enumerate().size(), 1u);
}

TEST(RunMark, StaysUntilSomebodyCouldHelp) {
    const std::filesystem::path folder = testing::TempDir() + "mark";
    const std::filesystem::path mark = folder / "running";
    // A mark that exists before the start stands for a session that didn't end properly.
    Files::Write(mark, "");
    // The order matters: the first round must leave the mark in place for the second round to find
    // a crash as well.
    for (const bool isNoticed : {false, true}) {  // closed while it still started, and later
        Application application({.width = 8, .height = 8, .isHeadless = true, .dataFolder = folder});
        RunMark run(folder, application);
        EXPECT_TRUE(run.DidCrashInLastSession());
        if (isNoticed) run.WasNoticed();
        application.End();
        EXPECT_NE(Files::Exists(mark), isNoticed);
    }
}

TEST(RunMark, IsNoCrashWhileAnotherCopyOfTheGameRuns) {
    const std::filesystem::path folder = testing::TempDir() + "mark";
    const std::filesystem::path mark = folder / "running";
    for (const bool wasKilled : {false, true}) {
        // The first round needs a folder without a mark, the second one gets a mark that no
        // running copy holds.
        if (wasKilled) Files::Write(mark, "");
        Application application({.width = 8, .height = 8, .isHeadless = true, .dataFolder = folder});
        RunMark run(folder, application);
        EXPECT_EQ(run.DidCrashInLastSession(), wasKilled);
        run.WasNoticed();
        // The mark exists now, but the first copy holds it, so the second one reports company and
        // no crash.
        const RunMark second(folder, application);
        EXPECT_FALSE(second.DidCrashInLastSession());
        EXPECT_TRUE(second.HasCompany() && !run.HasCompany());
        EXPECT_TRUE(Files::Exists(mark));
        int saves = 0;
        // Counts the saves during which the mark is still held. Two of two means that it is let go
        // after the last save, so a crash while saving would still be noticed.
        application.GetScene().saving.SubscribeForever([&] { saves += RunMark::IsHeld(folder); });
        application.End();
        EXPECT_EQ(saves, 2) << "at the last pause and at the end";
        EXPECT_FALSE(Files::Exists(mark));
    }
}
