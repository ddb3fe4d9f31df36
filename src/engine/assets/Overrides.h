#pragma once

#include <memory>
#include <string>

#include "engine/assets/Asset.h"
#include "engine/scene/Component.h"

// A component that copies another template can set values of the copy where it is written:
// `<set Title="Play" Receiver="@.!PlayClicked"/>`. Its class says `type.With(TakesOverrides{...})` and is handed each
// one.
struct Override {
    std::string text;              // as written; of a method, its message
    Thing* thing = nullptr;        // what "@path" or a template's "$path" means
    std::shared_ptr<Asset> asset;  // what "$path" means
};
struct TakesOverrides {
    void (*take)(Component& component, const std::string& property, const Override& value);
};
