#include "content/BundleFile.h"

#include <algorithm>
#include <charconv>

#include "runtime/Codecs.h"
#include "runtime/Files.h"

namespace {

// A line with this, and one with size and path before the bytes of each file.
constexpr std::string_view firstLine = "Dabbleroo bundle 1\n";

// Only names that lead below the folder, whatever system wrote them.
bool IsHarmless(std::string_view path) {
    if (path.empty() || path.size() > 250 || path.find_first_of(std::string_view("\\:\0", 3)) != path.npos)
        return false;
    for (std::size_t begin = 0; begin <= path.size();) {
        const std::size_t end = std::min(path.find('/', begin), path.size());
        const std::string_view name = path.substr(begin, end - begin);
        if (name.empty() || name == "." || name == "..") return false;
        begin = end + 1;
    }
    return true;
}

}  // namespace

std::string BundleFile::Pack(const std::filesystem::path& folder) {
    std::string content(firstLine);
    for (const auto& file : Files::List(folder, "*", true)) {
        const std::string bytes = Files::Read(file).value_or("");
        content += std::to_string(bytes.size()) + " " + file.lexically_relative(folder).generic_string() + "\n" + bytes;
    }
    return Codecs::Gzip(content);
}

std::string BundleFile::Unpack(std::string_view packed, const std::filesystem::path& folder) {
    const auto content = Codecs::Gunzip(packed, mostBytes);
    if (!content) return "it is damaged or too large";
    std::string_view left = *content;
    if (!left.starts_with(firstLine)) return "it is no bundle of this version";
    left.remove_prefix(firstLine.size());
    for (std::size_t count = 0; !left.empty(); ++count) {
        if (count == mostFiles) return "it has too many files";
        const std::size_t lineEnd = left.find('\n');
        const std::string_view line = left.substr(0, lineEnd), digits = line.substr(0, line.find(' '));
        std::size_t size = 0;
        const auto [end, problem] = std::from_chars(digits.begin(), digits.end(), size);
        if (lineEnd == left.npos || digits.size() == line.size() || end != digits.end() || problem != std::errc() ||
            size > left.size() - lineEnd - 1)
            return "it is cut or damaged";
        const std::string_view path = line.substr(digits.size() + 1);
        if (!IsHarmless(path)) return "it has a file named '" + std::string(path) + "'";
        if (!Files::Write(folder / path, left.substr(lineEnd + 1, size))) return "it can't be written to this disk";
        left.remove_prefix(lineEnd + 1 + size);
    }
    return {};
}
