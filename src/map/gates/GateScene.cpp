#include "map/gates/GateScene.h"

#include <algorithm>

#include "runtime/FiberHelper.h"

void Keyhole::Describe(Description<Keyhole>& type) {
    type.Extends<Component>()
        .Field("keyholeUnlocked", &Keyhole::keyholeUnlocked)
        .Field("insert", &Keyhole::insert)
        .Field("inserted", &Keyhole::inserted);
}

void Keyhole::SetState(LockState state) { keyholeUnlocked->SetActive(state == LockState::Opened); }

Routine Keyhole::Insert() {
    SetState(LockState::Opened);
    insert->Play();
    inserted.Play();
    return FiberHelper::Wait(insert->Length());
}

void GateKeyHoles::Describe(Description<GateKeyHoles>& type) {
    type.Extends<Component>().Field("keyholes", &GateKeyHoles::keyholes);
}

void GateKeyHoles::Refresh(int numKeys) {
    for (int i = 0; i < static_cast<int>(keyholes.size()); ++i)
        keyholes[static_cast<std::size_t>(i)]->GetInstance<Keyhole>()->SetState(
            i < numKeys ? Keyhole::LockState::Opened : Keyhole::LockState::Locked);
}

Routine GateKeyHoles::Insert(int index) {
    return keyholes.at(static_cast<std::size_t>(index))->GetInstance<Keyhole>()->Insert();
}

void GateScene::Describe(Description<GateScene>& type) {
    type.Extends<Component>()
        .Field("picture", &GateScene::picture)
        .Field("bar", &GateScene::bar)
        .Field("bow", &GateScene::bow)
        .Field("keyholes", &GateScene::keyholes)
        .Field("opening", &GateScene::opening)
        .Field("captain", &GateScene::captain);
}

void GateScene::Enabled() {
    resized = Owner().Need<UIElement>().sizeHasChanged.Subscribe([this] { Fit(); });
    Fit();
}

void GateScene::Fit() {
    constexpr float height = 655, largest = 1.06f;  // from the water to the star; both towers are still seen
    const float room = GetElementSize(Owner()).y;
    picture->SetLocalPosition({0, -room / 2, 0});
    picture->SetLocalScale(std::clamp(room / height, 0.1f, largest));
}

void GateScene::Wrap() {
    bar->SetActive(false);
    bow->SetActive(true);
}

Routine GateScene::Open() {
    opening->Play();
    captain->SetAnimationName("Cheer");
    return FiberHelper::Wait(opening->Length());
}
