#pragma once

#include <pugixml.hpp>

#include <memory>
#include <string>
#include <string_view>

#include "engine/assets/Overrides.h"
#include "engine/scene/SceneObject.h"

// Reads templates and data assets. Attributes are fields; a field that is a record or a list of them has one element an
// item, named like the field. What is wrong is logged with file and line, and the rest is read all the same.
class XmlReader {
public:
    XmlReader(std::string path, const std::string& text);

    // Null when the text is no XML, or its class is unknown or not of this type.
    std::shared_ptr<Asset> ReadAsset(const TypeInfo& type);

    // First the tree, so that others can refer to it, then all fields.
    std::shared_ptr<SceneObject> ReadTree();
    void ReadTreeFields();

private:
    struct Part {
        Component* component;
        pugi::xml_node node;
    };

    int LineOf(pugi::xml_node node);
    template <class... Arguments>
    void Complain(pugi::xml_node node, fmt::format_string<Arguments...> text, Arguments&&... arguments);

    std::shared_ptr<SceneObject> ReadObject(pugi::xml_node node);
    Component* FindOrAdd(SceneObject& object, const TypeInfo& type);
    void ReadFields(const TypeInfo& type, void* object, pugi::xml_node node);
    void ReadField(const TypeInfo& type, void* object, std::string_view name, pugi::xml_node node, const char* text);
    void ReadElement(const ValueType& type, void* value, pugi::xml_node node);
    void ReadText(const ValueType& type, void* value, std::string_view text, pugi::xml_node node);
    void ReadEntry(const ListType& list, void* value, std::string_view text, pugi::xml_node node);
    void ReadReference(const ReferenceType& type, void* value, std::string_view text, pugi::xml_node node);
    void ReadOverrides(Component& component, pugi::xml_node node);
    bool Exists(const ReferenceType& type, std::string_view text, pugi::xml_node node);
    SceneObject* FindObject(std::string_view path, pugi::xml_node node);

    std::string path, text;
    std::ptrdiff_t lineOffset = 0;  // how far LineOf has counted already
    int line = 1;
    pugi::xml_document document;
    std::shared_ptr<SceneObject> root;
    std::vector<Part> parts;
};
