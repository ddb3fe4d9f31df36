/*
 * Turns text into a tree of JSON values and back. Reading runs RapidJSON's event reader, whose
 * events are gathered on stacks into lists and tables; a failed parse logs a warning and gives
 * null. Numbers become doubles unless that would change a whole number, and a text with halved
 * surrogate escapes gets one more try after mending. Writing visits the tree by recursion and puts
 * out nothing but ASCII. Tables keep their entries sorted by key without duplicates, which the
 * binary search behind each lookup depends on.
 */
#include "runtime/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include <rapidjson/error/en.h>
#include <rapidjson/memorystream.h>
#include <rapidjson/reader.h>

#include "base/Log.h"
#include "base/Text.h"

namespace {

constexpr std::size_t deepest = 256;  // levels; the program itself nests a dozen

// A double, or a 64-bit integer where a double would lose digits. Nothing when it is beyond both.
std::optional<Json> ReadNumber(std::string_view text) {
    // A whole number of up to 15 characters lies below 2^53, where a double holds it exactly, so
    // it skips the second conversion.
    constexpr std::size_t exactDigits = 15;
    const char* last = text.data() + text.size();
    std::int64_t whole = 0;
    const auto [end, error] = std::from_chars(text.data(), last, whole);
    // An integer has no negative zero, so "-0" goes on to the double conversion, which keeps its
    // sign.
    const bool isWhole = end == last && error == std::errc() && text != "-0";
    if (isWhole && text.size() <= exactDigits) return static_cast<double>(whole);

    double number = 0;
    if (std::from_chars(text.data(), last, number).ec == std::errc::result_out_of_range) {
        // Gives infinity for numbers that are too large, and 0 for those that are too small.
        number = std::strtod(std::string(text).c_str(), nullptr);
        if (std::isinf(number)) return std::nullopt;
    }
    // The bound comes first because casting a double of 2^63 or more to a 64-bit integer is
    // undefined. For 9007199254740993 the nearest double is 9007199254740992, the cast differs
    // from whole, and the integer is kept.
    const bool isExact = !isWhole || (number < 0x1p63 && static_cast<std::int64_t>(number) == whole);
    return isExact ? Json(number) : Json(whole);
}

// Other programs cut texts in the middle of a character, and write the half that is left: it becomes U+FFFD.
std::string MendEscapes(std::string_view text) {
    constexpr std::size_t length = 6;  // of "\ud83d"
    const auto isHalf = [&](std::size_t at, std::string_view kinds) {
        // The second half is looked for at i + length, which may lie past the end, where substr
        // would throw; min makes it an empty view instead.
        const std::string_view escape = text.substr(std::min(at, text.size()), length);
        return escape.size() == length && (escape.starts_with("\\ud") || escape.starts_with("\\uD")) &&
               kinds.contains(escape[3]);
    };
    std::string mended;
    for (std::size_t i = 0; i < text.size();) {
        const bool isPair = isHalf(i, "89abAB") && isHalf(i + length, "cdefCDEF");
        const bool isAlone = !isPair && isHalf(i, "89abABcdefCDEF");
        // A backslash takes the letter after it along, so an escaped backslash followed by ud83d
        // isn't mistaken for a half. Pairs are passed over as one, or their second half would be
        // found alone.
        const std::size_t taken = isPair ? 2 * length : isAlone ? length : text[i] == '\\' ? 2 : 1;
        mended += isAlone ? "\\ufffd" : text.substr(i, taken);
        i += taken;
    }
    return mended;
}

// Builds the tree from the reader's events: values wait on a stack until their list or table ends.
class Builder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, Builder> {
public:
    bool Null() { return Add(Json()); }
    bool Bool(bool value) { return Add(value); }
    // The reader only checks how numbers are written: its own exact conversion is undefined for some zeros.
    bool RawNumber(const char* text, rapidjson::SizeType length, bool) {
        std::optional<Json> number = ReadNumber({text, length});
        // Returning false stops the reader with an error, so one number too large for a double
        // makes the whole text unreadable.
        return number && Add(std::move(*number));
    }
    bool String(const char* text, rapidjson::SizeType length, bool) { return Add(Text::Mend({text, length})); }
    bool Key(const char* text, rapidjson::SizeType length, bool) {
        keys.push_back(Text::Mend({text, length}));
        return true;
    }
    // A refused level stays counted, because its end event never comes; IsTooDeep can therefore
    // still tell this failure from others after the parse.
    bool StartObject() { return ++depth <= deepest; }
    bool StartArray() { return ++depth <= deepest; }
    bool EndObject(rapidjson::SizeType count) {
        --depth;
        std::vector<JsonTable::Entry> entries;
        entries.reserve(count);
        // Inner lists and tables have already shrunk to one value each, so the last count keys and
        // values are exactly this table's members, in the order they were written.
        for (std::size_t i = 0; i < count; ++i) {
            entries.push_back({std::move(keys[keys.size() - count + i]), std::move(values[values.size() - count + i])});
        }
        keys.resize(keys.size() - count);
        values.resize(values.size() - count);
        return Add(JsonTable(std::move(entries)));
    }
    bool EndArray(rapidjson::SizeType count) {
        --depth;
        const auto first = values.end() - static_cast<std::ptrdiff_t>(count);
        Json::List list(std::make_move_iterator(first), std::make_move_iterator(values.end()));
        values.erase(first, values.end());
        return Add(std::move(list));
    }

