#include "game/LevelHand.h"

#include <array>
#include <cmath>

#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "game/ClumsyHand.h"
#include "game/boot/ConsoleCommands.h"
#include "levelplay/lessons/TutorialHintArrowView.h"
#include "levelplay/lessons/TutorialMessageView.h"
#include "levelplay/screen/GameView.h"
#include "levelplay/session/LevelBot.h"
#include "lobby/offers/BuyCatPowerView.h"
#include "shop/ButtonPurchase.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

using DismissType = TutorialStep::DismissType;

namespace {

constexpr std::array reaches{280.0f, 400.0f, 520.0f, 160.0f};  // of the finger, from the cannon
constexpr int framesToAim = 14;                                // the aim trails the finger
constexpr int longestNews = 60 * 8;  // frames in which what lies over the level goes by itself
constexpr int longestWait = 60 * 60;

void Frames(Application& application, int count) {
    for (int i = 0; i < count; ++i) application.Frame();
}

void Press(Application& application, const Component& target, vec3 place, int frames) {
    Input::MovePointer(Camera::OfLayer(target.Owner().Layer())->WorldToScreen(place));
    Frames(application, 1);
    Input::Press(0);
    Frames(application, frames);
    Input::Release(0);
    Frames(application, 2);
}

// The component that the lesson wants the player to tap, or null.
const Component* FindWhatIsTaught(GameView& view) {
    const TutorialLogic& lesson = view.Session().Tutorial();
    if (lesson.Teaches({DismissType::SwapQueue})) return view.cannon->swapArea.Get();
    if (lesson.Teaches({DismissType::UsePower, DismissType::WaitForFreePowerClaimed})) {
        if (const auto* offer = UIViewManager::Instance().FindView<BuyCatPowerView>())
            return offer->Owner().GetInTree<ButtonPurchase>();  // free during the lesson
        auto cats = view.powerArea->GetEnabledPowers();
        std::erase_if(cats, [](const PowerSlot* cat) { return cat->Power()->IsActivated; });
        return cats.empty() ? nullptr : cats.front();
    }
    if (lesson.Teaches({DismissType::TapToContinue, DismissType::TapToContinueTight})) return &view;
    return nullptr;
}

// A place for the finger that lies on the way of the shot, and not on a button.
vec3 FindPlaceToAim(Application& application, const GameCannon& cannon, float degrees) {
    for (const float reach : reaches) {
        const vec3 place(cannon.PlaceAt(degrees, reach), 0);
        Input::MovePointer(Camera::OfLayer(cannon.Owner().Layer())->WorldToScreen(place));
        Frames(application, 1);
        if (UICamera::HoveredObject() == &cannon.Owner()) return place;
    }
    return {cannon.PlaceAt(degrees, reaches.front()), 0};
}

// The shot that the lesson asks for, or else the one that the bot prefers.
std::optional<float> ChooseShot(const GameView& view, LevelBot& bot) {
    const TutorialLogic& lesson = view.Session().Tutorial();
    if (!lesson.Teaches({DismissType::Shoot}) || lesson.Step()->pointAtTile < 0) return bot.ChooseShot();
    const vec3 way =
        view.Board().GetTile(lesson.Step()->pointAtTile).WorldPosition() - view.cannon->muzzlePivot->Position();
    return glm::degrees(std::atan2(way.y, way.x));
}

// Whether a dialog lies over the level.
bool IsAsked() {
    UIView* top = UIViewManager::Instance().GetTopLayerView();
    return !dynamic_cast<GameView*>(top) && !dynamic_cast<TutorialHintArrowView*>(top) &&
           !dynamic_cast<TutorialMessageView*>(top);
}

}  // namespace

bool PlayLevel(Application& application, int shots) {
    const Handle<GameView> view(UIViewManager::Instance().FindView<GameView>());
    if (!view) return false;
    const auto session = view->SharedSession();
    LevelBot bot(*session, view->Board(), {});
    for (int shot = 0, waited = 0, inVain = 0; shot < shots && waited < longestWait; ++waited) {
        if (!view || session->SessionState() != LevelSessionState::Playing) return true;
        const GameCannon& cannon = *view->cannon;
        if (!cannon.InputEnabled || session->IsTurnResolving) {
            Frames(application, 1);
            if (waited % 60 < 59) continue;
            if (waited > longestNews && IsAsked()) return true;
            if (const Component* taught = FindWhatIsTaught(*view))
                Press(application, *taught, taught->Owner().Position(), 2);
            continue;
        }
        // Where the bot sees no way for the ball, straight up is as good as any other.
        const float degrees = ChooseShot(*view, bot).value_or(90);
        Frames(application, 10);  // cats that were let loose step forward
        const int movesBefore = session->MovesUsed();
        Press(application, cannon, FindPlaceToAim(application, cannon, degrees), framesToAim);
        // A dialog that stays was opened by the finger itself, on a button in its way.
        inVain = session->MovesUsed() == movesBefore ? inVain + 1 : 0;
        if (inVain > 3 && view && IsAsked()) return true;
        waited = 0;
        ++shot;
    }
    return true;
}

Script::Commands LevelCommands() {
    return {{"play",
             [](Application& game, const std::string& shots) {
                 return shots.empty() ? PlayLevel(game) : PlayLevel(game, std::stoi(shots));
             }},
            {"console", [](Application&, const std::string& command) { return RunConsoleCommand(command); }},
            {"fumble", [](Application& game, const std::string& rest) {
                 float numbers[]{100, 1};
                 return ParseNumbers(rest, numbers, 2) &&
                        PlayClumsily(game, static_cast<int>(numbers[0]), static_cast<int>(numbers[1]));
             }}};
}
