// What a frame with 1,000 sprites and 100 labels costs the main thread, without filling pixels, in microseconds: moved
// only, and with a new look for each of them in every frame. Run it in the project's folder.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <ctime>
#include <filesystem>

#include "engine/EngineTypes.h"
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

    Crowd() {
        const auto atlas = Resources::Load<UIAtlas>("Atlases/Ui");
        const auto font = Resources::Load<UIFont>("Fonts/Main");
        if (!atlas || !font) return;
        for (int i = 0; i < 1100; ++i) {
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

void Frame(benchmark::State& state, bool looksChange) {
    RegisterEngineTypes();
    RegisterUiTypes();
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    Application application(
        {.title = "bench", .isHeadless = true, .dataFolder = std::filesystem::temp_directory_path() / "frame-bench"});
    SceneObject::Create("Camera").Add<Camera>();
    Crowd crowd;
    if (crowd.labels.empty())
        return state.SkipWithError("build the target assets first, and run this in the project's folder");

    double updated = 0, rebuilt = 0, update = 0, rebuild = 0, submission = 0;
    const auto afterUpdate = application.GetScene().layout.Subscribe([&] { updated = Microseconds(); });
    const auto afterRebuild = application.GetScene().beforeDrawing.Subscribe([&] { rebuilt = Microseconds(); });
    glEnable(GL_RASTERIZER_DISCARD);
    application.Frame();
    int frame = 0;
    for (auto _ : state) {
        const double start = Microseconds();
        crowd.Move(++frame, looksChange);
        Time::NextFrame(1.0f / 60);
        application.GetScene().Step();
        Renderer::Current()->DrawFrame();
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

BENCHMARK_CAPTURE(Frame, Moved, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Frame, Rebuilt, true)->Unit(benchmark::kMicrosecond);
