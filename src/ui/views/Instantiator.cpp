#include "ui/Instantiator.h"

#include <algorithm>

#include "base/Errors.h"
#include "base/Log.h"
#include "base/ParseValue.h"
#include "engine/scene/NeedsComponent.h"
#include "engine/scene/SourceLine.h"
#include "ui/UIViewManager.h"

void InstantiatorBase::PropertyOverride::Describe(Description<PropertyOverride>& type) {
    type.Field("property", &PropertyOverride::property)
        .Field("text", &PropertyOverride::text)
        .Field("thing", &PropertyOverride::thing)
        .Field("asset", &PropertyOverride::asset);
}
void InstantiatorBase::Describe(Description<InstantiatorBase>& type) {
    type.Extends<Component>()
        .Field("overrides", &InstantiatorBase::overrides)
        .With(TakesOverrides{&InstantiatorBase::TakeOverride});
}
void UIInstantiator::Describe(Description<UIInstantiator>& type) {
    type.Extends<Instantiator>()
        .Field("shouldStartDisabled", &UIInstantiator::shouldStartDisabled)
        .With(NeedsComponent{&TypeOf<UIElement>()});
}

void InstantiatorBase::TakeOverride(Component& component, const std::string& property, const Override& value) {
    static_cast<InstantiatorBase&>(component).overrides.push_back({property, value.text, value.thing, value.asset});
}

// ---- The copy

void InstantiatorBase::Created() {
    if (!instance) CreateInstance();
}

void InstantiatorBase::CreateInstance() {
    if (Owner().GetAbove<EmbeddedPrefabs>()) return;
    DestroyInstance();
    SceneObject* prefab = GetPrefab();
    if (!prefab) return;
    instance = &SceneObject::Clone(*prefab, &Owner());
    instance->SetName(prefab->Name() + "_instance");
    instance->SetLocalPosition(vec3(0));
    instance->SetLocalRotation(quat(1, 0, 0, 0));
    instance->SetLocalScale(1);
    instance->SetLayerOfTree(Owner().Layer());
    if (auto* traits = InstanceTraits()) traits->Instantiator = this;
    ApplyParameters();
}

void InstantiatorBase::DestroyInstance() {
    if (instance && instance->Parent() == &Owner()) instance->Destroy();  // whoever has taken it away keeps it
    instance = nullptr;
}

InstantiatorTraits* InstantiatorBase::InstanceTraits() const { return GetInstance<InstantiatorTraits>(); }

void UIInstantiator::CreateInstance() {
    Instantiator::CreateInstance();
    if (!GetInstance()) return;
    GetInstance()->SetActive(!shouldStartDisabled);
    auto* element = GetInstance<UIElement>();
    if (!element) return;
    element->autoSizing = UIAutoSizing::AllCorners;
    auto& own = Owner().Need<UIElement>();
    if (own.SizeIsValid())
        element->SetSizeAndDoLayout(own.Size());
    else
        own.SetSize(element->Size());
}

void PartOfInstance::Created() {
    SceneObject* instance = of->GetInstance();
    if (!instance) Fail("{} comes before what it is a part of", Whereabouts(Owner()));
    Owner().SetParent(instance, SceneObject::Keep::World);
}

// ---- Its properties

const InstantiatorBase::PropertyOverride* InstantiatorBase::Find(std::string_view property) const {
    const auto found = std::ranges::find(overrides, property, &PropertyOverride::property);
    return found == overrides.end() ? nullptr : &*found;
}

void InstantiatorBase::SetOverride(const std::string& property, std::string text) {
    std::erase_if(overrides, [&](const PropertyOverride& other) { return other.property == property; });
    overrides.push_back({property, std::move(text), {}, {}});
    if (instance) ApplyParameters();
}

bool InstantiatorBase::SetProperty(SceneObject& object, std::string_view property, std::string_view text) {
    bool isSet = false;
    for (const auto& component : object.Components()) {
        component->Type().ForEach(&TypeInfo::properties, dynamic_cast<void*>(component.get()),
                                  [&](const Property& found, void* self) {
                                      if (found.name != property) return;
                                      found.setFromDefault(self, [&](void* value) {
                                          found.get(self, value);
                                          isSet |= ParseValue(*found.type, value, text);
                                      });
                                  });
    }
    return isSet;
}

void InstantiatorBase::ApplyParameters() {
    std::vector<std::string_view> known;
    for (const auto& component : instance->Components()) {
        component->Type().ForEach(&TypeInfo::properties, dynamic_cast<void*>(component.get()),
                                  [&](const Property& property, void* object) {
                                      known.push_back(property.name);
                                      ApplyProperty(*component, object, property);
                                  });
    }
    for (const PropertyOverride& override : overrides) {
        if (std::ranges::find(known, override.property) == known.end())
            Log::Error("{}: nothing on '{}' has a property '{}'", Whereabouts(Owner()), instance->Name(),
                       override.property);
    }
}

void InstantiatorBase::ApplyProperty(Component& component, void* object, const Property& property) {
    const PropertyOverride* override = Find(property.name);
    if (!override) return property.setFromDefault(object, {});
    const ValueType& type = *property.type;
    property.setFromDefault(object, [&](void* value) {
        if (type.kind == ValueType::Kind::Reference) {
            const auto& reference = static_cast<const ReferenceType&>(type);
            if (reference.target == ReferenceType::Target::Method)
                *static_cast<MethodReference*>(value) = {dynamic_cast<SceneObject*>(override->thing.Get()),
                                                         override->text};
            else if (reference.target == ReferenceType::Target::Resource)
                static_cast<const AssetReferenceType&>(type).Set(value, override->asset);
            else
                static_cast<const HandleType&>(type).Set(value, override->thing.Get());
            return;
        }
        const std::string text = property.isLocalizable ? UIViewManager::Localize(override->text) : override->text;
        if (!ParseValue(type, value, text))
            Log::Error("{}: '{}' is no {} for the property '{}' of a {}", Whereabouts(Owner()), text, type.name,
                       property.name, component.Type().name);
    });
}
