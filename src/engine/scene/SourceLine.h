#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "base/Name.h"

class Component;
class SceneObject;

// The line of the template that an object was made from, "Map/SettingsView.xml:12". Only messages ask for it, so it is
// kept beside the objects.
struct SourceLine {
    Name file;
    int line = 0;
    std::string Text() const;
};

void SetSourceLine(const SceneObject& object, SourceLine source);
const SourceLine* FindSourceLine(const SceneObject& object);  // null when code made it
void ForgetSourceLine(const SceneObject& object);

// For messages: the path of an object, and the line that it or the nearest one above it was made from.
std::string Whereabouts(const SceneObject& object);

// Calls a moment of a component as Scene::Guard does; the report of an error says which component it was, and where it
// is written.
void GuardMoment(const Component& component, const char* moment, const std::function<void()>& call);
// Reports the error that is being caught, and says in which component it happened.
void ReportErrorOf(const Component& component, const char* moment);
// Throws it on, with a line that says where it came through: without it, an error in a new view would only be known to
// the button that has opened it.
[[noreturn]] void PassOnErrorOf(const Component& component, std::string_view moment);
