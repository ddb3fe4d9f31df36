#include "accounts/unused/StandaloneLogin.h"

#include "accounts/social/AskNetwork.h"

Routine LogInStandalone(std::shared_ptr<ISocialNetwork> network, std::shared_ptr<ISocialGraph> graph,
                        EnumeratorResult<StandaloneLoginResult> result) {
    if (!network->IsAvailable()) {
        result.value.error = "Facebook SDK could not be correctly initialized";
        co_return;
    }
    if (!graph->IsSessionValid()) co_yield AskNetwork(network, signInPermissions, {});
    if (graph->IsSessionValid()) {
        EnumeratorResult<UserIdAnswer> answer;
        co_yield graph->GetUserId(answer);
        result.value.error = answer.value.error;
        result.value.userId = answer.value.id;
    }
    result.value.isLoggedIn = graph->IsSessionValid();
}
