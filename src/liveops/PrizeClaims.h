#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "cloud/sync/PresentPlayer.h"
#include "runtime/Stored.h"

// Asking the backend for a prize is what takes it: when the answer is lost, the next one says that somebody has it
// already. So it is written down first that this device asks, and for whom. His prize waits for him, whoever plays here
// meanwhile.
class PrizeClaims final {
public:
    PrizeClaims(std::string_view domain, std::shared_ptr<PresentPlayer> player)
        : player(std::move(player)), claims(domain, "Claims") {}

    // Of the player who is there; each prize has the id of its event.
    bool Has(std::string_view prize) const {
        return std::ranges::any_of(claims->All,
                                   [&](const Claim& claim) { return IsOwn(claim) && claim.Prize == prize; });
    }
    std::string First() const {  // empty when there is none
        const auto first = std::ranges::find_if(claims->All, [this](const Claim& claim) { return IsOwn(claim); });
        return first == claims->All.end() ? "" : first->Prize;
    }
    void Add(const std::string& prize) {
        if (!Has(prize)) claims->All.push_back({player->Id(), prize});
        claims.Save();
        VantrelPlayerPrefs::Save();  // before anybody can hear of it
    }
    void Remove(std::string_view prize) {
        std::erase_if(claims->All, [&](const Claim& claim) { return IsOwn(claim) && claim.Prize == prize; });
        claims.Save();
    }

private:
    struct Claim {
        std::string Player, Prize;
        static void Describe(auto& type) { type.Json("Player", &Claim::Player).Json("Prize", &Claim::Prize); }
    };
    struct Claims {
        std::vector<Claim> All;
        static void Describe(auto& type) { type.Json("All", &Claims::All); }
    };
    bool IsOwn(const Claim& claim) const { return player->Owns(claim.Player); }

    std::shared_ptr<PresentPlayer> player;
    Stored<Claims> claims;
};
