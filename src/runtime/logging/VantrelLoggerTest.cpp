/*
 * Checks that a message is built only if it passes the filters, and how levels and categories look
 * in the engine's log.
 */
#include "runtime/VantrelLogger.h"

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"

TEST(VantrelLogger, BuildsOnlyTheMessagesThatAreWritten) {
    // Throws when called, so a message built in vain fails the test.
    const auto refuse = []() -> std::string { Fail("nobody reads this"); };
    const auto text = [] { return "text"; };
    VantrelLogger::Fatal("Ads", refuse);

    Log::Capture log;
    const auto transport = std::make_shared<VantrelLogger::EngineDebugTransport>();
    VantrelLogger::AddTransport(transport);
    // Added twice, it must still write each line once.
    VantrelLogger::AddTransport(transport);
    EXPECT_TRUE(VantrelLogger::TransportOfTypeExists<VantrelLogger::EngineDebugTransport>());

    VantrelLogger::SetLogLevel(VantrelLogger::Level::Warning);
    VantrelLogger::Info("Ads", refuse);
    VantrelLogger::Warning("Ads", text);
    VantrelLogger::DisableCategory("Ads");
    VantrelLogger::Fatal("Ads", refuse);
    VantrelLogger::Fatal("ads", text);
    VantrelLogger::SetDisabledCategories({});
    VantrelLogger::Error("Ads", text);
    EXPECT_EQ(log.Text(), "warning: [Ads] text\nerror: [ads] text\nerror: [Ads] text\n");

    // The logger's state is global and outlives this test, so transport and level are put back.
    VantrelLogger::RemoveTransport(transport);
    VantrelLogger::SetLogLevel(VantrelLogger::Level::Trace);
    VantrelLogger::Fatal("Ads", refuse);
}
