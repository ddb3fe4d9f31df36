#include "levels/LevelProxy.h"

#include <algorithm>

#include "base/Errors.h"
#include "base/Text.h"
#include "levels/LevelAsset.h"
#include "levels/LevelDatabaseCollection.h"
#include "levels/LevelIdentity.h"
#include "platform/L.h"

const LevelProxy LevelProxy::Invalid{MapIdentifier(), {INVALID_INDEX}};

LevelProxy LevelProxy::CreateChildProxy(int childIndex) const {
    LevelProxy child = *this;
    child.path.push_back(childIndex);
    return child;
}

LevelProxy LevelProxy::CreateParentProxy() const {
    return path.size() < 2 ? Invalid : LevelProxy(map, {path.begin(), path.end() - 1});
}

LevelProxy LevelProxy::Neighbour(int step) const {
    LevelProxy neighbour = *this;
    if (!path.empty()) neighbour.path.back() += step;
    return neighbour;
}

std::shared_ptr<LevelDatabase> LevelProxy::RootDatabase() const {
    return LevelDatabaseCollection::Instance().GetLevelDatabase(map);
}

std::vector<std::shared_ptr<ILevelCollection>> LevelProxy::Collections() const {
    std::vector<std::shared_ptr<ILevelCollection>> found;
    std::shared_ptr<ILevelCollection> current = RootDatabase();
    if (!current || path.empty()) return {};
    found.push_back(current);
    for (std::size_t i = 0; i + 1 < path.size(); ++i) {
        if (!current->ValidateLevelIndex(path[i])) return {};
        current = std::dynamic_pointer_cast<ILevelCollection>(
            current->LevelStubs()[static_cast<std::size_t>(path[i])].Load());
        if (!current) return {};
        found.push_back(current);
    }
    return found;
}

std::shared_ptr<ILevelCollection> LevelProxy::LevelCollection() const {
    const auto collections = Collections();
    return collections.empty() ? nullptr : collections.back();
}

bool LevelProxy::IsValid() const {
    const auto collection = LevelCollection();
    return collection && collection->ValidateLevelIndex(Index());
}

const LevelStub& LevelProxy::Stub() const {
    const auto collection = LevelCollection();
    if (!collection || !collection->ValidateLevelIndex(Index())) Fail("Level Proxy is invalid, unable to load!");
    return collection->LevelStubs()[static_cast<std::size_t>(Index())];
}

std::shared_ptr<LevelCollectionEntry> LevelProxy::GetLevelAsset() const { return Stub().Load(); }

int LevelProxy::HumanNumber() const {
    const auto collection = LevelCollection();
    return collection ? collection->GetHumanNumber(*this) : -1;
}

std::string LevelProxy::Goal(const char* usual) const {
    const auto level = IsValid() ? std::dynamic_pointer_cast<LevelAsset>(GetLevelAsset()) : nullptr;
    if (!level) return L::Get(usual);
    return Text::Fill(L::Get(level->goal.empty() ? usual : level->goal), {std::to_string(level->CountCats())});
}

std::string LevelProxy::LevelAssetName() const {
    if (!IsValid()) return "Invalid";
    const std::string& resource = Stub().assetResourcePath;
    return resource.substr(resource.rfind('/') + 1);
}

// Levels inside a group are never hard.
LevelDifficulty LevelProxy::GetLevelDifficulty() const {
    return path.size() == 1 && IsValid() ? RootDatabase()->GetLevelDifficulty(path[0]) : LevelDifficulty::Normal;
}

std::string LevelProxy::World() const {
    if (!IsValid()) return {};
    return Stub().world.empty() && path.size() > 1 ? CreateParentProxy().World() : Stub().world;
}

std::vector<int> LevelProxy::StarThresholds() const { return IsValid() ? Stub().starThresholds : std::vector{0, 0, 0}; }

int LevelProxy::NumberOfStarsFromPoints(int points) const {
    const auto thresholds = StarThresholds();
    int stars = 3;
    while (stars > 0 && points < thresholds[static_cast<std::size_t>(stars - 1)]) --stars;
    return stars;
}

std::shared_ptr<ILevelAccomplishment> LevelProxy::GetLevelData(bool createIfNotExisting) const {
    const auto database = RootDatabase();
    return database ? database->GetLevelData(createIfNotExisting, *this) : nullptr;
}

int LevelProxy::Points() const {
    const auto data = GetLevelData(false);
    return data ? data->Points : 0;
}
int LevelProxy::Stars() const {
    const auto data = GetLevelData(false);
    return data ? data->Stars : 0;
}

void LevelProxy::SaveSessionAccomplishment(int newPoints, bool forceOverWriteResult) const {
    const auto data = GetLevelData(true);
    if (!data) return;
    const int newStars = NumberOfStarsFromPoints(newPoints);
    data->Points = forceOverWriteResult ? newPoints : std::max(data->Points, newPoints);
    data->Stars = forceOverWriteResult ? newStars : std::max(data->Stars, newStars);
    RootDatabase()->Save();
}

int IdentityOf(const LevelProxy& level) {
    std::string text = level.GetMapIdentifier().Text();
    for (const int index : level.IndexPath()) text += fmt::format("_{}", index);
    std::uint32_t hash = 2166136261u;
    for (const char letter : text) hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619u;
    return static_cast<int>(hash);
}

std::vector<std::string> LevelProxy::AnalyticsDescriptors() const {
    std::vector<std::string> descriptors;
    for (const auto& collection : Collections()) descriptors.push_back(collection->GetAnalyticsDescriptor());
    return descriptors;
}

std::string LevelProxy::LevelCollectionPath() const {
    std::string joined;
    const auto descriptors = AnalyticsDescriptors();
    for (std::size_t i = 1; i < descriptors.size(); ++i) joined += (i > 1 ? "/" : "") + descriptors[i];
    return joined;
}
