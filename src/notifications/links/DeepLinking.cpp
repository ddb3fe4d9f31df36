#include "notifications/links/DeepLinking.h"

#include "base/Log.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "engine/app/Application.h"
#include "notifications/DeepLinkingSystemBuilder.h"
#include "platform/ActivityManager.h"
#include "runtime/Files.h"

namespace {

struct DeepLinkEvent {
    std::string deepLinkUrl;
    bool hasHandler = false;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"deepLink"})
            .Parameter("deepLinkUrl", &DeepLinkEvent::deepLinkUrl)
            .Parameter("hasHandler", &DeepLinkEvent::hasHandler);
    }
};

std::filesystem::path FileIn(const std::filesystem::path& dataFolder) { return dataFolder / "link"; }

}  // namespace

void LeaveDeepLink(const std::filesystem::path& dataFolder, const std::string& url) {
    const auto file = FileIn(dataFolder);
    std::error_code isMissing;
    // Opening the game by its icon must not drop a link that is still waiting. So an empty link only touches the file.
    if (url.empty()) std::filesystem::last_write_time(file, std::filesystem::file_time_type::clock::now(), isMissing);
    if (!url.empty() || isMissing) Files::Write(file, url);
}

// ---- The file

DeepLinkFile::DeepLinkFile(const std::filesystem::path& dataFolder, std::string scheme)
    : file(FileIn(dataFolder)), scheme(std::move(scheme)), known(Files::LastWriteTime(file)) {}

bool DeepLinkFile::HasDeepLink() {
    constexpr std::size_t longest = 2048;
    if (!Files::Exists(file)) return false;
    url = Files::Read(file).value_or("");
    const std::string_view start = std::string_view(url).substr(0, url.find(':'));
    if (url.size() <= longest && Text::EqualsIgnoringCase(start, scheme)) return true;
    if (!url.empty()) Log::Warning("'{:.200}' is no link of this game", url);
    Consume();
    return false;
}

void DeepLinkFile::Consume() {
    Files::Delete(file);
    url.clear();
}

bool DeepLinkFile::IsNew() {
    const DateTime written = Files::LastWriteTime(file);
    return std::exchange(known, written) != written && written != DateTime();
}

// ---- Its way to the handler

void DeepLinksController::HandleDeepLink() {
    if (!retriever->HasDeepLink()) return;
    NotifyDeepLinkHandlers(retriever->GetUrl());
    retriever->Consume();
}

void DeepLinksController::NotifyDeepLinkHandlers(const std::string& url) {
    const auto link = DeepLink::Parse(url);
    const auto handler = link ? registry->GetHandler(link->GetDomain()) : nullptr;
    try {
        if (handler) handler->Handle(*link);
    } catch (const std::exception& error) {  // anybody can make up a link, and it must not end the game
        Log::Error("the link '{}' can't be handled: {}", url, error.what());
    }
    analytics->LogEvent(DeepLinkEvent{url, handler != nullptr});
}

DeepLinkSystem DeepLinkingSystemBuilder::Build() {
    const auto& [lifeCycle, analytics, constants] = needed;
    Application& application = Application::Current();
    const auto registry = std::make_shared<DeepLinkHandlersRegistry>();
    const auto file =
        std::make_shared<DeepLinkFile>(application.DataFolder(), constants->GetConstantValue("GAME_URL_SCHEME"));
    const auto controller = std::make_shared<DeepLinksController>(file, registry, analytics);
    lifeCycle->bootCompleted.SubscribeForever([controller] { controller->HandleDeepLink(); });
    lifeCycle->applicationWillEnterForeground.SubscribeForever([controller] { controller->HandleDeepLink(); });
    // When another start of the program leaves a link, the player wants to see this game, so it comes to the front.
    application.ticked.SubscribeForever([file, &application] {
        if (!file->IsNew()) return;
        ActivityManager::NewIntent();
        application.ComeToFront();
    });
    return {registry};
}
template BuilderInfo BuilderOf<DeepLinkingSystemBuilder>();
