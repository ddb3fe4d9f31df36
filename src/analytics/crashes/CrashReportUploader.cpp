/*
 * Posts the stored crash logs to the service, one request for each file. UploadCrashReports
 * doesn't ask IsConnected itself; its callers do so first. A log that fails stays on disk, and the
 * pass goes on with the next one.
 */
#include "analytics/crashes/CrashReportUploader.h"

#include "base/Log.h"
#include "runtime/EngineAccess.h"
#include "runtime/Files.h"

bool CrashReportUploader::IsConnected() const {
    // A crash service on this computer can be reached without a network.
    return !host.empty() && (host.contains("//127.0.0.1") || InternetConnectionStatus().IsConnected());
}

Routine CrashReportUploader::UploadCrashReports(std::shared_ptr<const CrashReportsStore> store) {
    while (isUploading) co_yield NextFrame{};
    // Nothing yields between the loop's last check and this line, so two waiting passes can't both
    // go on. The files are listed only afterwards, without those that the earlier pass has
    // deleted.
    isUploading = true;
    co_yield OnExit{[this] { isUploading = false; }};
    for (const auto& file : store->Enumerate()) {
        const auto crashLog = Files::Read(file);
        if (!crashLog) continue;  // unreadable; the store deletes it when it is too old
        const HttpRequest request{.url = host + "/logs?Api-Version=1.0.0",
                                  .headers = {{"Content-Type", "application/json"},
                                              {"App-Secret", appSecret},
                                              {"Install-ID", plugin->GetInstallId()}},
                                  .text = crashLog};
        EnumeratorResult<PostAnswer> answer;
        co_yield post(request, answer);
        Log::Info("crash log {}: {}", file.filename().string(),
                  answer.value.error.empty() ? "sent" : answer.value.error);
        if (answer.value.error.empty()) Files::Delete(file);
    }
}
