#pragma once

#include <array>
#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// A saga map as its authors wrote it in assets/Map, worked out: which island lies where, and where the levels' dots
// are. Whoever puts a level in between moves nothing by hand.

inline constexpr double mapWidth = 640;

struct Point {
    double x = 0, y = 0;
};

// An island that is drawn once, for all places where it lies. Its points are those of the drawing, with y downwards.
struct IslandDesign {
    std::string name;
    std::string ground, standing;  // the shapes below the way, and those above it
    double top = 0, height = 0;
    std::vector<Point> stops;      // where dots can stand, along the way
    std::vector<bool> isPaved;     // for each stop, whether the way to the next one needs no stones
    std::optional<Point> arrival;  // where the way comes from the water
    std::vector<Point> exit;  // the point where the way leaves the island, and the points that it passes on the water
    struct Element {
        std::string templateName;
        Point place;
        double scale;  // a negative scale mirrors the shape
    };
    std::vector<Element> elements;  // what moves, and so isn't painted
};

using Colour = std::array<double, 3>;

// The time of the day on some islands.
struct Light {
    std::array<Colour, 3> water;  // from the brightest to the deepest
    // How to compute a colour from that of noon: for each of red, green and blue, the shares of all three, and what is
    // added. Empty at noon.
    std::optional<std::array<double, 12>> mix;
    std::map<std::string, std::string> instead;  // the colours that replace single colours of noon
};

// How the islands look where the levels of one world lie.
struct MapWorld {
    std::string name, light;
    std::map<std::string, std::string> instead;  // other shapes and colours than those that were drawn
    struct Island {
        std::string design;
        bool isMirrored, isOnce;
    };
    std::vector<Island> islands;  // in their order; after the last one they come again
};

struct PlacedIsland {
    const IslandDesign* design = nullptr;
    double bottom = 0;  // on the map, with y upwards
    bool isMirrored = false;
    std::shared_ptr<const MapWorld> world;

    double Top() const { return bottom + design->height; }
    Point ToMap(Point drawn) const {
        return {isMirrored ? mapWidth - drawn.x : drawn.x, bottom + design->height - (drawn.y - design->top)};
    }
};

struct MapPlan {
    std::map<std::string, IslandDesign> designs;
    std::map<std::string, Light> lights;
    std::vector<PlacedIsland> islands;  // from below
    struct Dot {
        Point place;
        std::string templateName;
    };
    std::vector<Dot> dots;  // one for each entry of the level database
    struct Stone {
        Point place;
        bool isInWater;
    };
    std::vector<Stone> stones;  // the stones of the way between the stops
    double height = 0;
};

// The map in this file, whose levels stand in the database that it names. Throws an error that says what is wrong.
MapPlan PlanMap(const std::filesystem::path& assets, const std::filesystem::path& file);
// Returns the files that the plan depends on.
std::vector<std::filesystem::path> FilesOfMap(const std::filesystem::path& assets, const std::filesystem::path& file);
