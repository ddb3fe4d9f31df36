// What the puppets of a level cost in each frame: posing, placing bones, and making meshes. Run it in the project's
// folder.
#include <benchmark/benchmark.h>

#include "engine/assets/Resources.h"
#include "engine/skeleton/AnimationState.h"
#include "engine/skeleton/SkeletonReader.h"

namespace {

struct OnePicture : TextureAtlas {
    std::optional<Rect> FindRegion(const std::string&) const override { return Rect{0, 0, 1, 1}; }
    std::shared_ptr<Material> GetMaterial() const override { return material; }
    std::shared_ptr<Material> material = std::make_shared<Material>();
};

void Frame(benchmark::State& state, const char* name) {
    Resources::SetFolders({"build/baked/Resources"});
    const auto bytes = Resources::LoadBytes(fmt::format("Puppets/{}.skel", name));
    if (!bytes) return state.SkipWithError("bake the assets first, and run this in the project's folder");
    const auto data = ReadSkeleton(*bytes, [](const std::string&) { return std::make_shared<OnePicture>(); });
    Skeleton puppet(data);
    AnimationState playing(data, 0);
    playing.Set(0, data->animations.front().name, true);
    std::vector<vec2> vertices;
    for (auto _ : state) {
        playing.Update(1.0f / 60);
        playing.Apply(puppet);
        puppet.UpdateWorld();
        vertices.clear();
        for (const auto& slot : puppet.slots) {
            if (slot.attachment) puppet.AppendVertices(slot, vertices);
        }
        benchmark::DoNotOptimize(vertices.data());
    }
    state.counters["bones"] = static_cast<double>(puppet.bones.size());
    state.counters["vertices"] = static_cast<double>(vertices.size());
}

}  // namespace

BENCHMARK_CAPTURE(Frame, Squid, "Squid");
BENCHMARK_CAPTURE(Frame, Mouse, "Mouse");
