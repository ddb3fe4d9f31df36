#include "game/standins/OfflineSocialNetwork.h"

#include <algorithm>
#include <regex>

#include "base/Log.h"
#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "engine/app/Time.h"
#include "engine/device/NativeAlert.h"
#include "engine/net/HttpClient.h"
#include "platform/L.h"
#include "platform/SystemInfo.h"
#include "runtime/FiberCtrl.h"
#include "ui/Dialogs.h"

namespace {

constexpr std::size_t mostNames = 5;
constexpr float secondsWithoutSign = 0.5f;

Json ToList(const std::vector<std::string>& texts) { return Json::List(texts.begin(), texts.end()); }

std::vector<std::string> ToTexts(const Json& list) {
    std::vector<std::string> texts;
    for (const Json& entry : list.AsList() ? *list.AsList() : Json::List()) texts.push_back(entry.ToText());
    return texts;
}

std::string ErrorOf(const Json& answer) { return answer["error"].IsNull() ? "" : answer["error"].ToText(); }

// "Rosa Marino, Finn O'Reilly +3"
std::string Enumerate(const std::vector<std::string>& names) {
    std::string text;
    for (std::size_t i = 0; i < std::min(names.size(), mostNames); ++i) text += (i == 0 ? "" : ", ") + names[i];
    return names.size() > mostNames ? text + fmt::format(" +{}", names.size() - mostNames) : text;
}

}  // namespace

bool OfflineSocialNetwork::IsOnThisComputer(const std::string& url) {
    return std::regex_match(url, std::regex(R"(https://(127\.0\.0\.1|localhost|\[::1\])(:\d{1,5})?)"));
}

void OfflineSocialNetwork::SignIn(std::vector<std::string> permissions, std::function<void(SignInAnswer)> answered) {
    FiberCtrl::Pool().Run(AskAndSignIn(std::move(permissions), std::move(answered)));
}

void OfflineSocialNetwork::SignOut() {
    session = {};
    storage.Delete();
}

void OfflineSocialNetwork::SendRequest(AppRequestPayload request, std::function<void(RequestAnswer)> answered) {
    FiberCtrl::Pool().Run(AskAndSend(std::move(request), std::move(answered)));
}

void OfflineSocialNetwork::LogEvent(std::string name, Json parameters) {
    const Json event(JsonTable{{"device", isTrackingAllowed ? SystemInfoHelper::DeviceID() : ""},
                               {"name", std::move(name)},
                               {"parameters", std::move(parameters)}});
    HttpClient::Send({.url = url + "/social/events", .text = event.Write()});
}

Routine OfflineSocialNetwork::AskAndSignIn(std::vector<std::string> permissions,
                                           std::function<void(SignInAnswer)> answered) {
    JsonTable who{{"device", SystemInfoHelper::DeviceID()}};
    // A player who is signed in already is only asked for further permissions.
    const bool isSignedIn = !AccessToken().empty();
    if (isSignedIn || !person.empty()) who["person"] = isSignedIn ? session.person : person;
    const EnumeratorResult<Json> known, signedIn;
    co_yield Ask("/social/who", who, known);
    if (std::string error = ErrorOf(known); !error.empty()) {
        answered({.error = std::move(error)});
        co_return;
    }
    const std::string question =
        isSignedIn ? L::Get("{0}, may the game see your friends?")
                   : L::Get("Log in as {0}? The game will see your name, e-mail address and friends.");
    const EnumeratorResult<bool> isAllowed;
    co_yield AskPlayer(Text::Fill(question, {known.value["name"].ToText()}) + "\n\n" +
                           L::Get("A pretend network: nobody real is behind it, and it runs on this computer only."),
                       isSignedIn ? L::Get("Allow") : L::Get("Log In"), isAllowed);
    if (!isAllowed) {
        answered({.isCancelled = true});
        co_return;
    }
    co_yield Ask("/social/sign-in", {{"person", known.value["id"]}, {"permissions", ToList(permissions)}}, signedIn);
    std::string error = ErrorOf(signedIn);
    if (error.empty()) {
        session = {.token = signedIn.value["token"].ToText(), .person = known.value["id"].ToText()};
        storage.Save(session);
    }
    answered({.error = std::move(error)});
}

