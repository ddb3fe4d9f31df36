#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "base/ValueTypes.h"

class JsonTable;

// A value as JSON knows it. Copies share tables and lists, as references to one object. Numbers keep the kind that they
// were made with; those read from a text are doubles, or 64-bit integers where a double would lose digits.
class Json {
public:
    using List = std::vector<Json>;
    using Table = JsonTable;
    using Value = std::variant<std::monostate, bool, std::int32_t, std::uint32_t, std::int64_t, float, double,
                               std::string, std::shared_ptr<List>, std::shared_ptr<Table>>;

    Json() = default;
    Json(bool value) : value(value) {}
    Json(std::int32_t value) : value(value) {}
    Json(std::uint32_t value) : value(value) {}
    Json(std::int64_t value) : value(value) {}
    Json(float value) : value(value) {}
    Json(double value) : value(value) {}
    Json(std::string value) : value(std::move(value)) {}
    Json(std::string_view value) : value(std::string(value)) {}
    Json(const char* value) : value(std::string(value)) {}
    Json(List list);
    Json(Table table);
    Json(const void*) = delete;

    // Reads the first complete value of a text, and ignores what follows it. Damaged text gives null and a line in the
    // log.
    static Json Parse(std::string_view text);
    // Writes the value without blanks, or, when indented, with two for each level. Everything outside ASCII is escaped.
    std::string Write(bool isIndented = false) const;
    // A text without its quotes, anything else as it is written.
    std::string ToText() const;

    bool IsNull() const { return std::holds_alternative<std::monostate>(value); }
    const bool* AsBool() const { return std::get_if<bool>(&value); }
    const std::string* AsText() const { return std::get_if<std::string>(&value); }
    std::optional<double> AsNumber() const;
    std::optional<std::int64_t> AsInteger() const;  // the nearest one, halves to even
    List* AsList() const;
    Table* AsTable() const;

    // The value under a key; null when there is none, or this is no table.
    const Json& operator[](std::string_view key) const;
    // Sets a member of this table. If this is null, it becomes a table.
    Json& Set(std::string_view key, Json value);

    // The same kind of number, the same table or list, not only equal ones.
    bool operator==(const Json&) const = default;

    Value value;
};

// The members of a JSON object, in order of their keys.
class JsonTable {
public:
    struct Entry {
        std::string key;
        Json value;
    };

    JsonTable() = default;
    JsonTable(std::initializer_list<std::pair<std::string_view, Json>> members);
    explicit JsonTable(std::vector<Entry> unordered);  // of equal keys the last one counts

    const Json* Find(std::string_view key) const;
    bool Contains(std::string_view key) const { return Find(key); }
    Json& operator[](std::string_view key);
    void Erase(std::string_view key);
    std::size_t Count() const { return entries.size(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

private:
    std::vector<Entry>::iterator Place(std::string_view key);

    std::vector<Entry> entries;
};

// As a member of a described class it holds whatever stands there.
template <>
struct ValueTypeFor<Json> final : TextFormType<Json> {
    bool ParseText(Json& value, std::string_view text) const override;
    std::string PrintText(const Json& value) const override;
};
