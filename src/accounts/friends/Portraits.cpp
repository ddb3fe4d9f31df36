#include "accounts/Portraits.h"

#include <cmath>
#include <numbers>

#include "base/StableHash.h"
#include "boot/ManagerRepository.h"
#include "cloud/sync/CloudUser.h"
#include "cloud/sync/IAccount.h"
#include "platform/L.h"
#include "runtime/Random.h"

void PortraitsTextureDatabase::Describe(Description<PortraitsTextureDatabase>& type) {
    type.Extends<Asset>()
        .Field("portraitTextures", &PortraitsTextureDatabase::portraitTextures)
        .Field("ownPortrait", &PortraitsTextureDatabase::ownPortrait);
}
std::shared_ptr<Texture> PortraitsTextureDatabase::GetRandomPortrait(int seed) {
    const auto& faces = Instance().portraitTextures;
    return faces.empty() ? nullptr : faces[static_cast<std::size_t>(std::abs(seed % static_cast<int>(faces.size())))];
}
std::string PortraitsTextureDatabase::GetRandomName(int seed) {
    return RandomName(seed == -1 ? 1 : seed);  // -1 would give any name
}

std::string NameInRanking(const std::string& displayName, std::string_view id, bool isOwn) {
    constexpr std::size_t longestName = 20;
    std::string name = CloudUser{.displayName = displayName}.GetFirstName(longestName);
    if (!isOwn) return name.empty() ? PortraitsTextureDatabase::GetRandomName(StableHash(id)) : name;
    if (const auto account = ManagerRepository::Find<IAccount>(); account && name.empty())
        name = account->GetFirstName();
    return name.empty() ? L::Get("You") : name;
}

void RoundPicture::OnFill(MeshData& data) {
    constexpr std::uint32_t edges = 40;
    const Rect area = PictureArea();
    const vec2 half = vec2(area.width, area.height) / 2.0f, middle = vec2(area.x, area.y) + half * vec2(1, -1);
    data.verts.emplace_back(middle, 0);
    data.uvs.emplace_back(0.5f);
    for (std::uint32_t i = 0; i < edges; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / edges;
        const vec2 direction(std::sin(angle), std::cos(angle));
        data.verts.emplace_back(middle + half * direction, 0);
        data.uvs.push_back(vec2(0.5f) + direction / 2.0f);
        data.GetIndices().insert(data.GetIndices().end(), {0, 1 + i, 1 + (i + 1) % edges});
    }
    data.colors.resize(data.verts.size(), color);
}

void FacebookPortraitWithProgress::Describe(Description<FacebookPortraitWithProgress>& type) {
    type.Extends<Component>()
        .Field("portrait", &FacebookPortraitWithProgress::portrait)
        .Field("progress", &FacebookPortraitWithProgress::progress)
        .Field("frame", &FacebookPortraitWithProgress::frame)
        .Property("Frame", &FacebookPortraitWithProgress::SetFrame, &FacebookPortraitWithProgress::Frame,
                  std::string("portrait"));
}

void FacebookPortraitWithProgress::Load(std::shared_ptr<IPortraitLoader> loader, std::string facebookId) {
    fiber->Start(LoadAndShow(std::move(loader), std::move(facebookId)));
}

void FacebookPortraitWithProgress::Reset() {
    fiber->Terminate();
    SetTexture(defaultTexture);
}

void FacebookPortraitWithProgress::ShowPlayer(std::string facebookId, std::string_view otherId) {
    SetTexture(PortraitsTextureDatabase::GetRandomPortrait(StableHash(facebookId.empty() ? otherId : facebookId)));
    if (ManagerRepository::Has<IPortraitLoader>())
        Load(ManagerRepository::Get<IPortraitLoader>(), std::move(facebookId));
}

void FacebookPortraitWithProgress::ShowSelf() {
    const auto account = ManagerRepository::Find<IAccount>();
    SetTexture(PortraitsTextureDatabase::Instance().ownPortrait);
    Load(ManagerRepository::Find<IPortraitLoader>(),
         account && account->HasValidCloudUser() ? account->GetCloudUser()->externalId : "");
}

Routine FacebookPortraitWithProgress::LoadAndShow(std::shared_ptr<IPortraitLoader> loader, std::string facebookId) {
    if (!loader || facebookId.empty()) co_return;
    co_yield OnExit{[wheel = progress] {
        if (wheel) wheel->SetActive(false);
    }};
    progress->SetActive(true);
    co_yield loader->LoadPortrait(facebookId, [face = portrait](const auto&, std::shared_ptr<Texture> texture) {
        if (!face || !texture) return;
        face->SetTexture(std::move(texture));
        face->SetColor(Color::white);
    });
}
