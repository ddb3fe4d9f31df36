#include "platform/MapPopupManager.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "base/Errors.h"
#include "base/Log.h"
#include "boot/BuilderOf.h"
#include "engine/app/Time.h"
#include "platform/MapPopupsSystemBuilder.h"

namespace {

using Location = PopupConfig::Location;
using Type = PopupConfig::Type;

class MapPopupManager final : public IMapPopupManager, public std::enable_shared_from_this<MapPopupManager> {
public:
    MapPopupManager(const std::shared_ptr<IGameSessionManager>& sessions,
                    std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<MapNews> news)
        : configuration(std::move(configuration)),
          news(std::move(news)),
          newSession(sessions->newSessionStarted.Subscribe([this] { isNewSession = true; })) {}

    void RegisterPopupObject(std::shared_ptr<IMapPopup> popup) override {
        for (const auto& other : popups) {
            if (other->Name() == popup->Name()) Fail("Popup is already registered: {}", popup->Name());
        }
        popups.push_back(std::move(popup));
    }

    bool IsPopupFlowRunning() const override { return isRunning; }

    Routine Run(std::function<Routine()> animateProgress, bool willShowLevelStartView, int levelUnlockedIndex,
                EnumeratorResult<PopupResult> result) override {
        const auto self = shared_from_this();
        while (isRunning) co_yield NextFrame{};
        isRunning = true;
        co_yield OnExit{[self] { self->isRunning = false; }};

        std::vector<Turn> turns = Ask(levelUnlockedIndex);
        LetInvitationsWait(turns, willShowLevelStartView);
        for (const Turn& turn : turns)
            if (willShowLevelStartView && !turn.data.IsUrgent) turn.flow->popups.clear();
        LetUrgentWait(turns, result.value.numPopupsShowed);
        if (isNewSession) {
            CapSessionStart(turns);
            isNewSession = false;  // reset before they run, because one of them may lead away from the map
            co_yield RunLocation(Location::SessionStart, turns, result);
        }
        co_yield RunLocation(Location::PreProgress, turns, result);
        if (levelUnlockedIndex >= 0 && animateProgress && !result.value.flowBroken) co_yield animateProgress();
        co_yield RunLocation(Location::PostProgress, turns, result);
        news->hasSeenWindow = result.value.numPopupsShowed > 0;
        // An invitation that found no room among them waits at its button, too.
        for (const Turn& turn : turns)
            if (turn.IsInvitation() && turn.data.Enabled && !turn.flow->popups.empty()) BeginUnseen(turn);
    }

private:
    struct Turn {
        PopupConfig::Data data;
        std::shared_ptr<MapPopupFlow> flow;

        bool IsInvitation() const { return !data.WaitsAt.empty() && flow->beginUnseen; }
        bool Needs() const { return !flow->popups.empty() || !flow->silentActions.empty(); }
        // Popups that block others come last. Among the rest the urgent ones come first, and then those with the
        // highest priority. What isn't new follows.
        auto Order() const {
            return std::tuple(data.PopupType == Type::BlockFlow, data.PopupType == Type::BlockOtherPopups,
                              !data.IsUrgent, flow->isAdvert, -static_cast<long>(data.Priority));
        }
    };

    // Asks all popups what they want to show. Those of a session's start are asked only at the start of one.
    std::vector<Turn> Ask(int levelUnlockedIndex) {
        const auto config = configuration->GetConfig<PopupConfig>();
        std::vector<Turn> turns;
        for (const auto& popup : std::vector(popups)) {
            const auto data = std::ranges::find_if(config->PopupConfigDatas, [&](const PopupConfig::Data& one) {
                return one.PopupClassName == popup->Name() || one.PopupClassName == popup->OtherName();
            });
            if (data == config->PopupConfigDatas.end()) {
                if (unconfigured.insert(std::string(popup->Name())).second)
                    Log::Error(
                        "No popup config object found for popup data with object type name: {}. It isn't shown before "
                        "PopupConfig of the configuration names it.",
                        popup->Name());
                continue;
            }
            if (!isNewSession && data->PopupLocation == Location::SessionStart) continue;
            Turn turn{*data, std::make_shared<MapPopupFlow>()};
            try {
                popup->TryShowPopup(levelUnlockedIndex, *turn.flow);
                if (turn.flow->isOwned) turn.data.IsUrgent = turn.data.CanWait = true;
                if (turn.flow->isIntroduction) turn.data.IsUrgent = true;
                turns.push_back(turn);
            } catch (const std::exception& error) {  // the other popups still have their turn
                Log::Error("the popup {} failed: {}", popup->Name(), error.what());
            }
        }
        std::ranges::stable_sort(turns, {}, &Turn::Order);
        return turns;
    }

    // Lets one invitation open its window. None opens if the player is on his way to a level or has recently seen
    // another one. The others begin unseen, and their buttons get marks.
    void LetInvitationsWait(const std::vector<Turn>& turns, bool isOnHisWay) {
        bool mayOpen = !isOnHisWay && news->MayInviteToEvents();
        for (const Turn& turn : turns) {
            if (!turn.IsInvitation() || !turn.data.Enabled) continue;
            const bool isTooSoon = turn.flow->isAdvert && !news->MayInvite();  // it is no new event
            if (!isTooSoon && std::exchange(mayOpen, false)) continue;
            turn.flow->popups.clear();
            BeginUnseen(turn);
        }
    }

