// For tests of live events on the main map: a player who has won some of its levels, and what runs events, with a clock
// of its own. Whoever starts the game anew finds what was stored.
#pragma once

#include "levels/IMainProgression.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/MainLevelsSystemBuilder.h"
#include "liveops/features/ScheduleFixture.h"
#include "platform/MapPopupManager.h"
#include "shop/ShopFixture.h"

struct EventFixture : ShopFixture, ScheduleFixture {
    static constexpr int noGate = -1;

    explicit EventFixture(const std::string& settingsOfEvents, int levels = 40, int gate = noGate)
        : configuration(std::make_shared<ConfigurationRepository>(settingsOfEvents)) {
        const auto database = std::make_shared<MainLevelDatabase>();
        for (int number = 0; number < levels;) {
            const bool isGate = std::ssize(database->levelStubs) == gate;
            LevelStub& stub = database->levelStubs.emplace_back();
            stub.starThresholds = {100, 200, 300};
            stub.humanNumber = isGate ? number : ++number;
            if (!isGate) continue;
            stub.metaClassType = "GateMetaData";
            stub.metaDataAsJson = R"({"gateIndex":0})";
        }
        database->weekOneMaxAvailableHumanLevel = database->maxSupportedHumanLevel = levels;
        LevelDatabaseCollection::Instance().Add(database);
    }

    void StartGame() {
        features.reset();
        Start(file, configuration);
        StartFeatures(settings);
        progression =
            MainLevelsSystemBuilder({settings, nullptr, analytics, std::make_shared<DefaultLevelAmountProvider>()})
                .Build()
                .mainProgression;
    }
    // Call this after StartGame. The events hear the time and the schedule.
    void Register(const std::vector<std::shared_ptr<IFeatureTypeHandler>>& handlers) {
        features->RegisterFeatureHandlers(handlers);
        features->ServerTimeUpdated(serverTime);
        if (!planned.empty()) Plan(planned);
    }
    // An event from 900 to 5000. The test's time is 1000.
    static FeatureData MakeEvent(std::string id, std::string type, int metaVersion = 0,
                                 const std::string& meta = "{}") {
        return {.Id = std::move(id),
                .Type = std::move(type),
                .StartUnixTime = 900,
                .EndUnixTime = 5000,
                .MetaData = Json::Parse(meta),
                .MetaVersion = metaVersion};
    }
    void LetEventsEnd() { PassTime(4001); }
    // Closes the topmost view and returns its name.
    std::string Close(int result) {
        UIView* const view = views.GetTopLayerView();
        if (!view) return "";
        std::string name = view->Owner().Name();
        view->Close(result);
        Frames(60);
        return name;
    }
    // Asks the popups, and returns the names of those that want to show something, without the part `shared`. Whatever
    // they do unseen is done.
    static std::string Ask(const std::vector<std::shared_ptr<IMapPopup>>& popups, std::string_view shared) {
        std::string names;
        for (const auto& popup : popups) {
            MapPopupFlow flow;
            popup->TryShowPopup(-1, flow);
            for (const Callback& action : flow.silentActions) action();
            if (!flow.popups.empty()) names += std::string(popup->Name().substr(shared.size())) + " ";
        }
        return names;
    }

    std::shared_ptr<ConfigurationRepository> configuration;
    std::shared_ptr<IMainProgression> progression;
};
