/*
 * Checks the reading and writing of dates, the counting of days, the wording of past times, and
 * the time windows of joinable events. Every case uses fixed dates and passes the present moment
 * in where one is needed, so the results don't depend on when the tests run.
 */
#include "runtime/DateHelper.h"

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "runtime/unused/JoinableEventHelper.h"

TEST(DateTime, WritesAndReadsDates) {
    const DateTime date = DateTime::Of(2024, 2, 29, 13, 5, 9);
    EXPECT_EQ(date.Format("MM/dd/yyyy HH:mm:ss"), "02/29/2024 13:05:09");
    // Quoted text is copied as it is. Single letters write no leading zero, and h counts to 12, so
    // 13 becomes 1 PM.
    EXPECT_EQ(date.Format("'0:'d/M/yyyy h tt"), "0:29/2/2024 1 PM");
    EXPECT_EQ(DateTime::Parse("02/29/2024 13:05:09", "MM/dd/yyyy HH:mm:ss"), date);
    // Parse is strict: it refuses a day that the year doesn't have, a missing leading zero, a
    // trailing blank, a thirteenth month and an empty text.
    for (const char* wrong : {"2023-02-29", "2024-2-29", "2024-02-29 ", "2024-13-01", ""})
        EXPECT_FALSE(DateTime::Parse(wrong, "yyyy-MM-dd")) << wrong;
    // Seconds before 1970 are negative and must still give a proper time of day.
    EXPECT_EQ(DateTime::FromUnixSeconds(-1).Format("yyyy-MM-dd HH:mm:ss"), "1969-12-31 23:59:59");
    // Not now: of the two hours with the same name, when the clocks are put back, only one can be meant.
    const DateTime utc = DateTime::Of(2024, 2, 29, 13, 5, 9, DateTime::Kind::Utc);
    EXPECT_EQ(utc.ToLocal().ToUtc(), utc);
}

TEST(DateTime, ReadsWhatOtherProgramsWrite) {
    const DateTime date = DateTime::Of(2024, 2, 29, 13, 5, 9);
    EXPECT_EQ(DateTime::ParseAny("02/29/2024 13:05:09"), date);
    // The offset is subtracted to get UTC: 15:35:09 less 2:30, and 12:05:09 plus 1:00, are both
    // 13:05:09. The colon in the offset may be left out.
    for (const char* same : {"2024-02-29T13:05:09Z", "2024-02-29T15:35:09+02:30", "2024-02-29 12:05:09-0100"}) {
        EXPECT_EQ(DateTime::ParseAny(same), date) << same;
        EXPECT_EQ(DateTime::ParseAny(same)->kind, DateTime::Kind::Utc) << same;
    }
    EXPECT_EQ(DateTime::ParseAny("2024-02-29T13:05:09.250"), date + TimeSpan::FromSeconds(0.25));
    // A date alone means its midnight.
    EXPECT_EQ(DateTime::ParseAny("2024-02-29"), DateTime::Of(2024, 2, 29));
    // A T needs a time after it, the time needs its seconds, and an offset needs its sign.
    for (const char* wrong :
         {"", "soon", "2024-02-29T", "2024-02-29T13:05", "2024-02-29T13:05:09X", "2024-02-29T13:05:09 02:00"})
        EXPECT_FALSE(DateTime::ParseAny(wrong)) << wrong;
}

TEST(DateHelper, CountsDaysFromTheFirstOfJanuary2014) {
    // Noon of the day before is -0.5 days, which is cut to 0.
    EXPECT_EQ(DateHelper::GetDayIdFromDate(DateTime::Of(2013, 12, 31, 12)), 0);
    EXPECT_EQ(DateHelper::GetDayIdFromDate(DateTime::Of(2014, 1, 2)), 1);
    EXPECT_EQ(DateHelper::DifferenceInDays(DateTime::Of(2014, 3, 3), DateTime::Of(2014, 3, 1), false), -2);
    // The dots stand where the format has dashes and colons.
    EXPECT_EQ(DateHelper::ParseDateTimeCultureSafe("2014.01.15 08.30.05", "yyyy-MM-dd HH:mm:ss"),
              DateTime::Of(2014, 1, 15, 8, 30, 5));
    EXPECT_THROW(DateHelper::ParseDateTimeCultureSafe("yesterday", "yyyy-MM-dd"), Error);
}

TEST(DateHelper, SaysHowLongAgoSomethingWas) {
    const DateTime now = DateTime::Of(2024, 5, 1, 12);
    // The cases lie at the borders: 59 and 60 seconds, and 31 days, for which there is no text.
    // The negative one is a date 30 seconds ahead.
    const std::pair<double, const char*> cases[] = {{-30, "just now"},        {59, "just now"},
                                                    {60, "1 minute ago"},     {3 * 3600, "3 hours ago"},
                                                    {36 * 3600, "yesterday"}, {10 * 86400, "2 weeks ago"},
                                                    {31 * 86400, ""}};
    for (const auto& [seconds, text] : cases)
        EXPECT_EQ(DateHelper::GetPrettyDate(now - TimeSpan::FromSeconds(seconds), now), text) << seconds;
}

TEST(JoinableEventHelper, LetsPlayersJoinWithinTheWindowAndPlayUntilTheEnd) {
    const DateTime start = DateTime::Of(2024, 5, 1);
    const auto after = [&](double seconds) { return start + TimeSpan::FromSeconds(seconds); };
    // Both ends belong to the window: it is open at 0 and still at 100 seconds.
    const std::pair<double, bool> moments[] = {{-1, false}, {0, true}, {100, true}, {101, false}};
    for (const auto& [seconds, isOpen] : moments)
        EXPECT_EQ(JoinableEventHelper::JoinWindowOpen(100, "2024-05-01", after(seconds)), isOpen) << seconds;
    // A start that can't be read counts as closed.
    EXPECT_FALSE(JoinableEventHelper::JoinWindowOpen(100, "soon", start));

    // Who joins at the start has 300 seconds, of which 100 are gone.
    EXPECT_EQ(JoinableEventHelper::SecondsLeft(start, 1000, 300, "2024-05-01", after(100)), 200);
    // Joining at 900 would allow play until 1200, but the event ends at 1000, so 50 seconds are
    // left at 950.
    EXPECT_EQ(JoinableEventHelper::SecondsLeft(after(900), 1000, 300, "2024-05-01", after(950)), 50);
    // After the end the result goes below zero instead of stopping there.
    EXPECT_EQ(JoinableEventHelper::SecondsLeft(after(900), 1000, 300, "2024-05-01", after(1010)), -10);
}
