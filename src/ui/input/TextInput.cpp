#include "ui/TextInput.h"

#include <algorithm>

#include "base/Text.h"
#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "engine/scene/NeedsComponent.h"
#include "ui/UIViewManager.h"

// ---- The keyboard

void KeyboardHandler::Describe(Description<KeyboardHandler>& type) {
    type.Extends<Component>()
        .Field("multiline", &KeyboardHandler::multiline)
        .Field("characterLimit", &KeyboardHandler::characterLimit)
        .Field("cursor", &KeyboardHandler::cursor);
}

void KeyboardHandler::Show(std::string_view text) {
    frameShown = Time::FrameCount();
    // A press on what is being written only moves the caret.
    if (IsOpen() && cursor && cursor->IsFollowing(keyboard) && keyboard->Text() == text) return;
    isDone = false;
    keyboard = std::make_shared<ScreenKeyboard>(text, multiline, characterLimit);
    if (cursor) cursor->Follow(keyboard);
}

void KeyboardHandler::SetText(std::string_view text) {
    if (keyboard) keyboard->SetText(text);
}

void KeyboardHandler::Hide() {
    if (keyboard) keyboard->Close();
}

void KeyboardHandler::Update() {
    if (keyboard && !isDone) {
        const ScreenKeyboard::Status status = keyboard->GetStatus();
        const std::string text = keyboard->Text();  // listeners may open the keyboard anew
        isDone = status == ScreenKeyboard::Status::Done;
        input.Raise(text);
        if (status == ScreenKeyboard::Status::Done)
            done.Raise(text);
        else if (status != ScreenKeyboard::Status::Visible)
            cancelled.Raise(text);
    }
    if (Input::WentDown(0) && frameShown != Time::FrameCount()) Hide();
}

// ---- One field

void InputField::Describe(Description<InputField>& type) {
    type.Extends<Component>()
        .Field("Id", &InputField::id)
        .Field("label", &InputField::label)
        .Field("characterLimit", &InputField::characterLimit)
        .Field("placeholderColor", &InputField::placeholderColor)
        .Field("cursor", &InputField::cursor)
        .Message("OnSelected", &InputField::OnSelected)
        .Property("Id", &InputField::id)
        .Property("CharacterLimit", &InputField::characterLimit, -1)
        .Property("Placeholder", &InputField::SetDefaultValue, &InputField::DefaultValue)
        .Localizable();
}

UILabel& InputField::Label() {
    if (!std::exchange(isReady, true)) {
        if (!label) label = &Owner().Need<UILabel>();
        defaultValue = label->Text();
        textColor = label->GetColor();
        RefreshColor();
    }
    return *label;
}

const std::string& InputField::DefaultValue() {
    Label();
    return defaultValue;
}

void InputField::SetDefaultValue(std::string text) {
    const bool isShown = Label().Text() == defaultValue;
    defaultValue = std::move(text);
    if (isShown) label->SetText(defaultValue);
    RefreshColor();
}

void InputField::SetText(std::string text) {
    if (std::u16string units = Text::ToUtf16(text);
        characterLimit > 0 && units.size() > static_cast<std::size_t>(characterLimit)) {
        units.resize(static_cast<std::size_t>(characterLimit));
        if (units.back() >= 0xD800 && units.back() < 0xDC00) units.pop_back();  // half a character
        text = Text::FromUtf16(units);
    }
    Label().SetText(std::move(text));
    RefreshColor();
}

void InputField::RefreshColor() {
    if (placeholderColor != Color::clear) label->SetColor(label->Text() == defaultValue ? placeholderColor : textColor);
}

void InputField::Select() {
    if (Label().Text() == defaultValue) SetText({});
}

void InputField::Deselect() {
    if (Label().Text().empty()) {
        label->SetText(defaultValue);
        RefreshColor();
    }
}

// ---- What judges and mends it

std::string InputFieldAccessorBase::Input() const { return std::string(Text::Trim(Field().Text())); }

bool InputDefaultOrEmptyValidator::IsValid() const { return !Input().empty() && Input() != Field().DefaultValue(); }
std::string InputDefaultOrEmptyValidator::GetErrorMessage() const {
    return Field().DefaultValue() + UIViewManager::Localize(" cannot be empty");
}

bool InputEmailValidator::IsValid() const { return Input().contains('@') && Input().contains('.'); }
std::string InputEmailValidator::GetErrorMessage() const {
    return "'" + Input() + "' " + UIViewManager::Localize("Is not a valid email address");
}

