// Films the templates of assets/Films, each with its sounds: `film ASSETS OUTPUT`. One whose template and drawings are
// as they were stays as it is.
#include <fcntl.h>
#include <sys/file.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <sstream>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "engine/EngineTypes.h"
#include "engine/app/Application.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioDevice.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Renderer.h"
#include "film/FilmWriter.h"
#include "presentation/PresentationTypes.h"
#include "ui/ShowTemplate.h"

namespace {

constexpr int width = 540, height = 960, length = 15;
constexpr int frameRate = 30;

// <FilmSound clip="$Sounds/BubblePop" at="1.2 3 4.5"/>: plays at these seconds of the film.
class FilmSound final : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>()
            .Field("clip", &FilmSound::clip)
            .Field("at", &FilmSound::at)
            .Field("volume", &FilmSound::volume);
    }

protected:
    void Started() override {
        std::istringstream stream(at);
        for (float time; stream >> time;) times.push_back(time);
    }
    void Update() override {
        while (next < times.size() && times[next] <= Time::Now()) {
            auto& source = SceneObject::Create("Sound", &Owner()).Add<AudioSource>();
            source.SetClip(clip);
            source.SetVolume(volume);
            source.Play();
            ++next;
        }
    }

private:
    std::shared_ptr<AudioClip> clip;
    std::string at;
    float volume = 1;
    std::vector<float> times;
    std::size_t next = 0;
};

void Film(const std::string& name, const std::filesystem::path& file) {
    Application application({.width = width, .height = height, .isHeadless = true, .dataFolder = file.parent_path()});
    if (!ShowTemplate(name)) Fail("{} can't be shown", name);
    FilmWriter writer(file, width, height, frameRate, AudioDevice::sampleRate);
    // The game draws more pictures a second than a film has. So its time runs faster, and the sound device plays some
    // frames more to catch up.
    constexpr int speed = Time::targetFrameRate / frameRate;
    Time::SetScale(speed);
    auto& audio = *AudioDevice::Current();
    for (int frame = 0; frame < length * frameRate; ++frame) {
        application.Frame();
        writer.AddPicture(Renderer::Current()->ReadWindow()->Pixels());
        writer.AddSound(audio.LastFrame());
        for (int i = 1; i < speed; ++i) {
            audio.Frame(Time::UnscaledDelta());
            writer.AddSound(audio.LastFrame());
        }
    }
    writer.Finish();
}

std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

}  // namespace

int main(int argumentCount, char** arguments) {
    if (argumentCount != 3) {
        fmt::print(stderr, "film ASSETS OUTPUT\n");
        return 2;
    }
    const std::filesystem::path assets = std::filesystem::absolute(arguments[1]),
                                output = std::filesystem::absolute(arguments[2]);
    const auto drawings = output / "films", films = output / "promotion";
    std::filesystem::create_directories(films);
    // Two builds may film at the same time; the second one finds everything done.
    const int lock = open((drawings / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0644);
    flock(lock, LOCK_EX);
    Resources::SetFolders({assets / "Films", drawings, assets / "Resources", output / "Resources", output});

    const std::string shared = ReadFile(drawings / "Films.png");
    int failures = 0;
    std::vector<pid_t> cameras;
    for (const auto& entry : std::filesystem::directory_iterator(assets / "Films")) {
        if (entry.path().extension() != ".xml") continue;
        const std::string name = entry.path().stem().string();
        const auto film = films / (name + ".mp4"), stampFile = drawings / (name + ".stamp");
        const std::string stamp = std::to_string(
            std::hash<std::string>()(ReadFile(entry.path()) + shared + ReadFile(films / (name + ".png"))));
        if (std::filesystem::exists(film) && ReadFile(stampFile) == stamp) continue;
        if (const pid_t camera = fork()) {  // each film has a process of its own
            cameras.push_back(camera);
            continue;
        }
        // The game shows a template that has a mistake without the faulty part, and logs the mistake.
        static bool isFaulty = false;
        Log::SetListener([](Log::Level level, std::string_view) { isFaulty |= level == Log::Level::Error; });
        try {
            RegisterEngineTypes();
            RegisterPresentationTypes();
            TypeRegistry::Add(MakeTypeModule<FilmSound>("films"));
            const auto unfinished = film.string() + ".part";
            Film(name, unfinished);
            if (isFaulty) return 1;
            std::filesystem::remove(stampFile);
            std::filesystem::rename(unfinished, film);
            std::ofstream(stampFile) << stamp;
            fmt::print("filmed {}\n", name);
            return 0;
        } catch (const std::exception& error) {
            fmt::print(stderr, "{}: error: {}\n", entry.path().string(), error.what());
            return 1;
        }
    }
    for (const pid_t camera : cameras) {
        int status = 0;
        waitpid(camera, &status, 0);
        failures += status != 0;
    }
    return failures > 0;
}
