/*
 * Checks the reading of atlases on small drawings in a temporary folder. The fixture writes a
 * shared drawing with the palette Cats, Red and Blue, before each test; the tests add their own
 * atlases, and Names sums up the sprites that come out in one line of text.
 */
#include "AtlasSource.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

struct AtlasSource : testing::Test {
    AtlasSource() {
        std::filesystem::create_directories(assets / "Art/Atlases");
        Write("Art/Shared.svg",
              R"(<svg><colors id="Cats"><color name="Red" fur="#F00"/><color name="Blue" fur="#00F"/></colors>
                <defs><g id="eye{name}" data-colors="Cats"/></defs></svg>)");
    }

    // The stream is a temporary that closes at the end of its statement, so the file is complete
    // before its path is handed to a reader.
    std::filesystem::path Write(const char* name, const std::string& text) const {
        std::ofstream(assets / name) << text;
        return assets / name;
    }
    // Gives the id of each sprite, the fill of its path and a space, such as "catRed#F00 ".
    // Without a path the fill is empty, as pugixml answers with empty text for missing nodes.
    std::string Names(const std::string& atlas) const {
        std::string names;
        for (const auto sprite : ReadAtlasSource(assets, Write("Atlas.svg", atlas)).document_element().children("svg"))
            names += std::string(sprite.attribute("id").value()) + sprite.child("path").attribute("fill").value() + " ";
        return names;
    }

    const std::filesystem::path assets = testing::TempDir() + "assets";
};

}  // namespace

TEST_F(AtlasSource, DrawsASpriteInEachColour) {
    EXPECT_EQ(
        Names(
            R"(<svg><svg id="a"/><svg id="cat{name}" data-colors="Cats"><path fill="{fur}"/></svg><svg id="b"/></svg>)"),
        "a catRed#F00 catBlue#00F b ");
}

TEST_F(AtlasSource, MakesItsOwnShapesInEachColour) {
    const auto atlas = Write("Atlas.svg", R"(<svg><defs><g id="ear{name}" data-colors="Cats"/></defs></svg>)");
    const pugi::xml_document document = ReadAtlasSource(assets, atlas);
    const pugi::xml_node shapes = document.document_element().child("defs");
    // First and last child together show that the original is gone: "ear{name}" would stand behind
    // its copies.
    EXPECT_STREQ(shapes.first_child().attribute("id").value(), "earRed");
    EXPECT_STREQ(shapes.last_child().attribute("id").value(), "earBlue");
}

TEST_F(AtlasSource, TakesSpritesOfAnotherAtlas) {
    Write("Art/Atlases/Zoo.svg",
          R"(<svg><defs><path id="tail"/></defs><svg id="cat{name}" data-colors="Cats"/><svg id="dog"/></svg>)");
    const std::string atlas = R"(<svg><svg id="a"/><take from="Zoo" sprites="dog catBlue"/></svg>)";
    // The sprites come in the order of the sprites attribute, not in that of Zoo.svg, where the
    // cats stand before the dog.
    EXPECT_EQ(Names(atlas), "a dog catBlue ");
    // Reads the file that Names has just written. It has no defs of its own, so the path found is
    // the tail from Zoo.svg.
    EXPECT_TRUE(ReadAtlasSource(assets, assets / "Atlas.svg").document_element().child("defs").child("path"));

    // Whatever changes in any of them, the atlas is drawn anew.
    Write("Art/Atlases/Ark.svg", R"(<svg><take from="Zoo" sprites="dog"/></svg>)");
    const auto flood =
        Write("Flood.svg", R"(<svg><take from="Ark" sprites="dog"/><take from="Zoo" sprites="dog"/></svg>)");
    // Zoo.svg is named by both Flood.svg and Ark.svg but is listed once.
    EXPECT_EQ(AtlasInputs(assets, flood), (std::vector{flood, assets / "Art/Atlases/Ark.svg",
                                                       assets / "Art/Atlases/Zoo.svg", assets / "Art/Shared.svg"}));
}

TEST_F(AtlasSource, SaysWhatIsWrongAndWhere) {
    const std::pair<const char*, const char*> cases[] = {
        {"<svg>\n<svg>\n</g></svg>", "Atlas.svg, line 3: Start-end tags mismatch"},
        {R"(<svg><svg id="a" data-colors="Dogs"/></svg>)", "'a': there is no palette 'Dogs'"},
        {R"(<svg><defs><path id="eyeRed"/></defs></svg>)", "'eyeRed' is the name of a shape in Shared.svg already"},
        {R"(<svg><svg id="{eyes}" data-colors="Cats"/></svg>)", "colour 'Red' has no 'eyes'"},
    };
    for (const auto& [text, expected] : cases) {
        try {
            Names(text);
            // Reached only when Names didn't throw.
            ADD_FAILURE() << expected;
        } catch (const std::runtime_error& error) {
            EXPECT_STREQ(error.what(), expected);
        }
    }
}
