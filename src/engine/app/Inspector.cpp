#include "engine/app/Inspector.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <ranges>
#include <set>

#include "engine/assets/ProjectFolders.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Renderer.h"
#include "engine/scene/MethodReference.h"
#include "engine/scene/SourceLine.h"

namespace {

constexpr std::size_t mostLines = 12;

// The lines of the templates that the object comes from: "Map/SettingsView.xml:12 in UI/Window.xml:3".
std::string Sources(const SceneObject& object) {
    std::string sources;
    Name file;
    for (const SceneObject* above = &object; above; above = above->Parent()) {
        const SourceLine* source = FindSourceLine(*above);
        if (!source || source->file == file) continue;
        file = source->file;
        sources += (sources.empty() ? "" : " in ") + source->Text();
    }
    return sources.empty() ? "made by code" : sources;
}

// The classes of the object's components, without those that nearly every object has.
std::vector<std::string> Abilities(const SceneObject& object) {
    std::vector<std::string> names;
    for (const auto& component : object.Components()) {
        const std::string_view name = component->Type().name;
        if (&component->Type() != &TypeOf<MeshRenderer>() && name != "UIElement") names.emplace_back(name);
    }
    return names;
}

// "SettingsView::ButtonCloseClicked"
std::string NameOf(const MethodReference& method) {
    if (!method.receiver) return {};
    for (const auto& receiver : method.receiver->Components()) {
        if (receiver->Type().Handles(method.message))
            return fmt::format("{}::{}", receiver->Type().name, method.message);
    }
    return {};
}

// Where each class begins, "src/ui/UILabel.h:24". Nothing in an installed game, which has no sources beside it.
std::map<std::string, std::string> FindClasses() {
    std::map<std::string, std::string> places;
    const auto project = FindAssetFolders().front().parent_path().parent_path();
    if (!std::filesystem::exists(project / "src")) return places;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(project / "src")) {
        if (entry.path().extension() != ".h") continue;
        std::ifstream file(entry.path());
        std::string line;
        for (int number = 1; std::getline(file, line); ++number) {
            if (!line.starts_with("class ") || line.ends_with(';')) continue;
            const std::string name = line.substr(6, line.find_first_of(" :{", 6) - 6);
            places.emplace(name, fmt::format("{}:{}", entry.path().lexically_relative(project).string(), number));
        }
    }
    return places;
}

// What this object or the nearest above it calls when it is used.
std::string Answer(const SceneObject& object) {
    std::string answer;
    for (const SceneObject* above = &object; above && answer.empty(); above = above->Parent()) {
        for (const auto& component : above->Components()) {
            void* self = dynamic_cast<void*>(component.get());
            component->Type().ForEach(&TypeInfo::fields, self, [&](const Member& field, void* part) {
                if (field.type == &ValueTypeOf<MethodReference>())
                    answer += NameOf(*static_cast<const MethodReference*>(field.In(part)));
            });
        }
    }
    return answer;
}

}  // namespace

std::string TellWhatIsAt(vec2 pixels) {
    const auto drawn = Renderer::Current()->WhatIsAt(pixels);
    std::string told = fmt::format("{} things are drawn here, the nearest first:", drawn.size()), answer;
    std::set<std::string> classes;
    for (const SceneObject* object : drawn | std::views::reverse | std::views::take(mostLines)) {
        const auto abilities = Abilities(*object);
        classes.insert(abilities.begin(), abilities.end());
        told += fmt::format("\n  {}: {}  {}", object->Name(), fmt::join(abilities, " "), Sources(*object));
        if (answer.empty()) answer = Answer(*object);
    }
    if (!answer.empty()) told += "\na tap calls " + answer;
    classes.insert(answer.substr(0, answer.find("::")));
    for (const auto& [name, place] : FindClasses()) {
        if (classes.contains(name)) told += fmt::format("\n{} stands in {}", name, place);
    }
    return told;
}
