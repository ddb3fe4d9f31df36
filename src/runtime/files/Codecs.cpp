/*
 * Turns byte strings into digests, signatures, hex, Base64 and gzip, and the last three back
 * again, with OpenSSL and zlib. Digests and signatures are raw bytes, so a caller who wants text
 * passes them on to ToHex. The decoders return nullopt for malformed input, while a library call
 * that can't do its work ends in Fail. CreateMd5 and SpreadingNumber work on UTF-16 units instead
 * of bytes.
 */
#include "runtime/Codecs.h"

#include <zlib.h>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

#include "base/Errors.h"
#include "base/Text.h"

namespace {

const unsigned char* Data(std::string_view bytes) { return reinterpret_cast<const unsigned char*>(bytes.data()); }
unsigned char* Data(std::string& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

std::string Digest(const EVP_MD* kind, std::string_view bytes) {
    // The string gets its final length first, 16 bytes for MD5 and 32 for SHA-256, and EVP_Digest
    // fills it in place.
    std::string digest(static_cast<std::size_t>(EVP_MD_get_size(kind)), '\0');
    if (!EVP_Digest(bytes.data(), bytes.size(), Data(digest), nullptr, kind, nullptr))
        Fail("the digest {} isn't available", EVP_MD_get0_name(kind));
    return digest;
}

std::string WriteHex(std::string_view bytes, const char* digits) {
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const char byte : bytes) {
        // Where char is signed, 0xFF would be shifted as -1 and index before the digits. The cast
        // makes it 255, so both halves are 15 and give "ff".
        text += digits[static_cast<unsigned char>(byte) >> 4];
        text += digits[byte & 15];
    }
    return text;
}

constexpr int gzipWindow = 15 + 16;  // the largest window, with the gzip header

}  // namespace

std::string Codecs::Md5(std::string_view bytes) { return Digest(EVP_md5(), bytes); }
std::string Codecs::Sha1(std::string_view bytes) { return Digest(EVP_sha1(), bytes); }
std::string Codecs::Sha256(std::string_view bytes) { return Digest(EVP_sha256(), bytes); }

std::string Codecs::HmacSha256(std::string_view key, std::string_view bytes) {
    std::string signature(32, '\0');
    if (!HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), Data(bytes), bytes.size(), Data(signature),
              nullptr))
        Fail("HMAC isn't available");
    return signature;
}

