/*
 * Turns a map's file and its list of levels into a plan: islands stacked from the bottom up, a dot
 * for each level, chest and gate, and the stones of the way between them. Planner reads lights and
 * worlds first, then walks through the list and collects levels until a gate or another world
 * begins. Each such run is shared among as many islands as it needs, and every island is placed on
 * top of the one before. The order matters, since the way to an island starts at the last dot of
 * the one below. Input that doesn't fit ends in an exception.
 */
#include "map/MapPlan.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <sstream>
#include <stdexcept>

#include <fmt/format.h>

#include "AtlasSource.h"
#include "map/Coast.h"

namespace {

// The stones' distances are lower limits: LayStones widens the gaps until the stones fill the
// stretch evenly. firstStone is the room kept free beside a dot, so dots less than 100 apart along
// the way have no stones between them.
constexpr double closestDots = 96, stoneDistance = 26, seaStoneDistance = 34, firstStone = 50;
// The clouds at the map's end lie so far above the last island, unless the map says otherwise.
constexpr double openSeaAbove = 560;

// Reads pairs such as 10,20 30,40 and stops at the first that doesn't fit; an empty text gives no
// points. The comma is required, because one character is always taken between the numbers: 10 20
// would be read as 10 and 0.
std::vector<Point> ReadPoints(const char* text) {
    std::vector<Point> points;
    std::istringstream stream(text);
    char comma = 0;
    for (Point point; stream >> point.x >> comma >> point.y;) points.push_back(point);
    return points;
}

// A missing attribute has an empty value in pugixml and so gives no point. Of several points only
// the first counts.
std::optional<Point> ReadPoint(pugi::xml_attribute attribute) {
    const auto points = ReadPoints(attribute.value());
    return points.empty() ? std::nullopt : std::optional(points[0]);
}

IslandDesign ReadDesign(const std::filesystem::path& file) {
    const pugi::xml_document document = ReadDrawing(file);
    const pugi::xml_node svg = document.document_element();
    IslandDesign design{.name = file.stem().string()};
    double left = 0, width = 0;
    std::istringstream(svg.attribute("viewBox").value()) >> left >> design.top >> width >> design.height;
    // The width must match the map's because points and shapes are used unscaled, and mirroring
    // flips them about the map's middle. The top may be any number, as ShapesOfIsland subtracts
    // it.
    if (left != 0 || width != mapWidth || design.height <= 0)
        throw std::runtime_error(design.name + ": an island's viewBox is 640 wide and begins at 0");
    std::ostringstream ground, standing;
    bool stands = false;
    // The children's order matters: the way has to come before the coast, and the child with the
    // id standing divides what lies on the ground from what rises above it.
    for (const pugi::xml_node child : svg.children()) {
        if (std::string_view(child.attribute("id").value()) == "way") {
            design.stops = ReadPoints(child.attribute("points").value());
            design.isPaved.resize(design.stops.size());
            std::istringstream paved(child.attribute("data-paved").value());
            // The numbers are indices of stops, from 0. Each marks the stretch from that stop to
            // the next as paved. Reading ends at the first number that is out of range.
            for (std::size_t i; paved >> i && i < design.isPaved.size();) design.isPaved[i] = true;
            design.arrival = ReadPoint(child.attribute("data-arrival"));
            design.exit = ReadPoints(child.attribute("data-exit").value());
        } else if (std::string_view(child.attribute("id").value()) == "coast") {
            if (design.stops.empty()) throw std::runtime_error(design.name + ": the way stands before the coast");
            ground << DrawCoast(ReadPoints(child.attribute("points").value()), design.stops, design.arrival);
        } else if (const auto element = child.attribute("data-element")) {
            // These children are not painted. They only pass on a name, a place and a scale, which
            // WriteLayout writes down for the game.
            design.elements.push_back({element.value(),
                                       {child.attribute("x").as_double(), child.attribute("y").as_double()},
                                       child.attribute("data-scale").as_double(1)});
        } else {
            // Once set, this stays set, so everything behind the standing child is also painted in
            // front of the stones.
            stands |= std::string_view(child.attribute("id").value()) == "standing";
            child.print(stands ? standing : ground, "", pugi::format_raw);
        }
    }
    // The planner counts on at least one stop: it subtracts 1 from their number, and it adds
    // islands until their stops suffice for the levels.
    if (design.stops.empty()) throw std::runtime_error(design.name + ": there is no way on this island");
    design.ground = ground.str();
    design.standing = standing.str();
    return design;
}

struct Entry {
    enum class Kind { Level, Gate, Chest } kind;
    std::string world;  // behind its level
};

std::vector<Entry> ReadEntries(const std::filesystem::path& file) {
    const pugi::xml_document document = ReadDrawing(file);
    std::vector<Entry> entries;
    std::string world;
    for (const pugi::xml_node level : document.document_element().children("level")) {
        // A world holds from the level that names it until another level names the next one.
        // Levels before the first such name belong to the world with the empty name.
        if (const auto begun = level.attribute("world")) world = begun.value();
        const std::string_view asset = level.attribute("asset").value();
        using enum Entry::Kind;
        entries.push_back({asset.starts_with("Gates/") ? Gate : asset.starts_with("Chests/") ? Chest : Level, world});
    }
    return entries;
}

std::filesystem::path DatabaseOf(const std::filesystem::path& assets, pugi::xml_node map) {
    return assets / "Resources" / (std::string(map.attribute("levels").value()) + ".xml");
}

// The keys are written without the #, since Replace and InLight look up only what follows it. If a
// key comes twice, the last one wins.
std::map<std::string, std::string> ReadInstead(pugi::xml_node node) {
    std::map<std::string, std::string> instead;
    for (const pugi::xml_node one : node.children("instead"))
        instead[one.attribute("of").value()] = one.attribute("is").value();
    return instead;
}

// Knows which levels belong to which world of the map. A world without a name takes the levels that no other world
// names.
class Worlds {
public:
    explicit Worlds(pugi::xml_node map) {
        for (const pugi::xml_node node : map.children("world")) {
            MapWorld world{.name = node.attribute("name").value(),
                           .light = node.attribute("light").value(),
                           .instead = ReadInstead(node)};
            for (const pugi::xml_node island : node.children("island"))
                world.islands.push_back({island.attribute("design").value(), island.attribute("mirror").as_bool(),
                                         island.attribute("once").as_bool()});
            // NextIsland would search forever if all islands were to come only once. The test is
            // also true for an empty list, so a world without islands is refused as well.
            if (std::ranges::all_of(world.islands, &MapWorld::Island::isOnce))
                throw std::runtime_error(fmt::format("the world '{}' needs islands that come again", world.name));
            // The looks are shared because the placed islands hold on to them in the plan, which
            // outlives this class.
            all.push_back({std::make_shared<const MapWorld>(std::move(world))});
        }
    }
    struct World {
        std::shared_ptr<const MapWorld> looks;
        // Counts on through the whole map, so a world that goes on behind a gate continues with
        // its next island and doesn't begin anew.
        std::size_t next = 0;

