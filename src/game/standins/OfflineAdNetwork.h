#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "ads/IAdNetwork.h"
#include "boot/ConstantsProvider.h"
#include "boot/SystemBuilder.h"
#include "runtime/Routine.h"

// In place of an advertising network, which can't be reached from here. It has nothing to show, and says so: the player
// tells whether he would have watched it. It exists only where the constant AD_NETWORK says so.
//
// A file tells how it behaves, for tests and for whoever wants to see the game in trouble:
//
//   {"next": ["no load", "leave"], "delay": 1}
class OfflineAdNetwork final : public IAdNetwork, public std::enable_shared_from_this<OfflineAdNetwork> {
public:
    struct State {
        // What becomes of the next advertisements, in place of asking the player:
        //   watch     watched to the end
        //   leave     left in the middle
        //   no load   there is none
        //   no show   there was one, which can't be shown
        //   silent    no answer at all once it is shown
        std::vector<std::string> next;
        float delay = 0;  // seconds before each answer

        static void Describe(auto& type) { type.Json("next", &State::next).Json("delay", &State::delay); }
    };

    OfflineAdNetwork(bool isAvailable, std::filesystem::path file);

    bool IsAvailable() const override { return isAvailable; }
    void Start(bool) override {}
    std::shared_ptr<IAdNetworkAd> Make(AdSources kind, const std::string& adUnit) override;

    State state;
    std::string TakeNext();  // how the next advertisement goes; empty when the player is to be asked

private:
    bool isAvailable;
    std::filesystem::path file;
};

struct OfflineAdNetworkSystem {
    std::shared_ptr<IAdNetwork> network;
};
struct OfflineAdNetworkSystemBuilder final : SystemBuilder<OfflineAdNetworkSystem, IConstantsProvider> {
    OfflineAdNetworkSystem Build();
};
