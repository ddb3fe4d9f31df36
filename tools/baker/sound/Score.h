#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Instrument.h"

namespace Sound {

// What one instrument plays, and where it stands.
struct Track {
    std::shared_ptr<const Instrument> instrument;
    double level = 1, pan = 0, room = 1;
    std::vector<Note> notes;
};

// Everything that makes one sound or one piece of music.
struct Score {
    std::string name;
    std::vector<Track> tracks;
    double seconds = 0;  // of music: where it starts again
    bool loops = false;
    double room = .12, roomSize = .5;
    double loudness = -18;  // the loudness as the ear takes it, in dB below full scale
};

// All authored texts together: instruments, and the scores that use them.
//
//     instrument marimba            # its layers follow, one a line
//       bar    partials=1:1:.6 3.9:.3:.15
//     sketch Ready                  # a score that others are like
//       tempo 600
//       voice  C5 E5 G5
//     sound PowerRedReady like Ready voice=marimba up=2
//     loop MapMusic                 # music that goes round
class Book {
public:
    void Add(const std::string& file, std::string_view text);

    // The names of all sounds, or of all loops, in order.
    std::vector<std::string> Names(bool loops) const;
    Score Read(const std::string& name) const;
    // Everything that the sound depends on, as text: it has to be made anew when this changes.
    std::string Basis(const std::string& name) const;

private:
    struct Entry {
        Line line;
        std::string kind, name, model;
        Settings changes;
        std::vector<Line> lines;
        std::shared_ptr<Instrument> instrument;
    };
    const Entry& Find(const Line& line, const std::string& name) const;

    std::map<std::string, Entry> entries;
};

}  // namespace Sound
