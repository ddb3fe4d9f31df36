/*
 * Reads, writes, lists and deletes files and reports failures by return values: nullopt, false, an
 * empty or shorter list, or a default DateTime. Write and Keep prepare the new file beside its
 * target under a hidden name and then rename it, so the target is either the old file or the
 * complete new one. Keep relies on this, since its copy may share its content with the original.
 * The helpers pass on error codes, and Read and Write turn them into log entries.
 */
#include "runtime/Files.h"

#include <fcntl.h>
#include <fnmatch.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <system_error>

#include "base/Log.h"

namespace {

using Files::Path;

// Walks the folder and keeps entries that have the wanted kind and whose own name fits the
// pattern. Names of subfolders don't limit the descent. An error ends the walk with what was found
// so far, so a missing folder gives an empty list. The result is sorted because the system gives
// no fixed order.
template <class Iterator>
std::vector<Path> ListAll(const Path& folder, const std::string& pattern,
                          bool (*isWanted)(const std::filesystem::directory_entry&)) {
    std::vector<Path> found;
    std::error_code error;
    for (Iterator entry(folder, std::filesystem::directory_options::skip_permission_denied, error), end;
         !error && entry != end; entry.increment(error)) {
        // With FNM_PERIOD a leading dot must be in the pattern itself, so "*" passes over the
        // hidden ".a.json.new" of an unfinished Write.
        if (isWanted(*entry) && fnmatch(pattern.c_str(), entry->path().filename().c_str(), FNM_PERIOD) == 0)
            found.push_back(entry->path());
    }
    std::ranges::sort(found);
    return found;
}

bool IsFile(const std::filesystem::directory_entry& entry) {
    std::error_code error;
    return entry.is_regular_file(error);
}
bool IsFolder(const std::filesystem::directory_entry& entry) {
    std::error_code error;
    return entry.is_directory(error);
}

DateTime ToDate(const struct statx_timestamp& time) {
    // Nanoseconds are passed on in units of 100, so 1500 of them become 15.
    return DateTime::FromUnixSeconds(time.tv_sec) + TimeSpan{time.tv_nsec / 100};
}

// The error that the last call to the system has reported.
std::error_code LastError() { return {errno, std::generic_category()}; }

// Owns a descriptor and closes it at the end of the scope. A negative number stands for a failed
// open and isn't closed. Copies are forbidden because both would close the same number.
struct OpenFile {
    explicit OpenFile(int number) : number(number) {}
    ~OpenFile() {
        if (number >= 0) close(number);
    }
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;
    const int number;
};

// Opening for reading is enough for fsync and also works for a folder, which Write needs. The
// error is taken from errno before the handle closes, so close can't replace it.
std::error_code Flush(const Path& path) {
    const OpenFile handle(open(path.c_str(), O_RDONLY | O_CLOEXEC));
    return handle.number >= 0 && fsync(handle.number) == 0 ? std::error_code() : LastError();
}

std::error_code ReadAll(const Path& file, std::string& content) {
    const OpenFile handle(open(file.c_str(), O_RDONLY | O_CLOEXEC));
    if (handle.number < 0) return LastError();
    char part[16384];
    for (;;) {
        const ssize_t count = read(handle.number, part, sizeof part);
        if (count < 0 && errno != EINTR) return LastError();
        if (count == 0) return {};
        // A read may bring less than was asked for, and only a count of zero is the end. After
        // EINTR the count is -1, no branch applies and the loop reads again.
        if (count > 0) content.append(part, static_cast<std::size_t>(count));
    }
}

std::error_code WriteAll(const Path& file, std::string_view content) {
    const OpenFile handle(open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644));
    if (handle.number < 0) return LastError();
    while (!content.empty()) {
        const ssize_t count = write(handle.number, content.data(), content.size());
        if (count < 0 && errno != EINTR) return LastError();
        // The system may take only a part, so the rest is offered again. An interrupted write
        // leaves content as it is and is repeated.
        if (count > 0) content.remove_prefix(static_cast<std::size_t>(count));
    }
    return {};
}

