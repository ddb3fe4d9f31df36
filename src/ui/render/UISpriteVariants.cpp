/*
 * Draws sprites partly filled, tapered, as a triangle or in tiles, and plays a sprite through
 * names from its atlas. The OnFill methods work in the widget's own space, where x runs from 0 to
 * the width and y from 0 down to minus the height, and write corners, texture coordinates and
 * colours into the buffer they are given. The animation draws nothing itself: RebuildSpriteList
 * gathers the matching names, and Update hands them in turn to the sprite on the same object.
 */
#include "ui/UISpriteVariants.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/app/Time.h"

// ---- Filled

void UIFilledSprite::Describe(Description<UIFilledSprite>& type) {
    type.Extends<UISprite>()
        .Field("mFillDirection", &UIFilledSprite::mFillDirection)
        .Field("mFillAmount", &UIFilledSprite::mFillAmount)
        .Field("mInvert", &UIFilledSprite::mInvert);
}

void UIFilledSprite::SetFillAmount(float amount) {
    amount = std::clamp(amount, 0.0f, 1.0f);
    // Compared after clamping, so 7 on a sprite already at 1 causes no rebuild.
    if (amount == mFillAmount) return;
    mFillAmount = amount;
    MarkAsChanged();
}

namespace {

// The way of a clock hand around its middle, anticlockwise, as shares of the picture from its lower left corner. Each
// second place is a corner; between two others lies a quarter turn.
struct Sweep {
    vec2 middle;
    std::vector<vec2> way;
};
// The ways hold 3, 5 and 9 places, which make one, two and four quarter turns. A direction that is
// neither Radial90 nor Radial180 gets the full circle.
const Sweep& SweepOf(UIFilledSprite::FillDirection direction) {
    static const Sweep quarter{{0, 0}, {{1, 0}, {1, 1}, {0, 1}}};
    static const Sweep half{{0, 0.5f}, {{0, 0}, {1, 0}, {1, 0.5f}, {1, 1}, {0, 1}}};
    static const Sweep full{{0.5f, 0.5f},
                            {{0.5f, 1}, {0, 1}, {0, 0.5f}, {0, 0}, {0.5f, 0}, {1, 0}, {1, 0.5f}, {1, 1}, {0.5f, 1}}};
    return direction == UIFilledSprite::FillDirection::Radial90    ? quarter
           : direction == UIFilledSprite::FillDirection::Radial180 ? half
                                                                   : full;
}

}  // namespace

void UIFilledSprite::OnFill(MeshData& data) {
    Picture picture;
    if (!FindPicture(picture) || mFillAmount < 0.001f) return;
    const vec2 size = Size();
    const Rect uv = picture.outer;
    const auto place = [&](vec2 share) { return vec2(share.x, share.y - 1) * size; };
    const auto texture = [&](vec2 share) { return vec2(uv.x, uv.y) + share * uv.Size(); };

    if (mFillDirection == FillDirection::Horizontal || mFillDirection == FillDirection::Vertical) {
        vec2 low(0), high(1);
        const int axis = mFillDirection == FillDirection::Horizontal ? 0 : 1;
        // Inverted, the filled part keeps to the right or upper edge: 0.25 of a width of 100
        // covers 75 to 100 instead of 0 to 25.
        if (mInvert)
            low[axis] = 1 - mFillAmount;
        else
            high[axis] = mFillAmount;
        return data.AddQuad(place(low), place(high), texture(low), texture(high), color);
    }

    const Sweep& sweep = SweepOf(mFillDirection);
    const std::size_t last = sweep.way.size() - 1;
    // Reading the way from its end turns the hand clockwise.
    const auto at = [&](std::size_t i) { return sweep.way[mInvert ? last - i : i]; };
    for (std::size_t i = 0; i < last; i += 2) {
        // The part of this quarter that is filled. With 0.625 of a full circle, 0.625 * 4 = 2.5,
        // so two quarters are whole, the third gets 0.5 and the fourth ends the loop.
        const float turn = std::min(mFillAmount * static_cast<float>(last / 2) - static_cast<float>(i / 2), 1.0f);
        if (turn < 0.001f) break;
        const float angle = turn * std::numbers::pi_v<float> / 2;
        const vec2 start = at(i), corner = at(i + 1), end = at(i + 2);
        // Up to half a quarter the hand meets the side from start to corner, at the tangent of its
        // angle; after that the side from corner to end, at the cotangent. At exactly half the
        // tangent is 1 and the hand points into the corner.
        const vec2 hand = turn <= 0.5f ? glm::mix(start, corner, std::tan(angle))
                                       : glm::mix(end, corner, std::cos(angle) / std::sin(angle));
        // Before the corner is reached the hand's point is added twice, so that a triangle still
        // has the four places of a quad.
        for (const vec2 share : {start, turn <= 0.5f ? hand : corner, hand, sweep.middle}) {
            data.verts.emplace_back(place(share), 0);
            data.uvs.push_back(texture(share));
            data.colors.push_back(color);
        }
    }
}

