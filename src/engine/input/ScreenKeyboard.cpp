#include "engine/input/ScreenKeyboard.h"

#include "base/Text.h"
#include "engine/input/Input.h"

namespace {

ScreenKeyboard* openKeyboard = nullptr;

}  // namespace

ScreenKeyboard::ScreenKeyboard(std::string text, bool isMultiline, int characterLimit)
    : text(std::move(text)), isMultiline(isMultiline), characterLimit(characterLimit) {
    if (openKeyboard) openKeyboard->Close();
    openKeyboard = this;
}

ScreenKeyboard::~ScreenKeyboard() { Close(); }

void ScreenKeyboard::Close() {
    if (status == Status::Visible) status = Status::LostFocus;
    if (openKeyboard == this) openKeyboard = nullptr;
}

bool ScreenKeyboard::IsAnyOpen() { return openKeyboard; }

void ScreenKeyboard::TakeKeys() {
    if (!openKeyboard) return;
    ScreenKeyboard& keyboard = *openKeyboard;
    const std::string typed = Input::TakeTypedText();
    for (std::string_view rest = typed; !rest.empty();) keyboard.TakeCharacter(Text::TakeCharacter(rest));
    if (Input::Take(Key::Backspace)) keyboard.TakeCharacter('\b');
    if (Input::Take(Key::Return)) {
        if (keyboard.isMultiline)
            keyboard.TakeCharacter('\n');
        else
            keyboard.status = Status::Done;
    }
    if (Input::Take(Key::Escape)) keyboard.status = Status::Cancelled;
    // These keys were used for typing, so buttons and lists must not react to them.
    for (const Key key :
         {Key::Space, Key::Delete, Key::Tab, Key::Left, Key::Right, Key::Up, Key::Down, Key::W, Key::A, Key::S, Key::D})
        Input::Take(key);
    if (keyboard.status != Status::Visible) openKeyboard = nullptr;
}

void ScreenKeyboard::TakeCharacter(char32_t character) {
    if (character == '\b') {
        while (!text.empty()) {
            const auto byte = static_cast<unsigned char>(text.back());
            text.pop_back();
            if ((byte & 0xC0) != 0x80) break;
        }
        return;
    }
    if (character < ' ' && !(character == '\n' && isMultiline)) return;
    const std::size_t units = Text::ToUtf16(text).size() + (character > 0xFFFF ? 2 : 1);
    if (characterLimit <= 0 || units <= static_cast<std::size_t>(characterLimit)) Text::Append(text, character);
}
