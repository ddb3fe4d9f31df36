#include "platform/Configuration.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "engine/assets/Resources.h"
#include "platform/ConfigProvider.h"
#include "platform/ConfigurationSystemBuilder.h"
#include "platform/SystemInfo.h"
#include "runtime/LocalStorage.h"
#include "runtime/UnknownKeys.h"

namespace {

constexpr std::string_view builtIn = "Configuration/configuration.json";

struct LastStoredBundleVersion {
    int bundleVersion = 0;
    static void Describe(auto& type) { type.Json("BundleVersion", &LastStoredBundleVersion::bundleVersion); }
};

// The downloaded document, which counts only for the version of the game that it was downloaded for.
class PersistentConfiguration {
public:
    explicit PersistentConfiguration(const ISystemInfo& systemInfo) : versionCode(systemInfo.Facts().versionCode) {}

    Json Load() {
        return bundleVersion.Exists() && bundleVersion.Load().bundleVersion == versionCode
                   ? Json::Parse(document.Load())
                   : Json();
    }
    void Save(const Json& given) {
        document.Save(given.Write());
        bundleVersion.Save({versionCode});
    }

private:
    int versionCode;
    PlayerPrefsSignedString document{"Configuration", "PersistentConfiguration"};
    LocalStorageJSONObject<LastStoredBundleVersion> bundleVersion{"Configuration", "LastStoredBundleVersion"};
};

class ConfigurationUpdateController final : public IConfigurationUpdateController {
public:
    ConfigurationUpdateController(std::shared_ptr<ConfigurationRepository> repository, const ISystemInfo& systemInfo)
        : repository(std::move(repository)), persistent(systemInfo) {}

    void UseStoredOrBuiltIn() {
        Json document = persistent.Load();
        if (!document.AsTable()) {
            document = Json::Parse(Resources::LoadBytes(builtIn).value_or(""));
            if (!document.AsTable()) Log::Error("{} can't be read: everything has the values of its class", builtIn);
        }
        repository->Set(std::move(document));
    }
    void UpdateRepository(const Json& document) override {
        if (!document.AsTable()) return;
        persistent.Save(document);
        repository->Set(document);
    }

private:
    std::shared_ptr<ConfigurationRepository> repository;
    PersistentConfiguration persistent;
};

class ConfigurationGetterFactory final : public IConfigurationGetterFactory {
public:
    explicit ConfigurationGetterFactory(std::shared_ptr<IConfigurationManager> manager) : manager(std::move(manager)) {}

protected:
    std::shared_ptr<IConfigurationManager> Manager() const override { return manager; }

private:
    std::shared_ptr<IConfigurationManager> manager;
};

}  // namespace

void ConfigurationRepository::Set(Json given) {
    document = std::move(given);
    records.clear();
    configurationUpdated.Raise();
}

int ConfigurationRepository::GetVersion() const {
    return static_cast<int>(document["Version"].AsInteger().value_or(0));
}

Json ConfigurationRepository::GetSection(const TypeInfo& type) {
    const ConfigProvider* provider = type.FindOwn<ConfigProvider>();
    if (!provider) Fail("{} is no configuration record: it has no ConfigProvider", type.fullName);
    const TypeInfo* owner = owners.emplace(provider->name, &type).first->second;
    if (owner != &type)
        Fail("the configuration section '{}' belongs to {} and to {}", provider->name, owner->fullName, type.fullName);
    const Json& section = document[provider->name];
    ReportUnknownKeys(type, section, fmt::format("the configuration's {}", provider->name));
    return section.AsTable() ? section : Json();
}

ConfigurationSystem ConfigurationSystemBuilder::Build() {
    const auto& [systemInfo] = needed;
    const auto repository = std::make_shared<ConfigurationRepository>();
    const auto controller = std::make_shared<ConfigurationUpdateController>(repository, *systemInfo);
    controller->UseStoredOrBuiltIn();
    return {std::make_shared<ConfigurationGetterFactory>(repository), repository, repository, controller};
}
template BuilderInfo BuilderOf<ConfigurationSystemBuilder>();
