/*
 * Renders SVG text to pixels and stores them as PNG. One Draw turns an element into text and
 * passes it to the other, which wraps it in an svg element, lets librsvg paint it on a cairo
 * surface, converts the pixels to straight alpha and bleeds their colours. SavePng packs such a
 * picture with zlib and writes it through WriteFile. ReadSharedShapes returns text that fits the
 * definitions of the first Draw.
 */
#include "Drawing.h"

#include <cairo.h>
#include <librsvg/rsvg.h>
#include <zlib.h>

#include <cmath>
#include <sstream>
#include <stdexcept>

#include "AtlasSource.h"
#include "Bake.h"

namespace {

std::string ToText(pugi::xml_node node) {
    std::ostringstream text;
    node.print(text, "", pugi::format_raw);
    return text.str();
}

// Spreads the colours into the transparent parts, so that smooth scaling finds no dark edge there.
void BleedColors(Picture& picture) {
    const auto at = [&](int x, int y) {
        return &picture.pixels[static_cast<std::size_t>(4 * (y * picture.width + x))];
    };
    // Each pass widens the coloured border by one pixel. It reads from a copy, or a colour filled
    // in a moment ago would run on to the right and downwards within the same pass.
    for (int pass = 0; pass < 2; ++pass) {
        const Picture before = picture;
        const auto old = [&](int x, int y) {
            return &before.pixels[static_cast<std::size_t>(4 * (y * before.width + x))];
        };
        for (int y = 0; y < picture.height; ++y) {
            for (int x = 0; x < picture.width; ++x) {
                // Only pixels that are transparent and black get a colour. Those filled in the
                // first pass are left alone in the second and serve as its sources.
                if (old(x, y)[3] != 0 || old(x, y)[0] + old(x, y)[1] + old(x, y)[2] != 0) continue;
                int sum[3] = {}, count = 0;
                for (int dy = -1; dy <= 1; ++dy) {
                    for (int dx = -1; dx <= 1; ++dx) {
                        if (x + dx < 0 || y + dy < 0 || x + dx >= picture.width || y + dy >= picture.height) continue;
                        const std::uint8_t* near = old(x + dx, y + dy);
                        // An opaque black neighbour counts, as its opacity makes the sum 255; an
                        // empty one would darken the average.
                        if (near[0] + near[1] + near[2] + near[3] == 0) continue;
                        for (int i = 0; i < 3; ++i) sum[i] += near[i];
                        ++count;
                    }
                }
                // Neighbours of (200, 100, 0) and (100, 100, 0) give (150, 100, 0). With no
                // coloured neighbour the pixel stays as it is. Opacity is not touched, so the
                // picture itself looks the same.
                for (int i = 0; count > 0 && i < 3; ++i) at(x, y)[i] = static_cast<std::uint8_t>(sum[i] / count);
            }
        }
    }
}

}  // namespace

std::string ReadSharedShapes(const std::filesystem::path& assets) {
    return ToText(ReadAtlasSource(assets, assets / "Art/Shared.svg").document_element().child("defs"));
}

Picture Draw(pugi::xml_node svg, const std::string& definitions, double scale) {
    // A missing attribute reads as 0, which the other Draw refuses. Only the children of the
    // element are printed below; of its own attributes just the size and the view box are passed
    // on.
    const double width = svg.attribute("width").as_double(), height = svg.attribute("height").as_double();
    std::string shapes = definitions;
    for (const pugi::xml_node child : svg.children()) shapes += ToText(child);
    return Draw(shapes, width, height,
                svg.attribute("viewBox") ? svg.attribute("viewBox").value()
                                         : "0 0 " + std::to_string(width) + " " + std::to_string(height),
                scale);
}