        // The first round takes the islands in order, and later rounds skip those that come only
        // once. With A, B and C, of which A comes once, the result is A B C B C B. The constructor
        // has made sure that the skipping ends.
        const MapWorld::Island& NextIsland() {
            const auto& islands = looks->islands;
            while (next >= islands.size() && islands[next % islands.size()].isOnce) ++next;
            return islands[next++ % islands.size()];
        }
    };
    // Tries the name itself first and then the world without a name. The result is a reference, so
    // that the progress made by NextIsland is kept.
    World& Find(const std::string& name) {
        for (const std::string& wanted : {name, std::string()}) {
            const auto found = std::ranges::find(all, wanted, [](const World& world) { return world.looks->name; });
            if (found != all.end()) return *found;
        }
        throw std::runtime_error(fmt::format("the map has no world '{}'", name));
    }

private:
    std::vector<World> all;
};

// Shares the levels among the islands, by the room that each has.
std::vector<std::size_t> Share(std::size_t levels, const std::vector<std::size_t>& rooms) {
    const std::size_t all = std::reduce(rooms.begin(), rooms.end());
    std::vector<std::size_t> shares;
    std::size_t room = 0, given = 0;
    for (const std::size_t own : rooms) {
        room += own;
        // Rounds the running total instead of each share, so that errors don't add up. For 7
        // levels and rooms of 5 and 5, the totals are 4 and 7 and the shares 4 and 3. A small
        // island can get nothing: 2 levels in rooms of 1 and 5 are shared as 0 and 2.
        const std::size_t upToHere = (2 * levels * room + all) / (2 * all);
        shares.push_back(std::min(upToHere - given, own));
        given += shares.back();
    }
    // The levels that rounding has left over go to islands that still have room.
    for (std::size_t i = 0; given < levels; i = (i + 1) % rooms.size()) {
        if (shares[i] < rooms[i]) ++shares[i], ++given;
    }
    return shares;
}

double Distance(Point a, Point b) { return std::hypot(a.x - b.x, a.y - b.y); }

// A smooth line through all points.
std::vector<Point> Smooth(const std::vector<Point>& points) {
    std::vector<Point> line;
    // Beyond either end the outermost point is repeated, so the curve also has neighbours for its
    // first and last stretch.
    const auto at = [&](std::ptrdiff_t i) {
        return points[static_cast<std::size_t>(std::clamp<std::ptrdiff_t>(i, 0, std::ssize(points) - 1))];
    };
    for (std::ptrdiff_t i = 0; i + 1 < std::ssize(points); ++i) {
        const Point a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
        // This is a Catmull-Rom spline with 24 steps to a stretch. At step 0 it meets the point
        // itself, so point i is found at index 24 * i of the line, which LayWayBetween depends on.
        // The list must not be empty.
        for (int step = 0; step < 24; ++step) {
            const double t = step / 24.0;
            const auto value = [t](double p, double q, double r, double s) {
                return 0.5 * (2 * q + (r - p) * t + (2 * p - 5 * q + 4 * r - s) * t * t +
                              (3 * q - p - 3 * r + s) * t * t * t);
            };
            line.push_back({value(a.x, b.x, c.x, d.x), value(a.y, b.y, c.y, d.y)});
        }
    }
    line.push_back(points.back());
    return line;
}

// Stones at equal distances, with room for the dots at both ends.
void LayStones(MapPlan& plan, const std::vector<Point>& way, double roomAtStart, double roomAtEnd, bool inWater) {
    double length = 0;
    for (std::size_t i = 1; i < way.size(); ++i) length += Distance(way[i - 1], way[i]);
    const double room = length - roomAtStart - roomAtEnd;
    // No stones fit if the dots' room uses up the whole length. This also covers a way whose two
    // ends are the same point, as LayWayTo passes when an island has no exit or arrival.
    if (room < 0) return;
    // Rounding down keeps the stones from crowding. A room of 100 on land gives 100 / 26 = 3 gaps
    // and so 4 stones, which then lie 33.3 apart.
    const int count = static_cast<int>(room / (inWater ? seaStoneDistance : stoneDistance)) + 1;
    double passed = 0;
    int laid = 0;
    for (std::size_t i = 1; i < way.size() && laid < count; ++i) {
        const double step = Distance(way[i - 1], way[i]);
        for (; laid < count; ++laid) {
            // The first and last stone lie at the two ends of the room; a single stone lies in its
            // middle.
            const double at = roomAtStart + (count > 1 ? room * laid / (count - 1) : room / 2);
            // The stone lies beyond this piece of the line. It isn't counted as laid, so the next
            // piece tries it again.
            if (at > passed + step) break;
            const double t = step > 0 ? (at - passed) / step : 0;
            plan.stones.push_back(
                {{std::lerp(way[i - 1].x, way[i].x, t), std::lerp(way[i - 1].y, way[i].y, t)}, inWater});
        }
        passed += step;
    }
}

Light ReadLight(pugi::xml_node node) {
    Light light{};
    std::istringstream water(node.attribute("water").value());
    for (Colour& colour : light.water) {
        unsigned value = 0;
        char sign = 0;
        // The character takes the # before each colour, and the digits are read as one hexadecimal
        // number. 1A2B3C is then split into 26, 43 and 60.
        if (!(water >> sign >> std::hex >> value)) throw std::runtime_error("a light needs three colours of water");
        for (std::size_t i = 0; i < 3; ++i) colour[i] = value >> (16 - 8 * i) & 0xFF;
    }
    // Without red the light has no mix, and its substitutes aren't read either. Shapes in this
    // light keep the colours they were drawn with.
    if (!node.attribute("red")) return light;
    std::istringstream mix(std::string(node.attribute("red").value()) + ' ' + node.attribute("green").value() + ' ' +
                           node.attribute("blue").value());
    for (double& value : light.mix.emplace()) mix >> value;
    light.instead = ReadInstead(node);
    return light;
}

class Planner {
public:
    Planner(const std::filesystem::path& assets, const std::filesystem::path& file)
        : assets(assets), document(ReadDrawing(file)), worlds(document.document_element()) {}

