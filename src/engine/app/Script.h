#pragma once

#include <filesystem>
#include <string>
#include <vector>

class Application;

// Plays the game like a person, one command a line:
//
//   frames N          seconds S         shot FILE.png      expect OBJECT/PATH      quit
//   tap X Y           tap OBJECT/PATH   press X Y          move X Y                release
//   key NAME          type TEXT         missing OBJECT/PATH                       await OBJECT/PATH
//   size W H          away
//
// Coordinates are design units from the centre of the window, which may become smaller in the middle. A path begins at
// any object. `expect` fails the run when there is no such active object, `missing` when there is one; `await` lets the
// game go on for up to half a minute until there is one. `away` leaves the game and comes back. What stands after # is
// a remark.
class Script {
public:
    explicit Script(const std::filesystem::path& file);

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
    std::vector<Line> lines;
};
