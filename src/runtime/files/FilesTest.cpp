/*
 * Tests Files in a temporary folder and Codecs with known results, round trips and malformed
 * input. The file tests build their own tree and also provoke failures, reading the log through
 * Log::Capture to see which step has failed. The fixture only supplies the path, and Write creates
 * the folders.
 */
#include "runtime/Files.h"

#include <fstream>

#include <gtest/gtest.h>

#include "base/Log.h"
#include "runtime/Codecs.h"

namespace {

struct FilesTest : testing::Test {
    const Files::Path folder = testing::TempDir() + "files";
};

}  // namespace

TEST_F(FilesTest, WritesReadsListsAndDeletes) {
    // The length is given because the text would otherwise end at the zero. Line ends and a byte
    // that isn't UTF-8 must come back unchanged too.
    const std::string bytes("a\0\r\n\xFF", 5);
    ASSERT_TRUE(Files::Write(folder / "deep/er/b.json", bytes));
    ASSERT_TRUE(Files::Write(folder / "deep/a.json", "old"));
    ASSERT_TRUE(Files::Write(folder / "deep/a.json", "new"));
    ASSERT_TRUE(Files::Write(folder / "deep/c.txt", ""));
    std::ofstream(folder / "deep/.a.json.new") << "left behind by a killed program";

    EXPECT_EQ(Files::Read(folder / "deep/er/b.json"), bytes);
    EXPECT_EQ(Files::Read(folder / "deep/a.json"), "new");
    EXPECT_EQ(Files::Read(folder / "deep/c.txt"), "");
    // A folder can be opened for reading, but the read itself fails, so this takes another way
    // than a missing file.
    EXPECT_EQ(Files::Read(folder / "deep"), std::nullopt);
    EXPECT_EQ(Files::List(folder / "deep", "*.json"), (std::vector{folder / "deep/a.json"}));
    // These are a.json, c.txt and er/b.json. The hidden leftover isn't counted.
    EXPECT_EQ(Files::List(folder, "*", true).size(), 3u);
    EXPECT_EQ(Files::ListFolders(folder / "deep"), (std::vector{folder / "deep/er"}));
    EXPECT_NEAR((DateTime::UtcNow() - Files::CreationTime(folder / "deep/a.json")).TotalSeconds(), 0, 60);

    EXPECT_TRUE(Files::Delete(folder / "deep"));
    EXPECT_TRUE(Files::Delete(folder / "deep"));
    EXPECT_EQ(Files::Read(folder / "deep/a.json"), std::nullopt);
    EXPECT_TRUE(Files::List(folder / "deep").empty());
    EXPECT_EQ(Files::LastWriteTime(folder / "deep"), DateTime());
}

TEST_F(FilesTest, AFailedWriteKeepsTheOldFileAndSaysSo) {
    ASSERT_TRUE(Files::Write(folder / "file", "old"));
    // Write replaces "file" by a rename, so the copy must keep "old" even where both names shared
    // one content.
    ASSERT_TRUE(Files::Keep(folder / "file", folder / "copy"));
    ASSERT_TRUE(Files::Write(folder / "file", "newer"));
    EXPECT_EQ(Files::Read(folder / "copy"), "old");
    Log::Capture log;
    // The parent of this path is a file, so the write fails while the folders are created.
    EXPECT_FALSE(Files::Write(folder / "file/below", "new"));
    EXPECT_NE(log.Text().find("file/below' can't be written: Not a directory"), std::string::npos) << log.Text();
    // Here the hidden file can be written beside the folder, and only the rename onto the folder
    // fails.
    EXPECT_FALSE(Files::Write(folder, "new"));
    EXPECT_NE(log.Text().find("Is a directory"), std::string::npos) << log.Text();
    EXPECT_EQ(Files::Read(folder / "file"), "newer");
}

TEST(Codecs, GiveThePublishedDigests) {
    EXPECT_EQ(Codecs::ToHex(Codecs::Md5("abc")), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Codecs::ToHex(Codecs::Sha1("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(Codecs::ToHex(Codecs::Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(Codecs::ToHex(Codecs::HmacSha256("Jefe", "what do ya want for nothing?")),
              "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
    // The emoji is two UTF-16 units, hence two question marks.
    EXPECT_EQ(Codecs::CreateMd5("a😀"), Codecs::ToUpperHex(Codecs::Md5("a??")));
}

TEST(Codecs, SpreadTextsInTheSameWayEverywhere) {
    // Without units both sums stay at 5381, so this checks only the final mixing.
    EXPECT_EQ(Codecs::SpreadingNumber(""), 371857150);
    EXPECT_EQ(Codecs::SpreadingNumber("abc"), 1099313834);
    // "m" gives 177608 and "e" 177600, which mix to -1279022456, so this text needs the absolute
    // value.
    EXPECT_EQ(Codecs::SpreadingNumber("me"), 1279022456);
}

TEST(Codecs, ReadWhatTheyWriteAndRefuseTheRest) {
    // The long text packs so small that Gunzip needs several steps to unpack it.
    for (const std::string& bytes :
         {std::string(), std::string("a"), std::string("\0\xFF", 2), std::string(100000, 'x')}) {
        EXPECT_EQ(Codecs::FromHex(Codecs::ToUpperHex(bytes)), bytes);
        EXPECT_EQ(Codecs::FromBase64(Codecs::ToBase64(bytes)), bytes);
        EXPECT_EQ(Codecs::Gunzip(Codecs::Gzip(bytes)), bytes);
    }
    EXPECT_EQ(Codecs::ToBase64("light w"), "bGlnaHQgdw==");
    // These have a wrong length, too much padding, padding before a letter, or a blank inside.
    for (const char* wrong : {"abc", "a===", "ab=c", "ab c", "====", "ab\n="})
        EXPECT_EQ(Codecs::FromBase64(wrong), std::nullopt) << wrong;
    for (const char* wrong : {"a", "0g", "0x"}) EXPECT_EQ(Codecs::FromHex(wrong), std::nullopt) << wrong;

    const std::string packed = Codecs::Gzip(std::string(1 << 20, 'x'));
    // The packed data is intact here, and only the limit refuses it.
    EXPECT_EQ(Codecs::Gunzip(packed, 1000), std::nullopt);
    // Half a stream unpacks without an error at first but never reaches its end.
    EXPECT_EQ(Codecs::Gunzip(packed.substr(0, packed.size() / 2)), std::nullopt);
    EXPECT_EQ(Codecs::Gunzip("no gzip"), std::nullopt);
    EXPECT_EQ(Codecs::Gunzip(""), std::nullopt);
}
