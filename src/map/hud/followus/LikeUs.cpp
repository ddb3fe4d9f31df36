#include <algorithm>

#include "boot/ManagerRepository.h"
#include "inventory/IInventoryManager.h"
#include "levels/IMainProgression.h"
#include "map/hud/followus/LikeUsView.h"
#include "platform/ConfigProvider.h"
#include "platform/L.h"
#include "runtime/FiberCtrl.h"
#include "runtime/UrlHelper.h"
#include "ui/UIViewManager.h"

namespace {

using State = LikeUsManager::PersistableState;

// The pages in the order in which they are offered.
constexpr LikeUsManager::Network networks[]{
    {&State::FacebookFreeGiftConsumed, &SocialConfig::FacebookNormalUrl, &SocialConfig::FacebookRewards,
     "Like us on Facebook and get a freebie!", "follow-like"},
    {&State::FacebookSecondaryFreeGiftConsumed, &SocialConfig::FacebookSecondaryNormalUrl,
     &SocialConfig::FacebookSecondaryRewards, "Like us on Facebook and get a freebie!", "follow-like"},
    {&State::InstagramFreeGiftConsumed, &SocialConfig::InstagramNormalUrl, &SocialConfig::InstagramRewards,
     "Follow us on Instagram and get a freebie!", "follow-pictures"},
    {&State::YouTubeFreeGiftConsumed, &SocialConfig::YouTubeNormalUrl, &SocialConfig::YouTubeRewards,
     "Subscribe to our YouTube channel and get a freebie!", "follow-films"},
    {&State::TwitterFreeGiftConsumed, &SocialConfig::TwitterNormalUrl, &SocialConfig::TwitterRewards,
     "Follow us on Twitter and get a freebie!", "follow-news"}};

}  // namespace

void SocialConfig::Describe(Description<SocialConfig>& type) {
    type.With(ConfigProvider{"SocialConfig"})
        .Json("FacebookNormalUrl", &SocialConfig::FacebookNormalUrl)
        .Json("FacebookSecondaryNormalUrl", &SocialConfig::FacebookSecondaryNormalUrl)
        .Json("InstagramNormalUrl", &SocialConfig::InstagramNormalUrl)
        .Json("YouTubeNormalUrl", &SocialConfig::YouTubeNormalUrl)
        .Json("TwitterNormalUrl", &SocialConfig::TwitterNormalUrl);
    type.Json("FacebookRewards", &SocialConfig::FacebookRewards)
        .Json("FacebookSecondaryRewards", &SocialConfig::FacebookSecondaryRewards)
        .Json("InstagramRewards", &SocialConfig::InstagramRewards)
        .Json("YouTubeRewards", &SocialConfig::YouTubeRewards)
        .Json("TwitterRewards", &SocialConfig::TwitterRewards)
        .Json("RequiredLevel", &SocialConfig::RequiredLevel);
}

void LikeUsManager::PersistableState::Describe(Description<PersistableState>& type) {
    type.With(PrivateSettings<PersistableState>("lu"))
        .Json("fbFreebie", &PersistableState::FacebookFreeGiftConsumed)
        .Json("fbSecondaryFreebie", &PersistableState::FacebookSecondaryFreeGiftConsumed)
        .Json("twFreebie", &PersistableState::TwitterFreeGiftConsumed)
        .Json("igFreebie", &PersistableState::InstagramFreeGiftConsumed)
        .Json("ytFreebie", &PersistableState::YouTubeFreeGiftConsumed);
}

void LikeUsManager::PersistableState::MergeFromOther(const PersistableState& newest, const PersistableState*) {
    for (const Network& network : networks) this->*network.isConsumed |= newest.*network.isConsumed;
}

// ---- Which one is next

const LikeUsManager::Network* LikeUsManager::CurrentNetwork() const {
    const auto pages = config.Get();
    const auto* next = std::ranges::find_if(networks, [&](const Network& network) {
        return !(State().*network.isConsumed) && URLHelper::IsWebAddress((*pages).*network.address);
    });
    return next == std::end(networks) ? nullptr : next;
}

std::vector<ItemAmount> LikeUsManager::CurrentSocialRewards() const {
    const Network* current = CurrentNetwork();
    return current ? ItemPackageExtensions::GetGifts(((*config.Get()).*current->reward).Rewards)
                   : std::vector<ItemAmount>();
}

// Whether the button is shown. It isn't if only the second page of a network is left.
bool LikeUsManager::IsOffered(int farthestLevel) const {
    const PersistableState& state = State();
    return farthestLevel >= config.Get()->RequiredLevel && CurrentNetwork() &&
           !(state.FacebookFreeGiftConsumed && state.TwitterFreeGiftConsumed && state.InstagramFreeGiftConsumed &&
             state.YouTubeFreeGiftConsumed);
}

bool LikeUsManager::GiveRewardAndUpdateNextSocialNetwork() {
    const Network* current = CurrentNetwork();
    if (!current) return false;
    const std::string page = (*config.Get()).*current->address;
    const bool isGiven = inventory->AddPresent(page, CurrentSocialRewards(), "likeUsFreebie");
    State().*current->isConsumed = true;
    settings->SaveLocalSettings();
    URLHelper::OpenWebAddress(page);
    return isGiven;
}

// ---- The button

void LikeUsSideButton::Describe(Description<LikeUsSideButton>& type) {
    type.Extends<SideMapButton>().Message("LikeUsClicked", &LikeUsSideButton::LikeUsClicked);
}

bool LikeUsSideButton::VisibilityChecker(const std::any&) {
    return ManagerRepository::Has<LikeUsManager>() &&
           ManagerRepository::Get<LikeUsManager>()->IsOffered(
               ManagerRepository::Get<IMainProgression>()->GetFarthestUnlockedLevelHumanNumber());
}

void LikeUsSideButton::LikeUsClicked() { UIViewManager::Instance().ShowView<LikeUsView>(); }

// ---- The view

void LikeUsView::Describe(Description<LikeUsView>& type) {
    type.Extends<UIView>()
        .Field("message", &LikeUsView::message)
        .Field("networkIcon", &LikeUsView::networkIcon)
        .Field("rewardGrid", &LikeUsView::rewardGrid);
    type.Message("LikeClicked", &LikeUsView::LikeClicked).Message("DismissClicked", &LikeUsView::DismissClicked);
}

void LikeUsView::ViewLoad(const ViewParameters&) {
    const auto manager = ManagerRepository::Get<LikeUsManager>();
    const LikeUsManager::Network* network = manager->CurrentNetwork();
    if (!network) return;
    message->SetText(L::Get(network->message));
    networkIcon->SetSpriteName(network->icon);
    rewardGrid->GetInstance<SagaRewardGrid>()->Initialize(manager->CurrentSocialRewards(), true);
}

void LikeUsView::LikeClicked() {
    if (ManagerRepository::Get<LikeUsManager>()->GiveRewardAndUpdateNextSocialNetwork())
        FiberCtrl::Pool().Run(rewardGrid->GetInstance<SagaRewardGrid>()->Animate(true, true));
    Close(static_cast<int>(ClosingType::Liked));
}
