#include "engine/net/HttpClient.h"

#include <curl/curl.h>

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <ranges>
#include <thread>
#include <unordered_map>

#include "base/Text.h"

namespace {

using Clock = std::chrono::steady_clock;

struct Settings {
    std::string authorities;
    int connectSeconds = 15, stallSeconds = 30;
};

constexpr long mostRedirections = 5;
constexpr auto patienceOfFrames = std::chrono::seconds(1);
constexpr auto shortSleep = std::chrono::seconds(10);  // does connections no harm
constexpr auto longestIdle = std::chrono::minutes(2);  // of connections: then curl closes them by itself

// The exchanges whose servers haven't answered yet, each with the time at which it began.
struct UnderWay {
    std::mutex mutex;
    std::condition_variable answered;
    std::map<const HttpExchange*, Clock::time_point> since;
};
UnderWay underWay;

// A line break would start a header, or a part of the body, of its own.
bool IsOneLine(std::string_view text) {
    return text.find_first_of(std::string_view("\r\n\0", 3)) == std::string_view::npos;
}

std::string Encode(CURL* curl, std::string_view text) {
    if (text.empty()) return {};
    const std::unique_ptr<char, decltype(&curl_free)> encoded(
        curl_easy_escape(curl, text.data(), static_cast<int>(text.size())), &curl_free);
    return encoded ? encoded.get() : std::string();
}

}  // namespace

// All exchanges share one thread and its connections.
class HttpWorker {
public:
    static HttpWorker& Get() {
        static HttpWorker worker;
        return worker;
    }

    std::shared_ptr<HttpExchange> Send(HttpRequest request) {
        auto exchange = std::make_shared<HttpExchange>();
        exchange->request = std::move(request);
        {
            const std::lock_guard lock(underWay.mutex);
            underWay.since[exchange.get()] = Clock::now();
        }
        {
            const std::lock_guard lock(mutex);
            waiting.push_back(exchange);
        }
        curl_multi_wakeup(multi);
        return exchange;
    }

    template <class Change>
    void ChangeSettings(Change change) {
        const std::lock_guard lock(mutex);
        change(settings);
    }

private:
    struct Transfer {
        std::shared_ptr<HttpExchange> exchange;
        std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl{curl_easy_init(), &curl_easy_cleanup};
        std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers{nullptr, &curl_slist_free_all};
        std::unique_ptr<curl_mime, decltype(&curl_mime_free)> parts{nullptr, &curl_mime_free};
        std::string form;
        char problem[CURL_ERROR_SIZE] = "";
    };

    HttpWorker() : thread([this](std::stop_token stop) { Run(stop); }) {}
    ~HttpWorker() {
        thread.request_stop();
        curl_multi_wakeup(multi);
        thread.join();
        for (const auto& [handle, transfer] : running) curl_multi_remove_handle(multi, handle);
        running.clear();
        curl_multi_cleanup(multi);
    }

