/*
 * Checks widgets by the meshes they produce. Make puts a widget of a given size into the test's
 * scene and fills it at once; a test then changes it, calls UpdateGeometry or runs a frame, and
 * reads corners, texture coordinates or colours back. Positions are relative to the widget's
 * centre, with y pointing up. Sprites take their pictures from a small atlas made in code, whose
 * measures explain most of the expected numbers.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>

#include "base/Log.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Scene.h"
#include "ui/UIModifiers.h"
#include "ui/UIQuads.h"
#include "ui/UISpriteVariants.h"

namespace {

std::shared_ptr<Texture> MakeTexture(int width, int height) { return std::make_shared<Texture>(width, height); }

// "plain" is 50 x 25, "framed" 100 x 100 with 40 around its middle, "halved" its left half, "brick" 30 x 30.
std::shared_ptr<UIAtlas> MakeAtlas() {
    auto atlas = std::make_shared<UIAtlas>();
    // At 200 pixels each way, one pixel is 0.005 in texture coordinates, which the expected values
    // below build on.
    atlas->materials = {std::make_shared<Material>("Unlit/Transparent Colored", MakeTexture(200, 200))};
    atlas->sprites.resize(5);
    atlas->sprites[0] = {.name = "plain", .outer = {0, 0, 50, 25}, .inner = {0, 0, 50, 25}};
    atlas->sprites[1] = {.name = "framed", .outer = {0, 100, 100, 100}, .inner = {40, 140, 20, 20}};
    atlas->sprites[2] = {
        .name = "halved", .outer = {100, 100, 50, 100}, .inner = {100, 100, 50, 100}, .halfSpriteX = true};
    atlas->sprites[3] = {.name = "brick", .outer = {0, 50, 30, 30}, .inner = {0, 50, 30, 30}};
    atlas->sprites[4] = {.name = "missing", .outer = {150, 0, 10, 10}, .inner = {150, 0, 10, 10}};
    atlas->Loaded();
    return atlas;
}

// The quads of a mesh, as rectangles around the widget's centre.
std::vector<Rect> Quads(const UIWidget& widget) {
    const auto& vertices = widget.GetMesh().vertices;
    std::vector<Rect> quads;
    // Four vertices in a row make one quad.
    for (std::size_t i = 0; i + 3 < vertices.size(); i += 4) {
        vec2 low(vertices[i]), high = low;
        for (std::size_t k = i; k < i + 4; ++k)
            low = glm::min(low, vec2(vertices[k])), high = glm::max(high, vec2(vertices[k]));
        // Rounded to hundredths, so that whole rectangles can be compared with == in spite of
        // small float errors.
        const auto round = [](float value) { return std::nearbyint(value * 100) / 100; };
        quads.push_back({round(low.x), round(low.y), round(high.x - low.x), round(high.y - low.y)});
    }
    return quads;
}

// The test framework builds a new one for each test, so neither scene nor atlas carries anything
// over.
struct WidgetTest : testing::Test {
    // Adds the element with its size before the widget, because a widget without an element counts
    // as 1 by 1 and is already filled when it is created. Sprite kinds also get a name and the
    // shared atlas, and the last fill spares the test a frame.
    template <class Widget>
    Widget& Make(vec2 size, const std::string& sprite = {}) {
        SceneObject& object = SceneObject::Create("widget");
        object.Add<UIElement>().SetSize(size);
        auto& widget = object.Add<Widget>();
        if constexpr (std::is_base_of_v<UISprite, Widget>) {
            widget.SetSpriteName(sprite);
            widget.SetAtlas(atlas);
        }
        widget.UpdateGeometry();
        return widget;
    }

    Scene scene;
    std::shared_ptr<UIAtlas> atlas = MakeAtlas();
};

}  // namespace

TEST_F(WidgetTest, BordersKeepTheirSizeAndShrinkTogether) {
    UISprite& sprite = Make<UISprite>({100, 100}, "framed");
    auto quads = Quads(sprite);
    ASSERT_EQ(quads.size(), 9u);
    // Nine quads of two triangles each make 9 * 6 = 54 indices.
    EXPECT_EQ(sprite.GetMesh().submeshes[0].size(), 54u);
    EXPECT_EQ(quads[0], (Rect{-50, -50, 40, 40}));  // the lower left corner comes first
    // The left border takes 40 of the 100, from -50 to -10, which leaves 20 for the centre.
    EXPECT_EQ(quads[4], (Rect{-10, -10, 20, 20}));
    EXPECT_FLOAT_EQ(sprite.GetMesh().uvs[2].x, 0);

    sprite.SetSize({60, 100});
    // SetSize only marks the widget; its LateUpdate in this frame does the rebuilding.
    scene.Frame();
    quads = Quads(sprite);
    // Two borders of 40 need 80 but have 60, so each shrinks to 30. Nothing remains for the middle
    // column, and the right one begins at 0.
    EXPECT_EQ(quads[0].width, 30);
    EXPECT_EQ(quads[1].width, 0);
    EXPECT_EQ(quads[2].x, 0);

    sprite.Set(&UISprite::mFillCenter, false);
    sprite.Set(&UISprite::mFillSides, false);
    sprite.Set(&UISprite::mFillLeft, true);
    scene.Frame();
    EXPECT_EQ(Quads(sprite).size(), 7u);
}

TEST_F(WidgetTest, PlainSpritesKeepTheirProportionsOrMirrorTheirHalf) {
    UISprite& plain = Make<UISprite>({100, 100}, "plain");
    EXPECT_EQ(Quads(plain), (std::vector<Rect>{{-50, -50, 100, 100}}));
    plain.Set(&UISprite::mKeepAspect, true);
    plain.UpdateGeometry();
    // The picture is 50 x 25, twice as wide as high, so a width of 100 allows a height of 50,
    // centred from -25 to 25.
    EXPECT_EQ(Quads(plain), (std::vector<Rect>{{-50, -25, 100, 50}}));

    const UISprite& halved = Make<UISprite>({100, 100}, "halved");
    // The stored half fills the left side, and its mirror image the right one.
    EXPECT_EQ(Quads(halved), (std::vector<Rect>{{-50, -50, 50, 100}, {0, -50, 50, 100}}));
    const auto& uvs = halved.GetMesh().uvs;  // the corners are upper right, lower right, lower left, upper left
    // The half begins at pixel 100 of 200, hence 0.5, and ends at pixel 150, hence 0.75.
    EXPECT_FLOAT_EQ(uvs[2].x, 0.5f);
    // At the seam the picture stops half a pixel early: 0.5 / 200 = 0.0025.
    EXPECT_FLOAT_EQ(uvs[0].x, 0.75f - 0.0025f);
    // Vertex 4 is the upper right corner of the second quad. Being mirrored, it shows the
    // picture's outer edge at 0.5 again.
    EXPECT_FLOAT_EQ(uvs[4].x, 0.5f);
}

TEST_F(WidgetTest, AnUnknownSpriteShowsItsStandInAndIsNamedOnce) {
    // Has to exist before the first sprite is made, since that already logs the warning.
    Log::Capture log;
    UISprite& sprite = Make<UISprite>({10, 10}, "nothing like it");
    EXPECT_EQ(Quads(sprite).size(), 1u);
    // The sprite called "missing" begins at pixel 150 of 200, which is 0.75.
    EXPECT_FLOAT_EQ(sprite.GetMesh().uvs[2].x, 0.75f);
    // A second widget with the same unknown name must not add a second warning.
    Make<UISprite>({10, 10}, "nothing like it");
    EXPECT_EQ(log.Text(), "warning: the atlas '' has no sprite 'nothing like it'\n");
    // An empty name shows nothing at all, and a known one afterwards brings the quad back.
    sprite.SetSpriteName("");
    scene.Frame();
    EXPECT_TRUE(sprite.GetMesh().vertices.empty());
    sprite.SetSpriteName("plain");
    scene.Frame();
    EXPECT_EQ(Quads(sprite).size(), 1u);
}

TEST_F(WidgetTest, AColourAloneLeavesTheShapeAsItIs) {
    UISprite& sprite = Make<UISprite>({100, 100}, "framed");
    int fills = 0;
    // Listeners are called in a full fill only, so this counter tells a refill from a mere
    // recolouring.
    const auto counting = sprite.onPostFill.Subscribe([&](MeshData&) { ++fills; });
    sprite.SetColor({1, 0, 0, 1});
    EXPECT_TRUE(sprite.IsMarkedForChange());
    scene.Frame();
    EXPECT_EQ(fills, 0);
    // Nine quads have 36 vertices, so 35 is the last one; the new colour has reached the whole
    // mesh.
    EXPECT_EQ(sprite.GetMesh().colors.at(35), (Color{1, 0, 0, 1}));
    // Setting the values a widget already has must not mark it.
    sprite.SetColor({1, 0, 0, 1});
    sprite.SetPivot(sprite.Pivot());
    EXPECT_FALSE(sprite.IsMarkedForChange());
    sprite.SetSize({50, 50});
    scene.Frame();
    EXPECT_EQ(fills, 1);
}

TEST_F(WidgetTest, FillsFromOneSideOrLikeAClock) {
    using Direction = UIFilledSprite::FillDirection;
    struct Case {
        Direction direction;
        bool isInverted;
        float amount;
        std::vector<vec2> corners;  // from the upper left corner
    };
    // Straight fills list upper right, lower right, lower left, upper left; round ones list start,
    // corner, hand, middle. Radial90 at 0.5 points the hand exactly into the corner, which is why
    // (100, 0) appears twice. An amount of 0.0005 lies below the smallest one drawn and gives no
    // vertices.
    const Case cases[] = {
        {Direction::Horizontal, false, 0.25f, {{25, 0}, {25, -100}, {0, -100}, {0, 0}}},
        {Direction::Horizontal, true, 0.25f, {{100, 0}, {100, -100}, {75, -100}, {75, 0}}},
        {Direction::Vertical, false, 0.25f, {{100, -75}, {100, -100}, {0, -100}, {0, -75}}},
        {Direction::Radial90, false, 0.5f, {{100, -100}, {100, 0}, {100, 0}, {0, -100}}},
        {Direction::Radial180, true, 0.5f, {{0, 0}, {100, 0}, {100, -50}, {0, -50}}},
        {Direction::Radial360, false, 0.125f, {{50, 0}, {0, 0}, {0, 0}, {50, -50}}},
        {Direction::Radial360, true, 0.125f, {{50, 0}, {100, 0}, {100, 0}, {50, -50}}},
        {Direction::Radial360, false, 0.0005f, {}},
    };
    UIFilledSprite& sprite = Make<UIFilledSprite>({100, 100}, "plain");
    for (const Case& expected : cases) {
        SCOPED_TRACE(
            fmt::format("{} {} {}", static_cast<int>(expected.direction), expected.isInverted, expected.amount));
        sprite.mFillDirection = expected.direction;
        sprite.mInvert = expected.isInverted;
        sprite.SetFillAmount(expected.amount);
        // The direction and the inversion are written straight into their fields, and
        // SetFillAmount returns early when the amount is the same as in the case before, so the
        // sprite must be marked by hand.
        sprite.MarkAsChanged();
        sprite.UpdateGeometry();
        const auto& vertices = sprite.GetMesh().vertices;
        ASSERT_EQ(vertices.size(), expected.corners.size());
        for (std::size_t i = 0; i < vertices.size(); ++i) {
            // Moves the origin from the centre back to the upper left corner of the 100 by 100
            // sprite.
            EXPECT_NEAR(vertices[i].x + 50, expected.corners[i].x, 1e-3f) << i;
            EXPECT_NEAR(vertices[i].y - 50, expected.corners[i].y, 1e-3f) << i;
        }
    }
    // The parts of a sweep fill the picture without gaps.
    sprite.mFillDirection = Direction::Radial360;
    for (const float amount : {0.3f, 0.5f, 0.8f, 1.0f}) {
        // The new amount differs each time, so this call marks the sprite, and the direction set
        // above takes effect too.
        sprite.SetFillAmount(amount);
        sprite.UpdateGeometry();
        // Each quarter that has begun adds four vertices: 0.3 * 4 = 1.2 means two quarters and 8
        // vertices, 0.8 * 4 = 3.2 means four and 16.
        EXPECT_EQ(sprite.GetMesh().vertices.size(), 4 * static_cast<std::size_t>(std::ceil(amount * 4)));
    }
    sprite.SetFillAmount(7);
    EXPECT_EQ(sprite.FillAmount(), 1);
}

TEST_F(WidgetTest, TilesAreCutAtTheEdgeAndNeverTooMany) {
    const UITiledSprite& tiled = Make<UITiledSprite>({100, 30}, "brick");
    const auto quads = Quads(tiled);
    // 100 / 30 gives three whole tiles and one of 10; the height of 30 takes a single row.
    ASSERT_EQ(quads.size(), 4u);
    EXPECT_NEAR(quads[3].width, 10, 1e-3f);
    // Vertex 12 is the upper right corner of the fourth tile. The brick is 30 / 200 = 0.15 wide,
    // and a third of that is 0.05.
    EXPECT_NEAR(tiled.GetMesh().uvs[12].x, 0.05f, 1e-5f);
    // The tiles grow to 1000, which makes 100 in a row. Rounding may add one more, and 101 * 101 =
    // 10201.
    EXPECT_LE(Quads(Make<UITiledSprite>({100000, 100000}, "brick")).size(), 10201u);
    EXPECT_TRUE(Quads(Make<UITiledSprite>({0, 30}, "brick")).empty());
}

TEST_F(WidgetTest, ModifiersReworkEachFill) {
    UISprite& sprite = Make<UISprite>({100, 100}, "plain");
    SceneObject& object = sprite.Owner();

    auto& fill = object.Add<UIFillModifier>();
    fill.fillAmount = 0.5f;
    scene.Frame();
    EXPECT_EQ(Quads(sprite)[0], (Rect{-50, -50, 50, 100}));
    // The picture spans 50 of 200 pixels, or 0.25, and half of it ends at 0.125: the texture is
    // cut, not squeezed.
    EXPECT_FLOAT_EQ(sprite.GetMesh().uvs[0].x, 0.125f);
    fill.Set(&UIFillModifier::fillAmountVertical, 0);
    scene.Frame();
    // A vertical share of 0 leaves a flat quad rather than none.
    EXPECT_EQ(Quads(sprite)[0].height, 0);
    fill.SetEnabled(false);
    scene.Frame();
    EXPECT_EQ(Quads(sprite)[0], (Rect{-50, -50, 100, 100}));

    auto& shadow = object.Add<UIShadowModifier>();
    scene.Frame();
    // The widget keeps one mesh object and refills it, so this reference serves for the rest of
    // the test.
    const Mesh& mesh = sprite.GetMesh();
    // One quad for the shadow, one for each copy of the outline, and one for the sprite.
    ASSERT_EQ(Quads(sprite).size(), 1u + MeshData::outlineCopies + 1u);
    EXPECT_EQ(Quads(sprite)[0].Center(), vec2(6, -6));
    EXPECT_FLOAT_EQ(mesh.colors[0].a, 0.25f);
    EXPECT_GE(mesh.submeshes[0].back(), 4u * (1 + MeshData::outlineCopies));  // the sprite itself is painted last
    // A colour change alone, which must still go through a full fill here, because the shadow
    // gives colours of its own.
    sprite.SetColor(Color::white.WithAlpha(0.5f));
    scene.Frame();
    EXPECT_EQ(mesh.colors[0].r, 0);  // the sprite's shadow stays dark
    EXPECT_LT(mesh.colors[0].a, 0.125f);
    sprite.SetColor(Color::white);
    shadow.Set(&UIShadowModifier::stroke, 0);
    scene.Frame();
    // Without a stroke the outline's copies go, and shadow and sprite remain.
    EXPECT_EQ(Quads(sprite).size(), 2u);
    // Switched off so that vertex 0 belongs to the sprite itself in the checks that follow.
    shadow.SetEnabled(false);

    auto& gradient = object.Add<UIGradient>();
    gradient.color2 = Color::black;
    scene.Frame();
    // Vertex 0 is the upper right corner and vertex 1 the lower right one, so the gradient runs
    // downwards to color2.
    EXPECT_EQ(mesh.colors[0], Color::white);
    EXPECT_EQ(mesh.colors[1], Color::black);
    sprite.SetAlpha(0.5f);
    scene.Frame();
    EXPECT_EQ(mesh.colors[1], Color::black.WithAlpha(0.5f));
    gradient.SetEnabled(false);

    auto& part = object.Add<UITextureCoordRectangle>();
    part.startCoord = {0.5f, 0}, part.endCoord = {1, 0.5f};
    scene.Frame();
    // From half of the picture's width onwards: 0.5 * 0.25 = 0.125.
    EXPECT_FLOAT_EQ(mesh.uvs[2].x, 0.125f);
    // The picture is 25 / 200 = 0.125 high and touches the texture's upper edge, so the end of its
    // lower half lies 0.0625 below 1.
    EXPECT_FLOAT_EQ(mesh.uvs[0].y, 1 - 0.0625f);
}

TEST_F(WidgetTest, TextureQuadsKeepProportionsMirrorAndRepeat) {
    UITextureQuad& quad = Make<UITextureQuad>({100, 100});
    quad.SetTexture(MakeTexture(200, 100));
    quad.Set(&UITextureQuad::mKeepAspect, true);
    quad.Set(&UITextureQuad::mMirrorX, true);
    scene.Frame();
    // The texture is twice as wide as high, so the quad keeps its width of 100 and shrinks to a
    // height of 50.
    EXPECT_EQ(Quads(quad)[0], (Rect{-50, -25, 100, 50}));
    // The upper right corner would be (1, 1) without mirroring.
    EXPECT_EQ(quad.GetMesh().uvs[0], vec2(0, 1));
    quad.Set(&UITextureQuad::mMirrorY, true);
    scene.Frame();
    EXPECT_EQ(quad.GetMesh().uvs, (std::vector<vec2>{{1, 1}, {0, 1}, {0, 0}, {1, 0}}));
    quad.CorrectAspect(AspectCorrection::Fill);
    // The height stays, and the width grows until the widget has the texture's two to one.
    EXPECT_EQ(quad.Size(), vec2(200, 100));

    quad.SetSize({300, 100});
    quad.mRepeatSize = {100, 100};
    quad.Set(&UITextureQuad::tiling, UITextureQuad::TileMode::Tile);
    scene.Frame();
    // A width of 300 at a repeat size of 100 shows the texture three times across and once down,
    // so the coordinate runs past 1.
    EXPECT_EQ(quad.GetMesh().uvs[0], vec2(3, 1));

    auto& sliced = Make<UISlicedTextureQuad>({400, 400});
    sliced.SetTexture(MakeTexture(512, 512));
    sliced.Set(&UISlicedTextureQuad::mBorderTop, 0);
    scene.Frame();
    // Without an upper border its row of three quads goes.
    EXPECT_EQ(Quads(sliced).size(), 6u);
    EXPECT_FLOAT_EQ(sliced.GetMesh().uvs[0].x, 110 / 512.0f);

    auto& round = Make<UIRoundedRect>({100, 50});
    round.Set(&UIRoundedRect::cornerSize, 10);
    scene.Frame();
    // The corners lie outside the widget's own size: 100 + 2 * 10 and 50 + 2 * 10.
    EXPECT_EQ(round.GetMesh().GetBounds().size, vec3(120, 70, 0));
}

TEST_F(WidgetTest, AFillMayMakeOtherWidgets) {
    UISprite& sprite = Make<UISprite>({100, 100}, "framed");
    UISprite* other = nullptr;
    // Makes and fills a second widget while the first is still being filled. If both used one
    // buffer, the inner fill would clear the nine quads before they reached the mesh.
    const auto making = sprite.onPostFill.Subscribe([&](MeshData&) {
        if (!other) other = &Make<UISprite>({10, 10}, "plain");
    });
    sprite.MarkAsChanged();
    scene.Frame();
    EXPECT_EQ(Quads(sprite).size(), 9u);
    ASSERT_TRUE(other);
    EXPECT_EQ(Quads(*other).size(), 1u);
}

TEST_F(WidgetTest, TexturesByPathAreSharedAndGoWithTheLastWidget) {
    const std::filesystem::path folder = testing::TempDir();
    ASSERT_TRUE(MakeTexture(20, 10)->Save((folder / "picture.png").string()));
    Resources::SetFolders({folder});
    UIResourceQuad &one = Make<UIResourceQuad>({10, 10}), &other = Make<UIResourceQuad>({10, 10});
    one.SetTextureResource("picture");
    other.SetTextureResource("picture");
    EXPECT_EQ(one.MainTexture(), other.MainTexture());
    // A weak pointer, so that the test itself doesn't keep the texture alive.
    const std::weak_ptr<Texture> texture = one.MainTexture();
    one.Owner().Destroy();
    scene.Frame();
    // The second widget still holds the texture after the first has gone.
    EXPECT_EQ(texture.lock()->Width(), 20);
    // Letting go of the path releases the last use, and the texture must vanish at once, without a
    // frame.
    other.SetTextureResource("");
    EXPECT_TRUE(texture.expired());

    UIBytesQuad& decoded = Make<UIBytesQuad>({10, 10});
    // Here the name includes the file's ending, which SetTextureResource on the resource quads
    // above went without.
    decoded.SetTextureResource("picture.png");
    EXPECT_EQ(decoded.MainTexture()->Width(), 20);
    Log::Capture log;
    decoded.SetTextureResource("none.png");
    EXPECT_EQ(decoded.MainTexture(), Texture::Missing());
    EXPECT_EQ(log.Text(), "warning: 'widget' shows the picture 'none.png', which is missing\n");
}
