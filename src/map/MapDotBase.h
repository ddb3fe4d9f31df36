#pragma once

#include "engine/scene/Component.h"
#include "levels/LevelProxy.h"

// A place on a map that can be tapped, and stands for an entry of its levels.
class MapDotBase : public Component {
public:
    static void Describe(auto& type) {
        type.template Extends<Component>().Property("LevelId", &MapDotBase::SetLevelId, &MapDotBase::LevelId);
    }

    virtual bool IsUnlocked() const = 0;
    virtual bool IsCompleted() const = 0;
    int LevelId() const { return dotIndex; }
    void SetLevelId(int index) {
        dotIndex = index;
        UpdateUI();
    }
    virtual void UpdateUI() = 0;
    MapIdentifier Map() const { return map; }
    void SetMap(MapIdentifier newMap) { map = newMap; }  // before its LevelId

private:
    MapIdentifier map = "Main";
    int dotIndex = 0;
};