    void BeginUnseen(const Turn& turn) {
        try {
            if (turn.flow->beginUnseen()) news->Add(turn.data.WaitsAt);
        } catch (const std::exception& error) {
            Log::Error("what {} invites to can't begin: {}", turn.data.PopupClassName, error.what());
        }
    }

    // Those that can't wait have their room first.
    void LetUrgentWait(std::vector<Turn>& turns, int count) const {
        const int most = configuration->GetConfig<PopupConfig>()->MaxPopupSequence;
        const auto isUrgent = [](const Turn& turn, bool canWait) {
            return turn.data.Enabled && turn.data.IsUrgent && turn.data.CanWait == canWait &&
                   !turn.flow->popups.empty();
        };
        for (const Turn& turn : turns) {
            if (isUrgent(turn, false)) count += static_cast<int>(turn.flow->popups.size());
        }
        std::erase_if(turns, [&](const Turn& turn) {
            if (!isUrgent(turn, true)) return false;
            if (count >= most) return true;
            count += static_cast<int>(turn.flow->popups.size());
            return false;
        });
    }

    // Limits the popups at the start of a session so that the later ones have room, of which the urgent ones count
    // first. If the last flow that is let in has several popups, the limit may be exceeded, and its first popups are
    // left out.
    void CapSessionStart(std::vector<Turn>& turns) const {
        const int most = configuration->GetConfig<PopupConfig>()->MaxPopupSequence;
        int count = 0, reserved = 0;
        bool isUrgentLater = false;
        for (const Turn& turn : turns) {
            const bool isAtStart = turn.data.PopupLocation == Location::SessionStart;
            const int shown = static_cast<int>(turn.flow->popups.size());
            if (!isAtStart && !turn.IsInvitation()) reserved += shown;
            if (isAtStart && turn.data.IsUrgent) count += shown;
            isUrgentLater |= !isAtStart && turn.data.IsUrgent && turn.Needs();
        }
        std::erase_if(turns, [&](const Turn& turn) {
            if (turn.data.PopupLocation != Location::SessionStart || turn.data.IsUrgent || !turn.Needs()) return false;
            const bool blocks = turn.data.PopupType == Type::BlockOtherPopups || turn.data.PopupType == Type::BlockFlow;
            if (reserved + count >= most || (blocks && isUrgentLater)) return true;
            auto& shown = turn.flow->popups;
            count += static_cast<int>(shown.size());
            const auto surplus = std::clamp<std::ptrdiff_t>(count - most, 0, std::ssize(shown));
            shown.erase(shown.begin(), shown.begin() + surplus);
            return false;
        });
    }

    Routine RunLocation(Location location, std::vector<Turn> turns, EnumeratorResult<PopupResult> result) {
        if (result.value.popupsBlocked || result.value.flowBroken) co_return;
        const int most = configuration->GetConfig<PopupConfig>()->MaxPopupSequence;
        for (const Turn& turn : turns) {
            const auto& [data, flow] = turn;
            if (data.PopupLocation != location || !data.Enabled) continue;
            for (const Callback& action : flow->silentActions) action();
            const int shownBefore = result.value.numPopupsShowed;
            // The player wants to play, so this one waits for next time.
            if (!data.IsUrgent && (data.CanWait || !data.WaitsAt.empty()) && shownBefore >= most) continue;
            // An introduction counts as an invitation, and so does a popup that leads to another map. The pause begins
            // before it is shown, because it may not come back here.
            const bool invites = !flow->popups.empty() &&
                                 (turn.IsInvitation() || flow->isIntroduction || data.PopupType == Type::BlockFlow);
            const std::int64_t lastInvitation = news->LastInvitation();
            if (invites) news->Invites();
            // The window takes the place of a mark that an earlier event has left.
            const bool hadMark = turn.IsInvitation() && news->Has(data.WaitsAt);
            if (hadMark) news->WereSeen(data.WaitsAt);
            for (Routine& popup : std::exchange(flow->popups, {})) {
                const int frame = Time::FrameCount();
                co_yield std::move(popup);
                // A popup that ends in the same frame had nothing to show, and doesn't count.
                if (Time::FrameCount() != frame) ++result.value.numPopupsShowed;
            }
            if (result.value.numPopupsShowed == shownBefore) {
                if (invites) news->SetLastInvitation(lastInvitation);
                if (hadMark) news->Add(data.WaitsAt), news->PointOut(data.WaitsAt);
                continue;
            }
            if (flow->isIntroduction) continue;  // he goes on to his level
            result.value.startViewBlocked |= data.PopupType == Type::BlockStartView;
            result.value.popupsBlocked |= data.PopupType == Type::BlockOtherPopups;
            result.value.flowBroken |= data.PopupType == Type::BlockFlow;
            if (result.value.popupsBlocked || result.value.flowBroken) co_return;
        }
    }

    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<MapNews> news;
    std::vector<std::shared_ptr<IMapPopup>> popups;
    std::set<std::string> unconfigured;  // reported already
    bool isNewSession = false, isRunning = false;
    Subscription newSession;
};

}  // namespace

MapPopupsSystem MapPopupsSystemBuilder::Build() {
    auto& [sessions, configuration] = needed;
    const auto news = std::make_shared<MapNews>(configuration);
    return {std::make_shared<MapPopupManager>(sessions, configuration, news), news};
}
template BuilderInfo BuilderOf<MapPopupsSystemBuilder>();
