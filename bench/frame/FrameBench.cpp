// What a frame with many sprites, and a label for each ten of them, costs in microseconds: the main thread without
// filling pixels, when they are moved only and when each gets a new look in every frame; and the whole picture. Run it
// in the project's folder.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <ctime>
#include <filesystem>

#include "engine/app/Application.h"
#include "engine/app/Time.h"
#include "engine/assets/Resources.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UiTypes.h"

namespace {

double Microseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e6 + static_cast<double>(time.tv_nsec) / 1e3;
}

struct Crowd {
    std::vector<UISprite*> sprites;
    std::vector<UILabel*> labels;
    std::vector<SceneObject*> objects;

    explicit Crowd(std::int64_t count) {
        const auto atlas = Resources::Load<UIAtlas>("Atlases/Ui");
        const auto font = Resources::Load<UIFont>("Fonts/Main");
        if (!atlas || !font) return;
        for (int i = 0; i < count; ++i) {
            SceneObject& object = SceneObject::Create("widget");
            object.Add<UIElement>().SetSize({60, 40});
            objects.push_back(&object);
            if (i % 11 != 0) {
                sprites.push_back(&object.Add<UISprite>());
                sprites.back()->SetAtlas(atlas);
                sprites.back()->SetSpriteName(atlas->sprites[static_cast<std::size_t>(i) % atlas->sprites.size()].name);
            } else {
                labels.push_back(&object.Add<UILabel>());
                labels.back()->SetFont(font);
                labels.back()->SetText("Score 1234");
            }
        }
    }

    void Move(int frame, bool looksChange) {
        for (std::size_t i = 0; i < objects.size(); ++i) {
            const float angle = static_cast<float>(frame) / 30 + static_cast<float>(i);
            // Labels lie in front, as they do on screens, so that they don't part the sprites.
            objects[i]->SetLocalPosition({300 * std::sin(angle), 400 * std::cos(angle * 0.7f), i % 11 ? 0 : -1});
        }
        if (!looksChange) return;
        for (UISprite* sprite : sprites) sprite->SetSize({60, 40 + static_cast<float>(frame % 20)});
        for (UILabel* label : labels) label->SetText(fmt::format("Score {}", 1000 + frame % 1000));
    }
};

enum class Work { Moved, Rebuilt, Painted };

void Frame(benchmark::State& state, Work work) {
    RegisterUiTypes();
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    Application application({.title = "bench",
                             .isHeadless = true,
                             .paintsEachFrame = true,
                             .dataFolder = std::filesystem::temp_directory_path() / "frame-bench"});
    SceneObject::Create("Camera").Add<Camera>();
    Crowd crowd(state.range(0));
    if (crowd.labels.empty())
        return state.SkipWithError("build the target assets first, and run this in the project's folder");

    double updated = 0, rebuilt = 0, update = 0, rebuild = 0, submission = 0;
    const auto afterUpdate = application.GetScene().layout.Subscribe([&] { updated = Microseconds(); });
    const auto afterRebuild = application.GetScene().beforeDrawing.Subscribe([&] { rebuilt = Microseconds(); });
    if (work != Work::Painted) glEnable(GL_RASTERIZER_DISCARD);
    application.Frame();
    int frame = 0;
    for (auto _ : state) {
        const double start = Microseconds();
        crowd.Move(++frame, work == Work::Rebuilt);
        Time::NextFrame(1.0f / 60);
        application.GetScene().Step();
        Renderer::Current()->DrawFrame();
        if (work == Work::Painted) glFinish();
        const double end = Microseconds();
        update += updated - start, rebuild += rebuilt - updated, submission += end - rebuilt;
    }
    glDisable(GL_RASTERIZER_DISCARD);
    const auto average = benchmark::Counter::kAvgIterations;
    state.counters["update"] = {update, average};
    state.counters["rebuild"] = {rebuild, average};
    state.counters["submission"] = {submission, average};
    state.counters["triangles"] = Renderer::Current()->LastFrame().triangles;
    state.counters["batches"] = Renderer::Current()->LastFrame().batches;
}

}  // namespace

BENCHMARK_CAPTURE(Frame, Moved, Work::Moved)->Arg(1100)->Arg(11000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Frame, Rebuilt, Work::Rebuilt)->Arg(1100)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Frame, Painted, Work::Painted)->Arg(330)->Arg(1100)->Unit(benchmark::kMicrosecond)->UseRealTime();
