#include "cloud/sync/settings/UserSettingsCloudSynchronizer.h"

#include "analytics/ClientErrorEvent.h"
#include "cloud/sync/settings/DocumentForm.h"
#include "runtime/EngineAccess.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "runtime/Random.h"

namespace {

// The player signed in with another account than before, and took its settings, or kept those of this device.
struct LoginSwitchUserEvent {
    std::string newUserId;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"loginSwitchUser"}).Parameter("NewUserId", &LoginSwitchUserEvent::newUserId);
    }
};
struct LoginCancelSwitchUserEvent {
    std::string newUserId;
    static void Describe(auto& type) {
        type.With(AnalyticsEvent{"loginCancelSwitchUser"})
            .Parameter("NewUserId", &LoginCancelSwitchUserEvent::newUserId);
    }
};

// The document of an answer. Null when a part is missing, which the player would lose.
const UserSettingsDTO* DocumentOf(const CloudResponse<UserSettingsResult>& response) {
    const auto& document = response.GetResult().userSettings;
    return document && document->privateSettings.AsTable() && document->publicSettings.AsTable() ? &*document : nullptr;
}

// The backend has looked at the patch and will never take it.
bool IsRefused(int returnCode) {
    return returnCode == ReturnCode::InvalidOrMissingDataInBody || returnCode == ReturnCode::ValidationError;
}

Routine QuitSoon() {
    co_yield FiberHelper::WaitForRealtime(1);
    EngineApplication().Quit();
}

}  // namespace

UserSettingsCloudSynchronizer::UserSettingsCloudSynchronizer(std::shared_ptr<RequestFactory> requestFactory,
                                                             std::shared_ptr<IAccount> given,
                                                             std::shared_ptr<SettingsCompatibility> compatibility,
                                                             std::shared_ptr<IUserSettingsProvider> views,
                                                             std::shared_ptr<ISystemInfo> systemInfo,
                                                             std::shared_ptr<IAnalytics> analytics)
    : requestFactory(std::move(requestFactory)),
      account(std::move(given)),
      compatibility(std::move(compatibility)),
      views(std::move(views)),
      systemInfo(std::move(systemInfo)),
      analytics(std::move(analytics)) {
    subscriptions = {account->loggedIn.Subscribe([this] {
                         if (const Store store = weakStore.lock()) store->SyncUserSettings();
                     }),
                     account->userChanged.Subscribe([this](const std::optional<CloudUser>&) {
                         BeginWithPlayer();
                         this->compatibility->Clear();  // the settings of another account may suit this version
                     })};
}

bool UserSettingsCloudSynchronizer::IsOwnerPresent(const UserSettingsManager& store) const {
    return account->HasValidCloudUser() && account->GetCloudUser()->PlayerId() == store.Owner();
}

// What the backend knew of the player under another id is gone.
void UserSettingsCloudSynchronizer::ForgetFormerDocument(UserSettingsManager& store) const {
    if (!store.CloudSettings() || !IsOwnerPresent(store)) return;
    const std::string& id = account->GetCloudUser()->cloudId;
    if (store.CloudSettings()->userId.value_or(id) != id) store.SetCloudSettings(std::nullopt);
}

void UserSettingsCloudSynchronizer::BeginWithPlayer() {
    BeginSession();
    const Store store = weakStore.lock();
    if (!store) return;
    ForgetFormerDocument(*store);
    store->SetOtherDevices(account->HasValidCloudUser() ? OtherDevices::Awaited : OtherDevices::Heard);
}

void UserSettingsCloudSynchronizer::BeginSession() {
    isSessionNew = true;
    hasDownloadedThisSession = false;
    const Store store = weakStore.lock();
    if (store && account->HasValidCloudUser() && store->GetOtherDevices() == OtherDevices::Heard)
        store->SetOtherDevices(OtherDevices::Unheard);
}

Routine UserSettingsCloudSynchronizer::Synchronize(EnumeratorResult<bool> isSuccessful) {
    const Store store = weakStore.lock();
    if (!store) co_return;
    if (isSynchronizing) {
        while (isSynchronizing) co_yield NextFrame{};
        // One that began in a level was held back there, and knows nothing of how the level has ended. Who couldn't be
        // reached isn't asked again at once.
        const bool hasNews = wasSuccessful && store->AnyLocalChanges();
        if (!isSessionNew && !hasNews) co_return;
    }
    isSynchronizing = true;
    co_yield OnExit{[this] { isSynchronizing = false; }};
    isSuccessful.value = wasSuccessful = false;
    co_yield NextFrame{};
    isSessionNew = false;
    if (!account->HasValidCloudUser()) co_return;
    if (compatibility->IsCompatible()) co_yield SynchronizeOnce(store, isSuccessful);
    if (!isSessionNew && (isSuccessful.value || store->GetOtherDevices() == OtherDevices::Awaited))
        store->SetOtherDevices(isSuccessful.value ? OtherDevices::Heard : OtherDevices::Unheard);
    wasSuccessful = isSuccessful.value;
    if (wasSuccessful) settingsSynced.Raise();
}

