#include <algorithm>
#include <charconv>
#include <cstdio>
#include <optional>
#include <random>
#include <string>
#include <vector>

#include <fmt/format.h>

#include "analytics/CrashReporting.h"
#include "base/Log.h"
#include "engine/app/Application.h"
#include "engine/app/Script.h"
#include "engine/assets/ProjectFolders.h"
#include "engine/assets/Resources.h"
#include "game/GameTypes.h"
#include "game/LevelHand.h"
#include "game/boot/Boot.h"
#include "game/flows/PlayLevelsFlow.h"
#include "game/samples/Showroom.h"
#include "notifications/DeepLinks.h"
#include "runtime/Random.h"
#include "runtime/VantrelLogger.h"

namespace {

constexpr const char* usage = R"(dabbleroo [options]
  --show PATH       show a template of assets/Resources, such as UI/Gallery
  --level N         begin with this level
  --map             begin on the map, without title and story
  --won N           as a player who has won the first N levels, and no others
  --script FILE     play as the file says, then end; the status tells whether all went well
  --headless        without screen and sound device, in fixed frames
  --size WxH        of the window, in pixels
  --data DIR        where the game keeps what it saves
  --open [LINK]     opened by a link or a notice: a game that is open already comes to the front
  --peer            with ./play: together with a stand-in for the servers, on this computer
  --constants FILE  addresses and keys that win over those of assets/Resources/Constants.txt
  --log             also what modules tell developers: requests, synchronization, downloads
  --seed N          for the random numbers; without it, each game is another one
  --help            tells this
)";

struct Options {
    // The screens are drawn for phones and tablets, whose widest is 3 : 4. Beside them goes on what lies behind them,
    // or else the colour of the sky.
    ApplicationOptions application{
        .title = "Dabbleroo", .widestAspect = 0.75f, .surroundings = {0.42f, 0.74f, 0.96f, 1}};
    std::string show, script, constants;
    std::optional<std::string> link;
    int level = 0;
    std::optional<int> levelsWon;
    bool beginsOnMap = false, tellsDevelopers = false;
    std::optional<unsigned> seed;
};

class GameBoot final : public Boot {
public:
    GameBoot(Application& application, const Options& options)
        : Boot(application, options.constants), options(options) {}

protected:
    // It has the link already.
    void EndSecondCopy() override { options.link ? application.Quit() : Boot::EndSecondCopy(); }
    std::shared_ptr<IFlow> CreateFirstFlow() const override {
        if (options.levelsWon) {
            const auto progression = GetMainLevelServices().progression;
            progression->Developer_CompleteLevels(
                progression->GetDatabase()->NonGateIndexToDotIndex(*options.levelsWon - 1), 3, false);
        }
        if (options.level > 0) {
            const auto database = GetMainLevelServices().progression->GetDatabase();
            const int last = database->DotIndexToNonGateIndex(database->NumberOfAvailableLevels() - 1) + 1;
            if (options.level > last) Log::Warning("there is no level {}: {} is the last one", options.level, last);
            return std::make_shared<PlayLevelsFlow>(GetMainLevelServices(), std::min(options.level, last));
        }
        if (options.beginsOnMap) return std::make_shared<MainMapFlow>(GetMainMapServices());
        return nullptr;
    }

private:
    const Options& options;
};

// Says what is wrong, or nothing.
std::string Parse(std::span<char*> arguments, Options& options) {
    for (std::size_t i = 1; i < arguments.size(); ++i) {
        const std::string_view name = arguments[i];
        if (bool* isChosen = name == "--headless" ? &options.application.isHeadless
                             : name == "--map"    ? &options.beginsOnMap
                             : name == "--log"    ? &options.tellsDevelopers
                                                  : nullptr) {
            *isChosen = true;
            continue;
        }
        if (name == "--open") {  // last, and without a link when the player opens the game by its icon
            options.link = i + 1 < arguments.size() ? arguments[++i] : "";
            continue;
        }
        if (i + 1 == arguments.size()) return fmt::format("'{}' is unknown, or lacks its value", name);
        const std::string value = arguments[++i];
        if (name == "--show")
            options.show = value;
        else if (name == "--script")
            options.script = value;
        else if (name == "--data")
            options.application.dataFolder = value;
        else if (name == "--constants")
            options.constants = value;
        else if (name == "--level" && std::from_chars(value.data(), value.data() + value.size(), options.level).ptr ==
                                          value.data() + value.size())
            continue;
        else if (name == "--won" &&
                 std::from_chars(value.data(), value.data() + value.size(), options.levelsWon.emplace()).ptr ==
                     value.data() + value.size())
            continue;
        else if (name == "--seed" &&
                 std::from_chars(value.data(), value.data() + value.size(), options.seed.emplace()).ptr ==
                     value.data() + value.size())
            continue;
        else if (name == "--size" &&
                 std::sscanf(value.c_str(), "%dx%d", &options.application.width, &options.application.height) == 2)
            continue;
        else
            return fmt::format("'{} {}' is not understood", name, value);
    }
    return {};
}

}  // namespace

int main(int argumentCount, char** arguments) {
    Options options;
    if (argumentCount == 2 && std::string_view(arguments[1]) == "--help") {
        fmt::print("{}", usage);
        return 0;
    }
    if (const std::string problem = Parse({arguments, static_cast<std::size_t>(argumentCount)}, options);
        !problem.empty()) {
        fmt::print(stderr, "{}\n{}", problem, usage);
        return 2;
    }
    if (options.tellsDevelopers) VantrelLogger::AddTransport(std::make_shared<VantrelLogger::EngineDebugTransport>());
    if (options.link) {
        const auto dataFolder = Application::MakeDataFolder(options.application);
        LeaveDeepLink(dataFolder, *options.link);
        if (RunMark::IsHeld(dataFolder)) return 0;  // before there is a window
    }
    try {
        RegisterGameTypes();
        const auto folders = FindAssetFolders();
        Resources::SetFolders(folders);
        options.application.icon = folders.back() / "Icon.png";
        GlobalRandom::Seed(options.seed.value_or(options.application.isHeadless ? 1 : std::random_device()()));
        Application application(options.application);
        const auto boot = std::make_shared<GameBoot>(application, options);
        std::optional<Showroom> showroom;
        if (options.show.empty()) {
            boot->Start();
        } else {
            showroom.emplace(application);
            if (!showroom->Show(options.show)) return 1;
        }
        if (!options.script.empty())
            return Script(options.script, LevelCommands()).Run(application) && !boot->HasFailed() ? 0 : 1;
        application.Run();
        return boot->HasFailed() ? 1 : 0;
    } catch (const std::exception& error) {
        Log::Error("{}", error.what());
        return 1;
    }
}
