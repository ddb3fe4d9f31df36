#include "levelplay/flow/QuitConsequences.h"

void ViewWithConsequences::Describe(Description<ViewWithConsequences>& type) {
    type.Extends<UIView>()
        .Field("consequencesContainer", &ViewWithConsequences::consequencesContainer)
        .Field("hiddenByConsequences", &ViewWithConsequences::hiddenByConsequences);
}

IQuitConsequencesPlugin* QuitConsequencesController::FindPlugin() const {
    for (const auto& plugin : plugins) {
        if (plugin->WillShowConsequence()) return plugin.get();
    }
    return nullptr;
}

Routine QuitConsequencesController::Show(Handle<ViewWithConsequences> view) {
    IQuitConsequencesPlugin* plugin = FindPlugin();
    if (!plugin || !view) co_return;
    for (const auto& object : view->hiddenByConsequences) object->SetActive(false);
    shownDisplay = &plugin->CreateConsequencesDisplay();
    SceneObject& object = shownDisplay->Owner();
    SceneObject& container = view->consequencesContainer->Owner();
    object.SetParent(&container);
    object.SetLocalPosition({0, 0, object.LocalPosition().z});
    object.SetLayerOfTree(container.Layer());
    object.Need<UIElement>().SetSizeAndDoLayout(view->consequencesContainer->Size());
    co_yield shownDisplay->Show();
}

Routine QuitConsequencesController::Close(Handle<ViewWithConsequences> view, bool willKeepPlaying) {
    const Handle<QuitConsequencesDisplay> display = std::exchange(shownDisplay, {});
    if (!display || !view) co_return;
    co_yield display->Hide(willKeepPlaying);
    if (!willKeepPlaying) co_return;  // the view leaves as it is
    if (display) display->Owner().Destroy();
    for (const auto& object : view->hiddenByConsequences) object->SetActive(true);
}
