/*
 * Tools for development: console commands, a check of the device's clock against the server's time
 * with a label that shows the difference, and a profiler for nested samples. The checker raises
 * events and the view follows them, so the label appears and goes without the view asking. The
 * profiler is one object for the process, which the LogSamples command reads. At the end stand the
 * builders that bring two of the debugging systems into the boot.
 */
#include <algorithm>
#include <cstdlib>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "boot/BuilderOf.h"
#include "boot/DebuggingToolsClientSystemBuilder.h"
#include "boot/OnDeviceConsoleSystemBuilder.h"
#include "boot/RuntimeConsole.h"
#include "boot/TimeChecking.h"
#include "boot/devtools/VantrelProfiler.h"
#include "engine/app/Screen.h"
#include "engine/render/Overlay.h"
#include "runtime/VantrelLogger.h"

ConsoleCommand ExecuteMethodCommand() {
    return {"Reflection", "ExecuteMethod", "Sends a message to a new object of a class: class, message",
            [](std::span<const std::string> arguments) {
                if (arguments.size() != 2) Fail("ExecuteMethod takes a class and a message");
                const TypeInfo* type = TypeRegistry::Find(arguments[0]);
                if (!type) Fail("Found no matching types");
                // Both are needed, since the object made here also has to be destroyed here.
                if (!type->make || !type->destroy)
                    Fail("Found no parameterless constructor for method's declaring type");
                // Lives only for this one message and is destroyed even if the class doesn't know
                // the message and Fail throws.
                const std::unique_ptr<void, void (*)(void*)> object(type->make(), type->destroy);
                if (!type->Send(object.get(), arguments[1])) Fail("Found no matching method");
                VantrelLogger::Info("Reflection", [] { return "No result"; });  // messages have none
            }};
}

ConsoleCommand LogSamplesCommand() {
    return {"VantrelProfiler", "LogSamples", "Logs the current samples",
            [](std::span<const std::string>) { Log::Info("{}", VantrelProfiler::Instance().ConstructProfileData()); }};
}

// The difference is in milliseconds and positive if the device is ahead: 90 s ahead gives 90000.
// It is clamped while still a double, because converting a value outside int's range is undefined,
// and the lower bound leaves out the one int whose abs would overflow. Each reading beyond the
// limit raises offsetDetected, but offsetStopped is raised only by the first reading back within
// it.
void TimeChecker::ServerTimeReceived(std::int64_t unixSeconds) {
    const double difference = (clock->UtcNow() - DateTime::FromUnixSeconds(unixSeconds)).TotalSeconds() * 1000;
    const int before = std::exchange(offset, static_cast<int>(std::clamp(difference, -2147483647.0, 2147483647.0)));
    if (std::abs(offset) > offsetToShowWarning)
        offsetDetected.Raise(offset);
    else if (std::abs(before) > offsetToShowWarning)
        offsetStopped.Raise();
}

// Shows whole units of the largest one that fits and drops the rest: 5400000 gives "1 h" and
// -90000 gives "-1 m". The last unit is accepted for any size, so the search always finds one and
// 0 gives "0 ms".
std::string FormatClockOffset(int milliseconds) {
    constexpr std::pair<int, const char*> units[] = {
        {86400000, "d"}, {3600000, "h"}, {60000, "m"}, {1000, "s"}, {1, "ms"}};
    const int size = std::abs(milliseconds);
    const auto& [length, name] =
        *std::ranges::find_if(units, [size](const auto& unit) { return size >= unit.first || unit.first == 1; });
    return fmt::format("{}{} {}", milliseconds < 0 ? "-" : "", size / length, name);
}

// The first offset reported stays on show until the checker says it has stopped; later readings
// don't change it. Both callbacks hold this view's address, so it must not move or go while they
// are subscribed.
void SimpleTimeTravelView::Follow(TimeChecker& checker) {
    detected = checker.offsetDetected.Subscribe([this](int milliseconds) { offset = offset.value_or(milliseconds); });
    stopped = checker.offsetStopped.Subscribe([this] { offset.reset(); });
}

void SimpleTimeTravelView::Gui() {
    if (!offset) return;
    const Rect area = Rect::FromCenter({static_cast<float>(Screen::Width()) / 1.5f, 25}, {150, 25});
    Overlay::Box(area);
    Overlay::Label(area, "Offset: " + FormatClockOffset(*offset), {1, 0, 0, 1});
}

VantrelProfiler& VantrelProfiler::Instance() {
    static VantrelProfiler profiler;
    return profiler;
}

long long VantrelProfiler::MillisecondsSince(Clock::time_point start) {
    return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
}

void VantrelProfiler::Begin(std::string name) {
    if (name.empty()) return Log::Warning("a sample needs a name");
    // Names of open samples are unique because a timing is stored by name alone.
    if (std::ranges::find(open, name, &Sample::name) != open.end())
        return Log::Warning("the sample '{}' has begun already", name);
    Log::Info("Sample Begin: {}", name);
    // The -1 stands for a sample still running and replaces the time of an earlier one with this
    // name. It is set before the name is moved away below.
    timings[name] = -1;
    open.push_back({std::move(name), Clock::now()});
}

// Ends the sample begun last, so samples have to be nested: after Begin A and Begin B, the first
// End closes B.
void VantrelProfiler::End() {
    if (open.empty()) return Log::Warning("there is no sample to end");
    const Sample sample = std::move(open.back());
    open.pop_back();
    const long long milliseconds = MillisecondsSince(sample.start);
    timings[sample.name] = static_cast<double>(milliseconds);
    Log::Info("Sample Created: {} {}ms", sample.name, milliseconds);
}

// Goes from the innermost sample outwards and gives the time each has run so far, without ending
// it.
void VantrelProfiler::LogSampleStack() const {
    for (auto sample = open.rbegin(); sample != open.rend(); ++sample)
        Log::Info("{} - {}", sample->name, MillisecondsSince(sample->start));
}

// Gives the latest time for each name, and -1ms for a sample that hasn't ended.
std::string VantrelProfiler::ConstructProfileData() const {
    std::string text;
    for (const auto& [name, milliseconds] : timings) text += fmt::format("{} - {}ms\n", name, milliseconds);
    return text;
}

DebuggingToolsClientSystem DebuggingToolsClientSystemBuilder::Build() { return {std::make_shared<VantrelDateTime>()}; }
// Instantiates the template here, next to the definition of Build that it uses.
template BuilderInfo BuilderOf<DebuggingToolsClientSystemBuilder>();

OnDeviceConsoleSystem OnDeviceConsoleSystemBuilder::Build() { return {std::make_shared<NullRuntimeConsole>()}; }
template BuilderInfo BuilderOf<OnDeviceConsoleSystemBuilder>();
