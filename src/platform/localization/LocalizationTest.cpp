#include <map>

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "platform/L.h"
#include "platform/localization/EastAsianFormatters.h"
#include "runtime/Json.h"

namespace {

using TranslationFiles = std::map<std::string, std::string>;

TranslationReader ReaderOf(TranslationFiles files) {
    return [files = std::move(files)](const std::string& file) -> std::optional<std::string> {
        const auto found = files.find(file);
        return found == files.end() ? std::nullopt : std::optional(found->second);
    };
}

std::string KeysOf(std::initializer_list<const char*> texts) {
    Json::List keys;
    for (const char* text : texts) keys.push_back(GenerateTranslationKey(text));
    return Json(std::move(keys)).Write();
}

struct LocalizationTest : testing::Test {
    ~LocalizationTest() override { L::SetRuntime(nullptr); }
    static void Start(LanguageCode language, TranslationFiles files = {}) {
        const auto runtime = std::make_shared<LocalizationRuntime>(language, ReaderOf(std::move(files)));
        runtime->StringFormatter().ApplyFormatOptions({.thousandSeparatorOverride = ' '});
        runtime->LoadBestFittingTranslations();
        L::SetRuntime(runtime);
    }
};

}  // namespace

TEST_F(LocalizationTest, ChoosesTheLanguageThatFitsBest) {
    const std::tuple<const char*, const char*, LanguageCode> devices[] = {
        {"pt", "BR", LanguageCode::PT_BR},   {"de", "AT", LanguageCode::DE},      {"nb", "NO", LanguageCode::NO},
        {"zh", "CN", LanguageCode::ZH_HANS}, {"zh", "TW", LanguageCode::ZH_HANT}, {"zh", "", LanguageCode::ZH},
        {"xx", "", LanguageCode::N},         {"", "BR", LanguageCode::N}};
    for (const auto& [language, country, expected] : devices)
        EXPECT_EQ(DetectLanguage(language, country), expected) << language;

    using List = std::vector<LanguageCode>;
    EXPECT_EQ(CreateLanguagePriorityList(LanguageCode::PT_BR),
              (List{LanguageCode::PT_BR, LanguageCode::PT, LanguageCode::EN}));
    EXPECT_EQ(CreateLanguagePriorityList(LanguageCode::EN_GB), (List{LanguageCode::EN_GB, LanguageCode::EN}));
    EXPECT_EQ(CreateLanguagePriorityList(LanguageCode::N), (List{LanguageCode::N, LanguageCode::EN}));
    EXPECT_EQ(ParseLanguageCodeString("zh_hans"), LanguageCode::ZH_HANS);
    EXPECT_EQ(ParseLanguageCodeString("zh-hans"), LanguageCode::N);
    static_assert(static_cast<int>(LanguageCode::JA) == 56 && static_cast<int>(LanguageCode::ZH_HANT) == 150);
}

TEST_F(LocalizationTest, TranslatesWhatItCanAndTakesNewerTexts) {
    EXPECT_THROW(L::Get("Play"), Error);
    Start(LanguageCode::PT_BR,
          {{"Keys.json", KeysOf({"Play", "Level {0}", "Blank"})}, {"PT.json", R"(["Jogar","Nível {0}"," ","more"])"}});
    EXPECT_EQ(L::CurrentLanguageCode(), LanguageCode::PT);
    EXPECT_EQ(L::Get("Play"), "Jogar");
    EXPECT_EQ(L::Get("Play", "a context"), "Play");
    EXPECT_EQ(L::Get("Blank"), "Blank");

    const auto runtime = std::make_shared<LocalizationRuntime>(
        LanguageCode::DE, ReaderOf({{"Keys.json", KeysOf({"Play", "Back"})}, {"EN.json", R"(["","Return"])"}}));
    runtime->LoadBestFittingTranslations();
    EXPECT_EQ(runtime->Get("Back"), "Return");
    Log::Capture log;
    runtime->UpdateTranslations(ReaderOf({{"Keys.json", KeysOf({"Play"})}, {"DE.json", "[]"}}));
    EXPECT_EQ(runtime->CurrentLanguageCode(), LanguageCode::EN);
    runtime->UpdateTranslations(ReaderOf({{"Keys.json", KeysOf({"Play"})}, {"DE.json", R"(["Spielen"])"}}));
    for (const char* untranslated : {"[null]", R"([""])", R"([" "])"}) {
        runtime->UpdateTranslations(ReaderOf({{"Keys.json", KeysOf({"Play"})}, {"DE.json", untranslated}}));
        EXPECT_EQ(runtime->Get("Play"), "Spielen") << untranslated;
    }
    EXPECT_EQ(runtime->Get("Back"), "Back");
    runtime->UpdateTranslations(ReaderOf({{"Keys.json", KeysOf({"Play"})}, {"EN.json", R"(["Go"])"}}));
    EXPECT_EQ(runtime->Get("Play"), "Spielen") << "a player keeps his language";
}

TEST_F(LocalizationTest, WritesNumbersDatesAndCountdowns) {
    Start(LanguageCode::SV, {{"Keys.json", "[]"}, {"SV.json", "[]"}});
    EXPECT_EQ(L::FormatNumber(-1234567), "\u22121 234 567");
    EXPECT_EQ(L::FormatNumber(999), "999");
    EXPECT_EQ(L::FormatDateTimeAsShortDate(DateTime::Of(2024, 2, 9)), "2024-02-09");

    using enum TimeFormatOptions;
    const std::tuple<int, TimeFormatOptions, const char*> cases[] = {{0, None, "over"},
                                                                     {59, HideHoursIfZero, "00:59"},
                                                                     {59, None, "00:00:59"},
                                                                     {86400, None, "1 day"},
                                                                     {172800, None, "2 days"},
                                                                     {90000, DetailedDaysFormatting, "1d 1h"},
                                                                     {259200, DetailedDaysFormatting, "3d"},
                                                                     {90000, DisallowDaysFormatting, "25:00:00"},
                                                                     {90000, All, "25:00:00"}};
    for (const auto& [seconds, options, expected] : cases)
        EXPECT_EQ(L::FormatSecondsAsColumnSeparated(seconds, "over", options), expected) << seconds;
}

TEST_F(LocalizationTest, MarksWhereEastAsianLinesMayEnd) {
    JapaneseWordWrappingFormatter japanese;
    EXPECT_EQ(japanese.ApplyFormatting("日本語"), "日本語");
    EXPECT_EQ(japanese.ApplyFormatting("日本語文字列文字"), "日本語文\r字列文字\r");
    EXPECT_EQ(japanese.ApplyFormatting("日本語文ゃ字"), "日本語文ゃ\r字");
    EXPECT_EQ(japanese.ApplyFormatting("Level 10"), "Level 10");
    EXPECT_EQ(ChineseWordWrappingFormatter().ApplyFormatting("中文中（文。中"), "中文中（文。\r中");
}
