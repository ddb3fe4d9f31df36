#include "ui/DeafAtFirst.h"

#include <algorithm>

#include "engine/app/Time.h"
#include "ui/UICamera.h"

namespace {

constexpr float secondsAgain = 0.5f;

}  // namespace

void DeafAtFirst::Describe(Description<DeafAtFirst>& type) {
    type.Extends<Component>()
        .Field("seconds", &DeafAtFirst::seconds)
        .Message("ViewGotFocus", &DeafAtFirst::ViewGotFocus);
}

void DeafAtFirst::Enabled() {
    passed = 0;
    Hear(false);
}

// What covered it may have gone. The player knows the button then, so only a double click is waited for.
void DeafAtFirst::ViewGotFocus() {
    passed = std::min(passed, seconds - secondsAgain);
    Hear(false);
}

void DeafAtFirst::Update() {
    if (passed >= seconds) return;
    passed = UICamera::InputDisabled() ? 0 : passed + Time::Delta();
    Hear(passed >= seconds);
}

void DeafAtFirst::Hear(bool isHearing) {
    for (BoxCollider* collider : Owner().GetAllInTree<BoxCollider>(true)) collider->SetEnabled(isHearing);
}