    // After a complete parse the stack holds a single value. It is moved out, so a second call
    // would not give it again.
    Json Result() { return values.empty() ? Json() : std::move(values.front()); }
    bool IsTooDeep() const { return depth > deepest; }

private:
    template <class Value>
    bool Add(Value&& value) {
        values.emplace_back(std::forward<Value>(value));
        return true;
    }

    std::vector<Json> values;
    std::vector<std::string> keys;
    std::size_t depth = 0;
};

Json Read(std::string_view text, bool canMend) {
    rapidjson::MemoryStream stream(text.data(), text.size());
    rapidjson::Reader reader;
    Builder builder;
    // The iterative parser keeps its nesting off the call stack, stopping when done leaves text
    // after the first value unread, and numbers arrive as text for RawNumber.
    constexpr unsigned flags =
        rapidjson::kParseIterativeFlag | rapidjson::kParseStopWhenDoneFlag | rapidjson::kParseNumbersAsStringsFlag;
    const rapidjson::ParseResult result = reader.Parse<flags>(stream, builder);
    if (!result.IsError()) return builder.Result();
    // The second attempt runs with canMend false, so there is at most one, and its warning counts
    // bytes in the mended text.
    if (result.Code() == rapidjson::kParseErrorStringUnicodeSurrogateInvalid && canMend)
        return Read(MendEscapes(text), false);
    Log::Warning("unreadable JSON in line {}, at byte {} of {}: {}",
                 1 + std::ranges::count(text.substr(0, result.Offset()), '\n'), result.Offset(), text.size(),
                 builder.IsTooDeep() ? "nested too deeply" : rapidjson::GetParseError_En(result.Code()));
    return {};
}

void WriteText(std::string& out, std::string_view text) {
    out += '"';
    const auto isPlain = [](char letter) { return letter >= 32 && letter < 127 && letter != '"' && letter != '\\'; };
    for (;;) {
        const auto plain = static_cast<std::size_t>(std::ranges::find_if_not(text, isPlain) - text.begin());
        out.append(text, 0, plain);
        text.remove_prefix(plain);
        if (text.empty()) break;
        const char letter = text.front();
        // The two strings run in parallel: a newline is found at index 4 of special, and names has
        // n there.
        constexpr std::string_view special = "\"\\\b\f\n\r\t", names = "\"\\bfnrt";
        const auto found = special.find(letter);
        if (found != std::string_view::npos) {
            out += '\\';
            out += names[found];
            text.remove_prefix(1);
            continue;
        }
        std::string character;
        Text::Append(character, Text::TakeCharacter(text));
        for (const char16_t unit : Text::ToUtf16(character))
            fmt::format_to(std::back_inserter(out), "\\u{:04x}", static_cast<unsigned>(unit));
    }
    out += '"';
}

void WriteNumber(std::string& out, double number) {
    if (!std::isfinite(number)) {
        // JSON has no such number, and writing it would make the whole text unreadable.
        Log::Error("{} can't be written as JSON; 0 stands in its place", number);
        number = 0;
    }
    out += Text::OfNumber(number);
}

// Nested values are visited with this same object, so level follows the nesting.
class Writer {
public:
    Writer(std::string& out, bool isIndented) : out(out), isIndented(isIndented) {}

    void operator()(std::monostate) { out += "null"; }
    void operator()(bool value) { out += value ? "true" : "false"; }
    void operator()(std::int64_t value) { fmt::format_to(std::back_inserter(out), "{}", value); }
    void operator()(std::int32_t value) { (*this)(std::int64_t{value}); }
    void operator()(std::uint32_t value) { (*this)(std::int64_t{value}); }
    void operator()(double value) { WriteNumber(out, value); }
    void operator()(float value) { WriteNumber(out, value); }
    void operator()(const std::string& text) { WriteText(out, text); }
    void operator()(const std::shared_ptr<Json::List>& list) {
        WriteAll('[', ']', *list, [&](const Json& value) { std::visit(*this, value.value); });
    }
    void operator()(const std::shared_ptr<JsonTable>& table) {
        WriteAll('{', '}', *table, [&](const JsonTable::Entry& entry) {
            WriteText(out, entry.key);
            out += isIndented ? ": " : ":";
            std::visit(*this, entry.value.value);
        });
    }

private:
    template <class Items, class WriteItem>
    void WriteAll(char open, char close, const Items& items, WriteItem write) {
        out += open;
        ++level;
        bool isFirst = true;
        for (const auto& item : items) {
            if (!std::exchange(isFirst, false)) out += ',';
            StartLine();
            write(item);
        }
        --level;
        // isFirst is still true after an empty list or table, which is therefore closed on the
        // same line, as [].
        if (!isFirst) StartLine();
        out += close;
    }
    void StartLine() {
        if (isIndented) out.append("\n").append(2 * level, ' ');
    }

