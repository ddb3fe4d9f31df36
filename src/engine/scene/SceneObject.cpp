#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <charconv>

#include "base/Errors.h"
#include "engine/scene/NeedsComponent.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SourceLine.h"

SceneObject::SceneObject(std::string name) : name(std::move(name)) {}
SceneObject::~SceneObject() {
    for (const auto& component : components) component->life->isOver = true;
    for (const auto& child : children) child->parent = nullptr;
    life->isOver = true;
    ForgetSourceLine(*this);
}

SceneObject& SceneObject::Create(std::string name, SceneObject* parent) {
    auto made = std::make_shared<SceneObject>(std::move(name));
    made->Attach(made, parent);
    return *made;
}

std::shared_ptr<SceneObject> SceneObject::MakeTemplate(std::string name) {
    return std::make_shared<SceneObject>(std::move(name));
}

std::string SceneObject::Path() const { return parent ? parent->Path() + "/" + name : name; }

// ---- The tree

std::shared_ptr<SceneObject> SceneObject::Detach() {
    auto self = std::static_pointer_cast<SceneObject>(shared_from_this());
    if (parent) {
        std::erase(parent->children, self);
    } else if (isInScene) {
        std::erase(Scene::Current().roots, self);
    }
    parent = nullptr;
    return self;
}

void SceneObject::Attach(std::shared_ptr<SceneObject> self, SceneObject* newParent) {
    parent = newParent;
    const bool entersScene = !newParent || newParent->isInScene;
    if (newParent) {
        newParent->children.push_back(std::move(self));
    } else {
        Scene::Current().roots.push_back(std::move(self));
    }
    PlaceChanged();
    if (entersScene) ++Scene::Current().hierarchyVersion;
    if (entersScene && !isInScene) EnterScene();
    RefreshActive();
}

void SceneObject::EnterScene() {
    isInScene = true;
    for (const auto& child : children) child->EnterScene();
}

void SceneObject::SetParent(SceneObject* newParent, Keep keep) {
    if (newParent == parent) return;
    if (newParent && newParent->IsBelow(*this))
        Fail("'{}' cannot be put below itself, into '{}'", Path(), newParent->Path());
    if (isInScene && newParent && !newParent->isInScene)
        Fail("'{}' cannot be moved out of the scene, into a template", Path());
    const mat4 world = ToWorld();
    Attach(Detach(), newParent);
    if (keep == Keep::Local) return;

    const mat4 local = parent ? glm::inverse(parent->ToWorld()) * world : world;
    const vec3 x(local[0]), y(local[1]), z(local[2]);
    localScale = {glm::length(x), glm::length(y), glm::length(z)};
    if (glm::dot(glm::cross(x, y), z) < 0) localScale.x = -localScale.x;
    if (localScale.x != 0 && localScale.y != 0 && localScale.z != 0) {
        localRotation = glm::normalize(glm::quat_cast(glm::mat3(x / localScale.x, y / localScale.y, z / localScale.z)));
    }
    localPosition = vec3(local[3]);
    PlaceChanged();
}

int SceneObject::ChildIndex() const {
    if (!parent) return 0;
    const auto& siblings = parent->children;
    return static_cast<int>(std::ranges::find(siblings, this, &std::shared_ptr<SceneObject>::get) - siblings.begin());
}

void SceneObject::SetChildIndex(int index) {
    if (!parent) return;
    auto& siblings = parent->children;
    const int from = ChildIndex(), to = std::clamp(index, 0, static_cast<int>(siblings.size()) - 1);
    if (isInScene) ++Scene::Current().hierarchyVersion;
    if (from < to) std::rotate(siblings.begin() + from, siblings.begin() + from + 1, siblings.begin() + to + 1);
    if (from > to) std::rotate(siblings.begin() + to, siblings.begin() + from, siblings.begin() + from + 1);
}

