// Tells players now and then that a pack of coins comes with endless lives.
#pragma once

#include "levels/IMainProgression.h"
#include "platform/MapNews.h"
#include "platform/MapPopupManager.h"
#include "runtime/Stored.h"
#include "shop/ShopItem.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

class IConfigurationManager;
class ILivesManager;

class UnlimitedLivesPopup final : public IMapPopup, public std::enable_shared_from_this<UnlimitedLivesPopup> {
public:
    UnlimitedLivesPopup(std::shared_ptr<ILivesManager> lives, std::shared_ptr<IMainProgression> progression,
                        std::shared_ptr<IConfigurationManager> configuration, std::shared_ptr<MapNews> news)
        : lives(std::move(lives)),
          progression(std::move(progression)),
          configuration(std::move(configuration)),
          news(std::move(news)) {}

    std::string_view Name() const override { return "LivesManager"; }
    void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) override;

private:
    struct Shown {
        double time = 0;  // seconds since 1970
        static void Describe(auto& type) { type.Json("time", &Shown::time); }
    };
    bool IsDue() const;
    std::optional<ShopItem> FindCheapestPack() const;  // none while nobody sells them
    Routine ShowPopup(int coins, int hours);

    std::shared_ptr<ILivesManager> lives;
    std::shared_ptr<IMainProgression> progression;
    std::shared_ptr<IConfigurationManager> configuration;
    std::shared_ptr<MapNews> news;
    Stored<Shown> lastShown{"", "UnlimitedLivesPopup"};
};

// (coins, hours); closes with 1 for a player who wants to see the shop.
class UnlimitedLivesView final : public UIView {
public:
    static void Describe(Description<UnlimitedLivesView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UILabel> descriptionLabel;
};
