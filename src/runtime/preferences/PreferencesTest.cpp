/*
 * Tests the preferences against real files: what survives a restart, a damaged file, a failed
 * write or a killed process. The fixture opens the store on one file, and the tests stand in for a
 * restart by opening it again, which drops everything in memory. Most damage is done by rewriting
 * the file's text between a save and the next opening. How often a test saves matters, because
 * each save of an undamaged store first keeps the previous file as a copy, and repairs draw on
 * that copy.
 */
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include <gtest/gtest.h>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Text.h"
#include "engine/app/Time.h"
#include "engine/scene/Scene.h"
#include "runtime/Files.h"
#include "runtime/LocalStorage.h"

namespace {

// The default of 5 differs from the 1 and 2 that the tests save, so a 5 shows that nothing was
// read.
struct State {
    int coins = 5;
    static void Describe(auto& type) { type.Json("c", &State::coins); }
};

struct PreferencesTest : testing::Test {
    PreferencesTest() { Open(); }

    void Open() {
        VantrelPlayerPrefs::Open(file);
        // Opening resets the whole store, the secret included, so this has to follow each time.
        VantrelPlayerPrefs::SetGameSecret("00000000-0000-0000-0000-000000000000");
    }

    std::string Stored() const { return Files::Read(file).value_or(""); }
    // As older versions of the game write it.
    std::string WithoutSums() const {
        // The sum holds no space, so the last space of a line is where it starts: "hash 7 sum"
        // becomes "hash 7". The empty lines go as well, and their absence at the start tells
        // Parse() to expect no sums. The text needs a variable of its own, as the split lines
        // point into it.
        const std::string stored = Stored();
        std::string lines;
        for (const std::string_view line : Text::Split(stored, '\n'))
            if (!line.empty()) lines.append(line.substr(0, line.rfind(' '))).append("\n");
        return lines;
    }
    // Changes that weren't saved before this call are lost.
    void Change(std::string text) {
        Files::Write(file, text);
        Open();
    }

    // Both members exist before the constructor's body runs, in which opening subscribes to the
    // current scene.
    Scene scene;
    const Files::Path file = testing::TempDir() + "game/preferences";
};

}  // namespace

TEST_F(PreferencesTest, AreThereAgainAfterARestart) {
    VantrelPlayerPrefs::SetInt("int", -3);
    VantrelPlayerPrefs::SetBool("bool", true);
    VantrelPlayerPrefs::SetFloat("float", 0.1f);
    // The line break must not reach the file as it is, since an entry ends with its line.
    VantrelPlayerPrefs::SetString("text", "two\nlines");
    VantrelPlayerPrefs::SetInt("gone", 1);
    VantrelPlayerPrefs::DeleteKey("gone");
    // The next save is due at time 0 in a fresh store, so the first frame may begin it. Opening
    // waits for a write that is under way before it reads.
    scene.Frame();  // writes by itself
    Open();
    EXPECT_EQ(VantrelPlayerPrefs::GetInt("int"), -3);
    EXPECT_TRUE(VantrelPlayerPrefs::GetBool("bool"));
    // Only a stored 1 counts as true, and this is -3.
    EXPECT_FALSE(VantrelPlayerPrefs::GetBool("int"));
    EXPECT_EQ(VantrelPlayerPrefs::GetFloat("float"), 0.1f);
    EXPECT_EQ(VantrelPlayerPrefs::GetString("text"), "two\nlines");
    EXPECT_EQ(VantrelPlayerPrefs::GetInt("gone", 7), 7);
    // Names are stored as hashes.
    EXPECT_EQ(Stored().find("text"), std::string::npos);
}

TEST_F(PreferencesTest, SignedTextsCannotBeChanged) {
    PlayerPrefsSignedString slot("Shop", "State");
    slot.Save("{}");
    VantrelPlayerPrefs::Save();
    EXPECT_EQ(
        WithoutSums(),
        "f5c02e2cb375c642d83ea0f8cdd6ed2e \"{}5212581972bd5f917af5c5d52e90a81a556d0180ef189910c1a5242771d34d8c\"\n");
    EXPECT_EQ(slot.Load(), "{}");

    Log::Capture log;
    std::string changed = Stored();
    // Breaks both the sum of the line and the signature. The hash in front is hexadecimal, so the
    // first brace belongs to the value.
    changed[changed.find('{')] = '[';
    Change(changed);
    // Opened without the fixture, the store has no secret, and Sign() throws.
    VantrelPlayerPrefs::Open(file);
    EXPECT_THROW(slot.Load(), Error) << "it can't be judged before the secret is known";
    Open();
    EXPECT_TRUE(slot.Exists());
    // With no older entry to take its place, the changed one is deleted by this very call, as the
    // next line shows.
    EXPECT_EQ(slot.Load(), "");
    EXPECT_FALSE(slot.Exists());
}

