#include "engine/assets/Resources.h"

#include <gtest/gtest.h>

#include <fstream>

#include "base/Color.h"
#include "base/Curve.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "engine/assets/FindByName.h"
#include "engine/assets/Overrides.h"
#include "engine/scene/MethodReference.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SourceLine.h"

namespace {

enum class Side { None = 0, Left = 1, Right = 2 };

struct Price {
    static void Describe(auto& type) { type.Field("item", &Price::item).Field("amount", &Price::amount); }
    std::string item;
    int amount = 0;
};

class ShelfAsset : public Asset {
public:
    static void Describe(auto& type) {
        type.template Extends<Asset>()
            .Field("title", &ShelfAsset::title)
            .Field("sizes", &ShelfAsset::sizes)
            .Field("prices", &ShelfAsset::prices)
            .Field("next", &ShelfAsset::next)
            .Field("others", &ShelfAsset::others)
            .Field("keepers", &ShelfAsset::keepers)
            .Field("colors", &ShelfAsset::colors);
    }
    std::string title;
    std::vector<float> sizes;
    std::vector<Price> prices;
    std::shared_ptr<ShelfAsset> next;
    std::vector<std::shared_ptr<ShelfAsset>> others;
    std::vector<Handle<SceneObject>> keepers;
    std::map<std::string, Color> colors;
};

class Shopkeeper : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>()
            .Field("shelf", &Shopkeeper::shelf)
            .Field("door", &Shopkeeper::door)
            .Field("neighbour", &Shopkeeper::neighbour)
            .Field("sides", &Shopkeeper::sides)
            .Field("pace", &Shopkeeper::pace)
            .Field("clicked", &Shopkeeper::clicked)
            .Message("Open", &Shopkeeper::Open)
            .With(TakesOverrides{[](Component& component, const std::string& name, const Override& value) {
                static_cast<Shopkeeper&>(component).overrides +=
                    fmt::format("{}={}{} ", name, value.text, value.thing ? "+" : "");
            }});
    }
    void Open() {}
    std::shared_ptr<ShelfAsset> shelf;
    Handle<SceneObject> door;
    Handle<Shopkeeper> neighbour;
    Side sides = Side::None;
    Curve pace;
    MethodReference clicked;
    std::string overrides;
};

struct ResourcesTest : testing::Test {
    ResourcesTest() {
        TypeRegistry::Add(MakeTypeModule<ShelfAsset, Shopkeeper>("resources test"));
        std::filesystem::create_directories(folder / "Shop");
    }
    void Write(const std::string& name, const std::string& text) { std::ofstream(folder / name) << text; }

    const std::filesystem::path folder = testing::TempDir();
    Scene scene;
};

}  // namespace

TEST_F(ResourcesTest, ReadsDataAssetsOnceWithListsRecordsAndReferences) {
    Write("Shop/First.xml", R"(<ShelfAsset title="Fruit &amp; more" sizes="1 2.5" next="$Shop/Second">
        <prices item="Coin" amount="5"/><prices item="Life"/><colors key="wall" value="#FF0000"/></ShelfAsset>)");
    Write("Shop/Second.xml", R"(<ShelfAsset title="Second"/>)");
    Resources::SetFolders({folder});
    Log::Capture log;
    const auto shelf = Resources::Load<ShelfAsset>("Shop/First");
    ASSERT_TRUE(shelf) << log.Text();
    EXPECT_EQ(shelf->title, "Fruit & more");
    EXPECT_EQ(shelf->sizes, (std::vector<float>{1, 2.5f}));
    ASSERT_EQ(shelf->prices.size(), 2u);
    EXPECT_EQ(shelf->prices[0].amount, 5);
    EXPECT_EQ(shelf->colors.at("wall"), (Color{1, 0, 0, 1}));
    EXPECT_EQ(shelf->next, Resources::Load<ShelfAsset>("Shop/Second"));
    EXPECT_EQ(Resources::LoadAll<ShelfAsset>("Shop/").size(), 2u);
    EXPECT_FALSE(Resources::Load<ShelfAsset>("../Shop/Second"));
    EXPECT_EQ(log.Text(), "");
}

TEST_F(ResourcesTest, ListsHoldWhatCouldBeLoaded) {
    Write("Shop/Whole.xml", "<ShelfAsset/>");
    Write("Shop/Half.xml", "<ShelfAs");
    Write("Shop/Ann.xml", R"(<Object name="Ann"/>)");
    Write("Shop/Bob.xml", R"(<Object name="Bo)");
    Write("Shop/List.xml", R"(<ShelfAsset others="$Shop/Half $Shop/Whole" keepers="$Shop/Bob $Shop/Ann">
        <others value="$Shop/Half"/><others value="$Shop/Whole"/></ShelfAsset>)");
    Resources::SetFolders({folder});
    Log::Capture log;
    const auto list = Resources::Load<ShelfAsset>("Shop/List");
    const auto whole = Resources::Load<ShelfAsset>("Shop/Whole");
    EXPECT_EQ(list->others, (std::vector{whole, whole}));
    ASSERT_EQ(list->keepers.size(), 1u);
    EXPECT_EQ(list->keepers[0]->Name(), "Ann");
    EXPECT_NE(log.Text().find("there is no ShelfAsset '$Shop/Half'"), std::string::npos) << log.Text();
}

