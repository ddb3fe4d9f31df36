#pragma once

#include <vector>

#include "engine/animation/ClipAnimation.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "runtime/Routine.h"
#include "runtime/SoundDefinition.h"
#include "ui/Instantiator.h"

// A lock of a gate, and its key.
class Keyhole final : public Component {
public:
    enum class LockState : int { Locked = 0, Opened = 1 };
    static void Describe(Description<Keyhole>& type);

    void SetState(LockState state);
    Routine Insert();  // the key comes, and turns

private:
    Handle<SceneObject> keyholeUnlocked;
    Handle<ClipAnimation> insert;
    SoundDefinition inserted;
};

class GateKeyHoles final : public Component {
public:
    static void Describe(Description<GateKeyHoles>& type);
    void Refresh(int numKeys);
    Routine Insert(int index);  // 0 to 2

private:
    std::vector<Handle<UIInstantiator>> keyholes;
};

// The gate as a picture. It is as large as the height of its element allows.
class GateScene final : public Component {
public:
    static void Describe(Description<GateScene>& type);
    GateKeyHoles& Keyholes() const { return *keyholes; }
    void Wrap();  // as a gift, which needs no keys
    Routine Open();

protected:
    void Enabled() override;

private:
    void Fit();

    Handle<SceneObject> picture, bar, bow;
    Handle<GateKeyHoles> keyholes;
    Handle<ClipAnimation> opening;
    Handle<SkeletalAnimation> captain;
    Subscription resized;
};
