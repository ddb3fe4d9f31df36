// Servers that answer as a test says.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "cloud/client/VantrelRequest.h"

class ScriptedWebRequest final : public IWebRequest {
public:
    explicit ScriptedWebRequest(HttpRequest sent) : request(std::move(sent)) {}

    const HttpRequest request;
    Json Body() const { return Json::Parse(request.text.value_or("")); }
    std::string SentHeader(std::string_view name) const {
        for (const auto& [key, value] : request.headers) {
            if (key == name) return value;
        }
        return {};
    }

    void Answer(std::string body, std::map<std::string, std::string> named = {}) {
        text = std::move(body), headers = std::move(named), status = 200, isDone = true;
    }
    void Break(std::string why, int code = 0) { error = std::move(why), status = code, isDone = true; }

    bool IsDone() const override { return isDone; }
    const std::string& Url() const override { return request.url; }
    std::size_t ReceivedBytes() const override { return text.size(); }
    const std::string& Error() const override { return error; }
    int Status() const override { return status; }
    const std::string& Text() const override { return text; }
    std::optional<std::string> Header(std::string_view name) const override {
        const auto found = headers.find(std::string(name));
        return found == headers.end() ? std::nullopt : std::optional(found->second);
    }
    std::int64_t SecondsHeld() const override { return secondsHeld; }

    std::int64_t secondsHeld = 0;

private:
    bool isDone = false;
    std::string text, error;
    std::map<std::string, std::string> headers;
    int status = 0;
};

class ScriptedWeb final : public IWebRequestFactory {
public:
    std::vector<std::shared_ptr<ScriptedWebRequest>> requests;
    std::function<void(ScriptedWebRequest& request)> respond;  // at once; without it, the test answers later

    std::shared_ptr<IWebRequest> CreateRequest(HttpRequest request) override {
        const auto sent = requests.emplace_back(std::make_shared<ScriptedWebRequest>(std::move(request)));
        if (respond) respond(*sent);
        return sent;
    }
};
