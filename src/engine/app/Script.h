#pragma once

#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <string>

class Application;

// Plays the game like a person, one command a line:
//
//   frames N          seconds S         shot FILE.png      expect OBJECT/PATH      quit
//   tap X Y           tap OBJECT/PATH   press X Y          move X Y                release
//   key NAME          type TEXT         missing OBJECT/PATH                       await OBJECT/PATH
//   size W H          away              what X Y           picture FILE            turn N
//
// Coordinates are design units from the centre of the window, which may become smaller in the middle. A path begins at
// any object. `key ctrl+shift+left` strikes keys together. `expect` fails the run when there is no such active object,
// `missing` when there is one; `await` lets the game go on for up to half a minute until there is one. `away` leaves
// the game and comes back. `what` tells which templates draw what is seen there, as the key F12 does under the mouse.
// `picture` names the file that the player chooses from now on when he is asked for a picture; without a name he
// chooses none. `turn` is the mouse's wheel, with a number below 0 towards the player. What stands after # is a remark.
// The file may be a pipe: each line is done as it comes. Without a screen, seconds pass quicker than those by which
// live events end: whoever wants to see the end lets the pipe wait.
class Script {
public:
    // Further commands that this game understands, by name. Each is given the rest of the line.
    using Commands = std::map<std::string, std::function<bool(Application&, const std::string&)>, std::less<>>;

    explicit Script(const std::filesystem::path& file, Commands commands = {});

    // Runs to the end, or to the first failure. False when something was not as it should be; the log says what and
    // where.
    bool Run(Application& application);

private:
    struct Line {
        int number;
        std::string command, rest;
    };
    bool Execute(Application& application, const Line& line);

    std::filesystem::path file;
    Commands commands;
    std::ifstream stream;
};
