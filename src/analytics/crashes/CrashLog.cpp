/*
 * Turns an error into a JSON crash log and keeps such logs as files in one folder.
 * ScriptException::Of splits the error into type, message and trace; MakeCrashLog adds facts about
 * the device and whatever the decorators know; CrashReportsStore writes the result under a name
 * made of the time. That name carries the order: Enumerate relies on it to give the newest first,
 * and the constructor relies on Enumerate to drop the oldest when there are too many.
 */
#include <cxxabi.h>

#include <algorithm>

#include "analytics/CrashReporting.h"
#include "base/Text.h"
#include "base/TypeName.h"
#include "engine/app/Screen.h"
#include "runtime/Codecs.h"
#include "runtime/Files.h"
#include "runtime/Random.h"

namespace {

constexpr std::string_view extension = ".crashlog";
// The age is cut to whole days before it is compared, so a log of 15.9 days stays and one of 16
// goes.
constexpr int maxAgeDays = 15;
constexpr std::size_t mostLogs = 50;  // all of them are offered at each start, also to a service that takes none

// Works only inside a catch block: the ABI call gives the type of the exception being handled, and
// null where there is none.
std::string NameOfException() {
    const std::type_info* type = abi::__cxa_current_exception_type();
    return type ? TypeName(*type) : "unknown";
}

std::string FormatStackTrace(std::string_view trace) {
    std::string text;
    for (const std::string_view line : Text::Split(trace, '\n')) {
        if (!line.empty()) text.append("  at ").append(line).append("\n");
    }
    return text;
}

std::string ToAscii(std::string_view text) {
    std::string ascii;
    for (const char16_t unit : Text::ToUtf16(text)) ascii += unit < 0x80 ? static_cast<char>(unit) : '?';
    return ascii;
}

// A decorator that fails is noted in its own place, and the others are still asked.
Json AskForExtraData(const ICrashLogDecorator& decorator) {
    try {
        return decorator.GetExtraData();
    } catch (const std::exception& error) {
        return JsonTable{{"error", error.what()}};
    }
}

Json MakeDevice(const ISystemInfo& systemInfo, DateTime now) {
    // Its first word becomes osName, "Linux 6.1" giving "linux"; without a space, find gives npos
    // and substr keeps the whole text.
    const std::string& system = systemInfo.Facts().operatingSystem;
    // In minutes, provided that now is in UTC: two hours ahead gives 7200 / 60 = 120, and west of
    // Greenwich it is negative.
    const int offset = static_cast<int>((now.ToLocal() - now).TotalSeconds()) / 60;
    return JsonTable{{"appBuild", systemInfo.GetVersionCode()},
                     {"appNamespace", systemInfo.GetPackageName()},
                     {"appVersion", systemInfo.GetVersionName()},
                     {"locale", systemInfo.GetCurrentLocale()},
                     {"model", systemInfo.GetModel()},
                     {"oemName", systemInfo.GetManufacturer()},
                     {"osName", Text::ToLower(system.substr(0, system.find(' ')))},
                     {"osVersion", systemInfo.GetOperatingSystemVersion().ToString()},
                     {"screenSize", fmt::format("{}x{}", Screen::Width(), Screen::Height())},
                     {"sdkName", "appcenter.custom"},
                     {"sdkVersion", "1.0.0"},
                     {"timeZoneOffset", std::to_string(offset)}};
}

}  // namespace

// What follows the first line of an error tells where it comes from.
ScriptException ScriptException::Of(const std::exception_ptr& error, const std::string& where) {
    std::string type, text;
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        type = NameOfException(), text = known.what();
    } catch (...) {
        type = NameOfException(), text = "unknown error";
    }
    // For "bad\nat A" with "B" as where, end is 3, the message "bad" and the trace "at A\nB". If
    // there is only one line, end is the size, and substr(1) takes off the added line break, which
    // leaves where alone.
    const auto end = std::min(text.find('\n'), text.size());
    return {type, text.substr(0, end), (text.substr(end) + "\n" + where).substr(1)};
}

Json MakeCrashLog(const ScriptException& exception, const ISystemInfo& systemInfo,
                  const std::vector<std::shared_ptr<ICrashLogDecorator>>& decorators, DateTime now) {
    // The attachment repeats this id as its errorId, which ties it to the crash. The Z is a
    // literal, so now must be in UTC.
    const std::string timestamp = now.Format("yyyy-MM-dd'T'HH:mm:ss.fffffff'Z'"), id = MakeGuid();
    const JsonTable crash{{"id", id},
                          {"type", "handledError"},
                          {"timestamp", timestamp},
                          {"device", MakeDevice(systemInfo, now)},
                          {"userId", systemInfo.GetDeviceId()},
                          {"exception", JsonTable{{"type", exception.type},
                                                  {"message", exception.message},
                                                  {"stackTrace", FormatStackTrace(exception.stackTrace)}}}};
    JsonTable extra;
    for (const auto& decorator : decorators) {
        const Json data = AskForExtraData(*decorator);
        // Data that is no table, or an empty one, leaves no entry. A failed decorator does leave
        // one, since its table holds the error.
        if (data.AsTable() && data.AsTable()->Count() > 0) extra[decorator->GetDecoratorName()] = data;
    }
    JsonTable attachment{{"id", MakeGuid()},
                         {"type", "errorAttachment"},
                         {"timestamp", timestamp},
                         {"device", MakeDevice(systemInfo, now)},
                         {"errorId", id},
                         {"contentType", "text/plain"},
                         {"fileName", "attachments.json"}};
    if (extra.Count() > 0) attachment["data"] = Codecs::ToBase64(ToAscii(Json(extra).Write(true)));
    return JsonTable{{"logs", Json::List{crash, attachment}}};
}

CrashReportsStore::CrashReportsStore(std::filesystem::path given, DateTime now) : folder(std::move(given)) {
    std::size_t kept = 0;
    for (const auto& file : Enumerate()) {
        // The || skips the count for old files; of the others, newest first, the 51st and all
        // after it are deleted.
        const bool isOld = static_cast<int>((now - Files::CreationTime(file)).TotalDays()) > maxAgeDays;
        if (isOld || ++kept > mostLogs) Files::Delete(file);
    }
}

void CrashReportsStore::Write(const Json& crashLog, DateTime now) {
    // Whatever has broken the game may break the computer next.
    constexpr bool isFlushed = true;
    Files::Write(folder / (now.Format("yyyyMMddHHmmssfff") + std::string(extension)), crashLog.Write(true), isFlushed);
}

std::vector<std::filesystem::path> CrashReportsStore::Enumerate() const {
    auto files = Files::List(folder, "*" + std::string(extension));
    std::ranges::reverse(files);  // their names begin with the time
    return files;
}