// ---- Narrower, pointed, repeated

void UITaperedSprite::Describe(Description<UITaperedSprite>& type) {
    type.Extends<UISprite>().Field("taperAmount", &UITaperedSprite::taperAmount);
}

void UITaperedSprite::OnFill(MeshData& data) {
    UISprite::OnFill(data);
    data.TaperDownwards(taperAmount);
}

// The upper edge spans the whole width and the tip lies at the middle of the lower one. Three
// corners make no quad, so the indices are set here too.
void UITriangleSprite::OnFill(MeshData& data) {
    Picture picture;
    if (!FindPicture(picture)) return;
    const vec2 size = Size();
    const Rect uv = picture.outer;
    data.verts = {{0, 0, 0}, {size.x, 0, 0}, {size.x / 2, -size.y, 0}};
    data.uvs = {{uv.x, uv.Top()}, {uv.Right(), uv.Top()}, {uv.Center().x, uv.y}};
    data.colors.assign(3, color);
    data.GetIndices() = {0, 1, 2};
}

void UITiledSprite::OnFill(MeshData& data) {
    Picture picture;
    const vec2 size = Size();
    if (!FindPicture(picture) || size.x <= 0 || size.y <= 0) return;
    const Rect uv = picture.inner;
    // Draws no more than a hundred tiles in a row, however small they are.
    const vec2 tile = glm::max(uv.Size() * picture.pixels, size / 100.0f);
    for (float y = 0; y < size.y; y += tile.y) {
        for (float x = 0; x < size.x; x += tile.x) {
            // The last tile of a row or column is cut, and its texture with it, from the right and
            // from below. At a width of 100 and tiles of 30, the fourth shows 10, a third of the
            // picture.
            const vec2 shown = glm::min(size - vec2(x, y), tile), share = shown / tile;
            data.AddQuad({x, -y - shown.y}, {x + shown.x, -y}, {uv.x, uv.Top() - share.y * uv.height},
                         {uv.x + share.x * uv.width, uv.Top()}, color);
        }
    }
}

// ---- Animated

void UISpriteAnimation::Describe(Description<UISpriteAnimation>& type) {
    type.Extends<Component>().Field("mFPS", &UISpriteAnimation::mFPS).Field("mPrefix", &UISpriteAnimation::mPrefix);
}

void UISpriteAnimation::SetNamePrefix(std::string prefix) {
    if (prefix == mPrefix) return;
    mPrefix = std::move(prefix);
    RebuildSpriteList();
}

void UISpriteAnimation::RebuildSpriteList() {
    names.clear();
    index = 0;
    const UISprite* sprite = Get<UISprite>();
    if (!sprite || !sprite->Atlas()) return;
    names = sprite->Atlas()->GetListOfSprites();
    std::erase_if(names, [this](const std::string& name) { return !name.starts_with(mPrefix); });
    // The order is by character, so "walk10" comes before "walk2" unless the numbers are padded
    // with zeros.
    std::ranges::sort(names);
}

void UISpriteAnimation::Update() {
    if (names.size() < 2) return;
    waited += Time::Delta();
    const float duration = mFPS > 0 ? 1 / static_cast<float>(mFPS) : 0;
    if (waited <= duration) return;
    // The rest of the time carries over, which keeps the average speed right when frames and
    // updates don't line up. One update moves on by one name at most.
    waited = duration > 0 ? waited - duration : 0;
    index = (index + 1) % names.size();
    if (UISprite* sprite = Get<UISprite>()) sprite->SetSpriteName(names[index]);
}
