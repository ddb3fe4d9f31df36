// What the modules tell developers, by level and category. A message is a function that is only called when somebody
// reads along, so a silent call costs one test:
//
//   VantrelLogger::Info(LogCategory::cloud, [&] { return fmt::format("{} answered {}", url, code); });
//
// The released game has no transport. What players' logs must show goes through Log.
#pragma once

#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace LogCategory {

inline constexpr std::string_view adMob = "Admob", ads = "Ads", crashes = "AppCenterCrashes",
                                  appTracking = "AppTracking", crossPromotion = "CrossPromotion",
                                  userAccount = "UserAccount", foundation = "Foundation",
                                  managedAssetBundles = "ManagedAssetBundles",
                                  profileSynchronization = "ProfileSynchronization", analytics = "VantrelAnalytics",
                                  cloud = "VantrelCloud", request = "VantrelRequest";

}  // namespace LogCategory

namespace VantrelLogger {

enum class Level : int { Trace, Debug, Info, Warning, Error, Fatal, Off };

// Writes the messages somewhere.
class ITransport {
public:
    virtual ~ITransport() = default;
    virtual void Write(Level level, std::string_view category, std::string_view message) = 0;
};

// Writes the messages to the console log, with the category in front.
class EngineDebugTransport final : public ITransport {
public:
    void Write(Level level, std::string_view category, std::string_view message) override;
};

void AddTransport(std::shared_ptr<ITransport> transport);  // once, however often it is added
void RemoveTransport(const std::shared_ptr<ITransport>& transport);
const std::vector<std::shared_ptr<ITransport>>& Transports();
template <class Transport>
bool TransportOfTypeExists() {
    for (const auto& transport : Transports()) {
        if (dynamic_cast<const Transport*>(transport.get())) return true;
    }
    return false;
}

Level LogLevel();
void SetLogLevel(Level level);
void EnableCategory(std::string_view category);
void DisableCategory(std::string_view category);
void SetDisabledCategories(std::set<std::string, std::less<>> categories);

bool ShouldLog(Level level, std::string_view category);
void Write(Level level, std::string_view category, std::string_view message);

template <class Message>
void Log(Level level, std::string_view category, Message&& message) {
    if (ShouldLog(level, category)) Write(level, category, message());
}
void Trace(std::string_view category, auto&& message) { Log(Level::Trace, category, message); }
void Debug(std::string_view category, auto&& message) { Log(Level::Debug, category, message); }
void Info(std::string_view category, auto&& message) { Log(Level::Info, category, message); }
void Warning(std::string_view category, auto&& message) { Log(Level::Warning, category, message); }
void Error(std::string_view category, auto&& message) { Log(Level::Error, category, message); }
void Fatal(std::string_view category, auto&& message) { Log(Level::Fatal, category, message); }

}  // namespace VantrelLogger
