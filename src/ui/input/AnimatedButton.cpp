#include "ui/AnimatedButton.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>

#include "engine/app/Time.h"
#include "runtime/FiberAnimation.h"
#include "runtime/Random.h"
#include "ui/UISetup.h"
#include "ui/render/EdgeColors.h"

namespace {

constexpr vec3 restScale{1, 1, 0.987f};
constexpr float heldScale = 0.9f, secondsToGiveWay = 0.05f;

// The edges have the colours of the palette "Buttons" in assets/Art/Atlases/Ui.svg.
constexpr std::pair<std::string_view, Color> edges[]{
    {"-green", {0.184f, 0.478f, 0.165f, 1}}, {"-blue", {0.122f, 0.42f, 0.706f, 1}},
    {"-red", {0.631f, 0.227f, 0.133f, 1}},   {"-yellow", {0.561f, 0.306f, 0.047f, 1}},
    {"-purple", {0.416f, 0.2f, 0.659f, 1}},  {"-grey", {0.522f, 0.482f, 0.424f, 1}}};

}  // namespace

void OutlineLikeEdge(UILabel& label, std::string_view spriteName) {
    const auto edge = std::ranges::find_if(edges, [&](const auto& known) { return spriteName.ends_with(known.first); });
    if (edge == std::end(edges)) return;
    label.Set(&UILabel::mStrokeColor, edge->second);
    label.Set(&UILabel::mEffectColor, edge->second);
}

void AnimatedButton::Describe(Description<AnimatedButton>& type) {
    type.Extends<Component>()
        .Field("mood", &AnimatedButton::mood)
        .Field("constantWobble", &AnimatedButton::constantWobble)
        .Property("Receiver", &AnimatedButton::SetReceiver, &AnimatedButton::Receiver)
        .Property("Mood", &AnimatedButton::mood)
        .Property("Disabled", &AnimatedButton::SetDisabled, &AnimatedButton::IsDisabled)
        .Property("ConstantWobble", &AnimatedButton::SetConstantWobble, &AnimatedButton::ConstantWobble, true)
        .Message("ViewWillAppear", &AnimatedButton::ViewWillAppear);
}

void AnimatedButton::Created() {
    // A finger at the edge must not lie beside the button when this has given way.
    if (auto* collider = Get<BoxCollider>()) collider->restScale = restScale;
    clicked = Button().clicked.Subscribe([this](UIButton&) { HandleButtonClicked(); });
    pressed = Button().pressedDown.Subscribe([this](UIButton&) { isHeld = true; });
    released = Button().buttonReleased.Subscribe([this](UIButton&) { isHeld = false; });
}

void AnimatedButton::SetConstantWobble(bool isOn) {
    constantWobble = isOn;
    ReflectState();
}

void AnimatedButton::SetDisabled(bool isDisabled) {
    Button().SetEnabled(!isDisabled);
    ReflectState();
}

void AnimatedButton::Rest() {
    Owner().SetLocalScale(restScale);
    Owner().SetLocalRotation(quat(1, 0, 0, 0));
}

void AnimatedButton::ViewWillAppear() { animationOffset = GlobalRandom::Value(); }

void AnimatedButton::HandleButtonClicked() {
    UISetup& setup = UISetup::Get();
    animFiber.Start(FiberAnimation::ScaleTransform(&Owner(), vec3(0.7f), vec3(1), setup.buttonWobblyPress, 0));
    (mood == ButtonMood::Dismiss   ? setup.soundButtonDismiss
     : mood == ButtonMood::Confirm ? setup.soundButtonConfirm
                                   : setup.soundButtonNormal)
        .Play();
}

void AnimatedButton::PlayAppearAnim(float delay) {
    animFiber.Start(AnimateAppear(delay));
    animFiber.Step();  // it is hidden at once, and comes to rest even if its view switches it off before the next frame
}