Routine OfflineSocialNetwork::AskAndSend(AppRequestPayload request, std::function<void(RequestAnswer)> answered) {
    JsonTable letter{{"token", AccessToken()},
                     {"title", request.Title},
                     {"message", request.Message},
                     {"data", request.Data},
                     {"to", ToList(request.Receivers)},
                     {"filter", ToList(request.Filters)},
                     {"exclude", ToList(request.ExcludeIds)}};
    if (request.MaxRecipients) letter["most"] = *request.MaxRecipients;
    letter["isQuestion"] = true;
    const EnumeratorResult<Json> known, sent;
    co_yield AskAndShowIt("/social/requests", letter, known);
    if (std::string error = ErrorOf(known); !error.empty()) {
        answered({.error = std::move(error)});
        co_return;
    }
    const EnumeratorResult<bool> isAllowed;
    co_yield AskPlayer(
        Text::Fill(L::Get("To {0}:"), {Enumerate(ToTexts(known.value["names"]))}) + "\n\n" + request.Message,
        L::Get("Send"), isAllowed);
    if (!isAllowed) {
        answered({.isCancelled = true});
        co_return;
    }
    letter.Erase("isQuestion");
    co_yield AskAndShowIt("/social/requests", letter, sent);
    answered({.error = ErrorOf(sent), .id = sent.value["request"].ToText(), .to = ToTexts(sent.value["to"])});
}

// Asks the peer. When its answer can't be used, the result contains an "error", like a refusal. The client gives up by
// itself after half a minute.
Routine OfflineSocialNetwork::Ask(std::string path, JsonTable body, EnumeratorResult<Json> answer) const {
    const auto exchange = HttpClient::Send({.url = url + path, .text = Json(std::move(body)).Write()});
    do co_yield NextFrame{};
    while (!exchange->IsDone());
    answer.value = exchange->Error().empty() ? Json::Parse(exchange->Body()) : Json();
    if (answer.value.AsTable()) co_return;
    answer.value =
        JsonTable{{"error", "FacebookDialogException: " +
                                (exchange->Status() == 0 ? "net::ERR_INTERNET_DISCONNECTED" : exchange->Error())}};
}

// Asks the peer, and says that it loads while the answer takes its time, as a real network would.
Routine OfflineSocialNetwork::AskAndShowIt(std::string path, JsonTable body, EnumeratorResult<Json> answer) const {
    const auto asking = Fiber::Run(Ask(std::move(path), std::move(body), answer));
    Handle<UIView> sign;
    for (float waited = 0; !asking->IsTerminated(); waited += Time::UnscaledDelta()) {
        if (!sign && waited > secondsWithoutSign)
            sign = UIViewManager::Instance().ShowView<ProgressView>(L::Get("Please wait...")).View();
        co_yield NextFrame{};
    }
    if (sign) sign->Close(0);
}

Routine OfflineSocialNetwork::AskPlayer(std::string message, std::string yes, EnumeratorResult<bool> isAllowed) const {
    const EnumeratorResult<bool> isAnswered;
    NativeAlert::Show({.title = Name(),
                       .message = std::move(message),
                       .buttons = {std::move(yes), L::Get("Cancel")},
                       .answered = [=](std::optional<std::size_t> button) {
                           isAllowed.value = button == 0;
                           isAnswered.value = true;
                       }});
    while (!isAnswered) co_yield NextFrame{};
}

OfflineSocialNetworkSystem OfflineSocialNetworkSystemBuilder::Build() {
    const auto& [constants] = needed;
    const std::string url = constants->GetConstantValue("SOCIAL_URL");
    if (OfflineSocialNetwork::IsOnThisComputer(url))
        return {std::make_shared<OfflineSocialNetwork>(url, constants->GetConstantValue("SOCIAL_PERSON"))};
    if (!url.empty()) Log::Error("SOCIAL_URL must lead to this computer: {}", url);
    return {std::make_shared<NoSocialNetwork>()};
}
template BuilderInfo BuilderOf<OfflineSocialNetworkSystemBuilder>();
