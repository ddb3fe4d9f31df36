#include "engine/text/Scripts.h"

#include <algorithm>
#include <memory>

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

std::optional<std::u32string> ToVisualOrder(std::u32string_view text) {
    constexpr char32_t firstOfHebrew = 0x590;
    const auto runsLeft = [](char32_t letter) {
        return letter >= firstOfHebrew && FRIBIDI_IS_RTL(fribidi_get_bidi_type(letter));
    };
    if (std::ranges::none_of(text, runsLeft)) return {};
    std::u32string ordered;
    while (!text.empty()) {
        const std::u32string line(text.substr(0, text.find(U'\n')));
        std::u32string shown(line.size() + 1, U'\0');  // the library ends it with a zero
        FriBidiParType direction = FRIBIDI_PAR_LTR;    // as the game's own texts run, in which names stand
        if (fribidi_log2vis(reinterpret_cast<const FriBidiChar*>(line.data()),
                            static_cast<FriBidiStrIndex>(line.size()), &direction,
                            reinterpret_cast<FriBidiChar*>(shown.data()), nullptr, nullptr, nullptr) == 0)
            return {};
        shown.resize(line.size());
        ordered += shown;
        text.remove_prefix(line.size());
        if (text.empty()) break;
        ordered += U'\n';
        text.remove_prefix(1);
    }
    std::erase(ordered, char32_t{FRIBIDI_CHAR_FILL});  // left over where two letters became one
    return ordered;
}
