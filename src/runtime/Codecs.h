// Digests, signatures and packed forms. Bytes are held by std::string.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Codecs {

std::string Md5(std::string_view bytes);
std::string Sha1(std::string_view bytes);
std::string Sha256(std::string_view bytes);
std::string HmacSha256(std::string_view key, std::string_view bytes);
// Takes equally long wherever the difference is: for signatures.
bool AreEqual(std::string_view a, std::string_view b);

std::string ToHex(std::string_view bytes);  // lower case
std::string ToUpperHex(std::string_view bytes);
std::optional<std::string> FromHex(std::string_view text);  // either case

std::string ToBase64(std::string_view bytes);
std::optional<std::string> FromBase64(std::string_view text);

std::string Gzip(std::string_view bytes);
// Nothing when the data is damaged, or longer than the limit: what comes from outside can be made to swell.
std::optional<std::string> Gunzip(std::string_view packed, std::size_t limit = 64 << 20);

// A number that a text always gives: it spreads players over servers and samples. From 0 to 2^31.
std::int64_t SpreadingNumber(std::string_view text);

// The name of a cached file: 32 upper-case digits. Every UTF-16 unit outside ASCII counts as a question mark.
std::string CreateMd5(std::string_view text);

}  // namespace Codecs
