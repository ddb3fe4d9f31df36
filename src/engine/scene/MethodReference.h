#pragma once

#include <string>

#include "base/AnyReference.h"
#include "engine/scene/SceneObject.h"

// A message to one object, chosen where a template is written: what a button does. Written "@path/to/object!Message".
struct MethodReference {
    Handle<SceneObject> receiver;
    std::string message;

    // Sends it. False when there is no receiver, or none of its components has a handler.
    bool Call(AnyReference argument = {}) const { return receiver && receiver->Send(message, argument) > 0; }
    bool operator==(const MethodReference&) const = default;
};

template <>
struct ValueTypeFor<MethodReference> final : BasicType<MethodReference, ReferenceType, ValueType::Kind::Reference> {
    ValueTypeFor() { target = Target::Method; }
};
