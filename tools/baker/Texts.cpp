// Translations: assets/Texts/DE.txt holds English texts, each followed by its German one on an indented line. The game
// reads lists: the keys of all texts, and for each language their translations in the same order.
#include <openssl/evp.h>

#include <map>
#include <set>
#include <sstream>
#include <stdexcept>

#include <fmt/format.h>

#include "Bake.h"

namespace {

using Translations = std::map<std::string, std::string>;  // by English text

// Turns a backslash followed by n into a line break and steps over both letters. Other backslashes
// stay as they are. At the last letter substr returns just one, so nothing is read beyond the end.
std::string Unescape(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool isLineBreak = text.substr(i, 2) == "\\n";
        plain += isLineBreak ? '\n' : text[i];
        if (isLineBreak) ++i;
    }
    return plain;
}

// The variable source holds the English text that still waits for its translation, and is empty
// when none does. Blank lines and lines with # are skipped, also between a text and its
// translation.
Translations Read(const std::filesystem::path& file) {
    std::ifstream stream(file);
    Translations translations;
    std::string line, source;
    for (int number = 1; std::getline(stream, line); ++number) {
        if (line.empty() || line.starts_with('#')) continue;
        const bool isTranslation = line.starts_with("  ");
        // One comparison finds both mistakes: an indented line while no text waits, and a new text
        // while one is still waiting.
        if (isTranslation == source.empty())
            throw std::runtime_error(fmt::format("line {}: each text needs one indented translation", number));
        // The emplace does the storing as well as the check: it leaves an existing entry alone and
        // reports false.
        if (isTranslation && !translations.emplace(source, Unescape(line.substr(2))).second) {
            throw std::runtime_error(fmt::format("line {}: '{}' is there twice", number, source));
        }
        source = isTranslation ? "" : Unescape(line);
    }
    // The loop notices a missing translation only at the next text, so the last text is checked
    // here.
    if (!source.empty()) throw std::runtime_error(fmt::format("'{}' has no translation", source));
    return translations;
}

// The key is the MD5 digest in 32 capital hex digits. It depends on the unescaped text alone, so a
// text that changes by one letter gets another key.
std::string KeyOf(const std::string& text) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    EVP_Digest(text.data(), text.size(), digest, &length, EVP_md5(), nullptr);
    std::string key;
    for (unsigned i = 0; i < length; ++i) key += fmt::format("{:02X}", digest[i]);
    return key;
}

void WriteList(const std::filesystem::path& file, const std::vector<std::string>& texts) {
    std::string json = "[";
    for (const std::string& text : texts) {
        // Only the opening bracket is there before the first text, so a longer string means that a
        // comma is due.
        json += json.size() > 1 ? ",\n\"" : "\"";
        for (const char letter : text) {
            if (letter == '\n')
                json += "\\n";
            else if (letter == '"' || letter == '\\')
                json.append("\\").append(1, letter);
            else
                json += letter;
        }
        json += '"';
    }
    WriteFile(file, json + "]\n");
}

void BakeTexts(const std::vector<std::filesystem::path>& files, const std::filesystem::path& folder) {
    std::map<std::string, Translations> languages;
    // A sorted set of the texts of all languages. The keys and each list are written by walking
    // through it, so that entry i belongs to the same text in all files.
    std::set<std::string> sources;
    for (const auto& file : files) {
        Translations& translations = languages[file.stem()];
        translations = Read(file);
        for (const auto& [source, translation] : translations) sources.insert(source);
    }
    languages["EN"];  // the texts themselves
    std::vector<std::string> keys;
    for (const std::string& source : sources) keys.push_back(KeyOf(source));
    WriteList(folder / "Keys.json", keys);
    for (auto& [language, translations] : languages) {
        std::vector<std::string> texts;
        // Goes by sources and not by the language's own map, so the list is as long as Keys.json
        // even if this language lacks a text.
        for (const std::string& source : sources) texts.push_back(translations[source]);
        WriteList(folder / (language + ".json"), texts);
    }
}

}  // namespace

std::vector<Job> FindTextJobs(const Bake& bake) {
    if (!std::filesystem::exists(bake.assets / "Texts")) return {};
    const auto folder = bake.resources / "Localization";
    Job job{.name = "Texts", .outputs = {folder / "Keys.json", folder / "EN.json"}};
    // Texts/DE.txt becomes an input and DE.json an output. One job makes all languages, as a new
    // text in one file moves the entries of the others.
    for (const auto& entry : std::filesystem::directory_iterator(bake.assets / "Texts")) {
        job.inputs.push_back(entry.path());
        job.outputs.push_back(folder / (entry.path().stem().string() + ".json"));
    }
    // The job runs after this function has returned, so it holds copies of the paths.
    job.run = [files = job.inputs, folder] { BakeTexts(files, folder); };
    return {job};
}
