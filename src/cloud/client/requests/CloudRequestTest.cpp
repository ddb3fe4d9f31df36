#include "cloud/client/CloudRequest.h"

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "cloud/client/ContentRecords.h"
#include "cloud/client/DeviceRecords.h"
#include "cloud/client/RequestFactory.h"
#include "runtime/Fiber.h"

namespace {

struct AnsweringRunner final : ICloudRequestRunner {
    std::string answer;
    std::vector<std::shared_ptr<ICloudRequest>> requests;

    Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) override {
        requests.push_back(request);
        request->Answer(answer);
        co_return;
    }
};

}  // namespace

TEST(CloudRequest, ReadsWhatTheBackendAnswers) {
    const Log::Capture log;
    const auto runner = std::make_shared<AnsweringRunner>();
    const RequestFactory factory(runner);
    struct Case {
        std::string answer;
        int returnCode;
        std::string errorInfo;
        bool hasConfiguration;
    };
    const std::string missing = "errorInfo was not available in response data";
    const std::string noObject = "No response data available - errorInfo not available";
    for (const auto& [answer, returnCode, errorInfo, hasConfiguration] :
         std::vector<Case>{{R"({"returnCode":0,"errorInfo":"","configuration":{"Version":2}})", 0, "", true},
                           {R"({"returnCode":1})", 1, missing, false},
                           {R"({"returnCode":-16,"errorInfo":"why","configuration":{"Version":2}})", -16, "why", true},
                           {R"({"returnCode":-404})", -404, missing, false},
                           {"{}", -1, missing, false},
                           {R"({"returnCode":"zero"})", -1, missing, false},
                           {"hello", -1, noObject, false},
                           {"[1]", -1, noObject, false}}) {
        runner->answer = answer;
        const auto request = factory.Make(CreateConfigurationGetRequest, {.version = 7}, RequestPriority::Default);
        EXPECT_EQ(request->GetResponse().GetReturnCode(), -1);
        Fiber fiber(FiberBucket::Manual);
        fiber.Start(request->Execute());
        fiber.StepUntilTerminated();
        const auto& response = request->GetResponse();
        EXPECT_EQ(response.GetReturnCode(), returnCode) << answer;
        EXPECT_EQ(response.WasSuccessful(), returnCode >= 0) << answer;
        EXPECT_EQ(response.GetErrorInfo(), errorInfo) << answer;
        EXPECT_EQ(response.GetResult().configuration.AsTable() != nullptr, hasConfiguration) << answer;
        EXPECT_EQ(response.Body(), answer);
        EXPECT_EQ(runner->requests.back()->parameters.Write(), R"({"version":7})");

        fiber.Start(request->Execute());
        EXPECT_THROW(fiber.StepUntilTerminated(), Error);
    }
}

TEST(CloudRequest, NamesReturnCodes) {
    EXPECT_EQ(ReturnCode::ToString(-11), "AuthenticationFailedInvalidNonce");
    EXPECT_EQ(ReturnCode::ToString(-10000), "ClientConnectionError");
    EXPECT_EQ(ReturnCode::ToString(-16), "-16");
}
