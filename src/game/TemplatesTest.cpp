// Every template and data asset of the game, also those that are written after this test.
#include <algorithm>
#include <set>

#include <gtest/gtest.h>

#include <pugixml.hpp>

#include "base/Log.h"
#include "base/TypeRegistry.h"
#include "engine/app/Screen.h"
#include "engine/assets/FindByName.h"
#include "engine/assets/Resources.h"
#include "engine/render/Texture.h"
#include "engine/scene/BoxCollider.h"
#include "engine/scene/Scene.h"
#include "engine/skeleton/SkeletalAnimation.h"
#include "lobby/level/LevelObjectiveView.h"
#include "platform/L.h"
#include "platform/LocalizationRuntime.h"
#include "presentation/SmallAnimations.h"
#include "runtime/Files.h"
#include "runtime/Json.h"
#include "ui/Dialogs.h"
#include "ui/Instantiator.h"
#include "ui/UIButton.h"
#include "ui/UIElement.h"
#include "ui/UIScrollablePanel.h"
#include "ui/UIViewManager.h"
#include "ui/ViewAnimations.h"

namespace {

struct TemplatesTest : testing::Test {
    TemplatesTest() {
        Resources::SetFolders({"assets/Resources", "build/baked/Resources"});
        L::SetRuntime(std::make_shared<LocalizationRuntime>());
    }
};

// Whether a finger at a place is on the button itself, and not only on the area around it.
bool IsOnButton(const SceneObject& button, vec3 place) {
    const vec2 distance = glm::abs(vec2(button.PointToLocal(place)));
    return glm::all(glm::lessThanEqual(distance, GetElementSize(button) / 2.0f));
}

// Who taps a button must not reach a neighbour whose touch area is larger than itself.
void ExpectButtonsKeepTheirTaps() {
    for (const auto& root : Scene::Current().Roots()) {
        for (const UIButton* button : root->GetAllInTree<UIButton>()) {
            const SceneObject& self = button->Owner();
            if (!self.Get<BoxCollider>() || !self.Get<UIElement>()) continue;
            for (const vec2 part : {vec2(0), vec2(-0.4f, 0), vec2(0.4f, 0), vec2(0, -0.4f), vec2(0, 0.4f)}) {
                const vec3 place = self.PointToWorld(vec3(part * GetElementSize(self), 0));
                for (const Physics::Hit& hit : Physics::RaycastAll({place.x, place.y, -2000}, {0, 0, 1}, 4000)) {
                    const SceneObject& other = hit.collider->Owner();
                    if (&other == &self || !other.Get<UIButton>() || IsOnButton(other, place)) break;
                    ADD_FAILURE() << other.Path() << " takes taps of " << self.Path();
                }
            }
        }
    }
}

// The items that a file gives or takes, at any depth: {"Type": "Coin", "Amount": 50}.
void CollectItems(const Json& json, std::set<std::string>& items) {
    if (const auto* list = json.AsList()) {
        for (const Json& element : *list) CollectItems(element, items);
    } else if (const auto* table = json.AsTable()) {
        for (const char* key : {"Type", "itemId"}) {
            const bool hasAmount = table->Contains("Amount") || table->Contains("amount");
            if (const std::string* item = json[key].AsText(); item && hasAmount) items.insert(*item);
        }
        for (const auto& [key, value] : *table) CollectItems(value, items);
    }
}

}  // namespace

TEST_F(TemplatesTest, LoadAndLive) {
    for (const std::string& path : Resources::ListTemplates()) {
        SCOPED_TRACE(path);
        Scene scene;
        UIViewManager::CreateInstance();
        Log::Capture log;
        const SceneObject* original = Resources::LoadTemplate(path);
        if (original) {
            SceneObject::Clone(*original);
            scene.Frame();
            scene.Frame();
            ExpectButtonsKeepTheirTaps();
            for (const auto* pulsator : original->GetAllInTree<ScalePulsator>(true))
                EXPECT_LT(pulsator->speed, 8) << "it trembles";
        }
        EXPECT_TRUE(original);
        EXPECT_EQ(log.Text(), "");
    }
}

// What is seen and what is touched are written apart.
TEST_F(TemplatesTest, FingersMeetWhatIsSeen) {
    const struct {
        const char* path;
        vec2 place;
        std::string_view touched;
    } samples[]{{"Map/MainMapButtonsView", {250, 460}, "Plank"},  // in front of the dots
                {"Map/MainMapButtonsView", {-215, -470}, "Floor"},
                {"LevelDash/LevelDashMapButton", {8, -50}, "Button"},  // the time that is left
                {"LevelRush/LevelRushPresent", {0, 90}, "LevelRushPresent"},
                {"LevelRush/LevelRushPresent", {0, 0}, ""},  // the level's dot
                {"DefaultRewardFlowsAssets/GiftRewardsView", {0, -10}, "Gift"},
                {"Surveys/SurveyRewardView", {0, 40}, "Gift"},
                {"UI/ShopView", {700, 0}, "List"}};  // the wheel turns its shelves also beside them
    for (const auto& [path, place, touched] : samples) {
        Scene scene;
        UIViewManager::CreateInstance();
        Resources::Clone(path);
        scene.Frame(1);  // after which the deck is there
        const auto hit = Physics::Raycast(vec3(place, -2000), {0, 0, 1}, 4000);
        EXPECT_EQ(hit ? hit->collider->Owner().Name() : "", touched) << path;
    }
}

