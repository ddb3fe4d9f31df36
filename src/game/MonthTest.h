// The live events of a month, in a game that stands on the main map.
#pragma once

#include <set>

#include "base/SystemClock.h"
#include "base/Text.h"
#include "cloud/sync/CloudSynchronizable.h"
#include "engine/app/Time.h"
#include "game/OnlineTest.h"
#include "levels/IMainProgression.h"
#include "liveops/features/manager/FeatureManager.h"
#include "liveops/tournaments/ranked/Tournament.h"
#include "map/EventMaps.h"
#include "map/MainMapFlow.h"
#include "map/hud/MainMapButtonsView.h"
#include "ui/UIButton.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

// Takes the screen away from the map, like a level that the player leaves, or in which he does something.
struct Away final : IFlow, IFullScreenOwner, std::enable_shared_from_this<Away> {
    Away(std::shared_ptr<IFullScreenManager> screen, std::function<void()> doing)
        : screen(std::move(screen)), doing(std::move(doing)) {}
    Routine Run() override {
        co_yield screen->Push(shared_from_this());
        doing();
        co_yield screen->Pop();
    }
    Routine ScreenAcquired() override { return {}; }
    void ScreenLost() override {}
    std::shared_ptr<IFullScreenManager> screen;
    std::function<void()> doing;
};

struct BusyMonth : OnlineTest {
    BusyMonth() {
        std::filesystem::copy_file("tools/peer/month.json", folder / "peer/features.json");
        Time::SetScale(4);
    }

    static void HearOfEvents(MapGame& game) {
        const auto features = game.Get<IFeatureManager>();
        const auto isPlanned = [&](const auto& handler) { return !features->GetFeatures(*handler).empty(); };
        EXPECT_TRUE(game.Await([&] {
            game.Get<ICloudSynchronizableDataDistributor>()->Deliver();  // as the map does when it comes
            return std::ranges::any_of(features->GetAllFeatureHandlers(), isPlanned);
        }));
        game.Get<Tournament>()->Announce(0);  // that news leads to a map of its own
    }

    // Lets each event open its window, without the usual pause between invitations.
    static void InviteToAll(MapGame& game) {
        std::string text = *Files::Read("assets/Resources/Configuration/configuration.json");
        const std::string pause = "\"hoursBetweenInvitations\": 20";
        text.replace(text.find(pause), pause.size(), "\"hoursBetweenInvitations\": 0");
        game.Get<IConfigurationUpdateController>()->UpdateRepository(Json::Parse(text));
    }

    static void Return(MapGame& game, std::function<void()> doing = [] {}) {
        const auto flows = game.Get<IFlowStack>();
        const auto map = flows->Top();
        flows->Push(std::make_shared<Away>(game.Get<IFullScreenManager>(), std::move(doing)));
        EXPECT_TRUE(game.Await([&] { return flows->Top() == map; }));
    }
    // The largest button is what most players press.
    static void Press(const UIView* view) {
        const auto area = [](const UIButton* button) {
            const auto* box = button->Get<BoxCollider>();
            return box ? box->size.x * box->size.y : 0;
        };
        const auto buttons = view ? view->Owner().GetAllInTree<UIButton>() : std::vector<UIButton*>();
        if (!buttons.empty()) (*std::ranges::max_element(buttons, {}, area))->FireEvent();
    }
    // Leaves the view with the back key. Where that key would lead back into a level, or nowhere, it taps the button
    // that leaves.
    static void LeaveView(MapGame& game, const UIView& view) {
        const std::string& name = view.Owner().Name();
        if (name == "LevelResultView") return Press(&view);
        game.Play(name == "PauseMenuView"    ? "tap PauseMenuView/GoToMap"
                  : name == "PiggyBankView"  ? "tap PiggyBankView/Open"
                  : name == "OutOfMovesView" ? "tap OutOfMovesView/GiveUp"
                                             : "key back");
    }
    // The windows that open by themselves, each closed by the back key, until he can play. Rewards on their way and the
    // steps of a tour belong to the window below.
    static std::vector<std::string> CloseAll(MapGame& game) {
        std::vector<std::string> windows;
        const UIView* last = nullptr;
        for (int quiet = 0, step = 0; quiet < 6; ++step) {
            game.Frames(10);
            const UIViewManager& views = UIViewManager::Instance();
            const UIView* top = views.GetTopLayerView();
            const bool isMap = !top || dynamic_cast<const MainMapButtonsView*>(top);
            quiet = isMap && !UICamera::InputDisabled() ? quiet + 1 : 0;
            if (step > 300) {
                ADD_FAILURE() << "he can't play for " << fmt::format("{}", fmt::join(views.GetViewNameStack(), " "));
                break;
            }
            const std::string name = top ? top->Owner().Name() : "";
            if (name == "AddToInventoryView" || name == "ProgressView") continue;  // these close by themselves
            if (!isMap && top != last && name != "StepView") windows.push_back(name);
            // A tour takes all input while it waits for any.
            if (!isMap && top == last && !views.AnyViewsAnimating() &&
                (!UICamera::InputDisabled() || name == "StepView"))
                LeaveView(game, *top);
            last = isMap ? nullptr : top;
        }
        return windows;
    }
};

