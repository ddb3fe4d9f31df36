#include <algorithm>

#include <fmt/format.h>

#include "base/Errors.h"
#include "cloud/sync/AbTests.h"
#include "runtime/Codecs.h"

namespace {

struct Entry {
    std::string key, text;
};

void Collect(const TypeInfo& type, const TypeInfo& owner, std::vector<Entry>& entries);

// The backend's names of the types, which must never change.
std::string NameOfType(const ValueType& type, std::vector<Entry>& entries) {
    using Kind = ValueType::Kind;
    switch (type.kind) {
        case Kind::Boolean:
            return "Boolean";
        case Kind::Integer:
            return type.size == 8 ? "Int64" : "Int32";
        case Kind::Number:
            return type.size == 8 ? "Double" : "Single";
        case Kind::Text:
            return "String";
        case Kind::Custom:
            return "Hashtable";
        case Kind::Optional:
            return NameOfType(static_cast<const OptionalType&>(type).Element(), entries);
        case Kind::List:
            NameOfType(static_cast<const ListType&>(type).Element(), entries);
            return "List`1";
        case Kind::Dictionary:
            return "Dictionary`2";
        case Kind::Record: {
            const TypeInfo& record = static_cast<const RecordType&>(type).Type();
            Collect(record, record, entries);
            return std::string(record.name);
        }
        default:
            return std::string(type.name.substr(type.name.rfind(':') + 1));
    }
}

// The fields of a record, after those of the records in it.
void Collect(const TypeInfo& type, const TypeInfo& owner, std::vector<Entry>& entries) {
    if (type.base) Collect(*type.base, owner, entries);
    for (const Member& member : type.json) {
        const std::string typeName = NameOfType(*member.type, entries);
        entries.push_back({std::string(member.name), fmt::format("{}-{}-{}-", owner.name, member.name, typeName)});
    }
}

}  // namespace

AbTestDefinition AbTestDefinition::Of(const TypeInfo& metaData, std::string displayName, int version,
                                      std::string conversionDescription) {
    std::vector<Entry> entries;
    Collect(metaData, metaData, entries);
    std::ranges::stable_sort(entries, {}, &Entry::key);
    std::string text = std::to_string(version) + displayName;
    for (const Entry& entry : entries) text += entry.text;
    return {std::move(displayName), version, std::move(conversionDescription), Codecs::ToHex(Codecs::Sha256(text))};
}

void AbTestListener::ReportTestConversionEvent() const {
    const auto test = model->GetTestForResponder(*this);
    if (!test) Fail("Trying to report conversion for an Ab Test that is not active");
    model->ReportTestConversionEvent(*test, *this);
}
