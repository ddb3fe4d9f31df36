#include "engine/input/ScreenKeyboard.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "base/Text.h"

namespace {

const std::pair<std::string_view, Key> keyNames[] = {
    {"Backspace", Key::Backspace},
    {"Delete", Key::Delete},
    {"Left", Key::Left},
    {"Right", Key::Right},
    {"Up", Key::Up},
    {"Down", Key::Down},
    {"Home", Key::Home},
    {"End", Key::End},
    {"Return", Key::Return},
    {"A", Key::A},
    {"C", Key::C},
    {"V", Key::V},
    {"X", Key::X},
    {"Y", Key::Y},
    {"Z", Key::Z},
};

// Letters are 10 wide, and lines 20 high.
std::vector<vec2> Place(std::u32string_view text) {
    std::vector<vec2> places{{0, 0}};
    for (const char32_t letter : text)
        places.push_back(letter == '\n' ? vec2(0, places.back().y - 20) : places.back() + vec2(10, 0));
    return places;
}

// The keys by their names, between texts: "one <Shift+Home>two".
void Strike(std::string_view keys) {
    while (!keys.empty()) {
        const auto start = std::min(keys.find('<'), keys.size()), end = keys.find('>', start);
        for (const char32_t letter : Text::ToCodePoints(keys.substr(0, start)))
            Input::Type(Text::ToUtf8(std::u32string(1, letter)));
        if (start == keys.size()) break;
        const std::string_view name = keys.substr(start + 1, end - start - 1);
        const auto* known = std::ranges::find(keyNames, name.substr(name.rfind('+') + 1),
                                              [](const auto& entry) { return entry.first; });
        ASSERT_NE(known, std::end(keyNames)) << name;
        Input::Press(known->second, {.shift = name.contains("Shift+"), .control = name.contains("Ctrl+")});
        Input::Release(known->second);
        keys.remove_prefix(end + 1);
    }
    Input::NextFrame();
}

// With the caret as |, and what is selected in brackets.
std::string Describe(const ScreenKeyboard& keyboard) {
    const auto [first, last] = keyboard.Selection();
    std::u32string shown = keyboard.Letters();
    if (first != last) shown.insert(last, 1, U']');
    shown.insert(keyboard.Caret(), 1, U'|');
    if (first != last) shown.insert(first, 1, U'[');
    return Text::ToUtf8(shown);
}

struct ScreenKeyboardTest : testing::Test {
    ScreenKeyboardTest() {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");  // which has a clipboard of its own
        SDL_Init(SDL_INIT_VIDEO);
    }
    ~ScreenKeyboardTest() override { SDL_Quit(); }
};

}  // namespace

