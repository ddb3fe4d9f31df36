// What would offer the VIP program on the map: VipUnlockedPopup and VipReminderPopup. As long as nobody registers them,
// nobody can become a VIP.
#pragma once

#include <memory>
#include <vector>

#include "platform/MapPopupManager.h"

class VipManager;

std::vector<std::shared_ptr<IMapPopup>> MakeVipPopups(const std::shared_ptr<VipManager>& manager);
