#pragma once

#include <any>

class SceneObject;

// What a button tells its receiver. A handler that doesn't need it takes nothing.
struct UIEvent {
    SceneObject* sender = nullptr;
    std::any payload;
};
