#include "engine/text/Scripts.h"

#include <algorithm>
#include <memory>
#include <numeric>

#include <fontconfig/fontconfig.h>
#include <fribidi.h>

std::optional<FontFile> FindInstalledFont(char32_t letter) {
    const std::unique_ptr<FcCharSet, decltype(&FcCharSetDestroy)> letters(FcCharSetCreate(), FcCharSetDestroy);
    const std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)> wanted(FcPatternCreate(), FcPatternDestroy);
    FcCharSetAddChar(letters.get(), letter);
    FcPatternAddCharSet(wanted.get(), FC_CHARSET, letters.get());
    FcPatternAddBool(wanted.get(), FC_OUTLINE, FcTrue);
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, FC_WEIGHT_BOLD);
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result = FcResultNoMatch;
    const std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)> best(FcFontMatch(nullptr, wanted.get(), &result),
                                                                       FcPatternDestroy);
    FcChar8* path = nullptr;
    if (!best || FcPatternGetString(best.get(), FC_FILE, 0, &path) != FcResultMatch) return {};
    FontFile file{reinterpret_cast<const char*>(path)};
    FcPatternGetInteger(best.get(), FC_INDEX, 0, &file.index);
    return file;
}

namespace {

// The game's own texts run to the right, also with foreign names in them, or with a number before one. Whole lines of
// Hebrew or Arabic end at their left.
FriBidiParType DirectionOf(std::u32string_view line) {
    const auto decides = [](char32_t letter) {
        const FriBidiCharType type = fribidi_get_bidi_type(letter);
        return FRIBIDI_IS_STRONG(type) || type == FRIBIDI_TYPE_EN;
    };
    const auto first = std::ranges::find_if(line, decides);
    const bool runsLeft = first != line.end() && FRIBIDI_IS_RTL(fribidi_get_bidi_type(*first));
    const auto runsRight = [](char32_t letter) { return fribidi_get_bidi_type(letter) == FRIBIDI_TYPE_LTR; };
    return runsLeft && std::ranges::none_of(line, runsRight) ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR;
}

}  // namespace

ShownLine OrderLine(std::u32string_view line) {
    const std::u32string text(line);
    ShownLine shown{std::u32string(text.size() + 1, U'\0'), std::vector<int>(text.size()), {}};  // it ends with a zero
    std::vector<FriBidiLevel> levels(text.size());
    FriBidiParType direction = DirectionOf(line);
    const auto size = static_cast<FriBidiStrIndex>(text.size());
    if (fribidi_log2vis(reinterpret_cast<const FriBidiChar*>(text.data()), size, &direction,
                        reinterpret_cast<FriBidiChar*>(shown.letters.data()), shown.places.data(), nullptr,
                        levels.data()) == 0) {
        shown.letters = text;
        std::iota(shown.places.begin(), shown.places.end(), 0);
    }
    shown.letters.resize(text.size());
    for (const FriBidiLevel level : levels) shown.isLeftward.push_back(level % 2 != 0);
    return shown;
}

std::optional<std::u32string> ToVisualOrder(std::u32string_view text) {
    constexpr char32_t firstOfHebrew = 0x590;
    const auto runsLeft = [](char32_t letter) {
        return letter >= firstOfHebrew && FRIBIDI_IS_RTL(fribidi_get_bidi_type(letter));
    };
    if (std::ranges::none_of(text, runsLeft)) return {};
    std::u32string ordered;
    for (;;) {
        const auto end = std::min(text.find(U'\n'), text.size());
        ordered += OrderLine(text.substr(0, end)).letters;
        text.remove_prefix(end);
        if (text.empty()) break;
        ordered += U'\n';
        text.remove_prefix(1);
    }
    std::erase(ordered, char32_t{FRIBIDI_CHAR_FILL});
    return ordered;
}

bool ContinuesCharacter(std::u32string_view text, std::size_t index) {
    constexpr char32_t joiner = 0x200D;
    const auto isFlagHalf = [](char32_t letter) { return letter >= 0x1F1E6 && letter <= 0x1F1FF; };
    const char32_t letter = text[index];
    if (index == 0 || letter < 0x300) return false;
    const bool isSkinTone = letter >= 0x1F3FB && letter <= 0x1F3FF, isTag = letter >= 0xE0020 && letter <= 0xE007F;
    if (fribidi_get_bidi_type(letter) == FRIBIDI_TYPE_NSM || letter == joiner || isSkinTone || isTag) return true;
    if (text[index - 1] == joiner) return true;
    std::size_t flagsBefore = 0;
    while (flagsBefore < index && isFlagHalf(text[index - flagsBefore - 1])) ++flagsBefore;
    return isFlagHalf(letter) && flagsBefore % 2 == 1;
}
