#include "cloud/sync/CloudUser.h"

#include "runtime/Codecs.h"

std::string CloudUser::MarkOf(const std::string& cloudId) {
    if (cloudId.empty() || cloudId.starts_with('#')) return cloudId;
    return "#" + Codecs::ToHex(Codecs::Sha256(cloudId)).substr(0, 24);
}
