/*
 * Draws an island as SVG text. DrawCoast hands the corners to a Painter, which smooths them into a
 * closed line of closely spaced points and finds the outward direction at each. It then appends
 * water, wall, meadow and steps to one string, where later shapes cover earlier ones. The layers
 * address the coast by the index of its points and share one random generator, so an extra random
 * number anywhere changes all that is drawn after it. Draw moves the string out, so a Painter is
 * good for one drawing.
 */
#include "map/Coast.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>
#include <random>
#include <stdexcept>

#include <fmt/format.h>

namespace {

// The step is the distance aimed at between neighbouring points of the line. Lengths counted in
// points depend on it: a stone of 6 points is about 18 units long.
constexpr double wallHeight = 36, step = 3;
constexpr int rowsOfStones = 3;

Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
Point operator*(Point a, double times) { return {a.x * times, a.y * times}; }
double Length(Point a) { return std::hypot(a.x, a.y); }

// Returns a smooth line through all corners and back to the first one, in small steps, clockwise.
std::vector<Point> ClosedLine(std::vector<Point> corners) {
    const std::size_t count = corners.size();
    // Adds up twice the signed area. As y grows downwards, a positive sum means clockwise on the
    // screen: (0, 0), (1, 0), (1, 1) gives 1. Other coasts are reversed, because the outward
    // directions are right only for clockwise lines.
    double area = 0;
    for (std::size_t i = 0; i < count; ++i) {
        const Point a = corners[i], b = corners[(i + 1) % count];
        area += a.x * b.y - b.x * a.y;
    }
    if (area < 0) std::ranges::reverse(corners);
    std::vector<Point> line;
    for (std::size_t i = 0; i < count; ++i) {
        // The piece runs from b to c, while a and d bend its ends so that it joins the
        // neighbouring pieces smoothly. Adding count before subtracting 1 keeps the unsigned index
        // from going below zero.
        const Point a = corners[(i + count - 1) % count], b = corners[i], c = corners[(i + 1) % count],
                    d = corners[(i + 2) % count];
        // Corners 30 units apart get 10 steps; close ones still get one, so no corner is lost. The
        // last step stops short of c, as the next piece begins there.
        const int steps = std::max(1, static_cast<int>(std::lround(Length(c - b) / step)));
        for (int s = 0; s < steps; ++s) {
            const double t = static_cast<double>(s) / steps;
            // A Catmull-Rom curve: at t = 0 the bracket is 2b, at t = 1 the terms add up to 2c,
            // and halving gives the corners themselves.
            line.push_back(
                (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) *
                0.5);
        }
    }
    return line;
}

class Painter {
public:
    Painter(const std::vector<Point>& corners, const std::vector<Point>& way) : line(ClosedLine(corners)), way(way) {
        // The line's direction is taken from so many points on either side, so that a corner doesn't tear what lies
        // there.
        constexpr std::size_t reach = 6;
        for (std::size_t i = 0; i < line.size(); ++i) {
            const Point along = At(i + reach) - At(i + line.size() - reach);
            // Turns the direction by a quarter to the left: on the upper side the line runs to the
            // right, (1, 0), and outwards is (0, -1), up. The lower limit avoids a division by
            // zero where both points coincide.
            outwards.push_back(Point{along.y, -along.x} * (1 / std::max(Length(along), 1e-6)));
        }
    }

    std::string Draw(std::optional<Point> arrival) {
        DrawWater();
        DrawWall();
        DrawMeadow();
        if (arrival) DrawSteps(*arrival);
        return std::move(drawing);
    }

private:
    using Distance = std::function<double(std::size_t)>;

    // Wraps around, so callers may count on past the end of the line.
    const Point& At(std::size_t i) const { return line[i % line.size()]; }
    double Between(double low, double high) {
        return low + (high - low) * (random() - random.min()) / static_cast<double>(random.max() - random.min());
    }
    // Returns how much of the wall is seen at this point: all of it where the coast faces the player.
    double Wall(std::size_t i) const {
        // A coast that faces straight down has y = 1 and the full 36. One that faces sideways has
        // y = 0 and 0.2 * 36 = 7.2, and from about y = -0.09 upwards nothing of the wall is left.
        return wallHeight * std::clamp(2.2 * outwards[i % line.size()].y + 0.2, 0.0, 1.0);
    }

