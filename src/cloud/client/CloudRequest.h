// Calls of the game's backend. A module picks an endpoint from the headers of records, has the RequestFactory make its
// request, runs that on a fiber and reads what came of it:
//
//   const auto request = requestFactory->Make(CreateGetProfileRequest, {}, RequestPriority::Default);
//   co_yield request->Execute();
//   if (const auto& response = request->GetResponse(); response.WasSuccessful()) Show(response.GetResult().profile);
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/Enumeration.h"
#include "cloud/client/Endpoint.h"
#include "runtime/JsonSerializer.h"
#include "runtime/Routine.h"

enum class RequestPriority : int { Default = 0, Interactive = 100 };  // the player waits for an interactive one

template <>
inline constexpr auto enumerationMembers<RequestPriority> =
    MembersWith<RequestPriority>(std::integer_sequence<int, 0, 100>());

// How a request ended, as the backend says: from 0 on, all went well. It may give numbers that aren't listed here, so a
// code is kept as an int, and compared with these.
namespace ReturnCode {

// clang-format off
enum Member : int {
    NoErrorAlreadyLatestVersion = 1, NoError = 0,
    UnexpectedError = -1, UnexpectedMongoDbError = -2, InvalidDeviceInContext = -3, InvalidUserInContext = -4,
    MissingDeviceInContext = -5, MissingUserInContext = -6, InvalidOrMissingDataInBody = -7, NotLatestVersion = -8,
    ValidationError = -9, AuthenticationFailed = -10, AuthenticationFailedInvalidNonce = -11,
    AuthenticatedDataNotAllowed = -12, InvalidFacebookAccessToken = -13, ExternalConnectionError = -14, TimedOut = -15,
    NotAllowedOperation = -18, Incompatible = -20, NotFound = -404, DevelopmentNotImplemented = -1000,
    ClientConnectionError = -10000,  // no answer came
    SenderHasLeft = -10001,  // the player in whose name the request was made has signed out
};
// clang-format on

std::string ToString(int returnCode);  // the member's name, or the number when it has none
// True when it isn't certain whether the backend has done what was asked for: no answer came, or one that tells of
// trouble and not of a refusal. So it must be asked again.
constexpr bool IsUncertain(int returnCode) {
    switch (returnCode) {
        case UnexpectedError:  // also whatever isn't an answer of the backend, such as a web page
        case UnexpectedMongoDbError:
        case InvalidDeviceInContext:  // until they are registered again
        case InvalidUserInContext:
        case AuthenticationFailed:
        case AuthenticationFailedInvalidNonce:
        case ExternalConnectionError:
        case TimedOut:
        case ClientConnectionError:
        case SenderHasLeft:
            return true;
        default:
            return false;
    }
}

}  // namespace ReturnCode

template <>
inline constexpr auto enumerationMembers<ReturnCode::Member> =
    MembersWith<ReturnCode::Member>(std::integer_sequence<int, 1, 0, -1, -2, -3, -4, -5, -6, -7, -8, -9, -10, -11, -12,
                                                          -13, -14, -15, -18, -20, -404, -1000, -10000, -10001>());

// What every answer holds, beside the result of its endpoint.
struct CloudResponseObject {
    struct Nonce {
        std::string session, value;
        static void Describe(auto& type) { type.Json("session", &Nonce::session).Json("value", &Nonce::value); }
    };
    std::int64_t serverTime = 0;  // seconds since 1970; 0 when it wasn't told
    Json metaData;
    std::optional<Nonce> nonce;  // the next request must carry it
    int returnCode = ReturnCode::UnexpectedError;
    std::string errorInfo = "errorInfo was not available in response data";

    static void Describe(auto& type) {
        type.Json("time", &CloudResponseObject::serverTime)
            .Json("metaData", &CloudResponseObject::metaData)
            .Json("nonce", &CloudResponseObject::nonce)
            .Json("returnCode", &CloudResponseObject::returnCode)
            .Json("errorInfo", &CloudResponseObject::errorInfo);
    }
};

class ICloudResponse {
public:
    virtual ~ICloudResponse() = default;

    int GetReturnCode() const { return data ? data->returnCode : ReturnCode::UnexpectedError; }
    bool WasSuccessful() const { return GetReturnCode() >= 0; }
    std::string GetErrorInfo() const {
        return data ? data->errorInfo : "No response data available - errorInfo not available";
    }
    const std::optional<CloudResponseObject>& GetDataAsObject() const { return data; }
    const std::string& Body() const { return body; }

    // Reads an answer, on any thread.
    void SetBody(std::string text);

protected:
    virtual void ReadResult(const Json& answer) = 0;

private:
    std::string body;
    std::optional<CloudResponseObject> data;  // nothing when the body is no JSON object
};

template <class Result>
class CloudResponse final : public ICloudResponse {
public:
    // An answer can tell of an error and hold a result nevertheless. What it doesn't hold has its default.
    const Result& GetResult() const { return result; }

private:
    void ReadResult(const Json& answer) override { JsonSerializer::ApplyHashtableToObject(result, answer); }

    Result result;
};

class ICloudRequest;

// Gets the answer to a request. A test gives the RequestFactory a runner of its own, which looks at the request and
// calls `request->Answer(text)`.
class ICloudRequestRunner {
public:
    virtual ~ICloudRequestRunner() = default;
    virtual Routine ExecuteRequest(std::shared_ptr<ICloudRequest> request) = 0;
    virtual std::string CurrentUser() const { return {}; }  // empty while nobody is signed in
};

// The side of a request that its runner sees.
class ICloudRequest : public std::enable_shared_from_this<ICloudRequest> {
public:
    const std::string endpoint;  // "/profile/v1/get"
    const AuthenticationMode authenticationMode;
    const RequestPriority priority;
    const Json parameters;  // a table
    // To whom the request belongs from the moment it is made: a player, nobody (empty), or, without a sender, this
    // device.
    const std::optional<std::string> sender;

    virtual ~ICloudRequest() = default;

    // Ends when the response is there, or at once when the player signs out or another one signs in: the next player
    // must get neither the request nor its answer. A request can be executed only once.
    Routine Execute();

    // An empty response, of the kind that this request expects.
    virtual std::shared_ptr<ICloudResponse> MakeResponse() const = 0;
    void SetResponse(std::shared_ptr<ICloudResponse> made) { response = std::move(made); }
    void Answer(std::string body);

protected:
    ICloudRequest(std::shared_ptr<ICloudRequestRunner> runner, std::string_view endpoint, AuthenticationMode mode,
                  RequestPriority priority, Json parameters, std::optional<std::string> sender)
        : endpoint(endpoint),
          authenticationMode(mode),
          priority(priority),
          parameters(std::move(parameters)),
          sender(std::move(sender)),
          runner(std::move(runner)) {}

    std::shared_ptr<ICloudResponse> response;

private:
    std::shared_ptr<ICloudRequestRunner> runner;  // until it is executed
};

template <class Result>
class CloudRequest final : public ICloudRequest {
public:
    CloudRequest(std::shared_ptr<ICloudRequestRunner> runner, std::string_view endpoint, AuthenticationMode mode,
                 RequestPriority priority, Json parameters, std::optional<std::string> sender = {})
        : ICloudRequest(std::move(runner), endpoint, mode, priority, std::move(parameters), std::move(sender)) {
        response = MakeResponse();
    }

    // Until the answer comes, this is the response of a failed request.
    const CloudResponse<Result>& GetResponse() const { return static_cast<const CloudResponse<Result>&>(*response); }

    std::shared_ptr<ICloudResponse> MakeResponse() const override { return std::make_shared<CloudResponse<Result>>(); }
};
