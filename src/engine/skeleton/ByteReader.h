/*
 * Takes numbers, colours and texts one after another from a block of bytes and throws when they
 * don't fit. Only Byte moves the position, after Need has checked it, and the larger reads are
 * built on it; so Refuse can name the position reached. The order of calls has to follow the
 * layout of the data, as nothing in it is skipped or searched.
 */
#pragma once

#include <bit>
#include <cmath>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "base/Color.h"
#include "base/Errors.h"

// Reads the values of a binary skeleton, the highest byte first. Each one is checked against the bytes that are left.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes) : bytes(bytes) {}

    template <class... Arguments>
    [[noreturn]] void Refuse(fmt::format_string<Arguments...> text, Arguments&&... arguments) const {
        Fail("byte {}: {}", position, fmt::format(text, std::forward<Arguments>(arguments)...));
    }

    std::uint8_t Byte() {
        Need(1);
        return static_cast<std::uint8_t>(bytes[position++]);
    }
    bool Boolean() { return Byte() != 0; }
    int SignedByte() { return static_cast<std::int8_t>(Byte()); }

    std::uint32_t Fixed() {
        std::uint32_t value = 0;
        for (int i = 0; i < 4; ++i) value = value << 8 | Byte();
        return value;
    }
    float Float() {
        const float value = std::bit_cast<float>(Fixed());
        if (!std::isfinite(value)) Refuse("this is no number");
        return value;
    }

    // One to five bytes of seven bits each, the lowest first.
    std::uint32_t Unsigned() {
        std::uint32_t value = 0;
        for (int shift = 0; shift < 35; shift += 7) {
            const std::uint32_t byte = Byte();
            // The bytes AC 02 give 44 + (2 << 7) = 300. The fifth byte ends the number whatever
            // its top bit says, and what exceeds 32 bits falls off.
            value |= (shift < 28 ? byte & 0x7F : byte) << shift;
            if (!(byte & 0x80)) break;
        }
        return value;
    }
    int Signed() {
        const std::uint32_t value = Unsigned();
        // The lowest bit holds the sign: 0, 1, 2, 3 become 0, -1, 1, -2.
        return static_cast<int>(value >> 1 ^ (0 - (value & 1)));
    }

    // How many things follow, of which each takes at least so many bytes.
    std::size_t Count(std::size_t leastSize) {
        const std::size_t count = Unsigned();
        // Dividing avoids a product that could overflow; leastSize must not be 0. With 10 bytes
        // left and 4 for each, 3 items are refused before a caller reserves room for them.
        if (count > (bytes.size() - position) / leastSize)
            Refuse("{} items don't fit into the rest of the file", count);
        return count;
    }
    // Reads an index into a list of this size.
    int Index(std::size_t size, const char* what) {
        const std::uint32_t index = Unsigned();
        if (index >= size) Refuse("there is no {} {}", what, index);
        return static_cast<int>(index);
    }

    Color ReadColor() {
        const std::uint32_t value = Fixed();
        const auto channel = [&](int shift) { return static_cast<float>(value >> shift & 0xFF) / 255; };
        return {channel(24), channel(16), channel(8), channel(0)};
    }

    // Its length is that of its letters, not of its bytes.
    std::optional<std::string> OptionalText() {
        // The stored length is one too high: 0 means no text, 1 an empty one.
        const std::size_t length = Unsigned();
        if (length == 0) return std::nullopt;
        // A letter takes at least one byte, so an impossible length fails before the loop.
        Need(length - 1);
        const std::size_t start = position;
        for (std::size_t letter = 1; letter < length; ++letter) {
            const std::uint8_t lead = Byte();
            // The top bits of the lead byte tell how many follow: none below 0x80, one after 110,
            // two after 1110. Anything else is refused, four-byte letters too.
            const int more = lead < 0x80 ? 0 : lead >> 5 == 6 ? 1 : lead >> 4 == 14 ? 2 : -1;
            if (more < 0) Refuse("this is no letter");
            for (int i = 0; i < more; ++i) {
                if (Byte() >> 6 != 2) Refuse("this is no letter");
            }
        }
        return std::string(bytes.substr(start, position - start));
    }
    std::string Text() { return OptionalText().value_or(""); }
    std::string Name(const char* what) {
        auto name = OptionalText();
        // Only a missing text is refused; an empty one passes.
        if (!name) Refuse("a {} needs a name", what);
        return std::move(*name);
    }

private:
    void Need(std::size_t count) const {
        // position never exceeds the size, so the difference cannot wrap around.
        if (count > bytes.size() - position) Refuse("the file ends too early");
    }

    // Only a view: the bytes must outlive the reader, while the texts it returns are copies.
    std::string_view bytes;
    std::size_t position = 0;
};
