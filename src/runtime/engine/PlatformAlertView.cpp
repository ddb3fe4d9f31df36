#include "runtime/PlatformAlertView.h"

#include "engine/device/NativeAlert.h"

namespace {

Routine WaitForAnswer(std::string title, std::string message, std::vector<std::string> buttons,
                      std::function<void(int)> callback) {
    // The answer is shared, because the alert stays open when this routine is terminated.
    const auto answer = std::make_shared<std::optional<int>>();
    NativeAlert::Show({std::move(title), std::move(message), std::move(buttons),
                       [answer](std::optional<std::size_t> pressed) { *answer = pressed == 1u ? 1 : 0; }});
    while (!*answer) co_yield NextFrame{};
    if (callback) callback(**answer);
}

}  // namespace

Routine PlatformAlertView::Show(std::string title, std::string message, std::string button0Text) {
    return WaitForAnswer(std::move(title), std::move(message), {std::move(button0Text)}, nullptr);
}

Routine PlatformAlertView::Show(std::string title, std::string message, std::string button0Text,
                                std::string button1Text, std::function<void(int)> callback) {
    return WaitForAnswer(std::move(title), std::move(message), {std::move(button0Text), std::move(button1Text)},
                         std::move(callback));
}
