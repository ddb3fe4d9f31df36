// An event shows what the main map hasn't and never will: no level stands on two maps.
#include <filesystem>
#include <map>
#include <set>

#include <gtest/gtest.h>
#include <pugixml.hpp>

namespace {

const std::string assets = "assets/Resources/";

// Notes the levels of a collection, including those of its gates and sets, which have lists of their own.
void FindLevels(const std::string& collection, const std::string& map,
                std::map<std::string, std::set<std::string>>& mapsOfLevels) {
    pugi::xml_document file;
    ASSERT_TRUE(file.load_file((assets + collection + ".xml").c_str())) << collection;
    for (const pugi::xml_node entry : file.document_element().children("level")) {
        const std::string asset = entry.attribute("asset").value();
        if (asset.starts_with("Levels/"))
            mapsOfLevels[asset].insert(map);
        else
            FindLevels(asset, map, mapsOfLevels);
    }
}

TEST(EventLevelsTest, NoLevelStandsOnTwoMaps) {
    std::map<std::string, std::set<std::string>> mapsOfLevels;
    for (const auto& file : std::filesystem::directory_iterator(assets + "LevelDatabases")) {
        const std::string map = file.path().stem();
        FindLevels("LevelDatabases/" + map, map, mapsOfLevels);
    }
    EXPECT_GT(mapsOfLevels.size(), 200);
    for (const auto& [level, maps] : mapsOfLevels)
        EXPECT_EQ(maps.size(), 1) << level << " is on " << *maps.begin() << " and on " << *maps.rbegin();
}

}  // namespace
