#pragma once

#include <functional>
#include <memory>
#include <string>

#include "boot/ConstantsProvider.h"
#include "cloud/client/WebClient.h"
#include "platform/SystemInfo.h"

// Sends a copy to the backup service, as a packed and signed document.
class BackupService {
public:
    BackupService(const IConstantsProvider& constants, std::shared_ptr<ISystemInfo> systemInfo,
                  std::shared_ptr<IWebClient> webClient);

    // The result says what went wrong; it is empty when all went well.
    void Backup(const std::string& document, std::function<void(const std::string& problem)> answered);
    // The signature of the packed document.
    std::string Sign(const std::string& packed) const;

private:
    std::string url, gameId, secret;
    std::shared_ptr<ISystemInfo> systemInfo;
    std::shared_ptr<IWebClient> webClient;
};
