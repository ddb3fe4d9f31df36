#pragma once

#include <memory>
#include <string>

#include "analytics/CrashReporting.h"
#include "analytics/Posting.h"

// Brings the stored crash logs to the crash service, one after another. The newest is the first: where the game breaks
// at each start, there isn't time for more. Those that it takes are deleted; the others are offered again at the next
// start.
class CrashReportUploader final : public std::enable_shared_from_this<CrashReportUploader> {
public:
    // Without an address there is no service, and nothing is sent.
    CrashReportUploader(std::string host, std::string appSecret, std::shared_ptr<ICrashReporterPlugin> plugin,
                        Post post = PostOverNetwork)
        : host(std::move(host)), appSecret(std::move(appSecret)), plugin(std::move(plugin)), post(std::move(post)) {}

    bool IsConnected() const;
    // A second pass waits for the first one.
    Routine UploadCrashReports(std::shared_ptr<const CrashReportsStore> store);

private:
    std::string host, appSecret;
    std::shared_ptr<ICrashReporterPlugin> plugin;
    Post post;
    bool isUploading = false;
};
