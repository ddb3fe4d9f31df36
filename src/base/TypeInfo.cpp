#include "base/TypeInfo.h"

#include "base/TypeName.h"

TypeInfo::TypeInfo(const NativeType& type, void (*describe)(TypeInfo& info)) : NativeType(type) {
    name = ShortName(fullName);
    describe(*this);
}

TypeInfo::~TypeInfo() = default;

bool TypeInfo::Is(const TypeInfo& other) const {
    for (const TypeInfo* type = this; type; type = type->base) {
        if (type == &other) return true;
    }
    return false;
}

void* TypeInfo::Cast(void* object, const TypeInfo& target) const {
    const TypeInfo* type = this;
    while (object && type != &target) {
        object = type->base ? type->toBase(object) : nullptr;
        type = type->base;
    }
    return object;
}

bool TypeInfo::Send(void* object, std::string_view message, AnyReference argument) const {
    for (const TypeInfo* type = this; type; object = type->base ? type->toBase(object) : nullptr, type = type->base) {
        for (const MessageHandler& handler : type->messages) {
            if (handler.name != message) continue;
            handler.call(object, handler.function.get(), argument);
            return true;
        }
    }
    return false;
}

bool TypeInfo::Handles(std::string_view message) const {
    for (const TypeInfo* type = this; type; type = type->base) {
        for (const MessageHandler& handler : type->messages) {
            if (handler.name == message) return true;
        }
    }
    return false;
}

const Member* TypeInfo::FindMember(std::vector<Member> TypeInfo::* list, std::string_view name, void*& object) const {
    for (const Member& member : this->*list) {
        if (member.name == name) return &member;
    }
    if (!base) return nullptr;
    if (object) object = toBase(object);
    return base->FindMember(list, name, object);
}
