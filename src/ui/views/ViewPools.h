#pragma once

#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "ui/UIView.h"

// Keeps the instances of each view between its shows. A view is known by its class, or by the name of a template that
// somebody brought along.
class ViewPools final : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }

    bool Has(const std::string& name) const { return byName.contains(name); }
    // Adds a template under the name of its object. It may replace another one, and then serves the instances that are
    // made from now on.
    void Add(const UIView& prefab);

    // Returns an instance that has yet to be loaded, or null when there is no such template.
    UIView* Take(const TypeInfo& type);
    UIView* Take(const std::string& name);
    // Returns false for a view that doesn't come from these pools.
    bool TakeBack(UIView& view, bool isDestroyed);

protected:
    void Created() override;

private:
    struct Pool {
        std::shared_ptr<SceneObject> prefab;
        std::deque<Handle<UIView>> available;
        std::vector<Handle<UIView>> used;
    };
    void Fill(Pool& pool, const UIView& prefab);
    void CreateAvailable(Pool& pool);
    UIView& TakeFrom(Pool& pool);
    bool TakeBackToItsPool(UIView& view, bool isDestroyed);
    bool TakeBack(Pool& pool, UIView& view, bool isDestroyed);

    std::map<const TypeInfo*, Pool> byType;
    std::map<std::string, Pool> byName;
    Handle<SceneObject> root;
};
