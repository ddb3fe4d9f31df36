#include "engine/input/ScreenKeyboard.h"

#include <SDL_clipboard.h>
#include <SDL_stdinc.h>

#include <algorithm>
#include <memory>

#include "base/Text.h"
#include "engine/text/Scripts.h"

namespace {

ScreenKeyboard* openKeyboard = nullptr;

std::ptrdiff_t CountUnits(std::u32string_view letters) {
    return std::ssize(letters) + std::ranges::count_if(letters, [](char32_t letter) { return letter > 0xFFFF; });
}

bool IsInWord(char32_t letter) {
    if (letter < 0x80) return std::isalnum(static_cast<int>(letter)) || letter == '_' || letter == '\'';
    const bool isSpaceOrSign =
        letter < 0xC0 || (letter >= 0x2000 && letter < 0x2070) || (letter >= 0x3000 && letter < 0x3040);
    return !isSpaceOrSign || letter == U'’' || letter == 0x200D;  // the last one joins emojis
}

}  // namespace

ScreenKeyboard::ScreenKeyboard(std::string_view text, bool isMultiline, int characterLimit)
    : isMultiline(isMultiline), characterLimit(characterLimit) {
    SetText(text);
    if (openKeyboard) openKeyboard->Close();
    openKeyboard = this;
}

ScreenKeyboard::~ScreenKeyboard() { Close(); }

void ScreenKeyboard::Close() {
    if (status == Status::Visible) status = Status::LostFocus;
    if (openKeyboard == this) openKeyboard = nullptr;
}

const ScreenKeyboard* ScreenKeyboard::Current() { return openKeyboard; }

std::string ScreenKeyboard::Text() const { return Text::ToUtf8(letters); }

void ScreenKeyboard::SetText(std::string_view changed) {
    const std::size_t behind = letters.size() - caret;
    letters = Mend(changed);
    earlier.clear();
    undone.clear();
    MoveTo(letters.size() - std::min(behind, letters.size()), false);
}

// ---- Keys

void ScreenKeyboard::Take(std::vector<Stroke>& strokes) {
    auto next = strokes.begin();
    while (openKeyboard && next != strokes.end()) {
        openKeyboard->Take(*next++);
        if (!openKeyboard->IsActive()) openKeyboard = nullptr;
    }
    strokes.erase(strokes.begin(), next);
}

void ScreenKeyboard::Take(const Stroke& stroke) {
    const auto [first, last] = Selection();
    const auto [isSelecting, isByWords] = stroke.with;
    // Without Shift, an arrow only ends a selection, at the side to which it shows.
    const bool endsSelection = first != last && !isSelecting && !isByWords;
    switch (stroke.key) {
        case Key::None:
            return Insert(Mend(stroke.text));
        case Key::Return:
            if (isMultiline && isSelecting)
                Insert(U"\n");
            else if (!stroke.isRepeated)
                status = Status::Done;
            return;
        case Key::Escape:
            if (!stroke.isRepeated) status = Status::Cancelled;
            return;
        case Key::Backspace:
            return DeleteTo(isByWords ? WordBefore(caret) : Before(caret));
        case Key::Delete:
            return DeleteTo(isByWords ? WordBehind(caret) : Behind(caret));
        case Key::Left:
            return MoveTo(endsSelection ? first : isByWords ? WordBefore(caret) : Before(caret), isSelecting);
        case Key::Right:
            return MoveTo(endsSelection ? last : isByWords ? WordBehind(caret) : Behind(caret), isSelecting);
        case Key::Up:
        case Key::Down:
            return MoveToLine(stroke.key == Key::Up, isSelecting);
        case Key::Home:
            return MoveTo(isByWords ? 0 : LineOfCaret().first, isSelecting);
        case Key::End:
            return MoveTo(isByWords ? letters.size() : LineOfCaret().second, isSelecting);
        default:
            break;
    }
    if (!stroke.with.control) return;
    if (stroke.key == Key::A) {
        anchor = 0;
        caret = letters.size();
    } else if (stroke.key == Key::C || (stroke.key == Key::X && first != last)) {
        Copy();
        if (stroke.key == Key::X) DeleteTo(caret);
    } else if (stroke.key == Key::V) {
        const std::unique_ptr<char, decltype(&SDL_free)> copied(SDL_GetClipboardText(), &SDL_free);
        if (copied) Insert(Mend(copied.get()));
    } else if (stroke.key == Key::Z && !isSelecting) {
        GoTo(earlier, undone);
    } else if (stroke.key == Key::Z || stroke.key == Key::Y) {
        GoTo(undone, earlier);
    }
}

// What is too long is cut between two characters.
void ScreenKeyboard::Insert(std::u32string_view added) {
    const auto [first, last] = Selection();
    const std::u32string_view replaced = std::u32string_view(letters).substr(first, last - first);
    const std::ptrdiff_t room = characterLimit - CountUnits(letters) + CountUnits(replaced);
    if (characterLimit > 0 && CountUnits(added) > room) {
        std::size_t end = 0;
        for (std::ptrdiff_t units = 0; (units += CountUnits(added.substr(end, 1))) <= room;) ++end;
        while (end > 0 && ContinuesCharacter(added, end)) --end;
        added = added.substr(0, end);
    }
    if (added.empty()) return;
    KeepVersion(false);
    letters.replace(first, last - first, added);
    MoveTo(first + added.size(), false);
    lastChange = {caret, false};
}

