#pragma once

#include "engine/scene/SceneObject.h"
#include "liveops/seasonpass/SeasonPassData.h"

// The list of rewards that several dialogs show: coins and endless lives in its first row, all others three to a row. A
// component beside the block List:
//
//   <UIInstantiator prefab="$UI/Blocks/List"/><SeasonPassRewardsWidget/>
class SeasonPassRewardsWidget final : public Component {
public:
    static void Describe(Description<SeasonPassRewardsWidget>& type);
    void Initialize(const SeasonPassRewards& rewards);

private:
    Handle<SceneObject> header;  // may be missing; its copy comes first in the list
};
