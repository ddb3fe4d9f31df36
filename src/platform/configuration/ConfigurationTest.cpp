#include "platform/Configuration.h"

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "platform/ConfigProvider.h"
#include "platform/ConfigurationSystemBuilder.h"
#include "platform/PretendDevice.h"
#include "platform/SystemInfo.h"

namespace {

struct LivesConfig {
    int maximum = 5;
    static void Describe(auto& type) { type.With(ConfigProvider{"LivesConfig"}).Json("Max", &LivesConfig::maximum); }
};

struct OtherLivesConfig {
    static void Describe(auto& type) { type.With(ConfigProvider{"LivesConfig"}); }
};

ConfigurationSystem BuildConfiguration(int versionCode) {
    const auto device = std::make_shared<PretendDevice>();
    device->facts.versionCode = versionCode;
    return ConfigurationSystemBuilder({device}).Build();
}

}  // namespace

TEST(Configuration, ComesFromTheNewestDocumentOfThisVersion) {
    const Log::Capture complaints;
    const ConfigurationSystem first = BuildConfiguration(1);
    const ConfigGetter<LivesConfig> lives = first.configurationGetterFactory->GetConfiguration<LivesConfig>();
    const auto before = lives.Get();
    EXPECT_EQ(before->maximum, 5);
    int updates = 0;
    first.configurationRepository->configurationUpdated.SubscribeForever([&] { ++updates; });
    first.configurationUpdateController->UpdateRepository(Json::Parse(R"({"Version":7,"LivesConfig":{"Max":8}})"));
    first.configurationUpdateController->UpdateRepository(Json());
    EXPECT_EQ(updates, 1);
    EXPECT_EQ(before->maximum, 5);
    EXPECT_EQ(lives.Get()->maximum, 8);

    EXPECT_EQ(BuildConfiguration(1).configurationManager->GetVersion(), 7);
    EXPECT_EQ(BuildConfiguration(2).configurationManager->GetConfig<LivesConfig>()->maximum, 5);
    EXPECT_EQ(ConfigurationRepository(R"({"LivesConfig":[3]})").GetConfig<LivesConfig>()->maximum, 5);
    EXPECT_THROW(first.configurationManager->GetConfig<OtherLivesConfig>(), Error) << "both would read one section";
}
