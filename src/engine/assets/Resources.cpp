#include "engine/assets/Resources.h"

#include <algorithm>
#include <map>

#include "base/DidYouMean.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "engine/assets/FindByName.h"
#include "engine/assets/ReadFile.h"
#include "engine/assets/XmlReader.h"

template const TypeInfo& TypeOf<Asset>();

// Holds all assets and templates that are loaded, and knows where each file lies.
class ResourceStore {
public:
    static ResourceStore& Instance() {
        static ResourceStore store;
        return store;
    }

    void SetFolders(const std::vector<std::filesystem::path>& folders) {
        builtIn.clear();
        mounted.clear();
        assets.clear();
        templates.clear();
        for (const auto& folder : folders) builtIn.merge(FilesOf(folder));
        files = builtIn;
    }

    void Mount(const std::filesystem::path& folder) {
        std::erase_if(mounted, [&](const auto& other) { return other.first == folder; });
        mounted.emplace(mounted.begin(), folder, FilesOf(folder));
        Overlay();
    }
    void Unmount(const std::filesystem::path& folder) {
        if (std::erase_if(mounted, [&](const auto& other) { return other.first == folder; }) > 0) Overlay();
    }

    std::optional<std::filesystem::path> Find(const std::string& file) const {
        const auto found = files.find(file);
        return found == files.end() ? std::nullopt : std::optional(found->second);
    }

    std::optional<std::string> Read(const std::string& file) const {
        const auto place = Find(file);
        return place ? ReadFile(*place) : std::nullopt;
    }

    std::shared_ptr<Asset> Load(const TypeInfo& type, const std::string& path, bool isAhead) {
        const auto* format = type.Find<FileFormat>();
        for (const std::string& extension : format ? Extensions(type) : std::vector<std::string>{".xml"}) {
            const std::string file = path + extension;
            if (const auto loaded = assets.find(file); loaded != assets.end()) return loaded->second;
            if (!files.contains(file)) continue;
            std::shared_ptr<Asset> asset;
            if (format) {
                asset = ReadFormat(type, extension, file, isAhead);
            } else if (const auto text = Read(file)) {
                asset = XmlReader(file, *text).ReadAsset(type);
            }
            if (!asset) return nullptr;
            asset->path = path;
            try {
                asset->Loaded();
            } catch (const std::exception& error) {
                const std::string_view problem = error.what();
                Log::Error("{}{}{}", file, problem.starts_with(':') ? "" : ": ", problem);
                return nullptr;
            }
            return assets[file] = asset;
        }
        return nullptr;
    }

    SceneObject* LoadTemplate(const std::string& path) {
        if (const auto loaded = templates.find(path); loaded != templates.end()) return loaded->second.get();
        const auto text = Read(path + ".xml");
        if (!text) {
            Log::Error("there is no template '{}'{}", path, DidYouMean(path));
            return nullptr;
        }
        XmlReader reader(path + ".xml", *text);
        const auto tree = reader.ReadTree();
        templates[path] = tree;  // before its fields, which may lead back here
        reader.ReadTreeFields();
        return tree.get();
    }

    std::string DidYouMean(std::string_view path) const {
        std::vector<std::string_view> known;
        for (const auto& [file, place] : files) known.push_back(std::string_view(file).substr(0, file.rfind('.')));
        return ::DidYouMean(path, known);
    }

    std::vector<std::string> List(std::string_view folder, std::string_view extension) const {
        std::vector<std::string> found;
        for (const auto& [file, place] : files) {
            if (file.starts_with(folder) && file.ends_with(extension))
                found.push_back(file.substr(0, file.size() - extension.size()));
        }
        return found;
    }

    void Unload(const Asset& asset) {
        std::erase_if(assets, [&](const auto& entry) { return entry.second.get() == &asset; });
    }
    void UnloadTemplate(const std::string& path) { templates.erase(path); }
    // Repeats until nothing goes any more, because an asset may be held only by others that are unused.
    void UnloadUnused() {
        while (std::erase_if(assets, [](const auto& entry) { return entry.second.use_count() == 1; }) > 0) {
        }
    }

private:
    using Files = std::map<std::string, std::filesystem::path>;

    // Paths are looked up here and nowhere else, so none can lead out of the folders.
    static Files FilesOf(const std::filesystem::path& folder) {
        Files found;
        std::error_code problem, ofEntry;  // ignored, since files may vanish meanwhile
        using Entries = std::filesystem::recursive_directory_iterator;
        for (Entries entry(folder, std::filesystem::directory_options::skip_permission_denied, problem);
             !problem && entry != Entries(); entry.increment(problem)) {
            if (entry->is_regular_file(ofEntry))
                found.try_emplace(entry->path().lexically_relative(folder).generic_string(), entry->path());
        }
        if (problem) Log::Warning("the folder '{}' cannot be read: {}", folder.string(), problem.message());
        return found;
    }