    std::string& out;
    bool isIndented;
    std::size_t level = 0;
};

}  // namespace

Json::Json(List list) : value(std::make_shared<List>(std::move(list))) {}
Json::Json(Table table) : value(std::make_shared<Table>(std::move(table))) {}

// Blank text is null without a warning; the reader would report it as an error.
Json Json::Parse(std::string_view text) { return Text::Trim(text).empty() ? Json() : Read(text, true); }

std::string Json::Write(bool isIndented) const {
    std::string text;
    std::visit(Writer(text, isIndented), value);
    return text;
}

std::string Json::ToText() const { return AsText() ? *AsText() : Write(); }

std::optional<double> Json::AsNumber() const {
    return std::visit(
        []<class T>(const T& number) -> std::optional<double> {
            if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>)
                return static_cast<double>(number);
            else
                return std::nullopt;
        },
        value);
}

std::optional<std::int64_t> Json::AsInteger() const {
    return std::visit(
        []<class T>(const T& number) -> std::optional<std::int64_t> {
            if constexpr (std::is_floating_point_v<T>) {
                // Halves go to the even neighbour in the default rounding mode: 2.5 gives 2 and
                // 3.5 gives 4. NaN fails both comparisons below, and 2^63 is shut out because it
                // exceeds the largest integer by one.
                const double nearest = std::nearbyint(static_cast<double>(number));
                if (nearest >= -0x1p63 && nearest < 0x1p63) return static_cast<std::int64_t>(nearest);
                return std::nullopt;
            } else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>) {
                return number;
            } else {
                return std::nullopt;
            }
        },
        value);
}

Json::List* Json::AsList() const {
    const auto* list = std::get_if<std::shared_ptr<List>>(&value);
    return list ? list->get() : nullptr;
}

Json::Table* Json::AsTable() const {
    const auto* table = std::get_if<std::shared_ptr<Table>>(&value);
    return table ? table->get() : nullptr;
}

// A missing key, or a value that isn't a table, gives the shared null, so lookups can be chained
// without checks.
const Json& Json::operator[](std::string_view key) const {
    static const Json null;
    const Table* table = AsTable();
    const Json* found = table ? table->Find(key) : nullptr;
    return found ? *found : null;
}

// Works on null, which turns into an empty table first, and on tables. Any other value must not
// get here, as AsTable gives nullptr for it.
Json& Json::Set(std::string_view key, Json member) {
    if (IsNull()) *this = Table();
    return (*AsTable())[key] = std::move(member);
}

JsonTable::JsonTable(std::initializer_list<std::pair<std::string_view, Json>> members) {
    for (const auto& [key, value] : members) (*this)[key] = value;
}

JsonTable::JsonTable(std::vector<Entry> unordered) : entries(std::move(unordered)) {
    if (std::ranges::is_sorted(entries, std::less_equal(), &Entry::key)) return;  // already sorted, without equal keys
    std::ranges::stable_sort(entries, {}, &Entry::key);
    const auto isSameKey = [](const Entry& a, const Entry& b) { return a.key == b.key; };
    // Unique keeps the first of equal keys, so running it backwards keeps the last one given, and
    // the survivors gather at the back. Sorted keys a=1, a=2, a=4, b=0, b=3 leave a=4 and b=3;
    // base() marks where they begin, and all before that is erased.
    entries.erase(entries.begin(), std::unique(entries.rbegin(), entries.rend(), isSameKey).base());
}

// Gives the first entry whose key isn't less than this one: the entry itself or the spot where it
// belongs. Callers must check both for the end and for the key.
std::vector<JsonTable::Entry>::iterator JsonTable::Place(std::string_view key) {
    return std::ranges::lower_bound(entries, key, {}, [](const Entry& entry) { return std::string_view(entry.key); });
}

const Json* JsonTable::Find(std::string_view key) const {
    const auto place = const_cast<JsonTable*>(this)->Place(key);
    return place != entries.end() && place->key == key ? &place->value : nullptr;
}

Json& JsonTable::operator[](std::string_view key) {
    auto place = Place(key);
    // Inserting at this place keeps the keys sorted. It can move the other entries, which
    // invalidates references given out before.
    if (place == entries.end() || place->key != key) place = entries.insert(place, {std::string(key), {}});
    return place->value;
}

void JsonTable::Erase(std::string_view key) {
    const auto place = Place(key);
    if (place != entries.end() && place->key == key) entries.erase(place);
}

bool ValueTypeFor<Json>::ParseText(Json& value, std::string_view text) const {
    value = Json::Parse(text);
    // Parse gives null for unreadable text as well, so only the word itself counts as a null that
    // was meant.
    return !value.IsNull() || Text::Trim(text) == "null";
}
std::string ValueTypeFor<Json>::PrintText(const Json& value) const { return value.Write(); }