// Deletes what is selected, or else from the caret to this place.
void ScreenKeyboard::DeleteTo(std::size_t place) {
    if (caret == place && caret == anchor) return;
    KeepVersion(true);
    if (caret == anchor) anchor = place;
    const auto [first, last] = Selection();
    letters.erase(first, last - first);
    MoveTo(first, false);
    lastChange = {caret, true};
}

// Each word that is written or deleted in one go can be undone.
void ScreenKeyboard::KeepVersion(bool isDeleting) {
    const bool goesOn = caret == anchor && lastChange == std::pair(caret, isDeleting);
    if (!goesOn || caret == 0 || !IsInWord(letters[caret - 1])) earlier.push_back({letters, caret});
    undone.clear();
}

void ScreenKeyboard::GoTo(std::vector<Version>& versions, std::vector<Version>& others) {
    if (versions.empty()) return;
    others.push_back({letters, caret});
    letters = std::move(versions.back().letters);
    MoveTo(versions.back().caret, false);
    versions.pop_back();
    lastChange = {};
}

void ScreenKeyboard::Copy() const {
    const auto [first, last] = Selection();
    if (first != last) SDL_SetClipboardText(Text::ToUtf8(letters.substr(first, last - first)).c_str());
}

// Without what only controls a printer. Where there is one line, a space stands for the next.
std::u32string ScreenKeyboard::Mend(std::string_view text) const {
    std::u32string mended = Text::ToShownCharacters(text);
    if (!isMultiline) std::ranges::replace(mended, U'\n', U' ');
    std::erase_if(mended, [](char32_t letter) { return (letter < ' ' && letter != '\n') || letter == 0x7F; });
    return mended;
}

// ---- Places in the text

// Never into the middle of a character.
void ScreenKeyboard::MoveTo(std::size_t place, bool isSelecting) {
    while (place < letters.size() && ContinuesCharacter(letters, place)) ++place;
    caret = place;
    if (!isSelecting) anchor = place;
    column.reset();
}

void ScreenKeyboard::MoveToLine(bool isAbove, bool isSelecting) {
    const auto [first, last] = LineOfCaret();
    if (isAbove ? first == 0 : last == letters.size()) return MoveTo(isAbove ? first : last, isSelecting);
    const std::vector<vec2> places = Places();
    const float x = column.value_or(places[caret].x);
    MoveTo(Nearest({x, places[isAbove ? first - 1 : last + 1].y}), isSelecting);
    column = x;
}

void ScreenKeyboard::PointAt(vec2 place, bool isSelecting) { MoveTo(Nearest(place), isSelecting); }

void ScreenKeyboard::SelectWordAt(vec2 place) {
    std::size_t first = Nearest(place), last = first;
    while (first > 0 && IsInWord(letters[first - 1])) --first;
    while (last < letters.size() && IsInWord(letters[last])) ++last;
    MoveTo(first, false);
    MoveTo(last, true);
}

std::size_t ScreenKeyboard::Before(std::size_t place) const {
    while (place > 0 && ContinuesCharacter(letters, --place)) {
    }
    return place;
}

std::size_t ScreenKeyboard::Behind(std::size_t place) const {
    while (place < letters.size() && ++place < letters.size() && ContinuesCharacter(letters, place)) {
    }
    return place;
}

std::size_t ScreenKeyboard::WordBefore(std::size_t place) const {
    while (place > 0 && !IsInWord(letters[place - 1])) --place;
    while (place > 0 && IsInWord(letters[place - 1])) --place;
    return place;
}

std::size_t ScreenKeyboard::WordBehind(std::size_t place) const {
    while (place < letters.size() && !IsInWord(letters[place])) ++place;
    while (place < letters.size() && IsInWord(letters[place])) ++place;
    return place;
}

std::vector<vec2> ScreenKeyboard::Places() const {
    std::vector<vec2> places = layout ? layout(letters) : std::vector<vec2>();
    places.resize(letters.size() + 1);
    return places;
}

std::size_t ScreenKeyboard::Nearest(vec2 wanted) const {
    const std::vector<vec2> places = Places();
    const auto nearest = std::ranges::min_element(places, {}, [&](vec2 place) {
        const vec2 way = glm::abs(place - wanted);
        return std::pair(way.y, way.x);
    });
    return static_cast<std::size_t>(nearest - places.begin());
}

// The first and the last place in it.
std::pair<std::size_t, std::size_t> ScreenKeyboard::LineOfCaret() const {
    const std::vector<vec2> places = Places();
    std::size_t first = caret, last = caret;
    while (first > 0 && places[first - 1].y == places[caret].y) --first;
    while (last < letters.size() && places[last + 1].y == places[caret].y) ++last;
    return {first, last};
}