    MapPlan Plan() {
        const pugi::xml_node map = document.document_element();
        for (const pugi::xml_node light : map.children("light"))
            plan.lights[light.attribute("name").value()] = ReadLight(light);
        std::size_t levels = 0;
        std::string world;
        const auto entries = ReadEntries(DatabaseOf(assets, map));
        for (const Entry& entry : entries) {
            const bool isGate = entry.kind == Entry::Kind::Gate;
            // A gate ends a run of levels even within one world, so the levels collected so far
            // must be on their islands before the gate is placed.
            if (isGate || entry.world != world) {
                Settle(levels, world);
                levels = 0;
                world = entry.world;
            }
            if (!isGate) {
                ++levels;
                continue;
            }
            if (plan.islands.empty()) throw std::runtime_error("a map can't begin with a gate");
            // The gate's island looks like the island below it, whatever world the gate's own
            // entry belongs to. It gets exactly one dot.
            Place(Design("Gate"), false, plan.islands.back().world, 1);
        }
        Settle(levels, world);
        // Dots and entries match one to one: Settle places a dot for each level or chest it was
        // given, a gate places its own, and both keep the order of the list.
        for (std::size_t i = 0; i < entries.size(); ++i) {
            using enum Entry::Kind;
            plan.dots[i].templateName = entries[i].kind == Gate    ? "GateDot"
                                        : entries[i].kind == Chest ? "ChestDot"
                                                                   : map.attribute("dots").as_string("LevelDot");
        }
        plan.height += map.attribute("openSeaAbove").as_double(openSeaAbove);
        CheckDistances();
        // The plan is moved out, so a Planner can be used only once.
        return std::move(plan);
    }

private:
    // Reads each design once, when it is first needed. The placed islands keep pointers to these
    // designs, so an entry must not be removed or replaced while the plan is in use.
    const IslandDesign& Design(const std::string& name) {
        const auto known = plan.designs.find(name);
        return known != plan.designs.end()
                   ? known->second
                   : plan.designs.emplace(name, ReadDesign(assets / "Map/Islands" / (name + ".svg"))).first->second;
    }

