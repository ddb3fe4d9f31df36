#pragma once

#include <functional>
#include <memory>
#include <string>

#include "boot/ConstantsProvider.h"
#include "cloud/client/WebClient.h"
#include "platform/SystemInfo.h"

// The way to the backup service: a packed document in a signed form.
class BackupService {
public:
    BackupService(const IConstantsProvider& constants, std::shared_ptr<ISystemInfo> systemInfo,
                  std::shared_ptr<IWebClient> webClient);

    // Says what went wrong; an empty text when all went well.
    void Backup(const std::string& document, std::function<void(const std::string& problem)> answered);
    // The signature of the packed document.
    std::string Sign(const std::string& packed) const;

private:
    std::string url, gameId, secret;
    std::shared_ptr<ISystemInfo> systemInfo;
    std::shared_ptr<IWebClient> webClient;
};
