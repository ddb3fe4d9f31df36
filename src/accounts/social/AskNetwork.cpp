#include "accounts/social/AskNetwork.h"

#include "platform/ActivityManager.h"

Routine AskNetwork(std::shared_ptr<ISocialNetwork> network, std::vector<std::string> permissions,
                   EnumeratorResult<ISocialNetwork::SignInAnswer> answer) {
    // The game ignores the resume event that follows when the network's dialog closes.
    co_yield OnExit{ActivityManager::PopIgnoreNextOnResumeEventIfNoNewIntent};
    ActivityManager::PushIgnoreNextOnResumeEventIfNoNewIntent();
    const EnumeratorResult<bool> isAnswered;
    network->SignIn(std::move(permissions), [answer, isAnswered](ISocialNetwork::SignInAnswer given) {
        answer.value = std::move(given);
        isAnswered.value = true;
    });
    while (!isAnswered.value) co_yield NextFrame{};
}
