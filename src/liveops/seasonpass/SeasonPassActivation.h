#pragma once

#include "levels/IMainProgression.h"
#include "liveops/features/FeatureActivation.h"
#include "liveops/seasonpass/SeasonPassData.h"
#include "liveops/seasonpass/SeasonPassSpecialRewards.h"
#include "platform/Configuration.h"
#include "platform/StringFormatter.h"

class IInventoryManager;

// The season pass as a live event. Its records:
//
//   GetFeatureInstanceMetaData()     the settings of the season that runs; null without one
//   GetFeatureInstanceCustomData()   what the player has reached in it; null without one
//   GetFeatureTypeCustomData()       what outlives the seasons
class SeasonPassFeatureHandler final
    : public FeatureTypeHandler<SeasonPassInstanceCustomData, SeasonPassMetadata, SeasonPassTypeCustomData> {
public:
    static constexpr std::string_view FEATURE_TYPE_ID = "season-pass";
    SeasonPassFeatureHandler(std::weak_ptr<IFeatureManager> manager, std::shared_ptr<IInventoryManager> inventory)
        : FeatureTypeHandler(std::move(manager)), inventory(std::move(inventory)) {}

    std::string_view FeatureType() const override { return FEATURE_TYPE_ID; }
    int MetaDataVersion() const override { return 7; }
    bool IsSound(const FeatureData& planned) const override { return GetMetaData(planned)->IsSound(); }
    bool CanChangeTo(const FeatureData& planned, const ActivatedFeatureInstanceData& running) const override;
    int GetPoints(const ActivatedFeatureInstanceData& season) const;  // with those of its tickets
    void LeavePaid() override;
    void KeepPaid(const FeatureTypeData& older, const FeatureTypeData& former) override;
    void GiveWhatWaits() override { Leaving.Raise(); }

    Event<> Leaving;  // another device has ended the season, or begun the next; what is reached has to be given now

private:
    SeasonPassInstanceCustomData NewFeatureInstanceCustomData(const FeatureData& planned) override;
    void MergeFeatureInstanceStates(SeasonPassInstanceCustomData& merged, const SeasonPassInstanceCustomData& current,
                                    const SeasonPassInstanceCustomData& cloud) override;
    void MergeFeatureTypeState(SeasonPassTypeCustomData& merged, const SeasonPassTypeCustomData& current,
                               const SeasonPassTypeCustomData& cloud) override;

    std::shared_ptr<IInventoryManager> inventory;
};

// Whether there is a season, and whether one may begin.
class SeasonPassActivation final : public FeatureActivationBase<SeasonPassMetadata> {
public:
    SeasonPassActivation(std::shared_ptr<IFeatureManager> features, std::shared_ptr<SeasonPassFeatureHandler> handler,
                         std::shared_ptr<IMainLevels> levels, std::shared_ptr<IConfigurationManager> configuration,
                         std::shared_ptr<SeasonPassSpecialRewardsRegistry> specialRewards);

    bool FeatureEnabled() const override { return config.Get()->FeatureEnabled; }
    // A player who has bought the pass keeps the season until its end is confirmed.
    bool HasActiveFeature() const override {
        const auto* data = season->GetFeatureInstanceCustomData();
        return (data && data->SeasonPassPurchased) || FeatureActivationBase::HasActiveFeature();
    }
    // Whether a season is running. Most callers need only this.
    bool IsSeasonRunning() const { return FeatureEnabled() && HasActiveFeature(); }
    bool AreRequirementsMet() const;  // the player has come far enough
    // Whether the season promises something that this version of the game can't give. It doesn't begin then.
    bool SeasonPassRequiresClientUpdate() const;
    // As players read it, by the clock that all timers follow; empty for a season without end.
    std::string TimeLeft(TimeFormatOptions format = TimeFormatOptions::None) const;
    DateTime Now() const { return DateTime::FromUnixSeconds(manager->StabilizedServerTime()); }  // by that clock

private:
    int LocalFeatureDuration() const override { return 0; }
    bool ShouldActivateFeatureInternal(const SeasonPassMetadata&) const override { return AreRequirementsMet(); }
    bool ShouldActivateLocalFeatureInternal(int) const override { return false; }
    void SetupFeatureInstance(const FeatureInstance&) override {}

    std::shared_ptr<SeasonPassFeatureHandler> season;
    std::shared_ptr<IMainLevels> levels;
    ConfigGetter<SeasonPassConfig> config;
    std::shared_ptr<SeasonPassSpecialRewardsRegistry> specialRewards;
};
