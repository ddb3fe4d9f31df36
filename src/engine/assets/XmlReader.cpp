#include "engine/assets/XmlReader.h"

#include <algorithm>

#include "base/DidYouMean.h"
#include "base/Log.h"
#include "base/ParseValue.h"
#include "base/TypeRegistry.h"
#include "engine/assets/FindByName.h"
#include "engine/assets/Resources.h"
#include "engine/assets/TextBlock.h"
#include "engine/scene/MethodReference.h"
#include "engine/scene/SourceLine.h"

namespace {

// Reading calls itself for each level.
struct DepthGuard : pugi::xml_tree_walker {
    static constexpr int limit = 100;
    pugi::xml_node tooDeep;
    bool for_each(pugi::xml_node& node) override {
        if (depth() < limit) return true;
        tooDeep = node;
        return false;
    }
};

std::string GuessClass(std::string_view name, const TypeInfo& base) {
    std::vector<std::string_view> known;
    for (const TypeInfo* type : TypeRegistry::DerivedFrom(base)) known.push_back(type->name);
    return DidYouMean(name, known);
}

}  // namespace

template <class... Arguments>
void XmlReader::Complain(pugi::xml_node node, fmt::format_string<Arguments...> what, Arguments&&... arguments) {
    Log::Error("{}:{}: {}", path, LineOf(node), fmt::format(what, std::forward<Arguments>(arguments)...));
}

XmlReader::XmlReader(std::string path, const std::string& text) : path(std::move(path)), text(text) {
    const auto result = document.load_string(this->text.c_str(), pugi::parse_default & ~pugi::parse_wconv_attribute);
    if (result) {
        DepthGuard guard;
        if (document.traverse(guard)) return;
        Complain(guard.tooDeep, "more than {} elements lie within each other", DepthGuard::limit);
        document.reset();
        return;
    }
    const auto line =
        1 + std::count(text.begin(), text.begin() + std::min<std::ptrdiff_t>(result.offset, std::ssize(text)), '\n');
    Log::Error("{}:{}: {}", this->path, line, result.description());
    document.reset();
}

int XmlReader::LineOf(pugi::xml_node node) {
    const auto offset = std::clamp<std::ptrdiff_t>(node.offset_debug(), 0, std::ssize(text));
    if (offset < lineOffset) lineOffset = 0, line = 1;
    line += static_cast<int>(std::count(text.begin() + lineOffset, text.begin() + offset, '\n'));
    lineOffset = offset;
    return line;
}

std::shared_ptr<Asset> XmlReader::ReadAsset(const TypeInfo& type) {
    const pugi::xml_node node = document.document_element();
    if (!node || std::string_view(node.name()) == "Object") return nullptr;  // a template
    const TypeInfo* actual = TypeRegistry::Find(node.name());
    if (!actual || !actual->Is(TypeOf<Asset>()) || !actual->make) {
        Complain(node, "there is no data asset of the class '{}'{}", node.name(),
                 GuessClass(node.name(), TypeOf<Asset>()));
        return nullptr;
    }
    if (!actual->Is(type)) return nullptr;
    void* made = actual->make();
    std::shared_ptr<Asset> asset(static_cast<Asset*>(actual->Cast(made, TypeOf<Asset>())));
    ReadFields(*actual, made, node);
    return asset;
}

// ---- Templates

std::shared_ptr<SceneObject> XmlReader::ReadTree() {
    const pugi::xml_node node = document.document_element();
    if (!node) return nullptr;
    if (std::string_view(node.name()) != "Object") {
        Complain(node, "a template begins with <Object>, not <{}>", node.name());
        return nullptr;
    }
    return root = ReadObject(node);
}

