#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Vectors.h"
#include "engine/input/Input.h"

// What the player types a text with: the keyboard that a phone brings up, or the one on the desk. It holds the text,
// the caret and what is selected; others only show them. While it is open it takes the keys: nobody else hears of them.
// Only one is open at a time, the latest.
class ScreenKeyboard {
public:
    enum class Status { Visible, Done, Cancelled, LostFocus };
    // Tells where the caret stands before each letter of a text, and behind the last one.
    using Layout = std::function<std::vector<vec2>(std::u32string_view text)>;

    // Return ends the text. Where there may be several lines, it begins another one together with Shift. The limit
    // counts UTF-16 units; 0 or less: none.
    explicit ScreenKeyboard(std::string_view text, bool isMultiline = false, int characterLimit = 0);
    ~ScreenKeyboard();
    ScreenKeyboard(const ScreenKeyboard&) = delete;
    ScreenKeyboard& operator=(const ScreenKeyboard&) = delete;

    std::string Text() const;
    // For a text that the game changes while somebody writes: he goes on before the same words.
    void SetText(std::string_view changed);
    const std::u32string& Letters() const { return letters; }
    std::size_t Caret() const { return caret; }  // the letter before which it stands
    std::pair<std::size_t, std::size_t> Selection() const { return std::minmax(caret, anchor); }

    // Whoever shows the text says how, for the keys that lead to another line and for the pointer, and in which part of
    // the window, from 0 to 1: input methods show beside it what they offer.
    void SetLayout(Layout shown, Rect place) {
        layout = std::move(shown);
        field = place;
    }
    Rect Field() const { return field; }
    void PointAt(vec2 place, bool isSelecting);
    void SelectWordAt(vec2 place);

    Status GetStatus() const { return status; }
    bool IsActive() const { return status == Status::Visible; }
    void Close();

    static const ScreenKeyboard* Current();  // null while nobody writes
    // For the input: takes these for the open one. What follows the end of its text is left for the next.
    static void Take(std::vector<Stroke>& strokes);

private:
    struct Version {
        std::u32string letters;
        std::size_t caret;
    };

    void Take(const Stroke& stroke);
    void Insert(std::u32string_view added);
    void DeleteTo(std::size_t place);
    void KeepVersion(bool isDeleting);
    void GoTo(std::vector<Version>& versions, std::vector<Version>& others);
    void Copy() const;
    void MoveTo(std::size_t place, bool isSelecting);
    void MoveToLine(bool isAbove, bool isSelecting);

    std::u32string Mend(std::string_view text) const;
    std::size_t Before(std::size_t place) const;
    std::size_t Behind(std::size_t place) const;
    std::size_t WordBefore(std::size_t place) const;
    std::size_t WordBehind(std::size_t place) const;
    std::vector<vec2> Places() const;
    std::size_t Nearest(vec2 wanted) const;
    std::pair<std::size_t, std::size_t> LineOfCaret() const;

    std::u32string letters;
    std::size_t caret = 0, anchor = 0;  // what lies between them is selected
    std::optional<float> column;        // where the way through several lines began
    std::vector<Version> earlier, undone;
    std::pair<std::size_t, bool> lastChange;  // where the caret stood then, and whether something was deleted
    Layout layout;
    Rect field{0, 0, 1, 1};
    bool isMultiline;
    int characterLimit;
    Status status = Status::Visible;
};
