#pragma once

#include "accounts/PretendFriends.h"
#include "engine/scene/Component.h"
#include "ui/UIView.h"

// A few friends, their scores, and letters of all kinds.
PretendFriends MakeSampleFriends(int count);

// The scores of a level, beside the block that shows them: `./play --show Gallery/Highscores`.
class HighscoresSample final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void Started() override;
};

// Asks friends, of whom there are many with long names: `./play --show Gallery/SelectFriends`.
class SelectFriendsSample final : public UIView {
public:
    static void Describe(Description<SelectFriendsSample>& type);

protected:
    void ViewDidAppear() override;

private:
    void AskForLivesClicked();
    void SendLivesClicked();
    void AskForKeysClicked();
};