// German texts and the names of players fill the whole place that a text has.
TEST_F(TemplatesTest, LongTextsKeepClearOfTheirNeighbours) {
    const struct {
        const char *path, *text, *neighbour;
    } samples[]{{"DailyQuest/DailyQuestSagaView", "Deck/Wait/Title", "Deck/Wait/Skip"},
                {"Map/AchievementsView", "Templates/Row/Description", "Templates/Row/Claim"},
                {"StarTournament/StarTournamentLeaderboardView", "Templates/Row/Name", "Templates/Row/Star"},
                {"StarTournament/StarTournamentLeaderboardView", "Templates/Row/Name", "Templates/Row/Cup"},
                {"Tournaments/TournamentLeaderboardView", "Templates/Row/Name", "Templates/Row/Score"},
                {"UI/FacebookSelectFriendsAndRequestView", "Normal/Nobody/Text", "Normal/Nobody/Sleeper"}};
    for (const auto& [path, text, neighbour] : samples) {
        SceneObject& original = *Resources::LoadTemplate(path);
        Rect place = original.Find(text)->Need<UIElement>().GetRectInLocalPos();
        place.width += 5;
        EXPECT_FALSE(place.Overlaps(original.Find(neighbour)->Need<UIElement>().GetRectInLocalPos()))
            << text << " in " << path;
    }
}

// Whoever turns the wheel towards himself wants to see what comes next.
TEST_F(TemplatesTest, TheWheelLeadsOn) {
    for (const char* path : {"Map/HighscorePanel", "SeasonPass/SeasonPassMainView", "UI/Blocks/List", "UI/ShopView"}) {
        const auto& panel = *Resources::LoadTemplate(path)->GetInTree<UIScrollablePanel>(true);
        EXPECT_TRUE(panel.isMouseScrollable) << path;
        EXPECT_EQ(panel.mouseScrollSpeed > 0, panel.scrollAxis == ScrollAxis::Horizontal) << path;
    }
}

TEST_F(TemplatesTest, DataAssetsAreSound) {
    const std::filesystem::path folder = "assets/Resources";
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() != ".xml") continue;
        pugi::xml_document document;
        if (document.load_file(entry.path().c_str()) &&
            std::string_view(document.document_element().name()) == "Object")
            continue;
        const auto path = entry.path().lexically_relative(folder).replace_extension().generic_string();
        SCOPED_TRACE(path);
        Log::Capture log;
        EXPECT_TRUE(Resources::Load<Asset>(path));
        EXPECT_EQ(log.Text(), "");
    }
}

// The darkness behind a window needs 0.3 seconds to go, and ends with the window.
TEST_F(TemplatesTest, WindowsLeaveNoDarknessThatVanishesAtOnce) {
    for (const auto& curve : Resources::Load<ViewAnimatorCurves>("UI/ViewAnimatorCurves")->curves)
        EXPECT_GE(curve.Out.Length(), 0.3f) << curve.name;
}

// Whoever closes a window at once, or gets an answer at once, must not see it jump to its place first.
TEST_F(TemplatesTest, AWindowThatIsClosedWhileItComesInTurnsBack) {
    Scene scene;
    const Handle<UIView> window = UIViewManager::CreateInstance().ShowView<ProgressView>(std::string("Wait!")).View();
    for (int i = 0; i < 4; ++i) scene.Frame();
    const float height = window->Owner().LocalPosition().y;
    EXPECT_GT(height, 100);
    window->Close(0);
    scene.Frame();
    EXPECT_NEAR(window->Owner().LocalPosition().y, height, 20);
}

TEST_F(TemplatesTest, TheGoalOfALevelComesFromBeyondAWideWindow) {
    Screen::SetSize(540, 720, 160, 370);
    constexpr float window = 1280 * 960 / 720.0f, ribbon = 620;
    Scene scene;
    const Handle<UIView> goal = UIViewManager::CreateInstance().ShowView<LevelObjectiveView>().View();
    scene.Frame();
    EXPECT_LT(goal->Owner().LocalPosition().x, -(window + ribbon) / 2);
}

