// Makes textures, atlases and sounds from what was drawn and composed as text: `baker ASSETS OUTPUT`.
#include <sys/file.h>
#include <unistd.h>

#include <fcntl.h>

#include <atomic>
#include <cstdint>
#include <cstdio>
#include <mutex>
#include <set>
#include <thread>

#include "Bake.h"

namespace {

// Takes in one byte after another, so the order of the calls matters. Letters are read as
// unsigned, or those above 127 would flip the upper bits; the product wraps at 64 bits.
std::uint64_t AddToHash(std::uint64_t hash, const std::string& text) {
    for (const unsigned char letter : text) hash = (hash ^ letter) * 0x100000001B3;
    return hash;
}

// Changes with the inputs, and with this program.
std::string StampOf(const Job& job, std::uint64_t program) {
    std::uint64_t hash = AddToHash(program, job.basis);
    // The path is hashed along with the content, so renaming an input counts as a change.
    for (const auto& input : job.inputs) hash = AddToHash(AddToHash(hash, input.string()), ReadFile(input));
    return std::to_string(hash);
}

// The stamp alone isn't enough: a job whose output was deleted must run again. A missing stamp
// file reads as empty text, which equals no stamp, as a stamp has at least one digit.
bool IsDone(const Job& job, const std::filesystem::path& stampFile, const std::string& stamp) {
    for (const auto& output : job.outputs) {
        if (!std::filesystem::exists(output)) return false;
    }
    return ReadFile(stampFile) == stamp;
}

// Deletes files that no job makes any more, as the game must not find them.
void RemoveLeftovers(const Bake& bake, const std::vector<Job>& jobs) {
    std::set<std::filesystem::path> wanted;
    for (const Job& job : jobs) wanted.insert(job.outputs.begin(), job.outputs.end());
    // The files are collected first and deleted afterwards, so that the folder doesn't change
    // while it is walked through. Emptied folders stay.
    std::vector<std::filesystem::path> leftovers;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(bake.resources)) {
        if (entry.is_regular_file() && !wanted.contains(entry.path())) leftovers.push_back(entry.path());
    }
    for (const auto& file : leftovers) std::filesystem::remove(file);
}

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount != 3) {
        std::fprintf(stderr, "baker ASSETS OUTPUT\n");
        return 2;
    }
    const std::filesystem::path output = std::filesystem::absolute(arguments[2]);
    const Bake bake{std::filesystem::absolute(arguments[1]), output / "Resources"};
    const auto stamps = output / "Stamps";
    std::filesystem::create_directories(bake.resources);
    std::filesystem::create_directories(stamps);
    // Two builds may bake at the same time; the second one finds everything done.
    const int lock = open((output / "lock").c_str(), O_CREAT | O_RDWR, 0644);
    flock(lock, LOCK_EX);

    // All jobs must be known before RemoveLeftovers runs, or it would delete the files of those
    // that are still to be found.
    std::vector<Job> jobs;
    for (const auto find : {FindSoundJobs, FindMapJobs, FindAtlasJobs, FindPictureJobs, FindPromotionJobs,
                            FindPuppetJobs, FindTextJobs}) {
        for (Job& job : find(bake)) jobs.push_back(std::move(job));
    }
    RemoveLeftovers(bake, jobs);

    // Serves as the start of each job's stamp, so a baker that was built anew with changes makes
    // everything again.
    const std::uint64_t program = AddToHash(0xCBF29CE484222325, ReadFile("/proc/self/exe"));
    std::atomic<std::size_t> next = 0;
    std::atomic<int> failures = 0, made = 0;
    std::mutex printing;
    const auto work = [&] {
        // The counter hands each index to one thread only. The list of jobs no longer changes
        // here, so it is read without a lock.
        for (std::size_t i = next++; i < jobs.size(); i = next++) {
            const Job& job = jobs[i];
            std::string stampName = job.name;
            // A slash would make the stamp's name a path into a folder: "a/b" is kept as "a.b".
            for (char& letter : stampName) letter = letter == '/' ? '.' : letter;
            const auto stampFile = stamps / stampName;
            // Taken before the job runs. When an input changes meanwhile, the stored stamp is that
            // of the old content and the next build notices.
            const std::string stamp = StampOf(job, program);
            if (IsDone(job, stampFile, stamp)) continue;
            try {
                for (const auto& file : job.outputs) std::filesystem::create_directories(file.parent_path());
                std::filesystem::remove(stampFile);  // or a cut-off file would count once its inputs are as before
                job.run();
                // Written last, so a job that threw has no stamp and is tried again next time,
                // while the other jobs go on.
                WriteFile(stampFile, stamp);
                ++made;
            } catch (const std::exception& error) {
                ++failures;
                std::lock_guard guard(printing);
                std::fprintf(stderr, "%s: error: %s\n", job.name.c_str(), error.what());
            }
        }
    };
    {
        // The threads are joined where this block ends; only then are the counts below final.
        std::vector<std::jthread> threads;
        // hardware_concurrency may return 0 when the number is unknown.
        for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i) threads.emplace_back(work);
    }
    if (made > 0) std::printf("baked %d of %zu assets\n", made.load(), jobs.size());
    close(lock);
    return failures > 0 ? 1 : 0;
}
