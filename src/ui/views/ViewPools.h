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
    // Under the name of its object. A template in the place of another one serves the instances that are made from now
    // on.
    void Add(const UIView& prefab);

    // An instance that waits to be loaded; null when nobody knows its template.
    UIView* Take(const TypeInfo& type);
    UIView* Take(const std::string& name);
    // False for a view that isn't from here.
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
