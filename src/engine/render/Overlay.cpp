#include "engine/render/Overlay.h"

#include <algorithm>
#include <cmath>

#include "base/Text.h"
#include "engine/app/Screen.h"
#include "engine/assets/Resources.h"
#include "engine/input/Input.h"
#include "engine/render/Renderer.h"
#include "engine/text/FontFace.h"

namespace {

constexpr const char* fontPath = "Fonts/Baloo2";
constexpr float middleOfLetters = 0.3f;  // above the baseline, of a size of 1

struct Run {
    std::shared_ptr<Material> material;
    Mesh mesh;
};
std::vector<Run> runs, finished;
vec2 pressedAt{-1};

// The lower left and upper right corner, in the window's own pixels with y up.
void Add(const std::shared_ptr<Material>& material, vec2 low, vec2 high, vec2 uvLow, vec2 uvHigh, Color color) {
    if (!Renderer::Current()) return;
    if (runs.empty() || runs.back().material != material) runs.push_back({material, {}});
    Mesh& mesh = runs.back().mesh;
    const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
    mesh.vertices.insert(mesh.vertices.end(), {{low, 0}, {low.x, high.y, 0}, {high, 0}, {high.x, low.y, 0}});
    mesh.uvs.insert(mesh.uvs.end(), {uvLow, {uvLow.x, uvHigh.y}, uvHigh, {uvHigh.x, uvLow.y}});
    mesh.colors.insert(mesh.colors.end(), 4, color);
    mesh.submeshes.resize(1);
    for (const std::uint32_t corner : {0u, 1u, 2u, 2u, 3u, 0u}) mesh.submeshes[0].push_back(first + corner);
}

// Words go to the next line where they don't fit.
std::vector<std::u32string> Wrap(FontFace& font, std::u32string_view text, int size, float width) {
    std::vector<std::u32string> lines(1);
    const auto measure = [&](std::u32string_view part) {
        float sum = 0;
        for (const char32_t letter : part) {
            if (const auto* glyph = font.Find(letter, size)) sum += glyph->advance;
        }
        return sum;
    };
    while (!text.empty()) {
        const auto end = std::min(text.find_first_of(U" \n"), text.size());
        const std::u32string_view word = text.substr(0, end);
        if (!lines.back().empty() && measure(lines.back() + U" ") + measure(word) > width) lines.emplace_back();
        if (!lines.back().empty()) lines.back() += U' ';
        lines.back() += word;
        if (end < text.size() && text[end] == U'\n') lines.emplace_back();
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

}  // namespace

void Overlay::Box(Rect area, Color color) {
    static const auto plain = std::make_shared<Material>();
    const auto height = static_cast<float>(Screen::Height());
    Add(plain, {area.x, height - area.Top()}, {area.Right(), height - area.y}, {0, 0}, {1, 1}, color);
}

// Row by row; where the edge cuts a pixel, that is drawn the fainter.
void Overlay::RoundBox(Rect area, float radius, Color color) {
    area = {std::round(area.x), std::round(area.y), std::round(area.width), std::round(area.height)};
    radius = std::floor(std::min({radius, area.width / 2, area.height / 2}));
    Box({area.x, area.y + radius, area.width, area.height - 2 * radius}, color);
    for (float row = 0; row < radius; ++row) {
        const float rise = radius - row - 0.5f, inset = radius - std::sqrt(radius * radius - rise * rise),
                    whole = std::ceil(inset);
        Color faint = color;
        faint.a *= whole - inset;
        for (const float y : {area.y + row, area.Top() - row - 1}) {
            Box({area.x + whole, y, area.width - 2 * whole, 1}, color);
            Box({area.x + whole - 1, y, 1, 1}, faint);
            Box({area.Right() - whole, y, 1, 1}, faint);
        }
    }
}

void Overlay::Label(Rect area, std::string_view text, Color color, int size) {
    const auto font = Resources::Load<FontFace>(fontPath);
    if (!font || !Renderer::Current()) return;
    static const auto material = std::make_shared<Material>("Unlit/Font");
    material->texture = font->GetTexture();

    const std::u32string letters = Text::ToCodePoints(text);
    font->Request(letters, size);
    const auto lines = Wrap(*font, letters, size, area.width);
    const float lineHeight = font->LineHeight() * static_cast<float>(size);
    const vec2 center(area.Center().x, static_cast<float>(Screen::Height()) - area.Center().y);
    float middle = center.y + lineHeight * static_cast<float>(lines.size() - 1) / 2;
    for (const std::u32string& line : lines) {
        float width = 0;
        for (const char32_t letter : line) {
            if (const auto* glyph = font->Find(letter, size)) width += glyph->advance;
        }
        vec2 pen(std::round(center.x - width / 2), std::round(middle - middleOfLetters * static_cast<float>(size)));
        for (const char32_t letter : line) {
            const auto* glyph = font->Find(letter, size);
            if (!glyph) continue;
            Add(material, pen + glyph->drawnMin, pen + glyph->drawnMax, glyph->uvMin, glyph->uvMax, color);
            pen.x += glyph->advance;
        }
        middle -= lineHeight;
    }
}

// Thick, and flat while it is held.
bool Overlay::Button(Rect area, std::string_view text, int size, Color color) {
    const vec2 pointer(Input::PointerPosition().x, static_cast<float>(Screen::Height()) - Input::PointerPosition().y);
    if (Input::WentDown(0)) pressedAt = pointer;
    const bool isPressed = area.Contains(pressedAt) && area.Contains(pointer);
    const float thickness = area.height / 10, radius = area.height / 3;
    const Color edge{color.r * 0.6f, color.g * 0.6f, color.b * 0.6f, color.a};
    Rect face{area.x, area.y, area.width, area.height - thickness};
    if (isPressed && Input::IsHeld(0)) face.y += thickness;
    RoundBox({face.x, face.y, face.width, area.Top() - face.y}, radius, edge);
    RoundBox({face.x + thickness / 2, face.y + thickness / 2, face.width - thickness, face.height - thickness}, radius,
             color);
    Label(face, text, Color::white, size);
    return isPressed && Input::WentUp(0);
}

void Overlay::NextFrame() {
    finished.swap(runs);
    runs.clear();
    if (!Input::IsHeld(0)) pressedAt = vec2(-1);  // a button that comes later wasn't meant
}

void Overlay::Draw(Renderer& renderer) {
    if (finished.empty()) return;
    renderer.BeginPixels();
    for (const Run& run : finished) renderer.DrawNow(run.mesh, *run.material, mat4(1));
}
