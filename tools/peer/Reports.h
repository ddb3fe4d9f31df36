#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "runtime/Json.h"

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
