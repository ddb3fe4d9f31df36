// Lays texts out: line by line, aligned, wrapped, fitted, and revealed letter by letter.
#include <algorithm>
#include <cmath>

#include "engine/text/Scripts.h"
#include "ui/UIFont.h"

namespace {

constexpr char32_t addedBreak = 0x2028;  // where the text has no letter that becomes a line break

}  // namespace

// Lays out one text with a pen that moves right and down from (0, 0). Without data it only
// measures. It refers to the font and the options, which must outlive it.
class TextPrinter {
public:
    TextPrinter(const UIFont& font, float size, const PrintOptions& options, MeshData* data)
        : font(font), options(options), data(data), size(size), ascent(font.Ascent(size)) {}

    vec2 Print(std::u32string_view text) {
        PrepareReveal(static_cast<float>(text.size()));
        // The buffer may already hold vertices; only those from here on are moved by the
        // alignment.
        const std::size_t start = lineStart = data ? data->verts.size() : 0;
        for (const char32_t letter : text) {
            if (letter == '\n')
                NextLine();
            else
                PrintGlyph(letter);
            // Line breaks count as well, to match the length given to PrepareReveal.
            ++index;
        }
        // The last line has no break after it that would align it.
        AlignLine();
        // The pen's y is 0 or below, so a single line is exactly size high.
        const float height = size - pen.y;
        if (options.vAlignment != TextVAlignment::Top) {
            Move(start, {0, -(options.area.y - height) * (options.vAlignment == TextVAlignment::Center ? 0.5f : 1)});
        }
        return {width, height};
    }

private:
    // Finds the last fully opaque letter, as a fraction, so that the fading ones behind it are all
    // hidden at progress 0. With 10 letters, a look-ahead of 4 and progress 0.5 it is 2: letters 0
    // to 2 are opaque, letter 3 has 0.8 and letter 7 has 0. UIFont::Print turns empty texts away,
    // so length isn't 0.
    void PrepareReveal(float length) {
        lookAhead = 0;
        lastVisible = length;
        if (options.typeWriterProgress >= 1) return;
        lookAhead = static_cast<float>(options.typeWriterLookahead);
        const float first = -lookAhead / length;
        lastVisible = (first + (1 - first) * std::clamp(options.typeWriterProgress, 0.0f, 1.0f)) * length - 1;
    }

    void PrintGlyph(char32_t letter) {
        UIFont::Glyph glyph;
        if (!font.FindAnyGlyph(letter, size, !data, glyph)) return;
        const vec2 origin(pen.x, pen.y - ascent);
        if (glyph.width > 0) {
            // Glyphs without a width, as spaces may be, move the pen but don't count here, so they
            // don't shift an aligned line when they end it.
            lineWidth = origin.x + glyph.max.x;
            width = std::max(width, lineWidth);
        }
        pen.x += glyph.advance;
        if (!data || glyph.width <= 0) return;

        const float visibility =
            std::clamp(1 - (static_cast<float>(index) - lastVisible) / (lookAhead + 1), 0.0f, 1.0f);
        // Comes after the pen has moved, so hidden letters keep their room and the layout stays
        // still while the text appears.
        if (!(visibility > 0)) return;
        // A letter that begins to appear is nearly twice as large, and settles as it becomes opaque.
        const vec2 own = origin + glyph.min - glyph.marginMin, end = origin + glyph.max + glyph.marginMax;
        // At a visibility of 0.8 each side moves out by a tenth of the quad, which makes it 1.2
        // times as large.
        const vec2 grow = (end - own) / 2.0f * (1 - visibility);
        const vec2 low = own - grow, high = end + grow;
        data->AddQuad(low, high, glyph.uvMin, glyph.uvMax, Color::white);
        // Sprites within the text keep their own colours and only fade with it.
        const Color top = glyph.isSprite ? Color::white : options.colorTop,
                    bottom = glyph.isSprite ? Color::white : options.colorBottom;
        Color* colors = &data->colors[data->colors.size() - 4];  // upper right, lower right, lower left, upper left
        colors[0] = colors[3] = top.WithAlpha(top.a * visibility);
        colors[1] = colors[2] = bottom.WithAlpha(bottom.a * visibility);
        // Sprites go into the second submesh, since they need another material than the letters.
        data->AddTrianglesForQuads(1, glyph.isSprite ? 1 : 0);
        data->numSubmeshes = std::max(data->numSubmeshes, glyph.isSprite ? 2 : 1);
    }