TEST_F(TemplatesTest, ItemsThatPlayersGetAreThere) {
    for (const char* file : {"assets/Resources/Configuration/configuration.json",
                             "assets/Resources/Configuration/calendar.json", "tools/peer/month.json"}) {
        std::set<std::string> items;
        CollectItems(Json::Parse(Files::Read(file).value_or("")), items);
        EXPECT_TRUE(items.contains("Coin")) << file;
        for (const std::string& item : items)
            EXPECT_TRUE(std::filesystem::exists("assets/Resources/InventoryMetaData/" + item + ".xml"))
                << item << " in " << file;
    }
}

TEST_F(TemplatesTest, EachWorldHasAPostcard) {
    for (const std::string& path : Resources::ListTemplates()) {
        if (path.starts_with("Worlds/"))
            EXPECT_TRUE(Resources::Load<Texture>("Postcards/" + path.substr(path.find('/') + 1))) << path;
    }
}

TEST_F(TemplatesTest, PuppetsAreSound) {
    Log::Capture log;
    for (const auto& puppet : Resources::LoadAll<SkeletonData>("Puppets/"))
        EXPECT_FALSE(puppet->animations.empty()) << puppet->Path();
    EXPECT_EQ(log.Text(), "");
}

// The last pose of its climb lies over all that it does later.
TEST_F(TemplatesTest, ACatSnoresOnceItHasClimbedUp) {
    const Scene scene;
    auto& cat = Resources::Clone("UI/Blocks/Lookout").Need<SkeletalAnimation>();
    cat.SetAnimationName("Sleep");
    const auto snores = [&] {
        Skeleton& skeleton = *cat.GetSkeleton();
        return skeleton.FindSlot("Snore1")->color.a > 0.5f && skeleton.FindBone("Snore1")->axes != glm::mat2(0);
    };
    cat.Advance(0.6f);
    EXPECT_FALSE(snores());
    cat.Advance(0.6f);
    EXPECT_TRUE(snores());
}

// Where a template is used, each of its properties is set, and those that aren't mentioned to their defaults: what the
// template itself says of one is lost.
TEST_F(TemplatesTest, PropertiesAreSetWhereATemplateIsUsed) {
    std::set<const SceneObject*> used;
    for (const std::string& path : Resources::ListTemplates()) {
        for (const auto* place : Resources::LoadTemplate(path)->GetAllInTree<Instantiator>(true))
            used.insert(place->prefab.Get());
    }
    for (const std::string& path : Resources::ListTemplates()) {
        const SceneObject* original = Resources::LoadTemplate(path);
        if (!used.contains(original)) continue;
        pugi::xml_document document;
        document.load_file(("assets/Resources/" + path + ".xml").c_str());
        for (const auto& component : original->Components()) {
            const auto written = document.document_element().child(std::string(component->Type().name).c_str());
            component->Type().ForEach(
                &TypeInfo::properties, dynamic_cast<void*>(component.get()), [&](const Property& property, void*) {
                    std::string field(property.name);
                    field[0] = static_cast<char>(std::tolower(field[0]));
                    const std::string_view value = written.attribute(field.c_str()).as_string();
                    EXPECT_TRUE(value.empty() || value[0] == '@')
                        << path << ": write " << property.name << "=\"" << value << "\" in <set> where it is used";
                });
        }
    }
}

// These views handle the key themselves, lie over others, or need a decision.
TEST_F(TemplatesTest, EachViewAnswersTheBackKey) {
    const std::set<std::string> others{"Map/IntroView",
                                       "Map/MainMapButtonsView",
                                       "UI/CurrencyOverlay",
                                       "UI/GameView",
                                       "UI/LivesOverlay",
                                       "UI/MessageBoxView",
                                       "UI/NoInternetErrorView",
                                       "UI/TutorialHintArrowView",
                                       "UI/UserSettingsProviderSettingsDiffView"};
    for (const std::string& path : Resources::ListTemplates()) {
        if (!Resources::LoadTemplate(path)->Get<UIView>() || path.starts_with("Gallery/")) continue;
        Scene scene;
        UIViewManager::CreateInstance();
        const SceneObject& view = Resources::Clone(path);
        scene.Frame();
        const auto buttons = view.GetAllInTree<UIButton>();
        const bool isAnswered = std::ranges::any_of(buttons, &UIButton::clickOnEscapeKey);
        EXPECT_TRUE(buttons.empty() || isAnswered != others.contains(path)) << path;
    }
}

TEST_F(TemplatesTest, EachViewIsFoundByItsClass) {
    int count = 0;
    for (const TypeInfo* type : TypeRegistry::DerivedFrom(TypeOf<UIView>())) {
        const std::string path = Resources::FindTemplate(type->name);
        if (path.empty()) continue;  // a base of others, or one that is shown by the path of its template
        ++count;
        const auto* found = Resources::LoadTemplate(path)->Get<UIView>();
        EXPECT_TRUE(found && &found->Type() == type) << path << " is the template of another class";
    }
    EXPECT_GT(count, 60);
}
