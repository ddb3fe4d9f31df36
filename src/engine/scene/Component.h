#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/Description.h"
#include "engine/scene/Handle.h"

class SceneObject;

// One ability of a scene object. Subclasses override the moments they care for; they run on the main thread, and an
// error that leaves one is reported there while the frame goes on.
class Component : public Thing {
public:
    static void Describe(auto& type) { type.Field("enabled", &Component::isEnabled); }
    ~Component() override;

    SceneObject& Owner() const { return *owner; }
    const TypeInfo& Type() const { return *type; }
    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    bool IsActive() const;  // enabled, on an object that is active

    // Called right after Destroyed: for members that have to let go of the component then.
    void AtEnd(std::function<void()> farewell) { farewells.push_back(std::move(farewell)); }

    // The first component of this type on the same object, null when there is none.
    template <class T>
    T* Get() const;

protected:
    // Called when its object becomes active for the first time. The object and its other components exist by then.
    virtual void Created() {}
    // Each time it becomes active, and each time it no longer is.
    virtual void Enabled() {}
    virtual void Disabled() {}
    // Once, before its first frame.
    virtual void Started() {}
    // Once a frame, in order of creation. LateUpdate runs after all updates and after the layout.
    virtual void Update() { Skip(Moment::Update); }
    virtual void LateUpdate() { Skip(Moment::LateUpdate); }
    virtual void FixedUpdate() { Skip(Moment::FixedUpdate); }
    // Draws with the immediate-mode overlay.
    virtual void Gui() { Skip(Moment::Gui); }
    virtual void ApplicationPaused(bool) {}
    virtual void ApplicationFocused(bool) {}
    virtual void ApplicationQuits() {}
    // Called when it is destroyed. Its handles test false afterwards.
    virtual void Destroyed() {}

private:
    friend class SceneObject;
    friend class Scene;
    // The moments of a frame in which components are called. One that doesn't override a moment is taken off its list
    // after the first call.
    enum class Moment : unsigned char { Update, LateUpdate, FixedUpdate, Gui };
    static constexpr std::size_t momentCount = 4;
    void Skip(Moment moment) { skipped |= static_cast<unsigned char>(1 << static_cast<int>(moment)); }
    bool Skips(Moment moment) const { return skipped >> static_cast<int>(moment) & 1; }

    void End();

    Handle<SceneObject> owner;
    std::vector<std::function<void()>> farewells;
    const TypeInfo* type = nullptr;
    bool isEnabled = true;
    bool isCreated = false, isRunning = false, isStarted = false;
    unsigned char skipped = 0;  // a bit for each moment
};

extern template const TypeInfo& TypeOf<Component>();
