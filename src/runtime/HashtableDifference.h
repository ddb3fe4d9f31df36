#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/Json.h"

// Tells what a newer table changes, as paths such as "privateSettings.in.coins": patches for the backend are made of
// them. Tables are compared member by member, lists element by element, single values by their text, so 5 equals 5.0. A
// list that differs anywhere is replaced as a whole.
namespace HashtableDifference {

enum class CallbackResult { Continue, Break };
using Callback = std::function<CallbackResult(const std::string& path, bool isDeleted, const Json& value)>;

// Calls the callback for each difference. False when the callback has ended this early.
bool EnumerateDifferences(const Json& current, const Json& newer, std::string_view rootPath, const Callback& callback);
bool AnyDifference(const Json& current, const Json& newer);
// Adds the new value of each path that was changed or added, and true for each that was removed.
void CollectDiffPaths(const Json& current, const Json& newer, std::string_view rootPath, JsonTable& pathsToChange,
                      JsonTable& pathsToRemove);

}  // namespace HashtableDifference
