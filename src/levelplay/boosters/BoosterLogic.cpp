#include "levelplay/boosters/BoosterLogic.h"

#include "base/TypeRegistry.h"
#include "engine/assets/Resources.h"
#include "engine/input/Input.h"
#include "inventory/InventoryManager.h"
#include "levelplay/session/LevelConfig.h"
#include "platform/L.h"
#include "presentation/SoundDatabase.h"
#include "runtime/FiberHelper.h"
#include "ui/UICamera.h"

void RegisterBoosterLogics() {
    TypeRegistry::Add(
        MakeTypeModule<ExtraMovesLogic, VariableExtraMovesLogic, RainbowBoosterLogic, ShieldBoosterLogic,
                       TripleQueueBoosterLogic, SuperAimBoosterLogic, FinalPowerBoosterLogic>("what boosters do"));
}

// ---- The one way to use a booster

Routine BoosterLogic::ResolveBooster(InventoryItem booster, Handle<GameView> screen) {
    const auto metaData = BoosterMetaData::Of(booster);
    if (!metaData || metaData->logicPrefab.empty()) return {};
    return ResolveBooster(Resources::LoadTemplate(metaData->logicPrefab), screen);
}

Routine BoosterLogic::ResolveBooster(const SceneObject* original, Handle<GameView> screen,
                                     std::function<void(BoosterLogic& copy)> prepare) {
    if (!original || !screen || !screen->SharedSession()) co_return;
    SceneObject& copy = SceneObject::Clone(*original, &screen->Owner());
    copy.Need<UIElement>().SetSizeAndDoLayout(screen->Element().Size());
    copy.SetPosition({screen->Owner().Position().x, screen->Owner().Position().y, -50});
    copy.SetLayerOfTree(screen->Owner().Layer());
    const Handle<BoosterLogic> logic(&copy.Need<BoosterLogic>());
    if (prepare) prepare(*logic);
    logic->PlayActivateSound();
    logic->logicFiber->Start(logic->RunAndDestroy(screen->SharedSession()));
    while (logic) co_yield NextFrame{};
}

Routine BoosterLogic::RunAndDestroy(std::shared_ptr<LevelSession> session) {
    UICamera::DisableInput();
    co_yield OnExit{[this] {  // runs also after a failure, because somebody waits for the end
        UICamera::EnableInput();
        Owner().Destroy();
    }};
    co_yield Logic(std::move(session));
}

void BoosterLogic::PlayActivateSound() { SoundDatabase::Instance().boosterActivated.Play(); }

Routine BoosterLogic::Present(std::shared_ptr<LevelSession> session, bool PlayerSkipConfig::* maySkip,
                              Callback effect) {
    const bool isSkippable = LevelConfig<PlayerSkipConfig>(session->Services()).*maySkip;
    const auto flags = isSkippable ? FiberHelper::WaitFlag::StopOnMouseDown : FiberHelper::WaitFlag::None;
    if (!isSkippable || !Input::IsHeld(0)) co_yield FiberHelper::Wait(presentationTime, flags);
    effect();
    if (isSkippable && Input::IsHeld(0)) co_yield FiberHelper::Wait(0.25f);
}

// ---- What each of them does

Routine ExtraMovesLogic::Logic(std::shared_ptr<LevelSession> session) {
    co_yield FiberHelper::Wait(presentationTime);
    session->BallQueue().ModifyBallsLeft(Amount(), false);
    if (session->SessionState() != LevelSessionState::Playing) session->SetState(LevelSessionState::Playing);
}

Routine VariableExtraMovesLogic::Logic(std::shared_ptr<LevelSession> session) {
    if (movesAmount) movesAmount->SetText(std::to_string(variableExtraMoves));
    return ExtraMovesLogic::Logic(std::move(session));
}

