#include "base/ParseValue.h"

#include <algorithm>
#include <charconv>
#include <string>

namespace {

bool ParseNumber(std::string_view text, auto& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

// Members by name, combined with "|", or a number.
bool ParseEnumeration(const EnumerationType& type, void* value, std::string_view text) {
    std::int64_t result = 0;
    while (!text.empty()) {
        const auto end = std::min(text.find('|'), text.size());
        std::int64_t member = 0;
        if (!type.Find(text.substr(0, end), member) && !ParseNumber(text.substr(0, end), member)) return false;
        result |= member;
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    type.Set(value, result);
    return true;
}

}  // namespace

bool ParseValue(const ValueType& type, void* value, std::string_view text) {
    switch (type.kind) {
        case ValueType::Kind::Boolean:
            if (text != "true" && text != "false") return false;
            *static_cast<bool*>(value) = text == "true";
            return true;
        case ValueType::Kind::Integer: {
            std::int64_t number = 0;
            return ParseNumber(text, number) && static_cast<const IntegerType&>(type).Set(value, number);
        }
        case ValueType::Kind::Number: {
            double number = 0;
            if (!ParseNumber(text, number)) return false;
            static_cast<const NumberType&>(type).Set(value, number);
            return true;
        }
        case ValueType::Kind::Text:
            *static_cast<std::string*>(value) = text;
            return true;
        case ValueType::Kind::Enumeration:
            return ParseEnumeration(static_cast<const EnumerationType&>(type), value, text);
        case ValueType::Kind::Custom:
            return static_cast<const CustomType&>(type).Parse(value, text);
        default:
            return false;
    }
}
