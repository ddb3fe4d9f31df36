#include "platform/SystemInfo.h"

#include <charconv>
#include <cmath>

#include "base/Text.h"
#include "boot/BuilderOf.h"
#include "engine/app/Screen.h"
#include "platform/PlatformSystemBuilders.h"

namespace {

DeviceFacts facts;

int ParseNumber(std::string_view text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

// Around a dot that isn't the first character; without one both are the whole text.
std::string_view Before(std::string_view text, std::size_t dot) {
    return dot == std::string_view::npos || dot == 0 ? text : text.substr(0, dot);
}
std::string_view After(std::string_view text, std::size_t dot) {
    return dot == std::string_view::npos || dot == 0 ? text : text.substr(dot + 1);
}

}  // namespace

VersionName::VersionName(std::string_view text) {
    const auto parts = Text::Split(text, '.');
    const auto part = [&](std::size_t index) { return index < parts.size() ? ParseNumber(parts[index]) : 0; };
    majorVersion = part(0), minorVersion = part(1), patchVersion = part(2);
}

std::string VersionName::ToString() const { return fmt::format("{}.{}.{}", majorVersion, minorVersion, patchVersion); }

VersionName ISystemInfo::GetOperatingSystemVersion() const {
    const std::string& text = Facts().operatingSystem;
    const auto begin = std::min(text.find_first_of("0123456789"), text.size());
    const auto end = std::min(text.find_first_not_of("0123456789.", begin), text.size());
    return VersionName(begin == end ? "0.0.1" : std::string_view(text).substr(begin, end - begin));
}

bool ISystemInfo::IsKindleFire() const {
    return Facts().manufacturer == "Amazon" &&
           (Facts().model == "Amazon Kindle Fire" || Facts().model.starts_with("Amazon KF"));
}
bool ISystemInfo::IsHuawei() const { return Text::EqualsIgnoringCase(Facts().manufacturer, "huawei"); }
bool ISystemInfo::IsTablet() const { return GetScreenInches() > 6.5f; }

const DeviceFacts& SystemInfo::Facts() const { return facts; }
const DeviceFacts& SystemInfoHelper::Facts() { return facts; }
void SystemInfoHelper::SetFacts(DeviceFacts read) { facts = std::move(read); }

int SystemInfoHelper::ParseMajorVersion(std::string_view version) {
    return ParseNumber(Before(version, version.find('.')));
}
int SystemInfoHelper::ParseMinorVersion(std::string_view version) {
    const auto rest = Before(version, version.rfind('.'));
    return ParseNumber(After(rest, rest.rfind('.')));
}
int SystemInfoHelper::ParsePatchVersion(std::string_view version) {
    return ParseNumber(After(version, version.rfind('.')));
}
bool SystemInfoHelper::IsMinorVersionMatch(std::string_view version) {
    return ParseMinorVersion(version) == ParseMinorVersion(facts.versionName);
}
bool SystemInfoHelper::IsPatchVersionMatch(std::string_view version) {
    return ParsePatchVersion(version) == ParsePatchVersion(facts.versionName);
}

StorageSize GetInternalStorageSize(const std::filesystem::path& dataFolder) {
    std::error_code error;
    const auto space = std::filesystem::space(dataFolder, error);
    return error ? StorageSize()
                 : StorageSize{static_cast<std::int64_t>(space.available), static_cast<std::int64_t>(space.capacity)};
}

float GetScreenInches() {
    return std::hypot(static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())) /
           Screen::DotsPerInch();
}

SystemInfoSystem SystemInfoHelperSystemBuilder::Build() { return {std::make_shared<SystemInfo>()}; }
template BuilderInfo BuilderOf<SystemInfoHelperSystemBuilder>();
