#include "engine/app/Application.h"

#include <malloc.h>
#include <pwd.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <ctime>
#include <thread>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/app/Inspector.h"
#include "engine/app/Logout.h"
#include "engine/app/Time.h"
#include "engine/app/Window.h"
#include "engine/audio/AudioDevice.h"
#include "engine/input/Input.h"
#include "engine/net/HttpClient.h"
#include "engine/render/Renderer.h"

namespace {

Application* current = nullptr;

using Clock = std::chrono::steady_clock;

// The processor time that this thread has used so far, in milliseconds.
double WorkMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

constexpr float frameSeconds = 1.0f / Time::targetFrameRate;
constexpr auto frameInterval = std::chrono::microseconds(1'000'000 / Time::targetFrameRate);
constexpr float longestFrame = 1.0f / 3;  // after a stall the game goes on where it was
constexpr double secondsBetweenTicks = 0.25;

std::filesystem::path Home() {
    if (const char* home = std::getenv("HOME"); home && *home) return home;
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : "/nonexistent";  // no folder that others can write: they could read or replace it
}

std::filesystem::path UserDataFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    // A relative one counts for no program.
    return (data && *data == '/' ? std::filesystem::path(data) : Home() / ".local/share") / "dabbleroo";
}

}  // namespace

Application::Application(ApplicationOptions given) : options(std::move(given)) {
    if (current) Fail("there is an application already");
    current = this;
    // Pictures and the like give their memory back to the system when they go, and leave no holes in ours.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    // Smaller blocks are kept, for the next frame needs them again, and returning them to the system takes longer than
    // most frames.
    mallopt(M_TRIM_THRESHOLD, 32 << 20);
    dataFolder = MakeDataFolder(options);
    window = std::make_unique<Window>(options.title, options.width, options.height, options.widestAspect,
                                      options.isHeadless, options.growsWithScreen);
    if (!options.icon.empty()) window->SetIcon(options.icon);
    renderer = std::make_unique<Renderer>(options.surroundings, !options.isHeadless || options.paintsEachFrame);
    audio =
        std::make_unique<AudioDevice>(options.isHeadless ? AudioDevice::Output::Silent : AudioDevice::Output::Speakers);
    if (options.isHeadless) Time::UseFixedFrames();
    lastFrame = Time::RealTime();
    AtLogout([] {
        if (current) current->End();
    });
}

Application::~Application() {
    End();
    current = nullptr;
}

void Application::End() {
    if (std::exchange(hasEnded, true)) return;
    TellPaused(true);
    scene.Guard([this] { quitting.Raise(); }, "Application::quitting");
    scene.TellQuit();
    scene.Guard([this] { scene.saving.Raise(); }, "Scene::saving");
    scene.Guard([this] { ended.Raise(); }, "Application::ended");
}

Application& Application::Current() {
    if (!current) Fail("there is no application");
    return *current;
}

std::filesystem::path Application::MakeDataFolder(const ApplicationOptions& options) {
    const auto folder = options.dataFolder.empty() ? UserDataFolder() : options.dataFolder;
    std::error_code problem;  // then nothing can be saved, which whoever saves will notice
    if (std::filesystem::create_directories(folder, problem))  // nobody else may read what signs in the player's name
        std::filesystem::permissions(folder, std::filesystem::perms::owner_all, problem);
    return folder;
}

void Application::TellPaused(bool nowPaused) {
    if (isPaused == nowPaused) return;
    isPaused = nowPaused;
    audio->SetPaused(isPaused);
    scene.TellPaused(isPaused);
    scene.Guard([this] { paused.Raise(isPaused); }, "Application::paused");
    if (isPaused) scene.Guard([this] { scene.saving.Raise(); }, "Scene::saving");
}

void Application::ComeToFront() {
    window->ComeToFront();
    if (isPaused) return;  // until the window is there again
    TellPaused(true);
    TellPaused(false);
}

void Application::ResizeScreen(int width, int height) { window->FitScreen(width, height); }

bool Application::Frame() {
    const double workBefore = WorkMilliseconds();
    if (window->HandleEvents().wantsToQuit) Quit();
    const auto begin = Clock::now();
    Input::NextFrame();
    const double now = Time::RealTime();
    Time::NextFrame(options.isHeadless ? frameSeconds : std::min(static_cast<float>(now - lastFrame), longestFrame));
    lastFrame = now;
    scene.Step();
    renderer->NextFrame();
    if (window->WasF12Pressed()) Log::Info("{}", TellWhatIsAt(Input::PointerPosition()));
    scene.Sweep();
    audio->Frame(Time::UnscaledDelta());
    window->Present();
    frameDone.Raise(WorkMilliseconds() - workBefore);
    if (options.isHeadless) {
        // A headless game has no screen that sets the pace. Without this wait, frames would pile up in the driver's
        // memory.
        renderer->Finish();
        HttpClient::AwaitAnswers(begin + frameInterval);
    }
    return isRunning;
}

void Application::Run() {
    auto next = Clock::now();
    bool hasFocus = true;
    while (isRunning) {
        const Window::News news = window->HandleEvents();
        if (news.wantsToQuit) Quit();
        if (news.hasFocus != hasFocus) scene.TellFocused(hasFocus = news.hasFocus);
        TellPaused(news.isMinimised);
        if (Time::RealTime() - lastTick >= secondsBetweenTicks) {
            lastTick = Time::RealTime();
            scene.Guard([this] { ticked.Raise(); }, "Application::ticked");
        }
        if (isPaused) {
            window->WaitForEvent();
            lastFrame = Time::RealTime();
            continue;
        }
        Frame();
        // If the screen doesn't slow the game down to its frame rate, this does. A screen of about the same rate, up
        // to 75 Hz, sets the pace alone, because two clocks that drift apart would lose a frame now and then.
        const auto now = Clock::now();
        if (next - now < std::chrono::milliseconds(5))
            next = now;
        else
            std::this_thread::sleep_until(next);
        next += frameInterval;
    }
}

bool Application::SavePicture(const std::string& file) { return renderer->ReadWindow()->Save(file); }