    // The levels of a world, up to the next gate, get as many islands as they need.
    void Settle(std::size_t levels, const std::string& name) {
        // Happens when a gate directly follows another, or when the world changes right behind a
        // gate. The name isn't looked up then, so it needn't belong to any world.
        if (levels == 0) return;
        Worlds::World& world = worlds.Find(name);
        std::vector<MapWorld::Island> taken;
        std::vector<std::size_t> rooms;
        // Takes islands until their stops suffice. For 12 levels and islands of 5 stops that makes
        // three islands, and Share gives each of them 4.
        for (std::size_t room = 0; room < levels; room += rooms.back()) {
            taken.push_back(world.NextIsland());
            rooms.push_back(Design(taken.back().design).stops.size());
        }
        const auto shares = Share(levels, rooms);
        for (std::size_t i = 0; i < taken.size(); ++i)
            Place(Design(taken[i].design), taken[i].isMirrored, world.looks, shares[i]);
    }

    void Place(const IslandDesign& design, bool isMirrored, std::shared_ptr<const MapWorld> world, std::size_t count) {
        if (!plan.lights.contains(world->light))
            throw std::runtime_error(fmt::format("there is no light '{}'", world->light));
        const PlacedIsland island{&design, plan.height, isMirrored, std::move(world)};
        plan.height = island.Top();
        // Has to happen before LayWayTo, which finds the island below as the last but one in the
        // list.
        plan.islands.push_back(island);

        // Leaves out some of the island's stops where there are fewer levels.
        std::vector<std::size_t> chosen;
        // Spreads the dots evenly and always uses the first and last stop: 3 levels on 6 stops get
        // the stops 0, 3 and 5. A single level gets the middle one, which also avoids dividing by
        // zero. The count must not exceed the number of stops, or a stop would be taken twice.
        for (std::size_t i = 0; i < count; ++i)
            chosen.push_back(count == 1 ? (design.stops.size() - 1) / 2
                                        : (2 * i * (design.stops.size() - 1) + count - 1) / (2 * (count - 1)));
        LayWayTo(island, chosen.empty() ? 0 : chosen.front());
        for (std::size_t i = 0; i < count; ++i) {
            if (i > 0) LayWayBetween(island, chosen[i - 1], chosen[i]);
            plan.dots.push_back({island.ToMap(design.stops[chosen[i]]), {}});
        }
        // Set only now, because LayWayTo above still needs the last stop of the island below. On
        // an island without dots the way arrives at its first stop and goes on from there.
        lastStop = chosen.empty() ? 0 : chosen.back();
    }

