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
#include "engine/scene/Scene.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/Json.h"

namespace {

constexpr std::size_t signatureLength = 64, hashLength = 32;

using Values = std::map<std::string, Json, std::less<>>;  // by hashed name

struct Store {
    Values values;
    Values older;  // from the copy beside the file; used in place of entries that are damaged in the file
    std::unordered_map<std::string, std::string> hashes;
    std::optional<std::string> secret = "";
    std::filesystem::path file;  // empty: everything stays in memory
    bool isChanged = false, canSave = true;
    bool isDamaged = false;  // whether the file is damaged; it must not replace its copy then
    double nextSave = 0;
    std::future<bool> writing;  // gives whether the file could be written
    int begun = 0, safe = 0;    // the numbers of the last write that was begun, and of the last one that has succeeded
};
Store store;

const std::string& HashName(std::string_view name) {
    std::string& hash = store.hashes[std::string(name)];
    if (hash.empty()) hash = Codecs::ToHex(Codecs::Md5(name));
    return hash;
}

const Json* FindIn(const Values& values, std::string_view name) {
    const auto found = values.find(HashName(name));
    return found == values.end() ? nullptr : &found->second;
}
const Json* Find(std::string_view name) { return FindIn(store.values, name); }

void Put(std::string_view name, Json value) {
    store.values[HashName(name)] = std::move(value);
    store.isChanged = true;
}

std::string Sign(std::string_view value, std::string_view name) {
    if (!store.secret) Fail("the preference '{}' is signed, and there is no game secret yet", name);
    return Codecs::ToHex(Codecs::HmacSha256(*store.secret, std::string(value).append(name)));
}

// The text without its signature, if that is right.
std::optional<std::string> Verify(const Json* signedText, std::string_view name) {
    const std::string* text = signedText ? signedText->AsText() : nullptr;
    if (!text || text->size() < signatureLength) return std::nullopt;
    const std::string_view value = std::string_view(*text).substr(0, text->size() - signatureLength);
    if (Sign(value, name) != text->substr(value.size())) return std::nullopt;
    return std::string(value);
}

std::filesystem::path CopyOf(std::filesystem::path file) { return file += ".last"; }

std::string SumOf(std::string_view entry) { return Codecs::ToHex(Codecs::Md5(entry)); }

// One entry a line, "hash value sum", so that a damaged one takes no other with it; and an empty line before and behind
// them. Older versions of the game skip empty lines and whatever follows a value, and write files with neither.
std::string Write(const Values& values) {
    std::string text = "\n";
    for (const auto& [hash, value] : values) {
        const std::string entry = hash + " " + value.Write();
        text.append(entry).append(" ").append(SumOf(entry)).append("\n");
    }
    return text += '\n';
}

// False when some entries are damaged or missing. What can be read, but isn't as it was written, becomes doubtful.
bool Parse(std::string_view text, Values& values, Values& doubtful) {
    const bool hasSums = text.starts_with('\n');
    bool isWhole = text.ends_with(hasSums ? "\n\n" : "\n");
    for (const std::string_view line : Text::Split(text, '\n')) {
        if (line.empty()) continue;
        const bool isEntry = line.size() > hashLength + 1 && line[hashLength] == ' ';
        Json value = isEntry ? Json::Parse(line.substr(hashLength + 1)) : Json();
        const std::size_t end = std::min(line.rfind(' '), line.size() - 1);
        const bool isAsWritten = !hasSums || line.substr(end + 1) == SumOf(line.substr(0, end));
        isWhole &= isAsWritten && !value.IsNull();
        if (value.IsNull()) continue;
        (isAsWritten ? values : doubtful)[std::string(line.substr(0, hashLength))] = std::move(value);
    }
    return isWhole;
}

void Load(const std::filesystem::path& file) {
    const bool isGone = !Files::Exists(file);
    if (isGone && !Files::Exists(CopyOf(file))) return;
    const std::optional<std::string> text = isGone ? "" : Files::Read(file);
    if (Files::Exists(CopyOf(file))) Parse(Files::Read(CopyOf(file)).value_or(""), store.older, store.older);
    Values doubtful;
    if (text && Parse(*text, store.values, doubtful)) return;
    store.values.insert(store.older.begin(), store.older.end());
    store.values.insert(doubtful.begin(), doubtful.end());
    store.isChanged = store.isDamaged = true;
    if (text) {
        Log::Warning("'{}' is damaged; what is missing comes from the copy beside it", file.string());
    } else {
        // The file may contain more than was read, so it isn't written any more.
        Log::Error("nothing will be saved, since '{}' can't be read", file.string());
        store.file.clear();
        store.canSave = false;
    }
}

// The disk may take its time, the game doesn't wait for it.
void StartWriting() {
    store.isChanged = false;
    ++store.begun;
    store.nextSave = Time::RealTime() + 1;
    const bool isWhole = !store.isDamaged;
    store.writing = std::async(std::launch::async, [file = store.file, values = store.values, isWhole] {
        if (isWhole && Files::Exists(file)) Files::Keep(file, CopyOf(file));
        return Files::Write(file, Write(values), true);
    });
}

void FinishWriting() {
    if (!store.writing.valid()) return;
    store.canSave = store.writing.get();
    if (store.canSave) {
        store.isDamaged = false;
        store.safe = store.begun;
        return;
    }
    store.isChanged = true;
    store.nextSave = Time::RealTime() + 10;
}

bool MustWrite() { return store.isChanged && !store.file.empty(); }

bool IsWriting() {
    if (Time::HasFixedFrames()) return false;  // it ends within the frame, so that every run is the same
    return store.writing.valid() && store.writing.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

// Writes the file soon after a change.
class PreferencesWriter final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void LateUpdate() override {
        if (IsWriting()) return;
        FinishWriting();
        if (MustWrite() && Time::RealTime() >= store.nextSave) StartWriting();
    }
};

}  // namespace

