#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/SystemClock.h"
#include "engine/app/AsyncOperation.h"

struct HttpRequest {
    using Fields = std::vector<std::pair<std::string, std::string>>;
    struct File {
        std::string field, name, type, content;
    };

    std::string url;
    Fields headers;
    // What is posted: a text as it is, or a form. With a file, the form has several parts, and the file is the last
    // one. With none of them, this is a GET.
    std::optional<std::string> text;
    Fields form;
    std::optional<File> file;

    std::size_t largestAnswer = 256 << 20;
};

// A request on its way, and its answer once it is done. It goes on when nobody holds it any more.
class HttpExchange final : public AsyncOperation {
public:
    bool IsDone() override { return isDone; }
    float Progress() const;  // of the answer, 0 to 1; 0 while its length is unknown
    std::size_t ReceivedBytes() const { return received; }

    // The rest is for afterwards. Empty: all went well. An answer with a status from 400 on is an error too, and has
    // its body and headers nevertheless.
    const std::string& Error() const { return error; }
    int Status() const { return status; }  // 0 when no server answered
    const std::string& Body() const { return body; }
    // The header with this name, in upper or lower case. Nothing when the answer has none.
    std::optional<std::string> Header(std::string_view name) const;
    const std::map<std::string, std::string>& Headers() const { return headers; }  // names in lower case
    const std::string& Url() const { return request.url; }
    std::chrono::seconds Waited() const { return SystemClock::Passed() - doneAt; }  // to be read

private:
    friend class HttpWorker;

    HttpRequest request;
    std::string error, body;
    std::map<std::string, std::string> headers;
    int status = 0;
    std::chrono::seconds doneAt{0};
    std::atomic<std::size_t> received = 0, expected = 0;
    std::atomic<bool> isDone = false;
};

// Sends requests to servers and receives their answers in the background. If a server doesn't answer, or stops in the
// middle, the exchange ends with an error after a while. Certificates of servers are always checked.
namespace HttpClient {

std::shared_ptr<HttpExchange> Send(HttpRequest request);

// For games with fixed frames: waits up to a second for servers, so that their answers arrive in the frame that has
// asked, and every run is the same. While other requests are still under way, it waits until `frameEnd` at most.
void AwaitAnswers(std::chrono::steady_clock::time_point frameEnd = {});

// Trusts the authorities in this PEM file besides those of the system: for servers of one's own.
void TrustAlso(const std::filesystem::path& authorities);

// How long to wait for a connection, and for the next byte.
void SetPatience(int connectSeconds, int stallSeconds);

}  // namespace HttpClient
