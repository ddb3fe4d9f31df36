#include "engine/EngineTypes.h"

#include "base/TypeRegistry.h"
#include "engine/render/Camera.h"
#include "engine/scene/BoxCollider.h"
#include "engine/text/FontFace.h"
#include "engine/render/MeshRenderer.h"

void RegisterEngineTypes() { TypeRegistry::Add(MakeTypeModule<Texture, FontFace, Material, BoxCollider, Camera, MeshRenderer>("engine")); }
