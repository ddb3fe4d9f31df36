#pragma once

#include <string_view>
#include <vector>

#include "Source.h"

namespace Sound {

// Notes are numbers of semitones: 60 is the middle C ("C4"), and 69 the A of 440 Hz.
double Frequency(double note);

// "C#4", "Bb3".
int ParseNote(const Line& line, std::string_view text);

// "Am7", "Fmaj7", "C/E": its notes as steps above C.
struct Chord {
    int bass = 0, fifth = 7;
    std::vector<int> notes;

    // The notes of the chord from a note upwards: the first one is 1.
    int NoteFrom(int lowest, int number) const;
};
Chord ParseChord(const Line& line, std::string_view text);

// The first note with this name at or above another.
int AtOrAbove(int lowest, int name);

}  // namespace Sound
