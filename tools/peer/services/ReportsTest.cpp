#include <gtest/gtest.h>

#include "peer/Services.h"

namespace {

// The worked example of a signed message.
PeerRequest MakeReport() {
    const std::string event = R"({"eventName":"gameEnded","eventTimestamp":1000})";
    return {.method = "POST",
            .path = "/collect/v4/dabbleroo",
            .headers = {{"content-type", "application/json"},
                        {"x-vantrel-install-id", "install"},
                        {"x-vantrel-analytics-secret-id", "vantrel"},
                        {"x-vantrel-analytics-signature",
                         "d8f9b334699ae0c453315bdd8b22df11e4ec61473b0627854bdb1b7eb21199e9"},
                        {"x-vantrel-analytics-bundle-identifier", "game"},
                        {"x-vantrel-analytics-app-version-name", "1.0.0"},
                        {"x-vantrel-analytics-app-version-code", "1"}},
            .body = R"({"eventList":[)" + event + "," + event + "]}"};
}

}  // namespace

TEST(ReportServices, TakeWhatIsSignedOnce) {
    PeerServices services;
    services.game = {{"VANTREL_ANALYTICS_APP_ID", "dabbleroo"},
                     {"ANALYTICS_SECRET", "00000000-0000-0000-0000-000000000000"}};
    AddReports(services);
    Json kept{JsonTable()};
    const auto codeOf = [&](const std::function<void(PeerRequest&)>& change) {
        PeerRequest request = MakeReport();
        change(request);
        return services.Answer(request, kept).body["rc"].AsInteger();
    };
    EXPECT_EQ(codeOf([](PeerRequest& request) { request.body.clear(); }), -1);
    EXPECT_EQ(codeOf([](PeerRequest& request) { request.path = "/collect/v4/other"; }), -2);
    EXPECT_EQ(codeOf([](PeerRequest& request) { request.headers.erase("x-vantrel-install-id"); }), -3);
    EXPECT_EQ(codeOf([](PeerRequest& request) { request.headers["x-vantrel-analytics-secret-id"] = "me"; }), -4);
    EXPECT_EQ(codeOf([](PeerRequest& request) { request.body += " "; }), -5);
    EXPECT_TRUE(kept["reports"].IsNull());
    for (int i = 0; i < 2; ++i) EXPECT_EQ(codeOf([](PeerRequest&) {}), 0);
    EXPECT_EQ(kept["reports"]["received"].Write(), R"({"null|gameEnded|null|null|1970-01-01":2})");
}