Routine UserSettingsCloudSynchronizer::Upload() {
    const Store store = weakStore.lock();
    EnumeratorResult<bool> isSuccessful;
    isSuccessful.value = true;
    const auto isDone = [&] {
        return store->GetOtherDevices() == OtherDevices::Heard && store->Patch().id.empty() &&
               !store->AnyLocalChanges();
    };
    while (isSuccessful.value && store && store->CloudSettings() && IsOwnerPresent(*store) && !isDone()) {
        while (isSynchronizing) co_yield NextFrame{};
        co_yield Synchronize(isSuccessful);
    }
}

Routine UserSettingsCloudSynchronizer::SynchronizeOnce(Store store, EnumeratorResult<bool> isSuccessful) {
    if (store->Owner().empty()) {
        store->Attach(account->GetCloudUser()->PlayerId());
        ForgetFormerDocument(*store);
    }
    if (!store->CloudSettings() || !IsOwnerPresent(*store))
        co_yield DownloadFirstTime(store, isSuccessful);
    else if (!store->Patch().id.empty() || store->AnyLocalChanges())
        co_yield SendPatch(store, isSuccessful);
    else if (!hasDownloadedThisSession)
        co_yield DownloadForSession(store, isSuccessful);
}

UserSettingsCloudSynchronizer::Request UserSettingsCloudSynchronizer::MakePatchRequest(
    const UserSettingsManager& store) const {
    const UserSettingsPatch& patch = store.Patch();
    JsonTable set, unset;
    store.GetChanges(patch.document, set, unset);
    set[PatchPlace()] = patch.id;
    return requestFactory->Make(
        CreateUserSettingsPathRequest,
        {.version = store.CloudSettings()->version, .set = std::move(set), .unset = std::move(unset)},
        RequestPriority::Default);
}

Json UserSettingsCloudSynchronizer::LastPatchIn(const UserSettingsDTO& document) const {
    return document.privateSettings["_patches"][systemInfo->GetDeviceId()];
}

bool UserSettingsCloudSynchronizer::HoldsPatch(const UserSettingsManager& store,
                                               const UserSettingsDTO& document) const {
    return !store.Patch().id.empty() && LastPatchIn(document) == Json(store.Patch().id);
}

Routine UserSettingsCloudSynchronizer::SendPatch(Store store, EnumeratorResult<bool> isSuccessful) {
    Request request;
    for (int attempt = 0; attempt < 2; ++attempt) {
        if (store->Patch().id.empty()) MakePatch(*store);
        co_yield VantrelPlayerPrefs::WaitUntilSaved();
        // Nothing is sent while nothing can be saved, nor when the player has signed out or got another id meanwhile.
        if (!VantrelPlayerPrefs::CanSave() || !IsOwnerPresent(*store) || !store->CloudSettings()) co_return;
        request = MakePatchRequest(*store);
        co_yield request->Execute();
        const auto& response = request->GetResponse();
        const UserSettingsDTO* document = DocumentOf(response);
        if (response.WasSuccessful() && document) {
            store->SetCloudSettings(*document);
            isSuccessful.value = true;
            break;
        }
        if (response.GetReturnCode() != ReturnCode::NotLatestVersion || !document) {
            if (IsRefused(response.GetReturnCode())) store->SetPatch({});
            // The player has deleted his account on another device. The next synchronization makes a new document.
            if (response.GetReturnCode() == ReturnCode::NotFound) store->SetCloudSettings(std::nullopt);
            break;
        }
        if (!MergeWithPatch(*store, *document)) break;
    }
    compatibility->UpdateState(request->GetResponse());
}

Routine UserSettingsCloudSynchronizer::DownloadFirstTime(Store store, EnumeratorResult<bool> isSuccessful) {
    const Request request = requestFactory->Make(CreateUserSettingsGetRequest, {}, RequestPriority::Default);
    co_yield request->Execute();
    const auto& response = request->GetResponse();
    if (response.WasSuccessful()) {
        if (!response.GetResult().userSettings) {
            co_yield Create(store);
        } else if (const UserSettingsDTO* document = DocumentOf(response)) {
            hasDownloadedThisSession = !isSessionNew;
            co_yield TakeDocument(store, *document, isSuccessful);
        }
    }
    compatibility->UpdateState(response);
}

