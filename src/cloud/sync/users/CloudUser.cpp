#include "cloud/sync/CloudUser.h"

#include "runtime/Codecs.h"

std::string CloudUser::MarkOf(const std::string& playerId) {
    if (playerId.empty() || playerId.starts_with('#')) return playerId;
    return "#" + Codecs::ToHex(Codecs::Sha256(playerId)).substr(0, 24);
}
