#include "engine/audio/AudioClip.h"

#include <algorithm>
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

constexpr float longest = 6;  // seconds of a sound that is kept for the next time

std::shared_ptr<Asset> MakeClip(std::string_view) { return std::make_shared<AudioClip>(); }

Recording ReadFile(const std::string& file) {
    try {
        const auto bytes = Resources::LoadBytes(file);
        if (!bytes) Fail("there is no such file");
        return ReadWave(*bytes);
    } catch (const std::exception& error) {
        Log::Error("{}: {}", file, error.what());
        return {};
    }
}

}  // namespace

Recording ReadWave(std::string_view bytes) {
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
            Recording recording{format.sampleRate, format.channels, std::vector<std::int16_t>(content.size() / 2)};
            std::memcpy(recording.samples.data(), content.data(), content.size());
            return recording;
        }
        if (size % 2 == 1 && file.Left() > 0) file.Take(1, "a part");
    }
    Fail("there is no sound in this file");
}

void Recording::ReadBefore(int frame, std::span<float> into) const {
    const int first = frame - static_cast<int>(into.size());
    for (int i = 0; i < static_cast<int>(into.size()); ++i) {
        const int place = first + i;
        const bool exists = place >= 0 && place < Frames();
        into[static_cast<std::size_t>(i)] =
            exists ? static_cast<float>(samples[static_cast<std::size_t>(place * channels)]) / 32768 : 0;
    }
}

void AudioClip::Describe(Description<AudioClip>& type) {
    type.Extends<Asset>().With(FileFormat{".wav", &MakeClip, true});
}

AudioClip::AudioClip(Recording recording)
    : facts{{recording.sampleRate, recording.Frames()}}, kept(std::make_shared<Recording>(std::move(recording))) {
    open = kept;
}

std::shared_ptr<const Recording> AudioClip::Open() const {
    if (auto recording = open.lock()) return recording;
    auto recording = std::make_shared<Recording>(ReadFile(Path() + ".wav"));
    facts = {recording->sampleRate, recording->Frames()};
    if (Length() <= longest) kept = recording;
    open = recording;
    return recording;
}

const AudioClip::Facts& AudioClip::Known() const {
    if (!facts) Open();
    return *facts;
}
