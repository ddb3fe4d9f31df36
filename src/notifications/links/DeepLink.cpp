#include <curl/curl.h>

#include "base/Text.h"
#include "notifications/DeepLinks.h"

namespace {

std::optional<std::string> PartOf(CURLU* address, CURLUPart part, unsigned flags = 0) {
    char* text = nullptr;
    if (curl_url_get(address, part, &text, flags) != CURLUE_OK) return std::nullopt;
    const std::unique_ptr<char, decltype(&curl_free)> owned(text, &curl_free);
    return std::string(text);
}

}  // namespace

std::optional<DeepLink> DeepLink::Parse(const std::string& url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> address(curl_url(), &curl_url_cleanup);
    if (curl_url_set(address.get(), CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME) != CURLUE_OK)
        return std::nullopt;
    const auto host = PartOf(address.get(), CURLUPART_HOST);
    const auto path = PartOf(address.get(), CURLUPART_PATH, CURLU_URLDECODE);
    if (!host || !path) return std::nullopt;

    DeepLink link;
    link.domain = Text::ToLower(*host);
    for (const std::string_view part : Text::Split(*path, '/')) {
        if (!part.empty()) link.path.emplace_back(part);
    }
    const std::string query = PartOf(address.get(), CURLUPART_QUERY).value_or("");
    for (const std::string_view part : Text::Split(query, '&')) {
        const auto sign = part.find('=');
        if (sign != std::string_view::npos) link.parameters.emplace(part.substr(0, sign), part.substr(sign + 1));
    }
    return link;
}