    // Works out anew where each file is found, and forgets assets that now come from another place. Templates are held
    // by pointers, so loaded ones stay.
    void Overlay() {
        Files present;
        for (auto& [folder, own] : mounted) present.insert(own.begin(), own.end());
        present.insert(builtIn.begin(), builtIn.end());
        present.swap(files);
        const auto hasMoved = [&](const std::string& file) {
            const auto before = present.find(file), now = files.find(file);
            return before == present.end() || now == files.end() || before->second != now->second;
        };
        std::erase_if(assets, [&](const auto& entry) { return hasMoved(entry.first); });
        for (auto entry = templates.begin(); entry != templates.end();) {
            if (!hasMoved(entry->first + ".xml")) {
                ++entry;
                continue;
            }
            formerTemplates.push_back(std::move(entry->second));
            entry = templates.erase(entry);
        }
    }

    static std::vector<std::string> Extensions(const TypeInfo& type) {
        std::vector<std::string> extensions;
        for (const std::any& attribute : type.attributes) {
            if (const auto* format = std::any_cast<FileFormat>(&attribute)) extensions.emplace_back(format->extension);
        }
        return extensions;
    }

    std::shared_ptr<Asset> ReadFormat(const TypeInfo& type, const std::string& extension, const std::string& file,
                                      bool isAhead) const {
        for (const std::any& attribute : type.attributes) {
            const auto* format = std::any_cast<FileFormat>(&attribute);
            if (!format || format->extension != extension) continue;
            try {
                if (format->beginToRead) return format->beginToRead(files.at(file), isAhead);
                const auto bytes = format->isReadLater ? std::string() : Read(file);
                if (!bytes) Fail("the file cannot be read");
                return format->read(*bytes);
            } catch (const std::exception& error) {
                Log::Error("{}: {}", file, error.what());
            }
        }
        return nullptr;
    }

    Files files, builtIn;  // where they lie
    std::vector<std::pair<std::filesystem::path, Files>> mounted;
    std::map<std::string, std::shared_ptr<Asset>> assets;
    std::map<std::string, std::shared_ptr<SceneObject>> templates;
    std::vector<std::shared_ptr<SceneObject>> formerTemplates;
};

namespace {
int timesFoldersWereSet = 0;
}
void Resources::SetFolders(std::vector<std::filesystem::path> folders) {
    ++timesFoldersWereSet;
    ResourceStore::Instance().SetFolders(folders);
}
int Resources::TimesFoldersWereSet() { return timesFoldersWereSet; }
void Resources::Mount(const std::filesystem::path& folder) { ResourceStore::Instance().Mount(folder); }
void Resources::Unmount(const std::filesystem::path& folder) { ResourceStore::Instance().Unmount(folder); }

std::shared_ptr<Asset> Resources::Load(const TypeInfo& type, std::string_view path, bool isAhead) {
    return ResourceStore::Instance().Load(type, std::string(path), isAhead);
}

std::vector<std::shared_ptr<Asset>> Resources::LoadAll(const TypeInfo& type, std::string_view folder) {
    const auto* format = type.Find<FileFormat>();
    std::vector<std::shared_ptr<Asset>> found;
    for (const std::string& path : ResourceStore::Instance().List(folder, format ? format->extension : ".xml")) {
        if (auto asset = Load(type, path)) found.push_back(std::move(asset));
    }
    return found;
}

SceneObject* Resources::LoadTemplate(std::string_view path) {
    return ResourceStore::Instance().LoadTemplate(std::string(path));
}

SceneObject& Resources::NeedTemplate(std::string_view path) {
    SceneObject* original = LoadTemplate(path);
    if (!original) Fail("the template '{}' is missing or damaged", path);
    return *original;
}

SceneObject& Resources::Clone(std::string_view path, SceneObject* parent) {
    return SceneObject::Clone(NeedTemplate(path), parent);
}

std::vector<std::string> Resources::ListTemplates(std::string_view folder) {
    std::vector<std::string> found;
    for (std::string& path : ResourceStore::Instance().List(folder, ".xml")) {
        const auto text = LoadBytes(path + ".xml");
        pugi::xml_document document;
        if (text && document.load_string(text->c_str()) &&
            std::string_view(document.document_element().name()) == "Object")
            found.push_back(std::move(path));
    }
    return found;
}

std::string Resources::FindTemplate(std::string_view name) {
    const auto files = ResourceStore::Instance().List("", fmt::format("/{}.xml", name));
    return files.empty() ? "" : fmt::format("{}/{}", files.front(), name);
}

std::string Resources::DidYouMean(std::string_view path) { return ResourceStore::Instance().DidYouMean(path); }

std::optional<std::string> Resources::LoadBytes(std::string_view file) {
    return ResourceStore::Instance().Read(std::string(file));
}
std::optional<std::filesystem::path> Resources::FindFile(std::string_view file) {
    return ResourceStore::Instance().Find(std::string(file));
}
void Resources::Unload(const Asset& asset) { ResourceStore::Instance().Unload(asset); }
void Resources::UnloadTemplate(std::string_view path) { ResourceStore::Instance().UnloadTemplate(std::string(path)); }
void Resources::UnloadUnused() { ResourceStore::Instance().UnloadUnused(); }
