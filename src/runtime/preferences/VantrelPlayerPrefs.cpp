#include "runtime/VantrelPlayerPrefs.h"

#include <future>
#include <map>
#include <optional>
#include <unordered_map>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/app/Time.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/Json.h"

namespace {

constexpr std::size_t signatureLength = 64, hashLength = 32;

struct Store {
    std::map<std::string, Json, std::less<>> values;  // by hashed name
    std::unordered_map<std::string, std::string> hashes;
    std::optional<std::string> secret = "";
    std::filesystem::path file;
    bool isChanged = false;
    double nextSave = 0;
    std::future<bool> writing;  // whether it worked
};
Store store;

const std::string& HashName(std::string_view name) {
    std::string& hash = store.hashes[std::string(name)];
    if (hash.empty()) hash = Codecs::ToHex(Codecs::Md5(name));
    return hash;
}

const Json* Find(std::string_view name) {
    const auto found = store.values.find(HashName(name));
    return found == store.values.end() ? nullptr : &found->second;
}

void Put(std::string_view name, Json value) {
    store.values[HashName(name)] = std::move(value);
    store.isChanged = true;
}

std::string Sign(std::string_view value, std::string_view name) {
    if (!store.secret) Fail("the preference '{}' is signed, and there is no game secret yet", name);
    return Codecs::ToHex(Codecs::HmacSha256(*store.secret, std::string(value).append(name)));
}

// One entry a line, "hash value", so that a damaged one takes no other with it.
void Read(std::string_view text) {
    int damaged = 0;
    for (const std::string_view line : Text::Split(text, '\n')) {
        if (line.empty()) continue;
        const bool isEntry = line.size() > hashLength + 1 && line[hashLength] == ' ';
        Json value = isEntry ? Json::Parse(line.substr(hashLength + 1)) : Json();
        if (value.IsNull())
            ++damaged;
        else
            store.values[std::string(line.substr(0, hashLength))] = std::move(value);
    }
    if (damaged > 0) Log::Warning("'{}': {} damaged entries were left out", store.file.string(), damaged);
}

// The disk may take its time, the game doesn't wait for it.
void StartWriting() {
    std::string text;
    for (const auto& [hash, value] : store.values) text.append(hash).append(" ").append(value.Write()).append("\n");
    store.isChanged = false;
    store.nextSave = Time::RealTime() + 1;
    store.writing = std::async(std::launch::async,
                               [file = store.file, text = std::move(text)] { return Files::Write(file, text, true); });
}

void FinishWriting() {
    if (!store.writing.valid() || store.writing.get()) return;
    store.isChanged = true;
    store.nextSave = Time::RealTime() + 10;
}

bool IsWriting() {
    return store.writing.valid() && store.writing.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

// Writes soon after a change, and when the game may be about to end.
class PreferencesWriter final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void LateUpdate() override {
        if (IsWriting()) return;
        FinishWriting();
        if (store.isChanged && Time::RealTime() >= store.nextSave) StartWriting();
    }
    void ApplicationPaused(bool isPaused) override {
        if (isPaused) VantrelPlayerPrefs::Save();
    }
    void ApplicationQuits() override { VantrelPlayerPrefs::Save(); }
};

}  // namespace

void VantrelPlayerPrefs::Open(const std::filesystem::path& file) {
    FinishWriting();
    store.file = file;
    store.secret.reset();
    store.values.clear();
    store.isChanged = false;
    store.nextSave = 0;
    Read(Files::Read(file).value_or(""));
    SceneObject& object = SceneObject::Create("Preferences");
    object.SurviveSceneChanges();
    object.Add<PreferencesWriter>();
}

void VantrelPlayerPrefs::SetGameSecret(std::string secret) { store.secret = std::move(secret); }

void VantrelPlayerPrefs::Save() {
    FinishWriting();
    if (!store.isChanged || store.file.empty()) return;
    StartWriting();
    FinishWriting();
}

bool VantrelPlayerPrefs::HasKey(std::string_view name) { return Find(name); }
void VantrelPlayerPrefs::DeleteKey(std::string_view name) { store.isChanged |= store.values.erase(HashName(name)) > 0; }
void VantrelPlayerPrefs::DeleteAll() {
    store.isChanged |= !store.values.empty();
    store.values.clear();
}

void VantrelPlayerPrefs::SetInt(std::string_view name, int value) { Put(name, value); }
int VantrelPlayerPrefs::GetInt(std::string_view name, int defaultValue) {
    const Json* value = Find(name);
    return value ? static_cast<int>(value->AsInteger().value_or(defaultValue)) : defaultValue;
}

void VantrelPlayerPrefs::SetBool(std::string_view name, bool value) { SetInt(name, value ? 1 : 0); }
bool VantrelPlayerPrefs::GetBool(std::string_view name, bool defaultValue) {
    return GetInt(name, defaultValue ? 1 : 0) == 1;
}

void VantrelPlayerPrefs::SetFloat(std::string_view name, float value) { Put(name, value); }
float VantrelPlayerPrefs::GetFloat(std::string_view name, float defaultValue) {
    const Json* value = Find(name);
    return value ? static_cast<float>(value->AsNumber().value_or(defaultValue)) : defaultValue;
}

void VantrelPlayerPrefs::SetString(std::string_view name, std::string value) { Put(name, std::move(value)); }
std::string VantrelPlayerPrefs::GetString(std::string_view name, std::string defaultValue) {
    const Json* value = Find(name);
    return value && value->AsText() ? *value->AsText() : defaultValue;
}

void VantrelPlayerPrefs::SetSignedString(std::string_view name, std::string value) {
    const std::string signature = Sign(value, name);
    SetString(name, std::move(value) + signature);
}

std::string VantrelPlayerPrefs::GetSignedString(std::string_view name, std::string defaultValue) {
    std::string stored = GetString(name);
    if (stored.size() < signatureLength) return defaultValue;
    const std::string signature = stored.substr(stored.size() - signatureLength);
    stored.resize(stored.size() - signatureLength);
    if (Sign(stored, name) == signature) return stored;
    Log::Warning("the preference '{}' was changed from outside, and is forgotten", name);
    DeleteKey(name);
    return defaultValue;
}
