#pragma once

#include <memory>
#include <vector>

#include "ads/CrossPromotion.h"

// The games that the peer advertises, without a peer.
std::vector<std::shared_ptr<IHubGame>> MakeSampleGames();
std::shared_ptr<Texture> LoadSamplePromotion(const std::string& picture);