SceneObject* SceneObject::Find(std::string_view path) {
    SceneObject* object = this;
    while (!path.empty() && object) {
        const auto end = std::min(path.find('/'), path.size());
        std::string_view part = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        if (part == "." || part.empty()) continue;

        int skip = 0;
        if (const auto mark = part.rfind('#'); mark != std::string_view::npos) {
            const char* last = part.data() + part.size();
            if (std::from_chars(part.data() + mark + 1, last, skip).ptr == last && skip > 0)
                part = part.substr(0, mark), --skip;
        }
        SceneObject* found = nullptr;
        for (const auto& child : object->children) {
            if (child->name == part && skip-- == 0) {
                found = child.get();
                break;
            }
        }
        object = found;
    }
    return object;
}

bool SceneObject::IsBelow(const SceneObject& ancestor) const {
    for (const SceneObject* object = this; object; object = object->parent) {
        if (object == &ancestor) return true;
    }
    return false;
}

// ---- Life

void SceneObject::SetActive(bool active) {
    if (isActiveSelf == active) return;
    isActiveSelf = active;
    RefreshActive();
}

// First the whole tree knows whether it is active, then its components hear of it, parents first.
void SceneObject::RefreshActive() {
    std::vector<std::shared_ptr<SceneObject>> changed;
    const auto refresh = [&changed](auto& self, SceneObject& object) -> void {
        const bool active = object.isActiveSelf && object.isInScene && (!object.parent || object.parent->isActive);
        if (active == object.isActive) return;
        object.isActive = active;
        ++Scene::Current().hierarchyVersion;
        changed.push_back(std::static_pointer_cast<SceneObject>(object.shared_from_this()));
        for (const auto& child : object.children) self(self, *child);
    };
    refresh(refresh, *this);
    for (const auto& object : changed) {
        const auto present = object->components;
        for (const auto& component : present) object->Run(*component);
    }
}

// Creates, enables or disables a component, whichever its object's state asks for.
void SceneObject::Run(Component& component) {
    if (component.IsDestroyed() || !isInScene) return;
    Scene& scene = Scene::Current();
    const auto self = std::static_pointer_cast<Component>(component.shared_from_this());
    if (isActive && !component.isCreated) {
        component.isCreated = true;
        scene.Join(self);
        GuardMoment(component, "Created", [&] { component.Created(); });
    }
    const bool shouldRun = isActive && component.isEnabled && !component.IsDestroyed();
    if (shouldRun == component.isRunning) return;
    component.isRunning = shouldRun;
    if (shouldRun) {
        GuardMoment(component, "Enabled", [&] { component.Enabled(); });
        if (!component.isStarted) scene.starting.push_back(self);
    } else {
        GuardMoment(component, "Disabled", [&] { component.Disabled(); });
    }
}

void SceneObject::Destroy() {
    if (!isInScene || isDoomed) return;
    isDoomed = true;
    Scene::Current().doomed.emplace_back(this);
}

void SceneObject::Die() {
    const auto self = Detach();
    isActiveSelf = false;
    RefreshActive();
    const auto end = [](auto& recurse, SceneObject& object) -> void {
        const auto present = object.components;
        for (const auto& component : present) component->End();
        const auto below = object.children;
        for (const auto& child : below) recurse(recurse, *child);
        object.life->name = object.name;
        object.life->isOver = true;
    };
    end(end, *this);
}

// ---- Components

Component& SceneObject::Add(const TypeInfo& type) {
    for (const TypeInfo* base = &type; base; base = base->base) {
        for (const std::any& attribute : base->attributes) {
            const auto* needed = std::any_cast<NeedsComponent>(&attribute);
            if (!needed) continue;
            const bool isThere =
                std::ranges::any_of(components, [&](const auto& present) { return present->type->Is(*needed->type); });
            if (!isThere) Add(*needed->type);
        }
    }
    if (!type.make || !type.Is(TypeOf<Component>()))
        Fail("'{}' is no component that can be added to {}", type.fullName, Whereabouts(*this));
    std::shared_ptr<Component> made(static_cast<Component*>(type.Cast(type.make(), TypeOf<Component>())));
    made->type = &type;
    made->owner = Handle<SceneObject>(this);
    components.push_back(made);
    Run(*made);
    return *made;
}

