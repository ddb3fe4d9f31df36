#include "presentation/tutorials/TutorialElements.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/input/Input.h"
#include "presentation/FreePlace.h"
#include "runtime/FiberAnimation.h"
#include "runtime/FiberCtrl.h"
#include "runtime/FiberHelper.h"
#include "ui/UIListPanels.h"
#include "ui/UIViewManager.h"

// ---- The stage

SceneObject* TutorialStage::Find(const std::string& elementPath) const {
    return stepView && !elementPath.empty() ? stepView->Owner().Find(elementPath) : nullptr;
}

bool TutorialStage::IsCovered() const { return UIViewManager::Instance().IsCovered(overlay.Get()); }

Routine TutorialStage::WaitForAnyInput(TutorialStage stage) {
    const auto holdsInput = std::make_shared<bool>(false);
    const auto hold = [holdsInput](bool shouldHold) {
        if (std::exchange(*holdsInput, shouldHold) == shouldHold) return;
        if (shouldHold)
            UICamera::DisableInput();
        else
            UICamera::EnableInput();
    };
    co_yield OnExit{[hold] { hold(false); }};
    hold(!stage.IsCovered());
    co_yield NextFrame{};
    while (stage.IsCovered() || !Input::AnythingWentDown()) {
        hold(!stage.IsCovered());
        co_yield NextFrame{};
    }
    co_yield NextFrame{};
}

// ---- When a step is done

void TutorialCompleteStepOnElement::Describe(Description<TutorialCompleteStepOnElement>& type) {
    type.Extends<Component>().Field("triggerStepCompleteViewElementPath",
                                    &TutorialCompleteStepOnElement::triggerStepCompleteViewElementPath);
}

void TutorialCompleteStepOnElement::SetupElement(const TutorialStage& stage) {
    uiButtons.clear();
    clicks.clear();
    buttonClicked = false;
    const SceneObject* element = stage.Find(triggerStepCompleteViewElementPath);
    if (!element) return;
    for (UIButton* button : element->GetAllInTree<UIButton>()) {
        button->SetEnabled(true);
        uiButtons.emplace_back(button);
        clicks.push_back(button->clicked.Subscribe([this](UIButton&) { buttonClicked = true; }));
    }
}

bool TutorialCompleteStepOnElement::CanBeClicked() const {
    return std::ranges::any_of(uiButtons, [](const auto& button) { return button && button->IsActive(); });
}

Routine TutorialCompleteStepOnElement::WaitForCompleteStepCondition(TutorialStage stage) {
    while (!buttonClicked && CanBeClicked()) co_yield NextFrame{};
    if (!buttonClicked) co_yield TutorialStage::WaitForAnyInput(std::move(stage));
}

void TutorialCompleteStepOnTimeout::Describe(Description<TutorialCompleteStepOnTimeout>& type) {
    type.Extends<Component>().Field("waitTime", &TutorialCompleteStepOnTimeout::waitTime);
}

Routine TutorialCompleteStepOnTimeout::WaitForCompleteStepCondition(TutorialStage) {
    const auto* extension = Get<IExtension>();
    return FiberHelper::Wait(extension ? extension->GetWaitTime() : waitTime);
}

// ---- The hole

void TutorialElementHighlight::Describe(Description<TutorialElementHighlight>& type) {
    type.Extends<Component>()
        .Field("elementPathToHighlight", &TutorialElementHighlight::elementPathToHighlight)
        .Field("highlightShape", &TutorialElementHighlight::highlightShape)
        .Field("freezePosition", &TutorialElementHighlight::freezePosition)
        .Field("padding", &TutorialElementHighlight::padding);
}

void TutorialElementHighlight::SetupElement(const TutorialStage& stage) {
    SceneObject* element = stage.Find(elementPathToHighlight);
    foundElementToHighlight = element ? element->Get<UIElement>() : nullptr;
    if (!Owner().IsActive()) return;
    cutout = stage.darkness->AddCutout();
    cutout->camera = stage.stepView->ViewCamera();
    cutout->SetOval(highlightShape == HighlightShape::Oval);
    Place();
}

Rect TutorialElementHighlight::Hole() const {
    const auto* element = foundElementToHighlight ? foundElementToHighlight.Get() : Get<UIElement>();
    if (!element) return Rect::FromCenter(vec2(Owner().Position()), vec2(0));
    return Rect::FromCenter(vec2(element->Owner().Position()),
                            element->Size() * vec2(element->Owner().Scale()) + 2.0f * padding);
}

void TutorialElementHighlight::Place() {
    if (!cutout || !cutout->camera) return;
    const Rect hole = Hole();
    const vec2 place(cutout->camera->WorldToViewport({hole.Center(), 0}));
    const vec2 corner(cutout->camera->WorldToViewport({hole.Right(), hole.Top(), 0}));
    const Rect now = Rect::FromCenter(place, corner - place);
    if (AlmostEqual(now.Center(), shown.Center()) && AlmostEqual(now.Size(), shown.Size())) return;
    shown = now;
    cutout->SetFromWorldSpace(cutout->camera.Get(), {hole.Center(), 0}, hole.Size());
}

