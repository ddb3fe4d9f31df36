#include "notifications/push/PushServiceManager.h"

#include "analytics/Analytics.h"
#include "boot/BuilderOf.h"
#include "boot/ManagerRepository.h"
#include "boot/RequestSwitch.h"
#include "engine/app/Application.h"
#include "engine/app/Time.h"
#include "notifications/PushServiceSystemBuilder.h"
#include "platform/ActivityManager.h"
#include "platform/SystemInfo.h"
#include "runtime/Codecs.h"
#include "runtime/Fiber.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr std::string_view playerIdKey = "PushServiceManagerPlayerId",
                           askedKey = "PushServiceManagerHasAskedForNotificationsPermission";
constexpr double secondsBetweenLooks = 20;

struct RegisteredForPushEvent {
    std::optional<std::string> AndroidRegistrationId, PushNotificationToken;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"registeredForPush"})
            .Parameter("AndroidRegistrationId", &RegisteredForPushEvent::AndroidRegistrationId)
            .Parameter("PushNotificationToken", &RegisteredForPushEvent::PushNotificationToken);
    }
};

}  // namespace

PushServiceManager::PushServiceManager(Service service, std::shared_ptr<IDesktopNotices> desktop, Post post)
    : service(std::move(service)), desktop(std::move(desktop)), post(std::move(post)) {
    focusChanged =
        ActivityManager::onWindowFocusChangedEvent.Subscribe([this](bool hasFocus) { isInFront = hasFocus; });
}

std::string PushServiceManager::GetPlayerId() const { return VantrelPlayerPrefs::GetString(playerIdKey); }

// A desktop doesn't ask the player for permission, so his answer in the game is enough.
void PushServiceManager::RegisterForPush() {
    if (VantrelPlayerPrefs::GetBool(askedKey)) return;
    VantrelPlayerPrefs::SetBool(askedKey, true);
    state->isPermitted = true;
    state.Save();
    nextLook = 0;
}

void PushServiceManager::Returned() {
    hasBeenAway = true;
    nextLook = 0;
}

Routine PushServiceManager::LookNowAndThen() {
    // Requests are held back during a level, but not while the game is behind another window, where nobody plays. The
    // first one after a return isn't either, since whatever comes during that level would count as old.
    const auto mustWait = [this] {
        return Time::RealTime() < nextLook || (isInFront && !hasBeenAway && RequestSwitch::AreRequestsBlocked());
    };
    for (;;) {
        while (mustWait()) co_yield NextFrame{};
        nextLook = Time::RealTime() + secondsBetweenLooks;
        co_yield Look();
    }
}

Routine PushServiceManager::Look() {
    if (!state->isPermitted || state->isOff) co_return;
    if (state->token.empty()) co_yield Register();
    if (state->token.empty()) co_return;
    EnumeratorResult<Json> answer;
    co_yield Ask("next", {{"playerId", GetPlayerId()}, {"after", state->last}}, answer);
    if (!answer.value.AsTable()) co_return;
    const auto last = answer.value["n"].AsInteger();
    if (!last) {
        // An empty answer: the service doesn't know this installation any more. Any other is a fault of its own, and
        // who registered anew because of it would miss what is sent meanwhile.
        if (answer.value.AsTable()->Count() > 0) co_return;
        state->token.clear();
        state.Save();
        co_return;
    }
    // The number is saved before anybody hears of the messages, so that one that breaks the game doesn't come again.
    if (*last != state->last) {
        state->last = *last;
        state.Save();
    }
    if (const Json::List* messages = answer.value["messages"].AsList()) {
        for (std::size_t i = 0; i < messages->size(); ++i) Receive((*messages)[i], i);
    }
    hasBeenAway = false;
}

Routine PushServiceManager::Register() {
    EnumeratorResult<Json> answer;
    co_yield Ask("register", {{"appId", service.appId}, {"device", service.device}}, answer);
    const std::string *playerId = answer.value["playerId"].AsText(), *token = answer.value["token"].AsText();
    if (!playerId || playerId->empty() || !token || token->empty()) co_return;
    VantrelPlayerPrefs::SetString(playerIdKey, *playerId);
    state->token = *token;
    state->last = answer.value["n"].AsInteger().value_or(0);
    state.Save();
    ManagerRepository::Get<IAnalytics>()->LogEvent(RegisteredForPushEvent{.AndroidRegistrationId = *token});
}

Routine PushServiceManager::Ask(std::string what, JsonTable question, EnumeratorResult<Json> answer) {
    EnumeratorResult<PostAnswer> posted;
    co_yield post({.url = service.url + what,
                   .headers = {{"Content-Type", "application/json"}},
                   .text = Json(std::move(question)).Write()},
                  posted);
    if (posted.value.error.empty()) answer.value = Json::Parse(posted.value.body);
}

void PushServiceManager::Receive(const Json& message, std::size_t index) {
    const auto text = [&](std::string_view key) { return message[key].AsText() ? *message[key].AsText() : ""; };
    const PushNotificationData data{text("title"), text("body"), text("launchURL"), message["additionalData"]};
    PushNotificationReceived.Raise(data);
    // Messages that came while the player was away aren't shown on the desktop once he is back.
    if (hasBeenAway || data.body.empty()) return;
    desktop->Show({.id = fmt::format("push {} {}", state->last, index),
                   .title = data.title,
                   .text = data.body,
                   .link = data.launchURL});
}

PushServiceSystem PushServiceSystemBuilder::Build() {
    const auto& [constants, lifeCycle, desktop] = needed;
    const std::string url = constants->GetConstantValue("PUSH_SERVICE_URL");
    if (url.empty()) return {std::make_shared<NoPushNotification>()};
    const auto manager = std::make_shared<PushServiceManager>(
        PushServiceManager::Service{url, constants->GetConstantValue("PUSH_SERVICE_APP_ID"),
                                    // The service gets an id derived from the device's own, which itself signs requests
                                    // to the backend and must stay secret.
                                    Codecs::ToHex(Codecs::Sha256("push " + SystemInfoHelper::DeviceID()))},
        desktop);
    const auto looks = std::make_shared<Fiber>();
    lifeCycle->bootCompleted.SubscribeForever([manager, looks] { looks->Start(manager->LookNowAndThen()); });
    // This event is also raised while the game is minimised and no fibers run. That is when the player needs a message
    // most.
    Application::Current().ticked.SubscribeForever([looks] { looks->Step(); });
    lifeCycle->applicationWillEnterForeground.SubscribeForever([manager] { manager->Returned(); });
    return {manager};
}
template BuilderInfo BuilderOf<PushServiceSystemBuilder>();
