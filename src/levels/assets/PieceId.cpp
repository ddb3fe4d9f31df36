#include "levels/PieceId.h"

#include <algorithm>

PieceId PieceId::FromString(std::string_view text) {
    if (text.empty()) return Empty;
    const auto colon = std::min(text.find(':'), text.size());
    const std::string_view rest = text.substr(std::min(colon + 1, text.size()));
    return {text.substr(0, colon), MatchFlag(rest.substr(0, rest.find(':')))};
}

std::string PieceId::ToString() const {
    if (IsEmpty()) return {};
    return matchFlag.IsEmpty() ? typeName.Text() : typeName.Text() + ":" + matchFlag.Text();
}

namespace {

std::vector<PieceKind>& Kinds() {
    static std::vector<PieceKind> kinds;
    return kinds;
}

}  // namespace

const std::vector<PieceKind>& PieceKinds() { return Kinds(); }

void AddPieceKind(PieceKind kind) {
    if (!FindPieceKind(kind.name)) Kinds().push_back(kind);
}

const PieceKind* FindPieceKind(Name name) {
    const auto found = std::ranges::find(Kinds(), name, &PieceKind::name);
    return found == Kinds().end() ? nullptr : &*found;
}
