#include <gtest/gtest.h>

#include <array>

#include "engine/scene/Scene.h"
#include "platform/ActivityManager.h"
#include "platform/PretendDevice.h"
#include "platform/SystemInfo.h"

TEST(VersionName, ComparesByItsParts) {
    EXPECT_GT(VersionName("1.10.2"), VersionName("1.9.9"));
    EXPECT_EQ(VersionName("1.2"), VersionName("1.2.0.7"));
    EXPECT_EQ(VersionName("a.-.").ToString(), "0.0.0");
}

TEST(SystemInfo, ReadsVersionTextsFromTheirEnd) {
    const std::tuple<const char*, int, int, int> cases[] = {{"1.2.3", 1, 2, 3}, {"2.14", 2, 2, 14}, {"7", 7, 7, 7},
                                                            {"none", 0, 0, 0},  {"", 0, 0, 0},      {".5", 0, 0, 0}};
    for (const auto& [text, first, second, third] : cases) {
        EXPECT_EQ(SystemInfoHelper::ParseMajorVersion(text), first) << text;
        EXPECT_EQ(SystemInfoHelper::ParseMinorVersion(text), second) << text;
        EXPECT_EQ(SystemInfoHelper::ParsePatchVersion(text), third) << text;
    }
}

TEST(SystemInfo, KnowsTheDevice) {
    PretendDevice device;
    EXPECT_EQ(device.GetOperatingSystemVersion().ToString(), "0.0.1");
    device.facts = {.manufacturer = "HUAWEI", .operatingSystem = "Linux 6.1.0-18-amd64"};
    EXPECT_EQ(device.GetOperatingSystemVersion().ToString(), "6.1.0");
    EXPECT_TRUE(device.IsHuawei());
    EXPECT_EQ(device.GetDeviceType(), "Android");
    device.facts = {.manufacturer = "Amazon", .model = "Amazon KFTT"};
    EXPECT_EQ(device.GetDeviceType(), "FireOS");

    const std::string id = DeviceFacts::Read(testing::TempDir()).deviceId;
    EXPECT_EQ(id.size(), 36u);
    EXPECT_EQ(DeviceFacts::Read(testing::TempDir()).deviceId, id);
}

// What `LANGUAGE=sv LANG=de_DE.UTF-8 sed --help` speaks, the game speaks, too.
TEST(SystemInfo, SpeaksTheLanguageOfOtherPrograms) {
    constexpr const char* names[] = {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"};
    const std::tuple<std::array<const char*, 4>, const char*, const char*> cases[] = {
        {{"", "", "", "pt_BR.UTF-8"}, "pt_BR", "BR"},
        {{"sv:en", "", "", "de_DE.UTF-8"}, "sv_DE", "DE"},
        {{"", "de", "", "en_US"}, "de", ""},
        {{"", "", "en_GB", "ca_ES@valencia"}, "en_ES", "ES"},
        {{"de", "", "", "C.UTF-8"}, "de", ""},
        {{"de", "C", "", "de_DE.UTF-8"}, "", ""},
        {{"de", "", "POSIX", "de_DE.UTF-8"}, "", "DE"},
        {{"", "", "", "C.UTF-8"}, "", ""}};
    for (const auto& [values, locale, country] : cases) {
        for (std::size_t i = 0; i < values.size(); ++i) setenv(names[i], values[i], 1);
        const DeviceFacts facts = DeviceFacts::Read(testing::TempDir());
        EXPECT_EQ(facts.locale, locale) << testing::PrintToString(values);
        EXPECT_EQ(facts.countryCode, country) << testing::PrintToString(values);
    }
    for (const char* name : names) unsetenv(name);
}

TEST(ActivityManager, DoesNotReportTheReturnFromASystemScreen) {
    Scene scene;
    int resumed = 0, always = 0;
    const auto first = ActivityManager::onResumeEvent.Subscribe([&] { ++resumed; });
    const auto second = ActivityManager::onResumeNeverIgnoredEvent.Subscribe([&] { ++always; });
    ActivityResumeHandler handler;
    handler.PushIgnoreNextOnResumeEvent();
    handler.PushIgnoreNextOnResumeEvent();
    ActivityManager::Resume();
    EXPECT_EQ(resumed, 0);
    ActivityManager::Resume();
    EXPECT_EQ(resumed, 1);
    EXPECT_EQ(always, 2);

    handler.PushIgnoreNextOnResumeEvent();
    ActivityManager::NewIntent();
    ActivityManager::Resume();
    EXPECT_EQ(resumed, 2);

    handler.PushIgnoreNextOnResumeEvent();
    handler.PopIgnoreNextOnResumeEvent();
    scene.Frame();
    EXPECT_TRUE(ActivityManager::IgnoresNextOnResumeEventIfNoNewIntent());
    scene.Frame();
    EXPECT_FALSE(ActivityManager::IgnoresNextOnResumeEventIfNoNewIntent());
}
