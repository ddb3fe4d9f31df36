#include "engine/EngineTypes.h"

#include "base/TypeRegistry.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"

void RegisterEngineTypes() { TypeRegistry::Add(MakeTypeModule<Texture, Material, Camera, MeshRenderer>("engine")); }
