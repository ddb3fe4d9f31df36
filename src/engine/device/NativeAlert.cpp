#include "engine/device/NativeAlert.h"

#include <deque>

#include "base/Log.h"
#include "engine/app/Screen.h"
#include "engine/input/Input.h"
#include "engine/render/Overlay.h"
#include "engine/scene/SceneObject.h"

namespace {

// Draws the alerts that wait, the first one first, and goes with the last.
class AlertWindow final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    std::deque<NativeAlert> waiting;

protected:
    void Gui() override {
        // Sizes are those of a window of 640 pixels.
        const float unit = static_cast<float>(std::min(Screen::Width(), Screen::Height())) / 640;
        const auto fontSize = static_cast<int>(28 * unit);
        const vec2 center(Screen::Width() / 2, Screen::Height() / 2);
        const NativeAlert& alert = waiting.front();

        Overlay::Box({0, 0, 2 * center.x, 2 * center.y}, {0, 0, 0, 0.5f});
        const Rect frame = Rect::FromCenter(center, vec2(520, 340) * unit);
        Overlay::Box(frame, {0.16f, 0.18f, 0.22f, 1});
        Overlay::Label({frame.x, frame.y + 15 * unit, frame.width, 50 * unit}, alert.title, {1, 0.78f, 0.23f, 1},
                       fontSize);
        Overlay::Label({frame.x + 20 * unit, frame.y + 70 * unit, frame.width - 40 * unit, 170 * unit}, alert.message,
                       Color::white, fontSize * 3 / 4);

        std::optional<std::size_t> pressed;
        const float width = frame.width / static_cast<float>(alert.buttons.size());
        for (std::size_t i = 0; i < alert.buttons.size(); ++i) {
            const float left = frame.x + width * static_cast<float>(i);
            if (Overlay::Button({left + 20 * unit, frame.Top() - 80 * unit, width - 40 * unit, 60 * unit},
                                alert.buttons[i], fontSize))
                pressed = i;
        }
        if (pressed || Input::WentDown(Key::Escape)) Close(pressed);
    }

private:
    void Close(std::optional<std::size_t> pressed) {
        const NativeAlert alert = std::move(waiting.front());
        waiting.pop_front();
        if (waiting.empty()) Owner().Destroy();
        if (alert.answered) alert.answered(pressed);
    }
};

Handle<AlertWindow> window;

void ShowInOurWindow(NativeAlert alert) {
    Log::Info("{}: {}", alert.title, alert.message);
    if (alert.buttons.empty()) alert.buttons = {"OK"};
    if (!window || window->waiting.empty()) {
        SceneObject& object = SceneObject::Create("NativeAlert");
        object.SurviveSceneChanges();
        window = &object.Add<AlertWindow>();
    }
    window->waiting.push_back(std::move(alert));
}

NativeAlert::Presenter present = ShowInOurWindow;

}  // namespace

void NativeAlert::Show(NativeAlert alert) { present(std::move(alert)); }
bool NativeAlert::IsShown() { return window && !window->waiting.empty(); }
NativeAlert::Presenter NativeAlert::SetPresenter(Presenter presenter) {
    return std::exchange(present, std::move(presenter));
}
