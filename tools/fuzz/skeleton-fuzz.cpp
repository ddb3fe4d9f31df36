// Whatever bytes a skeleton file holds: it is refused, or it can be played.
#include "base/Errors.h"
#include "engine/skeleton/Skeleton.h"
#include "engine/skeleton/SkeletonReader.h"

namespace {

struct Atlas : TextureAtlas {
    std::optional<Rect> FindRegion(const std::string&) const override { return Rect{0, 0, 1, 1}; }
    std::shared_ptr<Material> GetMaterial() const override { return nullptr; }
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    static const auto atlas = std::make_shared<Atlas>();
    try {
        const auto data =
            ReadSkeleton({reinterpret_cast<const char*>(bytes), size}, [](const std::string&) { return atlas; });
        Skeleton puppet(data);
        for (const auto& animation : data->animations) {
            for (const float time : {0.0f, 0.3f, animation.duration}) {
                ApplyAnimation(puppet, animation, time, 0.5f);
                puppet.UpdateWorld();
            }
        }
        std::vector<vec2> vertices;
        for (const auto& slot : puppet.slots) {
            if (slot.attachment) puppet.AppendVertices(slot, vertices);
        }
    } catch (const Error&) {
    }
    return 0;
}