// Sends the first document of a new account. It contains the id of a patch, too, because its answer may get lost like
// any other.
Routine UserSettingsCloudSynchronizer::Create(Store store) {
    if (!IsOwnerPresent(*store) && store->ChangeOwner(account->GetCloudUser()->PlayerId(), nullptr)) {
        co_yield BeginAnew();  // with the game that was kept for him; the next start sends it
        co_return;
    }
    MakePatch(*store);
    const UserSettingsPatch patch = store->Patch();
    co_yield VantrelPlayerPrefs::WaitUntilSaved();
    if (!VantrelPlayerPrefs::CanSave() || !IsOwnerPresent(*store)) co_return;  // or the player has signed out meanwhile
    Json privateSettings = DocumentForm::Write(patch.document.privateSettings);
    privateSettings.Set("_patches", JsonTable{{systemInfo->GetDeviceId(), patch.id}});
    const Request request =
        requestFactory->Make(CreateUserSettingsCreateRequest,
                             {{.privateSettings = std::move(privateSettings),
                               .publicSettings = DocumentForm::Write(patch.document.publicSettings)}},
                             RequestPriority::Default);
    co_yield request->Execute();
    const UserSettingsDTO* document = DocumentOf(request->GetResponse());
    if (!request->GetResponse().WasSuccessful() || !document) co_return;
    store->SetCloudSettings(*document);
}

Routine UserSettingsCloudSynchronizer::TakeDocument(Store store, UserSettingsDTO document,
                                                    EnumeratorResult<bool> isSuccessful) {
    if (IsOwnerPresent(*store)) {
        isSuccessful.value = MergeWithPatch(*store, document);
    } else {
        co_yield SwitchUser(store, document);
        isSuccessful.value = true;
    }
}

Routine UserSettingsCloudSynchronizer::DownloadForSession(Store store, EnumeratorResult<bool> isSuccessful) {
    const Request request = requestFactory->Make(CreateUserSettingsGetRequest, {}, RequestPriority::Default);
    co_yield request->Execute();
    const UserSettingsDTO* document = DocumentOf(request->GetResponse());
    if (!request->GetResponse().WasSuccessful() || !document) co_return;
    hasDownloadedThisSession = !isSessionNew;
    isSuccessful.value = Merge(*store, *document);
}

// The player decides between the settings of this device and those of the account that he has signed in with.
Routine UserSettingsCloudSynchronizer::SwitchUser(Store store, UserSettingsDTO document) {
    const std::string userId = account->GetCloudUser()->cloudId;
    EnumeratorResult<LoginPickResult> choice;
    co_yield views->ChooseUserSettingsForUserSwitch(store->GetPrivateSettings(), document.privateSettings, choice);
    if (choice.value == LoginPickResult::Cancel) {
        co_yield account->DoLogout({}, {.silentLogout = true, .logoutEverywhere = false});
        analytics->LogEvent(LoginCancelSwitchUserEvent{userId});
        co_return;
    }
    if (!account->HasValidCloudUser() || account->GetCloudUser()->cloudId != userId) co_return;
    if (store->ChangeOwner(account->GetCloudUser()->PlayerId(), &document)) {
        ForgetFormerDocument(*store);
        MergeWithPatch(*store, document);
    }
    analytics->LogEvent(LoginSwitchUserEvent{userId});
    co_yield BeginAnew();
}

// Ends the program, whose screens and events still know the game of the player before.
Routine UserSettingsCloudSynchronizer::BeginAnew() {
    // Raised now, since the player may quit the game before he has read the message that follows.
    settingsSynced.Raise();
    VantrelPlayerPrefs::Save();
    co_yield views->ShowApplicationQuitView();
    FiberCtrl::Pool().Run(QuitSoon());
}

bool UserSettingsCloudSynchronizer::Merge(UserSettingsManager& store, const UserSettingsDTO& document) {
    // An older backup of the backend was restored. What it lacks was lost there, and not spent by the player.
    if (store.CloudSettings() && document.version < store.CloudSettings()->version)
        store.SetCloudSettings(std::nullopt);
    const std::string problem = store.MergeLocalWithData(document);
    if (!problem.empty()) analytics->LogEvent(ClientErrorEvent::Here("UserSettingsMergeFailed", problem));
    return problem.empty();
}

// Merges the document with the changes of this device. If it contains the last patch, only what was changed after that
// patch is merged.
bool UserSettingsCloudSynchronizer::MergeWithPatch(UserSettingsManager& store, const UserSettingsDTO& document) {
    if (HoldsPatch(store, document))
        store.SetCloudSettings(store.Patch().document);
    else if (store.CloudSettings() && store.AnyLocalChanges() &&
             LastPatchIn(document) != LastPatchIn(*store.CloudSettings()))
        // Our file is an old copy, whose changes the document may contain already.
        store.SetCloudSettings(std::nullopt);
    return Merge(store, document);
}

// Once the patch is saved, the next start knows it and has the settings that it leads to, whatever happens to the
// program.
void UserSettingsCloudSynchronizer::MakePatch(UserSettingsManager& store) {
    store.SetPatch({MakeGuid(), store.GetLocalDocument()});
}