Routine AnimatedButton::AnimateAppear(float delay) {
    co_yield OnExit{[this] { Rest(); }};
    for (; delay > 0; delay -= Time::Delta()) {
        Owner().SetLocalScale(0);  // in each frame, for its view may give it another look meanwhile
        co_yield NextFrame{};
    }
    co_yield FiberAnimation::Animate(0, UISetup::Get().buttonWobblyScaleIn, [this](float t) {
        const vec3 squeezed = vec3(0.5f, 1.5f, restScale.z) * std::clamp(2 * t, 0.0f, 1.0f);
        Owner().SetLocalScale(squeezed + (vec3(1) - squeezed) * t);
    });
}

void AnimatedButton::Update() {
    const float step = Time::UnscaledDelta() / secondsToGiveWay, gaveWay = give;
    give = std::clamp(give + (isHeld ? step : -step), 0.0f, 1.0f);
    const bool wobbles = constantWobble && !IsDisabled();
    if (animFiber.IsTerminated() && (wobbles || give != gaveWay)) {
        const vec3 place = Owner().Position();
        const double phase =
            (place.x + place.y) * 0.1f + (animationOffset + 4) * Time::Now() * (1 + 0.1f * animationOffset);
        const float wobble = wobbles ? 0.01f : 0, size = 1 + (heldScale - 1) * give;
        Owner().SetLocalScale(
            vec3(size * (1 + wobble * std::sin(phase)), size * (1 + wobble * std::cos(phase)), restScale.z));
    }
    animFiber.Step();
}

// ---- With more on them

void ButtonWithTitle::Describe(Description<ButtonWithTitle>& type) {
    type.Extends<AnimatedButton>()
        .Field("title", &ButtonWithTitle::title)
        .Field("background", &ButtonWithTitle::background)
        .Property("Title", &ButtonWithTitle::SetTitle, &ButtonWithTitle::Title)
        .Localizable()
        .Property("Background", &ButtonWithTitle::SetBackground, &ButtonWithTitle::Background,
                  std::string("button-green"));
}
void ButtonWithTitle::SetBackground(std::string name) {
    if (!background) return;
    background->SetSpriteName(name);
    if (title) OutlineLikeEdge(*title, name);
}
void ButtonWithTitle::SetTitle(std::string text) {
    if (title) title->SetText(std::move(text));
    ReflectState();
}

void ButtonToggle::Describe(Description<ButtonToggle>& type) {
    type.Extends<ButtonWithTitle>()
        .Field("icon", &ButtonToggle::icon)
        .Field("offIcon", &ButtonToggle::offIcon)
        .Field("onPivot", &ButtonToggle::onPivot)
        .Field("offPivot", &ButtonToggle::offPivot)
        .Field("offLabel", &ButtonToggle::offLabel)
        .Property("IsOn", &ButtonToggle::SetIsOn, &ButtonToggle::IsOn)
        .Property("Icon", &ButtonToggle::SetIcon, &ButtonToggle::Icon)
        .Message("SetIsOn", &ButtonToggle::SetIsOn);
}
void ButtonToggle::SetIsOn(bool value) {
    isOn = value;
    ReflectState();
}
void ButtonToggle::SetIcon(std::string name) {
    if (name.empty()) return;
    if (icon) icon->SetSpriteName(name);
    if (offIcon) offIcon->SetSpriteName(name);
}
void ButtonToggle::HandleButtonClicked() {
    SetIsOn(!isOn);
    ButtonWithTitle::HandleButtonClicked();
}
void ButtonToggle::ReflectState() {
    ButtonWithTitle::ReflectState();
    if (onPivot) onPivot->SetActive(!IsDisabled() && isOn);
    if (offPivot) offPivot->SetActive(IsDisabled() || !isOn);
    if (offLabel) offLabel->SetText(Title());
}

