#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Curve.h"
#include "engine/scene/SceneObject.h"

// Plays clips that a template holds: curves for the places, sizes, turns and opacity of its objects.
//
//   <ClipAnimation>
//     <clips name="Appear"><tracks target="@Title" channel="Y" curve="0 -80; 0.3 0"/><tracks target="@Title"
//     channel="Alpha" .../>
//
// Places and turns are added to those that the object has, so that a layout may move it meanwhile; the rest is
// absolute.
class ClipAnimation : public Component {
public:
    enum class Channel { X, Y, Z, Angle, Scale, ScaleX, ScaleY, Alpha, Active };
    struct Track {
        static void Describe(Description<Track>& type);
        void Show(float time);

        Handle<SceneObject> target;
        Channel channel = Channel::Y;
        Curve curve;
        float added = 0;
    };
    struct Clip {
        static void Describe(Description<Clip>& type);
        float Length() const;

        std::string name;
        bool loop = false;
        std::vector<Track> tracks;
    };
    static void Describe(Description<ClipAnimation>& type);

    // Without a name the first clip is meant.
    void Play(std::string_view name = {});
    void Stop() { playing = nullptr; }  // everything stays where it is
    bool IsPlaying() const { return playing != nullptr; }
    // Shows the clip as it is at a time, without playing it.
    void Sample(float time, std::string_view name = {});
    float Length(std::string_view name = {}) const;

protected:
    void Started() override;
    void Update() override;

private:
    const Clip* Find(std::string_view name) const;
    static void Show(Clip& clip, float time);

    std::vector<Clip> clips;
    bool playOnStart = false;
    Clip* playing = nullptr;
    float time = 0;
};