// CRYPTO_memcmp takes the same time wherever the bytes differ, so the time doesn't tell how much
// of a signature matches. Only different lengths return early.
bool Codecs::AreEqual(std::string_view a, std::string_view b) {
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string Codecs::ToHex(std::string_view bytes) { return WriteHex(bytes, "0123456789abcdef"); }
std::string Codecs::ToUpperHex(std::string_view bytes) { return WriteHex(bytes, "0123456789ABCDEF"); }

std::optional<std::string> Codecs::FromHex(std::string_view text) {
    const auto digit = [](char letter) {
        return letter >= '0' && letter <= '9'   ? letter - '0'
               : letter >= 'a' && letter <= 'f' ? letter - 'a' + 10
               : letter >= 'A' && letter <= 'F' ? letter - 'A' + 10
                                                : -1;
    };
    if (text.size() % 2 != 0) return std::nullopt;
    std::string bytes;
    for (std::size_t i = 0; i < text.size(); i += 2) {
        const int high = digit(text[i]), low = digit(text[i + 1]);
        if (high < 0 || low < 0) return std::nullopt;
        bytes += static_cast<char>(high << 4 | low);
    }
    return bytes;
}

std::string Codecs::ToBase64(std::string_view bytes) {
    // Each started group of three bytes gives four letters, and EVP_EncodeBlock adds a closing
    // zero. Seven bytes need 9 / 3 * 4 + 1 = 13, and the resize to the returned length leaves 12.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(static_cast<std::size_t>(EVP_EncodeBlock(Data(text), Data(bytes), static_cast<int>(bytes.size()))));
    return text;
}

std::optional<std::string> Codecs::FromBase64(std::string_view text) {
    text = Text::Trim(text);
    const std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    // The decoder would also skip blanks at the ends and take padding for zeros.
    const bool isAlphabet =
        text.substr(0, text.size() - padding)
            .find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/") ==
        std::string_view::npos;
    if (text.size() % 4 != 0 || !isAlphabet) return std::nullopt;
    std::string bytes(text.size() / 4 * 3, '\0');
    if (EVP_DecodeBlock(Data(bytes), Data(text), static_cast<int>(text.size())) < 0) return std::nullopt;
    // Padding was decoded to zero bytes, which are cut off here: "bGlnaHQgdw==" has 12 letters and
    // gives 9 bytes, of which 7 stay.
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string Codecs::Gzip(std::string_view bytes) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipWindow, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        Fail("gzip can't start");
    // deflateBound leaves room for the worst case, so a single call with Z_FINISH can end the
    // stream.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = const_cast<unsigned char*>(Data(bytes));
    stream.avail_in = static_cast<unsigned>(bytes.size());
    stream.next_out = Data(packed);
    stream.avail_out = static_cast<unsigned>(packed.size());
    const int result = deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    if (result != Z_STREAM_END) Fail("gzip failed with {}", result);
    return packed;
}

std::optional<std::string> Codecs::Gunzip(std::string_view packed, std::size_t limit) {
    z_stream stream{};
    if (inflateInit2(&stream, gzipWindow) != Z_OK) Fail("gzip can't start");
    stream.next_in = const_cast<unsigned char*>(Data(packed));
    stream.avail_in = static_cast<unsigned>(packed.size());
    std::string bytes;
    int result = Z_OK;
    while (result == Z_OK && bytes.size() <= limit) {
        // The unpacked size isn't known, so the room grows in steps of four times the packed size,
        // but at least 4096: 100 packed bytes give steps of 4096, and 2000 give 8000. The result
        // can pass the limit by up to one step before the loop ends, and is then refused below.
        const std::size_t before = bytes.size(), step = std::max<std::size_t>(packed.size() * 4, 4096);
        bytes.resize(before + step);
        stream.next_out = Data(bytes) + before;
        stream.avail_out = static_cast<unsigned>(step);
        result = inflate(&stream, Z_NO_FLUSH);
        // The room that inflate didn't use is cut off, so the next round goes on right behind the
        // last byte.
        bytes.resize(bytes.size() - stream.avail_out);
    }
    inflateEnd(&stream);
    // Input that is cut short runs out without Z_STREAM_END, so a partial result isn't returned.
    if (result != Z_STREAM_END || bytes.size() > limit) return std::nullopt;
    return bytes;
}

std::string Codecs::CreateMd5(std::string_view text) {
    std::string ascii;
    // A character outside the 16-bit range is two units and so becomes two question marks.
    for (const char16_t unit : Text::ToUtf16(text)) ascii += unit < 0x80 ? static_cast<char>(unit) : '?';
    return ToUpperHex(Md5(ascii));
}

std::int64_t Codecs::SpreadingNumber(std::string_view text) {
    const std::u16string units = Text::ToUtf16(text);
    std::uint32_t sums[] = {5381, 5381};
    // Units at even places go into the first sum and those at odd places into the second, up to
    // the first zero unit. The sums wrap at 32 bits. A first "a" gives 5381 * 33 = 177573, and XOR
    // with 97 makes it 177604.
    for (std::size_t i = 0; i < units.size() && units[i] != 0; ++i) sums[i % 2] = sums[i % 2] * 33 ^ units[i];
    // The sum is read as a signed 32-bit number but widened before std::abs, because the smallest
    // one, -2147483648, has no positive partner in 32 bits.
    return std::abs(std::int64_t{static_cast<std::int32_t>(sums[0] + sums[1] * 1566083941)});
}
