// A social network for tests, with what it knows of the player and how he answers its dialogs.
#pragma once

#include <deque>

#include "accounts/SocialNetwork.h"
#include "base/Lists.h"
#include "cloud/client/ScriptedWeb.h"

class ScriptedNetwork final : public ISocialNetwork {
public:
    std::string token;                // of the session on this device
    std::deque<SignInAnswer> signIn;  // the answers to the next sign-ins; after these, all go well
    std::vector<std::string> asked;   // the permissions of each sign-in
    std::vector<std::string> granted{"public_profile", "email", "user_friends"};
    bool hasTokenEnded = false;  // on the network's servers; this device doesn't know it yet
    bool tellsNothing = false;   // when it is asked who the player is
    bool isTrackingAllowed = false;
    std::vector<std::string> addresses;

    bool IsAvailable() const override { return true; }
    std::string Name() const override { return "Post"; }
    std::string AccessToken() const override { return token; }
    void SignIn(std::vector<std::string> permissions, std::function<void(SignInAnswer)> answered) override {
        asked.push_back(fmt::format("{}", fmt::join(permissions, " ")));
        SignInAnswer answer;
        if (!signIn.empty()) answer = signIn.front(), signIn.pop_front();
        if (answer.error.empty() && !answer.isCancelled) {
            token = fmt::format("token{}", asked.size());
            hasTokenEnded = false;
            if (permissions.size() == 1) granted.push_back(permissions.front());
        }
        answered(answer);
    }
    void SignOut() override { token.clear(); }
    void SendRequest(AppRequestPayload, std::function<void(RequestAnswer)> answered) override { answered({}); }
    void LogEvent(std::string, Json) override {}
    void SetTrackingAllowed(bool isAllowed) override { isTrackingAllowed = isAllowed; }

    // The answers of its servers.
    void Respond(ScriptedWebRequest& request) {
        addresses.push_back(request.request.url);
        const Json ended = JsonTable{{"error", JsonTable{{"code", 190}, {"message", "ended"}}}};
        if (hasTokenEnded) return request.Answer(ended.Write());
        if (request.request.url.contains("method=DELETE")) {
            hasTokenEnded = true;
            return request.Answer(R"({"success": true})");
        }
        if (request.request.url.contains("me/permissions")) return request.Answer(Permissions().Write());
        if (request.request.url.contains("me/friends")) return request.Answer(Friends().Write());
        if (tellsNothing) return request.Answer("{}");
        const Json me = JsonTable{{"id", "mia"}, {"name", "Mia Berg"}};
        Json::List answers;
        for (const Json& part : {Permissions(), me, Friends()}) answers.push_back(JsonTable{{"body", part.Write()}});
        request.Answer(Json(answers).Write());
    }

private:
    Json Permissions() const {
        Json::List list;
        for (const std::string& name : granted) list.push_back(JsonTable{{"permission", name}, {"status", "granted"}});
        return JsonTable{{"data", list}};
    }
    Json Friends() const {
        Json::List list;
        if (Contains(granted, "user_friends")) list.push_back(JsonTable{{"id", "ben"}, {"name", "Ben Oakley"}});
        return JsonTable{{"data", list}};
    }
};
