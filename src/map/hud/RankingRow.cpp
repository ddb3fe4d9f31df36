#include "map/RankingRow.h"

#include "accounts/Portraits.h"

void ShowOfRank(UISprite& sprite, const std::vector<std::string>& names, int rank) {
    const bool hasOne = rank >= 1 && rank <= std::ssize(names);
    sprite.Owner().SetActive(hasOne);
    if (hasOne) sprite.SetSpriteName(names[static_cast<std::size_t>(rank) - 1]);
}

void RankingRow::Describe(Description<RankingRow>& type) {
    type.Extends<Component>()
        .Field("placeLabel", &RankingRow::placeLabel)
        .Field("nameLabel", &RankingRow::nameLabel)
        .Field("crown", &RankingRow::crown)
        .Field("portrait", &RankingRow::portrait)
        .Field("ownPaper", &RankingRow::ownPaper);
}

void RankingRow::ShowPlayer(const Player& player) {
    ShowOfRank(*crown, {"crown-1", "crown-2", "crown-3"}, player.crown);
    placeLabel->SetText(crown->Owner().IsActiveSelf() ? "" : player.place);
    nameLabel->SetText(player.name);
    ownPaper->SetActive(player.isOwn);
    auto& face = *portrait->GetInstance<FacebookPortraitWithProgress>();
    face.SetFrame(player.isOwn ? "portrait-own" : player.crown == 1 ? "portrait-first" : "portrait");
    if (player.isOwn)
        face.ShowSelf();
    else
        face.ShowPlayer(player.externalId, player.otherId);
}
