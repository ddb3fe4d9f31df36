// The bones of a puppet and the pictures that hang on them.
#include <algorithm>
#include <sstream>

#include "Puppet.h"

namespace Puppets {

// The result stays valid for good, as bones are only ever appended. Refuse throws, so no index is
// returned for an unknown name.
int Rig::FindBone(const std::string& name, const Words& words) const {
    const auto found = std::ranges::find(bones, name, &Bone::name);
    if (found == bones.end()) words.Refuse("there is no bone '{}'", name);
    return static_cast<int>(found - bones.begin());
}

// Parts are sorted by depth at the end of RigReader::Read, so an index from here holds only if it
// is taken after that. Animations do so, as they get the finished rig.
int Rig::FindPart(const std::string& name, const Words& words) const {
    const auto found = std::ranges::find(parts, name, &Part::name);
    if (found == parts.end()) words.Refuse("there is no part '{}'", name);
    return static_cast<int>(found - parts.begin());
}

namespace {

// Reads one rig and hands it over, so it serves once. Whatever refers to bones by name waits until
// all bones are known: bends are noted in `bent`, and reaches are read in a pass of their own.
class RigReader {
public:
    RigReader(const std::string& source, const SpriteSizes& sprites) : source(source), sprites(sprites) {}

    Rig Read(pugi::xml_node root) {
        // Bone 0 is the puppet itself, the one bone without a parent. A written bone can't be
        // called "root", since its name would be taken.
        rig.bones.push_back({.name = "root"});
        std::istringstream names(root.attribute("skins").value());
        // Has to come before the children, whose sprites may ask for the skins.
        for (std::string name; names >> name;) skins.push_back(name);
        ReadChildren(root, 0);
        for (const auto& [node, part, look] : bent) {
            Words words(node, source);
            rig.parts[part].looks[look].bendingBones = ReadBones(words, "bend");
        }
        for (const pugi::xml_node node : root.children("reach")) ReadReach(node);
        // Has to be the last step, because `bent` refers to parts by their place in the file.
        // Parts of equal depth keep that order, so the later one lies nearer.
        std::ranges::stable_sort(rig.parts, {}, &Part::depth);
        return std::move(rig);
    }

private:
    // Calls itself through ReadBone, which goes down before it goes on, so a parent has a lower
    // index than its children. Reaches and animations are accepted directly below the puppet, but
    // left for later.
    void ReadChildren(pugi::xml_node parent, int bone) {
        for (const pugi::xml_node node : parent.children()) {
            const std::string_view name = node.name();
            if (name == "bone") ReadBone(node, bone);
            if (name == "part") ReadPart(node, bone);
            const bool isOfRoot = bone == 0 && (name == "reach" || name == "animation");
            if (name != "bone" && name != "part" && !isOfRoot) Words(node, source).Refuse("<{}> is unknown here", name);
        }
    }

    void ReadBone(pugi::xml_node node, int parent) {
        Words words(node, source);
        Bone bone{.name = words.Need("name"), .parent = parent};
        if (Has(rig.bones, bone.name)) words.Refuse("there are two bones '{}'", bone.name);
        bone.at = words.Pair("at", {});
        bone.scale = words.Pair("scale", {1, 1});
        bone.angle = words.Number("angle", 0);
        bone.length = words.Number("length", 0);
        bone.isRigid = words.Flag("rigid");
        bone.isUpright = words.Flag("upright");
        words.End();
        // The bone has to be in the list before its children are read, as they take its index for
        // their parent.
        rig.bones.push_back(bone);
        ReadChildren(node, static_cast<int>(rig.bones.size()) - 1);
    }

