#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Name.h"

// The colour of a piece. Pieces match when their colours are equal and not empty. Level data also has placeholders: "?"
// is any colour of the level, "?0" to "?4" one that a whole group shares.
struct MatchFlag : Name {
    using Name::Name;
    static const MatchFlag NotMatchable, Red, Blue, Green, Yellow, Purple;
    bool operator==(const MatchFlag&) const = default;
};
inline const MatchFlag MatchFlag::NotMatchable{""};
inline const MatchFlag MatchFlag::Red{"Red"};
inline const MatchFlag MatchFlag::Blue{"Blue"};
inline const MatchFlag MatchFlag::Green{"Green"};
inline const MatchFlag MatchFlag::Yellow{"Yellow"};
inline const MatchFlag MatchFlag::Purple{"Purple"};

// What a piece is: the class of its kind and its colour. Written "NormalPiece:Red", or "SpikePiece" without a colour.
struct PieceId {
    Name typeName;
    MatchFlag matchFlag;

    static const PieceId Empty;
    static PieceId FromString(std::string_view text);

    bool IsEmpty() const { return typeName.IsEmpty(); }
    std::string ToString() const;
    bool operator==(const PieceId&) const = default;
};
inline const PieceId PieceId::Empty{};

template <>
struct ValueTypeFor<PieceId> final : TextFormType<PieceId> {
    bool ParseText(PieceId& value, std::string_view text) const override {
        value = PieceId::FromString(text);
        return true;
    }
    std::string PrintText(const PieceId& value) const override { return value.ToString(); }
};

// What can be on a board, for those who read or check levels. The room that plays them adds what it knows.
struct PieceKind {
    Name name;
    bool hasColor;
    int layer;  // 0 stands on a tile by itself; others lie on such a piece, one a layer
};
const std::vector<PieceKind>& PieceKinds();
void AddPieceKind(PieceKind kind);
const PieceKind* FindPieceKind(Name name);  // null when there is none
