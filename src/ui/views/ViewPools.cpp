#include "ui/views/ViewPools.h"

#include <algorithm>

#include "engine/assets/FindByName.h"
#include "engine/assets/Resources.h"
#include "engine/scene/SourceLine.h"

void ViewPools::Created() { root = &SceneObject::Create("_ViewPool", &Owner()); }

void ViewPools::Add(const UIView& prefab) {
    const std::string& name = prefab.Owner().Name();
    if (const auto known = byName.find(name); known != byName.end())
        known->second.prefab = std::static_pointer_cast<SceneObject>(prefab.Owner().shared_from_this());
    else
        Fill(byName[name], prefab);
}

void ViewPools::Fill(Pool& pool, const UIView& prefab) {
    pool.prefab = std::static_pointer_cast<SceneObject>(prefab.Owner().shared_from_this());
    for (int i = 0; i < prefab.poolingAmount; ++i) CreateAvailable(pool);
}

void ViewPools::CreateAvailable(Pool& pool) {
    SceneObject& object = SceneObject::Clone(*pool.prefab, root.Get());
    object.SetActive(false);
    pool.available.emplace_back(&object.Need<UIView>());
}

UIView* ViewPools::Take(const TypeInfo& type) {
    if (const auto known = byType.find(&type); known != byType.end()) return &TakeFrom(known->second);
    const std::string path = Resources::FindTemplate(type.name);
    SceneObject* prefab = path.empty() ? nullptr : Resources::LoadTemplate(path);
    const UIView* view = prefab ? prefab->Get<UIView>() : nullptr;
    if (!view || !view->Type().Is(type)) return nullptr;
    Fill(byType[&type], *view);
    return &TakeFrom(byType[&type]);
}

UIView* ViewPools::Take(const std::string& name) {
    const auto known = byName.find(name);
    return known == byName.end() ? nullptr : &TakeFrom(known->second);
}

UIView& ViewPools::TakeFrom(Pool& pool) {
    const auto isGone = [](const auto& view) { return !view; };
    std::erase_if(pool.available, isGone);
    std::erase_if(pool.used, isGone);
    if (pool.available.empty()) CreateAvailable(pool);
    UIView& view = *pool.available.front();
    pool.available.pop_front();
    pool.used.emplace_back(&view);
    view.Owner().SetActive(true);
    return view;
}

bool ViewPools::TakeBack(UIView& view, bool isDestroyed) {
    const TypeInfo* const shownOnce = view.isShownOnce ? &view.Type() : nullptr;
    if (!TakeBackToItsPool(view, isDestroyed)) return false;
    if (const auto pool = byType.find(shownOnce); pool != byType.end() && pool->second.used.empty()) {
        Resources::UnloadTemplate(Resources::FindTemplate(shownOnce->name));
        byType.erase(pool);
    }
    return true;
}

bool ViewPools::TakeBackToItsPool(UIView& view, bool isDestroyed) {
    const auto from = [&](auto& pools) {
        return std::ranges::any_of(pools, [&](auto& pool) { return TakeBack(pool.second, view, isDestroyed); });
    };
    return from(byType) || from(byName);
}

bool ViewPools::TakeBack(Pool& pool, UIView& view, bool isDestroyed) {
    const auto used = std::ranges::find(pool.used, Handle<UIView>(&view));
    if (used == pool.used.end()) return false;
    pool.used.erase(used);
    GuardMoment(view, "ViewUnload", [&] { view.ReleasedToPool(); });
    if (isDestroyed) return true;
    view.Owner().SetActive(false);
    view.Owner().SetParent(root.Get());
    if (view.poolingAmount > 0)
        pool.available.emplace_back(&view);
    else
        view.Owner().Destroy();
    return true;
}
