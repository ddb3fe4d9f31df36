#include "cloud/client/pipeline/RequestBuilder.h"

#include <algorithm>

#include "base/Errors.h"
#include "runtime/Codecs.h"
#include "runtime/Random.h"

namespace {

// Providers that give the same key would overwrite each other.
void Add(JsonTable& table, std::string_view key, Json value) {
    if (table.Contains(key)) Fail("{} is in the request already", key);
    table[key] = std::move(value);
}
void AddAll(JsonTable& table, const JsonTable& added) {
    for (const auto& [key, value] : added) Add(table, key, value);
}

bool IsLetterOrDigit(char sign) {
    return (sign >= '0' && sign <= '9') || (sign >= 'a' && sign <= 'z') || (sign >= 'A' && sign <= 'Z');
}

bool StartsWithPattern(std::string_view text, std::string_view pattern) {
    if (pattern.empty()) return true;
    if (pattern.front() != '*')
        return text.starts_with(pattern.front()) && StartsWithPattern(text.substr(1), pattern.substr(1));
    for (std::size_t length = 1; length <= text.size() && IsLetterOrDigit(text[length - 1]); ++length) {
        if (StartsWithPattern(text.substr(length), pattern.substr(1))) return true;
    }
    return false;
}

// Whether the pattern fits any part of the endpoint.
bool IsMatch(std::string_view endpoint, std::string_view pattern) {
    for (std::size_t begin = 0; begin <= endpoint.size(); ++begin) {
        if (StartsWithPattern(endpoint.substr(begin), pattern)) return true;
    }
    return false;
}

}  // namespace

JsonTable ContextDecorator::GetContextDecorationData() const {
    JsonTable data;
    for (const auto& [key, getValue] : providers) {
        if (std::string value = getValue(); !value.empty()) Add(data, key, std::move(value));
    }
    return data;
}

std::string ContextDecorator::ValueOf(std::string_view key) const {
    const auto provider = std::ranges::find(providers, key, [](const auto& entry) { return entry.first; });
    return provider == providers.end() ? "" : provider->second();
}

void RequestMetaDataDecoratorRegistry::RegisterProvider(std::string key, const std::vector<std::string>& endpoints,
                                                        Value getValue) {
    for (const std::string& endpoint : endpoints) {
        auto pattern = std::ranges::find(patterns, endpoint, &Pattern::text);
        if (pattern == patterns.end()) pattern = patterns.insert(pattern, {endpoint, {}});
        pattern->decorators.emplace_back(key, getValue);
    }
}

void RequestMetaDataDecoratorRegistry::Decorate(JsonTable& body, const std::string& endpoint) const {
    const auto pattern =
        std::ranges::find_if(patterns, [&](const Pattern& pattern) { return IsMatch(endpoint, pattern.text); });
    if (pattern == patterns.end()) return;
    for (const auto& [key, getValue] : pattern->decorators) body[key] = getValue(endpoint);
}

HttpRequest RequestBuilder::Build(const ICloudRequest& request) const {
    HttpRequest http{.url = configuration.host + request.endpoint,
                     .headers = {{"Content-Type", "application/json"}},
                     .largestAnswer = 32 << 20};
    http.text = Json(GetRequestBody(request)).Write();
    if (request.authenticationMode != AuthenticationMode::None) {
        const std::string key = GenerateSharedSecret(GetSecretPart(request), configuration.sharedGameSecret,
                                                     persistedState->GetNonceValue());
        http.headers.emplace_back("x-cloud-signature", CalculateSignature(key, request.endpoint, *http.text));
    }
    return http;
}

std::string RequestBuilder::GetSecretPart(const ICloudRequest& request) const {
    return request.authenticationMode == AuthenticationMode::None
               ? ""
               : authentication->GetAuthenticationProvider(request.authenticationMode).GetSecretPart();
}

JsonTable RequestBuilder::GetRequestBody(const ICloudRequest& request) const {
    JsonTable body;
    if (const JsonTable* parameters = request.parameters.AsTable()) body = *parameters;
    if (const auto& session = persistedState->Get().nonceSession) Add(body, "nonceSession", *session);
    Add(body, "nonceValue", persistedState->GetNonceValue());
    Add(body, "cnonce", DrawUnrepeatable(0x7fffffff));
    JsonTable context;
    if (const JsonTable* given = body["context"].AsTable()) context = *given;
    AddAll(context, GetContext());
    AddAll(context, contextDecorator->GetContextDecorationData());
    body["context"] = std::move(context);
    metaData->Decorate(body, request.endpoint);
    return body;
}

JsonTable RequestBuilder::GetContext() const {
    JsonTable context{{"packageName", systemInfo->GetPackageName()},
                      {"versionCode", systemInfo->Facts().versionCode},
                      {"versionName", systemInfo->GetVersionName()},
                      {"deviceUid", systemInfo->GetDeviceId()},
                      {"buildId", buildProperties->GetBuildId()}};
    if (installId->IsSet()) context["installId"] = installId->Get();
    return context;
}

std::string GenerateSharedSecret(std::string_view secretPart, std::string_view sharedGameSecret,
                                 std::string_view nonceValue) {
    const auto half = [](std::string_view text) { return text.substr(0, text.size() / 2); };
    const auto rest = [](std::string_view text) { return text.substr(text.size() / 2); };
    std::string key;
    for (const std::string_view part :
         {half(secretPart), half(sharedGameSecret), nonceValue, rest(secretPart), rest(sharedGameSecret)})
        key += part;
    return key;
}

std::string CalculateSignature(std::string_view key, std::string_view endpoint, std::string_view body) {
    return Codecs::ToHex(Codecs::HmacSha256(key, std::string(endpoint).append(body)));
}
