#pragma once

#include <any>

class SceneObject;

// What a button tells its receiver.
struct UIEvent {
    SceneObject* sender = nullptr;
    std::any payload;
};