void ButtonWithIcon::Describe(Description<ButtonWithIcon>& type) {
    type.Extends<ButtonWithTitle>()
        .Field("icon", &ButtonWithIcon::icon)
        .Property("Icon", &ButtonWithIcon::SetIcon, &ButtonWithIcon::Icon);
}
void ButtonWithIcon::SetIcon(std::string name) {
    if (icon && !name.empty()) icon->SetSpriteName(name);
}

// The picture and the title stand in the middle together, however long the title is, from the first frame on.
void ButtonWithIcon::LateUpdate() {
    if (!icon || !title || title->Text().empty()) return;
    auto &sign = icon->Owner().Need<UIElement>(), &text = title->Owner().Need<UIElement>();
    if (arrangedTitle == title->Text() && arrangedWidth == text.Size().x) return;
    arrangedTitle = title->Text(), arrangedWidth = text.Size().x;
    const vec2 printed = title->MeasurePrint(arrangedTitle, title->mTextHeight);
    const float gap = sign.Size().x * 0.25f, width = std::min(printed.x, arrangedWidth),
                left = -(sign.Size().x + gap + width) / 2;
    sign.SetLocalPosition({left + sign.Size().x / 2, sign.LocalPosition().y});
    text.SetLocalPosition({-left - width / 2, text.LocalPosition().y});
}

void ButtonWithBadge::Describe(Description<ButtonWithBadge>& type) {
    type.Extends<AnimatedButton>()
        .Field("background", &ButtonWithBadge::background)
        .Field("badge", &ButtonWithBadge::badge)
        .Field("badgeLabel", &ButtonWithBadge::badgeLabel)
        .Field("icon", &ButtonWithBadge::icon)
        .Property("BadgeText", &ButtonWithBadge::SetBadgeText, &ButtonWithBadge::BadgeText)
        .Property("IconSpriteName", &ButtonWithBadge::SetIconSpriteName, &ButtonWithBadge::IconSpriteName)
        .Property("Background", &ButtonWithBadge::SetBackground, &ButtonWithBadge::Background,
                  std::string("square-blue"));
}
void ButtonWithBadge::SetBadgeText(std::string text) {
    badge->SetActive(!text.empty());
    badgeLabel->SetText(std::move(text));
}

void ButtonWithSpinner::Describe(Description<ButtonWithSpinner>& type) {
    type.Extends<AnimatedButton>()
        .Field("primaryButtonLabel", &ButtonWithSpinner::primaryButtonLabel)
        .Field("loadingButtonLabel", &ButtonWithSpinner::loadingButtonLabel)
        .Field("spinner", &ButtonWithSpinner::spinner)
        .Field("primaryButton", &ButtonWithSpinner::primaryButton)
        .Field("loadingButton", &ButtonWithSpinner::loadingButton)
        .Property("PrimaryTitle", &ButtonWithSpinner::SetPrimaryTitle, &ButtonWithSpinner::PrimaryTitle)
        .Localizable()
        .Property("LoadingTitle", &ButtonWithSpinner::SetLoadingTitle, &ButtonWithSpinner::LoadingTitle)
        .Localizable()
        .Property("Spinning", &ButtonWithSpinner::SetSpinning, &ButtonWithSpinner::Spinning);
}
void ButtonWithSpinner::SetSpinning(bool value) {
    isSpinning = value;
    ReflectState();
}
void ButtonWithSpinner::ReflectState() {
    AnimatedButton::ReflectState();
    primaryButton->SetActive(!IsDisabled());
    loadingButton->SetActive(IsDisabled());
    spinner->SetActive(isSpinning);
    // The text has all the room that the spinner leaves.
    const float room = isSpinning ? GetElementSize(*spinner).x : 0;
    const vec2 size = loadingButtonLabel->Size(), wanted(GetElementSize(*loadingButton).x - 40 - room, size.y);
    if (size == wanted) return;
    SceneObject& text = loadingButtonLabel->Owner();
    loadingButtonLabel->Element()->SetSize(wanted);
    text.SetLocalPosition({room / 2, text.LocalPosition().y, text.LocalPosition().z});
}
