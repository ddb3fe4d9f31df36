#include "runtime/Files.h"

#include <fcntl.h>
#include <fnmatch.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <system_error>

#include "base/Log.h"

namespace {

using Files::Path;

template <class Iterator>
std::vector<Path> ListAll(const Path& folder, const std::string& pattern,
                          bool (*isWanted)(const std::filesystem::directory_entry&)) {
    std::vector<Path> found;
    std::error_code error;
    for (Iterator entry(folder, std::filesystem::directory_options::skip_permission_denied, error), end;
         !error && entry != end; entry.increment(error)) {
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
    return DateTime::FromUnixSeconds(time.tv_sec) + TimeSpan{time.tv_nsec / 100};
}

bool Flush(const Path& path) {
    const int handle = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    const bool isFlushed = handle >= 0 && fsync(handle) == 0;
    if (handle >= 0) close(handle);
    return isFlushed;
}

struct statx GetFacts(const Path& file) {
    struct statx facts{};
    if (statx(AT_FDCWD, file.c_str(), 0, STATX_MTIME | STATX_BTIME, &facts) != 0) return {};
    return facts;
}

}  // namespace

std::optional<std::string> Files::Read(const Path& file) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(file, error)) return std::nullopt;
    std::ifstream stream(file, std::ios::binary);
    std::string content(std::istreambuf_iterator<char>(stream), {});
    if (!stream.is_open() || stream.bad()) return std::nullopt;
    return content;
}

bool Files::Write(const Path& file, std::string_view content, bool isFlushed) {
    const Path fresh = file.parent_path() / ("." + file.filename().string() + ".new");
    std::error_code error;
    std::filesystem::create_directories(file.parent_path(), error);
    {
        std::ofstream stream(fresh, std::ios::binary);
        stream.write(content.data(), static_cast<std::streamsize>(content.size()));
        stream.close();
        const bool isWritten = stream && (!isFlushed || Flush(fresh));
        error = isWritten ? std::error_code() : std::make_error_code(std::errc::io_error);
    }
    if (!error) std::filesystem::rename(fresh, file, error);
    if (!error && isFlushed) Flush(file.parent_path());  // the new name
    if (!error) return true;
    Log::Error("'{}' can't be written: {}", file.string(), error.message());
    std::filesystem::remove(fresh, error);
    return false;
}

bool Files::Delete(const Path& path) {
    std::error_code error;
    std::filesystem::remove_all(path, error);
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
    if (facts.stx_mask & STATX_BTIME) return ToDate(facts.stx_btime);
    return facts.stx_mask & STATX_MTIME ? ToDate(facts.stx_mtime) : DateTime();
}

DateTime Files::LastWriteTime(const Path& file) {
    const struct statx facts = GetFacts(file);
    return facts.stx_mask & STATX_MTIME ? ToDate(facts.stx_mtime) : DateTime();
}
