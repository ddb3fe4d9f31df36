// How the peer's services are made. Each has a file of its own in services/: a function that adds the paths it answers,
// named in the list at the end.
#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "boot/ConstantsProvider.h"
#include "runtime/Json.h"

struct PeerRequest {
    std::string method, path, query;
    std::map<std::string, std::string> headers;  // names in lower case
    std::string body;
    bool isServed = true;  // false: only check the request, without carrying it out

    std::string Header(const std::string& name) const {
        const auto found = headers.find(name);
        return found == headers.end() ? "" : found->second;
    }
};

std::map<std::string, std::string> ReadForm(const PeerRequest& request);  // its parts by their names

struct PeerAnswer {
    Json body;
    std::optional<std::string> file = {};  // in place of the body
    int status = 200;
    std::map<std::string, std::string> headers;
};

// A request of the game's backend whose signature was right.
struct CloudCall {
    const Json& body;
    Json& kept;             // this call and later ones change it; it has a member for each service
    std::string deviceUid;  // as the game calls itself
    std::string userId;     // the user who is signed in on the device; always known where the user signs
    std::filesystem::path folder;
    std::string host;                            // as the game calls the peer
    std::int64_t now;                            // the backend's time, in seconds since 1970
    std::map<std::string, std::string> headers;  // of the answer
};
enum class Signer { Device, User };

class PeerServices {
public:
    using Handler = std::function<PeerAnswer(const PeerRequest& request, Json& kept)>;
    // Gives what the answer holds: a "returnCode" when it isn't 0, an "errorInfo", and whatever the endpoint tells.
    using CloudHandler = std::function<Json(CloudCall& call)>;

    std::filesystem::path folder;
    ConstantsProvider::Constants game;  // the game's own constants, with the secrets
    // The addresses at which the game finds the services. PORT in them stands for the peer's port.
    ConstantsProvider::Constants addresses;

    // A path that ends with "/" stands for all below it.
    void On(const std::string& path, Handler handler);
    // An endpoint of the game's backend: signature and nonce are checked before.
    void OnCloud(const std::string& path, Signer signer, CloudHandler handler);

    // The backend's time. Devices may be wrong, so it can be made to differ from theirs.
    std::int64_t Now() const;
    std::int64_t clockOffset = 0;
    std::int64_t begin = Now();  // from when on schedules are counted

    // Returns the secret with which this user signs. It is made from his id, so it never changes, and every device gets
    // the same.
    std::string SecretOf(const std::string& userId) const;

    PeerAnswer Answer(const PeerRequest& request, Json& kept) const;

    // The list in `features.json`. While its author has a comma missing there, the last one counts, since an empty one
    // would end all that runs. Null when none was ever readable.
    Json Schedule() const;

private:
    mutable Json lastSchedule;
    std::map<std::string, Handler> handlers;
};

// Reads a file that a person has written into the peer's folder. Returns null when it doesn't exist, and also when it
// can't be read, which is logged.
Json ReadWritten(const std::filesystem::path& file);

// An id that is always the same for the same thing, so that a peer that lost its folder gives each device its own
// again.
std::string IdOf(std::string_view kind, std::string_view name);
// Members of tables below tables, named like "privateSettings.in.coins". Null is a value of its own.
void SetAt(Json& table, std::string_view path, Json value);
void EraseAt(Json& table, std::string_view path);
Json Copy(const Json& value);                         // makes a copy that shares no tables with the original
Json& TableIn(Json& table, std::string_view member);  // an empty one where there is none yet

// An answer that tells of an error.
Json Refuse(int returnCode, std::string_view errorInfo);
// Returns the id of the user who signs in with this account. Empty when nobody is registered with it.
std::string FindUser(const Json& kept, std::string_view accountType, std::string_view externalId);
// Returns the users who are friends of this one.
std::vector<std::string> FriendsOf(const Json& kept, const std::string& userId);

// Whether the social network has given this token to the person with this id, and it is still good.
bool IsSessionOf(const Json& kept, std::string_view personId, std::string_view token, std::int64_t now);

// Keeps under "transactions" whether what an event tells of a payment is true. The game has given the goods by then;
// who forges payments is found here.
void CheckTransaction(const Json& event, const std::string& storeKey, Json& kept);

// Delivers the help desk's letters whose time has come, and sends a push message for each.
void SendLetters(Json& kept, std::int64_t now);

void AddAds(PeerServices& services);
void AddBackup(PeerServices& services);
void AddConfiguration(PeerServices& services);
void AddDevices(PeerServices& services);
void AddLeaderboards(PeerServices& services);
void AddLevelDash(PeerServices& services);
void AddDownloads(PeerServices& services);
void AddEngagementRewards(PeerServices& services);
void AddFeatures(PeerServices& services);
void AddGenericTournaments(PeerServices& services);
void AddOthers(PeerServices& services);
void AddProfiles(PeerServices& services);
void AddPush(PeerServices& services);
void AddReports(PeerServices& services);
void AddSocialNetwork(PeerServices& services);
void AddSupport(PeerServices& services);
void AddTournaments(PeerServices& services);
void AddUserSettings(PeerServices& services);
void AddUsers(PeerServices& services);

// One a line, so that several people can add theirs.
// clang-format off
constexpr void (*allServices[])(PeerServices&) = {
    &AddAds,
    &AddBackup,
    &AddConfiguration,
    &AddDevices,
    &AddDownloads,
    &AddEngagementRewards,
    &AddFeatures,
    &AddGenericTournaments,
    &AddLeaderboards,
    &AddLevelDash,
    &AddOthers,
    &AddProfiles,
    &AddPush,
    &AddReports,
    &AddSocialNetwork,
    &AddSupport,
    &AddTournaments,
    &AddUserSettings,
    &AddUsers,
};
// clang-format on