void TutorialElementHighlight::LateUpdate() {
    if (!freezePosition) Place();
}

// ---- What follows the view

void TutorialElementFollower::Describe(Description<TutorialElementFollower>& type) {
    type.Extends<Component>().Field("followTutorialViewElementPath",
                                    &TutorialElementFollower::followTutorialViewElementPath);
}

void TutorialElementFollower::SetupElement(const TutorialStage& stage) {
    transformToFollow = stage.Find(followTutorialViewElementPath);
    LateUpdate();
}

void TutorialElementFollower::LateUpdate() {
    const vec2 place = transformToFollow ? vec2(transformToFollow->Position()) : vec2(0);
    Owner().SetPosition({place, Owner().Position().z});
}

void TutorialElementLayerChanger::Describe(Description<TutorialElementLayerChanger>& type) {
    type.Extends<Component>().Field("elementPathToChangeLayer", &TutorialElementLayerChanger::elementPathToChangeLayer);
}

void TutorialElementLayerChanger::SetupElement(const TutorialStage& stage) {
    foundElementToChangeLayer = stage.Find(elementPathToChangeLayer);
    if (!foundElementToChangeLayer) return;
    originalLayer = foundElementToChangeLayer->Layer();
    foundElementToChangeLayer->SetLayerOfTree(Owner().Layer());
}

void TutorialElementLayerChanger::Teardown() {
    if (foundElementToChangeLayer) foundElementToChangeLayer->SetLayerOfTree(originalLayer);
    foundElementToChangeLayer = nullptr;
}

void TutorialScrollData::Describe(Description<TutorialScrollData>& type) {
    type.Field("indexToScroll", &TutorialScrollData::indexToScroll)
        .Field("scrollDuration", &TutorialScrollData::scrollDuration)
        .Field("delayAfterScroll", &TutorialScrollData::delayAfterScroll)
        .Field("animationCurve", &TutorialScrollData::animationCurve);
}

void TutorialElementScroller::Describe(Description<TutorialElementScroller>& type) {
    type.Extends<Component>()
        .Field("delayBeforeStart", &TutorialElementScroller::delayBeforeStart)
        .Field("scrollDefinitions", &TutorialElementScroller::scrollDefinitions)
        .Field("scrollTutorialViewElementPath", &TutorialElementScroller::scrollTutorialViewElementPath);
}

static Routine Scroll(Handle<UIListPanel> list, float delay, std::vector<TutorialScrollData> scrolls) {
    co_yield FiberHelper::Wait(delay);
    for (const TutorialScrollData& scroll : scrolls) {
        const bool isThere = list && scroll.indexToScroll >= 0 &&
                             scroll.indexToScroll < static_cast<int>(list->ScrollRoot().Children().size());
        if (!isThere) continue;
        co_yield list->AnimateScrollToItem(scroll.indexToScroll, scroll.scrollDuration, scroll.animationCurve);
        co_yield FiberHelper::Wait(scroll.delayAfterScroll);
    }
}

void TutorialElementScroller::SetupElement(const TutorialStage& stage) {
    const SceneObject* object = stage.Find(scrollTutorialViewElementPath);
    const auto* extension = Get<IExtension>();
    if (auto* list = object ? object->GetInTree<UIListPanel>(true) : nullptr)
        FiberCtrl::Pool().Run(
            Scroll(list, delayBeforeStart, extension ? extension->GetScrollDefinition() : scrollDefinitions));
}

void TutorialElementKeywordReplacer::Describe(Description<TutorialElementKeywordReplacer>& type) {
    type.Extends<Component>().Field("label", &TutorialElementKeywordReplacer::label);
}

void TutorialElementKeywordReplacer::SetupElement(const TutorialStage&) {
    const auto* extension = Get<IExtension>();
    if (extension && label) label->SetText(extension->Fill(label->Text()));
}

std::string TutorialElementKeywordReplacer::IExtension::Fill(std::string text) const {
    for (const auto& [keyword, replacement] : GetKeywordReplacements())
        text = Text::Replace(text, "{" + keyword + "}", replacement);
    return text;
}

// ---- The captain

void TutorialGuide::Describe(Description<TutorialGuide>& type) {
    type.Extends<UIViewAnimator>()
        .Field("group", &TutorialGuide::group)
        .Field("room", &TutorialGuide::room)
        .Field("bubble", &TutorialGuide::bubble)
        .Field("captain", &TutorialGuide::captain)
        .Field("finger", &TutorialGuide::finger)
        .Property("Message", &TutorialGuide::message)
        .Localizable()
        .Property("PointsAtHole", &TutorialGuide::pointsAtHole, true)
        .Property("TellsToTap", &TutorialGuide::tellsToTap, false);
}