    void Run(const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            StartWaiting();
            int active = 0;
            curl_multi_perform(multi, &active);
            int left = 0;
            while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
                if (message->msg == CURLMSG_DONE) End(message->easy_handle, message->data.result);
            }
            curl_multi_poll(multi, nullptr, 0, 10000, nullptr);
        }
    }

    void StartWaiting() {
        std::vector<std::shared_ptr<HttpExchange>> now;
        Settings current;
        {
            const std::lock_guard lock(mutex);
            now.swap(waiting);
            current = settings;
        }
        const bool needsNewConnection = HasJustSlept();
        for (auto& exchange : now) {
            auto transfer = std::make_unique<Transfer>();
            transfer->exchange = std::move(exchange);
            curl_easy_setopt(transfer->curl.get(), CURLOPT_FRESH_CONNECT, needsNewConnection ? 1L : 0L);
            if (!Prepare(*transfer, current)) {
                transfer->exchange->error = "the request holds a line break where none may be";
                Finish(*transfer->exchange);
                continue;
            }
            CURL* handle = transfer->curl.get();
            running.emplace(handle, std::move(transfer));
            curl_multi_add_handle(multi, handle);
        }
    }

    // While the computer sleeps, servers and routers forget its connections, and nobody answers on them any more. Curl
    // doesn't count that time, and would go on using them.
    bool HasJustSlept() {
        const Clock::time_point now = Clock::now();
        const auto before = std::exchange(asleep, TimeAsleep());
        if (asleep - before > shortSleep) awakeSince = now;
        return awakeSince && now - *awakeSince < longestIdle;
    }
    static std::chrono::seconds TimeAsleep() {
        return SystemClock::Passed() - std::chrono::floor<std::chrono::seconds>(Clock::now().time_since_epoch());
    }

    static bool Prepare(Transfer& transfer, const Settings& settings) {
        CURL* curl = transfer.curl.get();
        const HttpRequest& request = transfer.exchange->request;
        if (!IsOneLine(request.url)) return false;
        curl_easy_setopt(curl, CURLOPT_URL, request.url.c_str());
        curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
        // Once encrypted, always encrypted.
        curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, request.url.starts_with("https") ? "https" : "http,https");
        curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(curl, CURLOPT_MAXREDIRS, mostRedirections);
        // Whoever has moved a service wants to hear the same at its new address, and not without its content.
        curl_easy_setopt(curl, CURLOPT_POSTREDIR, long{CURL_REDIR_POST_301 | CURL_REDIR_POST_302});
        curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");
        curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT, static_cast<long>(settings.connectSeconds));
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, static_cast<long>(settings.stallSeconds));
        // The end of the program doesn't wait for a name server that is silent.
        curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);
        curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, transfer.problem);
        // The system's own authorities stay, by their folder.
        if (!settings.authorities.empty()) curl_easy_setopt(curl, CURLOPT_CAINFO, settings.authorities.c_str());

        curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, &Receive);
        curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer);
        curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, &ReceiveHeader);
        curl_easy_setopt(curl, CURLOPT_HEADERDATA, &transfer);
        return PrepareHeaders(transfer) && PrepareBody(transfer);
    }

    static bool PrepareHeaders(Transfer& transfer) {
        curl_slist* list =
            curl_slist_append(nullptr, "Expect:");  // without asking first whether a large body is welcome
        for (const auto& [name, value] : transfer.exchange->request.headers) {
            if (!IsOneLine(name) || !IsOneLine(value)) return curl_slist_free_all(list), false;
            list = curl_slist_append(list, (value.empty() ? name + ";" : name + ": " + value).c_str());
        }
        transfer.headers.reset(list);
        curl_easy_setopt(transfer.curl.get(), CURLOPT_HTTPHEADER, list);
        return true;
    }

    static bool PrepareBody(Transfer& transfer) {
        CURL* curl = transfer.curl.get();
        const HttpRequest& request = transfer.exchange->request;
        if (request.file) {
            transfer.parts.reset(curl_mime_init(curl));
            const auto add = [&](const std::string& name, const std::string& content) {
                curl_mimepart* part = curl_mime_addpart(transfer.parts.get());
                curl_mime_name(part, name.c_str());
                curl_mime_data(part, content.data(), content.size());
                return part;
            };
            for (const auto& [name, value] : request.form) add(name, value);
            curl_mimepart* file = add(request.file->field, request.file->content);
            curl_mime_filename(file, request.file->name.c_str());
            if (!IsOneLine(request.file->type)) return false;
            curl_mime_type(file, request.file->type.c_str());
            curl_easy_setopt(curl, CURLOPT_MIMEPOST, transfer.parts.get());
        } else if (request.text || !request.form.empty()) {
            for (const auto& [name, value] : request.form) {
                transfer.form += (transfer.form.empty() ? "" : "&") + Encode(curl, name) + "=" + Encode(curl, value);
            }
            const std::string& body = request.text ? *request.text : transfer.form;
            curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
            curl_easy_setopt(curl, CURLOPT_POSTFIELDS, body.c_str());
        }
        return true;
    }

    static std::size_t Receive(const char* bytes, std::size_t, std::size_t count, void* data) {
        Transfer& transfer = *static_cast<Transfer*>(data);
        HttpExchange& exchange = *transfer.exchange;
        if (exchange.body.size() + count > exchange.request.largestAnswer) return 0;
        exchange.body.append(bytes, count);
        exchange.received = exchange.body.size();
        return count;
    }

    static std::size_t ReceiveHeader(const char* bytes, std::size_t, std::size_t count, void* data) {
        HttpExchange& exchange = *static_cast<Transfer*>(data)->exchange;
        const std::string_view line(bytes, count);
        if (line.starts_with("HTTP/")) exchange.headers.clear();  // of a redirection
        const auto colon = line.find(':');
        if (colon == std::string_view::npos) return count;
        std::string& value = exchange.headers[Text::ToLower(line.substr(0, colon))];
        value.append(value.empty() ? "" : ", ").append(Text::Trim(line.substr(colon + 1)));
        if (Text::EqualsIgnoringCase(line.substr(0, colon), "Content-Length"))
            exchange.expected = std::strtoull(value.c_str(), nullptr, 10);
        return count;
    }

    void End(CURL* handle, CURLcode result) {
        const auto node = running.extract(handle);
        curl_multi_remove_handle(multi, handle);
        const std::unique_ptr<Transfer>& transfer = node.mapped();
        HttpExchange& exchange = *transfer->exchange;
        long status = 0;
        curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
        exchange.status = static_cast<int>(status);
        if (result == CURLE_WRITE_ERROR)
            exchange.error = "the answer is too large";
        else if (result != CURLE_OK)
            exchange.error = *transfer->problem ? transfer->problem : curl_easy_strerror(result);
        else if (status >= 400)
            exchange.error = "HTTP status " + std::to_string(status);
        Finish(exchange);
    }

    static void Finish(HttpExchange& exchange) {
        const std::lock_guard lock(underWay.mutex);
        exchange.doneAt = SystemClock::Passed();
        exchange.isDone = true;
        underWay.since.erase(&exchange);
        underWay.answered.notify_all();
    }

    std::mutex mutex;
    std::vector<std::shared_ptr<HttpExchange>> waiting;
    Settings settings;
    CURLM* multi = curl_multi_init();
    std::unordered_map<CURL*, std::unique_ptr<Transfer>> running;
    std::chrono::seconds asleep = TimeAsleep();  // since the computer started
    std::optional<Clock::time_point> awakeSince;
    std::jthread thread;
};

