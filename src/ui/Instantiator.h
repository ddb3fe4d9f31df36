#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/assets/Overrides.h"
#include "engine/scene/MethodReference.h"
#include "ui/UIElement.h"

class InstantiatorTraits;

// Makes a copy of another template as its only child, and sets the copy's properties as they are written where it
// stands:
//
//   <UIInstantiator prefab="$UI/Blocks/Button"><set Title="Play" Receiver="@.!PlayClicked"/></UIInstantiator>
//
// Properties that aren't mentioned get their default values.
class InstantiatorBase : public Component {
public:
    static void Describe(Description<InstantiatorBase>& type);

    // Makes the copy, in place of an earlier one. This is called by itself when the object becomes active for the first
    // time.
    virtual void CreateInstance();
    void DestroyInstance();
    virtual SceneObject* GetPrefab() const = 0;

    SceneObject* GetInstance() const { return instance.Get(); }  // null while there is none
    template <class T>
    T* GetInstance() const {
        return instance ? instance->Get<T>() : nullptr;
    }
    InstantiatorTraits* InstanceTraits() const;

    // Sets one more property, besides those in the template. If the copy exists, it is changed at once.
    void SetOverride(const std::string& property, std::string text);
    // Sets a property of an object that was placed without an instantiator. False when the object has no such property
    // or the text isn't a value for it. Nothing has changed then.
    static bool SetProperty(SceneObject& object, std::string_view property, std::string_view text);

protected:
    void Created() override;
    void Destroyed() override { DestroyInstance(); }

private:
    struct PropertyOverride {
        static void Describe(Description<PropertyOverride>& type);
        std::string property, text;
        Handle<Thing> thing;
        std::shared_ptr<Asset> asset;
    };
    static void TakeOverride(Component& component, const std::string& property, const Override& value);
    const PropertyOverride* Find(std::string_view property) const;
    void ApplyParameters();
    void ApplyProperty(Component& component, void* object, const Property& property);

    Handle<SceneObject> instance;
    std::vector<PropertyOverride> overrides;
};

class Instantiator : public InstantiatorBase {
public:
    static void Describe(auto& type) {
        type.template Extends<InstantiatorBase>().Field("prefab", &Instantiator::prefab);
    }
    SceneObject* GetPrefab() const override { return prefab.Get(); }
    Handle<SceneObject> prefab;
};

// The copy fills the element on this object.
class UIInstantiator : public Instantiator {
public:
    static void Describe(Description<UIInstantiator>& type);
    void CreateInstance() override;
    bool shouldStartDisabled = false;
};

// Moves its object into the copy that an instantiator before it has made: so a badge pops up, gives way and goes with
// its button.
class PartOfInstance final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>().Field("of", &PartOfInstance::of); }

protected:
    void Created() override;

private:
    Handle<UIInstantiator> of;
};

// On the root of a template: tells its copy who made it.
class InstantiatorTraits : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    Handle<InstantiatorBase> Instantiator;
};

// Holds templates within a template: what lies below never runs, and is there to be copied.
class EmbeddedPrefabs final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

protected:
    void Created() override { Owner().SetActive(false); }
};
