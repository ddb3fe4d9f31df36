#include "runtime/UrlHelper.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <thread>

#include "runtime/Files.h"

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

TEST(URLHelper, ABrowserOutlivesTheTerminalOfTheGame) {
    const std::filesystem::path folder = testing::TempDir();
    Files::Write(folder / "xdg-open", R"(#!/bin/sh
        read -r _ _ _ _ _ session _ < /proc/self/stat
        echo "$session $*" > "$0.new" && mv "$0.new" "$0.asked"
)");
    std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms::owner_all);
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder.string() + ":" + path).c_str(), true);
    URLHelper::OpenWebAddress("https://cats.example/?a=$HOME b");
    setenv("PATH", path.c_str(), true);
    for (int i = 0; i < 1000 && !Files::Exists(folder / "xdg-open.asked"); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    const std::string asked = Files::Read(folder / "xdg-open.asked").value_or("");
    EXPECT_TRUE(asked.ends_with(" https://cats.example/?a=$HOME b\n")) << asked;
    EXPECT_NE(std::atoi(asked.c_str()), getsid(0)) << "it would end with the terminal";
}