void TutorialGuide::SetupElement(const TutorialStage& newStage) {
    stage = newStage;
    std::string told = message;
    for (const auto* words : stage.overlay->Owner().GetAllInTree<TutorialElementKeywordReplacer::IExtension>(true))
        told = words->Fill(std::move(told));
    auto& speech = *bubble->GetInstance<TutorialSpeechBubble>();
    speech.SetMessage(std::move(told));
    speech.SetFooterVisible(tellsToTap);
    Arrange();
}

// The captain comes in first, and speaks when he is there.
Routine TutorialGuide::AnimateIn() {
    const Handle<SceneObject> words = &bubble->Owner();
    words->SetLocalScale(0);
    co_yield FiberHelper::Wait(0.25f);
    const Curve pop({{0, 0, 0, 8}, {0.18f, 1.08f, 0, 0}, {0.3f, 1, 0, 0}});
    co_yield FiberAnimation::ScaleTransform(words, vec3(0), vec3(1), pop, 0);
}

Routine TutorialGuide::AnimateOut() {
    finger->End();
    SceneObject& words = bubble->Owner();  // which may not have come yet
    co_yield FiberAnimation::ScaleTransform(&words, words.LocalScale(), vec3(0), {}, 0.12f);
}

std::vector<Rect> TutorialGuide::Holes() const {
    std::vector<Rect> holes;
    if (!stage.overlay) return holes;
    for (const auto* highlight : stage.overlay->Owner().GetAllInTree<TutorialElementHighlight>())
        holes.push_back(highlight->Hole());
    return holes;
}

// The holes follow their elements, and the window may change its size. If anything has moved, the captain is placed
// again, and the paw begins anew. A button that only swells and shrinks while it waits stays where it is.
void TutorialGuide::LateUpdate() {
    auto places = Holes();
    places.push_back(room->GetRectInWorldPos());
    const bool isSettled = std::ranges::equal(places, arrangedFor, [](const Rect& one, const Rect& other) {
        return glm::distance(one.Center(), other.Center()) < 4 && glm::distance(one.Size(), other.Size()) < 16;
    });
    if (!isSettled) Arrange();
}

void TutorialGuide::Arrange() {
    constexpr float side = 14, around = 16, pawReach = 110;
    constexpr vec2 captainSize(190, 290);
    arrangedFor = Holes();
    std::vector<Rect> taken;
    for (const Rect& hole : arrangedFor) taken.push_back(Rect::FromCenter(hole.Center(), hole.Size() + 2 * around));
    const Rect screen = room->GetRectInWorldPos();
    if (pointsAtHole && !arrangedFor.empty()) {
        const vec2 target = arrangedFor.front().Center();
        finger->Begin({target, 0});
        const bool isFromAbove = target.y - screen.y < 160;
        taken.push_back(Rect::FromCenter(target + vec2(0, isFromAbove ? pawReach : -pawReach), vec2(150, 130)));
    } else {
        finger->End();
    }
    arrangedFor.push_back(screen);

    auto& speech = *bubble->GetInstance<TutorialSpeechBubble>();
    const vec2 free(std::min(screen.width, 640.0f) - 2 * side, screen.height - 2 * side);
    const Rect area = Rect::FromCenter(screen.Center(), free);
    // If there is no room for the captain, only his words are shown.
    float leastCovered = 0, bestWidth = 0;
    bool withCaptain = true;
    vec2 place;
    for (const bool hasCaptain : {true, false}) {
        for (const float width : {460.0f, 320.0f}) {
            speech.FitInto(width);
            const vec2 size = glm::max(speech.Size(), hasCaptain ? vec2(captainSize.x, 0) : vec2(0)) +
                              vec2(0, hasCaptain ? captainSize.y : 0);
            const vec2 wanted = area.Center() - vec2(0, area.height / 6);
            const vec2 found = FindFreePlace(area, size, taken, wanted);
            const float covered = CoveredArea(Rect::FromCenter(found, size), taken);
            if (bestWidth != 0 && covered >= leastCovered) continue;
            leastCovered = covered;
            bestWidth = width;
            withCaptain = hasCaptain;
            place = found;
        }
    }
    speech.FitInto(bestWidth);
    const float below = withCaptain ? captainSize.y : 0;
    group->Owner().SetPosition({place, group->Owner().Position().z});
    bubble->Owner().SetLocalPosition({0, below / 2, bubble->Owner().LocalPosition().z});
    const float toTheLeft = -std::max(0.0f, speech.Size().x - captainSize.x) / 2;
    captain->SetActive(withCaptain);
    captain->SetLocalPosition({toTheLeft, -speech.Size().y / 2 - 17, captain->LocalPosition().z});
    speech.SetTailVisible(withCaptain);
    speech.PointTailAt(captain->Position().x + 40);
}
