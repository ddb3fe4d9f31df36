#include "presentation/ButtonArea.h"

#include <gtest/gtest.h>

#include "engine/scene/Scene.h"
#include "presentation/ButtonAreaSystemBuilder.h"

namespace {

struct PlainView final : UIView {
    static void Describe(auto& type) { type.template Extends<UIView>(); }
};

struct ButtonAreaTest : testing::Test {
    // A template with a button in it that is 40 wide.
    ButtonAreaButton& MakeButton(const char* id = "") {
        templates.push_back(SceneObject::MakeTemplate(fmt::format("Button{}", id)));
        auto& button = templates.back()->Add<ButtonAreaButton>();
        templates.back()->Add<UIElement>().SetSize({40, 40});
        templates.back()->SetLocalPosition({7, 0, 0});
        if (*id) templates.back()->Add<ButtonAreaExternallyConfiguredPriority>().id = id;
        return button;
    }
    PlainView& MakeView(std::initializer_list<const char*> categories) {
        SceneObject& object = SceneObject::Create("View");
        object.Add<UIElement>().SetSize({640, 960});
        for (const char* category : categories) {
            SceneObject& place = SceneObject::Create(category, &object);
            place.Add<UIElement>().SetSize({90, 80});
            place.Add<ButtonArea>().Category = ButtonAreaCategory(category);
        }
        return object.Add<PlainView>();
    }
    void Show(UIView& view) { screens->ViewCreated.Raise(view); }
    void Release(UIView& view) { screens->ViewDestroyed.Raise(view); }
    ButtonAreaButton* Find() {
        return system.controller->GetButton<ButtonAreaButton>([](ButtonAreaButton&) { return true; });
    }
    // The names of the buttons in the order in which a new view gets them.
    std::string Order() {
        std::string order;
        const auto created = system.model->ButtonCreated.Subscribe(
            [&](ButtonAreaButton& button) { order += button.Owner().Name().substr(6) + " "; });
        UIView& view = MakeView({"Features"});
        Show(view);
        Release(view);
        return order;
    }

    Scene scene;
    std::vector<std::shared_ptr<SceneObject>> templates;
    FullScreenManager fullScreens{nullptr};
    std::shared_ptr<UIController> screens =
        std::make_shared<UIController>(UIViewManager::CreateInstance(), fullScreens);
    std::shared_ptr<ConfigurationRepository> configuration = std::make_shared<ConfigurationRepository>();
    ButtonAreaSystem system = ButtonAreaSystemBuilder({screens, configuration}).Build();
};

}  // namespace

TEST_F(ButtonAreaTest, TheButtonIsInTheAreaThatCameLast) {
    std::string told;
    int clicks = 0;
    system.model->RegisterButton(ButtonAreaCategory::Features, MakeButton(),
                                 {.created = [&](ButtonAreaButton&) { told += "created "; },
                                  .destroyed = [&](ButtonAreaButton&) { told += "destroyed "; },
                                  .clicked = [&] { ++clicks; }});
    UIView &first = MakeView({"Lives", "Features"}), &second = MakeView({"Features", "Features"});
    EXPECT_EQ(Find(), nullptr);
    Show(first);
    ASSERT_TRUE(Find());
    const Handle<ButtonAreaButton> button = Find();
    EXPECT_EQ(button->Owner().Parent(), first.Owner().Find("Features"));
    EXPECT_EQ(button->Owner().LocalPosition(), vec3(0));
    button->Owner().Send("ButtonClicked");
    EXPECT_EQ(clicks, 1);

    second.Owner().Find("Features#2")->Get<ButtonArea>()->fitButtonSizeToArea = true;
    Show(second);
    EXPECT_EQ(button->Owner().Parent(), second.Owner().Find("Features#2"));
    EXPECT_EQ(button->Get<UIElement>()->Size(), vec2(90, 80));

    second.Owner().Destroy();  // destroyed without having been closed
    scene.Frame();
    EXPECT_EQ(Find(), button.Get());
    EXPECT_EQ(button->Owner().Parent(), first.Owner().Find("Features"));
    EXPECT_EQ(told, "created ");
    Release(first);
    EXPECT_EQ(told, "created destroyed ");
    EXPECT_EQ(Find(), nullptr);
}

TEST_F(ButtonAreaTest, AnAreaWithATemplateIsForThatButtonOnly) {
    ButtonAreaButton &chest = MakeButton("chest"), &other = MakeButton("other");
    UIView& view = MakeView({"Features"});
    auto& area = *view.Owner().Find("Features")->Get<ButtonArea>();
    area.prefab = &chest.Owner();
    area.stayAtPosition = true;
    Show(view);
    system.model->RegisterButton(ButtonAreaCategory::Features, other);
    EXPECT_EQ(Find(), nullptr);
    // The new button appears at once in an area that exists already.
    system.model->RegisterButton(ButtonAreaCategory::None, chest);
    ASSERT_TRUE(Find());
    EXPECT_EQ(Find()->Owner().LocalPosition(), vec3(7, 0, 0));
    system.model->UnregisterButton(chest);
    EXPECT_EQ(Find(), nullptr);
}

TEST_F(ButtonAreaTest, TheConfigurationSaysWhichButtonsComeFirst) {
    system.model->RegisterButton(ButtonAreaCategory::Features, MakeButton("a"));
    system.model->RegisterButton(ButtonAreaCategory::Features, MakeButton());
    system.model->RegisterButton(ButtonAreaCategory::Features, MakeButton("b"));
    EXPECT_EQ(Order(), "a  b ");
    configuration->Set(Json::Parse(R"({"ButtonAreaCategoryConfig": {"buttonsPerAreaCategory": [
        {"category": "features", "buttons": ["b", "nobody", "A", "b", "a"]}]}})"));
    EXPECT_EQ(Order(), "b a  ");
    system.model->UnregisterButtons(ButtonAreaCategory::Features);
    EXPECT_EQ(Order(), "");
}
