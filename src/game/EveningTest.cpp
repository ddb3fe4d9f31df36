// A whole evening with the game, whose services fail now and then: what it has counted is what has arrived.
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <mutex>
#include <numeric>
#include <set>
#include <thread>

#include "analytics/Analytics.h"
#include "analytics/InstallFacts.h"
#include "base/DateTime.h"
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
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/Json.h"
#include "ui/UICamera.h"

namespace {

// Plays the services to which the game reports: the collectors of events and of their counts, the crash service, and
// the links of advertisements. It looks at everything as strictly as they do, and keeps what was right.
class ReportServices {
public:
    struct Request {
        std::string method, target;                  // "POST", "/collect/v4/dabbleroo"
        std::map<std::string, std::string> headers;  // names in lower case
        std::string body;
    };
    struct Answer {
        int status = 200;
        std::string body;
    };

    explicit ReportServices(std::string analyticsSecret) : secret(std::move(analyticsSecret)) {}
    std::optional<Answer> Take(const Request& request);  // nothing when the address belongs to somebody else

    std::vector<Json> events;  // each once, in the order in which they came
    // How many events there were of each kind: "schema hash|name|version code|version|day". Once the game has nothing
    // left to send, what it has counted is what has arrived.
    std::map<std::string, int> received, counted;
    std::vector<Json> crashLogs;
    std::vector<std::string> links;

private:
    int CheckSignature(const Request& request) const;
    int TakeEvents(const Request& request);
    int TakeCounts(const Request& request);
    int TakeCrashLog(const Request& request);
    int TakeLink(const std::string& target);

    std::string secret;
    // The game may end after a message was taken, and before it knows: then the same one comes again.
    std::set<std::string> known;
};

enum Code {
    Accepted = 0,
    MissingBody = -1,
    InvalidAppId = -2,
    MissingHeaders = -3,
    InvalidSecretId = -4,
    InvalidSignature = -5
};

const char* const signedHeaders[] = {"content-type",
                                     "x-vantrel-install-id",
                                     "x-vantrel-analytics-secret-id",
                                     "x-vantrel-analytics-signature",
                                     "x-vantrel-analytics-bundle-identifier",
                                     "x-vantrel-analytics-app-version-name",
                                     "x-vantrel-analytics-app-version-code"};

std::string HeaderOf(const ReportServices::Request& request, const std::string& name) {
    const auto found = request.headers.find(name);
    return found == request.headers.end() ? std::string() : found->second;
}

// What is counted together.
std::string KindOf(const Json& event) {
    const auto day = DateTime::FromUnixSeconds(event["eventTimestamp"].AsNumber().value_or(0)).Format("yyyy-MM-dd");
    return fmt::format("{}|{}|{}|{}|{}", event["eventSchemaHash"].ToText(), event["eventName"].ToText(),
                       event["versionCode"].ToText(), event["versionName"].ToText(), day);
}

std::optional<ReportServices::Answer> ReportServices::Take(const Request& request) {
    const bool isPost = request.method == "POST";
    const auto answerWith = [](int code) { return Answer{200, fmt::format(R"({{"rc":{}}})", code)}; };
    if (isPost && request.target.starts_with("/collect/v4/")) return answerWith(TakeEvents(request));
    if (isPost && request.target.starts_with("/count/v2/")) return answerWith(TakeCounts(request));
    if (isPost && request.target.starts_with("/logs?")) return Answer{TakeCrashLog(request), ""};
    if (!isPost && request.target.contains("?_smtype=3")) return Answer{TakeLink(request.target), ""};
    return std::nullopt;
}

int ReportServices::CheckSignature(const Request& request) const {
    if (request.body.empty()) return MissingBody;
    if (!request.target.ends_with("/dabbleroo")) return InvalidAppId;
    for (const char* name : signedHeaders) {
        if (HeaderOf(request, name).empty()) return MissingHeaders;
    }
    if (HeaderOf(request, "x-vantrel-analytics-secret-id") != "vantrel") return InvalidSecretId;
    const std::string signature = Codecs::ToHex(Codecs::HmacSha256(secret, request.body));
    return HeaderOf(request, "x-vantrel-analytics-signature") == signature ? Accepted : InvalidSignature;
}

int ReportServices::TakeEvents(const Request& request) {
    if (const int problem = CheckSignature(request)) return problem;
    const Json body = Json::Parse(request.body);
    const Json::List* list = body["eventList"].AsList();
    if (!list) return MissingBody;
    if (!known.insert(request.body).second) return Accepted;
    for (const Json& event : *list) {
        events.push_back(event);
        ++received[KindOf(event)];
    }
    return Accepted;
}

int ReportServices::TakeCounts(const Request& request) {
    if (const int problem = CheckSignature(request)) return problem;
    const Json package = Json::Parse(request.body);
    const Json::List* counts = package["eventCounts"].AsList();
    if (!counts) return MissingBody;
    if (!known.insert(package["packageId"].ToText()).second) return Accepted;
    for (const Json& count : *counts) {
        counted[fmt::format("{}|{}|{}|{}|{}", count["eventSchemaHash"].ToText(), count["eventName"].ToText(),
                            package["versionCode"].ToText(), package["versionName"].ToText(),
                            package["eventDate"].ToText())] +=
            static_cast<int>(count["eventCount"].AsInteger().value_or(0));
    }
    return Accepted;
}

// The two parts of a crash log belong together.
int ReportServices::TakeCrashLog(const Request& request) {
    if (HeaderOf(request, "app-secret").empty() || HeaderOf(request, "install-id").empty()) return 401;
    const Json crashLog = Json::Parse(request.body);
    const Json::List* logs = crashLog["logs"].AsList();
    if (!logs || logs->size() != 2 || (*logs)[1]["errorId"] != (*logs)[0]["id"]) return 400;
    if (known.insert((*logs)[0]["id"].ToText()).second) crashLogs.push_back(crashLog);
    return 200;
}

int ReportServices::TakeLink(const std::string& target) {
    const auto question = target.find('?');
    std::set<std::string_view> names;
    for (const std::string_view parameter : Text::Split(std::string_view(target).substr(question + 1), '&')) {
        if (!names.insert(parameter.substr(0, parameter.find('='))).second) return 400;
    }
    if (Text::Split(std::string_view(target).substr(0, question), '/').size() != 3) return 404;
    links.push_back(target);
    return 200;
}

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
