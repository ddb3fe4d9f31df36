#pragma once

#include <memory>
#include <type_traits>
#include <utility>

#include "base/Color.h"
#include "base/Event.h"
#include "engine/render/MeshRenderer.h"
#include "ui/MeshData.h"
#include "ui/UIElement.h"

enum class UIPivot : int {
    TopLeft = 0,
    Top = 1,
    TopRight = 2,
    Left = 3,
    Center = 4,
    Right = 5,
    BottomLeft = 6,
    Bottom = 7,
    BottomRight = 8
};

// Everything that is drawn on a screen: a component with a mesh of its own, as large as the element on its object.
// Setters only note what has changed; the mesh is made anew once a frame, after the layout.
class UIWidget : public Component {
public:
    static void Describe(Description<UIWidget>& type);

    Color GetColor() const { return color; }
    void SetColor(Color value);
    float Alpha() const { return color.a; }
    void SetAlpha(float alpha) { SetColor(color.WithAlpha(alpha)); }

    UIPivot Pivot() const { return pivot; }
    void SetPivot(UIPivot value);
    // The place of the pivot, as fractions of the size from the upper left corner.
    virtual vec2 PivotOffset() const;

    UIElement* Element() const { return Get<UIElement>(); }
    vec2 Size() const;
    void SetSize(vec2 size);

    virtual void MarkAsChanged() { change = Change::All; }
    bool IsMarkedForChange() const { return change != Change::None; }
    void MarkMaterialsDirty() { handedMaterials = 0; }
    // Makes the mesh now, if something has changed.
    void UpdateGeometry();

    // Sets a public field of a subclass and makes the widget anew: `label.Set(&UILabel::mTextHeight, 20)`.
    template <class Self, class Widget, class Value>
    void Set(this Self& self, Value Widget::* field, std::type_identity_t<Value> value) {
        if (self.*field == value) return;
        self.*field = std::move(value);
        self.MarkAsChanged();
    }

    // Raised after each complete fill, before the mesh is made. Listeners can change the mesh, in the order in which
    // they have subscribed.
    Event<MeshData&> onPostFill;

    // The material of a submesh; null when there is none.
    virtual std::shared_ptr<Material> GetMaterial(std::size_t index = 0) = 0;
    Mesh& GetMesh() const { return *mesh; }

    // For a widget whose picture has changed without its doing: it is rebuilt in the late step of this frame, in
    // whatever order components run.
    static void MarkAsChangedInLateUpdate(UIWidget& widget);

protected:
    // Called once, before the first fill.
    virtual void Initialize() {}
    // Must add the widget's quads.
    virtual void OnFill(MeshData& data) = 0;
    // Called when only the colours have changed. Return false if the whole mesh has to be made again.
    virtual bool UpdateGeometryColorsOnly(Mesh&) { return false; }

    void Created() override;
    void LateUpdate() override;

    void UIElementNeedDefaultSize();

    Color color = Color::white;
    UIPivot pivot = UIPivot::Center;

private:
    enum class Change { None, Colors, All };

    Change change = Change::All;
    bool isQueued = false;
    std::shared_ptr<Mesh> mesh;
    std::size_t handedMaterials = 0;
};

// Reworks the mesh of the widget on the same object after each fill.
class UIWidgetModifier : public Component {
public:
    static void Describe(auto& type) { type.template Extends<Component>(); }
    virtual void Modify(MeshData& data) = 0;
    // Whether the modifier sets colours. If so, a change of the widget's colour needs a complete fill.
    virtual bool GivesColors() const { return false; }
    void MarkAsChanged();
    // Sets a public field of a subclass and makes the widget anew.
    template <class Self, class Modifier, class Value>
    void Set(this Self& self, Value Modifier::* field, std::type_identity_t<Value> value) {
        if (self.*field == value) return;
        self.*field = value;
        self.MarkAsChanged();
    }

protected:
    void Enabled() override;
    void Disabled() override;

private:
    Subscription subscription;
};
