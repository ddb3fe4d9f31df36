#include "ui/TextInput.h"

#include <gtest/gtest.h>

#include "engine/input/Input.h"
#include "engine/scene/Scene.h"

namespace {

struct TextInputTest : testing::Test {
    TextInputTest() {
        SceneObject& object = SceneObject::Create("Form");
        name = &AddField(object, "Name", "Your name");
        name->Owner().Add<InputDefaultOrEmptyValidator>();
        name->Owner().Add<InputEmojiSanitizer>();
        name->characterLimit = 5;
        mail = &AddField(object, "Mail", "Your address");
        mail->Owner().Add<InputEmailValidator>();
        form = &object.Add<InputFieldsForm>();
        form->AddField(*name);
        form->AddField(*mail);
        keyboard = object.Get<KeyboardHandler>();
        Frames(1);
    }
    static InputField& AddField(SceneObject& form, std::string id, std::string placeholder) {
        SceneObject& object = SceneObject::Create(id, &form);
        object.Add<UIElement>().SetSize({100, 20});
        object.Add<UILabel>().SetText(std::move(placeholder));
        InputField& field = object.Add<InputField>();
        field.id = std::move(id);
        return field;
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) {
            Input::NextFrame();
            scene.Frame();
        }
    }
    void Type(std::string_view text) {
        Input::Type(text);
        Frames(1);
    }
    void Strike(Key key) {
        Input::Press(key);
        Input::Release(key);
        Frames(2);
    }

    Scene scene;
    InputField *name = nullptr, *mail = nullptr;
    InputFieldsForm* form = nullptr;
    KeyboardHandler* keyboard = nullptr;
};

}  // namespace

TEST_F(TextInputTest, TheKeyboardWritesIntoTheFieldThatWasTapped) {
    std::vector<std::string> changes, submitted;
    const auto changing = form->inputChanged.Subscribe([&](const std::string& text) { changes.push_back(text); });
    const auto submitting = form->submit.Subscribe([&](const std::string& text) { submitted.push_back(text); });
    name->OnSelected();
    EXPECT_EQ(name->Text(), "");
    Type("Mié");
    Strike(Key::Backspace);
    Type("a");
    EXPECT_EQ(name->Text(), "Mia");
    EXPECT_EQ(changes, (std::vector<std::string>{"Mié", "Mi", "Mia"}));

    mail->OnSelected();
    mail->OnSelected();
    name->OnSelected();
    EXPECT_EQ(mail->Text(), "Your address");  // nothing was typed into this field
    EXPECT_EQ(keyboard->GetInput(), "Mia");
    Strike(Key::Return);
    Frames(5);
    EXPECT_EQ(submitted, std::vector<std::string>{"Mia"});
    Type("x");
    EXPECT_EQ(name->Text(), "Mia");
}

TEST_F(TextInputTest, LosesNoKeyThatIsStruckTogetherWithAPress) {
    name->OnSelected();
    for (InputField* next : {name, mail}) {
        Input::Type("a");
        Input::NextFrame();
        next->OnSelected();
        scene.Frame();
    }
    EXPECT_EQ(name->Text(), "aa");
}

TEST_F(TextInputTest, WhatTheGameWritesAfterwardsStays) {
    name->OnSelected();
    Type("Mia");
    Input::Press(0);
    Input::Release(0);
    Frames(3);  // a tap anywhere closes the keyboard
    EXPECT_FALSE(keyboard->IsOpen());
    form->SetFieldValues({{"Name", "Leo"}, {"Nobody", "?"}});
    Frames(3);
    EXPECT_EQ(form->GetValues(), (std::map<std::string, std::string>{{"Name", "Leo"}, {"Mail", "Your address"}}));
}

TEST_F(TextInputTest, TheBackKeyBelongsToTheOpenKeyboard) {
    name->OnSelected();
    Input::Press(Key::Escape);
    Input::NextFrame();
    EXPECT_FALSE(Input::WentDown(Key::Escape));
    scene.Frame();
    Frames(1);
    EXPECT_EQ(name->Text(), "Your name");
    Input::Release(Key::Escape);
    Input::NextFrame();
    Input::Press(Key::Escape);
    Input::NextFrame();
    EXPECT_TRUE(Input::WentDown(Key::Escape));
}

TEST_F(TextInputTest, FieldsAreMendedCutAndJudged) {
    EXPECT_FALSE(form->IsInputValid());
    EXPECT_EQ(form->GetErrorMessage(), "Your name cannot be empty\n'Your address' Is not a valid email address\n");
    name->SetText("abcd\U0001F600");  // the limit would leave half of the last character
    EXPECT_EQ(name->Text(), "abcd");
    name->SetText(" a\U0001F600b ");
    mail->SetText("a@b.c");
    EXPECT_TRUE(form->IsInputValid("Name"));
    EXPECT_EQ(name->Text(), "ab");
    EXPECT_TRUE(form->IsInputValid());
    EXPECT_FALSE(form->IsInputValid("Nobody"));
    EXPECT_EQ(form->GetErrorMessage(), "");
}
