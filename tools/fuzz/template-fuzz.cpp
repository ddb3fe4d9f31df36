// Whatever text a template holds: what is wrong is reported, and the rest can be cloned.
#include "base/Log.h"
#include "engine/EngineTypes.h"
#include "engine/assets/XmlReader.h"
#include "engine/scene/Scene.h"
#include "ui/UiTypes.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    static const bool areKnown = (RegisterEngineTypes(), RegisterUiTypes(), true);
    if (!areKnown) return 0;
    Log::Capture log;
    const std::string text(reinterpret_cast<const char*>(bytes), size);
    XmlReader("Fuzz.xml", text).ReadAsset(TypeOf<Asset>());
    Scene scene;
    XmlReader reader("Fuzz.xml", text);
    const auto tree = reader.ReadTree();
    if (!tree) return 0;
    reader.ReadTreeFields();
    tree->SetActive(false);  // this tests how templates are read, not what the components do with them
    SceneObject::Clone(*tree);
    return 0;
}
