#include "engine/app/Script.h"

#include <cmath>

#include "base/Errors.h"
#include "base/Log.h"
#include "engine/app/Application.h"
#include "engine/app/Inspector.h"
#include "engine/app/Screen.h"
#include "engine/device/PictureChooser.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/SourceLine.h"

namespace {

constexpr vec2 designSize(640, 960);

// The design view fits into the window; what is left lies beyond its edges.
vec2 ToPixels(vec2 design) {
    const vec2 window(Screen::Width(), Screen::Height());
    return window / 2.0f + design * std::min(window.x / designSize.x, window.y / designSize.y);
}

void Frames(Application& application, int count) {
    for (int i = 0; i < count && application.Frame(); ++i) {
    }
}

void Tap(Application& application, vec2 pixels) {
    Input::MovePointer(pixels);
    Frames(application, 1);
    Input::Press(0);
    Frames(application, 1);  // two frames of a slow computer would be a long touch
    Input::Release(0);
    Frames(application, 2);
}

// The first active object at this path, from a root or from anywhere below.
SceneObject* FindActive(std::span<const std::shared_ptr<SceneObject>> objects, std::string_view path) {
    for (const auto& object : objects) {
        if (!object->IsActive()) continue;
        SceneObject* found = object->Find(path);
        if (found && found->IsActive()) return found;
        if ((found = FindActive(object->Children(), path))) return found;
    }
    return nullptr;
}

SceneObject* FindActive(std::string_view path) {
    SceneObject* found = Scene::Current().Find(path);
    return found && found->IsActive() ? found : FindActive(Scene::Current().Roots(), path);
}

// What stands on the screen: the objects with which a template begins, not what it is made of.
void AddTemplates(std::span<const std::shared_ptr<SceneObject>> objects, std::string& names) {
    for (const auto& object : objects) {
        if (!object->IsActive()) continue;
        if (FindSourceLine(*object))
            names += fmt::format(" {}", object->Name());
        else
            AddTemplates(object->Children(), names);
    }
}

// Says how far a path leads when there is no such object, and what there is to go on with.
SceneObject* Expect(std::string_view path) {
    if (SceneObject* found = FindActive(path)) return found;
    const SceneObject* last = nullptr;
    std::string_view way = path;
    while (!last && way.contains('/')) {
        way = way.substr(0, way.rfind('/'));
        last = FindActive(way);
    }
    std::string names;
    if (!last) AddTemplates(Scene::Current().Roots(), names);
    for (std::size_t i = 0; last && i < last->Children().size(); ++i) {
        if (last->Children()[i]->IsActive()) names += fmt::format(" {}", last->Children()[i]->Name());
    }
    Log::Error("{} there is only{}", last ? fmt::format("in {}", way) : "on the screen", names);
    return nullptr;
}

const std::pair<std::string_view, Key> keys[] = {
    {"escape", Key::Escape},
    {"back", Key::Escape},
    {"return", Key::Return},
    {"space", Key::Space},
    {"backspace", Key::Backspace},
    {"delete", Key::Delete},
    {"tab", Key::Tab},
    {"left", Key::Left},
    {"right", Key::Right},
    {"up", Key::Up},
    {"down", Key::Down},
    {"home", Key::Home},
    {"end", Key::End},
    {"a", Key::A},
    {"c", Key::C},
    {"v", Key::V},
    {"x", Key::X},
    {"y", Key::Y},
    {"z", Key::Z},
};

}  // namespace

Script::Script(const std::filesystem::path& file, Commands commands)
    : file(file), commands(std::move(commands)), stream(file) {
    if (!stream) Fail("the script '{}' cannot be read", file.string());
}