void VantrelPlayerPrefs::Open(const std::filesystem::path& file) {
    FinishWriting();
    store = Store();
    if (file.empty()) return;
    store.secret = std::nullopt;
    store.file = file;
    Load(file);
    SceneObject::Create("Preferences").SurviveSceneChanges().Add<PreferencesWriter>();
    Scene::Current().saving.SubscribeForever(Save);
}

void VantrelPlayerPrefs::SetGameSecret(std::string secret) { store.secret = std::move(secret); }

void VantrelPlayerPrefs::Save() {
    FinishWriting();
    if (!MustWrite()) return;
    StartWriting();
    FinishWriting();
}

Routine VantrelPlayerPrefs::WaitUntilSaved() {
    const int awaited = store.begun + (store.isChanged ? 1 : 0);
    while (!store.file.empty() && store.canSave && store.safe < awaited) co_yield NextFrame{};
}

bool VantrelPlayerPrefs::CanSave() { return store.canSave; }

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

void VantrelPlayerPrefs::SetString(std::string_view name, std::string value) { Put(name, Text::Mend(value)); }
std::string VantrelPlayerPrefs::GetString(std::string_view name, std::string defaultValue) {
    const Json* value = Find(name);
    return value && value->AsText() ? *value->AsText() : defaultValue;
}

void VantrelPlayerPrefs::SetSignedString(std::string_view name, std::string value) {
    value = Text::Mend(value);  // the text is read back like this, so it must be signed like this
    const std::string signature = Sign(value, name);
    SetString(name, std::move(value) + signature);
}

std::string VantrelPlayerPrefs::GetSignedString(std::string_view name, std::string defaultValue) {
    const Json* stored = Find(name);
    if (!stored) return defaultValue;
    if (auto value = Verify(stored, name)) return *value;
    if (auto value = Verify(FindIn(store.older, name), name)) {
        Log::Warning("the preference '{}' was damaged or changed from outside; an older one takes its place", name);
        store.isDamaged = true;
        SetSignedString(name, *value);
        return *value;
    }
    if (!stored->AsText() || stored->AsText()->size() < signatureLength) return defaultValue;
    Log::Warning("the preference '{}' was changed from outside, and is forgotten", name);
    DeleteKey(name);
    return defaultValue;
}
