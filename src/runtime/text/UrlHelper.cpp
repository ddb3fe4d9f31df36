#include "runtime/UrlHelper.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>

#include "base/Log.h"
#include "base/Text.h"
#include "runtime/Codecs.h"

namespace {

// Starts a program with the address as its argument, which the shell doesn't read. In a session of its own, a browser
// stays when the terminal is closed from which the game was started. What is preloaded for games isn't meant for
// browsers.
void OpenOnThisDevice(const std::string& url) {
    const char* script = "unset LD_PRELOAD; command -v xdg-open > /dev/null && exec setsid --fork xdg-open \"$0\"";
    const char* command[] = {"sh", "-c", script, url.c_str(), nullptr};
    pid_t child = 0;
    int status = posix_spawnp(&child, command[0], nullptr, nullptr, const_cast<char**>(command), environ);
    if (status == 0) waitpid(child, &status, 0);
    if (status != 0) Log::Warning("'{}' can't be opened", url);
}

URLHelper::Opener current = OpenOnThisDevice;

}  // namespace

void URLHelper::OpenURL(const std::string& url) { current(url); }
URLHelper::Opener URLHelper::SetOpener(Opener opener) { return std::exchange(current, std::move(opener)); }

bool URLHelper::IsWebAddress(std::string_view url) {
    const auto colon = url.find("://");
    const std::string_view scheme = url.substr(0, colon);
    return colon != std::string_view::npos && url.size() > colon + 3 && url[colon + 3] != '/' &&
           (Text::EqualsIgnoringCase(scheme, "https") || Text::EqualsIgnoringCase(scheme, "http"));
}

void URLHelper::OpenWebAddress(const std::string& url) {
    if (IsWebAddress(url))
        OpenURL(url);
    else
        Log::Warning("'{}' is no address of the web", url);
}

std::string URLHelper::UrlEncode(std::string_view text) {
    constexpr std::string_view plain = "-._~0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    std::string encoded;
    for (const char& byte : text) {
        if (plain.contains(byte))
            encoded += byte;
        else
            encoded += '%' + Codecs::ToUpperHex({&byte, 1});
    }
    return encoded;
}

std::string URLHelper::UrlDecode(std::string_view text) {
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto byte = text[i] == '%' && i + 2 < text.size() ? Codecs::FromHex(text.substr(i + 1, 2)) : std::nullopt;
        decoded += byte ? byte->front() : text[i];
        if (byte) i += 2;
    }
    std::ranges::replace(decoded, '+', ' ');
    return decoded;
}

std::optional<std::map<std::string, std::string>> URLHelper::ParseQueryParams(std::string_view text) {
    if (const auto mark = text.find('?'); mark != std::string_view::npos) text.remove_prefix(mark + 1);
    std::map<std::string, std::string> parameters;
    for (const std::string_view part : Text::Split(text, '&')) {
        const auto sign = part.find('=');
        std::string value = sign == std::string_view::npos ? std::string() : UrlDecode(part.substr(sign + 1));
        if (!parameters.emplace(UrlDecode(part.substr(0, sign)), std::move(value)).second) return std::nullopt;
    }
    return parameters;
}
