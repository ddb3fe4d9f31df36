#include <algorithm>
#include <unordered_map>
#include <vector>

#include "engine/scene/MethodReference.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SourceLine.h"

namespace {

using Copies = std::unordered_map<const Thing*, Thing*>;

void CopyFields(Component& copy, const Component& original) {
    const void* from = dynamic_cast<const void*>(&original);
    void* to = dynamic_cast<void*>(&copy);
    for (const TypeInfo* type = &copy.Type(); type;) {
        for (const Member& field : type->fields) field.type->Copy(field.In(to), field.In(from));
        if (!type->base) break;
        from = type->toBase(const_cast<void*>(from));
        to = type->toBase(to);
        type = type->base;
    }
}

void Repoint(const ValueType& type, void* value, const Copies& copies);

void RepointFields(const TypeInfo& type, void* object, const Copies& copies) {
    type.ForEach(&TypeInfo::fields, object,
                 [&](const Member& field, void* part) { Repoint(*field.type, field.In(part), copies); });
}

// References into the original tree point into the copy from now on; others stay.
void Repoint(const ValueType& type, void* value, const Copies& copies) {
    switch (type.kind) {
        case ValueType::Kind::Reference: {
            const auto target = static_cast<const ReferenceType&>(type).target;
            if (target == ReferenceType::Target::ScenePart) {
                const auto& handle = static_cast<const HandleType&>(type);
                if (const auto copy = copies.find(handle.Get(value)); copy != copies.end())
                    handle.Set(value, copy->second);
            } else if (target == ReferenceType::Target::Method) {
                auto& method = *static_cast<MethodReference*>(value);
                const auto copy = copies.find(method.receiver.Get());
                if (copy != copies.end()) method.receiver = dynamic_cast<SceneObject*>(copy->second);
            }
            break;
        }
        case ValueType::Kind::List: {
            const auto& list = static_cast<const ListType&>(type);
            for (std::size_t i = 0; i < list.Count(value); ++i) Repoint(list.Element(), list.At(value, i), copies);
            break;
        }
        case ValueType::Kind::Optional: {
            const auto& optional = static_cast<const OptionalType&>(type);
            if (auto* inner = const_cast<void*>(optional.Get(value))) Repoint(optional.Element(), inner, copies);
            break;
        }
        case ValueType::Kind::Record:
            RepointFields(static_cast<const RecordType&>(type).Type(), value, copies);
            break;
        default:
            break;
    }
}

std::shared_ptr<SceneObject> CopyTree(const SceneObject& original, Copies& copies) {
    auto copy = SceneObject::MakeTemplate(original.Name());
    if (const SourceLine* source = FindSourceLine(original)) SetSourceLine(*copy, *source);
    copy->SetActive(original.IsActiveSelf());
    copy->SetLayer(original.Layer());
    copy->SetLocalPosition(original.LocalPosition());
    copy->SetLocalRotation(original.LocalRotation());
    copy->SetLocalScale(original.LocalScale());
    copies.emplace(&original, copy.get());
    std::vector<const Component*> taken;
    for (const auto& component : original.Components()) {
        // When another component has already added this one to the copy, that one gets the values.
        const auto present = copy->Components();
        const auto companion = std::ranges::find_if(present, [&](const auto& other) {
            return &other->Type() == &component->Type() && std::ranges::find(taken, other.get()) == taken.end();
        });
        Component& made = companion != present.end() ? **companion : copy->Add(component->Type());
        taken.push_back(&made);
        CopyFields(made, *component);
        copies.emplace(component.get(), &made);
    }
    for (const auto& child : original.Children()) CopyTree(*child, copies)->SetParent(copy.get());
    return copy;
}

}  // namespace

SceneObject& SceneObject::Clone(const SceneObject& original, SceneObject* parent) {
    Copies copies;
    auto copy = CopyTree(original, copies);
    for (const auto& [from, to] : copies) {
        if (auto* component = dynamic_cast<Component*>(to))
            RepointFields(component->Type(), dynamic_cast<void*>(component), copies);
    }
    SceneObject& made = *copy;
    made.Attach(std::move(copy), parent);
    return made;
}
