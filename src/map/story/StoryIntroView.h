#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/audio/AudioSource.h"
#include "levelplay/screen/GameView.h"
#include "runtime/Fiber.h"
#include "ui/UILabel.h"
#include "ui/UIView.h"

// How it all began: pictures whose puppets play a scene, a level that the player plays, and a last picture. It is shown
// with the session of that level. Skipping leads from the first pictures to the level, and from there to the end. A
// player who signs in and has come further on another device is done at once.
class StoryIntroView final : public UIView {
public:
    static void Describe(Description<StoryIntroView>& type);
    enum Ending : int { Told = 0, Skipped = 1 };

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override { fiber.Start(Tell()); }
    void ViewDidDisappear() override;
    void Update() override { fiber.Step(); }

private:
    void PlayClicked() { isPlayClicked = true; }
    void SkipClicked() { isSkipped = true; }
    void ShieldPressed();
    void SignInClicked();

    static Routine SignInAndSkip(Handle<StoryIntroView> story);
    Routine Tell();
    Routine UnlessSkipped(Routine part);
    Routine Cover();

    Routine WaitForPlay();
    Routine ShowShed();
    Routine ShowGearingUp();
    Routine ShowPicture(Handle<SceneObject> picture, SoundDefinition* sceneSound, std::string text);
    Routine PlayLevel();
    void Say(const std::string& text);
    void Play(SoundDefinition& sceneSound) { sound = sceneSound.Play(); }
    void CloseLevel();

    Handle<SceneObject> shed, gearingUp, ready, shooting, foiled;  // each plays the animation of its own name
    std::vector<Handle<SkeletalAnimation>> strips;                 // of the gearing up, in their order
    Handle<SceneObject> title, playButton, signInButton, skipButton, levelSkipButton, caption;
    Handle<SceneObject> shield;  // keeps the level from being touched before it is time
    Handle<UILabel> captionText;
    Handle<AudioSource> sound;  // of the present part

    std::shared_ptr<LevelSession> session;
    Handle<GameView> level;
    bool isPlayClicked = false, isSkipped = false;
    Fiber fiber{*this};
};
