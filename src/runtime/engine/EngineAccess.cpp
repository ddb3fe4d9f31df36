#include "runtime/EngineAccess.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

#include <string_view>

#include "base/Log.h"
#include "engine/app/Application.h"
#include "engine/render/Texture.h"
#include "runtime/Files.h"

namespace {

bool LeadsOut(const ifaddrs& network) {
    const bool isRunning = (network.ifa_flags & (IFF_UP | IFF_RUNNING)) == (IFF_UP | IFF_RUNNING);
    if (!isRunning || network.ifa_flags & IFF_LOOPBACK || !network.ifa_addr) return false;
    if (network.ifa_addr->sa_family == AF_INET) return true;
    return network.ifa_addr->sa_family == AF_INET6 &&
           !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6*>(network.ifa_addr)->sin6_addr);
}

}  // namespace

void EngineApplication::Quit() { Application::Current().Quit(); }

InternetReachability EngineApplication::GetInternetReachability() const {
    ifaddrs* networks = nullptr;
    if (getifaddrs(&networks) != 0)
        return InternetReachability::ReachableViaLocalAreaNetwork;  // nobody knows: let it be tried
    auto found = InternetReachability::NotReachable;
    for (const ifaddrs* network = networks; network; network = network->ifa_next) {
        if (!LeadsOut(*network)) continue;
        const std::string_view name = network->ifa_name;
        const bool isCarrier = name.starts_with("ww") || name.starts_with("rmnet") || name.starts_with("ppp");
        found = std::max(found, isCarrier ? InternetReachability::ReachableViaCarrierDataNetwork
                                          : InternetReachability::ReachableViaLocalAreaNetwork);
    }
    freeifaddrs(networks);
    return found;
}

bool InternetConnectionStatus::IsConnected() const {
    return EngineApplication().GetInternetReachability() != InternetReachability::NotReachable;
}

ScreenOrientation IScreenOrientationGetter::GetOppositeOrientation() const {
    const ScreenOrientation now = GetOrientation();
    const bool isWide = now == ScreenOrientation::LandscapeLeft || now == ScreenOrientation::LandscapeRight;
    return isWide ? ScreenOrientation::Portrait : ScreenOrientation::LandscapeLeft;
}

std::shared_ptr<Texture> TextureLoader::LoadTexture(const std::filesystem::path& file) {
    auto texture = std::make_shared<Texture>();
    const auto bytes = Files::Read(file);
    if (!bytes || !texture->Decode(*bytes)) Log::Warning("'{}' holds no picture", file.string());
    return texture;
}
