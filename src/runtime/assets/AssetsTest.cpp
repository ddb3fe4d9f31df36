/*
 * Checks how assets are read from files that the tests write themselves, how quads become a mesh,
 * and how a SingleInstance refuses a second object. The fixture registers small asset classes; its
 * Write puts files into a temporary folder and then points Resources there, so that SingletonAsset
 * and the manager find them. The tests of MeshBuilder and SingleInstance need neither fixture nor
 * files.
 */
#include <gtest/gtest.h>

#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"
#include "runtime/EngineAccess.h"
#include "runtime/Files.h"
#include "runtime/ManagerWithMetaData.h"
#include "runtime/MeshBuilder.h"
#include "runtime/Singleton.h"
#include "runtime/SingletonAsset.h"

namespace {

class GardenSetup : public SingletonAsset<GardenSetup> {
public:
    static constexpr std::string_view resourcePath = "Garden/Setup";
    static void Describe(auto& type) { type.template Extends<Asset>().Field("trees", &GardenSetup::trees); }
    int trees = 3;
};

class PlantMetaData : public Asset {
public:
    static void Describe(auto& type) { type.template Extends<Asset>().Field("height", &PlantMetaData::height); }
    int height = 1;
};
// Adds no field: it lets the test tell a Rose from an Oak by class alone.
class FlowerMetaData : public PlantMetaData {
public:
    static void Describe(auto& type) { type.template Extends<PlantMetaData>(); }
};

class IPlantManager : public IManagerWithMetaData<std::string, PlantMetaData> {};
class PlantManager final : public ManagerWithMetaData<IPlantManager> {
public:
    PlantManager() : ManagerWithMetaData("Plants") {}
};

struct AssetsTest : testing::Test {
    AssetsTest() { TypeRegistry::Add(MakeTypeModule<GardenSetup, PlantMetaData, FlowerMetaData>("AssetsTest")); }
    void Write(std::map<std::string, std::string> files) {
        for (const auto& [file, text] : files) Files::Write(folder / file, text);
        // Comes after the writing. Setting the folders also makes SingletonAsset drop what it
        // holds, so the next Instance reads anew.
        Resources::SetFolders({folder});
    }
    const Files::Path folder = testing::TempDir();
};

}  // namespace

TEST_F(AssetsTest, ASingletonAssetIsReadOnceItIsThere) {
    Log::Capture log;
    EXPECT_EQ(GardenSetup::Instance().trees, 3);
    EXPECT_NE(log.Text().find("'Garden/Setup' is missing"), std::string::npos);
    Write({{"Garden/Setup.xml", "<GardenSetup trees='5'/>"}});
    const GardenSetup& setup = GardenSetup::Instance();
    EXPECT_EQ(setup.trees, 5);
    Resources::UnloadUnused();
    // The static pointer inside Instance still holds the asset, so unloading must leave it at the
    // same address.
    EXPECT_EQ(&GardenSetup::Instance(), &setup);
}

TEST_F(AssetsTest, AManagerFindsWhatAuthorsWroteAboutItsItems) {
    // PlantsOfOthers begins with the manager's folder name but is another folder, so its Fern must
    // not be counted.
    Write({{"Plants/Oak.xml", "<PlantMetaData height='20'/>"},
           {"Plants/Rose.xml", "<FlowerMetaData/>"},
           {"PlantsOfOthers/Fern.xml", "<PlantMetaData/>"}});
    const PlantManager plants;
    EXPECT_EQ(plants.GetAllMetaData().size(), 2u);
    EXPECT_EQ(plants.GetMetaData("Oak")->height, 20);
    EXPECT_EQ(plants.GetMetaData<FlowerMetaData>("Oak"), nullptr);
    EXPECT_EQ(plants.GetAllMetaDataOf<FlowerMetaData>().at(0)->Name(), "Rose");
    Log::Capture log;
    // Names are matched with their case. The capture starts only here, so the log must hold
    // exactly this one message.
    EXPECT_EQ(plants.GetMetaData("oak"), nullptr);
    EXPECT_EQ(log.Text(), "error: there is no PlantMetaData for 'oak'\n");
}

