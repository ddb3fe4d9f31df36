#include <benchmark/benchmark.h>

#include "engine/scene/Scene.h"
#include "runtime/FiberCtrl.h"

namespace {

Routine WaitsForever() {
    for (;;) co_yield NextFrame{};
}

Routine EndsAtOnce() { co_return; }

Routine CallsForever() {
    for (;;) {
        for (int i = 0; i < 100; ++i) co_yield EndsAtOnce();
        co_yield NextFrame{};
    }
}

void Step(benchmark::State& state) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(WaitsForever());
    for (auto _ : state) benchmark::DoNotOptimize(fiber.Step());
}
BENCHMARK(Step);

void HundredNestedCalls(benchmark::State& state) {
    Fiber fiber(FiberBucket::Manual);
    fiber.Start(CallsForever());
    for (auto _ : state) benchmark::DoNotOptimize(fiber.Step());
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(HundredNestedCalls);

void RunOnThePool(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) FiberCtrl::Pool().Run(EndsAtOnce(), true);
}
BENCHMARK(RunOnThePool);

}  // namespace
