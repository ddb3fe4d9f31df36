#include "cloud/client/CloudRequest.h"

#include "base/Errors.h"
#include "runtime/FiberHelper.h"

std::string ReturnCode::ToString(int returnCode) {
    const std::string_view name = NameOf(static_cast<Member>(returnCode));
    return name.empty() ? std::to_string(returnCode) : std::string(name);
}

void ICloudResponse::SetBody(std::string text) {
    body = std::move(text);
    const Json answer = Json::Parse(body);
    if (!answer.AsTable()) return;
    JsonSerializer::ApplyHashtableToObject(data.emplace(), answer);
    if (!answer["returnCode"].AsNumber()) data->returnCode = ReturnCode::UnexpectedError;  // a text would count as 0
    ReadResult(answer);
}

Routine ICloudRequest::Execute() {
    const auto runnerOfThisOne = std::exchange(runner, nullptr);
    if (!runnerOfThisOne) Fail("This request has already been executed. Create a new instance to run another request!");
    const auto isSenderHere = [=, this] { return !sender || *sender == runnerOfThisOne->CurrentUser(); };
    co_yield FiberHelper::RunWhile(runnerOfThisOne->ExecuteRequest(shared_from_this()), isSenderHere);
    if (!isSenderHere())
        Answer(Json(JsonTable{{"returnCode", static_cast<int>(ReturnCode::SenderHasLeft)},
                              {"errorInfo", "Who has asked isn't signed in any more"}})
                   .Write());
}

void ICloudRequest::Answer(std::string body) {
    response = MakeResponse();
    response->SetBody(std::move(body));
}
