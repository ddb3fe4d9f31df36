#include <algorithm>

#include "../Bake.h"
#include "OggFile.h"
#include "Recording.h"

namespace {

// Reads all texts into one book, so that every sound can use every instrument. A text that cannot be read becomes a
// job that fails.
std::shared_ptr<const Sound::Book> ReadBook(const Bake& bake, std::vector<Job>& failures) {
    std::vector<std::filesystem::path> files;
    for (const char* folder : {"Sounds", "Music"}) {
        if (!std::filesystem::exists(bake.assets / folder)) continue;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(bake.assets / folder)) {
            if (entry.path().extension() == ".txt") files.push_back(entry.path());
        }
    }
    std::ranges::sort(files);
    auto book = std::make_shared<Sound::Book>();
    for (const auto& file : files) {
        const std::string name = file.lexically_relative(bake.assets).string();
        try {
            book->Add(name, ReadFile(file));
        } catch (const std::exception& error) {
            failures.push_back({.name = name,
                                .run = [message = std::string(error.what())] { throw Error(message); },
                                .basis = error.what()});
        }
    }
    return book;
}

std::string BasisOf(const Sound::Book& book, const std::string& name) {
    try {
        return book.Basis(name);
    } catch (const std::exception& error) {
        return error.what();  // the job that makes the sound will report the error again
    }
}

}  // namespace

std::vector<Job> FindSoundJobs(const Bake& bake) {
    std::vector<Job> jobs;
    const auto book = ReadBook(bake, jobs);
    for (const bool isMusic : {true, false}) {  // the long ones first
        const std::string folder = isMusic ? "Music" : "Sounds";
        const float quality = isMusic ? .3f : .5f;  // near 100 kbit/s, and 200 for the sudden noises of effects
        for (const std::string& name : book->Names(isMusic)) {
            const auto file = bake.resources / folder / (name + ".ogg");
            jobs.push_back({.name = folder + "/" + name,
                            .outputs = {file},
                            .run =
                                [=] {
                                    const Sound::Stereo sound = Sound::Record(book->Read(name));
                                    WriteFile(file, Sound::ToOgg(sound.left, sound.right, Sound::sampleRate, quality));
                                },
                            .basis = BasisOf(*book, name)});
        }
    }
    return jobs;
}
