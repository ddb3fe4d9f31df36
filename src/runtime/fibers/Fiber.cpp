#include "runtime/Fiber.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/app/AsyncOperation.h"
#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "engine/scene/Component.h"
#include "runtime/FiberCtrl.h"

namespace {

Routine WaitFor(Wait wait) {
    while (wait.seconds > 0) {
        wait.seconds -= Time::Delta();
        const bool isEnded = Input::IsTouched() || Input::WentDown(0) || Input::WentDown(Key::Space);
        if (wait.clickToFinish && isEnded) break;
        co_yield NextFrame{};
    }
}

Routine WaitFor(std::shared_ptr<AsyncOperation> operation) {
    while (!operation->IsDone()) co_yield NextFrame{};
}

}  // namespace

Routine RunRunnable(std::shared_ptr<IFiberRunnable> runnable) { co_yield runnable; }

Fiber::Fiber(Component& owner) : bucket(FiberBucket::Manual) {
    owner.AtEnd([this] { Forget(); });
}

std::shared_ptr<Fiber> Fiber::Of(Component& owner) {
    auto fiber = std::make_shared<Fiber>();
    owner.AtEnd([fiber] { fiber->Forget(); });
    return fiber;
}

std::shared_ptr<Fiber> Fiber::Run(Routine routine, FiberBucket bucket, Place place) {
    auto fiber = std::make_shared<Fiber>(bucket);
    fiber->Start(std::move(routine), place);
    return fiber;
}

void Fiber::Start(Routine routine, Place place) {
    Terminate();
    AddLevel(std::move(routine));
    startPlace = place;
    if (bucket != FiberBucket::Update) return;
    const auto self = shared_from_this();
    Step();
    if (!IsTerminated()) FiberCtrl::AddFiber(self);
}

void Fiber::Start(std::shared_ptr<IFiberRunnable> runnable, Place place) {
    Start(RunRunnable(std::move(runnable)), place);
}

bool Fiber::Step() {
    for (;;) {
        if (levels.empty()) return false;
        const Routine top = levels.back().code;  // kept until it returns, because a routine may end its own fiber
        const int serial = levels.back().serial;
        const bool isAlive = top.Advance();
        if (levels.empty()) return false;
        if (levels.back().serial != serial) return true;  // the routine has started something else in its place
        if (!isAlive) {
            Pop(false);
        } else if (Interpret(std::exchange(top.Current(), NextFrame{}))) {
            return true;
        }
    }
}

bool Fiber::Interpret(Yield yielded) {
    Level& top = levels.back();
    if (std::holds_alternative<NextFrame>(yielded)) return true;
    if (auto* nested = std::get_if<Routine>(&yielded)) {
        Push(std::move(*nested));
    } else if (auto* exit = std::get_if<OnExit>(&yielded)) {
        top.onExit = std::move(exit->handler);
    } else if (auto* leave = std::get_if<OnLeave>(&yielded)) {
        top.onLeave = std::move(leave->handler);
    } else if (auto* enter = std::get_if<OnEnter>(&yielded)) {
        top.onEnter = std::move(enter->handler);
    } else if (auto* terminate = std::get_if<OnTerminate>(&yielded)) {
        top.onTerminate = std::move(terminate->handler);
    } else if (auto* wait = std::get_if<Wait>(&yielded)) {
        AddLevel(WaitFor(*wait));
    } else if (auto* jump = std::get_if<Goto>(&yielded)) {
        GotoState(std::move(jump->code));
    } else if (auto* detect = std::get_if<DetectFiber>(&yielded)) {
        detect->handler(*this);
    } else if (auto* runnable = std::get_if<std::shared_ptr<IFiberRunnable>>(&yielded)) {
        if (!*runnable) return true;
        Leave();
        AddLevel((*runnable)->Run());
        levels.back().onExit = [runnable = std::move(*runnable)] { runnable->OnExit(); };
        return true;
    } else if (auto* operation = std::get_if<std::shared_ptr<AsyncOperation>>(&yielded)) {
        if (*operation) AddLevel(WaitFor(std::move(*operation)));
        return true;
    }
    return false;
}

void Fiber::StepUntilTerminated() {
    constexpr int most = 100000;
    for (int steps = 0; Step(); ++steps) {
        if (steps < most) continue;
        const std::string routine = ToShortString();
        Terminate();
        Fail("{}waits for later frames, and should end within one call; started at {}", routine, StartPlace());
    }
}

void Fiber::AddLevel(Routine code) { levels.push_back({std::move(code), {}, {}, {}, {}, ++lastSerial}); }

void Fiber::Leave() {
    if (!levels.empty() && levels.back().onLeave) Callback(levels.back().onLeave)();
}

void Fiber::Push(Routine routine) {
    Leave();
    AddLevel(std::move(routine));
}

void Fiber::GotoState(Routine routine) {
    Pop(false);
    AddLevel(std::move(routine));
}

void Fiber::Pop(bool isTerminating) {
    if (levels.empty()) return;
    // Freed last, because its handlers may refer to the routine's local variables.
    const Level level = std::move(levels.back());
    levels.pop_back();
    if (level.onExit) level.onExit();
    if (isTerminating && level.onTerminate) level.onTerminate();
    if (!levels.empty() && levels.back().onEnter) Callback(levels.back().onEnter)();
}

void Fiber::Terminate() {
    while (!levels.empty()) Pop(true);
}

void Fiber::TerminateIfAble(const std::shared_ptr<Fiber>& fiber) {
    if (fiber && !fiber->IsTerminated()) fiber->Terminate();
}

void Fiber::Forget() {
    // Moved out first, because freeing them may call this fiber again.
    const auto forgotten = std::exchange(levels, {});
}

std::string Fiber::ToString() const {
    std::string text = " - ";
    for (std::size_t i = 0; i < levels.size(); ++i) {
        const Level& level = levels[i];
        if (i > 0) text.append("   ").append(2 * i, ' ');
        text += fmt::format("{}: {} ", i + 1, level.code.Name());
        if (level.onEnter) text += "\n onEnter";
        if (level.onExit) text += "\n onExit";
        if (level.onLeave) text += "\n onLeave";
        if (level.onTerminate) text += "\n onTerminate";
        text += "\n";
    }
    return text;
}

std::string Fiber::ToShortString() const {
    std::string text;
    for (const Level& level : levels) text.append(level.code.Name()).append(" ");
    return text;
}

void Fiber::Log() const {
    ::Log::Info("[{}] fiber:{}  code:{}", Time::FrameCount(), ToString(),
                levels.empty() ? "empty" : levels.back().code.Name());
}

std::string Fiber::StartPlace() const {
    const std::string_view file = startPlace.file_name();
    return fmt::format("{}:{} in {}", file.substr(file.rfind('/') + 1), startPlace.line(), startPlace.function_name());
}
