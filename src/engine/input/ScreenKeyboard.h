#pragma once

#include <string>

// What the player types a text with: the keyboard that a phone brings up, or the one on the desk. While it is open it
// takes the keys: nobody else hears of them. Only one is open at a time, the latest.
class ScreenKeyboard {
public:
    enum class Status { Visible, Done, Cancelled, LostFocus };

    // A line break ends the text, unless there may be several lines. The limit counts UTF-16 units; 0 or less: none.
    explicit ScreenKeyboard(std::string text, bool isMultiline = false, int characterLimit = 0);
    ~ScreenKeyboard();
    ScreenKeyboard(const ScreenKeyboard&) = delete;
    ScreenKeyboard& operator=(const ScreenKeyboard&) = delete;

    const std::string& Text() const { return text; }
    Status GetStatus() const { return status; }
    bool IsActive() const { return status == Status::Visible; }
    void Close();

    static bool IsAnyOpen();
    // For the input: takes what belongs to the open one, once a frame.
    static void TakeKeys();

private:
    void TakeCharacter(char32_t character);

    std::string text;
    bool isMultiline;
    int characterLimit;
    Status status = Status::Visible;
};
