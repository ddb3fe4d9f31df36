#include "engine/scene/Scene.h"

#include <algorithm>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/app/Time.h"
#include "engine/scene/SourceLine.h"

namespace {

Scene* currentScene = nullptr;
constexpr float fixedStep = 1.0f / 50;

}  // namespace

Scene::Scene() {
    if (currentScene) Fail("there is a scene already");
    currentScene = this;
}

Scene::~Scene() {
    while (!roots.empty()) roots.back()->Die();
    currentScene = nullptr;
}

Scene& Scene::Current() {
    if (!currentScene) Fail("there is no scene");
    return *currentScene;
}
bool Scene::Exists() { return currentScene; }

void Scene::Guard(const std::function<void()>& call, const std::string& where) {
    try {
        call();
    } catch (...) {
        const auto error = std::current_exception();
        if (unhandledError.HasListeners()) return unhandledError.Raise(error, where);
        try {
            std::rethrow_exception(error);
        } catch (const std::exception& known) {
            Log::Error("{}: {}", where, known.what());
        } catch (...) {
            Log::Error("{}: unknown error", where);
        }
    }
}

void Scene::Start() {
    // What starts may bring more that wants to start, in the same frame.
    for (int round = 0; !starting.empty() && round < 100; ++round) {
        const auto now = std::exchange(starting, {});
        for (const auto& component : now) {
            if (component->isStarted || !component->isRunning || component->IsDestroyed()) continue;
            component->isStarted = true;
            GuardMoment(*component, "Started", [&] { component->Started(); });
        }
    }
}

void Scene::Join(const std::shared_ptr<Component>& component) {
    running.push_back(component);
    for (auto& list : hearing) list.push_back(component);
}

template <class Call>
void Scene::ForEach(Component::Moment moment, const char* name, Call call) {
    auto& list = hearing[static_cast<std::size_t>(moment)];
    bool someSkip = false;
    // Components that join while the list is called have their first turn in the next frame.
    for (std::size_t i = 0, count = list.size(); i < std::min(count, list.size()); ++i) {
        Component& component = *list[i];
        if (!component.isRunning || !component.isStarted) continue;
        const auto kept = list[i];
        try {
            call(component);
        } catch (...) {
            ReportErrorOf(component, name);
        }
        someSkip |= component.Skips(moment);
    }
    if (someSkip) std::erase_if(list, [&](const auto& component) { return component->Skips(moment); });
}

void Scene::Step() {
    Start();
    fixedTime = std::min(fixedTime + Time::Delta(), 5 * fixedStep);
    for (; fixedTime >= fixedStep; fixedTime -= fixedStep) {
        ForEach(Component::Moment::FixedUpdate, "FixedUpdate", [](Component& component) { component.FixedUpdate(); });
    }
    Guard([&] { input.Raise(); }, "input");
    ForEach(Component::Moment::Update, "Update", [](Component& component) { component.Update(); });
    Start();
    Guard([&] { layout.Raise(); }, "layout");
    ForEach(Component::Moment::LateUpdate, "LateUpdate", [](Component& component) { component.LateUpdate(); });
    Guard([&] { animate.Raise(); }, "animation");
    Guard([&] { beforeDrawing.Raise(); }, "preparing to draw");
    ForEach(Component::Moment::Gui, "Gui", [](Component& component) { component.Gui(); });
}

void Scene::Sweep() {
    for (int round = 0; !doomed.empty() && round < 100; ++round) {
        const auto now = std::exchange(doomed, {});
        for (const Handle<SceneObject>& object : now) {
            if (object) object->Die();
        }
    }
    if (!std::exchange(hasEnded, false)) return;
    const auto isOver = [](const auto& component) { return component->IsDestroyed(); };
    std::erase_if(running, isOver);
    for (auto& list : hearing) std::erase_if(list, isOver);
}

void Scene::Frame(float seconds) {
    Time::NextFrame(seconds);
    Step();
    Sweep();
}

void Scene::Clear() {
    const auto all = roots;
    for (const auto& root : all) {
        if (!root->survivesSceneChanges) root->Destroy();
    }
    Sweep();
}

SceneObject* Scene::Find(std::string_view path) const {
    const auto end = std::min(path.find('/'), path.size());
    for (const auto& root : roots) {
        if (root->Name() != path.substr(0, end)) continue;
        if (SceneObject* found = root->Find(path.substr(std::min(end + 1, path.size())))) return found;
    }
    return nullptr;
}

void Scene::TellPaused(bool paused) {
    const auto all = running;
    for (const auto& component : all)
        GuardMoment(*component, "ApplicationPaused", [&] {
            if (!component->IsDestroyed()) component->ApplicationPaused(paused);
        });
}
void Scene::TellFocused(bool focused) {
    const auto all = running;
    for (const auto& component : all)
        GuardMoment(*component, "ApplicationFocused", [&] {
            if (!component->IsDestroyed()) component->ApplicationFocused(focused);
        });
}
void Scene::TellQuit() {
    const auto all = running;
    for (const auto& component : all)
        GuardMoment(*component, "ApplicationQuits", [&] {
            if (!component->IsDestroyed()) component->ApplicationQuits();
        });
}