void SceneObject::Remove(Component& component) {
    const auto found = std::ranges::find(components, &component, &std::shared_ptr<Component>::get);
    if (found == components.end()) return;
    const auto kept = *found;
    components.erase(found);
    if (component.isRunning) {
        component.isRunning = false;
        GuardMoment(component, "Disabled", [&] { component.Disabled(); });
    }
    component.End();
}

void SceneObject::FailOfMissingComponent(std::string_view type) const {
    Fail("{} has no {}", Whereabouts(*this), type);
}

namespace {

// Takes the components by value: handlers may change those of the object.
template <class Failed>
int SendToAll(std::vector<std::shared_ptr<Component>> components, std::string_view message, AnyReference argument,
              Failed failed) {
    int handled = 0;
    for (const auto& component : components) {
        if (component->IsDestroyed()) continue;
        try {
            handled += component->Type().Send(dynamic_cast<void*>(component.get()), message, argument);
        } catch (...) {
            failed(*component);
        }
    }
    return handled;
}

}  // namespace

int SceneObject::Send(std::string_view message, AnyReference argument) {
    if (!isActive) return 0;
    return SendToAll(components, message, argument,
                     [&](const Component& component) { PassOnErrorOf(component, message); });
}

// Sends the message to the whole tree. When one component fails, its error is reported, and the others still hear the
// message.
int SceneObject::SendToTree(std::string_view message, AnyReference argument) {
    if (!isActive) return 0;
    const auto self = shared_from_this();
    int handled = SendToAll(components, message, argument, [&](const Component& component) {
        ReportErrorOf(component, std::string(message).c_str());
    });
    const auto below = children;
    for (const auto& child : below) handled += child->SendToTree(message, argument);
    return handled;
}

void SceneObject::SetLayerOfTree(int newLayer) {
    layer = newLayer;
    for (const auto& child : children) child->SetLayerOfTree(newLayer);
}

// ---- Place

void SceneObject::PlaceChanged() {
    if (!isPlaceKnown) return;  // then the places below it aren't known either
    isPlaceKnown = false;
    for (const auto& child : children) child->PlaceChanged();
}

const mat4& SceneObject::ToWorld() const {
    if (isPlaceKnown) return toWorld;
    const quat& turn = localRotation;
    mat4 local(1);
    if (turn.x != 0 || turn.y != 0) {
        local = glm::mat4_cast(turn);
    } else if (turn.z != 0) {  // in the plane, as nearly all are
        local[0][0] = local[1][1] = 1 - 2 * turn.z * turn.z;
        local[0][1] = 2 * turn.w * turn.z;
        local[1][0] = -local[0][1];
    }
    local[0] *= localScale.x;
    local[1] *= localScale.y;
    local[2] *= localScale.z;
    local[3] = vec4(localPosition, 1);
    toWorld = parent ? parent->ToWorld() * local : local;
    isPlaceKnown = true;
    return toWorld;
}

void SceneObject::SetLocalPosition(vec3 position) {
    if (localPosition == position) return;
    localPosition = position;
    PlaceChanged();
}
void SceneObject::SetLocalRotation(quat rotation) {
    localRotation = rotation;
    PlaceChanged();
}
void SceneObject::SetLocalScale(vec3 scale) {
    if (localScale == scale) return;
    localScale = scale;
    PlaceChanged();
}
float SceneObject::LocalAngle() const { return EulerOf(localRotation).z; }
void SceneObject::SetLocalAngle(float degrees) { SetLocalRotation(RotationFromEuler({0, 0, degrees})); }

void SceneObject::SetPosition(vec3 position) { SetLocalPosition(parent ? parent->PointToLocal(position) : position); }
quat SceneObject::Rotation() const { return parent ? parent->Rotation() * localRotation : localRotation; }
void SceneObject::SetRotation(quat rotation) {
    SetLocalRotation(parent ? glm::inverse(parent->Rotation()) * rotation : rotation);
}
vec3 SceneObject::Scale() const { return parent ? parent->Scale() * localScale : localScale; }
