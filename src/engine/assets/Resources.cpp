#include "engine/assets/Resources.h"

#include <algorithm>
#include <fstream>
#include <map>

#include "base/Log.h"
#include "engine/assets/XmlReader.h"

// What is loaded, and where everything lies.
class ResourceStore {
public:
    static ResourceStore& Instance() {
        static ResourceStore store;
        return store;
    }

    // Paths are looked up here and nowhere else, so none can lead out of the folders.
    void Index(std::vector<std::filesystem::path> folders) {
        files.clear();
        assets.clear();
        templates.clear();
        for (const auto& folder : folders) {
            std::error_code problem, ofEntry;  // files may vanish meanwhile
            using Entries = std::filesystem::recursive_directory_iterator;
            for (Entries entry(folder, std::filesystem::directory_options::skip_permission_denied, problem);
                 !problem && entry != Entries(); entry.increment(problem)) {
                if (entry->is_regular_file(ofEntry))
                    files.try_emplace(entry->path().lexically_relative(folder).generic_string(), entry->path());
            }
            if (problem) Log::Warning("the folder '{}' cannot be read: {}", folder.string(), problem.message());
        }
    }

    std::optional<std::string> Read(const std::string& file) const {
        const auto found = files.find(file);
        if (found == files.end()) return std::nullopt;
        std::ifstream stream(found->second, std::ios::binary | std::ios::ate);
        if (!stream) return std::nullopt;
        std::string content(static_cast<std::size_t>(stream.tellg()), '\0');
        stream.seekg(0).read(content.data(), static_cast<std::streamsize>(content.size()));
        return stream ? std::optional(std::move(content)) : std::nullopt;
    }

    std::shared_ptr<Asset> Load(const TypeInfo& type, const std::string& path) {
        const auto* format = type.Find<FileFormat>();
        for (const std::string& extension : format ? Extensions(type) : std::vector<std::string>{".xml"}) {
            const std::string file = path + extension;
            if (const auto loaded = assets.find(file); loaded != assets.end()) return loaded->second;
            if (!files.contains(file)) continue;
            const auto bytes = format && format->isReadLater ? std::string() : Read(file);
            if (!bytes) continue;
            std::shared_ptr<Asset> asset =
                format ? ReadFormat(type, extension, file, *bytes) : XmlReader(file, *bytes).ReadAsset(type);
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
            Log::Error("there is no template '{}'", path);
            return nullptr;
        }
        XmlReader reader(path + ".xml", *text);
        const auto tree = reader.ReadTree();
        templates[path] = tree;  // before its fields, which may lead back here
        reader.ReadTreeFields();
        return tree.get();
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
    // What only they held is unused then, too.
    void UnloadUnused() {
        while (std::erase_if(assets, [](const auto& entry) { return entry.second.use_count() == 1; }) > 0) {
        }
    }

private:
    static std::vector<std::string> Extensions(const TypeInfo& type) {
        std::vector<std::string> extensions;
        for (const std::any& attribute : type.attributes) {
            if (const auto* format = std::any_cast<FileFormat>(&attribute)) extensions.emplace_back(format->extension);
        }
        return extensions;
    }

    static std::shared_ptr<Asset> ReadFormat(const TypeInfo& type, const std::string& extension,
                                             const std::string& file, const std::string& bytes) {
        for (const std::any& attribute : type.attributes) {
            const auto* format = std::any_cast<FileFormat>(&attribute);
            if (!format || format->extension != extension) continue;
            try {
                return format->read(bytes);
            } catch (const std::exception& error) {
                Log::Error("{}: {}", file, error.what());
            }
        }
        return nullptr;
    }

    std::map<std::string, std::filesystem::path> files;
    std::map<std::string, std::shared_ptr<Asset>> assets;
    std::map<std::string, std::shared_ptr<SceneObject>> templates;
};

void Resources::SetFolders(std::vector<std::filesystem::path> folders) {
    ResourceStore::Instance().Index(std::move(folders));
}

std::shared_ptr<Asset> Resources::Load(const TypeInfo& type, std::string_view path) {
    return ResourceStore::Instance().Load(type, std::string(path));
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

std::vector<std::string> Resources::ListTemplates() {
    std::vector<std::string> found;
    for (std::string& path : ResourceStore::Instance().List("", ".xml")) {
        const auto text = LoadBytes(path + ".xml");
        pugi::xml_document document;
        if (text && document.load_string(text->c_str()) &&
            std::string_view(document.document_element().name()) == "Object")
            found.push_back(std::move(path));
    }
    return found;
}

std::optional<std::string> Resources::LoadBytes(std::string_view file) {
    return ResourceStore::Instance().Read(std::string(file));
}
void Resources::Unload(const Asset& asset) { ResourceStore::Instance().Unload(asset); }
void Resources::UnloadTemplate(std::string_view path) { ResourceStore::Instance().UnloadTemplate(std::string(path)); }
void Resources::UnloadUnused() { ResourceStore::Instance().UnloadUnused(); }