std::shared_ptr<SceneObject> XmlReader::ReadObject(pugi::xml_node node) {
    auto object = SceneObject::MakeTemplate(node.attribute("name").as_string(
        node.parent().type() == pugi::node_document ? path.substr(path.rfind('/') + 1).c_str() : "Object"));
    SetSourceLine(*object, {path, LineOf(node)});
    for (const pugi::xml_attribute attribute : node.attributes()) {
        const std::string_view name = attribute.name(), value = attribute.value();
        vec3 numbers(0);
        bool isUnderstood = true;
        if (name == "position") {
            isUnderstood = ParseNumbers(value, &numbers.x, 3) || ParseNumbers(value, &numbers.x, 2);
            object->SetLocalPosition(numbers);
        } else if (name == "rotation") {
            isUnderstood = ParseNumbers(value, &numbers.x, 3) || ParseNumbers(value, &numbers.z, 1);
            object->SetLocalRotation(RotationFromEuler(numbers));
        } else if (name == "scale") {
            const bool isUniform = ParseNumbers(value, &numbers.x, 1);
            isUnderstood = isUniform || ParseNumbers(value, &numbers.x, 3);
            object->SetLocalScale(isUniform ? vec3(numbers.x) : numbers);
        } else if (name == "active") {
            object->SetActive(attribute.as_bool());
        } else if (name == "layer") {
            object->SetLayer(attribute.as_int());
        } else if (name != "name") {
            isUnderstood = false;
        }
        if (!isUnderstood) Complain(node, "'{}=\"{}\"' says nothing about an object", name, value);
    }
    for (const pugi::xml_node child : node.children()) {
        const std::string_view name = child.name();
        if (name == "Object") {
            ReadObject(child)->SetParent(object.get());
            continue;
        }
        const TypeInfo* type = TypeRegistry::Find(name);
        if (!type || !type->Is(TypeOf<Component>()) || !type->make) {
            const std::string guess = GuessClass(name, TypeOf<Component>());
            Complain(child, "there is no component of the class '{}'{}", name,
                     guess.empty() ? "; a new one has to stand in the list of its room, ...Types.cpp" : guess);
        } else {
            parts.push_back({FindOrAdd(*object, *type), child});
        }
    }
    return object;
}

// A companion that another component has brought along is the one that is meant here.
Component* XmlReader::FindOrAdd(SceneObject& object, const TypeInfo& type) {
    for (const auto& component : object.Components()) {
        const bool isTaken =
            std::ranges::any_of(parts, [&](const Part& part) { return part.component == component.get(); });
        if (&component->Type() == &type && !isTaken) return component.get();
    }
    return &object.Add(type);
}

void XmlReader::ReadTreeFields() {
    for (const Part& part : parts) {
        void* component = dynamic_cast<void*>(part.component);
        ReadFields(part.component->Type(), component, part.node);
    }
}

void XmlReader::ReadOverrides(Component& component, pugi::xml_node node) {
    const auto* taker = component.Type().Find<TakesOverrides>();
    if (!taker) return Complain(node, "a {} takes no <set>", component.Type().name);
    for (const pugi::xml_attribute attribute : node.attributes()) {
        const std::string_view value = attribute.value();
        Override found{std::string(value), nullptr, nullptr};
        if (value.starts_with('@')) {
            const auto mark = value.find('!');
            found.thing = FindObject(value.substr(1, std::min(mark, value.size()) - 1), node);
            found.text = mark == std::string_view::npos ? "" : value.substr(mark + 1);
        } else if (value.starts_with('$')) {
            found.asset = Resources::Load(TypeOf<Asset>(), value.substr(1));
            if (!found.asset) found.thing = Resources::LoadTemplate(value.substr(1));
            found.text.clear();
        }
        taker->take(component, attribute.name(), found);
    }
}

SceneObject* XmlReader::FindObject(std::string_view where, pugi::xml_node node) {
    SceneObject* found = root ? root->Find(where) : nullptr;
    if (!found) Complain(node, "there is no object '{}' in this template", where);
    return found;
}

// ---- Fields

