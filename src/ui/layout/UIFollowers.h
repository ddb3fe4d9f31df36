// Components that tie something else to the place and size of an element.
#pragma once

#include "engine/render/Camera.h"
#include "ui/UIWidget.h"

// Gives another element the size of what the widget on this object has drawn: a frame around a text.
class UISizeModifier final : public UIWidgetModifier {
public:
    static void Describe(Description<UISizeModifier>& type);
    void Modify(MeshData& data) override;

    Handle<UIElement> targetToScale;
    vec2 sizeModifier{0};  // is added
};

// Lets another camera draw into the part of the window that the widget on this object covers.
class UICameraWidgetFollower final : public UIWidgetModifier {
public:
    static void Describe(Description<UICameraWidgetFollower>& type);
    void Modify(MeshData& data) override;

    Handle<Camera> targetCamera;
};

// Keeps another object where this one is. Its depth stays its own.
class UIElementTransformFollower final : public Component {
public:
    static void Describe(Description<UIElementTransformFollower>& type);
    Handle<SceneObject> target;

protected:
    void LateUpdate() override;
};
