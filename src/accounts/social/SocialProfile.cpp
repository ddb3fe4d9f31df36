#include "accounts/social/SocialProfile.h"

#include <algorithm>

#include "base/Text.h"

const FacebookUser& SocialProfile::GetFacebookUser() const {
    static const FacebookUser nobody;
    return state.user ? *state.user : nobody;
}

bool SocialProfile::HasFriendListPermissions() const {
    return std::ranges::any_of(state.permissions, [](const std::string& permission) {
        return Text::EqualsIgnoringCase(permission, "user_friends");
    });
}

Routine SocialProfile::Update(Question question, EnumeratorResult<bool> isSuccessful) {
    EnumeratorResult<SocialProfileAnswer> answer;
    co_yield (graph.get()->*question)(answer);
    isSuccessful.value = answer.value.DidCompleteWithoutError();
    if (!isSuccessful.value) co_return;
    if (answer.value.user) state.user = std::move(answer.value.user);
    if (answer.value.friends) state.friends = std::move(*answer.value.friends);
    if (answer.value.permissions) state.permissions = std::move(*answer.value.permissions);
    storage.Save(state);
}

void SocialProfile::Clear() {
    state = {};
    storage.Save(state);
}