bool Script::Run(Application& application) {
    std::string text;
    for (int number = 1; std::getline(stream, text); ++number) {
        text.resize(std::min(text.find('#'), text.size()));
        while (!text.empty() && std::isspace(static_cast<unsigned char>(text.back()))) text.pop_back();
        const auto start = text.find_first_not_of(" \t");
        if (start == std::string::npos) continue;
        const auto end = std::min(text.find(' ', start), text.size());
        const Line line{number, text.substr(start, end - start), text.substr(std::min(end + 1, text.size()))};
        if (line.command == "quit") break;
        if (Execute(application, line)) continue;
        Log::Error("{}:{}: '{} {}' failed", file.string(), line.number, line.command, line.rest);
        return false;
    }
    return true;
}

bool Script::Execute(Application& application, const Line& line) {
    const std::string& command = line.command;
    vec2 place{0};
    float number = 0;
    const bool isPlace = ParseNumbers(line.rest, &place.x, 2);
    const bool isNumber = ParseNumbers(line.rest, &number, 1);

    if (command == "frames" && isNumber) {
        Frames(application, static_cast<int>(number));
    } else if (command == "seconds" && isNumber) {
        Frames(application, static_cast<int>(std::lround(number * 60)));
    } else if (command == "tap" && isPlace) {
        Tap(application, ToPixels(place));
    } else if (command == "tap") {
        const SceneObject* object = Expect(line.rest);
        const Camera* camera = object ? Camera::OfLayer(object->Layer()) : nullptr;
        if (!camera) return false;
        const auto* collider = object->Get<BoxCollider>();
        Tap(application, camera->WorldToScreen(object->PointToWorld(collider ? collider->center : vec3(0))));
    } else if (command == "press" && isPlace) {
        Input::MovePointer(ToPixels(place));
        Frames(application, 1);
        Input::Press(0);
        Frames(application, 1);
    } else if (command == "move" && isPlace) {
        Input::MovePointer(ToPixels(place));
        Frames(application, 1);
    } else if (command == "what" && isPlace) {
        Log::Info("{}", TellWhatIsAt(ToPixels(place)));
    } else if (command == "release") {
        Input::Release(0);
        Frames(application, 1);
    } else if (command == "turn" && isNumber) {
        Input::Turn(number);
        Frames(application, 1);
    } else if (command == "key") {
        const Stroke::Modifiers with{.shift = line.rest.contains("shift+"), .control = line.rest.contains("ctrl+")};
        for (const auto& [name, key] : keys) {
            if (name != line.rest.substr(line.rest.rfind('+') + 1)) continue;
            Input::Press(key, with);
            Frames(application, 1);
            Input::Release(key);
            Frames(application, 1);
            return true;
        }
        std::string names;
        for (const auto& [name, key] : keys) names += fmt::format(" {}", name);
        Log::Error("the keys are{}", names);
        return false;
    } else if (command == "type") {
        Input::Type(line.rest);
        Frames(application, 1);
    } else if (command == "size" && isPlace) {
        application.ResizeScreen(static_cast<int>(place.x), static_cast<int>(place.y));
        Frames(application, 1);
    } else if (command == "away") {
        application.TellPaused(true);
        application.TellPaused(false);
        Frames(application, 1);
    } else if (command == "picture") {
        PictureChooser::SetPresenter([file = line.rest](const PictureChooser::Chosen& chosen) {
            chosen(file.empty() ? std::nullopt : std::optional<std::filesystem::path>(file));
        });
    } else if (command == "shot") {
        std::error_code problem;  // ignored, since saving fails then, too
        std::filesystem::create_directories(std::filesystem::path(line.rest).parent_path(), problem);
        return application.SavePicture(line.rest);
    } else if (command == "expect") {
        return Expect(line.rest);
    } else if (command == "await") {
        for (int i = 0; i < 30 * 60 && !FindActive(line.rest); ++i) Frames(application, 1);
        return Expect(line.rest);
    } else if (command == "missing") {
        return !FindActive(line.rest);
    } else {
        const auto known = commands.find(command);
        if (known != commands.end()) return known->second(application, line.rest);
        Log::Error("src/engine/app/Script.h lists the commands, and what they need");
        return false;
    }
    return true;
}
