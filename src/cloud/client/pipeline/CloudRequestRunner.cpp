#include "cloud/client/pipeline/CloudRequestRunner.h"

#include <fmt/format.h>

#include "runtime/RunOnThread.h"
#include "runtime/VantrelLogger.h"

namespace {

template <class... Arguments>
void LogInfo(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
    VantrelLogger::Info(LogCategory::cloud, [&] { return fmt::format(text, std::forward<Arguments>(arguments)...); });
}

// An answer that no server gave.
std::string MakeErrorBody(ReturnCode::Member returnCode, std::string_view errorInfo) {
    return Json(JsonTable{{"returnCode", static_cast<int>(returnCode)}, {"errorInfo", errorInfo}}).Write();
}

std::string BodyOf(const IWebRequest* answer) {
    if (!answer) return MakeErrorBody(ReturnCode::ClientConnectionError, "Request timed out...");
    if (!answer->Error().empty()) return MakeErrorBody(ReturnCode::ClientConnectionError, answer->Error());
    if (answer->Text().empty()) return MakeErrorBody(ReturnCode::UnexpectedError, "Unexpected error...");
    return answer->Text();
}

void Abort(ICloudRequest& request) {
    VantrelLogger::Warning(LogCategory::cloud, [&] {
        return fmt::format("Authentication unavailable for endpoint '{}'. '{}' is required for this endpoint!",
                           request.endpoint, NameOf(request.authenticationMode));
    });
    request.Answer(MakeErrorBody(ReturnCode::AuthenticationFailed, "Authentication unavailable, request aborted..."));
}

}  // namespace

Routine CloudRequestRunner::ExecuteRequest(std::shared_ptr<ICloudRequest> request) {
    LogInfo("Starting request for '{}' with priority '{}'", request->endpoint, NameOf(request->priority));
    if (!builder.authentication->CanAuthenticate(request->authenticationMode)) {
        Abort(*request);
        co_return;
    }
    LogInfo("Request '{}' entering queue with priority '{}'", request->endpoint, NameOf(request->priority));
    queue.Enqueue(*request);
    co_yield OnExit{[this, request] { queue.Remove(*request); }};
    while (!queue.IsNextRequest(*request)) co_yield NextFrame{};
    LogInfo("Request '{}' completed queue with priority '{}'", request->endpoint, NameOf(request->priority));

    EnumeratorResult<int> returnCode;
    co_yield Send(request, returnCode);
    if (returnCode == ReturnCode::AuthenticationFailedInvalidNonce) {
        LogInfo("Retrying request {}", request->endpoint);
        co_yield Send(request, returnCode);
    }
    if (ReturnCode::IsUncertain(returnCode) && !builder.configuration.host.empty()) events->noAnswerCame.Raise();
}

Routine CloudRequestRunner::Send(std::shared_ptr<ICloudRequest> request, EnumeratorResult<int> returnCode) {
    EnumeratorResult<std::shared_ptr<IWebRequest>> answer;
    co_yield http->Run(builder.Build(*request), request->priority, answer);
    if (answer.value && !builder.installId->IsSet()) {
        if (auto given = answer.value->Header("x-vantrel-install-id"); given && !given->empty())
            builder.installId->Set(std::move(*given));
    }

    // Large answers are read while the game goes on. The worker may outlive this routine, so it has its own hold.
    const std::shared_ptr<ICloudResponse> response = request->MakeResponse();
    co_yield RunOnThread([response, body = BodyOf(answer.value.get())] { response->SetBody(body); });
    request->SetResponse(response);
    if (response->WasSuccessful()) {
        LogInfo("Request '{}' completed with success, response return code: '{}'", request->endpoint,
                ReturnCode::ToString(response->GetReturnCode()));
    } else {
        LogInfo("Request '{}' completed with failure, response return code: '{}', error: '{}'", request->endpoint,
                ReturnCode::ToString(response->GetReturnCode()), response->GetErrorInfo());
    }
    HandleResponse(*request, *response, answer.value ? answer.value->SecondsHeld() : 0);
    returnCode.value = response->GetReturnCode();
}

// The answer may have been held back while a level was played. The server's time has gone on since then.
void CloudRequestRunner::HandleResponse(const ICloudRequest& request, const ICloudResponse& response,
                                        std::int64_t secondsHeld) {
    if (const auto& data = response.GetDataAsObject()) {
        PersistedState state = builder.persistedState->Get();
        if (data->nonce && !data->nonce->session.empty() && !data->nonce->value.empty())
            state.nonceSession = data->nonce->session, state.nonceValue = data->nonce->value;
        if (data->serverTime != 0)
            state.serverTime = data->serverTime,
            state.serverTimeReceived = static_cast<std::int64_t>(clock->UtcNow().ToUnixSeconds()) - secondsHeld;
        builder.persistedState->Set(std::move(state));

        if (const JsonTable* metaData = data->metaData.AsTable(); metaData && metaData->Count() > 0)
            events->metaDataReceived.Raise(data->metaData, request.endpoint);
        if (data->serverTime != 0) events->serverTimeUpdated.Raise(data->serverTime + secondsHeld);
    }
    const int returnCode = response.GetReturnCode();
    if (returnCode >= 0) return;
    if (returnCode == ReturnCode::AuthenticationFailed || returnCode == ReturnCode::InvalidDeviceInContext ||
        returnCode == ReturnCode::InvalidUserInContext)
        builder.authentication->GetAuthenticationProvider(request.authenticationMode).WasRefused();
    VantrelLogger::Log(returnCode == ReturnCode::AuthenticationFailedInvalidNonce ? VantrelLogger::Level::Info
                                                                                  : VantrelLogger::Level::Error,
                       LogCategory::cloud,
                       [&] { return request.endpoint + " - " + GetErrorMessage(returnCode, response.Body()); });
}

Routine CloudRequestRunnerInterceptor::ExecuteRequest(std::shared_ptr<ICloudRequest> request) {
    // A device without an id is registered before its first request. That request is sent even when the registration
    // fails. The registration's own request passes directly.
    if (request->authenticationMode != AuthenticationMode::DeviceRegistration && !installId->IsSet()) {
        if (const auto available = registrator.lock()) co_yield available->CreateOrUpdateDevice();
    }
    co_yield runner->ExecuteRequest(std::move(request));
}

std::string GetErrorMessage(int returnCode, std::string_view body) {
    constexpr std::pair<int, std::string_view> texts[] = {
        {-1, "Unexpected error received from server:"},
        {-2, "Unexpected mongodb related error received from server:"},
        {-3, "An invalid device was specified in context - client logic error!"},
        {-4, "An invalid user was specified in context - client logic error!"},
        {-5, "Device was missing from the context - client logic error!"},
        {-6, "User was missing from the context - client logic error!"},
        {-7, "Something was missing from the request body - client logic error!"},
        {-8, "Not latest version error received from server:"},
        {-9, "Validation error received from server:"},
        {-13, "Facebook access token was invalid:"},
        {-14, "The server was unable to reach an external source from the server:"},
        {-15, "Task timed out on server:"},
        {-18, "The current state of the object does not allow this operation:"},
        {-1000, "Something was not implemented on the server - client logic error!"},
        {-10000, "Client side connection error. No response received."}};
    if (returnCode == ReturnCode::AuthenticatedDataNotAllowed)
        return "Tried to access data not available for the authenticated user/device - client logic error!\n";
    for (const auto& [code, text] : texts) {
        if (code == returnCode) return fmt::format("{}\n{}", text, body);
    }
    return fmt::format("An unknown error return code ({}) was received - client/server logic error!\n{}",
                       ReturnCode::ToString(returnCode), body);
}
