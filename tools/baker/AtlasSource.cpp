/*
 * Turns a hand-drawn atlas into plain SVG elements that need no further lookup of palettes or
 * other atlases. ReadAtlasSource parses the file and the shared drawing, repeats the coloured
 * children of the root and then those of its defs, compares the shape names with the shared ones,
 * and copies in what the take elements ask for last. That copying calls ReadAtlasSource again for
 * another atlas, so its sprites arrive with their colours filled in. AtlasInputs follows the same
 * take elements, but only collects the files.
 */
#include "AtlasSource.h"

#include <algorithm>
#include <fstream>
#include <initializer_list>
#include <iterator>
#include <set>
#include <sstream>
#include <stdexcept>
#include <string>
#include <string_view>

#include <fmt/format.h>

namespace {

// Returns the text with each {word} replaced by the colour's attribute of that name.
std::string Fill(const std::string& text, pugi::xml_node color) {
    // Works on printed markup, so a {word} is filled in wherever it stands, in an id as well as in
    // a nested fill. For "cat{name}" and the colour Red, the first round appends "cat" and "Red"
    // and sets at behind the brace; what follows the last brace is added at the end.
    std::string filled;
    std::size_t at = 0;
    for (std::size_t open; (open = text.find('{', at)) != std::string::npos;) {
        // Without a closing brace the word runs to the end of the text. The two calls of min keep
        // close and at within the text, as append throws when at lies beyond its end.
        const std::size_t close = std::min(text.find('}', open), text.size());
        const std::string word = text.substr(open + 1, close - open - 1);
        const pugi::xml_attribute value = color.attribute(word.c_str());
        if (!value)
            throw std::runtime_error(fmt::format("colour '{}' has no '{}'", color.attribute("name").value(), word));
        filled.append(text, at, open - at).append(value.value());
        at = std::min(close + 1, text.size());
    }
    return filled.append(text, at);
}

// Prints the shape once, then fills in and parses that text for each colour. The copies go in
// front of the original, which keeps them in palette order, and the original is removed at the
// end. A palette without colours therefore removes the shape. The copies still have data-colors,
// so a parent must go through RepeatChildren only once.
void Repeat(pugi::xml_node shape, pugi::xml_node palette) {
    std::ostringstream text;
    shape.print(text, "", pugi::format_raw);
    for (const pugi::xml_node color : palette.children("color")) {
        pugi::xml_document document;
        document.load_string(Fill(text.str(), color).c_str());
        shape.parent().insert_copy_before(document.document_element(), shape);
    }
    shape.parent().remove_child(shape);
}

// Repeats every child that has data-colors once for each colour of that palette. The palette comes from the first of
// the drawings that has it.
void RepeatChildren(pugi::xml_node parent, std::initializer_list<pugi::xml_node> drawings) {
    for (pugi::xml_node shape = parent.first_child(); shape;) {
        // Taken before Repeat removes the shape. The copies stand before it, so this loop doesn't
        // come across them.
        const pugi::xml_node next = shape.next_sibling();
        if (const std::string name = shape.attribute("data-colors").value(); !name.empty()) {
            pugi::xml_node palette;
            for (const pugi::xml_node drawing : drawings) {
                // The search ends at the first hit, so the order of the drawings decides: an
                // atlas's own palette goes before a shared one with the same id.
                if (!palette) palette = drawing.find_child_by_attribute("colors", "id", name.c_str());
            }
            if (!palette)
                throw std::runtime_error(
                    fmt::format("'{}': there is no palette '{}'", shape.attribute("id").value(), name));
            Repeat(shape, palette);
        }
        shape = next;
    }
}

// As a string_view, it makes == compare the letters of an attribute's value and not two pointers.
constexpr std::string_view islands = "Islands";

// "Zoo" becomes Art/Atlases/Zoo.svg. TakeSprites and AtlasInputs both ask here, so the files that
// are read and the files that are listed agree.
std::filesystem::path AtlasFile(const std::filesystem::path& assets, pugi::xml_node taken) {
    if (taken.attribute("from").value() == islands) return assets / "Map/Shapes.svg";
    return assets / "Art/Atlases" / (std::string(taken.attribute("from").value()) + ".svg");
}

// What the islands of the map are made of. Some of it has the name of a shape in Shared.svg, so "house" is called
// "island-house" here.
pugi::xml_document ReadIslandShapes(const std::filesystem::path& assets) {
    std::ostringstream stream;
    ReadDrawing(assets / "Map/Shapes.svg").print(stream, "", pugi::format_raw);
    std::string text = stream.str();
    // An id stands in three kinds of places: where it is given, in a link and in a url(). All
    // three must get the prefix, or a shape would refer to a name that is gone. The space before
    // id keeps attributes such as data-id out.
    for (const std::string_view name : {" id=\"", "href=\"#", "url(#"}) {
        // Moves at behind the match before inserting, so the next search can't find the same match
        // again.
        for (std::size_t at = 0; (at = text.find(name, at)) != std::string::npos;)
            text.insert(at += name.size(), "island-");
    }
    pugi::xml_document shapes;
    shapes.load_string(text.c_str());
    return shapes;
}

// Copies the sprites that a drawing takes from others, with the shapes that they are made of.
void TakeSprites(pugi::xml_node drawing, const std::filesystem::path& assets) {
    for (const pugi::xml_node taken : drawing.children("take")) {
        // The islands lend all their defs; the sprites attribute isn't read for them.
        if (taken.attribute("from").value() == islands) {
            for (const pugi::xml_node shapes : ReadIslandShapes(assets).document_element().children("defs"))
                drawing.append_copy(shapes);
            continue;
        }
        // The other atlas is read in full, as a name like "catBlue" exists only after its palette
        // was applied. Takes must not lead back to an atlas that is being read, since each one is
        // followed from here.
        const pugi::xml_document source = ReadAtlasSource(assets, AtlasFile(assets, taken));
        const pugi::xml_node other = source.document_element();
        for (const pugi::xml_node shapes : other.children("defs")) drawing.append_copy(shapes);
        std::istringstream names(taken.attribute("sprites").value());
        for (std::string name; names >> name;) {
            const pugi::xml_node sprite = other.find_child_by_attribute("svg", "id", name.c_str());
            if (!sprite)
                throw std::runtime_error(
                    fmt::format("the atlas '{}' has no sprite '{}'", taken.attribute("from").value(), name));
            drawing.append_copy(sprite);
        }
    }
}

// Of two shapes with one name, the shared one would be drawn.
void CheckNames(pugi::xml_node drawing, pugi::xml_node shared) {
    // Expands the shared shapes in place first, so that "eye{name}" is compared as "eyeRed" and
    // "eyeBlue". This changes the caller's shared document.
    std::set<std::string> names;
    for (const pugi::xml_node shapes : shared.children("defs")) {
        RepeatChildren(shapes, {shared});
        for (const auto& shape : shapes.select_nodes(".//*[@id]")) names.insert(shape.node().attribute("id").value());
    }
    // Looks only into the defs right under the root, so the ids of sprites may equal those of
    // shared shapes.
    for (const auto& shape : drawing.select_nodes("defs//*[@id]")) {
        const std::string name = shape.node().attribute("id").value();
        if (names.contains(name))
            throw std::runtime_error(fmt::format("'{}' is the name of a shape in Shared.svg already", name));
    }
}

}  // namespace

