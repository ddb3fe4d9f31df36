#pragma once

#include <string>
#include <vector>

#include "runtime/SingletonAsset.h"

// What players read when they collect a present. Resources/FortuneCatSettings.xml holds the messages; each is shown
// once before any comes again.
class FortuneCatSettings final : public SingletonAsset<FortuneCatSettings> {
public:
    static constexpr std::string_view resourcePath = "FortuneCatSettings";
    static void Describe(auto& type) {
        type.template Extends<Asset>().Field("messages", &FortuneCatSettings::messages);
    }

    std::string GetRandomMessage();
    std::string GetRandomMessageLocalized();

    std::vector<std::string> messages;  // English

private:
    std::vector<std::string> currentPool;
};
