// An atlas is one SVG file with an <svg> element for each sprite: its id is the sprite's name, width and height are its
// design size, data-border="left top right bottom" are the parts that keep their size when it is stretched. An atlas
// for things that are shown large says data-detail="2": it is drawn with twice as many pixels.
#include <algorithm>
#include <cmath>
#include <sstream>
#include <stdexcept>

#include "AtlasSource.h"
#include "Bake.h"
#include "Drawing.h"

namespace {

// Finds the SVG files for atlases, pictures and promotion art and makes a job for each, with a
// label, its inputs, its outputs and a function that does the drawing. The Find functions only
// list the work; pixels are made when a job's function is called. An atlas job draws its sprites,
// packs them into the smallest sheet it tries that holds them, copies them in and writes a PNG
// with an XML description beside it. The sprite list carries the state between these steps: Pack
// sets the positions that Place and WriteSprites read, so it must succeed first.
struct Sprite {
    std::string name;
    Picture picture;
    // In design units, unlike x and y, which are pixels of the sheet; WriteSprites scales it.
    double border[4] = {};  // left, top, right, bottom
    // The corner of the picture itself, inside its gap, so both are at least 2 once Pack has
    // placed the sprite.
    int x = 0, y = 0;
};

// The gap lies on all four sides of a sprite, so two neighbours are at least 4 pixels apart.
constexpr int gap = 2, largestSide = 4096;

// The highest sprites first, each where it lies lowest. False when they don't fit.
bool Pack(std::vector<Sprite*>& sprites, int width, int height) {
    // The width must be a multiple of this, or the pixels left over at the right are never used.
    // MakeAtlas starts at 256 and only doubles, which keeps to it.
    constexpr int step = 4;  // the skyline is kept in columns of so many pixels
    std::vector<int> filled(static_cast<std::size_t>(width / step));
    for (Sprite* sprite : sprites) {
        const int spriteHeight = sprite->picture.height + 2 * gap;
        // Rounded up to whole columns: a picture 10 pixels wide needs 14 with its gaps and takes 4
        // columns, which are 16 pixels.
        const std::ptrdiff_t columns = (sprite->picture.width + 2 * gap + step - 1) / step;
        auto place = filled.end();
        // The first position that is too low down to fit. A floor must be less than this, so a
        // sprite higher than the sheet finds no place at all, and of equally good places the
        // leftmost wins.
        int lowest = height - spriteHeight + 1;
        for (auto left = filled.begin(); filled.end() - left >= columns; ++left) {
            // The sprite rests on the highest of the columns below it, where y grows away from the
            // start of the sheet.
            const int floor = *std::max_element(left, left + columns);
            if (floor < lowest) lowest = floor, place = left;
        }
        // Sprites placed so far keep their positions from this try, but the next try starts with
        // an empty skyline and sets them all again.
        if (place == filled.end()) return false;
        sprite->x = static_cast<int>(place - filled.begin()) * step + gap, sprite->y = lowest + gap;
        // All columns rise to the same level, so hollows under the sprite are lost: columns at 0,
        // 30 and 0 with a sprite of 20 on them all become 50.
        std::fill_n(place, columns, lowest + spriteHeight);
    }
    return true;
}

// Copies the sprite into the sheet and repeats its edges around it, so that a neighbour never shines in.
void Place(const Sprite& sprite, Picture& sheet) {
    const Picture& picture = sprite.picture;
    for (int y = -gap; y < picture.height + gap; ++y) {
        for (int x = -gap; x < picture.width + gap; ++x) {
            // Outside the picture the nearest edge pixel is taken: for a width of 10, x = -2 reads
            // column 0 and x = 11 reads column 9. Corners repeat the corner pixel.
            const int fromX = std::clamp(x, 0, picture.width - 1), fromY = std::clamp(y, 0, picture.height - 1);
            const auto* from = &picture.pixels[static_cast<std::size_t>(4 * (fromY * picture.width + fromX))];
            std::copy_n(from, 4,
                        &sheet.pixels[static_cast<std::size_t>(4 * ((sprite.y + y) * sheet.width + sprite.x + x))]);
        }
    }
}

// The scale must be the one the sprites were drawn with, since the border is turned into pixels
// here and the pixel size is its inverse. At scale 2, a sprite 100 pixels wide at x = 2 with 10 on
// its left and right gets an inner x of 22 and an inner width of 60.
void WriteSprites(const std::vector<Sprite>& sprites, double scale, const std::filesystem::path& file) {
    std::ostringstream stream;
    stream << "<UIAtlas mPixelSize=\"" << 1 / scale << "\">\n";
    for (const Sprite& sprite : sprites) {
        const double left = sprite.border[0] * scale, top = sprite.border[1] * scale;
        const double width = sprite.picture.width, height = sprite.picture.height;
        stream << "  <sprites name=\"" << sprite.name << "\" outer=\"" << sprite.x << ' ' << sprite.y << ' ' << width
               << ' ' << height << "\" inner=\"" << sprite.x + left << ' ' << sprite.y + top << ' '
               << width - left - sprite.border[2] * scale << ' ' << height - top - sprite.border[3] * scale << "\"/>\n";
    }
    stream << "</UIAtlas>\n";
    WriteFile(file, stream.str());
}

void MakeAtlas(const Bake& bake, const std::filesystem::path& source, const std::filesystem::path& picture,
               const std::filesystem::path& description) {
    const pugi::xml_document document = ReadAtlasSource(bake.assets, source);
    std::string definitions = ReadSharedShapes(bake.assets);
    std::ostringstream own;
    for (const pugi::xml_node node : document.document_element().children("defs"))
        node.print(own, "", pugi::format_raw);
    // The shared shapes and the atlas's own ones are passed as text to each sprite's drawing,
    // because every sprite is drawn on its own.
    definitions += own.str();
    const double scale = drawingScale * document.document_element().attribute("data-detail").as_double(1);

    std::vector<Sprite> sprites;
    for (const pugi::xml_node node : document.document_element().children("svg")) {
        Sprite sprite;
        sprite.name = node.attribute("id").value();
        std::istringstream border(node.attribute("data-border").value());
        // Without data-border the reading fails and all four sides stay 0.
        for (double& side : sprite.border) border >> side;
        try {
            if (sprite.name.empty()) throw std::runtime_error("it needs an id");
            sprite.picture = Draw(node, definitions, scale);
        } catch (const std::exception& error) {
            throw std::runtime_error("sprite '" + sprite.name + "': " + error.what());
        }
        sprites.push_back(std::move(sprite));
    }
    std::vector<Sprite*> byHeight;
    // Pointers are taken only now that the list is complete, as push_back could move the sprites.
    // Sorting pointers also leaves the description in the order of the source.
    for (Sprite& sprite : sprites) byHeight.push_back(&sprite);
    // Stable, so that sprites of equal height keep their order in the file and the same source
    // gives the same layout.
    std::ranges::stable_sort(byHeight, std::greater(), [](const Sprite* sprite) { return sprite->picture.height; });

    Picture sheet{256, 256, {}};
    // The width doubles first, then the height catches up: 256x256, 512x256, 512x512, 1024x512.
    while (!Pack(byHeight, sheet.width, sheet.height)) {
        (sheet.width <= sheet.height ? sheet.width : sheet.height) *= 2;
        if (sheet.height > largestSide) throw std::runtime_error("the sprites don't fit into one texture");
    }
    // Cuts off the empty part below the last sprite, which would only fill memory.
    sheet.height = 0;
    // The gap below counts too, because Place writes into it.
    for (const Sprite& sprite : sprites) sheet.height = std::max(sheet.height, sprite.y + sprite.picture.height + gap);
    // The pixels are made only after the height is final, and before Place, which writes by index
    // and doesn't grow them.
    sheet.pixels.resize(static_cast<std::size_t>(4 * sheet.width * sheet.height));
    for (const Sprite& sprite : sprites) Place(sprite, sheet);
    SavePng(sheet, picture);
    WriteSprites(sprites, scale, description);
}

}  // namespace

