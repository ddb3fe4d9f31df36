// The lasting state of a module is a described class that names itself and says how it merges what another device has
// saved. One that holds what players pay for may also say what of it stays with its owner when another player takes
// over a copy of his game (LeavePaid), and when an older game takes the place of his (KeepPaid):
//
//   struct GameStatsState {
//       int sessions = 0;
//       void MergeFromOther(const GameStatsState& newest, const GameStatsState* last) { ... }
//       static void Describe(auto& type) {
//           type.With(PrivateSettings<GameStatsState>("gs")).Json("s", &GameStatsState::sessions);
//       }
//   };
#pragma once

#include <string_view>
#include <vector>

#include "base/ValueTypes.h"

struct SettingsProvider {
    std::string_view name;
    bool isPublic;  // also readable by the player's friends
    const ValueType& (*valueType)();
    void* (*make)();
    void (*destroy)(void* state);
    // Changes the local state. `last` comes from the document that both devices started from; null when there is none.
    void (*merge)(void* local, const void* newest, const void* last);
    // Takes everything that was paid for out of a copy for another player.
    void (*leavePaid)(void* copy);
    // Adds what the player has paid for since to an older game of his.
    void (*keepPaid)(void* older, const void* former);
    // States that have to be merged before this one.
    std::vector<const TypeInfo& (*)()> mergeDependencies;
};

template <class T, class... MergeDependencies>
SettingsProvider MakeSettingsProvider(std::string_view name, bool isPublic) {
    return {name,
            isPublic,
            [] -> const ValueType& { return ValueTypeOf<T>(); },
            [] -> void* { return new T(); },
            [](void* state) { delete static_cast<T*>(state); },
            [](void* local, const void* newest, const void* last) {
                static_cast<T*>(local)->MergeFromOther(*static_cast<const T*>(newest), static_cast<const T*>(last));
            },
            [](void* copy) {
                if constexpr (requires { &T::LeavePaid; }) static_cast<T*>(copy)->LeavePaid();
            },
            [](void* older, const void* former) {
                if constexpr (requires { &T::KeepPaid; })
                    static_cast<T*>(older)->KeepPaid(*static_cast<const T*>(former));
            },
            {&TypeOf<MergeDependencies>...}};
}

template <class T, class... MergeDependencies>
SettingsProvider PrivateSettings(std::string_view name) {
    return MakeSettingsProvider<T, MergeDependencies...>(name, false);
}
template <class T, class... MergeDependencies>
SettingsProvider PublicSettings(std::string_view name) {
    return MakeSettingsProvider<T, MergeDependencies...>(name, true);
}
