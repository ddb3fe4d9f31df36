#pragma once

#include <optional>
#include <string>
#include <vector>

#include "inventory/IInventoryManager.h"

// What may be sent with a letter, for the program with which the support writes.
struct AttachmentData {
    std::string gameEnum, name, description;  // the first is the item's id
    int displayGroup = 0;
    std::optional<std::string> displayGroupName;
    int maxAmount = 500;
    std::string type = "number";  // "time" is counted in seconds

    static void Describe(auto& type) {
        type.Json("gameEnum", &AttachmentData::gameEnum)
            .Json("name", &AttachmentData::name)
            .Json("description", &AttachmentData::description);
        type.Json("displayGroup", &AttachmentData::displayGroup)
            .Json("displayGroupName", &AttachmentData::displayGroupName)
            .Json("maxAmount", &AttachmentData::maxAmount)
            .Json("type", &AttachmentData::type);
    }
};

// All that the game can give: JsonSerializer::Encode makes the list for that program.
std::vector<AttachmentData> ListAttachments(const IInventoryManager& inventory);
