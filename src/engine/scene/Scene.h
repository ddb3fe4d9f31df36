#pragma once

#include <array>
#include <exception>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/Event.h"
#include "engine/scene/SceneObject.h"

// The world of the running game: it owns all objects and leads them through each frame. There is one at a time.
class Scene {
public:
    Scene();
    ~Scene();
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    static Scene& Current();
    static bool Exists();

    // One frame of everything but drawing, after the clock has moved on: starts, fixed steps, input, updates, layout,
    // late updates, animation. What is drawn comes next, then Sweep.
    void Step();
    // Destroys what was doomed in this frame.
    void Sweep();
    // Runs a whole frame without drawing: Step and Sweep.
    void Frame(float seconds = 1.0f / 60);

    // Destroys everything that does not survive scene changes.
    void Clear();

    std::span<const std::shared_ptr<SceneObject>> Roots() const { return roots; }
    template <class T>
    T* FindFirst(bool withInactive = false) const {
        for (const auto& root : roots) {
            if (T* found = root->GetInTree<T>(withInactive)) return found;
        }
        return nullptr;
    }
    // Changes whenever an object joins, leaves, moves within the tree, or is switched on or off.
    unsigned HierarchyVersion() const { return hierarchyVersion; }
    // By path from a root: "UI/Frame/Title".
    SceneObject* Find(std::string_view path) const;

    // The parts of a frame that rooms add, in this order.
    Event<> input;    // before the updates, so that each of them finds pressed what the player holds
    Event<> layout;   // after the updates, before the late updates
    Event<> animate;  // after the late updates
    Event<> beforeDrawing;

    // An error that left a callback. Whoever listens reports it; without listeners it is written to the log.
    Event<std::exception_ptr, const std::string&> unhandledError;
    // Calls something that belongs to somebody else: an error that leaves it is reported, and we go on.
    void Guard(const std::function<void()>& call, const std::string& where);

    // The application went to the background or came back, lost or gained the focus, or ends.
    void TellPaused(bool paused);
    void TellFocused(bool focused);
    void TellQuit();
    // Raised after everybody has heard that the game pauses or ends. Whoever stores something writes it to the disk
    // now.
    Event<> saving;

private:
    friend class SceneObject;
    friend class Component;
    void Join(const std::shared_ptr<Component>& component);
    void Start();
    template <class Call>
    void ForEach(Component::Moment moment, const char* name, Call call);

    std::vector<std::shared_ptr<SceneObject>> roots;
    // Created ones, in order of creation: all, and those that take part in each moment of a frame.
    std::vector<std::shared_ptr<Component>> running;
    std::array<std::vector<std::shared_ptr<Component>>, Component::momentCount> hearing;
    bool hasEnded = false;  // one of them, since the last sweep
    std::vector<std::shared_ptr<Component>> starting;
    std::vector<Handle<SceneObject>> doomed;
    float fixedTime = 0;
    unsigned hierarchyVersion = 1;
};
