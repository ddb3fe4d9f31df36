// What a long list costs in a frame while it scrolls, without drawing. Aim: 0.3 ms.
#include <benchmark/benchmark.h>

#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "ui/UILabel.h"
#include "ui/UIListPanels.h"
#include "ui/UISprite.h"
#include "ui/UiTypes.h"

namespace {

void AddPart(SceneObject& row, bool isText) {
    SceneObject& part = SceneObject::Create("part", &row);
    part.Add<UIElement>().SetSize({100, 40});
    if (isText)
        part.Add<UILabel>().SetText("12 450");
    else
        part.Add<UISprite>().SetSpriteName("row-other");
}

// Rows of three sprites and three texts; each frame moves on by half a row.
void ScrollingRows(benchmark::State& state) {
    RegisterUiTypes();
    Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
    Scene scene;
    SceneObject& object = SceneObject::Create("list");
    object.Add<UIElement>().SetSize({460, 800});
    auto& list = object.Add<UIListPanel>();
    list.scrollAxis = ScrollAxis::Vertical;
    list.startFromTop = true;
    list.BeginAdding();
    for (int i = 0; i < state.range(0); ++i) {
        SceneObject& row = SceneObject::Create("row");
        row.Add<UIElement>().SetSize({460, 66});
        for (int part = 0; part < 6; ++part) AddPart(row, part % 2);
        list.AddToContent(*row.Get<UIElement>());
    }
    list.EndAdding();
    scene.Frame();

    const float top = list.ActualScrollOffset().y;
    int frame = 0;
    for (auto _ : state) {
        const int step = ++frame % 300;
        list.SetScroll({0, top + 33 * static_cast<float>(step < 150 ? step : 300 - step)});
        scene.Frame();
    }
}
BENCHMARK(ScrollingRows)->Arg(200)->Arg(2000)->Unit(benchmark::kMicrosecond);

}  // namespace
