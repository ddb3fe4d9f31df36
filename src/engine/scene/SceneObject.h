#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/AnyReference.h"
#include "base/Vectors.h"
#include "engine/scene/Component.h"

// A named place in the scene that carries components and children. x points right, y up; a smaller z is nearer. The
// scene owns it: keep a Handle. A template is such a tree outside the scene: nothing runs there, and it is there to be
// cloned.
class SceneObject final : public Thing {
public:
    enum class Keep { Local, World };

    // A new object in the current scene.
    static SceneObject& Create(std::string name, SceneObject* parent = nullptr);
    // A copy of a tree, template or not: described fields are copied, references into the tree point into the copy.
    // It runs as soon as it is in the scene and active.
    static SceneObject& Clone(const SceneObject& original, SceneObject* parent = nullptr);
    // A tree outside the scene.
    static std::shared_ptr<SceneObject> MakeTemplate(std::string name);

    const std::string& Name() const { return name; }
    void SetName(std::string name) { this->name = std::move(name); }
    std::string Path() const;  // "Root/Frame/Title"

    // The end comes at the end of the frame; until then everything is still there.
    void Destroy();
    bool IsInScene() const { return isInScene; }
    SceneObject& SurviveSceneChanges() {
        survivesSceneChanges = true;
        return *this;
    }

    // The tree.
    SceneObject* Parent() const { return parent; }
    void SetParent(SceneObject* parent, Keep keep = Keep::Local);
    std::span<const std::shared_ptr<SceneObject>> Children() const { return children; }
    int ChildIndex() const;
    void SetChildIndex(int index);
    // "Frame/Title", "." for itself, "Row#2" for the second of that name. Null when there is none.
    SceneObject* Find(std::string_view path);
    bool IsBelow(const SceneObject& ancestor) const;  // or the same

    bool IsActiveSelf() const { return isActiveSelf; }
    bool IsActive() const { return isActive; }  // itself and all above it
    void SetActive(bool active);

    // Which cameras see it: a bit of their 64-bit mask.
    int Layer() const { return layer; }
    void SetLayer(int layer) { this->layer = layer; }
    void SetLayerOfTree(int layer);

    // Its place relative to the parent. Rotations about z are in degrees, counter-clockwise.
    vec3 LocalPosition() const { return localPosition; }
    void SetLocalPosition(vec3 position);
    quat LocalRotation() const { return localRotation; }
    void SetLocalRotation(quat rotation);
    float LocalAngle() const;
    void SetLocalAngle(float degrees);
    vec3 LocalScale() const { return localScale; }
    void SetLocalScale(vec3 scale);
    void SetLocalScale(float scale) { SetLocalScale(vec3(scale)); }

    // Its place in the world.
    vec3 Position() const { return vec3(ToWorld()[3]); }
    void SetPosition(vec3 position);
    quat Rotation() const;
    void SetRotation(quat rotation);
    vec3 Scale() const;  // accumulated
    const mat4& ToWorld() const;
    vec3 PointToWorld(vec3 local) const { return vec3(ToWorld() * vec4(local, 1)); }
    vec3 PointToLocal(vec3 world) const { return vec3(glm::inverse(ToWorld()) * vec4(world, 1)); }

    // Components. A type may be a base class or an interface; null when there is none.
    template <class T>
    T& Add() {
        return static_cast<T&>(Add(TypeOf<T>()));
    }
    Component& Add(const TypeInfo& type);
    std::span<const std::shared_ptr<Component>> Components() const { return components; }
    void Remove(Component& component);  // at once

    template <class T>
    T* Get() const {
        for (const auto& component : components) {
            if (auto* found = dynamic_cast<T*>(component.get())) return found;
        }
        return nullptr;
    }
    template <class T>
    T& Need() const {
        if (T* found = Get<T>()) return *found;
        FailOfMissingComponent(TypeName<T>());
    }
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> found;
        for (const auto& component : components) {
            if (auto* fitting = dynamic_cast<T*>(component.get())) found.push_back(fitting);
        }
        return found;
    }
    // On this object or the first below it, in the order of the tree.
    template <class T>
    T* GetInTree(bool withInactive = false) const {
        if (!withInactive && !isActive) return nullptr;
        if (T* found = Get<T>()) return found;
        for (const auto& child : children) {
            if (T* found = child->GetInTree<T>(withInactive)) return found;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetAllInTree(bool withInactive = false) const {
        std::vector<T*> found;
        Collect(found, withInactive);
        return found;
    }
    // On this object or the nearest above it.
    template <class T>
    T* GetAbove() const {
        for (const SceneObject* object = this; object; object = object->parent) {
            if (T* found = object->Get<T>()) return found;
        }
        return nullptr;
    }

    // Messages by name, to every component that has a handler. An object that is switched off hears nothing. Tell how
    // many handled it.
    int Send(std::string_view message, AnyReference argument = {});
    int SendToTree(std::string_view message, AnyReference argument = {});

    explicit SceneObject(std::string name);  // for the scene; everybody else uses Create
    ~SceneObject() override;

private:
    friend class Scene;
    friend class Component;

    template <class T>
    void Collect(std::vector<T*>& found, bool withInactive) const {
        if (!withInactive && !isActive) return;
        for (const auto& component : components) {
            if (auto* fitting = dynamic_cast<T*>(component.get())) found.push_back(fitting);
        }
        for (const auto& child : children) child->Collect(found, withInactive);
    }
    [[noreturn]] void FailOfMissingComponent(std::string_view type) const;
    std::shared_ptr<SceneObject> Detach();
    void Attach(std::shared_ptr<SceneObject> self, SceneObject* parent);
    void EnterScene();
    void RefreshActive();
    void Run(Component& component);
    void Die();
    void PlaceChanged();

    std::string name;
    SceneObject* parent = nullptr;
    std::vector<std::shared_ptr<SceneObject>> children;
    std::vector<std::shared_ptr<Component>> components;

    vec3 localPosition{0}, localScale{1};
    quat localRotation{1, 0, 0, 0};
    mutable mat4 toWorld{1};
    mutable bool isPlaceKnown = false;

    int layer = 0;
    bool isActiveSelf = true, isActive = false, isInScene = false, isDoomed = false, survivesSceneChanges = false;
};

template <class T>
T* Component::Get() const {
    return Owner().Get<T>();
}
