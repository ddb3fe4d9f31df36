#pragma once

#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

// One step of baking: makes its outputs from its inputs, and runs again only when an input has changed. Jobs run side
// by side. A job that fails throws an error that says which file is wrong, where and why.
struct Job {
    std::string name;
    std::vector<std::filesystem::path> inputs = {}, outputs = {};
    std::function<void()> run = {};
    std::string basis = {};  // what it depends on besides whole files
};

struct Bake {
    std::filesystem::path assets;     // what was written by hand
    std::filesystem::path resources;  // the folder that the made files go to
};

inline std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Fails when the disk is full, so that no job counts as done whose file was cut off.
inline void WriteFile(const std::filesystem::path& file, std::string_view content) {
    std::ofstream stream(file, std::ios::binary);
    stream << content;
    if (!stream.flush()) throw std::runtime_error(file.string() + " cannot be written");
}

// Each kind of asset finds its jobs.
std::vector<Job> FindAtlasJobs(const Bake& bake);
std::vector<Job> FindMapJobs(const Bake& bake);
std::vector<Job> FindPictureJobs(const Bake& bake);
// These files are advertisements that the peer serves for other games. They lie beside the resources, as they are no
// part of the game.
std::vector<Job> FindPromotionJobs(const Bake& bake);
std::vector<Job> FindPuppetJobs(const Bake& bake);
std::vector<Job> FindSoundJobs(const Bake& bake);
std::vector<Job> FindTextJobs(const Bake& bake);
