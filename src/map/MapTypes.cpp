#include "map/MapTypes.h"

#include "base/TypeRegistry.h"
#include "lobby/LobbyTypes.h"
#include "map/EventDialog.h"
#include "map/EventMapButton.h"
#include "map/EventMaps.h"
#include "map/GateManager.h"
#include "map/MapDot.h"
#include "map/RankingList.h"
#include "map/SagaMapView.h"
#include "map/TrophyRewardView.h"
#include "map/avatars/PlayerAvatarMapLocation.h"
#include "map/devtools/DeveloperView.h"
#include "map/flows/LostRunConsequence.h"
#include "map/gates/GateViews.h"
#include "map/hud/EventsView.h"
#include "map/hud/MainMapButtonsView.h"
#include "map/hud/SettingsView.h"
#include "map/hud/followus/LikeUsView.h"
#include "map/hud/hub/VantrelHub.h"
#include "map/hud/inbox/InboxView.h"
#include "map/hud/sides/SideButtonsArea.h"
#include "map/hud/sides/VipMapButton.h"
#include "map/start/IntroView.h"
#include "map/story/StoryIntroView.h"
#include "map/story/StoryOutroView.h"
#include "map/streaming/MapSegment.h"
#include "map/unused/StoryStaticEffect.h"

void RegisterMapTypes() {
    RegisterLobbyTypes();
    TypeRegistry::Add(MakeTypeModule<MapSettings, MapViewSetup, MapStreamer, MapSegment, RuntimeEndPiece, SagaMapView,
                                     LevelDot, GateDot, ChestDot, EventMapButtonsView, LostRunConsequenceDisplay,
                                     EventDialog, FlashAtCurrentLevel, MapProgressionEnabler, MapAvatar, MapSystemSetup,
                                     PlayerAvatarMapLocation, GateManager::PersistableState>("map"));
    TypeRegistry::Add(
        MakeTypeModule<Keyhole, GateKeyHoles, GateScene, GateRewardView, GateUnlockedView, SagaGateView>("gates"));
    TypeRegistry::Add(
        MakeTypeModule<MainMapButtonsView, EventsView, EventRow, VipMapButton, EventMapButton, SettingsView,
                       RankingList, TrophyRewardView, SideMapButton, SideButtonsArea, InboxView, InboxItem,
                       LikeUsManager::PersistableState, LikeUsSideButton, LikeUsView>("around the map"));
    TypeRegistry::Add(MakeTypeModule<VantrelHubMapButton, VantrelHubGameButton, VantrelHubView>("other games"));
    TypeRegistry::Add(MakeTypeModule<IntroView, StoryIntroView, StoryOutroView, StoryStaticEffect>("start and story"));
    TypeRegistry::Add(MakeTypeModule<DeveloperView>("map for developers"));
}
