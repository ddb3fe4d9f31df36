#pragma once

#include <filesystem>
#include <future>
#include <memory>
#include <string>

#include "base/Event.h"
#include "engine/render/Texture.h"
#include "engine/scene/Component.h"

class AudioSource;
class VideoFile;

// Plays a film once: an MP4 file of at most two minutes. Its picture is a texture, for whoever wants to show it.
class VideoPlayer : public Component {
public:
    static void Describe(Description<VideoPlayer>& type);

    VideoPlayer();
    ~VideoPlayer() override;

    // False on a computer that lacks what films need. Nothing of that is loaded before somebody asks.
    static bool CanPlay();

    // Opens it beside the game. That always ends: then it is prepared, or `failed` tells what is wrong.
    void Prepare(std::filesystem::path file);
    bool IsPrepared() const { return film != nullptr; }
    void Play();
    void Stop();  // for good
    bool IsPlaying() const { return isPlaying; }

    const std::shared_ptr<Texture>& Picture() const { return picture; }  // of the film's size, once it is prepared
    float Seconds() const { return static_cast<float>(seconds); }        // how many seconds have been played
    float Length() const;
    int Frame() const;

    bool isSilent = false;  // before it plays

    // Each at most once, and never both.
    Event<> ended;
    Event<std::string> failed;

protected:
    void Update() override;
    void Destroyed() override { Stop(); }

private:
    struct Opened {
        std::unique_ptr<VideoFile> film;
        std::vector<std::uint8_t> picture;
    };
    void Open();
    void GoOn();

    std::future<Opened> opening;
    std::unique_ptr<VideoFile> film;
    std::shared_ptr<Texture> picture = std::make_shared<Texture>();
    Handle<AudioSource> sound;
    bool isPlaying = false;
    double seconds = 0;
};