    void NextLine() {
        // Must come before the resets below, because it needs the width and the first vertex of
        // the line that ends.
        AlignLine();
        pen = {0, pen.y - size * (1 + font.lineSpacingModifier)};
        lineWidth = 0;
        if (data) lineStart = data->verts.size();
    }

    void AlignLine() {
        if (options.alignment == TextAlignment::Left) return;
        // A line of 60 in an area of 100 moves by 20 when centred and by 40 when set to the right.
        Move(lineStart, {(options.area.x - lineWidth) * (options.alignment == TextAlignment::Center ? 0.5f : 1), 0});
    }

    void Move(std::size_t from, vec2 offset) {
        if (!data) return;
        for (std::size_t i = from; i < data->verts.size(); ++i) data->verts[i] += vec3(offset, 0);
    }

    const UIFont& font;
    const PrintOptions& options;
    MeshData* data;
    float size, ascent;
    vec2 pen{0};
    float lineWidth = 0, width = 0;
    std::size_t lineStart = 0;
    int index = 0;
    float lookAhead = 0, lastVisible = 0;
};

vec2 UIFont::Print(std::u32string_view text, float size, const PrintOptions& options, MeshData* data) {
    if (!IsValid() || text.empty()) return vec2(0);
    const auto ordered = ToVisualOrder(text);
    // The view now points into ordered, which therefore has to live until printing is done.
    if (ordered) text = *ordered;
    if (data) Prepare(text, size);
    return TextPrinter(*this, size, options, data).Print(text);
}

std::u32string UIFont::WordWrapText(std::u32string_view text, float width, float size) const {
    std::u32string wrapped = Wrap(text, width, size);
    // For display both kinds of break are alike; FindCaretPlaces needs the difference and calls
    // Wrap itself.
    std::ranges::replace(wrapped, addedBreak, U'\n');
    return wrapped;
}

// Gives one place for each letter of the text and one for its end, at the middle of the line's
// height. This holds for texts without an addedBreak of their own, since such a break gets no
// place.
std::vector<vec2> UIFont::FindCaretPlaces(std::u32string_view text, float width, float size) const {
    // The 0 ends the list for find_first_of, which reads a null-terminated string; it is no line
    // end itself.
    constexpr char32_t lineEnds[] = {U'\n', addedBreak, 0};
    std::vector<vec2> places;
    const std::u32string wrapped = Wrap(text, width, size);
    std::u32string_view rest = wrapped;
    for (float y = -size / 2;; y -= size * (1 + lineSpacingModifier)) {
        const auto end = std::min(rest.find_first_of(lineEnds), rest.size());
        const ShownLine line = OrderLine(rest.substr(0, end));
        // Edge i is the left side of the shown letter i and edge i + 1 its right side, so there is
        // one edge more than letters.
        std::vector<float> edges{0};
        for (const char32_t letter : line.letters) {
            Glyph glyph;
            edges.push_back(edges.back() + (FindAnyGlyph(letter, size, true, glyph) ? glyph.advance : 0));
        }
        // A letter begins at its right edge where the text runs to the left.
        float behind = 0;
        for (std::size_t i = 0; i < end; ++i) {
            const auto place = static_cast<std::size_t>(line.places[i]);
            places.emplace_back(edges[place + (line.isLeftward[i] ? 1 : 0)], y);
            // The far side of the letter, where the caret stands after the line's last one. For
            // two leftward letters of width 10 the places are 20 and 10, and behind ends at 0.
            behind = edges[place + (line.isLeftward[i] ? 0 : 1)];
        }
        // A real break or a replaced space is a letter of the text and gets its place at the
        // line's end. An added break is none, so the caret goes straight to the next line.
        if (end == rest.size() || rest[end] == '\n') places.emplace_back(behind, y);
        if (end == rest.size()) return places;
        rest.remove_prefix(end + 1);
    }
}

