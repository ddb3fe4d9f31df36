#include "analytics/CrashReporting.h"

#include <unistd.h>

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"

namespace {

struct Device final : ISystemInfo {
    DeviceFacts facts{.deviceId = "me", .operatingSystem = "Linux 6.1.0"};
    const DeviceFacts& Facts() const override { return facts; }
};

struct Extra final : ICrashLogDecorator {
    std::string name;
    Json data;
    Extra(std::string name, Json data) : name(std::move(name)), data(std::move(data)) {}
    std::string GetDecoratorName() const override { return name; }
    Json GetExtraData() const override { return data; }
};

}  // namespace

TEST(CrashLog, HoldsTheErrorAndWhatDecoratorsAdd) {
    const auto error = std::make_exception_ptr(Error("broken\nstarted at A.cpp:1\n\nin B\n"));
    const ScriptException exception = ScriptException::Of(error, "Update of C");
    EXPECT_EQ(exception.type, "Error");
    const DateTime now = DateTime::Of(2024, 3, 5, 14, 7, 9) + TimeSpan{1234567};
    const Json log = MakeCrashLog(
        exception, Device(),
        {std::make_shared<Extra>("Client", JsonTable{{"view", "Übersicht"}}), std::make_shared<Extra>("empty", Json())},
        now);

    const Json::List& logs = *log["logs"].AsList();
    EXPECT_EQ(logs[0]["exception"]["message"].ToText(), "broken");
    EXPECT_EQ(logs[0]["exception"]["stackTrace"].ToText(), "  at started at A.cpp:1\n  at in B\n  at Update of C\n");
    EXPECT_EQ(logs[0]["timestamp"].ToText(), "2024-03-05T14:07:09.1234567Z");
    EXPECT_EQ(logs[0]["device"]["osName"].ToText(), "linux");
    EXPECT_EQ(logs[1]["errorId"], logs[0]["id"]);
    const Json extra = Json::Parse(Codecs::FromBase64(logs[1]["data"].ToText()).value());
    EXPECT_EQ(extra.Write(), R"({"Client":{"view":"\u00dcbersicht"}})");
    EXPECT_TRUE((*MakeCrashLog(exception, Device(), {}, now)["logs"].AsList())[1]["data"].IsNull());
}

TEST(CrashReportsStore, ForgetsOldCrashes) {
    const auto folder = std::filesystem::temp_directory_path() / ("dabbleroo-crashes-" + std::to_string(getpid()));
    const DateTime now = DateTime::UtcNow();
    CrashReportsStore store(folder, now);
    store.Write(JsonTable{{"logs", 1}}, DateTime::Of(2024, 3, 5, 14, 7, 9) + TimeSpan{1230000});
    ASSERT_EQ(store.Enumerate(), std::vector{folder / "20240305140709123.crashlog"});
    EXPECT_EQ(CrashReportsStore(folder, now + TimeSpan::FromDays(15.9)).Enumerate().size(), 1u);
    EXPECT_EQ(CrashReportsStore(folder, now + TimeSpan::FromDays(16.1)).Enumerate().size(), 0u);
    Files::Delete(folder);
}