    // Only the first point gets an M; SVG takes the pairs after it as lines to the next point.
    static std::string Path(const std::vector<Point>& points) {
        std::string path;
        for (const Point point : points)
            path += fmt::format("{}{:.1f} {:.1f}", path.empty() ? 'M' : ' ', point.x, point.y);
        return path;
    }
    // The outline has the colour of the filling, so it makes the shape larger by half its width
    // and rounds the corners.
    void Fill(const std::vector<Point>& points, std::string_view colour, double opacity = 1, double outline = 0) {
        drawing += fmt::format("<path d=\"{}Z\" fill=\"{}\" opacity=\"{}\"", Path(points), colour, opacity);
        if (outline > 0)
            drawing += fmt::format(" stroke=\"{}\" stroke-width=\"{}\" stroke-linejoin=\"round\"", colour, outline);
        drawing += "/>\n";
    }

    // ---- Water

    // Returns a point in the water at this distance from the coast and its wall, moved by waves.
    Point InWater(std::size_t i, double distance, double waves) const {
        const double turn = 2 * std::numbers::pi * static_cast<double>(i) / static_cast<double>(line.size());
        // The number of waves is whole, so that they meet where the line closes: 500 points of 3
        // units make 10 waves, and the second sine has 21. The two sines together reach at most 2,
        // so the distance varies by up to twice the given waves.
        const double count = std::round(static_cast<double>(line.size()) * step / 150);
        const double wave = std::sin(count * turn) + std::sin((2 * count + 1) * turn + 1);
        return At(i) + outwards[i % line.size()] * (distance + waves * wave) + Point{0, Wall(i)};
    }
    void FillWater(double distance, double waves, std::string_view colour, double opacity, Point moved = {}) {
        std::vector<Point> points;
        for (std::size_t i = 0; i < line.size(); ++i) points.push_back(InWater(i, distance, waves) + moved);
        Fill(points, colour, opacity);
    }
    void DrawWater() {
        // From back to front: a dark shape moved to the lower right, the wide light water, a
        // narrower one, the wave lines, and the foam at the coast. Each covers the inner part of
        // those before it.
        FillWater(10, 1, "#12649C", 0.22, {8, 14});
        FillWater(32, 3, "#7DEBE6", 0.38);
        FillWater(18, 2, "#A8F6EC", 0.55);
        for (std::size_t i = 0; i < line.size();) {
            // The end may lie beyond the line. InWater then goes on at the start without a jump,
            // as its waves are whole.
            const auto end = i + static_cast<std::size_t>(Between(15, 45));
            const double distance = Between(20, 30);
            std::vector<Point> wave;
            for (; i < end; ++i) wave.push_back(InWater(i, distance, 2));
            drawing += fmt::format(
                "<path d=\"{}\" fill=\"none\" stroke=\"#fff\" stroke-width=\"{:.1f}\" stroke-linecap=\"round\" "
                "opacity=\".6\"/>\n",
                Path(wave), Between(2, 3.2));
            i += static_cast<std::size_t>(Between(10, 50));
        }
        FillWater(6, 1.2, "#fff", 0.95);
    }

    // ---- Stones

    void DrawWall() {
        // The coast line moved down by the wall. The shape covers the whole island, and the meadow
        // drawn later leaves only the wall in sight.
        std::vector<Point> foot;
        for (std::size_t i = 0; i < line.size(); ++i) foot.push_back(At(i) + Point{0, Wall(i)});
        // The outlined shape leaves a dark rim 2 units wide around the lighter one on top of it.
        Fill(foot, "#7A4A2C", 1, 4);
        Fill(foot, "#93624B");
        for (int row = 0; row < rowsOfStones; ++row) {
            // Each row starts at its own random offset, so that the joints of the rows don't line
            // up.
            for (std::size_t i = static_cast<std::size_t>(Between(0, 5)); i < line.size();) {
                const std::size_t end = i + static_cast<std::size_t>(Between(6, 13));
                DrawStone(i, end, row);
                i = end;
            }
        }
    }
    // Draws one stone of the wall. The light comes from the left.
    void DrawStone(std::size_t from, std::size_t to, int row) {
        // A row is a third of the wall at either end of the stone, 12 units at the full 36. Rows
        // lower than 7 get no stone: 3 units are left free above and below, so hardly anything
        // would remain.
        const double left = Wall(from) / rowsOfStones, right = Wall(to) / rowsOfStones;
        if (std::min(left, right) < 7) return;
        const Point along = (At(to) - At(from)) * (1 / Length(At(to) - At(from)));
        // Leaves 2.8 units free at each end. The outline takes back 2 of them, which makes a joint
        // of about 1.6 between two stones.
        const Point a = At(from) + along * 2.8, b = At(to) - along * 2.8;
        // A stone that faces left has x = -1 and shade 0, the lit colour; one that faces right has
        // shade 1, the dark one. At 0.5 the red part lies halfway between 0xF6 and 0xC3, at 0xDD.
        const double shade = std::clamp(0.5 + 0.5 * outwards[from % line.size()].x + Between(-0.12, 0.12), 0.0, 1.0);
        const auto mix = [shade](double lit, double dark) { return std::lround(std::lerp(lit, dark, shade)); };
        const Point upperLeft = a + Point{0, row * left + 3}, upperRight = b + Point{0, row * right + 3};
        Fill({upperLeft, upperRight, b + Point{0, (row + 1) * right - 3}, a + Point{0, (row + 1) * left - 3}},
             fmt::format("#{:02X}{:02X}{:02X}", mix(0xF6, 0xC3), mix(0xD9, 0x95), mix(0xAC, 0x76)), 1, 4);
        drawing += fmt::format(
            "<path d=\"{}\" stroke=\"#FFF3DA\" stroke-width=\"2.2\" stroke-linecap=\"round\" opacity=\".6\"/>\n",
            Path({upperLeft, upperLeft + (upperRight - upperLeft) * 0.45}));
    }

