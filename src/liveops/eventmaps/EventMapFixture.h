// For tests of events with maps: a player of level 20, and what runs events, with a clock of its own.
#pragma once

#include <gtest/gtest.h>

#include "cloud/sync/UserSettingsManager.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "inventory/InventoryManager.h"
#include "liveops/PretendPlayer.h"
#include "liveops/eventmaps/MapFeature.h"
#include "liveops/features/FeatureManagerState.h"
#include "liveops/features/ScheduleFixture.h"
#include "platform/Configuration.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"

namespace EventMapFixture {

struct NewPlayer : testing::Test {
    NewPlayer() {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
    }
};

template <class Manager>
struct EventTest : NewPlayer, ScheduleFixture {
    explicit EventTest(const std::string& configuration) {
        PuzzleGame::Initialize(player);
        StartFeatures(settings);
        config = std::make_shared<ConfigurationRepository>(configuration);
        const MapFeatureServices services{features, config, inventory, nullptr};
        if constexpr (std::constructible_from<Manager, MapFeatureServices>)
            event = std::make_shared<Manager>(services);
        else
            event = std::make_shared<Manager>(services, settings, analytics);
        features->RegisterFeatureHandlers({event});
        features->ServerTimeUpdated(serverTime);
        LevelDatabaseCollection::Instance().SetProgress(event->Map(), event);
    }
    ~EventTest() override { PuzzleGame::Initialize(nullptr); }

    void Offer(const std::string& id, int metaVersion, Json metaData = JsonTable(), int end = 4600) {
        Plan({{.Id = id,
               .Type = std::string(event->FeatureType()),
               .StartUnixTime = 900,
               .EndUnixTime = end,
               .MetaData = std::move(metaData),
               .MetaVersion = metaVersion}});
    }
    LevelProxy Level(int index) const {
        return LevelDatabaseCollection::Instance().GetLevelDatabase(event->Map())->GetLevel(index);
    }
    // Stored gives the features as they are stored. Join merges them with such a copy from another device.
    Json Stored() const {
        return JsonSerializer::ObjectToHashtable(settings->GetSettings<FeatureManagerPersistableState>());
    }
    void Join(const Json& other) {
        using State = FeatureManagerPersistableState;
        settings->GetSettings<State>().MergeFromOther(*JsonSerializer::HashtableToObject<State>(other), nullptr);
    }
    std::string Popups() const {
        std::string names;
        for (const auto& popup : MakeMapFeaturePopups(event)) {
            MapPopupFlow flow;
            popup->TryShowPopup(-1, flow);
            if (!flow.popups.empty()) names += std::string(popup->Name()) + " ";
            if (!flow.silentActions.empty()) names += "silent ";
        }
        return names;
    }

    Scene scene;
    std::shared_ptr<PretendPlayer> player = std::make_shared<PretendPlayer>();
    std::shared_ptr<UserSettingsManager> settings = std::make_shared<UserSettingsManager>(0, nullptr, nullptr);
    std::shared_ptr<InventoryManager> inventory = std::make_shared<InventoryManager>(settings);
    std::shared_ptr<ConfigurationRepository> config;
    std::shared_ptr<Manager> event;
};

}  // namespace EventMapFixture
