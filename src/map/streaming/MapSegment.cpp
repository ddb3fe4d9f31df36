#include "map/streaming/MapSegment.h"

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/Renderer.h"
#include "map/MapAssetBundles.h"
#include "ui/MeshData.h"

void MapPicture::OnFill(MeshData& data) {
    constexpr float margin = 12;
    const vec2 size = Size();
    const float share = margin / size.x;
    data.AddQuad({-margin, -size.y}, {size.x + margin, 0}, {-share, 0}, {1 + share, 1}, color);
}

void MapSide::OnFill(MeshData& data) {
    constexpr float reach = 1400;
    const vec2 size = Size();
    // Both places are measured from the outer edge towards the map.
    const auto draw = [&](float from, float to, float pictureFrom, float pictureTo) {
        if (isLeft)
            data.AddQuad({from, -size.y}, {to, 0}, {pictureFrom / size.x, 0}, {pictureTo / size.x, 1}, color);
        else
            data.AddQuad({size.x - to, -size.y}, {size.x - from, 0}, {1 - pictureTo / size.x, 0},
                         {1 - pictureFrom / size.x, 1}, color);
    };
    draw(0, size.x, 0, size.x);
    bool isMirrored = true;
    for (float to = 0; repeated > 0 && to > -reach; to -= repeated, isMirrored = !isMirrored)
        draw(to - repeated, to, isMirrored ? repeated : 0, isMirrored ? 0 : repeated);
}

void MapSegment::Initialize(std::string folder, std::string name, bool canBeReplaced) {
    imagePath = std::move(folder);
    imageName = std::move(name);
    isReplaceable = canBeReplaced;
}

void MapSegment::SetElementIsVisible(bool isVisible) {
    if (isVisible) {
        Owner().SetActive(true);
        loading->Start(Load());
    } else {
        Unload();
        Owner().SetActive(false);
    }
}

Routine MapSegment::Load() {
    if (!small) small = Resources::Load<Texture>(imagePath + "small/" + imageName + "_small");
    Show(small);
    if (!big) big = Resources::LoadAhead<Texture>(imagePath + "big/" + imageName);
    co_yield ShowBig();
    const auto bundles = ManagerRepository::Find<IMapAssetBundles>();
    if (!bundles || (big && !isReplaceable)) co_return;
    EnumeratorResult<DownloadResult> fetched;
    co_yield bundles->DownloadBigMapSegment(imageName, fetched);
    const auto newer = fetched.value.Success() ? Resources::LoadAhead<Texture>(imageName) : nullptr;
    if (!newer) co_return;
    if (big) Resources::Unload(*big);
    big = newer;
    co_yield ShowBig();
}

Routine MapSegment::ShowBig() {
    while (big && !Renderer::Prepare(*big)) co_yield NextFrame{};
    Show(big);
}

void MapSegment::Show(const std::shared_ptr<Texture>& texture) {
    if (!texture) return;
    auto material = std::make_shared<Material>("Unlit/Transparent Colored", texture);
    material->queue = 1000;
    Owner().Need<UITextureQuad>().SetMaterial(std::move(material));
}

void MapSegment::Unload() {
    loading->Terminate();
    if (UITextureQuad* quad = Get<UITextureQuad>()) quad->SetMaterial(nullptr);
    // The renderer would otherwise keep its last material, and with it the texture, until it is seen again.
    if (auto* renderer = Get<MeshRenderer>()) renderer->materials.clear();
    for (auto* texture : {&small, &big}) {
        if (*texture) Resources::Unload(**texture);
        texture->reset();
    }
}
