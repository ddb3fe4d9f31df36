// A whole evening with the game, whose services fail now and then: what it has counted is what has arrived.
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <mutex>
#include <numeric>
#include <thread>

#include "Reports.h"
#include "analytics/Analytics.h"
#include "analytics/InstallFacts.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Script.h"
#include "engine/assets/Resources.h"
#include "engine/device/NativeAlert.h"
#include "game/GameTypes.h"
#include "game/boot/Boot.h"
#include "platform/ActivityManager.h"
#include "runtime/Files.h"
#include "ui/UICamera.h"

namespace {

// How an answer fails: before or after the message was taken.
enum class Failure { None, CutBefore, CutAfter, Status500, Busy, Nonsense };

// Answers on this computer, one connection after another.
class Server {
public:
    explicit Server(ReportServices& services) : services(services) {
        sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof address;
        bind(listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(listener, 50);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        url = fmt::format("http://127.0.0.1:{}", ntohs(address.sin_port));
        thread = std::jthread([this] {
            for (int client; (client = accept(listener, nullptr, nullptr)) >= 0; close(client)) Serve(client);
        });
    }
    ~Server() {
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
    }

    std::string url;
    std::mutex mutex;               // of the services and what follows
    std::vector<Failure> failures;  // of the answers to come, one after another and then from the beginning

private:
    void Serve(int client) {
        std::string text;
        char bytes[4096];
        for (auto end = text.npos; end == text.npos || text.size() < end + 4 + LengthOf(text);) {
            const auto count = recv(client, bytes, sizeof bytes, 0);
            if (count <= 0) return;
            text.append(bytes, static_cast<std::size_t>(count));
            end = text.find("\r\n\r\n");
        }
        const std::string answer = Answer(text);
        send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
    }
    static std::size_t LengthOf(const std::string& text) {
        const auto length = text.find("Content-Length: ");
        return length == text.npos ? 0 : std::stoul(text.substr(length + 16));
    }
    std::string Answer(const std::string& text) {
        const std::lock_guard lock(mutex);
        const Failure failure = failures.empty() ? Failure::None : failures[next++ % failures.size()];
        if (failure == Failure::CutBefore) return {};
        ReportServices::Answer answer{500, ""};
        if (failure == Failure::Busy) answer = {200, R"({"rc":-1001})"};
        if (failure == Failure::Nonsense) answer = {200, "<html>"};
        if (failure == Failure::None || failure == Failure::CutAfter)
            answer = services.Take(Parse(text)).value_or(ReportServices::Answer{404, ""});
        if (failure == Failure::CutAfter) return {};
        return fmt::format("HTTP/1.1 {} x\r\nConnection: close\r\nContent-Length: {}\r\n\r\n{}", answer.status,
                           answer.body.size(), answer.body);
    }
    static ReportServices::Request Parse(const std::string& text) {
        const auto end = text.find("\r\n\r\n");
        const auto lines = Text::Split(std::string_view(text).substr(0, end), '\n');
        const auto words = Text::Split(lines[0], ' ');
        ReportServices::Request request{std::string(words[0]), std::string(words[1]), {}, text.substr(end + 4)};
        for (const std::string_view line : lines) {
            if (const auto colon = line.find(':'); colon != line.npos)
                request.headers[Text::ToLower(line.substr(0, colon))] = Text::Trim(line.substr(colon + 1));
        }
        return request;
    }

    ReportServices& services;
    std::size_t next = 0;
    int listener = socket(AF_INET, SOCK_STREAM, 0);
    std::jthread thread;
};

struct NumberedEvent {
    int number = 0;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"numbered"}).Parameter("Number", &NumberedEvent::number);
    }
};

struct Broken final : Component {
    static void Describe(auto& type) { type.template Extends<Component>(); }
    void Update() override { Fail("broken"); }
};

struct Evening : testing::Test {
    Evening() {
        RegisterGameTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        Files::Write(folder / "constants", fmt::format("ANALYTICS_HOSTS {0} {0}\nANALYTICS_SECRET key\n"
                                                       "CRASH_SERVICE_URL {0}\n",
                                                       server.url));
        presenter = NativeAlert::SetPresenter([](NativeAlert) {});
    }
    ~Evening() override {
        NativeAlert::SetPresenter(presenter);
        UICamera::ResetState();
        Files::Delete(folder);
    }

    // One start of the game, in which the player taps everywhere and goes away once.
    template <class AtTheEnd>
    void Play(int run, AtTheEnd atTheEnd) {
        Application application(
            {.title = "evening", .width = 64, .height = 96, .isHeadless = true, .dataFolder = folder / "data"});
        const auto boot = std::make_shared<Boot>(application, folder / "constants");
        boot->Start();
        while (!boot->HasBooted()) application.Frame();
        // The backend gives it on other evenings.
        boot->GetBuildResults().Get<IInstallId>()->Set("install-1");
        for (int i = 0; i < 40; ++i) {
            boot->GetBuildResults().Get<IAnalytics>()->LogEvent(NumberedEvent{++number});
            if (i == 20) ActivityManager::Resume();
            const std::string script = fmt::format("press {} {}\nframes 3\nrelease\nframes {}\n",
                                                   (run + i) * 73 % 600 - 300, i * 131 % 800 - 400, 5 + i % 7);
            Files::Write(folder / "script", script);
            Script(folder / "script").Run(application);
        }
        atTheEnd(application);
    }

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("dabbleroo-evening-{}", getpid());
    ReportServices services{"key"};
    Server server{services};
    NativeAlert::Presenter presenter;
    int number = 0;
};

}  // namespace

TEST_F(Evening, WhatWasCountedIsWhatArrived) {
    const Log::Capture log;
    using enum Failure;
    const std::vector<std::vector<Failure>> plans{
        {}, {CutBefore}, {None, CutAfter}, {Status500, None, Nonsense}, {Busy, None, None, CutAfter}, {CutAfter}};
    for (std::size_t run = 0; run < plans.size(); ++run) {
        {
            const std::lock_guard lock(server.mutex);
            server.failures = plans[run];
        }
        Play(static_cast<int>(run), [&](Application& application) {
            if (run != 1) return;
            SceneObject::Create("Broken").Add<Broken>();  // while no service can be reached
            while (application.Frame()) continue;
        });
    }
    server.failures.clear();
    const auto isAllThere = [&] {
        const std::lock_guard lock(server.mutex);
        return services.received == services.counted && services.crashLogs.size() == 1 &&
               Files::List(folder / "data/VantrelAnalytics/production/PersistedEvents").empty();
    };
    bool hasArrived = false;
    Play(0, [&](Application& application) {
        for (int i = 0; i < 6000 && !(hasArrived = isAllThere()); ++i) {
            application.Frame();
            usleep(5000);
        }
        if (!hasArrived) EXPECT_EQ(services.received, services.counted);
    });
    EXPECT_TRUE(hasArrived);
    EXPECT_EQ(services.crashLogs.size(), 1u);
    std::vector<int> numbers;
    for (const Json& event : services.events) {
        if (event["eventName"].ToText() == "numbered")
            numbers.push_back(static_cast<int>(*event["i_param1"].AsInteger()));
    }
    std::vector<int> expected(static_cast<std::size_t>(number));
    std::iota(expected.begin(), expected.end(), 1);
    EXPECT_EQ(numbers, expected);
    fmt::print("{} events of {} kinds arrived\n", services.events.size(), services.received.size());
}
