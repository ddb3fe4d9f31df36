#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/Asset.h"

class SceneObject;

// Everything authored, found by its path below a Resources folder, without extension: "UI/MessageBoxView". Two loads of
// one path give the same asset. What is missing gives null; what is damaged names itself and its place in the log, and
// gives a visible stand-in or null.
namespace Resources {

// The folders that are searched, the first one first: what was written by hand, then what the baker made of it.
void SetFolders(std::vector<std::filesystem::path> folders);
int TimesFoldersWereSet();  // for those that keep an asset: it belongs to the folders of its time
// Mount lays a folder over the others: its files are found in place of those with the same path. Unmount takes it away.
// Assets that are loaded already stay with those who hold them, and the next load gives what is found now.
void Mount(const std::filesystem::path& folder);
void Unmount(const std::filesystem::path& folder);

template <IsResource T>
std::shared_ptr<T> Load(std::string_view path);
// Loads the asset like Load, but no frame waits for it if it can be read on another thread. Textures can, and are seen
// as soon as they are there.
template <IsResource T>
std::shared_ptr<T> LoadAhead(std::string_view path);
// All assets of a type below a folder, sorted by path.
template <IsResource T>
std::vector<std::shared_ptr<T>> LoadAll(std::string_view folder);

// A tree to be cloned; it stays loaded until it is unloaded.
SceneObject* LoadTemplate(std::string_view path);
// One that must exist: fails without it.
SceneObject& NeedTemplate(std::string_view path);
// An instance of such a one.
SceneObject& Clone(std::string_view path, SceneObject* parent = nullptr);
std::vector<std::string> ListTemplates(std::string_view folder = {});  // "Effects/"

// A file as it is, with its extension.
std::optional<std::string> LoadBytes(std::string_view file);
// Where it lies, for those that read it piece by piece.
std::optional<std::filesystem::path> FindFile(std::string_view file);

// Forgets an asset: the next load reads it again. Who still holds it keeps it.
void Unload(const Asset& asset);
void UnloadTemplate(std::string_view path);
void UnloadUnused();  // all assets that nobody holds

// For those that know the type at run time only.
std::shared_ptr<Asset> Load(const TypeInfo& type, std::string_view path, bool isAhead = false);
std::vector<std::shared_ptr<Asset>> LoadAll(const TypeInfo& type, std::string_view folder);

}  // namespace Resources

template <IsResource T>
std::shared_ptr<T> Resources::Load(std::string_view path) {
    return std::dynamic_pointer_cast<T>(Load(TypeOf<T>(), path));
}

template <IsResource T>
std::shared_ptr<T> Resources::LoadAhead(std::string_view path) {
    return std::dynamic_pointer_cast<T>(Load(TypeOf<T>(), path, true));
}

template <IsResource T>
std::vector<std::shared_ptr<T>> Resources::LoadAll(std::string_view folder) {
    std::vector<std::shared_ptr<T>> found;
    for (const auto& asset : LoadAll(TypeOf<T>(), folder)) found.push_back(std::dynamic_pointer_cast<T>(asset));
    return found;
}
