#include "map/RankingList.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "runtime/Files.h"

TEST(RankingList, LetsRowsMoveToTheirNewPlaces) {
    const std::filesystem::path folder = testing::TempDir();
    Files::Write(folder / "Ranking.xml", R"(<Object name="Ranking"><UIElement mSize="400 300"/>
        <UIInstantiator prefab="$UI/Blocks/List"/><RankingList list="@." rowTemplate="@Row"/>
        <Object name="Row" active="false"><UIElement mSize="400 80"/></Object></Object>)");
    Resources::SetFolders({"assets/Resources", folder, "build/baked/Resources"});
    Scene scene;
    auto& ranking = Resources::Clone("Ranking").Need<RankingList>();
    std::vector<RankingList::Player> players;
    for (int i = 0; i < 10; ++i) players.push_back({std::to_string(i), i == 9});
    const auto show = [&] {
        ranking.Show(players, [&](SceneObject& row, std::size_t i) { row.SetName(players[i].id); });
        for (int i = 0; i < 20; ++i) scene.Frame(0.1f);
    };
    show();
    const float last = ranking.OwnRow()->LocalPosition().y;
    std::ranges::rotate(players, players.end() - 1);
    show();
    EXPECT_NEAR(ranking.OwnRow()->LocalPosition().y - last, 9 * 88, 1) << "from the last place to the first";
}