float HttpExchange::Progress() const {
    if (isDone) return 1;
    return expected > 0 ? std::min(1.0f, static_cast<float>(received) / static_cast<float>(expected)) : 0;
}

std::optional<std::string> HttpExchange::Header(std::string_view name) const {
    const auto found = headers.find(Text::ToLower(name));
    return found == headers.end() ? std::nullopt : std::optional(found->second);
}

std::shared_ptr<HttpExchange> HttpClient::Send(HttpRequest request) {
    return HttpWorker::Get().Send(std::move(request));
}

void HttpClient::AwaitAnswers(Clock::time_point frameEnd) {
    std::unique_lock lock(underWay.mutex);
    while (!underWay.since.empty()) {
        const auto latest = std::ranges::max(std::views::values(underWay.since));
        if (Clock::now() >= std::max(frameEnd, latest + patienceOfFrames)) return;
        underWay.answered.wait_until(lock, std::max(frameEnd, latest + patienceOfFrames));
    }
}

void HttpClient::TrustAlso(const std::filesystem::path& authorities) {
    HttpWorker::Get().ChangeSettings([&](Settings& settings) { settings.authorities = authorities.string(); });
}

void HttpClient::SetPatience(int connectSeconds, int stallSeconds) {
    HttpWorker::Get().ChangeSettings(
        [&](Settings& settings) { settings.connectSeconds = connectSeconds, settings.stallSeconds = stallSeconds; });
}
