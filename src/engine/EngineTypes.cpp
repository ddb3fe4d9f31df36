#include "engine/EngineTypes.h"

#include "base/TypeRegistry.h"
#include "engine/animation/ClipAnimation.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Camera.h"
#include "engine/render/ClipArea.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/BoxCollider.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "engine/text/FontFace.h"
#include "engine/video/VideoPlayer.h"

void RegisterEngineTypes() {
    TypeRegistry::Add(MakeTypeModule<Texture, FontFace, AudioClip, Material, BoxCollider, Camera, ClipArea,
                                     MeshRenderer, AudioSource, SkeletonData, SkeletalAnimation, SkeletalPartsRenderer,
                                     BoneFollower, ParticleSystem, ClipAnimation, VideoPlayer>("engine"));
}
