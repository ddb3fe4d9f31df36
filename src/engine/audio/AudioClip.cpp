#include "engine/audio/AudioClip.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/assets/Resources.h"

namespace {

// The parts of a WAV file, none of which may be longer than what is left.
class WaveReader {
public:
    explicit WaveReader(std::string_view bytes) : rest(bytes) {}

    std::size_t Left() const { return rest.size(); }
    std::string_view Take(std::size_t count, const char* what) {
        if (count > rest.size()) Fail("{} should have {} bytes, and {} are left", what, count, rest.size());
        const std::string_view taken = rest.substr(0, count);
        rest.remove_prefix(count);
        return taken;
    }
    template <class Number>
    Number Read(const char* what) {
        Number number;
        std::memcpy(&number, Take(sizeof number, what).data(), sizeof number);
        return number;
    }

private:
    std::string_view rest;
};

struct Format {
    int channels = 0, sampleRate = 0;
};

Format ReadFormat(std::string_view bytes) {
    WaveReader reader(bytes);
    const auto encoding = reader.Read<std::uint16_t>("the encoding");
    const auto channels = reader.Read<std::uint16_t>("the number of channels");
    const auto sampleRate = reader.Read<std::uint32_t>("the sample rate");
    reader.Take(6, "the data rate");
    const auto bits = reader.Read<std::uint16_t>("the sample size");
    if (encoding != 1 || bits != 16)
        Fail("samples of 16 bits are needed, not of {} in the encoding {}", bits, encoding);
    if (channels < 1 || channels > 2) Fail("a sound has 1 or 2 channels, not {}", channels);
    if (sampleRate < 4000 || sampleRate > 192000) Fail("{} samples a second are not possible", sampleRate);
    return {channels, static_cast<int>(sampleRate)};
}

constexpr float longest = 6;  // seconds of a sound that is kept in memory

std::shared_ptr<Asset> MakeClip(std::string_view) { return std::make_shared<AudioClip>(); }

}  // namespace

// The part of a file that holds the sound.
struct Recording::File {
    int descriptor = -1;
    std::size_t start = 0, size = 0;  // in bytes
    explicit File(const std::filesystem::path& path) : descriptor(::open(path.c_str(), O_RDONLY | O_CLOEXEC)) {
        if (descriptor < 0) Fail("{}", std::strerror(errno));
    }
    ~File() { ::close(descriptor); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;
};

namespace {

// All bytes of a file while it is looked through; only those that are read cost memory.
class Mapping {
public:
    explicit Mapping(int descriptor) {
        struct stat facts{};
        if (::fstat(descriptor, &facts) != 0) Fail("{}", std::strerror(errno));
        size = static_cast<std::size_t>(facts.st_size);
        if (size > 0) start = ::mmap(nullptr, size, PROT_READ, MAP_PRIVATE, descriptor, 0);
        if (start == MAP_FAILED) Fail("{}", std::strerror(errno));
    }
    ~Mapping() {
        if (start) ::munmap(start, size);
    }
    Mapping(const Mapping&) = delete;
    Mapping& operator=(const Mapping&) = delete;
    std::string_view Bytes() const { return {static_cast<const char*>(start), size}; }

private:
    void* start = nullptr;
    std::size_t size = 0;
};

Recording OpenFile(const std::string& name) {
    try {
        const auto path = Resources::FindFile(name);
        if (!path) Fail("there is no such file");
        const auto file = std::make_shared<Recording::File>(*path);
        const Mapping mapping(file->descriptor);
        const Wave wave = ReadWave(mapping.Bytes());
        file->start = static_cast<std::size_t>(wave.sound.data() - mapping.Bytes().data());
        file->size = wave.sound.size();
        Recording recording{wave.sampleRate, wave.channels, {}, file};
        if (static_cast<float>(recording.Frames()) > longest * static_cast<float>(wave.sampleRate)) {
            ::posix_fadvise(file->descriptor, 0, 0, POSIX_FADV_WILLNEED);
            return recording;
        }
        recording.samples.resize(wave.sound.size() / 2);
        std::memcpy(recording.samples.data(), wave.sound.data(), wave.sound.size());
        recording.file = nullptr;
        return recording;
    } catch (const std::exception& error) {
        Log::Error("{}: {}", name, error.what());
        return {};
    }
}

}  // namespace

Wave ReadWave(std::string_view bytes) {
    WaveReader file(bytes);
    if (file.Take(4, "the beginning") != "RIFF") Fail("this is no WAV file");
    file.Take(4, "the beginning");
    if (file.Take(4, "the beginning") != "WAVE") Fail("this is no WAV file");
    Format format;
    while (file.Left() > 0) {
        const std::string_view name = file.Take(4, "the name of a part");
        const auto size = file.Read<std::uint32_t>("the size of a part");
        const std::string_view content = file.Take(size, name == "data" ? "the sound" : "a part");
        if (name == "fmt ") format = ReadFormat(content);
        if (name == "data") {
            if (!format.channels) Fail("the sound comes before its format");
            const std::size_t frameSize = 2 * static_cast<std::size_t>(format.channels);
            if (content.empty() || content.size() % frameSize != 0)
                Fail("{} bytes are no whole number of samples", content.size());
            return {format.sampleRate, format.channels, content};
        }
        if (size % 2 == 1 && file.Left() > 0) file.Take(1, "a part");
    }
    Fail("there is no sound in this file");
}

int Recording::Frames() const {
    return static_cast<int>((file ? file->size / 2 : samples.size()) / static_cast<std::size_t>(channels));
}

void Recording::Read(int frame, std::span<std::int16_t> into) const {
    const auto wanted = static_cast<std::int64_t>(into.size());
    const std::int64_t start = std::int64_t{frame} * channels, end = std::int64_t{Frames()} * channels;
    const std::int64_t first = std::clamp<std::int64_t>(start, 0, end);
    const std::int64_t last = std::clamp<std::int64_t>(start + wanted, first, end);
    std::ranges::fill(into, std::int16_t{0});
    if (first == last) return;
    std::int16_t* const place = into.data() + (first - start);
    if (!file) {
        std::copy(samples.begin() + first, samples.begin() + last, place);
        return;
    }
    // What can't be read, because somebody shortened the file meanwhile, is silent as well.
    (void)!::pread(file->descriptor, place, static_cast<std::size_t>(2 * (last - first)),
                   static_cast<off_t>(file->start) + 2 * first);
}

void AudioClip::Describe(Description<AudioClip>& type) {
    type.Extends<Asset>().With(FileFormat{".wav", &MakeClip, true});
}

const std::shared_ptr<const Recording>& AudioClip::Open() const {
    if (!recording) recording = std::make_shared<Recording>(OpenFile(Path() + ".wav"));
    return recording;
}
