/*
 * Keeps a widget's mesh in step with its size, colour and pivot. Setters only note in change how
 * much is out of date; UpdateGeometry then either recolours the mesh or lets OnFill write into a
 * shared buffer, passes that to the onPostFill listeners and applies the result. Modifiers are
 * such listeners while they are enabled. LateUpdate rebuilds the widget itself and then those that
 * were queued by MarkAsChangedInLateUpdate.
 */
#include "ui/UIWidget.h"

#include <algorithm>
#include <deque>

#include "engine/scene/NeedsComponent.h"

namespace {

// All widgets fill the same buffer in turn. Where filling one widget rebuilds another, that one takes the next buffer.
std::deque<MeshData> buffers;
std::size_t buffersInUse = 0;

// Borrows the next free buffer for its lifetime; nested ones must end in reverse order. The
// buffers lie in a deque because data stays a valid reference when another is added at the end.
struct Buffer {
    Buffer() : data(buffersInUse < buffers.size() ? buffers[buffersInUse] : buffers.emplace_back()) {
        ++buffersInUse;
        data.Clear();
    }
    ~Buffer() { --buffersInUse; }
    Buffer(const Buffer&) = delete;
    Buffer& operator=(const Buffer&) = delete;
    MeshData& data;
};

std::vector<Handle<UIWidget>> queued;

}  // namespace

void UIWidget::Describe(Description<UIWidget>& type) {
    type.Extends<Component>()
        .Field("color", &UIWidget::color)
        .Field("pivot", &UIWidget::pivot)
        .Message("UIElementNeedDefaultSize", &UIWidget::UIElementNeedDefaultSize)
        .Message("SetAlpha", &UIWidget::SetAlpha)
        .With(NeedsComponent{&TypeOf<MeshRenderer>()});
}

void UIWidget::Created() {
    mesh = std::make_shared<Mesh>();
    Owner().Need<MeshRenderer>().mesh = mesh;
    Initialize();
    MarkAsChanged();
    UpdateGeometry();
}

void UIWidget::SetColor(Color value) {
    if (value == color) return;
    // A pending Change::All must stay, or the new shape would be lost to a mere recolouring.
    if (change == Change::None) change = Change::Colors;
    color = value;
}

void UIWidget::SetPivot(UIPivot value) {
    if (value == pivot) return;
    pivot = value;
    change = Change::All;
}

vec2 UIWidget::PivotOffset() const {
    // The pivots count in rows of three. Place 5 is column 2 of row 1, which gives (-1, 0.5).
    const int place = static_cast<int>(pivot);
    return {-0.5f * static_cast<float>(place % 3), 0.5f * static_cast<float>(place / 3)};
}

vec2 UIWidget::Size() const {
    const UIElement* element = Element();
    return element ? element->Size() : vec2(1);
}

void UIWidget::SetSize(vec2 size) {
    UIElement* element = Element();
    if (!element) return;
    element->SetSize(size);
    MarkAsChanged();
}

void UIWidget::UIElementNeedDefaultSize() {
    if (mesh) SetSize(vec2(mesh->GetBounds().size));
}

void UIWidget::UpdateGeometry() {
    if (!mesh || change == Change::None) return;
    const auto givesColors = [](const UIWidgetModifier* modifier) {
        return modifier->IsEnabled() && modifier->GivesColors();
    };
    // Where an enabled modifier gives colours, recolouring the mesh directly would wipe them out,
    // so even a colour change goes through a full fill.
    const bool needsFill =
        change == Change::All ||
        (onPostFill.HasListeners() && std::ranges::any_of(Owner().GetAll<UIWidgetModifier>(), givesColors));
    if (!needsFill && UpdateGeometryColorsOnly(*mesh)) {
        change = Change::None;
        mesh->Changed();
        return;
    }
    const Buffer buffer;
    MeshData& data = buffer.data;
    OnFill(data);
    onPostFill.Raise(data);
    change = Change::None;  // this also forgets what was marked while the widget was rebuilt
    if (data.IsEmpty()) {
        mesh->Clear();
        mesh->Changed();
        return;
    }
    // Moves the origin from the upper left corner to the centre: at 100 by 100, (0, 0) becomes
    // (-50, 50).
    data.ApplyToMesh(*mesh, vec2(-0.5f, 0.5f) * Size());

    const auto count = static_cast<std::size_t>(data.numSubmeshes);
    if (handedMaterials == count) return;
    auto& materials = Owner().Need<MeshRenderer>().materials;
    materials.clear();
    while (materials.size() < count) {
        auto material = GetMaterial(materials.size());
        if (!material) break;
        materials.push_back(std::move(material));
    }
    // The number really found is kept, so if a material was lacking, the next fill asks again.
    handedMaterials = materials.size();
}

void UIWidget::LateUpdate() {
    UpdateGeometry();
    // Rebuilding one widget may queue others.
    for (int pass = 0; !queued.empty() && pass < 9999; ++pass) {
        // The list is taken out first, because rebuilding may add to queued while this loop runs.
        for (const Handle<UIWidget>& widget : std::exchange(queued, {})) {
            if (!widget) continue;
            // Cleared before the rebuild, so that the widget can be queued again during it.
            widget->isQueued = false;
            widget->MarkAsChanged();
            widget->UpdateGeometry();
        }
    }
}

void UIWidget::MarkAsChangedInLateUpdate(UIWidget& widget) {
    if (!std::exchange(widget.isQueued, true)) queued.emplace_back(&widget);
}

void UIWidgetModifier::MarkAsChanged() {
    if (UIWidget* widget = Get<UIWidget>()) widget->MarkAsChanged();
}

void UIWidgetModifier::Enabled() {
    if (UIWidget* widget = Get<UIWidget>())
        subscription = widget->onPostFill.Subscribe([this](MeshData& data) { Modify(data); });
    MarkAsChanged();
}

void UIWidgetModifier::Disabled() {
    subscription.End();
    MarkAsChanged();
}
