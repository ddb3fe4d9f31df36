#include "ui/TextCursor.h"

#include <algorithm>

#include "engine/app/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/ClipArea.h"

namespace {

constexpr float caretWidth = 3, blink = 0.5f;

}  // namespace

std::shared_ptr<Material> TextCursor::GetMaterial(std::size_t index) {
    static const auto plain = std::make_shared<Material>();
    return index == 0 ? plain : nullptr;
}

void TextCursor::Follow(std::shared_ptr<ScreenKeyboard> writing) {
    keyboard = std::move(writing);
    const ClipArea* window = ClipArea::Above(Label().Owner());
    const Camera* camera = Camera::OfLayer(Owner().Layer());
    keyboard->SetLayout(
        [label = Handle(&Label())](std::u32string_view text) {
            return label ? label->FindCaretPlaces(text) : std::vector<vec2>();
        },
        window && camera ? window->InViewport(*camera) : Rect{0, 0, 1, 1});
}

// The label has got its text by now.
void TextCursor::LateUpdate() {
    Label().UpdateGeometry();
    if (keyboard) MarkAsChanged();
    if (keyboard && !keyboard->IsActive()) keyboard = nullptr;
    if (keyboard) {
        FollowPointer();
        places = Label().FindCaretPlaces(keyboard->Letters());
        const std::pair now(keyboard->Caret(), places.size());
        timeStill = std::exchange(lastChange, now) == now ? timeStill + Time::UnscaledDelta() : 0;
    }
    KeepInSight();
    UIWidget::LateUpdate();
}

// A press elsewhere has closed the keyboard.
void TextCursor::FollowPointer() {
    const Camera* camera = Camera::OfLayer(Owner().Layer());
    if (!camera) return;
    const vec2 pointer = Input::PointerPosition(), corner = vec2(-0.5f, 0.5f) * Label().Size();
    const vec2 place = vec2(Label().Owner().PointToLocal(camera->ScreenToWorld(pointer))) - corner;
    if (Input::WentDown(0)) {
        constexpr float longest = 0.4f, farthest = 30;  // in pixels: fingers are clumsy
        const double now = Time::RealTime();
        const bool isSecond = now - timePressed < longest && glm::distance(pointer, placePressed) < farthest;
        isSelecting = !isSecond;
        timePressed = isSecond ? -1 : now;
        placePressed = pointer;
        isSecond ? keyboard->SelectWordAt(place) : keyboard->PointAt(place, false);
    } else if (isSelecting && Input::IsHeld(0)) {
        keyboard->PointAt(place, true);
    } else {
        isSelecting = false;
    }
}

void TextCursor::KeepInSight() {
    const ClipArea* window = ClipArea::Above(Label().Owner());
    if (!window) return;
    const UILabel& label = Label();
    const vec2 room = window->size, size = label.Size();
    vec2 length(size.x, std::max(size.y, label.mTextHeight));
    if (keyboard) {
        const vec2 place = places[keyboard->Caret()];
        const vec2 start(place.x, -place.y - label.mTextHeight / 2), end = start + vec2(caretWidth, label.mTextHeight);
        length = glm::max(length, end);
        scroll = glm::min(glm::max(scroll, end - room), start);
    }
    scroll = glm::clamp(scroll, vec2(0), glm::max(length - room, vec2(0)));
    const vec2 unused = glm::max(room - length, vec2(0));
    const vec2 corner = vec2(-0.5f, 0.5f) * room + vec2(-scroll.x, scroll.y) - unused * label.PivotOffset();
    label.Element()->SetLocalPosition(corner + vec2(0.5f, -0.5f) * size);
}

void TextCursor::OnFill(MeshData& data) {
    if (!keyboard) return;
    const float height = Label().mTextHeight;
    const vec2 corner = vec2(-0.5f, 0.5f) * (Label().Size() - Size());
    const auto add = [&](float left, float right, float middle, Color shown) {
        data.AddQuad(corner + vec2(left, middle - height / 2), corner + vec2(right, middle + height / 2), vec2(0.5f),
                     vec2(0.5f), shown);
    };
    const auto [first, last] = keyboard->Selection();
    for (std::size_t i = first; i < last; ++i) {
        const bool endsLine = places[i].y != places[i + 1].y;
        add(places[i].x, endsLine ? places[i].x + height / 4 : places[i + 1].x, places[i].y, color.WithAlpha(0.35f));
    }
    const vec2 caret = places[keyboard->Caret()];
    const float left = std::max(caret.x - 1, 0.0f);
    if (static_cast<int>(timeStill / blink) % 2 == 0) add(left, left + caretWidth, caret.y, color);
}
