// How the player writes: a label shows the text, the device's keyboard makes it, and a form leads one keyboard through
// several fields.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/Event.h"
#include "engine/input/ScreenKeyboard.h"
#include "ui/TextCursor.h"
#include "ui/UILabel.h"

// Opens the device's keyboard, and reports what is written. A tap anywhere closes it; one into the text is a press on a
// button that shows it again, and so moves the caret.
class KeyboardHandler final : public Component {
public:
    static void Describe(Description<KeyboardHandler>& type);

    void Show(std::string_view text);
    void SetText(std::string_view text);  // the player goes on from there
    void Hide();
    bool IsOpen() const { return keyboard && keyboard->IsActive(); }
    std::string GetInput() const { return keyboard ? keyboard->Text() : std::string(); }

    Event<const std::string&> input;      // raised in each frame while the keyboard is open
    Event<const std::string&> done;       // raised once
    Event<const std::string&> cancelled;  // raised in each frame after the player has cancelled

    bool multiline = true;
    int characterLimit = 0;     // 0 or less: none
    Handle<TextCursor> cursor;  // where the text is seen

protected:
    void Update() override;
    void Disabled() override { Hide(); }

private:
    std::shared_ptr<ScreenKeyboard> keyboard;
    bool isDone = false;
    int frameShown = -1;
};

// A text that can be changed: a label on the same object, or one that the template names. What the label says at first
// is the placeholder: it is there as long as the field is empty. A button with the receiver "@Field!OnSelected", which
// answers to the press, lets the player write.
class InputField final : public Component {
public:
    static void Describe(Description<InputField>& type);

    Event<InputField&> selected;
    UILabel& Label();
    const std::string& DefaultValue();
    void SetDefaultValue(std::string text);
    std::string Text() { return Label().Text(); }
    void SetText(std::string text);  // shortened to the limit
    bool IsEmpty() { return Text().empty() || Text() == DefaultValue(); }

    void Select();
    void Deselect();
    void OnSelected() { selected.Raise(*this); }

    std::string id;             // its key in the form's values
    int characterLimit = -1;    // in UTF-16 units; 0 or less: none
    Handle<TextCursor> cursor;  // on its label

private:
    void RefreshColor();

    Handle<UILabel> label;
    bool isReady = false;
    std::string defaultValue;
    Color placeholderColor = Color::clear, textColor;  // clear: that of the text
};

// The base of components that work with the input field on the same object.
class InputFieldAccessorBase : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    InputField& Field() const { return Owner().Need<InputField>(); }
    std::string Input() const;  // without white space around it
    void SetInput(std::string text) { Field().SetText(std::move(text)); }
};

class InputValidator : public InputFieldAccessorBase {
public:
    static void Describe(auto& type) { type.template Extends<InputFieldAccessorBase>(); }
    virtual bool IsValid() const { return true; }
    virtual std::string GetErrorMessage() const { return {}; }
};

class InputDefaultOrEmptyValidator final : public InputValidator {
public:
    static void Describe(auto& type) { type.template Extends<InputValidator>(); }
    bool IsValid() const override;
    std::string GetErrorMessage() const override;
};

class InputEmailValidator final : public InputValidator {
public:
    static void Describe(auto& type) { type.template Extends<InputValidator>(); }
    bool IsValid() const override;
    std::string GetErrorMessage() const override;
};

// Mends what the player has written before it is judged.
class InputSanitizer : public InputFieldAccessorBase {
public:
    static void Describe(auto& type) { type.template Extends<InputFieldAccessorBase>(); }
    virtual void Sanitize() {}
};

class InputEmojiSanitizer final : public InputSanitizer {
public:
    static void Describe(auto& type) { type.template Extends<InputSanitizer>(); }
    void Sanitize() override;
};

// Several fields that share the keyboard handler on the form's object.
class InputFieldsForm final : public Component {
public:
    static void Describe(Description<InputFieldsForm>& type);

    Event<> selected;
    Event<const std::string&> inputChanged;  // through the keyboard, uncut
    Event<const std::string&> submit;

    void AddField(InputField& field);

    // The values of the fields by their ids. If the template lists no fields, the form uses all that lie below it.
    void SetFieldValues(const std::map<std::string, std::string>& values);
    std::map<std::string, std::string> GetValues();

    // These functions run the sanitizers first.
    bool IsInputValid();
    bool IsInputValid(const std::string& id);
    std::string GetErrorMessage();  // a line for each complaint

protected:
    void Started() override;

private:
    const std::vector<Handle<InputField>>& Fields();
    void FieldSelected(InputField& field);
    void SetCurrentSelectedInputText(const std::string& text);
    void StopTyping();

    std::vector<Handle<InputField>> fields;
    Handle<InputField> currentSelected;
    std::string keyboardText;  // the last text that the keyboard has reported
    std::vector<Subscription> subscriptions;
};
