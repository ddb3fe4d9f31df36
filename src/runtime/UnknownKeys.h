#pragma once

#include <string_view>

#include "runtime/Json.h"

struct TypeInfo;

// Tells the log of the keys in a record that its class doesn't read. They are no mistake in what other versions of the
// game have written; in what people write they are nearly always a slip.
void ReportUnknownKeys(const TypeInfo& type, const Json& record, std::string_view name);
