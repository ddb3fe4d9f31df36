#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace URLHelper {

// Hands an address of the game's own to the platform, which shows it in the browser or in the app that knows its
// scheme.
void OpenURL(const std::string& url);
// Sets who opens addresses from now on, and returns who did before. For tests, and for runs without a screen.
using Opener = std::function<void(const std::string& url)>;
Opener SetOpener(Opener opener);

// Whether the text is an absolute address of the web.
bool IsWebAddress(std::string_view url);
// For addresses from a configuration or a server: what is no page could start anything, and isn't opened.
void OpenWebAddress(const std::string& url);

// Encodes a text for use as a part of an address. Characters that could end that part or have a meaning in it become
// codes such as %3F.
std::string UrlEncode(std::string_view text);
// %41 becomes A, then a plus becomes a blank, also one that was encoded.
std::string UrlDecode(std::string_view text);
// What follows the first question mark, or the whole text without one. Nothing when a key occurs twice.
std::optional<std::map<std::string, std::string>> ParseQueryParams(std::string_view text);

}  // namespace URLHelper