    void ReadPart(pugi::xml_node node, int bone) {
        Words words(node, source);
        // A part without a name is called after its sprite: <part sprite="body"/> becomes "body".
        Part part{.name = words.Text("name", node.attribute("sprite").value()), .bone = bone};
        if (part.name.empty()) words.Refuse("a part needs a name or a sprite");
        if (Has(rig.parts, part.name)) words.Refuse("there are two parts '{}'", part.name);
        part.blend = words.Choice("blend", {"normal", "add", "multiply", "screen"});
        part.depth = words.Number("depth", 0);
        part.color = ReadColor(words.Text("color", "#FFFFFF"), words);
        const bool isHidden = words.Flag("hidden");
        const std::size_t index = rig.parts.size();
        rig.parts.push_back(part);
        // A sprite on the part itself makes its first look, and the attributes for place and size
        // then belong to that look. So End has to wait until ReadLook has asked for them.
        if (words.Has("sprite")) ReadLook(words, index, {.name = part.name});
        words.End();
        for (const pugi::xml_node child : node.children()) {
            Words look(child, source);
            if (look.Name() != "look") look.Refuse("a part has looks, no <{}>", look.Name());
            // A look without a name takes that of the part, which lets looks for several skins
            // share one name.
            ReadLook(look, index, {.name = look.Text("name", part.name), .skin = look.Text("skin")});
            look.End();
        }
        const auto& looks = rig.parts[index].looks;
        // The first look in the file is the one shown at rest. A hidden part leaves `shown` empty
        // but keeps its looks, so that an animation can show them.
        if (!isHidden && !looks.empty()) rig.parts[index].shown = looks.front().name;
    }

    // A sprite such as "head{skin}" stands for one in each of the puppet's skins; the first is worn without a skin,
    // too.
    void ReadLook(Words& words, std::size_t part, const Look& look) {
        const std::string sprite = words.Need("sprite");
        const auto place = sprite.find("{skin}");
        if (place == std::string::npos) return AddLook(words, part, look, sprite);
        if (skins.empty()) words.Refuse("<puppet> names no skins for '{}'", sprite);
        const auto add = [&](const std::string& worn, const std::string& skin) {
            Look own = look;
            own.skin = worn;
            // Replaces within a fresh copy, so that the placeholder is still there for the next
            // skin.
            AddLook(words, part, own, std::string(sprite).replace(place, std::string_view("{skin}").size(), skin));
        };
        // With the skins "eye lid" this adds "eye" without a skin, then "eye" and "lid" for their
        // own skins.
        add("", skins.front());
        for (const std::string& skin : skins) add(skin, skin);
    }

    void AddLook(Words& words, std::size_t part, Look look, const std::string& name) {
        const auto sprite = sprites.find(name);
        if (sprite == sprites.end()) words.Refuse("the atlas has no sprite '{}'", name);
        look.sprite = name;
        // Without a size of its own the picture takes that of its sprite in the atlas.
        look.size = words.Pair("size", sprite->second);
        look.at = words.Pair("at", {});
        look.scale = words.Pair("scale", {1, 1});
        look.angle = words.Number("angle", 0);
        // Bones that follow further down in the file may bend the picture, too.
        if (!words.Text("bend").empty()) bent.push_back({words.Node(), part, rig.parts[part].looks.size()});
        // Has to follow the note in `bent`, which takes the number of looks before this one as its
        // index.
        rig.parts[part].looks.push_back(std::move(look));
    }

    void ReadReach(pugi::xml_node node) {
        Words words(node, source);
        Reach reach{.name = words.Need("name")};
        // Reaches are read after the whole tree of bones, so they may name any bone, wherever it
        // is written.
        reach.bones = ReadBones(words, "bones");
        reach.target = rig.FindBone(words.Need("target"), words);
        reach.mix = words.Number("mix", 1);
        reach.bendsBack = words.Flag("back");
        words.End();
        if (reach.bones.size() > 2) words.Refuse("one bone can reach for something, or a bone and its child");
        rig.reaches.push_back(std::move(reach));
    }

    // Keeps the order in which the bones are written, which is the order of the chain.
    std::vector<int> ReadBones(Words& words, const char* attribute) const {
        std::vector<int> bones;
        std::istringstream names(words.Need(attribute));
        for (std::string name; names >> name;) bones.push_back(rig.FindBone(name, words));
        return bones;
    }

    // Holds indices and not pointers, since the lists of parts and looks still grow after an entry
    // is made.
    struct Bent {
        pugi::xml_node node;
        std::size_t part, look;
    };

    const std::string& source;
    const SpriteSizes& sprites;
    std::vector<std::string> skins;
    Rig rig;
    std::vector<Bent> bent;
};

}  // namespace

Rig ReadRig(pugi::xml_node root, const std::string& source, const SpriteSizes& sprites) {
    return RigReader(source, sprites).Read(root);
}

}  // namespace Puppets