Picture Draw(const std::string& shapes, double width, double height, const std::string& viewBox, double scale) {
    if (width <= 0 || height <= 0 || width > 4096 || height > 4096)
        throw std::runtime_error("a drawing needs a width and a height in design units");
    // The shapes are fragments without namespaces, so the root must declare both, the second one
    // for links written as xlink:href.
    const std::string text =
        "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\" width=\"" +
        std::to_string(width) + "\" height=\"" + std::to_string(height) + "\" viewBox=\"" + viewBox + "\">" + shapes +
        "</svg>";

    GError* error = nullptr;
    RsvgHandle* handle = rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error);
    if (!handle) {
        const std::string reason = error ? error->message : "unknown";
        g_clear_error(&error);
        throw std::runtime_error("the drawing cannot be read: " + reason);
    }
    Picture picture;
    // The size is rounded to whole pixels: 12.3 units at scale 2 make 25. The area below has this
    // rounded size, not the exact one.
    picture.width = static_cast<int>(std::lround(width * scale));
    picture.height = static_cast<int>(std::lround(height * scale));
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height);
    cairo_t* context = cairo_create(surface);
    const RsvgRectangle area{0, 0, static_cast<double>(picture.width), static_cast<double>(picture.height)};
    // A failure is only noted here and thrown further down, after the surface, the context and the
    // handle have been released.
    const bool isDrawn = rsvg_handle_render_document(handle, context, &area, &error);
    cairo_surface_flush(surface);

    picture.pixels.resize(static_cast<std::size_t>(4 * picture.width * picture.height));
    for (int y = 0; y < picture.height; ++y) {
        // Cairo may pad its rows, so each one is found by the stride and not by the width.
        const auto* row = reinterpret_cast<const std::uint32_t*>(cairo_image_surface_get_data(surface) +
                                                                 y * cairo_image_surface_get_stride(surface));
        for (int x = 0; x < picture.width; ++x) {
            // Cairo keeps a pixel as one 32-bit number with the opacity in the top byte and the
            // colours multiplied by it. The division undoes that: red 64 at opacity 128 gives (64
            // * 255 + 64) / 128 = 128. Opacity 0 has no colour to recover and must not be divided
            // by.
            const std::uint32_t alpha = row[x] >> 24;
            std::uint8_t* pixel = &picture.pixels[static_cast<std::size_t>(4 * (y * picture.width + x))];
            for (int i = 0; i < 3; ++i)
                pixel[i] = static_cast<std::uint8_t>(
                    alpha == 0 ? 0 : std::min(255u, ((row[x] >> (16 - 8 * i) & 0xFF) * 255 + alpha / 2) / alpha));
            pixel[3] = static_cast<std::uint8_t>(alpha);
        }
    }
    cairo_destroy(context);
    cairo_surface_destroy(surface);
    g_object_unref(handle);
    if (!isDrawn) {
        const std::string reason = error ? error->message : "unknown";
        g_clear_error(&error);
        throw std::runtime_error("the drawing cannot be drawn: " + reason);
    }
    BleedColors(picture);
    return picture;
}

// The rows are stored without a PNG filter: filters suit photographs, and would make drawings larger.
void SavePng(const Picture& picture, const std::filesystem::path& file) {
    const auto& pixels = picture.pixels;
    bool isOpaque = true;
    // Looks at each fourth byte, the opacity. A single pixel below 255 makes the whole picture
    // keep its opacity; otherwise three bytes per pixel are enough.
    for (std::size_t at = 3; at < pixels.size(); at += 4) isOpaque &= pixels[at] == 255;
    std::string rows;
    const std::size_t width = 4 * static_cast<std::size_t>(picture.width);
    for (std::size_t at = 0; at < pixels.size(); at += 4) {
        // PNG wants a filter byte in front of each row, and 0 means none. The index counts the
        // four bytes of the source, also when only three are stored.
        if (at % width == 0) rows += '\0';
        rows.append(reinterpret_cast<const char*>(&pixels[at]), isOpaque ? 3 : 4);
    }
    // The bound is the most that the packed data can need; compress2 replaces it with the true
    // size, to which the buffer is then cut.
    uLongf size = compressBound(rows.size());
    std::string packed(size, '\0');
    compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(rows.data()), rows.size(),
              6);
    packed.resize(size);

    // PNG numbers have four bytes with the highest first: 258 becomes 00 00 01 02.
    const auto number = [](std::size_t value) {
        std::string bytes;
        for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(value >> shift);
        return bytes;
    };
    std::string png = "\x89PNG\r\n\x1A\n";
    const auto add = [&](const std::string& part) {  // a block's name and its content
        // The checksum covers name and content, while the length counts the content alone, hence
        // the 4 less.
        const uLong check = crc32(0, reinterpret_cast<const Bytef*>(part.data()), static_cast<uInt>(part.size()));
        png += number(part.size() - 4) + part + number(check);
    };
    add("IHDR" + number(static_cast<std::size_t>(picture.width)) + number(static_cast<std::size_t>(picture.height)) +
        '\x08' + (isOpaque ? '\x02' : '\x06') + std::string(3, '\0'));  // 8 bits of each colour, and of opacity
    add("IDAT" + packed);
    add("IEND");
    WriteFile(file, png);
}