    std::vector<Point> WholeWay(const PlacedIsland& island) const {
        std::vector<Point> way;
        for (const Point stop : island.design->stops) way.push_back(island.ToMap(stop));
        return way;
    }

    void LayWayBetween(const PlacedIsland& island, std::size_t from, std::size_t to) {
        const auto paved = island.design->isPaved.begin();
        // Stones are left out only if all stretches between the two stops are paved. If just some
        // of them are, the stones run over the paved ones too.
        if (std::all_of(paved + static_cast<std::ptrdiff_t>(from), paved + static_cast<std::ptrdiff_t>(to),
                        std::identity()))
            return;
        constexpr std::ptrdiff_t steps = 24;
        // The line is smoothed through all stops, including those without a dot, and then cut. So
        // the way keeps its shape however many levels the island has.
        const auto way = Smooth(WholeWay(island));
        const std::vector part(way.begin() + static_cast<std::ptrdiff_t>(from) * steps,
                               way.begin() + static_cast<std::ptrdiff_t>(to) * steps + 1);
        LayStones(plan, part, firstStone, firstStone, false);
    }

    // Lays the way from the last dot of the island below, over the water, to the first stop of this one.
    void LayWayTo(const PlacedIsland& island, std::size_t first) {
        // The first island has nothing below it from which a way could come.
        if (plan.islands.size() < 2) return;
        const PlacedIsland& before = plan.islands[plan.islands.size() - 2];
        const Point from = before.ToMap(before.design->stops[lastStop]), to = island.ToMap(island.design->stops[first]);
        std::vector<Point> overWater;
        for (const Point point : before.design->exit) overWater.push_back(before.ToMap(point));
        // Without an exit, the way over the water begins at the last dot itself, and the stretch
        // on land below has no length and gets no stones.
        if (overWater.empty()) overWater.push_back(from);
        const auto arrive = island.design->arrival ? island.ToMap(*island.design->arrival) : to;
        // The way has three parts: over land from the dot to the exit, over water to the arrival,
        // and over land to the first stop. Room is kept free only at the ends that have a dot,
        // while the water's part leaves a gap at both shores.
        LayStones(plan, {from, overWater.front()}, firstStone, 0, false);
        overWater.push_back(arrive);
        LayStones(plan, Smooth(overWater), stoneDistance, stoneDistance, true);
        LayStones(plan, {arrive, to}, 0, firstStone, false);
    }

    void CheckDistances() const {
        // Compares only dots that follow each other, but also across two islands. The message
        // counts the dots from 1.
        for (std::size_t i = 1; i < plan.dots.size(); ++i) {
            if (Distance(plan.dots[i - 1].place, plan.dots[i].place) < closestDots)
                throw std::runtime_error(fmt::format("the dots {} and {} lie too close to each other", i, i + 1));
        }
    }

    std::filesystem::path assets;
    pugi::xml_document document;
    // Must be declared after the document, as members are initialized in this order and the worlds
    // are read from it.
    Worlds worlds;
    MapPlan plan;
    std::size_t lastStop = 0;
};

}  // namespace

MapPlan PlanMap(const std::filesystem::path& assets, const std::filesystem::path& file) {
    return Planner(assets, file).Plan();
}

// Names every file in the islands' folder, even designs that this map doesn't use, since which
// ones it takes is known only after planning.
std::vector<std::filesystem::path> FilesOfMap(const std::filesystem::path& assets, const std::filesystem::path& file) {
    std::vector<std::filesystem::path> files{file, DatabaseOf(assets, ReadDrawing(file).document_element())};
    for (const auto& entry : std::filesystem::directory_iterator(assets / "Map/Islands")) files.push_back(entry.path());
    return files;
}
