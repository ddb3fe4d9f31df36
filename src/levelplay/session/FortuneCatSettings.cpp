#include "levelplay/session/FortuneCatSettings.h"

#include "platform/L.h"
#include "runtime/Random.h"

std::string FortuneCatSettings::GetRandomMessage() {
    if (currentPool.empty()) {
        currentPool = messages;
        Shuffle(currentPool);
    }
    if (currentPool.empty()) return {};
    std::string message = std::move(currentPool.back());
    currentPool.pop_back();
    return message;
}

std::string FortuneCatSettings::GetRandomMessageLocalized() {
    const std::string message = GetRandomMessage();
    return message.empty() ? message : L::Get(message);
}
