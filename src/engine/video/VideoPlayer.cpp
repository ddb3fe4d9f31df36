#include "engine/video/VideoPlayer.h"

#include <dlfcn.h>

#include <algorithm>
#include <chrono>
#include <utility>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/NeedsComponent.h"
#include "engine/scene/SceneObject.h"
#include "engine/video/VideoFile.h"

namespace {

using Opener = decltype(&OpenVideo);

// Loads the module that reads films, which stays until the program ends. Null when it or one of its libraries is
// missing.
Opener LoadModule() {
    const auto file = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "video.so";
    void* const module = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!module) Log::Info("there are no films: {}", dlerror());
    return module ? reinterpret_cast<Opener>(dlsym(module, "OpenVideo")) : nullptr;
}

// The module is loaded on another thread, because that takes longer than a frame.
const std::shared_future<Opener>& Module() {
    static const std::shared_future<Opener> module = std::async(std::launch::async, &LoadModule).share();
    return module;
}

template <class Future>
bool IsThere(const Future& future) {
    if (Time::HasFixedFrames()) future.wait();  // every run is the same
    return future.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

}  // namespace

VideoPlayer::VideoPlayer() = default;
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::Describe(Description<VideoPlayer>& type) {
    type.Extends<Component>().With(NeedsComponent{&TypeOf<AudioSource>()});
}

// As long as it is still being loaded, nobody has a film yet.
bool VideoPlayer::CanPlay() { return !IsThere(Module()) || Module().get(); }

void VideoPlayer::Prepare(std::filesystem::path file) {
    Stop();
    film = nullptr;
    opening = std::async(std::launch::async, [file = std::move(file)] {
        const Opener open = Module().get();
        if (!open) Fail("this computer has no libraries for films");
        Opened opened{std::unique_ptr<VideoFile>(open(file)), {}};
        // The first picture is drawn here, on another thread, because that takes longer than a frame, too.
        opened.picture.resize(4 * static_cast<std::size_t>(opened.film->width * opened.film->height));
        opened.film->Draw(opened.picture);
        return opened;
    });
}

void VideoPlayer::Play() {
    if (!film || isPlaying) return;
    isPlaying = true;
    if (film->sound.empty()) return;
    auto& source = Owner().Need<AudioSource>();
    source.SetClip(std::make_shared<AudioClip>(Recording{VideoFile::soundRate, 2, std::move(film->sound)}));
    source.SetVolume(isSilent ? 0 : 1);
    source.Play();
    sound = &source;
}

void VideoPlayer::Stop() {
    if (!std::exchange(isPlaying, false)) return;
    if (sound) sound->Stop();
}

float VideoPlayer::Length() const { return film ? static_cast<float>(film->frameCount / film->frameRate) : 0; }
int VideoPlayer::Frame() const { return film ? static_cast<int>(seconds * film->frameRate) : -1; }

void VideoPlayer::Update() {
    std::string problem;
    try {
        if (opening.valid() && IsThere(opening)) Open();
        if (isPlaying) GoOn();
    } catch (const std::exception& error) {
        problem = error.what();
    }
    if (!problem.empty()) {
        Stop();
        film = nullptr;
        failed.Raise(problem);
    } else if (isPlaying && seconds >= Length()) {
        Stop();
        ended.Raise();
    }
}

void VideoPlayer::Open() {
    Opened opened = opening.get();
    film = std::move(opened.film);
    seconds = 0;
    picture->SetPixels(film->width, film->height, std::move(opened.picture));
}

// Moves the film on. If it has sound, the picture follows the sound.
void VideoPlayer::GoOn() {
    if (sound && sound->IsPlaying())
        seconds = std::max<double>(seconds, sound->Seconds());
    else
        seconds += Time::UnscaledDelta();
    if (film->GoTo(seconds)) film->Draw(picture->EditPixels());
}
