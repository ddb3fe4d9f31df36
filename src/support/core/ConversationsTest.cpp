#include <gmock/gmock.h>

#include "platform/L.h"
#include "support/Conversations.h"

using namespace UserSupport;

TEST(Message, OfThePlayersOwnCountsAsRead) {
    EXPECT_TRUE(Message({.read = false, .sender = "user"}).IsRead());
    EXPECT_FALSE(Message({.read = false, .sender = "support"}).IsRead());
}

TEST(FileAttachment, IsKnownByItsType) {
    EXPECT_TRUE((FileAttachment{{.fileType = "image/jpg"}}.IsImage()));
    EXPECT_TRUE((FileAttachment{{.fileType = "video/mp4"}}.IsFile()));
    const FileAttachment unknown{{.fileType = "IMAGE/PNG"}};
    EXPECT_FALSE(unknown.IsImage() || unknown.IsFile());
}

// In the player's time, as he reads it in the calendar on his wall.
TEST(Backup, TellsItsDay) {
    L::SetRuntime(std::make_shared<LocalizationRuntime>());
    const char* const zone = std::getenv("TZ");
    const std::string before = zone ? zone : "";
    setenv("TZ", "Europe/Berlin", 1);
    tzset();
    EXPECT_EQ((Backup{{.lastModified = "2026-03-05T23:30:00Z"}}.GetPrettyFormattedDate()), "Friday, 06 March 2026");
    EXPECT_EQ((Backup{{.lastModified = "yesterday"}}.GetPrettyFormattedDate()), "");
    setenv("TZ", before.c_str(), 1);
    if (!zone) unsetenv("TZ");
    tzset();
}