void XmlReader::ReadFields(const TypeInfo& type, void* object, pugi::xml_node node) {
    for (const pugi::xml_attribute attribute : node.attributes()) {
        const std::string_view name = attribute.name();
        if (name != "class" && name != "key") ReadField(type, object, name, node, attribute.value());
    }
    for (const pugi::xml_node child : node.children()) {
        if (std::string_view(child.name()) == "set" && type.Is(TypeOf<Component>())) {
            ReadOverrides(*static_cast<Component*>(type.Cast(object, TypeOf<Component>())), child);
        } else {
            ReadField(type, object, child.name(), child, nullptr);
        }
    }
}

// Reads a field from an attribute's text, or from an element.
void XmlReader::ReadField(const TypeInfo& type, void* object, std::string_view name, pugi::xml_node node,
                          const char* attribute) {
    void* holder = object;
    const Member* field = type.FindMember(&TypeInfo::fields, name, holder);
    if (!field) {
        std::vector<std::string_view> known;
        type.ForEach(&TypeInfo::fields, nullptr, [&](const Member& other, void*) { known.push_back(other.name); });
        return Complain(node, "a {} has no field '{}'{}", type.name, name, DidYouMean(name, known));
    }
    if (attribute)
        ReadText(*field->type, field->In(holder), attribute, node);
    else
        ReadElement(*field->type, field->In(holder), node);
}

void XmlReader::ReadElement(const ValueType& type, void* value, pugi::xml_node node) {
    switch (type.kind) {
        case ValueType::Kind::List: {
            const auto& list = static_cast<const ListType&>(type);
            if (list.Element().kind == ValueType::Kind::Reference)
                return ReadEntry(list, value, node.attribute("value").value(), node);
            return ReadElement(list.Element(), list.Append(value), node);
        }
        case ValueType::Kind::Dictionary: {
            const auto& dictionary = static_cast<const DictionaryType&>(type);
            return ReadElement(dictionary.Element(), dictionary.Put(value, node.attribute("key").value()), node);
        }
        case ValueType::Kind::Optional: {
            const auto& optional = static_cast<const OptionalType&>(type);
            return ReadElement(optional.Element(), optional.Emplace(value), node);
        }
        case ValueType::Kind::Record:
            return ReadFields(static_cast<const RecordType&>(type).Type(), value, node);
        case ValueType::Kind::Shared: {
            const auto& shared = static_cast<const SharedType&>(type);
            const char* name = node.attribute("class").value();
            const TypeInfo* actual = *name ? TypeRegistry::Find(name) : &shared.Type();
            if (!actual || !actual->Is(shared.Type()) || !actual->make)
                return Complain(node, "'{}' is no {}", name, shared.Type().name);
            return ReadFields(*actual, shared.Make(value, *actual), node);
        }
        default:
            break;
    }
    if (&type == &ValueTypeOf<TextBlock>()) {
        *static_cast<TextBlock*>(value) = {node.text().get(), LineOf(node)};
    } else {
        ReadText(type, value, node.attribute("value").value(), node);
    }
}

void XmlReader::ReadText(const ValueType& type, void* value, std::string_view content, pugi::xml_node node) {
    switch (type.kind) {
        case ValueType::Kind::List:  // a list whose entries contain no blanks
            type.Reset(value);
            while (!content.empty()) {
                const auto end = std::min(content.find(' '), content.size());
                if (end > 0) ReadEntry(static_cast<const ListType&>(type), value, content.substr(0, end), node);
                content.remove_prefix(std::min(end + 1, content.size()));
            }
            return;
        case ValueType::Kind::Optional: {
            const auto& optional = static_cast<const OptionalType&>(type);
            return ReadText(optional.Element(), optional.Emplace(value), content, node);
        }
        case ValueType::Kind::Reference:
            return ReadReference(static_cast<const ReferenceType&>(type), value, content, node);
        default:
            break;
    }
    if (!ParseValue(type, value, content)) Complain(node, "'{}' is no {}", content, type.name);
}

