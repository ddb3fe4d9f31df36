#include "cloud/sync/settings/DocumentForm.h"

#include "base/Text.h"

namespace {

// The signs with a meaning of their own, and what stands for them at the backend.
constexpr std::pair<std::string_view, std::string_view> signs[] = {{".", "\uff0e"}, {"$", "\uff04"}};

// Copies settings with other names. If two get the same, the last one counts, which is that with the signs of the
// backend. Unless everything is kept, what has no name or no members is left out, and a table becomes null when no path
// leads to one of its members.
Json Rename(const Json& value, std::string (*rename)(std::string name), bool keepsAll) {
    if (const Json::List* list = value.AsList()) {
        Json::List copy;
        for (const Json& element : *list) copy.push_back(Rename(element, rename, keepsAll));
        return copy;
    }
    if (!value.AsTable()) return value;
    std::vector<JsonTable::Entry> members;
    for (const auto& [name, member] : *value.AsTable()) {
        JsonTable::Entry entry{rename(name), Rename(member, rename, keepsAll)};
        if (!keepsAll && entry.key.find_first_of(".$") != std::string::npos) return {};
        const bool isEmpty = entry.key.empty() || (entry.value.AsTable() && entry.value.AsTable()->Count() == 0);
        if (keepsAll || !isEmpty) members.push_back(std::move(entry));
    }
    return JsonTable(std::move(members));
}

}  // namespace

Json DocumentForm::Write(const Json& settings) {
    const auto rename = [](std::string name) {
        for (const auto& [here, there] : signs) name = Text::Replace(name, here, there);
        return name;
    };
    return Rename(settings, rename, false);
}

Json DocumentForm::Read(const Json& document) {
    const auto rename = [](std::string name) {
        for (const auto& [here, there] : signs) name = Text::Replace(name, there, here);
        return name;
    };
    return Rename(document, rename, true);
}

Json DocumentForm::Changeable(const Json& document) {
    return Rename(document, [](std::string name) { return name; }, false);
}
