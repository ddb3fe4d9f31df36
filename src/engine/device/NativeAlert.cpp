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
        const vec2 center(Screen::Width() / 2, Screen::Height() / 2);
        const NativeAlert& alert = waiting.front();

        constexpr Color shade{0.03f, 0.1f, 0.2f, 0.6f}, edge{0.56f, 0.33f, 0.15f, 1}, wood{0.86f, 0.63f, 0.4f, 1},
            paper{1, 0.96f, 0.87f, 1}, ink{0.42f, 0.25f, 0.13f, 1}, green{0.35f, 0.75f, 0.28f, 1},
            blue{0.25f, 0.62f, 0.92f, 1};
        const float margin = static_cast<float>(Screen::Margin());
        Overlay::Box({-margin, 0, 2 * (center.x + margin), 2 * center.y}, shade);
        const Rect frame = Rect::FromCenter(center, vec2(560, 440) * unit);
        const auto sheet = [&](float border, float radius, Color color) {
            Overlay::RoundBox(Rect::FromCenter(center, vec2(560 - 2 * border, 440 - 2 * border) * unit), radius * unit,
                              color);
        };
        sheet(0, 40, edge);
        sheet(3, 37, wood);
        sheet(12, 30, edge);
        sheet(14, 28, paper);
        Overlay::Label({frame.x, frame.y + 28 * unit, frame.width, 52 * unit}, alert.title, edge,
                       static_cast<int>(36 * unit));
        Overlay::Label({frame.x + 34 * unit, frame.y + 92 * unit, frame.width - 68 * unit, 224 * unit}, alert.message,
                       ink, static_cast<int>((alert.message.size() < 120 ? 30.0f : 23.0f) * unit));

        std::optional<std::size_t> pressed;
        const float width = (frame.width - 40 * unit) / static_cast<float>(alert.buttons.size());
        for (std::size_t i = 0; i < alert.buttons.size(); ++i) {
            const float left = frame.x + 20 * unit + width * static_cast<float>(i);
            if (Overlay::Button({left + 12 * unit, frame.Top() - 112 * unit, width - 24 * unit, 80 * unit},
                                alert.buttons[i], static_cast<int>(32 * unit), i == 0 ? green : blue))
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
    if (!window || window->waiting.empty())
        window = &SceneObject::Create("NativeAlert").SurviveSceneChanges().Add<AlertWindow>();
    window->waiting.push_back(std::move(alert));
}

NativeAlert::Presenter present = ShowInOurWindow;

}  // namespace

void NativeAlert::Show(NativeAlert alert) { present(std::move(alert)); }
bool NativeAlert::IsShown() { return window && !window->waiting.empty(); }
NativeAlert::Presenter NativeAlert::SetPresenter(Presenter presenter) {
    return std::exchange(present, std::move(presenter));
}
