/*
 * Passes log messages to a shared list of transports, filtered by a lowest level and a set of
 * disabled categories. The filter is ShouldLog() alone: Write() doesn't ask it, so a caller has to
 * do so first.
 */
#include "runtime/VantrelLogger.h"

#include <algorithm>

#include "base/Log.h"

namespace {

std::vector<std::shared_ptr<VantrelLogger::ITransport>> transports;
std::set<std::string, std::less<>> disabledCategories;
VantrelLogger::Level lowest = VantrelLogger::Level::Trace;

}  // namespace

void VantrelLogger::EngineDebugTransport::Write(Level level, std::string_view category, std::string_view message) {
    const auto kind = level == Level::Warning                          ? ::Log::Level::Warning
                      : level == Level::Error || level == Level::Fatal ? ::Log::Level::Error
                                                                       : ::Log::Level::Plain;
    ::Log::Write(kind, fmt::format("[{}] {}", category, message));
}

void VantrelLogger::AddTransport(std::shared_ptr<ITransport> transport) {
    // Compares pointers, so two transports of the same type can both be added.
    if (std::ranges::find(transports, transport) == transports.end()) transports.push_back(std::move(transport));
}
void VantrelLogger::RemoveTransport(const std::shared_ptr<ITransport>& transport) { std::erase(transports, transport); }
const std::vector<std::shared_ptr<VantrelLogger::ITransport>>& VantrelLogger::Transports() { return transports; }

VantrelLogger::Level VantrelLogger::LogLevel() { return lowest; }
void VantrelLogger::SetLogLevel(Level level) { lowest = level; }
void VantrelLogger::EnableCategory(std::string_view category) {
    // The set is searched by string_view, without building a string; erasing then goes by the
    // iterator.
    if (const auto found = disabledCategories.find(category); found != disabledCategories.end())
        disabledCategories.erase(found);
}
void VantrelLogger::DisableCategory(std::string_view category) { disabledCategories.emplace(category); }
void VantrelLogger::SetDisabledCategories(std::set<std::string, std::less<>> categories) {
    disabledCategories = std::move(categories);
}

bool VantrelLogger::ShouldLog(Level level, std::string_view category) {
    // Without a transport even Fatal is refused, and a disabled category is silent at every level.
    return !transports.empty() && level >= lowest && !disabledCategories.contains(category);
}

void VantrelLogger::Write(Level level, std::string_view category, std::string_view message) {
    // Loops over a copy, so a transport may add or remove transports while it writes. The copy
    // also keeps a removed one alive until the loop ends.
    for (const auto& transport : std::vector(transports)) transport->Write(level, category, message);
}