TEST_F(ScreenKeyboardTest, MendsATextWhereverTheCaretStands) {
    const struct {
        std::string_view before, keys, after;
    } cases[] = {
        {"two ca|s", "t", "two cat|s"},
        {"two ca|s", "<Left><Left>x<Right><Delete><Backspace>", "two x|s"},
        {"|cats", "<Backspace><Left><Ctrl+Left><Ctrl+Backspace>", "|cats"},
        {"cats|", "<Delete><Right><Ctrl+Right><Ctrl+Delete>", "cats|"},
        {"ca|ts", "<Right><Right><Left><Delete>", "cat|"},
        {"don't wake, cats| sleep", "<Ctrl+Left><Ctrl+Left><Ctrl+Left>", "|don't wake, cats sleep"},
        {"one |two, three", "<Ctrl+Right><Ctrl+Right>", "one two, three|"},
        {"one two| three", "<Ctrl+Backspace><Ctrl+Delete>", "one |"},

        {"two |cats", "<Shift+Right><Shift+Right>", "two [ca|]ts"},
        {"two cats|", "<Ctrl+Shift+Left>", "two [|cats]"},
        {"two |cats", "<Shift+End>dogs", "two dogs|"},
        {"two |cats", "<Shift+Home><Delete>", "|cats"},
        {"two c|ats", "<Ctrl+A><Left>", "|two cats"},
        {"two c|ats", "<Ctrl+A><Right>", "two cats|"},
        {"two |cats", "<Shift+End><Ctrl+X><Home><Ctrl+V> ", "cats |two "},
        {"two |cats", "<Shift+End><Ctrl+C><End><Ctrl+V>", "two catscats|"},

        {"one|", " two three<Ctrl+Z><Ctrl+Z>", "one |"},
        {"one|", " two three<Ctrl+Z><Ctrl+Z><Ctrl+Z><Ctrl+Z><Ctrl+Y><Ctrl+Shift+Z>", "one two |"},
        {"two |cats", "<Ctrl+A>d<Ctrl+Z>", "two cats|"},
        {"two cats|", "<Backspace><Backspace><Left>x<Ctrl+Z><Ctrl+Z>s", "two catss|"},
        {"two cats|", "<Backspace><Ctrl+Z>s<Ctrl+Y>", "two catss|"},

        {"kittens\nno\ncats |nap", "<Up>", "kittens\nno|\ncats nap"},
        {"kittens\nno\ncats |nap", "<Up><Up>", "kitte|ns\nno\ncats nap"},
        {"kittens\nn|o", "<End><Shift+Up><Shift+Home>", "[|kittens\nno]"},
        {"kit|tens\nno", "<Ctrl+End><Down><Home>", "kittens\n|no"},
        {"kit|tens\nno", "<Up>", "|kittens\nno"},
        {"kit|tens", "<Shift+Return>", "kit\n|tens"},

        // What looks like one character is one: an accent of its own, a family, flags, skin.
        {"cafe\u0301|s", "<Left><Right><Backspace>", "caf|s"},
        {"a👩‍🚀🇩🇪🇫🇷👍🏽|b", "<Left><Left><Delete><Backspace>", "a👩‍🚀|👍🏽b"},
        {"a 👩‍🚀|", "<Ctrl+Left><Ctrl+Delete>", "a |"},
    };
    for (const auto& [before, keys, after] : cases) {
        SCOPED_TRACE(std::string(before) + " " + std::string(keys));
        ScreenKeyboard keyboard(Text::Replace(before, "|", ""), true);
        keyboard.SetLayout(Place, {});
        const std::u32string start = Text::ToCodePoints(before);
        keyboard.PointAt(Place(start)[start.find('|')], false);
        Strike(keys);
        EXPECT_EQ(Describe(keyboard), after);
    }
}

TEST_F(ScreenKeyboardTest, TakesOnlyWhatFits) {
    SDL_SetClipboardText("one\r\ntwo\tcats\u2028");  // some programs end lines so
    ScreenKeyboard line("");
    Strike("<Ctrl+V>");
    EXPECT_EQ(Describe(line), "one two cats |");

    ScreenKeyboard letter("", true);
    Strike("<Ctrl+V>");
    EXPECT_EQ(Describe(letter), "one\ntwo cats\n|");

    ScreenKeyboard brief("cats", false, 7);
    Strike("<Left>😀é😀");
    EXPECT_EQ(Describe(brief), "cat😀é|s") << "an emoji counts twice";
    Strike("<Home><Shift+Right><Ctrl+V>");
    EXPECT_EQ(Describe(brief), "o|at😀és");
    SDL_SetClipboardText(std::string(3'000'000, 'o').c_str());  // a file that was copied by mistake
    Strike("<Ctrl+A><Ctrl+V>");
    EXPECT_EQ(Describe(brief), "ooooooo|");
}

TEST_F(ScreenKeyboardTest, GoesOnBeforeTheSameWordsWhenTheGameWrites) {
    ScreenKeyboard keyboard("is gone");
    Strike("<Home>");
    keyboard.SetText("My umbrella is gone");
    EXPECT_EQ(Describe(keyboard), "My umbrella |is gone");
    keyboard.SetText("");
    EXPECT_EQ(Describe(keyboard), "|");
}

TEST_F(ScreenKeyboardTest, LeavesWhatFollowsTheEndToTheNext) {
    ScreenKeyboard first("");
    Strike("one<Return>two");
    EXPECT_EQ(first.GetStatus(), ScreenKeyboard::Status::Done);
    EXPECT_EQ(first.Text(), "one");
    EXPECT_FALSE(Input::WentDown(Key::Return)) << "a button would hear it";
    ScreenKeyboard second("");
    Input::Press(Key::Return);
    Input::Press(Key::Return);  // it repeats, since it is still held
    Input::NextFrame();
    EXPECT_EQ(second.Text(), "two");
}