void InputEmojiSanitizer::Sanitize() {
    if (!Field().IsEmpty()) SetInput(Text::StripEmojis(Input()));  // the placeholder is nobody's input
}

// ---- The form

void InputFieldsForm::Describe(Description<InputFieldsForm>& type) {
    type.Extends<Component>()
        .Field("fields", &InputFieldsForm::fields)
        .With(NeedsComponent{&TypeOf<KeyboardHandler>()});
}

const std::vector<Handle<InputField>>& InputFieldsForm::Fields() {
    if (fields.empty()) {
        for (InputField* field : Owner().GetAllInTree<InputField>()) AddField(*field);
    }
    return fields;
}

void InputFieldsForm::AddField(InputField& field) { fields.emplace_back(&field); }

void InputFieldsForm::Started() {
    for (const auto& field : Fields()) {
        subscriptions.push_back(field->selected.Subscribe([this](InputField& chosen) { FieldSelected(chosen); }));
    }
    KeyboardHandler& keyboard = Owner().Need<KeyboardHandler>();
    keyboard.multiline = false;
    subscriptions.push_back(
        keyboard.input.Subscribe([this](const std::string& text) { SetCurrentSelectedInputText(text); }));
    subscriptions.push_back(keyboard.cancelled.Subscribe([this](const std::string& text) {
        SetCurrentSelectedInputText(text);
        StopTyping();
    }));
    subscriptions.push_back(keyboard.done.Subscribe([this](const std::string& text) {
        submit.Raise(text);
        if (!Owner().Need<KeyboardHandler>().IsOpen()) StopTyping();
    }));
}

void InputFieldsForm::FieldSelected(InputField& field) {
    KeyboardHandler& keyboard = Owner().Need<KeyboardHandler>();
    SetCurrentSelectedInputText(keyboard.GetInput());  // with the keys that were struck in this frame
    StopTyping();
    currentSelected = &field;
    field.Select();
    keyboardText = field.IsEmpty() ? std::string() : field.Text();
    keyboard.characterLimit = field.characterLimit;
    keyboard.cursor = field.cursor;
    keyboard.Show(keyboardText);
    selected.Raise();
}

// A keyboard reports its text again and again, even when it is closed. So a text that it has reported before doesn't
// replace what the game has written into the field since then.
void InputFieldsForm::SetCurrentSelectedInputText(const std::string& text) {
    if (!currentSelected || text == keyboardText) return;
    keyboardText = text;
    const bool isNew = currentSelected->Text() != text;
    currentSelected->SetText(text);
    if (isNew) inputChanged.Raise(text);
}

void InputFieldsForm::StopTyping() {
    if (!currentSelected) return;
    currentSelected->Deselect();
}

void InputFieldsForm::SetFieldValues(const std::map<std::string, std::string>& values) {
    for (const auto& field : Fields()) {
        const auto found = values.find(field->id);
        if (found == values.end()) continue;
        field->SetText(found->second);
        if (field == currentSelected) Owner().Need<KeyboardHandler>().SetText(keyboardText = field->Text());
    }
}

std::map<std::string, std::string> InputFieldsForm::GetValues() {
    std::map<std::string, std::string> values;
    for (const auto& field : Fields()) values[field->id] = field->Text();
    return values;
}

namespace {

void Sanitize(const InputField& field) {
    for (InputSanitizer* sanitizer : field.Owner().GetAll<InputSanitizer>()) sanitizer->Sanitize();
}

bool IsValid(const InputField& field) {
    return std::ranges::all_of(field.Owner().GetAll<InputValidator>(),
                               [](const InputValidator* validator) { return validator->IsValid(); });
}

}  // namespace

bool InputFieldsForm::IsInputValid() {
    for (const auto& field : Fields()) Sanitize(*field);
    return std::ranges::all_of(Fields(), [](const auto& field) { return IsValid(*field); });
}

bool InputFieldsForm::IsInputValid(const std::string& id) {
    const auto found = std::ranges::find_if(Fields(), [&](const auto& field) { return field->id == id; });
    if (found == fields.end()) return false;
    Sanitize(**found);
    return IsValid(**found);
}

std::string InputFieldsForm::GetErrorMessage() {
    std::string messages;
    for (const auto& field : Fields()) {
        for (const InputValidator* validator : field->Owner().GetAll<InputValidator>()) {
            if (!validator->IsValid()) messages += validator->GetErrorMessage() + "\n";
        }
    }
    return messages;
}
