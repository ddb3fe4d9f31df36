// What the screens cost in a frame, without drawing. Run it in the project's folder. Aim: 0.3 ms for a full screen.
#include <benchmark/benchmark.h>

#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "ui/UILabel.h"
#include "ui/UISprite.h"
#include "ui/UiTypes.h"

namespace {

// 300 widgets: three sprites with borders, then a text with an outline.
struct Screen300 {
    Scene scene;
    std::vector<UISprite*> sprites;
    std::vector<UILabel*> labels;

    Screen300() {
        RegisterUiTypes();
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        SceneObject& root = SceneObject::Create("screen");
        root.Add<UIElement>().SetSize({640, 960});
        for (int i = 0; i < 300; ++i) {
            SceneObject& object = SceneObject::Create("widget", &root);
            object.SetActive(false);
            object.Add<UIElement>().SetSize({100, 60});
            if (i % 4 < 3) {
                sprites.push_back(&object.Add<UISprite>());
                sprites.back()->SetSpriteName("button-green");
            } else {
                labels.push_back(&object.Add<UILabel>());
                labels.back()->mEffectStyle = TextEffect::ShadowAndOutline;
                labels.back()->SetText("Play on");
            }
            object.SetActive(true);
        }
        scene.Frame();
        scene.Frame();
    }
};

void NothingChanges(benchmark::State& state) {
    Screen300 screen;
    for (auto _ : state) screen.scene.Frame();
}
BENCHMARK(NothingChanges)->Unit(benchmark::kMicrosecond);

// 30 of them change their size, a counter counts.
void ThirtyWidgetsAndATextChange(benchmark::State& state) {
    Screen300 screen;
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        for (std::size_t i = 0; i < 30; ++i) screen.sprites[i]->SetSize({100 + frame % 10, 60});
        screen.labels[0]->SetText(std::to_string(100000 + frame));
        screen.scene.Frame();
    }
}
BENCHMARK(ThirtyWidgetsAndATextChange)->Unit(benchmark::kMicrosecond);

void AllFade(benchmark::State& state) {
    Screen300 screen;
    int frame = 0;
    for (auto _ : state) {
        const float alpha = static_cast<float>(++frame % 100) / 100;
        for (UISprite* sprite : screen.sprites) sprite->SetAlpha(alpha);
        for (UILabel* label : screen.labels) label->SetAlpha(alpha);
        screen.scene.Frame();
    }
}
BENCHMARK(AllFade)->Unit(benchmark::kMicrosecond);

void AParagraphIsFitted(benchmark::State& state) {
    Screen300 screen;
    UILabel& label = *screen.labels[0];
    label.mMultiline = true;
    label.SetSize({300, 120});
    int frame = 0;
    for (auto _ : state) {
        label.SetText("The kittens are still waiting for their milk, and you will lose one of " +
                      std::to_string(++frame % 10) + " lives.");
        screen.scene.Frame();
    }
}
BENCHMARK(AParagraphIsFitted)->Unit(benchmark::kMicrosecond);

}  // namespace