TEST_F(AssetsTest, APictureThatCannotBeReadIsAWhiteDot) {
    const auto picture = std::make_shared<Texture>(3, 2);
    std::filesystem::create_directories(folder);
    ASSERT_TRUE(picture->Save(folder / "picture.png"));
    EXPECT_EQ(TextureLoader().LoadTexture(folder / "picture.png")->Width(), 3);
    Files::Write(folder / "wrong.png", "GIF89a");
    Log::Capture log;
    for (const char* file : {"wrong.png", "missing.png"})
        EXPECT_EQ(TextureLoader().LoadTexture(folder / file)->Width(), 1);
}

TEST(MeshBuilder, BuildsQuadsAndFrames) {
    MeshBuilder builder;
    // The size counts from the centre: {1, 2} gives a quad 2 wide and 4 high.
    builder.AddQuad(mat4(1), {1, 2}, {0, 0, 1, 1}, Color::white);
    EXPECT_EQ(builder.vertices, (std::vector<vec3>{{-1, -2, 0}, {1, -2, 0}, {1, 2, 0}, {-1, 2, 0}}));
    EXPECT_EQ(builder.uvs, (std::vector<vec2>{{0, 0}, {1, 0}, {1, 1}, {0, 1}}));
    // Combining a builder with itself is allowed. The copy's corners are 4 to 7, so each of its
    // indices is 4 higher.
    builder.Combine(builder);
    EXPECT_EQ(builder.triangles, (std::vector<std::uint32_t>{0, 2, 1, 0, 3, 2, 4, 6, 5, 4, 7, 6}));

    MeshBuilder framed;
    framed.AddInsetQuad(mat4(1), {1, 1}, {0, 0, 1, 1}, Color::white, Color::clear, 0.5f);
    // Corners 0 to 3 are the outer ones with the edge colour, 4 to 7 the inner ones; 6 is the
    // inner upper right.
    EXPECT_EQ(framed.vertices.at(6), vec3(0.5f, 0.5f, 0));
    EXPECT_EQ(framed.colors.at(3), Color::clear);
    // Every triangle faces the same way, and all together cover the outer square.
    float area = 0;
    for (std::size_t i = 0; i < framed.triangles.size(); i += 3) {
        const auto corner = [&](std::size_t of) { return framed.vertices[framed.triangles[i + of]]; };
        // The z of the cross product is twice the signed area, and negative for corners that run
        // clockwise seen from +z.
        const float twice = glm::cross(corner(1) - corner(0), corner(2) - corner(0)).z;
        EXPECT_LT(twice, 0) << i;
        area -= twice / 2;
    }
    EXPECT_FLOAT_EQ(area, 4);

    Mesh mesh;
    framed.ApplyToMesh(mesh);
    EXPECT_EQ(mesh.submeshes.at(0).size(), 30u);
    framed.Clear();
    // An empty builder still leaves one submesh, without indices, which is why at(0) works below.
    framed.ApplyToMesh(mesh);
    EXPECT_TRUE(mesh.vertices.empty() && mesh.submeshes.at(0).empty());
}

namespace {
struct Guard : SingleInstance<Guard> {
    using SingleInstance::Current;
};
}  // namespace

TEST(SingleInstance, RefusesASecondOneUntilTheFirstIsGone) {
    {
        const Guard guard;
        EXPECT_EQ(Guard::Current(), &guard);
        // The base constructor throws before it sets the pointer, and its destructor doesn't run
        // for an object that was never finished. So the first guard stays the current one.
        EXPECT_THROW(Guard(), Error);
        EXPECT_EQ(Guard::Current(), &guard);
    }
    EXPECT_NO_THROW(Guard());
}