std::vector<Job> FindAtlasJobs(const Bake& bake) {
    std::vector<Job> jobs;
    const auto find = [&](const std::string& folder, const std::filesystem::path& output) {
        if (!std::filesystem::exists(bake.assets / folder)) return;
        for (const auto& entry : std::filesystem::directory_iterator(bake.assets / folder)) {
            if (entry.path().extension() != ".svg") continue;
            const std::string name = entry.path().stem().string();
            const auto picture = output / (name + ".png"), description = output / (name + ".xml");
            // The function copies the bake and the paths, so it can still run after this loop and
            // FindAtlasJobs have ended.
            jobs.push_back({folder + "/" + name + ".svg",
                            AtlasInputs(bake.assets, entry.path()),
                            {picture, description},
                            [=, source = entry.path()] { MakeAtlas(bake, source, picture, description); }});
        }
    };
    find("Art/Atlases", bake.resources / "Atlases");
    find("Films", bake.resources.parent_path() / "films");  // the game has no need of these atlases
    return jobs;
}

namespace {

// The drawing may <take> sprites of an atlas, too, and show them with <use href="#house" x="20" y="40"/>.
Picture DrawPicture(const Bake& bake, const std::filesystem::path& source) {
    const pugi::xml_document document = ReadAtlasSource(bake.assets, source);
    pugi::xml_node drawing = document.document_element();
    std::ostringstream taken;
    // Each sprite is printed before it is removed, since removing destroys it, and the removal is
    // what brings the loop to its end. Inside <defs> a sprite shows only where a <use> asks for
    // it; left in place it would be drawn as well.
    while (const pugi::xml_node sprite = drawing.child("svg")) {
        sprite.print(taken, "", pugi::format_raw);
        drawing.remove_child(sprite);
    }
    return Draw(drawing, ReadSharedShapes(bake.assets) + "<defs>" + taken.str() + "</defs>");
}

}  // namespace

