// The tuning values of all modules. They come from one JSON document with a section for each record; a newer one than
// that of the installed game may have been downloaded. A record names its section, and its values are the defaults:
//
//   #include "platform/ConfigProvider.h"
//
//   struct LivesConfig {
//       int maximum = 5;
//       static void Describe(auto& type) {
//           type.With(ConfigProvider{"LivesConfig"}).Json("Max", &LivesConfig::maximum);
//       }
//   };
#pragma once

#include <memory>
#include <string_view>
#include <unordered_map>

#include "base/Event.h"
#include "runtime/JsonSerializer.h"

// Tells which document is in use, and when another one is.
class IConfigurationRepository {
public:
    virtual ~IConfigurationRepository() = default;
    virtual int GetVersion() const = 0;
    Event<> configurationUpdated;
};

class IConfigurationManager : public IConfigurationRepository {
public:
    // The present record. It never changes, so a caller who keeps it doesn't see later configurations.
    template <class T>
    std::shared_ptr<const T> GetConfig() {
        std::shared_ptr<const void>& record = CachedRecord(TypeOf<T>());
        if (!record)
            record = std::make_shared<T>(JsonSerializer::HashtableToObject<T>(GetSection(TypeOf<T>())).value_or(T()));
        return std::static_pointer_cast<const T>(record);
    }

protected:
    virtual std::shared_ptr<const void>& CachedRecord(const TypeInfo& type) = 0;
    virtual Json GetSection(const TypeInfo& type) = 0;
};

// Reads through to the current record at every call.
template <class T>
class ConfigGetter {
public:
    explicit ConfigGetter(std::shared_ptr<IConfigurationManager> manager) : manager(std::move(manager)) {}
    std::shared_ptr<const T> Get() const { return manager->GetConfig<T>(); }

private:
    std::shared_ptr<IConfigurationManager> manager;
};

class IConfigurationGetterFactory {
public:
    virtual ~IConfigurationGetterFactory() = default;
    template <class T>
    ConfigGetter<T> GetConfiguration() const {
        return ConfigGetter<T>(Manager());
    }

protected:
    virtual std::shared_ptr<IConfigurationManager> Manager() const = 0;
};

// Replaces the configuration by a downloaded document, which is used as long as this version of the game is installed.
class IConfigurationUpdateController {
public:
    virtual ~IConfigurationUpdateController() = default;
    virtual void UpdateRepository(const Json& document) = 0;
};

// Holds the document. Tests of other modules make one of the text that they need.
class ConfigurationRepository final : public IConfigurationManager {
public:
    explicit ConfigurationRepository(std::string_view document = "{}") { Set(Json::Parse(document)); }
    void Set(Json document);
    int GetVersion() const override;

protected:
    std::shared_ptr<const void>& CachedRecord(const TypeInfo& type) override { return records[&type]; }
    Json GetSection(const TypeInfo& type) override;

private:
    Json document;
    std::unordered_map<const TypeInfo*, std::shared_ptr<const void>> records;
    std::unordered_map<std::string_view, const TypeInfo*> owners;  // by the name of their section
};
