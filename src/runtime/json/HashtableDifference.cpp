/*
 * Compares two JSON objects and passes each added, changed or removed entry to a callback under a
 * dotted path. EnumerateDifferences descends where both sides hold objects and leaves other values
 * to AreSame, which comes back through AnyDifference for objects inside lists. A false result
 * means that the callback has broken off the walk, and AnyDifference uses this to stop at the
 * first difference.
 */
#include "runtime/HashtableDifference.h"

#include <algorithm>

namespace {

using HashtableDifference::CallbackResult;

// True and "true" differ, while 1 and "1" are the same.
std::string TextOf(const Json& value) {
    if (const bool* flag = value.AsBool()) return *flag ? "True" : "False";
    return value.ToText();
}

bool AreSame(const Json& old, const Json& newer) {
    // Null equals only null and is settled before texts are compared.
    if (newer.IsNull() || old.IsNull()) return newer.IsNull() && old.IsNull();
    if (newer.AsTable() || old.AsTable())
        return newer.AsTable() && old.AsTable() && !HashtableDifference::AnyDifference(old, newer);
    // Order counts, so [1, 2] and [2, 1] differ.
    if (newer.AsList() || old.AsList())
        return newer.AsList() && old.AsList() && std::ranges::equal(*old.AsList(), *newer.AsList(), AreSame);
    return TextOf(old) == TextOf(newer);
}

}  // namespace

bool HashtableDifference::EnumerateDifferences(const Json& current, const Json& newer, std::string_view rootPath,
                                               const Callback& callback) {
    // Anything that isn't an object counts as an empty one, so all entries of the other side are
    // reported.
    const JsonTable none;
    const JsonTable& before = current.AsTable() ? *current.AsTable() : none;
    const JsonTable& after = newer.AsTable() ? *newer.AsTable() : none;
    for (const auto& [key, value] : after) {
        const std::string path = std::string(rootPath) + key;
        const Json* old = before.Find(key);
        // From {"a": {"b": 1}} to {"a": {"b": 2}} the path is "a.b". If "a" is an object on one
        // side only, "a" is reported with its whole new value.
        if (old && old->AsTable() && value.AsTable()) {
            if (!EnumerateDifferences(*old, value, path + ".", callback)) return false;
        } else if (!old || !AreSame(*old, value)) {
            if (callback(path, false, value) == CallbackResult::Break) return false;
        }
    }
    // Removed entries follow after the changes of the same level. They have no new value, so the
    // callback gets true instead, which CollectDiffPaths stores in pathsToRemove.
    for (const auto& [key, value] : before) {
        if (!after.Contains(key) && callback(std::string(rootPath) + key, true, true) == CallbackResult::Break)
            return false;
    }
    return true;
}

bool HashtableDifference::AnyDifference(const Json& current, const Json& newer) {
    return !EnumerateDifferences(current, newer, "",
                                 [](const std::string&, bool, const Json&) { return CallbackResult::Break; });
}

void HashtableDifference::CollectDiffPaths(const Json& current, const Json& newer, std::string_view rootPath,
                                           JsonTable& pathsToChange, JsonTable& pathsToRemove) {
    EnumerateDifferences(current, newer, rootPath, [&](const std::string& path, bool isDeleted, const Json& value) {
        (isDeleted ? pathsToRemove : pathsToChange)[path] = value;
        return CallbackResult::Continue;
    });
}
