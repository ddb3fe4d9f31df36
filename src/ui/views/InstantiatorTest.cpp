#include "ui/Instantiator.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "engine/assets/XmlReader.h"
#include "engine/scene/Scene.h"
#include "ui/AnimatedButton.h"
#include "ui/UIViewManager.h"

namespace {

// Takes one property of each kind.
class Card : public Component {
public:
    enum class Suit : int { Leaf = 0, Drop = 1 };
    static void Describe(Description<Card>& type) {
        type.Extends<Component>()
            .Property("Title", &Card::title)
            .Localizable()
            .Property("Size", &Card::size, 2.5f)
            .Property("Count", &Card::count)
            .Property("Tint", &Card::tint)
            .Property("OnClick", &Card::onClick)
            .Property("Target", &Card::target);
    }
    std::string title = "of the template";
    float size = 0;
    int count = 7;
    Color tint;
    MethodReference onClick;
    Handle<SceneObject> target;
};

class InstantiatorTest : public testing::Test {
protected:
    InstantiatorTest() {
        TypeRegistry::Add(MakeTypeModule<Card>("cards"));
        UIViewManager::CreateInstance([](const std::string& text) { return "<" + text + ">"; });
        card->Add<Card>();
        card->Add<UIElement>().SetSize({60, 40});
    }
    // An instantiator of cards with these overrides, in an object with a child "Goal".
    SceneObject& Make(const std::string& overrides) {
        XmlReader reader("test",
                         "<Object name='Table'><Object name='Goal'/><Object name='Slot'><UIElement mSize='200 "
                         "80'/><UIInstantiator>" +
                             overrides + "</UIInstantiator></Object></Object>");
        const auto table = reader.ReadTree();
        reader.ReadTreeFields();
        table->Find("Slot")->Get<UIInstantiator>()->prefab = card.get();
        return SceneObject::Clone(*table);
    }

    Scene scene;
    std::shared_ptr<SceneObject> card = SceneObject::MakeTemplate("Card");
};

TEST_F(InstantiatorTest, TheCopyGetsWhatIsWrittenAndDefaultsOtherwise) {
    SceneObject& table = Make("<set Title='Play' Tint='#FF8000' OnClick='@Goal!Clicked' Target='@Goal'/>");
    auto& slot = table.Find("Slot")->Need<UIInstantiator>();
    Card* made = slot.GetInstance<Card>();
    ASSERT_TRUE(made);
    EXPECT_EQ(made->Owner().Name(), "Card_instance");
    EXPECT_EQ(made->title, "<Play>");
    EXPECT_EQ(made->size, 2.5f);  // the property has the default that its class declares
    EXPECT_EQ(made->count, 0);    // the template's value isn't copied
    EXPECT_EQ(made->tint, (Color{1, 128 / 255.0f, 0, 1}));
    EXPECT_EQ(made->target, table.Find("Goal"));  // the property refers to the object beside this instantiator
    EXPECT_EQ(made->onClick.receiver, table.Find("Goal"));
    EXPECT_EQ(made->onClick.message, "Clicked");
    EXPECT_EQ(GetElementSize(made->Owner()), vec2(200, 80));
}

TEST_F(InstantiatorTest, ThereIsOneCopyAtMost) {
    SceneObject& table = Make("");
    auto& slot = table.Find("Slot")->Need<UIInstantiator>();
    slot.CreateInstance();
    scene.Frame();
    EXPECT_EQ(slot.Owner().Children().size(), 1u);
    slot.DestroyInstance();
    scene.Frame();
    EXPECT_FALSE(slot.GetInstance<Card>());
    EXPECT_TRUE(slot.Owner().Children().empty());

    slot.CreateInstance();
    const Handle<SceneObject> taken = slot.GetInstance();
    taken->SetParent(&table);
    slot.Owner().Destroy();
    scene.Frame();
    EXPECT_TRUE(taken) << "it flies on when its view has closed";
}

TEST_F(InstantiatorTest, ThereIsNoCopyInsideOfEmbeddedPrefabs) {
    SceneObject& holder = SceneObject::Create("Holder");
    holder.Add<EmbeddedPrefabs>();
    SceneObject& embedded = SceneObject::Clone(Make(""), &holder);
    embedded.Find("Slot")->Need<UIInstantiator>().CreateInstance();
    EXPECT_FALSE(embedded.Find("Slot")->Need<UIInstantiator>().GetInstance());
}

TEST_F(InstantiatorTest, SetsPropertiesOfOtherObjectsToo) {
    SceneObject& placed = SceneObject::Clone(*card);
    EXPECT_TRUE(InstantiatorBase::SetProperty(placed, "Count", "12"));
    EXPECT_FALSE(InstantiatorBase::SetProperty(placed, "Count", "many"));
    EXPECT_FALSE(InstantiatorBase::SetProperty(placed, "Target", "Goal"));  // a reference can't be set from a text
    EXPECT_FALSE(InstantiatorBase::SetProperty(placed, "Number", "3"));
    EXPECT_EQ(placed.Need<Card>().count, 12);
    EXPECT_EQ(placed.Need<Card>().title, "of the template");
}

TEST_F(InstantiatorTest, WhatIsPartOfTheCopyMovesWithIt) {
    XmlReader reader("test",
                     "<Object name='Row'><Object name='Button' position='100 0 0'><UIInstantiator/></Object>"
                     "<Object name='Badge' position='130 20 -2'><PartOfInstance of='@Button'/></Object></Object>");
    const auto row = reader.ReadTree();
    reader.ReadTreeFields();
    row->Find("Button")->Get<UIInstantiator>()->prefab = card.get();
    SceneObject& placed = SceneObject::Clone(*row);
    SceneObject& button = *placed.Find("Button")->Need<UIInstantiator>().GetInstance();
    const SceneObject& badge = *button.Find("Badge");
    EXPECT_EQ(badge.Position(), vec3(130, 20, -2));
    button.SetLocalScale(0.5f);
    EXPECT_EQ(badge.Position(), vec3(115, 10, -1));
    EXPECT_EQ(badge.Scale(), vec3(0.5f));
}

TEST_F(InstantiatorTest, CrashReportsTellWhichCopyWasPressed) {
    const Log::Capture complaints;  // nobody hears the button
    card->Add<UIButton>();
    SceneObject& table = Make("<set Receiver='@Goal!Clicked' PayloadAsInt='3'/>");
    table.Find("Slot")->Need<UIInstantiator>().GetInstance<UIButton>()->FireEvent();
    EXPECT_EQ(UIViewManager::Instance().RecentActions().back().what, "Button:Slot,RecievingMethod:Clicked,Payload:3");
}

TEST_F(InstantiatorTest, MistakesAreNamed) {
    const Log::Capture log;
    Make("<set Titel='Play' Count='many'/>");
    EXPECT_NE(log.Text().find("has a property 'Titel'"), std::string::npos) << log.Text();
    EXPECT_NE(log.Text().find("'many' is no int"), std::string::npos) << log.Text();
}

}  // namespace