// Fills each line as far as it goes. Letters are never dropped: a space may turn into a line
// break, and addedBreak is put in where there is none to turn.
std::u32string UIFont::Wrap(std::u32string_view text, float areaWidth, float size) const {
    constexpr auto none = std::u32string::npos;
    std::u32string result;
    auto lastBreak = none;  // the place of a space, which becomes the line break, or of a dash, which the break follows
    // The width of the current line, and of its part after the last possible break, which moves
    // down when the line is broken there.
    float x = 0, sinceBreak = 0;
    const auto startLine = [&](float width) {
        x = sinceBreak = width;
        lastBreak = none;
    };
    for (const char32_t letter : text) {
        if (letter == '\n') {
            result += letter;
            startLine(0);
            continue;
        }
        Glyph glyph;
        const float advance = FindAnyGlyph(letter, size, true, glyph) ? glyph.advance : 0;
        const bool isBreak = letter == ' ' || letter == '-';
        // With width 50 and letters of 10, "ab cdef" overflows at "e". The space becomes the
        // break, "cd" moves down with its 20, and the new line goes on from there.
        if (x + advance > areaWidth && !result.empty()) {
            if (letter == ' ') {
                result += U'\n';
                startLine(0);
                continue;
            }
            // A dash with no earlier break stays on its line, though it sticks out, and the break
            // follows it.
            if (letter == '-' && lastBreak == none) {
                result += {U'-', addedBreak};
                startLine(0);
                continue;
            }
            // A word longer than the line is cut right before this letter.
            if (lastBreak == none) {
                result += addedBreak;
                startLine(0);
            } else {
                const bool isSpace = result[lastBreak] == ' ';
                if (isSpace)
                    result[lastBreak] = U'\n';
                else
                    result.insert(lastBreak + 1, 1, addedBreak);
                // The letters after the break are already in the result, so the new line starts
                // with their width. This also forgets lastBreak, which now belongs to the line
                // before.
                startLine(sinceBreak);
            }
        }
        // Taken before the letter is added, so it is the letter's own index.
        if (isBreak) lastBreak = result.size();
        result += letter;
        x += advance;
        sinceBreak = isBreak ? 0 : sinceBreak + advance;
    }
    return result;
}

UIFont::Fitted UIFont::FitText(std::u32string_view text, const PrintOptions& options, float maxSize, bool isWrapped) {
    constexpr float largest = 1000;
    const vec2 area = options.area;
    if (area.x <= 0 || area.y <= 0) return {};
    const float limit = maxSize > 0 ? maxSize : largest;
    // A single line is as high as its size, so the search starts no higher than the area.
    Fitted fitted{std::u32string(text), std::min(limit, area.y)};
    const auto fill = [&] {
        // Wraps the original text each time, not the result for another size.
        if (isWrapped) fitted.text = WordWrapText(text, area.x, fitted.size);
        // The text's extent as a share of the area. Rounding forgives a part of a pixel: 100.7 in
        // 100 counts as 1.
        return glm::floor(Print(fitted.text, fitted.size, options)) / glm::ceil(area);
    };
    vec2 share(0);
    // Another size breaks the lines elsewhere, so a wrapped text can't simply be scaled. Each pass
    // moves by half of the last move: 80 is too large, 40 fits, then 60 is tried.
    if (isWrapped) {
        float best = 0, previous = 0;
        for (int pass = 0; pass < 10; ++pass) {
            share = fill();
            const bool fits = share.x <= 1 && share.y <= 1;
            if (fits) best = std::max(best, fitted.size);
            if (fits && ((share.x >= 0.95f && share.y >= 0.95f) || best >= limit)) break;
            const float step = std::abs(fitted.size - previous) / 2;
            previous = fitted.size;
            fitted.size += fits ? step : -step;
        }
        // The last size tried may be too large, and the text is wrapped for it, so the best one is
        // wrapped again.
        if (best > 0) {
            fitted.size = best;
            share = fill();
        }
    } else {
        share = fill();
    }
    // Scales down what still sticks out: twice the width halves the size. The 1 keeps a small text
    // from being enlarged.
    fitted.size /= std::max({share.x, share.y, 1.0f});
    return fitted;
}