TEST_F(ResourcesTest, ReadsTemplatesWhoseReferencesSurviveCloning) {
    Write("Shop/Main.xml", R"(<Object name="Main" position="1 2">
        <Shopkeeper door="@Wall/Door" neighbour="@Wall" sides="Left|Right" pace="0 0; 1 1" clicked="@Wall!Open"><set Title="Play" Receiver="@Wall!Open"/></Shopkeeper>
        <Object name="Wall" rotation="90" scale="2"><Shopkeeper neighbour="$Shop/Main"/><Object name="Door" active="false"/></Object></Object>)");
    Resources::SetFolders({folder});
    Log::Capture log;
    SceneObject* original = Resources::LoadTemplate("Shop/Main");
    ASSERT_TRUE(original);
    EXPECT_EQ(log.Text(), "");
    SceneObject& copy = SceneObject::Clone(*original);
    const auto& keeper = copy.Need<Shopkeeper>();
    EXPECT_EQ(keeper.door, copy.Find("Wall/Door"));
    EXPECT_EQ(&keeper.neighbour->Owner(), copy.Find("Wall"));
    EXPECT_EQ(keeper.neighbour->neighbour, &copy.Need<Shopkeeper>());
    EXPECT_EQ(static_cast<int>(keeper.sides), 3);
    EXPECT_TRUE(keeper.clicked.Call());
    EXPECT_EQ(original->Need<Shopkeeper>().overrides, "Title=Play Receiver=Open+ ");
    EXPECT_EQ(Resources::ListTemplates(), std::vector<std::string>{"Shop/Main"});
    EXPECT_EQ(Resources::FindTemplate("Main"), "Shop/Main");
    EXPECT_EQ(Resources::FindTemplate("ain"), "");
    EXPECT_EQ(Whereabouts(*copy.Find("Wall/Door")), "'Main/Wall/Door' (Shop/Main.xml:3)");
    EXPECT_EQ(Whereabouts(SceneObject::Create("Handle", copy.Find("Wall"))), "'Main/Wall/Handle' (Shop/Main.xml:3)");
}

TEST_F(ResourcesTest, FailsWithThePathOfATemplateThatMustExist) {
    Write("Shop/Stall.xml", "<Object name=\"Stall\"/>");
    Resources::SetFolders({folder});
    EXPECT_EQ(Resources::Clone("Shop/Stall", &SceneObject::Create("Street")).Path(), "Street/Stall");
    Log::Capture log;
    try {
        Resources::Clone("Shop/Gone");
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_STREQ(error.what(), "the template 'Shop/Gone' is missing or damaged");
    }
}

TEST_F(ResourcesTest, SaysWhatIsWrongAndWhereAndReadsTheRest) {
    Write("Shop/Bad.xml",
          "<Object name=\"Bad\" size=\"3\">\n<Unknown/>\n<Shopkeeper door=\"@Nowhere\" sides=\"Up\"\n shelf=\"$Gone\" "
          "colour=\"red\" clicked=\"@.!Dance\"/>\n<Object name=\"Good\"/></Object>");
    Write("Shop/Broken.xml", "<Object>\n<Object></Object>");
    std::string deep;
    for (int i = 0; i < 100'000; ++i) deep += "<Object>";
    for (int i = 0; i < 100'000; ++i) deep += "</Object>";
    Write("Shop/Deep.xml", deep);
    Resources::SetFolders({folder});
    Log::Capture log;
    ASSERT_TRUE(Resources::LoadTemplate("Shop/Bad"));
    EXPECT_TRUE(Resources::LoadTemplate("Shop/Bad")->Find("Good"));
    EXPECT_FALSE(Resources::LoadTemplate("Shop/Broken"));
    EXPECT_FALSE(Resources::LoadTemplate("Shop/Deep"));
    const std::string text = log.Text();
    for (const char* expected : {"Shop/Bad.xml:1: 'size=\"3\"' says nothing about an object",
                                 "Shop/Bad.xml:2: there is no component of the class 'Unknown'",
                                 "Shop/Bad.xml:3: there is no object 'Nowhere' in this template", "'Up' is no ",
                                 "there is no ShelfAsset '$Gone'", "a Shopkeeper has no field 'colour'",
                                 "nothing on '.' handles the message 'Dance'",
                                 "Shop/Broken.xml:2: ", "Shop/Deep.xml:1: more than 100 elements"}) {
        EXPECT_NE(text.find(expected), std::string::npos) << expected << "\n" << text;
    }
}
