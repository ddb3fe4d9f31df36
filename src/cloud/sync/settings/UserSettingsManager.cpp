#include "cloud/sync/UserSettingsManager.h"

#include <algorithm>

#include "base/TypeRegistry.h"
#include "cloud/sync/settings/DocumentForm.h"
#include "runtime/Codecs.h"
#include "runtime/FiberCtrl.h"
#include "runtime/HashtableDifference.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

UserSettingsManager* current = nullptr;

constexpr std::string_view privateName = "UserSettingsManagerLocalPrivateUserSettings",
                           publicName = "UserSettingsManagerLocalPublicUserSettings",
                           cloudName = "UserSettingsManagerCachedCloudUserSettings", patchName = "UserSettingsPatch",
                           basisMember = "_basis";

// A game whose owner has left.
struct KeptGame {
    Json privateSettings, publicSettings;
    std::optional<UserSettingsDTO> cloudSettings;
    UserSettingsPatch patch;
    bool isKnown = false;  // his account had all of it
    static void Describe(auto& type) {
        type.Json("private", &KeptGame::privateSettings).Json("public", &KeptGame::publicSettings);
        type.Json("cloud", &KeptGame::cloudSettings).Json("patch", &KeptGame::patch);
        type.Json("known", &KeptGame::isKnown);
    }
};
std::string PlaceOf(const std::string& player) { return "UserSettingsOf " + player; }
std::optional<KeptGame> TakeKeptGame(const std::string& player) {
    auto game = JsonSerializer::Decode<KeptGame>(VantrelPlayerPrefs::GetSecuredString(PlaceOf(player)));
    VantrelPlayerPrefs::DeleteKey(PlaceOf(player));
    return game;
}

std::string ReadBasis() {
    return Codecs::ToHex(
        Codecs::Md5(VantrelPlayerPrefs::GetSecuredString(cloudName) + VantrelPlayerPrefs::GetSecuredString(patchName)));
}

const Json& PartOf(const UserSettingsDTO& document, bool isPublic) {
    return isPublic ? document.publicSettings : document.privateSettings;
}
const Json& PartOf(const UserSettingsDTO& document, const SettingsProvider& provider) {
    return PartOf(document, provider.isPublic)[provider.name];
}

std::shared_ptr<void> Read(const SettingsProvider& provider, const Json& json) {
    std::shared_ptr<void> state(provider.make(), provider.destroy);
    if (json.AsTable()) JsonSerializer::FromJson(provider.valueType(), state.get(), json, provider.name);
    return state;
}

// The members of a table from the backend that this version of the game knows. The others belong to another version.
Json KnownOf(const Json& cloud, const Json& local) {
    std::vector<JsonTable::Entry> known;
    if (cloud.AsTable()) {
        std::ranges::copy_if(*cloud.AsTable(), std::back_inserter(known), [&](const JsonTable::Entry& entry) {
            return local.AsTable() && local.AsTable()->Contains(entry.key);
        });
    }
    return JsonTable(std::move(known));
}

// Settings that an older version of the game has saved, together with the states that it didn't know.
Json Complete(const Json& saved, const Json& cloud) {
    if (!saved.AsTable() || !cloud.AsTable()) return saved;
    JsonTable all = *cloud.AsTable();
    for (const auto& [name, state] : *saved.AsTable()) all[name] = state;
    return all;
}

// What the backend knows of settings, and what it should know.
struct Comparison {
    Comparison(const Json& cloud, const Json& local)
        : old(DocumentForm::Changeable(KnownOf(cloud, local))), newer(DocumentForm::Write(local)) {}
    bool IsAnyDifferent() const { return HashtableDifference::AnyDifference(old, newer); }
    Json old, newer;
};

}  // namespace

const SettingsProvider& IUserSettings::ProviderOf(const TypeInfo& type) {
    const SettingsProvider* provider = type.FindOwn<SettingsProvider>();
    if (!provider) Fail("{} is no state: it has no SettingsProvider", type.fullName);
    return *provider;
}

UserSettingsManager::UserSettingsManager(int dataVersion, std::shared_ptr<IFriendsCache> friendsCache,
                                         std::shared_ptr<IUserSettingsCloudSynchronizer> given,
                                         UserSettingsInitializationData initialization)
    : dataVersion(dataVersion),
      friendsCache(std::move(friendsCache)),
      synchronizer(given),
      initialization(std::move(initialization)) {
    current = this;
    for (const TypeInfo* type : TypeRegistry::With<SettingsProvider>()) {
        const SettingsProvider& provider = ProviderOf(*type);
        states.push_back({type, &provider, Read(provider, {})});
    }
    Load();
    if (given) synced = given->settingsSynced.Subscribe([this] { settingsSynced.Raise(); });
}

UserSettingsManager::~UserSettingsManager() {
    if (current == this) current = nullptr;
}

UserSettingsManager& UserSettingsManager::Instance() {
    if (!current) Fail("the user settings don't exist yet");
    return *current;
}