    // ---- Grass

    // Fills a strip along the coast between two distances, wherever it is wider than nothing.
    void FillStrip(const Distance& upper, const Distance& lower, std::string_view colour, double opacity) {
        // Starts the round at a gap, so that no piece is cut in two where the line begins. A strip
        // must have a gap somewhere, since a piece is drawn only when one ends it; the strips used
        // here close on one side of the island.
        std::size_t start = 0;
        while (start < line.size() && lower(start) - upper(start) > 0.1) ++start;
        std::vector<Point> there, back;
        // Goes on up to and including the gap it started from, which ends the last piece.
        for (std::size_t i = start; i <= start + line.size(); ++i) {
            const std::size_t at = i % line.size();
            if (lower(at) - upper(at) > 0.1) {
                there.push_back(At(at) + Point{0, upper(at)});
                back.push_back(At(at) + Point{0, lower(at)});
            } else if (!there.empty()) {
                // The lower edge is added backwards, so the outline runs there along the top and
                // back along the bottom.
                there.insert(there.end(), back.rbegin(), back.rend());
                Fill(there, colour, opacity);
                there.clear(), back.clear();
            }
        }
    }
    void DrawMeadow() {
        std::vector<double> blades(line.size());  // the length of the grass that hangs over the wall
        for (std::size_t i = 0; i < line.size();) {
            // Each tuft is half a sine wave. With a width of 5 and a length of 10, the middle
            // point gets 10 and the outer ones about 3.1.
            const auto width = static_cast<std::size_t>(Between(4, 9));
            const double length = Between(5, 12);
            for (std::size_t s = 0; s < width && i < line.size(); ++s, ++i)
                blades[i] =
                    length * std::sin(std::numbers::pi * (static_cast<double>(s) + 0.5) / static_cast<double>(width));
        }
        const Distance edge = [](std::size_t) { return -2; };
        // The value of more is copied, as the inner function outlives this call. The length
        // shrinks with the wall, so where no wall is seen the strip has no height and is left out.
        const auto hanging = [&](double more) {
            return [&, more](std::size_t i) { return -2 + (blades[i] + more) * Wall(i) / wallHeight; };
        };
        // From the longest to the shortest: a shadow on the wall, dark grass and light grass, each
        // showing 2.5 units below the next at full wall.
        FillStrip(edge, hanging(9), "#7A3F22", 0.35);
        FillStrip(edge, hanging(6.5), "#2F8550", 1);
        FillStrip(edge, hanging(4), "#4FAE62", 1);
        Fill(line, "#2F8550", 1, 4);
        // The ids used from here on, such as meadow, tuft and steps, are not defined in this text;
        // the definitions that it is drawn with must have them.
        Fill(line, "url(#meadow)");
        for (int i = 0; i < 10; ++i) {
            if (const auto place = FindPlace(50, 0))
                drawing += fmt::format(
                    "<ellipse cx=\"{:.1f}\" cy=\"{:.1f}\" rx=\"{:.1f}\" ry=\"{:.1f}\" fill=\"url(#{})\" "
                    "opacity=\".7\"/>\n",
                    place->x, place->y, Between(45, 80), Between(18, 32), i % 2 ? "sun" : "shadeGreen");
        }
        // A shade on the meadow along the near coast, then a light rim along the far one. There
        // outwards.y is negative, so y = -1 gives a rim 5 units high.
        FillStrip([&](std::size_t i) { return -9 * Wall(i) / wallHeight; }, [](std::size_t) { return 0; }, "#3E9C63",
                  0.35);
        FillStrip([](std::size_t) { return 0; }, [&](std::size_t i) { return -5 * std::min(0.0, outwards[i].y); },
                  "#F2FFC9", 0.9);
        for (int i = 0; i < 26; ++i) {
            if (const auto place = FindPlace(24, 30))
                drawing += fmt::format(
                    "<use href=\"#tuft\" transform=\"translate({:.1f} {:.1f}) scale({:.2f})\" fill=\"{}\" "
                    "opacity=\".75\"/>\n",
                    place->x, place->y, Between(0.55, 0.9), i % 2 ? "#4FAE62" : "#DDF7A6");
        }
        for (int group = 0; group < 3; ++group) {
            // The flowers stray by at most 18 and 10 from the middle, about 20.6 together, so they
            // stay more than 24 units from the points of the coast. Without a place the group is
            // left out.
            const auto middle = FindPlace(45, 55);
            for (int i = 0; middle && i < 6; ++i)
                drawing += fmt::format("<use href=\"#flower\" transform=\"translate({:.1f} {:.1f})\" color=\"{}\"/>\n",
                                       middle->x + Between(-18, 18), middle->y + Between(-10, 10),
                                       group % 2 ? "#fff" : "#FFB3C0");
        }
    }
    // Finds a place on the meadow at these distances from the coast and from the way. Returns nothing where the meadow
    // is too narrow.
    std::optional<Point> FindPlace(double fromCoast, double fromWay) {
        const auto [left, right] = std::ranges::minmax(line, {}, &Point::x);
        const auto [top, bottom] = std::ranges::minmax(line, {}, &Point::y);
        // Tries up to 50 random points of the rectangle around the island, so a narrow meadow may
        // come out empty though a place exists.
        for (int i = 0; i < 50; ++i) {
            const double x = Between(left.x, right.x), y = Between(top.y, bottom.y);
            const Point place{x, y};
            if (IsInside(place) && IsFarFrom(line, place, fromCoast) && IsFarFrom(way, place, fromWay)) return place;
        }
        return {};
    }
    bool IsInside(Point place) const {
        bool isInside = false;
        for (std::size_t i = 0; i < line.size(); ++i) {
            const Point a = At(i), b = At(i + 1);
            // Counts the edges that lie to the right of the place at its height; an odd number
            // means inside. An edge counts only if its ends lie on different sides of that height,
            // which also rules out level edges and so a division by zero.
            if ((a.y > place.y) != (b.y > place.y) && place.x < a.x + (place.y - a.y) / (b.y - a.y) * (b.x - a.x))
                isInside = !isInside;
        }
        return isInside;
    }
    // Measures to the points, not to the lines between them. An empty list is far from everything,
    // so an island without a way gets its plants anywhere.
    static bool IsFarFrom(const std::vector<Point>& points, Point place, double distance) {
        return std::ranges::all_of(points, [&](Point point) { return Length(point - place) >= distance; });
    }

    void DrawSteps(Point arrival) {
        const Point* nearest = nullptr;
        for (std::size_t i = 0; i < line.size(); ++i) {
            // The steps need a wall higher than 21.6 to lean on, so only such points compete for
            // the nearest. When there are none, no steps are drawn.
            if (Wall(i) > 0.6 * wallHeight && (!nearest || Length(At(i) - arrival) < Length(*nearest - arrival)))
                nearest = &At(i);
        }
        if (nearest)
            drawing += fmt::format("<use href=\"#steps\" transform=\"translate({:.1f} {:.1f}) scale(1.2)\"/>\n",
                                   nearest->x, nearest->y);
    }

    std::vector<Point> line, outwards, way;
    std::minstd_rand random;  // the same island at each build
    std::string drawing;
};

}  // namespace

std::string DrawCoast(const std::vector<Point>& corners, const std::vector<Point>& way, std::optional<Point> arrival) {
    if (corners.size() < 3) throw std::runtime_error("a coast has at least three points");
    return Painter(corners, way).Draw(arrival);
}
