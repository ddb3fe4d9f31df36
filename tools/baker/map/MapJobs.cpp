// The saga maps: each becomes a stack of square pictures, which the game loads as the player scrolls, and a layout that
// says where dots and moving things are.
#include <algorithm>
#include <cmath>
#include <set>
#include <sstream>
#include <stdexcept>

#include <fmt/format.h>

#include "AtlasSource.h"
#include "Bake.h"
#include "Drawing.h"
#include "map/MapPlan.h"

namespace {

// The sea's picture repeats at this interval up the map. The water's colours need twice this
// height to run through all three shades and back.
constexpr double seaHeight = 1138;
constexpr double side = mapWidth / 2;  // what wide windows show beside the map
constexpr double reach = 120;  // shapes stick out of their island, and out of the sea's picture, by at most so much
constexpr double lightBlend = 300;  // the length of the water between two lights
// The map itself and its sides, which the game finds by these endings of their names.
constexpr struct Part {
    const char* ending;
    // Measured in design units from the upper left corner of the whole picture, which begins one
    // side's width left of the map. So the map's own square starts at x = side, and the strip on
    // either hand is two squares of half the map's width, one above the other.
    double left, top, size;
} parts[]{{"", side, 0, mapWidth},
          {"_L0", 0, 0, side},
          {"_L1", 0, side, side},
          {"_R0", side + mapWidth, 0, side},
          {"_R1", side + mapWidth, side, side}};
constexpr int smallerBy = 8;  // the small pictures, which are there at once

// Drops the root element and joins only what is inside it, so that the text can be put into a
// larger drawing. The root's own attributes, such as its viewBox, are lost.
std::string ReadShapes(const std::filesystem::path& file) {
    const pugi::xml_document document = ReadDrawing(file);
    std::ostringstream text;
    for (const pugi::xml_node child : document.document_element().children()) child.print(text, "", pugi::format_raw);
    return text.str();
}

// Returns the text of a drawing with other shapes and colours. Both are named behind a #.
std::string Replace(const std::string& shapes, const std::map<std::string, std::string>& instead) {
    if (instead.empty()) return shapes;
    std::string text;
    std::size_t at = 0;
    for (std::size_t sign; (sign = shapes.find('#', at)) != std::string::npos;) {
        // A name ends at a quote or a closing bracket, which covers both href="#palm" and
        // url(#palm). If neither follows, it runs to the end of the text.
        const std::size_t end = std::min(shapes.find_first_of("\")", sign), shapes.size());
        const auto other = instead.find(shapes.substr(sign + 1, end - sign - 1));
        text.append(shapes, at, sign + 1 - at);
        text += other == instead.end() ? shapes.substr(sign + 1, end - sign - 1) : other->second;
        // Goes on behind the old name, so a substitute is never searched again. Two names can
        // therefore be exchanged for each other.
        at = end;
    }
    return text.append(shapes, at);
}

// Returns the text of a drawing in another light: it changes the colours, and renames all ids so that they stay unique.
std::string InLight(const std::string& shapes, const std::string& name, const Light& light) {
    // A light without a mix keeps both colours and ids. ShapesBetween relies on this: it adds no
    // renamed copy of the shared shapes for such a light.
    if (!light.mix) return shapes;
    const auto& mix = *light.mix;
    std::string text;
    std::size_t at = 0;
    const auto copyUpTo = [&](std::size_t end) { text.append(shapes, at, end - at), at = end; };
    const auto follows = [&](std::string_view word, std::size_t end) {
        return end >= word.size() && shapes.compare(end - word.size(), word.size(), word) == 0;
    };
    // Stops at each # and each quote, as these are the places where a reference, an id or a colour
    // can begin.
    for (std::size_t sign; (sign = shapes.find_first_of("#\"", at)) != std::string::npos;) {
        copyUpTo(sign + 1);
        const bool isReference = shapes[sign] == '#' && (follows("href=\"", sign) || follows("url(", sign));
        // Ids and the references to them get the same ending, so they still match: in a light
        // named dusk, palm becomes palm-dusk in both places. The space before id= keeps attributes
        // whose names merely end in id from being renamed.
        if (isReference || (shapes[sign] == '"' && follows(" id=", sign))) {
            copyUpTo(shapes.find_first_of("\")", at));
            text += "-" + name;
            continue;
        }
        if (shapes[sign] != '#') continue;
        // Any # that is not part of a reference is taken for a colour and must have hexadecimal
        // digits behind it, since std::stoul throws when it gets none.
        std::string digits = shapes.substr(at, shapes.find_first_not_of("0123456789abcdefABCDEF", at) - at);
        at += digits.size();
        // Looked up exactly as written, before short colours are expanded: FFF and FFFFFF are
        // different keys here, and so are upper and lower case. A colour found here skips the mix.
        if (const auto own = light.instead.find(digits); own != light.instead.end()) {
            text += own->second;
            continue;
        }
        if (digits.size() == 3) digits = {digits[0], digits[0], digits[1], digits[1], digits[2], digits[2]};
        const auto value = std::stoul(digits, nullptr, 16);
        const double red = value >> 16 & 0xFF, green = value >> 8 & 0xFF, blue = value & 0xFF;
        // Each row of the mix makes one channel out of red, green and blue, plus a fourth number
        // that is a share of full brightness. With the row 1 0 0 0.2, a red of 200 becomes 200 +
        // 51 = 251, written as FB. Clamping keeps the result at two digits.
        for (std::size_t i = 0; i < 3; ++i) {
            const double part =
                mix[4 * i] * red + mix[4 * i + 1] * green + mix[4 * i + 2] * blue + mix[4 * i + 3] * 255;
            text += fmt::format("{:02X}", std::lround(std::clamp(part, 0.0, 255.0)));
        }
    }
    copyUpTo(shapes.size());
    return text;
}

// Returns the water's colour at this height. Along the map it becomes deeper and brighter again, and changes slowly
// from one light to the next.
Colour WaterAt(const MapPlan& plan, double height) {
    // The remainder lies between -seaHeight and seaHeight, so depth runs from 0 to 2 and back: 0
    // at height 0, 1 at 569, 2 at 1138, and 0 again at 2276.
    const double depth = 2 * std::abs(std::remainder(height, 2 * seaHeight)) / seaHeight;
    const auto colourOf = [&](const std::string& light) {
        const auto& water = plan.lights.at(light).water;
        // At a depth of exactly 2 the index must stay 1, or index + 1 would reach past the third
        // colour.
        const auto index = std::min<std::size_t>(1, static_cast<std::size_t>(depth));
        Colour colour;
        for (std::size_t i = 0; i < 3; ++i)
            colour[i] = std::lerp(water[index][i], water[index + 1][i], depth - static_cast<double>(index));
        return colour;
    };
    // Starts from the lowest island's light, so the plan needs at least one island. Each island
    // further up then blends its own light over the result.
    Colour colour = colourOf(plan.islands.front().world->light);
    for (const PlacedIsland& island : plan.islands) {
        // The change is centred on the island's lower edge: the share is 0 at 150 below it, 0.5 at
        // the edge and 1 at 150 above.
        const double share = std::clamp((height - island.bottom) / lightBlend + 0.5, 0.0, 1.0);
        // The islands are ordered from the bottom up, so those that follow have no share either.
        if (share <= 0) break;
        const Colour own = colourOf(island.world->light);
        for (std::size_t i = 0; i < 3; ++i) colour[i] = std::lerp(colour[i], own[i], share);
    }
    return colour;
}

// Samples WaterAt at 33 heights and lets a gradient fill the gaps. Heights grow upwards but a
// drawing's y grows downwards, so offset 0 belongs to the top. Neighbouring pictures meet without
// a seam because both take their shared edge's colour from the same height.
std::string Water(const MapPlan& plan, double bottom, double top) {
    std::string stops;
    constexpr int count = 32;
    for (int i = 0; i <= count; ++i) {
        const Colour colour = WaterAt(plan, std::lerp(top, bottom, static_cast<double>(i) / count));
        stops += fmt::format("<stop offset=\"{:.4f}\" stop-color=\"rgb({:.0f},{:.0f},{:.0f})\"/>",
                             static_cast<double>(i) / count, colour[0], colour[1], colour[2]);
    }
    return fmt::format(
        "<defs><linearGradient id=\"water\" x2=\"0\" y2=\"1\">{}</linearGradient></defs>"
        "<rect x=\"{}\" width=\"{}\" height=\"{:.1f}\" fill=\"url(#water)\"/>",
        stops, -side, mapWidth + 2 * side, top - bottom);
}

// Returns the light at this height. In the open sea it changes with the islands.
const std::string& LightAt(const MapPlan& plan, double height) {
    // The island wanted is the one before the first that begins above this height. Below the
    // lowest island that one itself counts, and above the last the search ends at end(), whose
    // predecessor is the last island.
    const auto above = std::ranges::find_if(plan.islands, [&](const auto& island) { return island.bottom > height; });
    return (above == plan.islands.begin() ? above : std::prev(above))->world->light;
}

std::string ShapesOfIsland(const MapPlan& plan, const PlacedIsland& island, const std::string& shapes, double top) {
    // A point's y in the picture is the picture's top minus its height on the map. The design's
    // first y has to land on the island's upper edge: with top 1280, Top() 1000 and a design that
    // begins at -40, the shift is 320, and -40 lands on 280.
    const double down = top - island.Top() - island.design->top;
    const std::string place = island.isMirrored ? fmt::format("translate({} {:.2f}) scale(-1 1)", mapWidth, down)
                                                : fmt::format("translate(0 {:.2f})", down);
    // Replace must come first. The names it puts in then get the light's ending too and point to
    // the copies that ShapesBetween adds for this light, and substituted colours are mixed like
    // the others.
    return fmt::format(
        "<g transform=\"{}\">{}</g>", place,
        InLight(Replace(shapes, island.world->instead), island.world->light, plan.lights.at(island.world->light)));
}

// Returns the shapes of the map that are seen between two heights.
std::string ShapesBetween(const MapPlan& plan, const std::string& shared, const std::string& sea, double bottom,
                          double top) {
    const auto isSeen = [&](const PlacedIsland& island) {
        return island.bottom - reach < top && island.Top() + reach > bottom;
    };
    // The shared shapes are in each picture once in their plain form, as the stones refer to them
    // without a light's ending. The water is collected apart, because more copies may still have
    // to go in front of it.
    std::string shapes = shared, water = Water(plan, bottom, top);
    std::set<std::string> lights;
    // Adds the renamed copy of the shared shapes once for each light in this picture. Without it,
    // the references that InLight has renamed would lead nowhere.
    const auto shareIn = [&](const std::string& light) {
        if (plan.lights.at(light).mix && lights.insert(light).second)
            shapes += InLight(shared, light, plan.lights.at(light));
    };
    // Begins early and ends late by reach, for shapes that stick out of their tile. For the lowest
    // picture the first tile is therefore -1, which lies below the map.
    for (int tile = static_cast<int>(std::floor((bottom - reach) / seaHeight)); tile * seaHeight < top + reach;
         ++tile) {
        const std::string& light = LightAt(plan, (tile + 0.5) * seaHeight);
        shareIn(light);
        const std::string own = InLight(sea, light, plan.lights.at(light));
        // Three copies side by side also cover the strips left and right of the map.
        for (const double x : {-mapWidth, 0.0, mapWidth})
            water += fmt::format("<g transform=\"translate({} {:.2f})\">{}</g>", x, top - (tile + 1) * seaHeight, own);
    }
    for (const PlacedIsland& island : plan.islands) {
        if (isSeen(island)) shareIn(island.world->light);
    }
    shapes += water;
    // What comes later is painted over what came before: first water, then the ground of all
    // islands, then the stones, and at last whatever stands on the islands. So a stone lies on the
    // ground but never hides a tree in front of it.
    for (const PlacedIsland& island : plan.islands) {
        if (isSeen(island)) shapes += ShapesOfIsland(plan, island, island.design->ground, top);
    }
    for (const MapPlan::Stone& stone : plan.stones) {
        if (stone.place.y > bottom - 20 && stone.place.y < top + 20)
            shapes += fmt::format("<use href=\"#{}\" transform=\"translate({:.1f} {:.1f}) scale(.86)\"/>",
                                  stone.isInWater ? "seaStone" : "stone", stone.place.x, top - stone.place.y);
    }
    // The upper islands lie behind the lower ones.
    for (auto island = plan.islands.rbegin(); island != plan.islands.rend(); ++island) {
        if (isSeen(*island)) shapes += ShapesOfIsland(plan, *island, island->design->standing, top);
    }
    return shapes;
}

// Cuts a part out of a picture. The measures are in design units.
Picture Cut(const Picture& picture, double left, double top, double size) {
    // Turns design units into whole pixels and drops any fraction. The part must lie inside the
    // picture, because its rows are copied straight from computed offsets, with four bytes to a
    // pixel.
    const auto pixels = [](double units) { return static_cast<int>(units * drawingScale); };
    Picture part{pixels(size), pixels(size), {}};
    for (int y = 0; y < part.height; ++y) {
        const auto row = picture.pixels.begin() + 4 * ((pixels(top) + y) * picture.width + pixels(left));
        part.pixels.insert(part.pixels.end(), row, row + 4 * part.width);
    }
    return part;
}

Picture MakeSmaller(const Picture& picture) {
    Picture small{picture.width / smallerBy, picture.height / smallerBy, {}};
    for (int y = 0; y < small.height; ++y) {
        for (int x = 0; x < small.width; ++x) {
            for (int part = 0; part < 4; ++part) {
                int sum = 0;
                // Averages a block of 8 by 8 pixels for each of the four channels. The one counter
                // walks the block row by row: i = 13 is column 5 of row 1. Pixels beyond the last
                // full block are left out.
                for (int i = 0; i < smallerBy * smallerBy; ++i) {
                    const int fromX = x * smallerBy + i % smallerBy, fromY = y * smallerBy + i / smallerBy;
                    sum += picture.pixels[static_cast<std::size_t>(4 * (fromY * picture.width + fromX) + part)];
                }
                small.pixels.push_back(static_cast<std::uint8_t>(sum / (smallerBy * smallerBy)));
            }
        }
    }
    return small;
}

void WriteLayout(const MapPlan& plan, const std::string& name, const std::filesystem::path& file) {
    std::ostringstream stream;
    stream << fmt::format("<MapViewSetup mapIdentifier=\"{}\" totalContentSize=\"{} {}\">\n", name, mapWidth,
                          plan.height);
    for (const MapPlan::Dot& dot : plan.dots)
        stream << fmt::format("  <dotPositions value=\"{:.1f} {:.1f}\"/>\n", dot.place.x, dot.place.y);
    // Writes one element with the band of heights around it. Only the horizontal scale may be
    // negative, which mirrors the element: -0.8 is written as -0.8 0.8 1.
    const auto write = [&](const std::string& templateName, Point place, double depth, double scale, double height,
                           const std::string& values) {
        stream << fmt::format(
            "  <mapElementData templateName=\"{}\" position=\"{:.1f} {:.1f} {}\" scale=\"{} {} 1\" "
            "bottomEdge=\"{:.1f}\" topEdge=\"{:.1f}\"{}/>\n",
            templateName, place.x, place.y, depth, scale, std::abs(scale), place.y - height, place.y + height, values);
    };
    // LevelId is the dot's index, counted from 0 over levels, chests and gates alike. The JSON
    // contains double quotes, so its attribute stands in single ones.
    for (std::size_t i = 0; i < plan.dots.size(); ++i)
        write(plan.dots[i].templateName, plan.dots[i].place, -10, 1, 90,
              fmt::format(" instantiatorDataAsJSON='{{\"LevelId\":{}}}'", i));
    for (const PlacedIsland& island : plan.islands) {
        for (const auto& [templateName, place, scale] : island.design->elements)
            write(templateName, island.ToMap(place), -5, island.isMirrored ? -scale : scale, 150, "");
    }
    stream << "</MapViewSetup>\n";
    WriteFile(file, stream.str());
}

void AddJobsOfMap(const Bake& bake, const std::filesystem::path& file, std::vector<Job>& jobs) {
    const std::string name = file.stem().string();
    const auto plan = std::make_shared<const MapPlan>(PlanMap(bake.assets, file));
    // The plan is made at once, so its errors reach FindMapJobs. The jobs run later and copy what
    // they need; the shared pointer keeps the plan alive until then.
    const auto layout = bake.resources / (name + "MapViewSetup.xml");
    jobs.push_back({"Map/" + name, FilesOfMap(bake.assets, file), {layout}, [=] { WriteLayout(*plan, name, layout); }});

    const std::string shapes = ReadShapes(bake.assets / "Map/Shapes.svg"),
                      sea = ReadShapes(bake.assets / "Map/Sea.svg");
    const auto folder = bake.resources / "MapSegments/ImagesAutoGenerated";
    const std::string base = name == "Main" ? "worldmap" : name;
    // Includes the picture in which the map ends: a height of 1500 with squares of 640 gives the
    // pictures 0, 1 and 2. A height that is an exact multiple gets one more picture above its end.
    for (int i = 0; i <= static_cast<int>(plan->height / mapWidth); ++i) {
        const double bottom = i * mapWidth, top = bottom + mapWidth;
        std::vector<std::filesystem::path> files;
        // Big and small pictures alternate, so part number n has its files at 2n and 2n + 1. The
        // job below counts on this order.
        for (const Part& part : parts) {
            files.push_back(folder / "big" / fmt::format("{}_{:03}{}.png", base, i, part.ending));
            files.push_back(folder / "small" / fmt::format("{}_{:03}{}_small.png", base, i, part.ending));
        }
        // Composed now rather than in the job, because the text also serves as the job's basis.
        // Only the costly painting is put off.
        const std::string drawing = ShapesBetween(*plan, shapes, sea, bottom, top);
        jobs.push_back({.name = fmt::format("Map/{}/{}", name, i),
                        .outputs = files,
                        .run =
                            [=] {
                                const Picture whole =
                                    Draw(drawing, mapWidth + 2 * side, mapWidth,
                                         fmt::format("{} 0 {} {}", -side, mapWidth + 2 * side, mapWidth));
                                for (std::size_t at = 0; at < std::size(parts); ++at) {
                                    const Picture part = Cut(whole, parts[at].left, parts[at].top, parts[at].size);
                                    SavePng(part, files[2 * at]);
                                    SavePng(MakeSmaller(part), files[2 * at + 1]);
                                }
                            },
                        .basis = drawing});  // so a change paints anew only what it touches
    }
}

}  // namespace

std::vector<Job> FindMapJobs(const Bake& bake) {
    std::vector<Job> jobs;
    const auto folder = bake.assets / "Map";
    if (!std::filesystem::exists(folder)) return jobs;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".xml") continue;
        try {
            AddJobsOfMap(bake, entry.path(), jobs);
        } catch (const std::exception& error) {
            // A map that can't be planned turns into a job that fails with the same message, so
            // the other maps still get their jobs. The message is copied, as the exception is gone
            // by the time the job runs.
            jobs.push_back({.name = "Map/" + entry.path().filename().string(),
                            .run = [what = std::string(error.what())] { throw std::runtime_error(what); }});
        }
    }
    return jobs;
}
