#include "engine/audio/AudioClip.h"

#include <fcntl.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <mutex>
#include <string_view>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/assets/Resources.h"

namespace {

constexpr int longestInMemory = 6, longest = 3600;  // seconds

std::shared_ptr<Asset> MakeClip(std::string_view) { return std::make_shared<AudioClip>(); }

}  // namespace

// A file that is decoded as it is read. Who looks at what was just heard, or goes back a little, finds it still there.
class Recording::File {
public:
    explicit File(const std::filesystem::path& path) : File() {
        std::FILE* const file = std::fopen(path.c_str(), "rbe");
        if (!file) Fail("{}", std::strerror(errno));
        if (ov_open_callbacks(file, &vorbis, nullptr, 0, OV_CALLBACKS_DEFAULT) != 0) {
            std::fclose(file);
            Fail("this is no Ogg file with Vorbis");
        }
        const vorbis_info& info = *ov_info(&vorbis, -1);
        const ogg_int64_t total = ov_pcm_total(&vorbis, -1);
        if (ov_streams(&vorbis) != 1) Fail("there are several sounds in this file");
        if (info.channels > 2) Fail("a sound has 1 or 2 channels, not {}", info.channels);
        if (info.rate < 4000 || info.rate > 192000) Fail("{} samples a second are not possible", info.rate);
        if (total <= 0 || total > longest * info.rate) Fail("a sound of {} samples is not possible", total);
        channels = static_cast<std::size_t>(info.channels);
        sampleRate = static_cast<int>(info.rate);
        frames = static_cast<int>(total);
        ::posix_fadvise(::fileno(file), 0, 0, POSIX_FADV_WILLNEED);
    }
    ~File() { ov_clear(&vorbis); }
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    std::size_t channels = 0;
    int sampleRate = 0, frames = 0;

    // Fills `into` with whole frames, of which none may lie behind the end. Frames that can't be decoded keep their
    // values.
    void Read(int frame, std::span<std::int16_t> into) {
        const std::scoped_lock held(lock);
        if (frame < start || frame > End() + nearby) {
            decoded.clear();
            start = frame;
            if (ov_pcm_seek(&vorbis, frame) != 0) return;
        }
        while (!into.empty()) {
            while (End() <= frame) {
                if (!Decode()) return;
            }
            const std::size_t from = static_cast<std::size_t>(frame - start) * channels;
            const std::size_t count = std::min(into.size(), decoded.size() - from);
            std::copy_n(&decoded[from], count, into.begin());
            into = into.subspan(count);
            frame += static_cast<int>(count / channels);
        }
    }

private:
    File() = default;

    static constexpr int nearby = 8192;  // so many frames are kept, and so many are rather decoded than skipped

    int End() const { return start + static_cast<int>(decoded.size() / channels); }
    bool Decode() {
        if (End() - start > 4 * nearby) {
            start = End() - nearby;
            decoded.erase(decoded.begin(), decoded.end() - static_cast<std::ptrdiff_t>(nearby * channels));
        }
        std::array<std::int16_t, 4096> next;
        long size = OV_HOLE;
        while (size == OV_HOLE)  // it goes on behind what is damaged
            size = ov_read(&vorbis, reinterpret_cast<char*>(next.data()), sizeof next, 0, 2, 1, nullptr);
        if (size <= 0) return false;
        decoded.insert(decoded.end(), next.begin(), next.begin() + size / 2);
        return true;
    }

    std::mutex lock;  // the sound device's thread reads, too
    OggVorbis_File vorbis{};
    std::vector<std::int16_t> decoded;
    int start = 0;  // the first frame that is decoded
};

namespace {

Recording OpenFile(const std::string& name) {
    try {
        const auto path = Resources::FindFile(name);
        if (!path) Fail("there is no such file");
        const auto file = std::make_shared<Recording::File>(*path);
        Recording recording{file->sampleRate, static_cast<int>(file->channels), {}, file};
        if (file->frames > longestInMemory * file->sampleRate) return recording;
        recording.samples.resize(static_cast<std::size_t>(file->frames) * file->channels);
        file->Read(0, recording.samples);
        recording.file = nullptr;
        return recording;
    } catch (const std::exception& error) {
        Log::Error("{}: {}", name, error.what());
        return {};
    }
}

}  // namespace

int Recording::Frames() const { return file ? file->frames : static_cast<int>(samples.size()) / channels; }

void Recording::Read(int frame, std::span<std::int16_t> into) const {
    const auto wanted = static_cast<std::int64_t>(into.size());
    const std::int64_t start = std::int64_t{frame} * channels, end = std::int64_t{Frames()} * channels;
    const std::int64_t first = std::clamp<std::int64_t>(start, 0, end);
    const std::int64_t last = std::clamp<std::int64_t>(start + wanted, first, end);
    std::ranges::fill(into, std::int16_t{0});
    if (first == last) return;
    const auto place = into.subspan(static_cast<std::size_t>(first - start), static_cast<std::size_t>(last - first));
    if (file)
        file->Read(static_cast<int>(first / channels), place);
    else
        std::copy(samples.begin() + first, samples.begin() + last, place.begin());
}

void AudioClip::Describe(Description<AudioClip>& type) {
    type.Extends<Asset>().With(FileFormat{".ogg", &MakeClip, true});
}

const std::shared_ptr<const Recording>& AudioClip::Open() const {
    if (!recording) recording = std::make_shared<Recording>(OpenFile(Path() + ".ogg"));
    return recording;
}