Routine RainbowBoosterLogic::Logic(std::shared_ptr<LevelSession> session) {
    return Present(session, &PlayerSkipConfig::SkipRainbowBooster, [session] {
        session->LoadSpecialShot(PieceId::FromString("RainbowPiece"), InventoryItem::BoosterRainbowBubble);
    });
}
void RainbowBoosterLogic::PlayActivateSound() { SoundDatabase::Instance().rainbowBoosterActivated.Play(); }

Routine ShieldBoosterLogic::Logic(std::shared_ptr<LevelSession> session) {
    return Present(session, &PlayerSkipConfig::SkipShieldBooster, [session] { session->ActivateShield(); });
}
void ShieldBoosterLogic::PlayActivateSound() { SoundDatabase::Instance().umbrellaBoosterActivated.Play(); }

Routine TripleQueueBoosterLogic::Logic(std::shared_ptr<LevelSession> session) {
    return Present(session, &PlayerSkipConfig::SkipTripleQueueBooster,
                   [session] { session->BallQueue().ActivateTripleQueue(); });
}
void TripleQueueBoosterLogic::PlayActivateSound() { SoundDatabase::Instance().swapBoosterActivated.Play(); }

// Switches the aiming help on, and gives the player a moment to see it.
Routine SuperAimBoosterLogic::Logic(std::shared_ptr<LevelSession> session) {
    const bool isSkippable = LevelConfig<PlayerSkipConfig>(session->Services()).SkipSuperAimBooster;
    const auto flags = isSkippable ? FiberHelper::WaitFlag::StopOnMouseDown : FiberHelper::WaitFlag::None;
    if (!isSkippable || !Input::IsHeld(0)) co_yield FiberHelper::Wait(presentationTime, flags);
    SoundDatabase::Instance().boosterEffectVision.Play();
    session->Cannon()->ActivateSuperAim();
    if (isSkippable && Input::IsHeld(0))
        co_yield FiberHelper::Wait(0.25f);
    else
        co_yield FiberHelper::Wait(presentationTime, flags);
}
void SuperAimBoosterLogic::PlayActivateSound() { SoundDatabase::Instance().visionBoosterActivated.Play(); }

Routine FinalPowerBoosterLogic::Logic(std::shared_ptr<LevelSession> session) {
    return Present(session, &PlayerSkipConfig::SkipFinalPowerBooster, [session] {
        session->Powers().SetOverrideCombination(PowerCombination::All);
        session->LoadSpecialShot(PieceId::FromString("ComboPowerPiece"), InventoryItem::BoosterFinalPower);
    });
}
void FinalPowerBoosterLogic::PlayActivateSound() { SoundDatabase::Instance().tobbinBoosterActivated.Play(); }

// ---- Its picture

void BoosterMoment::Describe(Description<BoosterMoment>& type) {
    type.Extends<Component>()
        .Field("picture", &BoosterMoment::picture)
        .Field("title", &BoosterMoment::title)
        .Field("text", &BoosterMoment::text)
        .Property("Item", &BoosterMoment::SetItem, &BoosterMoment::Item)
        .Property("Picture", &BoosterMoment::SetPicture, &BoosterMoment::Picture)
        .Property("Title", &BoosterMoment::SetTitle, &BoosterMoment::Title)
        .Property("Text", &BoosterMoment::SetText, &BoosterMoment::Text);
}

void BoosterMoment::SetItem(std::string newItem) {
    item = std::move(newItem);
    if (item.empty()) return;
    const auto metaData = BoosterMetaData::Of(InventoryItem(item));
    if (!metaData) return;
    if (picture->Atlas() && picture->Atlas()->GetSprite(item))  // a large one
        SetPicture(item);
    else
        metaData->ConfigureSprite(*picture);
    SetTitle(metaData->title);
    SetText(metaData->description);
}
void BoosterMoment::SetPicture(const std::string& sprite) {
    if (!sprite.empty()) picture->SetSpriteName(sprite);
}
void BoosterMoment::SetTitle(const std::string& english) {
    if (!english.empty()) title->SetText(L::Get(english));
}
void BoosterMoment::SetText(const std::string& english) {
    if (!english.empty()) text->SetText(L::Get(english));
}
