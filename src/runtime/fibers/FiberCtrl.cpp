#include "runtime/FiberCtrl.h"

#include "base/Log.h"
#include "engine/scene/Scene.h"

namespace {

Handle<FiberCtrl> instance;

// Steps each fiber of a list, including those that are added meanwhile. Fibers that have ended are removed and passed
// to `ended`.
template <class Ended>
void StepAll(std::vector<std::shared_ptr<Fiber>>& fibers, Ended ended) {
    for (std::size_t i = 0; i < fibers.size();) {
        const auto fiber = fibers[i];
        bool isAlive = false;
        try {
            isAlive = fiber->Step();
        } catch (...) {
            throw FiberUnhandledException(*fiber, std::current_exception());
        }
        if (isAlive || i >= fibers.size() || fibers[i] != fiber) {
            ++i;
        } else {
            fibers.erase(fibers.begin() + static_cast<std::ptrdiff_t>(i));
            ended(fiber);
        }
    }
}

std::string DescribeError(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        return known.what();
    } catch (...) {
        return "unknown error";
    }
}

}  // namespace

FiberUnhandledException::FiberUnhandledException(const Fiber& fiber, std::exception_ptr inner)
    : Error(fmt::format("{}\nfrom a fiber that was started at {}\n ---FIBER INFO--- \n {}", DescribeError(inner),
                        fiber.StartPlace(), fiber.ToString())),
      inner(std::move(inner)) {}

FiberCtrl& FiberCtrl::Instance() {
    if (!instance) instance = &SceneObject::Create("FiberCtrl").SurviveSceneChanges().Add<FiberCtrl>();
    return *instance;
}

void FiberCtrl::AddFiber(std::shared_ptr<Fiber> fiber) {
    if (std::exchange(fiber->isListed, true)) return;
    Instance().fibers.push_back(std::move(fiber));
}

void FiberCtrl::Update() {
    StepAll(fibers, [](const std::shared_ptr<Fiber>& fiber) { fiber->isListed = false; });
    pool.Step();
}

void FiberCtrl::Destroyed() {
    for (const auto& fiber : std::exchange(fibers, {})) {
        fiber->isListed = false;  // its owner may start it again on the next scheduler
        fiber->Forget();          // its routine may keep the owner alive
    }
}

void FiberCtrl::TerminateAll() {
    const auto all = std::exchange(Instance().fibers, {});  // fibers that their handlers start are not ended
    for (const auto& fiber : all) {
        fiber->isListed = false;
        fiber->Terminate();
    }
}

std::string FiberCtrl::ToString() const {
    std::string text = "FiberCtrl:\n" + pool.ToString() + "Update Bucket: \n";
    for (const auto& fiber : fibers) text += fiber->ToString() + "\n";
    return text + "\n";
}

std::string FiberCtrl::ToShortString() const {
    std::string text = "Update:";
    for (const auto& fiber : fibers) text += fiber->ToShortString();
    return text;
}

void FiberCtrl::WriteLog() const {
    Log::Info("Bucket Update");
    for (const auto& fiber : fibers) fiber->Log();
}

void FiberPool::Run(Routine routine, bool stepOneTime, Place place) {
    const auto fiber = AllocateFiber(std::move(routine), FiberBucket::Pool, place);
    running.push_back(fiber);
    if (!stepOneTime || fiber->Step()) return;
    std::erase(running, fiber);
    available.push_back(fiber);
}

void FiberPool::Run(std::shared_ptr<IFiberRunnable> runnable, bool stepOneTime, Place place) {
    Run(RunRunnable(std::move(runnable)), stepOneTime, place);
}

std::shared_ptr<Fiber> FiberPool::AllocateFiber(FiberBucket bucket) {
    // A fiber that the scheduler still lists can't be given away, because two owners would step it.
    const auto free = std::find_if(available.rbegin(), available.rend(),
                                   [](const auto& fiber) { return fiber->IsTerminated() && !fiber->isListed; });
    if (free == available.rend()) return std::make_shared<Fiber>(bucket);
    auto fiber = *free;
    available.erase(std::next(free).base());
    fiber->bucket = bucket;
    return fiber;
}

std::shared_ptr<Fiber> FiberPool::AllocateFiber(Routine routine, FiberBucket bucket, Place place) {
    auto fiber = AllocateFiber(bucket);
    fiber->Start(std::move(routine), place);
    return fiber;
}

void FiberPool::ReleaseFiber(std::shared_ptr<Fiber>& fiber) {
    if (!fiber) return;
    Fiber::TerminateIfAble(fiber);
    available.push_back(std::exchange(fiber, nullptr));
}

void FiberPool::Step() {
    StepAll(running, [this](const std::shared_ptr<Fiber>& fiber) { available.push_back(fiber); });
}

std::string FiberPool::ToString() const {
    std::string text = "FiberPool: \n";
    for (const auto& fiber : running) text += fiber->ToString() + "\n";
    return text;
}

std::string FiberPool::ToShortString() const {
    std::string text;
    for (const auto& fiber : running) text += fiber->ToShortString() + ", ";
    return text;
}