// Adds an entry to a list. A reference that leads nowhere is left out, so that whoever goes through the list finds no
// empty entry.
void XmlReader::ReadEntry(const ListType& list, void* value, std::string_view content, pugi::xml_node node) {
    const ValueType& element = list.Element();
    const bool isLost = element.kind == ValueType::Kind::Reference &&
                        !Exists(static_cast<const ReferenceType&>(element), content, node);
    if (!isLost) ReadText(element, list.Append(value), content, node);
}

// Whether something exists under a path that is written "$path".
bool XmlReader::Exists(const ReferenceType& type, std::string_view content, pugi::xml_node node) {
    if (!content.starts_with('$')) return true;
    const std::string_view where = content.substr(1);
    if (type.target != ReferenceType::Target::Resource) {
        if (Resources::LoadTemplate(where.substr(0, where.find(':')))) return true;  // a class may follow the path
        Complain(node, "there is no template '{}'", content);
        return false;
    }
    const TypeInfo& wanted = static_cast<const AssetReferenceType&>(type).Type();
    if (Resources::Load(wanted, where)) return true;
    Complain(node, "there is no {} '{}'{}", wanted.name, content, Resources::DidYouMean(where));
    return false;
}

void XmlReader::ReadReference(const ReferenceType& type, void* value, std::string_view content, pugi::xml_node node) {
    if (content.empty()) return type.Reset(value);
    if (!Exists(type, content, node)) return;
    const char sign = content.front();
    std::string_view where = content.substr(1);

    if (type.target == ReferenceType::Target::Resource) {
        const auto& reference = static_cast<const AssetReferenceType&>(type);
        auto asset = sign == '$' ? Resources::Load(reference.Type(), where) : nullptr;
        if (!asset || !reference.Set(value, std::move(asset)))
            Complain(node, "there is no {} '{}'{}", reference.Type().name, content,
                     sign == '$' ? "" : "; the path of a resource begins with $");
        return;
    }
    if (type.target == ReferenceType::Target::Method) {
        auto& method = *static_cast<MethodReference*>(value);
        if (sign == '$') {
            method = {Resources::LoadTemplate(where), {}};
            return;
        }
        const auto mark = where.find('!');
        if (sign != '@' || mark == std::string_view::npos)
            return Complain(node, "'{}' is no '@object!Message'", content);
        method.receiver = FindObject(where.substr(0, mark), node);
        method.message = where.substr(mark + 1);
        const bool isHandled =
            method.receiver && std::ranges::any_of(method.receiver->Components(), [&](const auto& component) {
                return component->Type().Handles(method.message);
            });
        if (!method.receiver || isHandled) return;
        std::vector<std::string_view> known;
        for (const auto& component : method.receiver->Components()) {
            component->Type().ForEach(&TypeInfo::messages, nullptr,
                                      [&](const MessageHandler& handler, void*) { known.push_back(handler.name); });
        }
        Complain(node, "nothing on '{}' handles the message '{}'{}", where.substr(0, mark), method.message,
                 DidYouMean(method.message, known));
        return;
    }

    const auto& handle = static_cast<const HandleType&>(type);
    const auto colon = where.find(':');
    const std::string_view className = colon == std::string_view::npos ? "" : where.substr(colon + 1);
    where = where.substr(0, colon);
    SceneObject* object = sign == '@'   ? FindObject(where, node)
                          : sign == '$' ? Resources::LoadTemplate(where)
                                        : nullptr;
    if (!object) {
        if (sign != '@') Complain(node, "there is no template '{}'", content);
        return;
    }
    if (handle.Fits(*object)) {
        handle.Set(value, object);
        return;
    }
    for (const auto& component : object->Components()) {
        if (!handle.Fits(*component) || (!className.empty() && component->Type().name != className)) continue;
        handle.Set(value, component.get());
        return;
    }
    Complain(node, "'{}' has no component that fits a {}", content, type.name);
}
