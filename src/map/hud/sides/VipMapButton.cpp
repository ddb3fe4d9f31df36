#include "map/hud/sides/VipMapButton.h"

#include "boot/ManagerRepository.h"
#include "map/IVip.h"
#include "ui/AnimatedButton.h"

void VipMapButton::Describe(Description<VipMapButton>& type) {
    type.Extends<SideMapButton>()
        .Field("button", &VipMapButton::button)
        .Message("ButtonClicked", &VipMapButton::ButtonClicked);
}

bool VipMapButton::VisibilityChecker(const std::any&) {
    const auto vip = ManagerRepository::Find<IVip>();
    return vip && vip->UserIsVip();
}

void VipMapButton::UpdateOncePerSecond() {
    const auto vip = ManagerRepository::Find<IVip>();
    auto* face = button->GetInstance<ButtonWithBadge>();
    if (vip && face) face->SetBadgeText(vip->IsBonusPending() ? "!" : "");
}

void VipMapButton::ButtonClicked() { ManagerRepository::Get<IVip>()->ShowProgram(); }