// On failure the facts are all zero, also stx_mask, so the callers find no valid time in them.
struct statx GetFacts(const Path& file) {
    struct statx facts{};
    if (statx(AT_FDCWD, file.c_str(), 0, STATX_MTIME | STATX_BTIME, &facts) != 0) return {};
    return facts;
}

}  // namespace

// A link isn't followed, so one with a missing target exists too. Errors other than "not found"
// also count as existing.
bool Files::Exists(const Path& path) {
    std::error_code error;
    return std::filesystem::symlink_status(path, error).type() != std::filesystem::file_type::not_found;
}

std::optional<std::string> Files::Read(const Path& file) {
    std::string content;
    const std::error_code error = ReadAll(file, content);
    if (!error) return content;
    // A missing file is an ordinary answer and isn't logged.
    if (error != std::errc::no_such_file_or_directory)
        Log::Warning("'{}' can't be read: {}", file.string(), error.message());
    return std::nullopt;
}

bool Files::Write(const Path& file, std::string_view content, bool isFlushed) {
    // "a.json" is prepared as ".a.json.new" in the same folder, because a rename can't cross file
    // systems.
    const Path fresh = file.parent_path() / ("." + file.filename().string() + ".new");
    std::error_code error, ignored;
    std::filesystem::create_directories(file.parent_path(), error);
    if (!error) error = WriteAll(fresh, content);
    // The content must reach the disk before the rename. Otherwise a power failure could leave the
    // final name on an incomplete file.
    if (!error && isFlushed) error = Flush(fresh);
    if (!error) std::filesystem::rename(fresh, file, error);
    if (!error && isFlushed) Flush(file.parent_path());  // the new name
    if (!error) return true;
    Log::Error("'{}' can't be written: {}", file.string(), error.message());
    std::filesystem::remove(fresh, ignored);
    return false;
}

bool Files::Keep(const Path& file, const Path& copy) {
    const Path fresh = copy.parent_path() / ("." + copy.filename().string() + ".new");
    std::error_code error;
    // A leftover from an earlier run would make the link and the copy fail. The outcome of this
    // removal doesn't matter, as the next call sets error anew.
    std::filesystem::remove(fresh, error);
    std::filesystem::create_hard_link(file, fresh, error);
    // Some file systems don't allow a second name for a file, so it is copied.
    if (error) std::filesystem::copy_file(file, fresh, error);
    if (!error) std::filesystem::rename(fresh, copy, error);
    return !error;
}

bool Files::Delete(const Path& path) {
    std::error_code error;
    std::filesystem::remove_all(path, error);
    // What counts is that nothing is left, so a path that was never there gives true.
    return !std::filesystem::exists(std::filesystem::symlink_status(path, error));
}

std::vector<Path> Files::List(const Path& folder, const std::string& pattern, bool withSubfolders) {
    if (withSubfolders) return ListAll<std::filesystem::recursive_directory_iterator>(folder, pattern, IsFile);
    return ListAll<std::filesystem::directory_iterator>(folder, pattern, IsFile);
}

std::vector<Path> Files::ListFolders(const Path& folder, const std::string& pattern) {
    return ListAll<std::filesystem::directory_iterator>(folder, pattern, IsFolder);
}

DateTime Files::CreationTime(const Path& file) {
    const struct statx facts = GetFacts(file);
    // Not every file system records a creation time, and the last write time then stands in for
    // it.
    if (facts.stx_mask & STATX_BTIME) return ToDate(facts.stx_btime);
    return facts.stx_mask & STATX_MTIME ? ToDate(facts.stx_mtime) : DateTime();
}

DateTime Files::LastWriteTime(const Path& file) {
    const struct statx facts = GetFacts(file);
    return facts.stx_mask & STATX_MTIME ? ToDate(facts.stx_mtime) : DateTime();
}