void UserSettingsManager::Load() {
    const Json privateSettings = Json::Parse(VantrelPlayerPrefs::GetSecuredString(privateName));
    const Json publicSettings = Json::Parse(VantrelPlayerPrefs::GetSecuredString(publicName));
    const std::string stored = ReadBasis();
    const auto fits = [&](const Json& settings) {
        const bool isOfGameBefore = settings.AsTable() && settings[basisMember].IsNull();
        return isOfGameBefore || settings[basisMember] == Json(stored);
    };
    // If the stored settings belong to another basis, there is no basis until they are joined with the backend's.
    if (fits(privateSettings) && fits(publicSettings)) {
        basis = stored;
        cloudSettings = JsonSerializer::Decode<UserSettingsDTO>(VantrelPlayerPrefs::GetSecuredString(cloudName));
        patch = JsonSerializer::Decode<UserSettingsPatch>(VantrelPlayerPrefs::GetSecuredString(patchName))
                    .value_or(UserSettingsPatch());
    }
    if (privateSettings.AsTable() || publicSettings.AsTable()) {
        SetSettings(privateSettings, publicSettings, cloudSettings.value_or(UserSettingsDTO()));
    }
    if (!privateSettings.AsTable() && initialization.defaultSettingsHandler)
        initialization.defaultSettingsHandler(*this);
}

void* UserSettingsManager::GetState(const TypeInfo& type) {
    const auto found = std::ranges::find(states, &type, &State::type);
    if (found == states.end())
        Fail("{} isn't among the registered states: the list of types of its room has to name it", type.fullName);
    return found->value.get();
}

Json UserSettingsManager::GetFriendState(const TypeInfo& type, const CloudUser& user) const {
    const SettingsProvider& provider = ProviderOf(type);
    if (!provider.isPublic || !friendsCache) return {};
    const auto& friends = friendsCache->GetFriendsSettings();
    const auto found = std::ranges::find(friends, user.cloudId, &UserSettingsForCloudUser::cloudId);
    return found == friends.end() ? Json() : found->publicSettings[provider.name];
}

Json UserSettingsManager::ToTable(bool isPublic) const {
    JsonTable table{{"_settingsVersion", dataVersion}};
    for (const State& state : states) {
        if (state.provider->isPublic == isPublic)
            table[state.provider->name] = JsonSerializer::ToJson(state.provider->valueType(), state.value.get());
    }
    return table;
}

// Returns a copy: the document is kept as it came.
UserSettingsDTO UserSettingsManager::Convert(const Json& privateSettings, const Json& publicSettings) const {
    UserSettingsDTO document{.privateSettings = DocumentForm::Read(privateSettings),
                             .publicSettings = DocumentForm::Read(publicSettings)};
    if (initialization.versionConverter)
        initialization.versionConverter(document.privateSettings, document.publicSettings);
    return document;
}

void UserSettingsManager::SetSettings(const Json& privateSettings, const Json& publicSettings,
                                      const UserSettingsDTO& cloud) {
    const UserSettingsDTO document =
        Convert(Complete(privateSettings, cloud.privateSettings), Complete(publicSettings, cloud.publicSettings));
    for (State& state : states)
        state.provider->valueType().Copy(state.value.get(),
                                         Read(*state.provider, PartOf(document, *state.provider)).get());
}

// Half merged settings aren't saved: if the game ended then, the next start would merge the other half once more.
void UserSettingsManager::SaveLocalSettings() {
    if (isMerging) return;
    Store();
    settingsSaved.Raise();
}

void UserSettingsManager::Store() {
    for (const bool isPublic : {false, true}) {
        Json settings = ToTable(isPublic);
        settings.Set(basisMember, basis);
        VantrelPlayerPrefs::SetSecuredString(isPublic ? publicName : privateName, settings.Write());
    }
}

// Keeps the game for its owner's return, also when the backend knows all of it: it may have forgotten him by then.
void UserSettingsManager::KeepForOwner() {
    if (Owner().empty()) return;
    const bool isKnown = cloudSettings && patch.id.empty() && !AnyLocalChanges();
    const KeptGame game{GetPrivateSettings(), GetPublicSettings(), cloudSettings, patch, isKnown};
    VantrelPlayerPrefs::SetSecuredString(PlaceOf(Owner()), JsonSerializer::Encode(game));
}

void UserSettingsManager::Attach(const std::string& player) {
    SetOwner(player);
    auto game = TakeKeptGame(player);
    if (!game) return;
    if (MergeLocalWithData({.privateSettings = game->privateSettings, .publicSettings = game->publicSettings}).empty())
        SetBasis(std::move(game->cloudSettings), std::move(game->patch));
}

bool UserSettingsManager::ChangeOwner(const std::string& player, const UserSettingsDTO* document) {
    KeepForOwner();
    auto game = TakeKeptGame(player);
    // The same account has gone on with it. Joining them would bring back the lives that he has lost since.
    if (game && game->isKnown && document && document->userId == game->cloudSettings->userId) game.reset();
    const bool isKept = game.has_value();
    if (!game && document) game = {document->privateSettings, document->publicSettings, *document, {}};
    if (game) {
        SetSettings(game->privateSettings, game->publicSettings, game->cloudSettings.value_or(UserSettingsDTO()));
    } else {
        game.emplace();
        for (State& state : states) state.provider->leavePaid(state.value.get());
    }
    SetOwner(player);
    SetBasis(std::move(game->cloudSettings), std::move(game->patch));
    settingsSaved.Raise();
    return isKept;
}

