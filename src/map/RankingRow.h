#pragma once

#include <string>
#include <vector>

#include "ui/Instantiator.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"

// A player in a ranking: his place, face and name. What he has achieved is added by the class that derives from it.
class RankingRow : public Component {
public:
    static void Describe(Description<RankingRow>& type);

protected:
    struct Player {
        std::string place;
        int crown = 0;  // 1 to 3, in place of the text; 0 for none
        std::string name;
        bool isOwn = false;
        std::string externalId, otherId;  // identify the player's face
    };
    void ShowPlayer(const Player& player);

    Handle<UILabel> nameLabel;

private:
    Handle<UILabel> placeLabel;
    Handle<UISprite> crown;
    Handle<UIInstantiator> portrait;
    Handle<SceneObject> ownPaper;
};

// What belongs to a place, from the first one on: a cup, a crown. Nothing beyond the last.
void ShowOfRank(UISprite& sprite, const std::vector<std::string>& names, int rank);
