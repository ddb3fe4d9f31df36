#include "game/ClumsyHand.h"

#include <vector>

#include "base/Log.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/device/NativeAlert.h"
#include "engine/input/Input.h"
#include "game/LevelHand.h"
#include "runtime/Random.h"
#include "ui/UIButton.h"
#include "ui/UICamera.h"
#include "ui/UIViewManager.h"

namespace {

constexpr int longestHold = 60 * 40;  // frames in which the game may hold all input off

class ClumsyHand {
public:
    ClumsyHand(Application& application, int seed)
        : application(application),
          window(Screen::Width(), Screen::Height()),
          random(seed),
          presenter(NativeAlert::SetPresenter([this](const NativeAlert& alert) { asked.push_back(alert); })) {}
    ~ClumsyHand() {
        Screen::SetSize(window.x, window.y);
        NativeAlert::SetPresenter(presenter);
    }

    bool Play(int steps) {
        while (steps-- > 0 && isRunning) {
            AnswerDevice();
            DoSomething();
            constexpr int pauses[]{0, 1, 3, 10, 30, 60, 120, 300};
            Frames(pauses[Draw(8)]);
            if (held <= longestHold) continue;
            Log::Error("the game holds all input off, with {}", Views());
            return false;
        }
        return true;
    }

private:
    static std::string Views() {
        return fmt::format("{}", fmt::join(UIViewManager::Instance().GetViewNameStack(), ", "));
    }
    int Draw(int below) { return random.Range(0, below); }

    void Frames(int count) {
        while (count-- > 0 && isRunning) {
            isRunning = application.Frame();
            held = UICamera::InputDisabled() ? held + 1 : 0;
        }
    }

    void DoSomething() {
        const int choice = Draw(100);
        if (choice < 60)
            TapButton();
        else if (choice < 70)
            Drag();
        else if (choice < 78)
            GoBack();
        else if (choice < 82)
            TurnWindow();
        else if (choice < 85)
            application.TellPaused(true), application.TellPaused(false);
        else if (choice < 92)
            PlayLevel(application, 1 + Draw(6));
        else if (choice < 93)
            PlayLevel(application);
    }

    void TapButton() {
        const UIView* top = UIViewManager::Instance().GetTopLayerView();
        const bool isOnTop = top && Draw(4) != 0;
        std::vector<const UIButton*> buttons;
        for (const auto& root : Scene::Current().Roots()) {
            if (!root->IsActive()) continue;
            for (const UIButton* button : root->GetAllInTree<UIButton>()) {
                const int layer = button->Owner().Layer();
                if (button->Get<BoxCollider>() && Camera::OfLayer(layer) && (!isOnTop || layer == top->Owner().Layer()))
                    buttons.push_back(button);
            }
        }
        if (buttons.empty()) return;
        const SceneObject& chosen = buttons[static_cast<std::size_t>(Draw(static_cast<int>(buttons.size())))]->Owner();
        Log::Info("tap {} with {}", chosen.Path(), Views());
        const vec3 middle = chosen.PointToWorld(chosen.Get<BoxCollider>()->center);
        Input::MovePointer(vec2(Camera::OfLayer(chosen.Layer())->WorldToScreen(middle)));
        for (int times = Draw(4) == 0 ? 3 : 1; times > 0; --times) {
            Input::Press(0);
            Frames(1 + Draw(3));
            Input::Release(0);
            Frames(Draw(2));
        }
    }

    void Drag() {
        vec2 place(Draw(Screen::Width()), Draw(Screen::Height()));
        Input::MovePointer(place);
        Input::Press(0);
        for (int i = Draw(20); i >= 0; --i) {
            Input::MovePointer(place += vec2(Draw(31) - 15, Draw(31) - 15));
            Frames(1);
        }
        Input::Release(0);
    }

    void GoBack() {
        Log::Info("back with {}", Views());
        Input::Press(Key::Escape);
        Frames(1);
        Input::Release(Key::Escape);
    }

    void TurnWindow() {
        const glm::ivec2 shapes[]{window, {window.y, window.x}, {window.y * 3 / 4, window.y}, window / 2};
        const glm::ivec2 chosen = shapes[Draw(4)];
        Screen::SetSize(chosen.x, chosen.y);
    }

    // Answers an alert of the device after a random time, with a random button or none.
    void AnswerDevice() {
        if (asked.empty() || Draw(3) == 0) return;
        const NativeAlert alert = asked.front();
        asked.erase(asked.begin());
        const auto button = static_cast<std::size_t>(Draw(static_cast<int>(alert.buttons.size()) + 1));
        alert.answered(button < alert.buttons.size() ? std::optional(button) : std::nullopt);
    }

    Application& application;
    const glm::ivec2 window;
    SeededRandom random;
    std::vector<NativeAlert> asked;
    NativeAlert::Presenter presenter;
    bool isRunning = true;
    int held = 0;
};

}  // namespace

bool PlayClumsily(Application& application, int steps, int seed) { return ClumsyHand(application, seed).Play(steps); }
