#include "ui/DeafAtFirst.h"

#include "engine/app/Time.h"
#include "ui/UICamera.h"

namespace {

constexpr float deafFor = 0.9f;

}  // namespace

void DeafAtFirst::Describe(Description<DeafAtFirst>& type) {
    type.Extends<Component>().Message("ViewGotFocus", &DeafAtFirst::Enabled);  // also when what covered it has gone
}

void DeafAtFirst::Enabled() {
    seconds = 0;
    Hear(false);
}

void DeafAtFirst::Update() {
    if (seconds >= deafFor) return;
    seconds = UICamera::InputDisabled() ? 0 : seconds + Time::Delta();
    Hear(seconds >= deafFor);
}

void DeafAtFirst::Hear(bool isHearing) {
    for (BoxCollider* collider : Owner().GetAllInTree<BoxCollider>(true)) collider->SetEnabled(isHearing);
}