pugi::xml_document ReadDrawing(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(stream), {}};
    pugi::xml_document document;
    const auto result = document.load_buffer(text.data(), text.size());
    // The parser gives an offset in bytes; the line is one more than the line breaks before it. A
    // file that can't be opened reads as empty text, which has no root element and so fails here
    // too.
    if (!result) {
        const auto end = text.begin() + std::min<std::ptrdiff_t>(result.offset, std::ssize(text));
        throw std::runtime_error(fmt::format("{}, line {}: {}", file.filename().string(),
                                             1 + std::count(text.begin(), end, '\n'), result.description()));
    }
    return document;
}

pugi::xml_document ReadAtlasSource(const std::filesystem::path& assets, const std::filesystem::path& file) {
    pugi::xml_document document = ReadDrawing(file);
    const pugi::xml_document shared = ReadDrawing(assets / "Art/Shared.svg");
    const pugi::xml_node drawing = document.document_element();
    // Sprites are children of the root and shapes are children of defs, so two rounds are needed;
    // RepeatChildren doesn't go deeper by itself.
    RepeatChildren(drawing, {drawing, shared.document_element()});
    for (const pugi::xml_node shapes : drawing.children("defs"))
        RepeatChildren(shapes, {drawing, shared.document_element()});
    // Shared.svg would find each of its own names taken.
    if (file.filename() != "Shared.svg") CheckNames(drawing, shared.document_element());
    TakeSprites(drawing, assets);
    return document;
}

std::vector<std::filesystem::path> AtlasInputs(const std::filesystem::path& assets, const std::filesystem::path& file) {
    // The list is also the queue: files found on the way are appended and visited later by the
    // same loop. It goes by index because push_back may move the elements. A file that is listed
    // already isn't added again, which also ends the loop when atlases name each other.
    std::vector inputs{file};
    // An atlas may take sprites from one that takes from others itself.
    for (std::size_t i = 0; i < inputs.size(); ++i) {
        pugi::xml_document document;
        document.load_file(inputs[i].c_str());
        for (const pugi::xml_node taken : document.document_element().children("take")) {
            const auto other = AtlasFile(assets, taken);
            if (std::ranges::find(inputs, other) == inputs.end()) inputs.push_back(other);
        }
    }
    inputs.push_back(assets / "Art/Shared.svg");
    return inputs;
}
