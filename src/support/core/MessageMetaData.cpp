#include "support/core/MessageMetaData.h"

#include "platform/SystemInfo.h"

namespace UserSupport {

Json CreateMetaData(const IAccount& account, const IUserSettings& settings, const IMainProgression& progression,
                    const InAppPurchase::IUser& payingUser, bool isHisGameHere) {
    const SystemInfo device;
    JsonTable data{{"Version", device.GetVersionName() + "-" + device.GetVersionCode()},
                   {"DeviceID", device.GetDeviceId()},
                   {"DeviceType", device.GetDeviceType()},
                   {"DeviceModel", device.GetModel()},
                   {"DeviceManufacturer", device.GetManufacturer()},
                   {"DeviceOperatingSystem", device.Facts().operatingSystem},
                   {"DeviceLanguage", device.GetSystemLanguage()}};
    if (const auto external = account.GetExternalUser(); external && account.IsUserLoggedIn()) {
        data["DisplayName"] = external->displayName;
        data["ExternalAccountID"] = external->id;
        data["AccountType"] = external->accountType;
        if (!external->email.empty()) data["Email"] = external->email;
    }
    if (const auto& cloudDevice = account.GetCloudDevice()) data["VantrelDeviceID"] = cloudDevice->cloudId;
    if (const auto& user = account.GetCloudUser()) data["VantrelUserID"] = user->cloudId;
    if (!isHisGameHere) return data;
    data["UserIsPaying"] = payingUser.IsPayingUser() ? "True" : "False";
    data["userSettings"] = Json(JsonTable{{"privateSettings", settings.GetPrivateSettings()},
                                          {"publicSettings", settings.GetPublicSettings()}})
                               .Write();
    data["customData"] =
        Json(JsonTable{{"FarthestCompletedLevelHumanNumber", progression.GetFarthestCompletedLevelHumanNumber()}})
            .Write();
    return data;
}

}  // namespace UserSupport
