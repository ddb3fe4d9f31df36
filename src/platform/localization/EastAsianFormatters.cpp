#include "platform/localization/EastAsianFormatters.h"

#include "base/Text.h"

namespace {

constexpr std::u32string_view japaneseNotFirst =
    U")]"
    U"｝〕〉》」』】〙〗〟’\"｠»ヽヾーァィゥェォッャュョヮヵヶぁぃぅぇぉっゃゅょゎゕゖㇰㇱㇲㇳㇴㇵㇶㇷㇸㇹㇺㇻㇼㇽㇾㇿ"
    U"々〻‐゠–〜?？!！‼⁇⁈⁉・、:;,。.";
constexpr std::u32string_view japaneseNotLast = U"([｛〔〈《「『【〘〖〝‘\"｟«";
constexpr std::u32string_view japaneseTogether = U"—ー…‥〳〴〵";
constexpr std::u32string_view chineseNotFirst = U"\"！!%),.:;?]}¢°·’'†‡›℃∶、。〃〆〕〗〞﹚﹜＂％＇），．：；？］｝～";
constexpr std::u32string_view chineseNotLast = U"$(£¥·‘\"〈《「『【〔〖〝﹙﹛＄（．［｛￡￥";

constexpr int shortestLine = 4;

bool IsBlank(char32_t character) {
    return character == 0x3000 || character == 0x85 || character == 0xA0 || character == 0x1680 ||
           (character >= 0x2000 && character <= 0x200A) || character == 0x2028 || character == 0x2029 ||
           character == 0x202F || character == 0x205F;
}

struct Rules {
    std::u32string_view notFirst, notLast, together;

    bool MayBreakAfter(char32_t character, char32_t next) const {
        const auto isOneOf = [](std::u32string_view set, char32_t wanted) {
            return wanted != 0 && set.find(wanted) != std::u32string_view::npos;
        };
        return character >= 0x80 && !isOneOf(notLast, character) && !isOneOf(notFirst, next) &&
               (next == 0 || (!isOneOf(together, character) && !isOneOf(together, next)));
    }
};

std::string MarkBreaks(std::string_view text, const Rules& rules) {
    std::string marked;
    int length = 0;
    while (!text.empty()) {
        const char32_t character = Text::TakeCharacter(text);
        std::string_view rest = text;
        const char32_t next = rest.empty() ? 0 : Text::TakeCharacter(rest);
        Text::Append(marked, character);
        if (++length < shortestLine || !rules.MayBreakAfter(character, next)) continue;
        length = 0;
        if (!IsBlank(character)) marked += '\r';
    }
    return marked;
}

}  // namespace

bool ChineseWordWrappingFormatter::DoesApplyToLanguage(LanguageCode language) const {
    return language == LanguageCode::ZH || language == LanguageCode::ZH_HANS || language == LanguageCode::ZH_HANT;
}
std::string ChineseWordWrappingFormatter::ApplyFormatting(std::string_view text) const {
    return MarkBreaks(text, {chineseNotFirst, chineseNotLast, {}});
}

bool JapaneseWordWrappingFormatter::DoesApplyToLanguage(LanguageCode language) const {
    return language == LanguageCode::JA;
}
std::string JapaneseWordWrappingFormatter::ApplyFormatting(std::string_view text) const {
    return MarkBreaks(text, {japaneseNotFirst, japaneseNotLast, japaneseTogether});
}