TEST_F(PreferencesTest, KeepSignedTextsWhateverTheirBytes) {
    // Ends in the middle of a UTF-8 sequence. The text is mended before it is signed; otherwise
    // the signature wouldn't match what is read back.
    VantrelPlayerPrefs::SetSignedString("name", "J\xC3");
    // Opening has subscribed Save() to this event.
    scene.saving.Raise();
    Open();
    EXPECT_EQ(VantrelPlayerPrefs::GetSignedString("name"), "J\uFFFD");
}

TEST_F(PreferencesTest, ADamagedEntryTakesNoOtherWithIt) {
    LocalStorageJSONObject<State> first("a", "1"), second("b", "2");
    first.Save({1});
    second.Save({2});
    VantrelPlayerPrefs::Save();
    Log::Capture log;
    // Of the 50 characters, 35 are the two line breaks, the last sum and its space; the other 15
    // cut into the value of the last entry.
    Change("nonsense\n" + Stored().substr(0, Stored().size() - 50));
    EXPECT_NE(log.Text().find("is damaged"), std::string::npos);
    // Entries are sorted by hash, so either may be the last. If the second is lost, this is 1 + 5
    // = 5 + 1; if the first is, 5 + 2 = 5 + 2.
    EXPECT_EQ(first.Load().coins + second.Load().coins, 5 + (first.Exists() ? 1 : 2));
    EXPECT_EQ((LocalStorageJSONObject<State>("c", "3").Load().coins), 5);
}

TEST_F(PreferencesTest, TheLastGoodFileMendsADamagedOne) {
    LocalStorageJSONObject<State> first("a", "1"), second("b", "2");
    first.Save({1});
    second.Save({2});
    VantrelPlayerPrefs::Save();
    // Without a change Save() writes nothing, and it takes a second write to keep the first file
    // as the copy.
    VantrelPlayerPrefs::SetInt("later", 1);
    VantrelPlayerPrefs::Save();
    const std::string whole = Stored();
    Log::Capture log;
    std::string flipped = whole;
    // The text searched for is six characters long, so this replaces the digit right behind it.
    flipped.replace(whole.find("\\\"c\\\":") + 6, 1, "7");
    for (const std::string& damaged : {whole.substr(0, whole.size() / 3), std::string(), flipped}) {
        Change(damaged);
        VantrelPlayerPrefs::SetInt("unrelated", 1);
        VantrelPlayerPrefs::Save();  // saved before anybody has noticed the damage
        EXPECT_EQ(first.Load().coins, 1);
        EXPECT_EQ(second.Load().coins, 2);
        VantrelPlayerPrefs::Save();
        // This second save keeps the mended file as the copy, on which the next round depends.
        VantrelPlayerPrefs::SetInt("unrelated", 2);
        VantrelPlayerPrefs::Save();
    }
    Files::Delete(file);
    Open();
    EXPECT_EQ(second.Load().coins, 2) << "the copy is left";
    // The copy still holds both entries. A store without entries is written as two line breaks,
    // though, which Parse() takes for a whole file, so nothing is filled in from the copy.
    VantrelPlayerPrefs::DeleteAll();
    VantrelPlayerPrefs::Save();
    Open();
    EXPECT_FALSE(first.Exists()) << "what was deleted must not come back";
}

