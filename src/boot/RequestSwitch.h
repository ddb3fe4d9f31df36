#pragma once

// Holds back network requests and the loading of downloaded content while the game is put together, at its title, and
// while a level is played. Blocks don't add up: one release ends any number of them; several releases take as many
// blocks.
namespace RequestSwitch {

inline int releases = 1;

inline void Block() { releases = releases > 0 ? releases - 1 : 0; }
inline void Release() { ++releases; }
inline void Reset() { releases = 1; }  // as a new program has it
inline bool AreRequestsBlocked() { return releases == 0; }

}  // namespace RequestSwitch
