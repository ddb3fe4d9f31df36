/*
 * Packs a settings document, signs it, posts it as a form with a file and turns the response into
 * a problem text that is empty on success. The packed bytes are made once and used for both the
 * signature and the file, so the two belong together.
 */
#include "cloud/backup/upload/BackupService.h"

#include "base/Log.h"
#include "runtime/Codecs.h"
#include "runtime/Json.h"

namespace {

std::string ProblemOf(const HttpResponse& response) {
    if (response.wasNetworkError) return "Connection seems to be unstable";
    // The status comes before the body, as the body of a failed request needn't be JSON.
    if (response.HasFailed()) return fmt::format("status {}: {}", response.statusCode, response.body);
    const Json answer = Json::Parse(response.body);
    if (!answer.AsTable()) return fmt::format("Invalid response body with status code {}", response.statusCode);
    constexpr int badRequest = 10, unauthorized = -7;
    // A table without a returnCode counts as 0 and so as success. Codes 10 and -7 give the whole
    // body as the problem; another one, say 3, is logged and still counts as success.
    const auto code = answer["returnCode"].AsInteger().value_or(0);
    if (code == badRequest || code == unauthorized) return response.body;
    if (code != 0) Log::Warning("Backup returnCode {} is not being handled", code);
    return {};
}

}  // namespace

BackupService::BackupService(const IConstantsProvider& constants, std::shared_ptr<ISystemInfo> systemInfo,
                             std::shared_ptr<IWebClient> webClient)
    : url(constants.GetConstantValue("USER_SETTINGS_BACKUP_URL") + "/save"),
      gameId(constants.GetConstantValue("GAME_ID")),
      secret(constants.GetConstantValue("HMAC_SIGNATURE_SECRET")),
      systemInfo(std::move(systemInfo)),
      webClient(std::move(webClient)) {}

std::string BackupService::Sign(const std::string& packed) const {
    // The signature covers this JSON text, which isn't sent itself. A changed field name or value
    // gives another signature, so the receiver must build exactly the same text.
    const Json request(JsonTable{
        {"deviceUid", systemInfo->GetDeviceId()}, {"game", gameId}, {"userSettings", Codecs::ToBase64(packed)}});
    return Codecs::ToHex(Codecs::HmacSha256(secret, request.Write()));
}

void BackupService::Backup(const std::string& document, std::function<void(const std::string& problem)> answered) {
    const std::string packed = Codecs::Gzip(document);
    webClient->Send({.url = url,
                     .headers = {{"x-vantrel-backup-signature", Sign(packed)}},
                     .form = {{"deviceUid", systemInfo->GetDeviceId()}, {"game", gameId}},
                     .file = HttpRequest::File{"userSettings", "userSettings.gzip", "application/gzip", packed}},
                    [answered = std::move(answered)](const HttpResponse& response) { answered(ProblemOf(response)); });
}
