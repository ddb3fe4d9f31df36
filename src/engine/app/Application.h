#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "base/Color.h"
#include "base/Event.h"
#include "engine/scene/Scene.h"

class AudioDevice;
class Renderer;
class Window;

struct ApplicationOptions {
    std::string title;
    int width = 540, height = 960;
    bool growsWithScreen = false;       // so that the window isn't tiny on a fine one
    float widestAspect = 100;           // of screens; a wider window also shows what lies beside them
    Color surroundings = Color::black;  // where nothing is drawn
    bool isHeadless = false;            // no screen, no sound device, fixed frames
    bool paintsEachFrame = false;       // headless games otherwise paint only what somebody reads
    std::filesystem::path dataFolder;   // empty: the user's
    std::filesystem::path icon;         // a picture
};

// The running program: its window, its scene, and the loop that leads both through each frame.
class Application {
public:
    explicit Application(ApplicationOptions options);
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    static Application& Current();
    // Where the data of such a program lies. A new folder is for nobody else to read.
    static std::filesystem::path MakeDataFolder(const ApplicationOptions& options);

    // One frame: window events, the scene's steps, the picture, the end of what was destroyed. False once the program
    // ends.
    bool Frame();
    // Runs 60 frames a second until the program ends, and none while the window is minimised.
    void Run();
    void Quit() { isRunning = false; }
    // The end: a last pause, then `quitting`. Whoever owns services calls it before they go, so that all of them hear
    // of it and can still store what they know.
    void End();

    // Tells everybody that the game goes to the background or comes back, as when its window is minimised.
    void TellPaused(bool isPaused);
    // Brings the window to the front of all others, and back from the background.
    void ComeToFront();
    void ResizeScreen(int width, int height);  // as a window of that size does

    // Saves what the window shows.
    bool SavePicture(const std::string& file);

    const std::filesystem::path& DataFolder() const { return dataFolder; }
    bool IsHeadless() const { return options.isHeadless; }
    // Whether this is only a test run: headless, or with a data folder of its own. Nobody expects messages from such a
    // game later.
    bool IsTrial() const { return options.isHeadless || !options.dataFolder.empty(); }
    Scene& GetScene() { return scene; }

    Event<bool> paused;  // true: to the background, false: back
    Event<> quitting;
    Event<> ended;   // after the last save: another game may have the data now
    Event<> ticked;  // four times a second while it runs, also when it is minimised and the scene stands still
    // After each frame, with the milliseconds of work that it was for this thread. Measurements listen.
    Event<double> frameDone;

private:
    ApplicationOptions options;
    std::filesystem::path dataFolder;
    std::unique_ptr<Window> window;
    std::unique_ptr<Renderer> renderer;
    std::unique_ptr<AudioDevice> audio;
    Scene scene;
    bool isRunning = true, isPaused = false, hasEnded = false;
    double lastFrame = 0, lastTick = 0;
};
