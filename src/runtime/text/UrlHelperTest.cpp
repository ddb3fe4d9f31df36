#include "runtime/UrlHelper.h"

#include <gtest/gtest.h>

TEST(URLHelper, ReadsTheParametersOfAnAddress) {
    using Parameters = std::map<std::string, std::string>;
    const std::pair<const char*, Parameters> cases[] = {
        {"game://open?level=12&mode=hard", {{"level", "12"}, {"mode", "hard"}}},
        {"a=1&flag", {{"a", "1"}, {"flag", ""}}},
        {"a%2Bb=c+d%", {{"a b", "c d%"}}},
        {"a=%41=%4", {{"a", "A=%4"}}},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(URLHelper::ParseQueryParams(text), expected) << text;
    EXPECT_EQ(URLHelper::ParseQueryParams("a=1&a=2"), std::nullopt);
}

TEST(URLHelper, TellsPagesFromOtherThings) {
    for (const char* page : {"https://cats.example", "HTTP://cats.example/a"})
        EXPECT_TRUE(URLHelper::IsWebAddress(page));
    for (const char* other : {"", "https://", "http:///x", "file:///etc", "javascript://x", "cats.example"})
        EXPECT_FALSE(URLHelper::IsWebAddress(other)) << other;
}
