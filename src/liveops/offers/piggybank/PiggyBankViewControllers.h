// Each lives for one showing of its screen: a fiber that yields it goes on when the screen has closed.
#pragma once

#include "liveops/offers/piggybank/PiggyBankViews.h"
#include "runtime/Fiber.h"

class PiggyBankViewController final : public IFiberRunnable {
public:
    explicit PiggyBankViewController(std::shared_ptr<PiggyBankManager> manager) : manager(std::move(manager)) {}
    Routine Run() override;
    void OnExit() override;

private:
    void OpenClicked();

    std::shared_ptr<PiggyBankManager> manager;
    Handle<PiggyBankView> view;
    std::vector<Subscription> subscriptions;
    std::shared_ptr<Fiber> tutorial = std::make_shared<Fiber>(), emptying = std::make_shared<Fiber>();
};

class PiggyBankOfferViewController final : public IFiberRunnable {
public:
    explicit PiggyBankOfferViewController(std::shared_ptr<PiggyBankManager> manager) : manager(std::move(manager)) {}
    Routine Run() override;
    void OnExit() override;

private:
    void BuyClicked();

    std::shared_ptr<PiggyBankManager> manager;
    Handle<PiggyBankOfferView> view;
    std::vector<Subscription> subscriptions;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();
};

class PiggyBankTutorialViewController final : public IFiberRunnable {
public:
    explicit PiggyBankTutorialViewController(std::shared_ptr<PiggyBankManager> manager) : manager(std::move(manager)) {}
    Routine Run() override;

private:
    std::shared_ptr<PiggyBankManager> manager;
};