// One event at a time.
struct GoingEvent : BusyMonth {
    // Offers these events for `seconds`, or for the time that each of them gives. They get new ids, since an event that
    // has ended never comes again.
    std::vector<std::string> Plan(MapGame& game, const Json::List& events, const std::string& ending,
                                  int seconds = 0) const {
        std::vector<std::string> ids;
        Json::List planned;
        for (const Json& event : events) {
            ids.push_back(event["id"].ToText() + ending);
            planned.push_back(Json::Parse(Text::Replace(event.ToText(), "\"spring\"", "\"" + ids.back() + "\"")));
            planned.back().Set("id", ids.back());
            if (seconds > 0) planned.back().Set("endsIn", passed + seconds);
        }
        Files::Write(folder / "peer/features.json", Json(planned).ToText());
        game.AskForEvents();
        return ids;
    }
    void LetPass(int seconds) {
        SystemClock::LetPass(std::chrono::seconds(seconds));
        passed += seconds;
    }

    // The server takes all running events off its schedule.
    void TakeBack(MapGame& game) const {
        Json schedule = Json::Parse(*Files::Read(folder / "peer/features.json"));
        Json::List withdrawn;
        for (const Json& event : *schedule.AsList()) {
            withdrawn.push_back(Json::Parse(event.ToText()));
            withdrawn.back().Set("isWithdrawn", true);
        }
        Files::Write(folder / "peer/features.json", Json(withdrawn).ToText());
        auto& features = dynamic_cast<FeatureManager&>(*game.Get<IFeatureManager>());
        SynchronizationData nothing;
        for (const FeatureInstance& instance : features.GetAllActivatedFeaturesUnfiltered())
            nothing.reportedRunningFeatureInstances.push_back(instance->Id());
        features.OnReceiveFeaturesFromServer(nothing);
    }
    // Ends events as if another device had done it, of which this one hears when it synchronizes.
    static void EndElsewhere(MapGame& game, const std::vector<std::string>& ids) {
        const auto settings = game.Get<IUserSettings>();
        auto& state = settings->GetSettings<FeatureManagerPersistableState>();
        state.DeactivatedFeatures.insert(state.DeactivatedFeatures.end(), ids.begin(), ids.end());
        for (auto& [type, data] : state.FeatureTypeDatas) data.ActivatedFeatureInstanceDatas.clear();
        settings->settingsSynced.Raise();
    }

    // The view that has come up over the map, once it can be used.
    static UIView* Opened(MapGame& game) {
        for (int quiet = 0, step = 0; quiet < 6 && step < 200; ++step) {
            game.Frames(10);
            UIView* const top = UIViewManager::Instance().GetTopLayerView();
            const bool canTap = !UICamera::InputDisabled() && !UIViewManager::Instance().AnyViewsAnimating();
            if (top && !dynamic_cast<MainMapButtonsView*>(top) && !top->IsClosing() && canTap) return top;
            quiet = canTap ? quiet + 1 : 0;
        }
        return nullptr;
    }

    int passed = 0;  // seconds, since the peer began
};
