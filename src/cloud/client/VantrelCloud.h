// The connection to the game's backend, and what other modules add to every request on it.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/Event.h"
#include "boot/ConstantsProvider.h"
#include "runtime/Json.h"
#include "runtime/LocalStorage.h"
#include "runtime/Routine.h"

// Adds facts about the player and his device to each request.
class ContextDecorator {
public:
    // The value is asked for anew each time, and left out while it is empty.
    void Register(std::string key, std::function<std::string()> getValue) {
        providers.emplace_back(std::move(key), std::move(getValue));
    }
    JsonTable GetContextDecorationData() const;
    std::string ValueOf(std::string_view key) const;  // empty while nobody gives one

private:
    std::vector<std::pair<std::string, std::function<std::string()>>> providers;
};

// Adds further data to the requests of some endpoints, chosen by patterns such as "/game/*/configuration/*", where a
// star stands for letters and digits. If several patterns fit an endpoint, only the one that was registered first
// counts.
class RequestMetaDataDecoratorRegistry {
public:
    using Value = std::function<Json(const std::string& endpoint)>;
    void RegisterProvider(std::string key, const std::vector<std::string>& endpoints, Value getValue);
    void Decorate(JsonTable& body, const std::string& endpoint) const;

private:
    struct Pattern {
        std::string text;
        std::vector<std::pair<std::string, Value>> decorators;
    };
    std::vector<Pattern> patterns;
};

// Facts about the player by which the backend chooses what to serve.
class TargetingParametersHandler {
public:
    void RegisterTargetingParametersProvider(std::function<JsonTable()> provider) {
        providers.push_back(std::move(provider));
    }
    Json GetTargetingParameters() const;  // throws when two providers give the same one

private:
    std::vector<std::function<JsonTable()>> providers;
};

// What answers contain beside the result, and that one is missing.
struct CloudResponseEvents {
    Event<const Json&, const std::string&> metaDataReceived;  // a table that isn't empty; the endpoint
    Event<std::int64_t> serverTimeUpdated;                    // now, in seconds since 1970
    Event<> noAnswerCame;                                     // or one that tells of the backend's own trouble
};

class IServerInformation {
public:
    virtual ~IServerInformation() = default;
    // The last time that the backend told, and the device's own time at that moment: seconds since 1970, 0 before the
    // first answer.
    virtual std::int64_t GetServerTime() const = 0;
    virtual std::int64_t GetServerTimeReceived() const = 0;
    virtual std::string GetNonceSession() const = 0;
    virtual std::string GetNonceValue() const = 0;
};

// Makes this device known to the backend, if that is needed.
class IDeviceRegistrator {
public:
    virtual ~IDeviceRegistrator() = default;
    virtual Routine CreateOrUpdateDevice() = 0;
};

// As long as this installation has no id, the registrator runs before each request.
class IDeviceRegistratorPropertyInjector {
public:
    virtual ~IDeviceRegistratorPropertyInjector() = default;
    virtual void SetDeviceRegistrator(std::weak_ptr<IDeviceRegistrator> registrator) = 0;
};

// For developers: another backend from the next start on, or the usual one with an empty text.
struct PersistableCloudUrl {
    std::string cloudUrl;
    static void Describe(auto& type) { type.Json("cloudUrl", &PersistableCloudUrl::cloudUrl); }
    static LocalStorageJSONObject<PersistableCloudUrl> Storage() { return {"GameWebService", "ChangedCloudUrl"}; }
};

// The address of the backend; empty when the game plays without one.
std::string CloudUrl(const IConstantsProvider& constants);
