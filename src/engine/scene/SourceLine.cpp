/*
 * Puts places into error messages. A table beside the objects maps their addresses to template
 * lines; Whereabouts looks there, and Describe builds "Update of Diarist on 'a'" from it. An error
 * then either ends in the scene's Guard, through GuardMoment or ReportErrorOf, or travels on with
 * one more line, through PassOnErrorOf.
 */
#include "engine/scene/SourceLine.h"

#include <typeinfo>
#include <unordered_map>

#include "base/Errors.h"
#include "engine/scene/Scene.h"

namespace {

// Never freed: objects that are kept to the very end still leave it.
std::unordered_map<const SceneObject*, SourceLine>& All() {
    static auto& all = *new std::unordered_map<const SceneObject*, SourceLine>;
    return all;
}

std::string Describe(const Component& component, std::string_view moment) {
    const std::string where = component.IsDestroyed() ? "an object that is gone" : Whereabouts(component.Owner());
    return fmt::format("{} of {} on {}", moment, component.Type().name, where);
}

}  // namespace

std::string SourceLine::Text() const { return fmt::format("{}:{}", file.Text(), line); }

void SetSourceLine(const SceneObject& object, SourceLine source) { All()[&object] = source; }
// The key is a bare address: an entry left behind would be found for a later object at the same
// place.
void ForgetSourceLine(const SceneObject& object) { All().erase(&object); }
const SourceLine* FindSourceLine(const SceneObject& object) {
    const auto found = All().find(&object);
    return found == All().end() ? nullptr : &found->second;
}

std::string Whereabouts(const SceneObject& object) {
    // An object made by code shows its own path, but the line of the nearest ancestor that has
    // one.
    for (const SceneObject* above = &object; above; above = above->Parent()) {
        if (const SourceLine* source = FindSourceLine(*above))
            return fmt::format("'{}' ({})", object.Path(), source->Text());
    }
    return fmt::format("'{}'", object.Path());
}

void GuardMoment(const Component& component, const char* moment, const std::function<void()>& call) {
    try {
        call();
    } catch (...) {
        ReportErrorOf(component, moment);
    }
}

// Call it inside a catch block. The error is thrown again within Guard, so that it is handled like
// one that arose there.
void ReportErrorOf(const Component& component, const char* moment) {
    const auto error = std::current_exception();
    Scene::Current().Guard([&] { std::rethrow_exception(error); }, Describe(component, moment));
}

// Also for catch blocks only, as the bare throw needs a current exception. Exceptions other than
// Error match no handler here and leave unchanged.
void PassOnErrorOf(const Component& component, std::string_view moment) {
    try {
        throw;
    } catch (const Error& error) {
        if (typeid(error) != typeid(Error)) throw;  // it says more than a text
        throw Error(fmt::format("{}\nin {}", error.what(), Describe(component, moment)));
    }
}