TEST_F(PreferencesTest, ADamagedFileNeverReplacesTheLastGoodOne) {
    VantrelPlayerPrefs::SetSignedString("level", "7");
    VantrelPlayerPrefs::Save();
    VantrelPlayerPrefs::SetInt("later", 1);
    VantrelPlayerPrefs::Save();
    const std::string whole = Stored();
    std::string flipped = whole;
    flipped[whole.find("\"7") + 1] = '8';
    Log::Capture log;
    const Files::Path obstacle = file.parent_path() / ".preferences.new";
    for (const std::string& damaged : {std::string(), flipped}) {
        Change(damaged);
        EXPECT_EQ(VantrelPlayerPrefs::GetSignedString("level"), "7");
        Files::Write(obstacle / "below", "");  // nothing can be written now
        // The damaged file must not be kept as the copy before this write fails, or the 7 would be
        // gone from both.
        VantrelPlayerPrefs::Save();
        EXPECT_FALSE(VantrelPlayerPrefs::CanSave());
        Files::Delete(obstacle);
        Open();
        EXPECT_EQ(VantrelPlayerPrefs::GetSignedString("level"), "7");
    }
}

// Whatever is wrong with one of the two files, each entry is there as it was saved last, or once before.
TEST_F(PreferencesTest, NoDamageTakesAnEntryAway) {
    const auto save = [](int state) {
        VantrelPlayerPrefs::SetSignedString("coins", std::to_string(state));
        VantrelPlayerPrefs::SetInt("level", state);
        VantrelPlayerPrefs::SetString("name", "Ann " + std::to_string(state));
        VantrelPlayerPrefs::Save();
    };
    const Files::Path copy = file.string() + ".last";
    save(1);
    const std::string first = Stored();
    save(2);
    const std::string second = Stored();
    Log::Capture log;
    // Reads the entries after two more saves, as those of a player who returns late.
    const auto read = [&](const std::string& stored, const std::string& before) {
        // Written before Change(), which opens the store and thereby reads both files.
        Files::Write(copy, before);
        Change(stored);
        // The first save writes the mended entries, the second makes that file the copy. An entry
        // that was only borrowed from the old copy would be lost by then.
        for (int i = 0; i < 2; ++i) {
            VantrelPlayerPrefs::SetInt("later", i);
            VantrelPlayerPrefs::Save();
        }
        Open();
        return fmt::format("{} {} {}", VantrelPlayerPrefs::GetSignedString("coins"),
                           VantrelPlayerPrefs::GetInt("level"), VantrelPlayerPrefs::GetString("name"));
    };
    const auto isOneOfBoth = [](std::string_view entries) {
        // Entries such as "2 1 Ann 2" may mix both states. A missing number would read as 0 and a
        // missing text would change the length, so neither passes.
        return entries.size() == 9 && entries.substr(4, 4) == "Ann " &&
               entries.find_first_not_of("12 An") == std::string::npos;
    };
    for (std::size_t i = 0; i < second.size(); i += 5) {
        std::string flipped = second;
        // The bit is i % 7, so 0, 5, 3, 1 and so on. The highest bit is never touched, and the
        // text stays ASCII.
        flipped[i] ^= static_cast<char>(1 << i % 7);
        const std::string entries = read(flipped, first);
        EXPECT_TRUE(isOneOfBoth(entries)) << entries << " after\n" << flipped;
    }
    // Cuts behind a line break, so each line left has a correct sum, and only the missing empty
    // line at the end gives the loss away.
    for (std::size_t end = 0; end != std::string::npos; end = second.find('\n', end + 1))
        EXPECT_TRUE(isOneOfBoth(read(second.substr(0, end + 1), first))) << "cut off after " << end;
    const auto without = [](std::string text, std::string_view part) { return text.erase(text.find(part), 1); };
    EXPECT_EQ(read(second, ""), "2 2 Ann 2");
    // Loses the "A" of the newer name, whose sum then fails, and the older file's first line
    // break, without which its sums aren't checked.
    EXPECT_TRUE(isOneOfBoth(read(without(second, "Ann"), without(first, "\n")))) << "both are damaged";
}

TEST_F(PreferencesTest, AnOlderVersionMayWriteTheFileMeanwhile) {
    VantrelPlayerPrefs::SetInt("level", 1);
    VantrelPlayerPrefs::SetInt("gone", 1);
    VantrelPlayerPrefs::Save();
    VantrelPlayerPrefs::SetInt("level", 2);
    VantrelPlayerPrefs::DeleteKey("gone");
    VantrelPlayerPrefs::Save();
    // Without its first line, a file is read as such a version reads it, or one that was changed by hand.
    for (const std::string& text : {WithoutSums(), Stored().substr(1)}) {
        // Both texts count as whole, so the copy, which still has "gone", isn't consulted.
        Change(text);
        EXPECT_EQ(VantrelPlayerPrefs::GetInt("level"), 2);
        EXPECT_FALSE(VantrelPlayerPrefs::HasKey("gone")) << "what was deleted must not come back";
    }
}

