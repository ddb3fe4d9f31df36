#pragma once

#include <memory>
#include <vector>

#include "support/UserSupport.h"
#include "support/core/SupportServices.h"

namespace UserSupport {

std::shared_ptr<IUserSupportViewControllerFactory> MakeViewControllerFactory(SupportServices services);

// Opens a chest with gifts that the player has already, and ends when it is closed.
Routine Celebrate(std::vector<ItemAmount> gifts);

}  // namespace UserSupport
