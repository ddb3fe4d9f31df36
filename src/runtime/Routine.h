#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <variant>

class AsyncOperation;
class Fiber;

// A resumable computation: a function that yields wherever it has to wait.
//
//   Routine GiftView::Open(std::shared_ptr<Gift> gift) {
//       co_yield OnExit{[this] { input.Enable(); }};   // however the routine ends
//       input.Disable();
//       co_yield chest.Play("open");                   // another routine: goes on when that one has ended
//       co_yield FiberHelper::Wait(0.5f);
//   }
//
// Copies share one coroutine; the last copy frees its frame. A routine keeps its object alive only if that lives in a
// shared_ptr and its class derives from enable_shared_from_this, as all parts of the scene do. A routine takes its
// arguments by value.
class Routine {
public:
    struct promise_type;

    Routine() = default;
    explicit Routine(promise_type* promise);
    Routine(const Routine& other);
    Routine(Routine&& other) noexcept : promise(std::exchange(other.promise, nullptr)) {}
    Routine& operator=(Routine other) noexcept {
        std::swap(promise, other.promise);
        return *this;
    }
    ~Routine();

    explicit operator bool() const { return promise; }

    // Runs the routine to its next yield. False once it has ended. An error in the routine is thrown here, once.
    bool Advance() const;
    auto& Current() const;
    const char* Name() const;

private:
    promise_type* promise = nullptr;
};

using Callback = std::function<void()>;

// A screen or another object that can be run like a routine. It starts one frame later.
class IFiberRunnable {
public:
    virtual ~IFiberRunnable() = default;
    virtual Routine Run() = 0;
    virtual void OnExit() {}  // called however it ends; most have nothing to put back
};

// What a routine can yield besides another routine, a runnable and an operation of the engine.
struct NextFrame {};
struct OnExit {
    Callback handler;
};  // called however the routine ends
struct OnLeave {
    Callback handler;
};  // when it calls another routine
struct OnEnter {
    Callback handler;
};  // when that one has ended
struct OnTerminate {
    Callback handler;
};  // only when the fiber is terminated, after OnExit
struct Goto {
    Routine code;
};  // goes on with another routine in place of this one
struct Wait {  // scaled time; a touch, a click or the space key ends it early when asked for
    float seconds;
    bool clickToFinish = false;
};
struct DetectFiber {
    std::function<void(Fiber&)> handler;
};  // hands out the fiber that runs the routine

using Yield = std::variant<NextFrame, Routine, std::shared_ptr<IFiberRunnable>, OnExit, OnLeave, OnEnter, OnTerminate,
                           Goto, Wait, std::shared_ptr<AsyncOperation>, DetectFiber>;

// How a routine hands a result to its caller, who makes it, passes it, yields the routine and then reads it. Copies
// share the value.
template <class T>
class EnumeratorResult {
public:
    T& value;

    EnumeratorResult() : EnumeratorResult(std::make_shared<T>()) {}
    EnumeratorResult(const EnumeratorResult&) = default;
    operator const T&() const { return value; }

private:
    explicit EnumeratorResult(std::shared_ptr<T> holder) : value(*holder), holder(std::move(holder)) {}
    std::shared_ptr<T> holder;
};

struct Routine::promise_type {
    int references = 0;
    Yield current;
    std::exception_ptr error;
    const char* name = "";
    std::shared_ptr<const void> owner;

    promise_type() = default;
    template <class Owner, class... Rest>
    explicit promise_type(Owner& object, Rest&...) {
        if constexpr (requires { object.weak_from_this(); }) owner = object.weak_from_this().lock();
    }

    Routine get_return_object(const char* function = __builtin_FUNCTION()) {
        name = function;
        return Routine(this);
    }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    template <class Value>
    std::suspend_always yield_value(Value&& value) {
        if constexpr (std::is_convertible_v<Value, std::shared_ptr<IFiberRunnable>>) {
            current = std::shared_ptr<IFiberRunnable>(std::forward<Value>(value));
        } else if constexpr (std::is_convertible_v<Value, std::shared_ptr<AsyncOperation>>) {
            current = std::shared_ptr<AsyncOperation>(std::forward<Value>(value));
        } else {
            current = std::forward<Value>(value);
        }
        return {};
    }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }
};

inline Routine::Routine(promise_type* promise) : promise(promise) { ++promise->references; }
inline Routine::Routine(const Routine& other) : promise(other.promise) {
    if (promise) ++promise->references;
}
inline Routine::~Routine() {
    if (promise && --promise->references == 0) std::coroutine_handle<promise_type>::from_promise(*promise).destroy();
}
inline bool Routine::Advance() const {
    if (!promise) return false;
    auto coroutine = std::coroutine_handle<promise_type>::from_promise(*promise);
    if (coroutine.done()) return false;
    promise->current = NextFrame{};
    coroutine.resume();
    if (promise->error) std::rethrow_exception(std::exchange(promise->error, nullptr));
    return !coroutine.done();
}
inline auto& Routine::Current() const { return promise->current; }
inline const char* Routine::Name() const { return promise ? promise->name : "empty"; }

// A routine outlives the call that made it, so a reference argument or a capturing lambda would dangle: refuse both
// here.
namespace RoutineDetails {

template <class T>
concept CompleteType = requires { sizeof(std::remove_reference_t<T>); };
template <class... Arguments>
constexpr bool areArguments = true;
template <class First, class... Rest>
constexpr bool areArguments<First, Rest...> =
    CompleteType<First> &&
    (!std::is_reference_v<First> || std::is_class_v<std::remove_reference_t<First>>)  // may be *this
    &&(!std::is_reference_v<Rest> && ...);

}  // namespace RoutineDetails

template <class... Arguments>
struct std::coroutine_traits<Routine, Arguments...> {
    static_assert(RoutineDetails::areArguments<Arguments...>,
                  "a routine takes its arguments by value and is no lambda");
    using promise_type = Routine::promise_type;
};