void UserSettingsManager::ForgetPlayer(const std::string& player) {
    VantrelPlayerPrefs::DeleteKey(PlaceOf(player));
    if (player != Owner()) return;
    owner.Set({{}, owner->former + CloudUser::MarkOf(player)});
    SetBasis({}, {});
}

bool UserSettingsManager::Restore(const Json& document) {
    const Json &privateSettings = document["privateSettings"], &publicSettings = document["publicSettings"];
    if (!privateSettings.AsTable() || !publicSettings.AsTable()) return false;
    const UserSettingsDTO former = GetLocalDocument();
    SetSettings(privateSettings, publicSettings);
    for (State& state : states)
        state.provider->keepPaid(state.value.get(), Read(*state.provider, PartOf(former, *state.provider)).get());
    SaveLocalSettings();
    return true;
}

void UserSettingsManager::SyncUserSettings() { FiberCtrl::Pool().Run(SyncUserSettingsAndWaitForFinish()); }

Routine UserSettingsManager::SyncUserSettingsAndWaitForFinish() {
    const auto present = synchronizer.lock();
    return present ? present->Synchronize(EnumeratorResult<bool>()) : Routine();
}

void UserSettingsManager::SetBasis(std::optional<UserSettingsDTO> document, UserSettingsPatch made) {
    cloudSettings = std::move(document);
    patch = std::move(made);
    VantrelPlayerPrefs::SetSecuredString(cloudName, cloudSettings ? JsonSerializer::Encode(*cloudSettings) : "");
    if (patch.id.empty())
        VantrelPlayerPrefs::DeleteKey(patchName);
    else
        VantrelPlayerPrefs::SetSecuredString(patchName, JsonSerializer::Encode(patch));
    basis = ReadBasis();
    Store();
}

bool UserSettingsManager::AnyLocalChanges() const {
    return cloudSettings && (Comparison(cloudSettings->publicSettings, GetPublicSettings()).IsAnyDifferent() ||
                             Comparison(cloudSettings->privateSettings, GetPrivateSettings()).IsAnyDifferent());
}

UserSettingsDTO UserSettingsManager::GetLocalDocument() const {
    UserSettingsDTO document = cloudSettings.value_or(UserSettingsDTO());
    document.privateSettings = GetPrivateSettings();
    document.publicSettings = GetPublicSettings();
    return document;
}

void UserSettingsManager::GetChanges(const UserSettingsDTO& document, JsonTable& valuesToSet,
                                     JsonTable& valuesToUnset) const {
    const UserSettingsDTO cloud = cloudSettings.value_or(UserSettingsDTO());
    for (const bool isPublic : {false, true}) {
        const Comparison part(PartOf(cloud, isPublic), PartOf(document, isPublic));
        HashtableDifference::CollectDiffPaths(part.old, part.newer, isPublic ? "publicSettings." : "privateSettings.",
                                              valuesToSet, valuesToUnset);
    }
}

void UserSettingsManager::Merge(State& state, const Json& newest, const Json& last) {
    if (!newest.AsTable()) return;
    const SettingsProvider& provider = *state.provider;
    provider.merge(state.value.get(), Read(provider, newest).get(),
                   last.AsTable() ? Read(provider, last).get() : nullptr);
}

bool UserSettingsManager::IsReady(const State& state, const std::vector<const TypeInfo*>& merged) const {
    return std::ranges::all_of(state.provider->mergeDependencies, [&](auto dependency) {
        return std::ranges::find(merged, &dependency()) != merged.end();
    });
}

void UserSettingsManager::MergeAll(const UserSettingsDTO& newest, const UserSettingsDTO& last) {
    std::vector<const TypeInfo*> merged;
    for (bool isMoving = true; std::exchange(isMoving, false);) {
        for (State& state : states) {
            if (std::ranges::find(merged, state.type) != merged.end() || !IsReady(state, merged)) continue;
            Merge(state, PartOf(newest, *state.provider), PartOf(last, *state.provider));
            merged.push_back(state.type);
            isMoving = true;
        }
    }
}

std::string UserSettingsManager::MergeLocalWithData(const UserSettingsDTO& newest) {
    const UserSettingsDTO before = GetLocalDocument();
    isMerging = true;
    try {
        const UserSettingsDTO last = cloudSettings.value_or(UserSettingsDTO());
        MergeAll(Convert(newest.privateSettings, newest.publicSettings),
                 Convert(last.privateSettings, last.publicSettings));
    } catch (const std::exception& error) {
        // Takes the merge back. Otherwise the next merge would add once more what this one has added.
        SetSettings(before.privateSettings, before.publicSettings);
        isMerging = false;
        return error.what();
    }
    isMerging = false;
    SetCloudSettings(newest);
    settingsSaved.Raise();
    return {};
}
