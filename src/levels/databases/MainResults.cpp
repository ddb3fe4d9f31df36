#include "levels/databases/MainResults.h"

#include "runtime/JsonSerializer.h"
#include "runtime/VantrelPlayerPrefs.h"

namespace {

constexpr const char* preference = "mainResults";

}  // namespace

MainResults& MainResults::Instance() {
    static MainResults results;
    return results;
}

std::string MainResults::KeyOf(const LevelProxy& level) { return fmt::format("0_{}", level.HumanNumber() - 1); }

MainResults::MainResults() {
    const Json stored = Json::Parse(VantrelPlayerPrefs::GetSignedString(preference));
    JsonSerializer::FromJson(ValueTypeOf<decltype(results)>(), &results, stored, preference);
}

std::shared_ptr<ILevelAccomplishment> MainResults::Get(const std::string& key, bool createIfNotExisting) {
    const auto found = results.find(key);
    if (found != results.end()) return found->second;
    return createIfNotExisting ? results[key] = std::make_shared<LevelAccomplishment>() : nullptr;
}

void MainResults::Save() const {
    VantrelPlayerPrefs::SetSignedString(preference,
                                        JsonSerializer::ToJson(ValueTypeOf<decltype(results)>(), &results).Write());
}