std::vector<Job> FindPictureJobs(const Bake& bake) {
    std::vector<Job> jobs;
    const auto folder = bake.assets / "Art/Pictures";
    if (!std::filesystem::exists(folder)) return jobs;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() != ".svg") continue;
        const auto relative = entry.path().lexically_relative(folder);
        // Subfolders are kept but Art/Pictures is dropped: Art/Pictures/a/b.svg becomes a/b.png in
        // the resources.
        auto output = bake.resources / relative;
        output.replace_extension(".png");
        jobs.push_back({"Art/Pictures/" + relative.string(),
                        AtlasInputs(bake.assets, entry.path()),
                        {output},
                        [=, source = entry.path()] { SavePng(DrawPicture(bake, source), output); }});
    }
    return jobs;
}

// Each source gives two files from two of its elements: the one with the id "icon" becomes
// nameIcon.png, "picture" becomes name.png.
std::vector<Job> FindPromotionJobs(const Bake& bake) {
    std::vector<Job> jobs;
    const auto folder = bake.assets / "Art/Promotion";
    if (!std::filesystem::exists(folder)) return jobs;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".svg") continue;
        const std::string name = entry.path().stem().string();
        const auto output = bake.resources.parent_path() / "promotion";
        const std::filesystem::path icon = output / (name + "Icon.png"), picture = output / (name + ".png");
        jobs.push_back({"Art/Promotion/" + name + ".svg",
                        AtlasInputs(bake.assets, entry.path()),
                        {icon, picture},
                        [=, source = entry.path()] {
                            const pugi::xml_document document = ReadAtlasSource(bake.assets, source);
                            const pugi::xml_node drawing = document.document_element();
                            std::ostringstream shapes;
                            for (const pugi::xml_node node : drawing.children("defs"))
                                node.print(shapes, "", pugi::format_raw);
                            shapes << "<defs>";
                            // The hero goes into the definitions, so that the icon and the picture
                            // can both show it with <use>. Without a hero nothing is printed and
                            // the <defs> stays empty.
                            drawing.find_child_by_attribute("id", "hero").print(shapes, "", pugi::format_raw);
                            const std::string definitions = ReadSharedShapes(bake.assets) + shapes.str() + "</defs>";
                            for (const auto& [id, file] : {std::pair("icon", icon), std::pair("picture", picture)})
                                SavePng(Draw(drawing.find_child_by_attribute("id", id), definitions), file);
                        }});
    }
    return jobs;
}