TEST_F(PreferencesTest, AFileThatCannotBeReadStaysAsItIs) {
    VantrelPlayerPrefs::SetInt("level", 7);
    VantrelPlayerPrefs::Save();
    const std::string whole = Stored();
    // With the folder open to everyone, its permissions can't be what keeps the file from being
    // replaced.
    std::filesystem::permissions(file.parent_path(), std::filesystem::perms::all);
    std::filesystem::permissions(file, std::filesystem::perms::none);
    const uid_t user = geteuid();
    if (user == 0) ASSERT_EQ(seteuid(65534), 0);  // root may read everything
    Log::Capture log;
    Open();
    EXPECT_FALSE(VantrelPlayerPrefs::CanSave());
    VantrelPlayerPrefs::SetInt("level", 1);
    // Tries both ways to save, by the frame and by the call. Neither may write, as the store has
    // let go of its file.
    scene.Frame();
    VantrelPlayerPrefs::Save();
    if (user == 0) ASSERT_EQ(seteuid(user), 0);
    std::filesystem::permissions(file, std::filesystem::perms::owner_all);
    EXPECT_EQ(Stored(), whole);
    EXPECT_NE(log.Text().find("Permission denied"), std::string::npos);
}

TEST_F(PreferencesTest, AreSavedOnceThatIsPossibleAgain) {
    Log::Capture log;
    Files::Write(file.parent_path(), "a file in the place of the folder");
    VantrelPlayerPrefs::SetInt("level", 7);
    VantrelPlayerPrefs::Save();
    EXPECT_FALSE(VantrelPlayerPrefs::CanSave());
    Files::Delete(file.parent_path());
    // Needs no new change: the failed write has marked the store as changed again. The delay after
    // a failure holds back only the saving by frames.
    VantrelPlayerPrefs::Save();
    EXPECT_TRUE(VantrelPlayerPrefs::CanSave());
    Open();
    EXPECT_EQ(VantrelPlayerPrefs::GetInt("level"), 7);
}

TEST_F(PreferencesTest, AKilledGameLeavesTheOldStateOrTheNewOne) {
    for (int round = 0; round < 5; ++round) {
        int news[2];
        ASSERT_EQ(pipe(news), 0);
        const pid_t game = fork();
        if (game == 0) {
            for (int i = 0;; ++i) {
                VantrelPlayerPrefs::SetInt("first", i);
                // A long text keeps the write busy, and its letter tells the state: 27 gives "b".
                VantrelPlayerPrefs::SetString("long", std::string(200000, static_cast<char>('a' + i % 26)));
                VantrelPlayerPrefs::SetInt("last", i);
                VantrelPlayerPrefs::Save();
                // One byte for each saved state. The child leaves this loop only by _exit() or by
                // being killed, so it never runs the checks below.
                if (write(news[1], "", 1) != 1) _exit(1);
            }
        }
        // The parent hears that some states were saved. It kills the child while that is writing the next one.
        close(news[1]);
        char ignored;
        // Round 0 waits for one saved state, round 4 for five. If the child ends early, the read
        // gives 0 and the test fails instead of hanging.
        for (int i = 0; i <= round; ++i) ASSERT_EQ(read(news[0], &ignored, 1), 1);
        kill(game, SIGKILL);
        // The child must be gone before the file is opened, or it might still be writing.
        waitpid(game, nullptr, 0);
        close(news[0]);
        Open();
        const int saved = VantrelPlayerPrefs::GetInt("first", -1);
        EXPECT_GE(saved, 0);
        // The defaults -1 and -2 differ, so two missing entries don't pass for equal ones.
        EXPECT_EQ(VantrelPlayerPrefs::GetInt("last", -2), saved);
        EXPECT_EQ(VantrelPlayerPrefs::GetString("long"), std::string(200000, static_cast<char>('a' + saved % 26)));
    }
}
