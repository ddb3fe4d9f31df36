/*
 * Turns names of notes and chords into semitone numbers, and these into frequencies. Both parsers
 * take the letter with its sharps and flats through TakeName; a note then needs an octave, a chord
 * a known kind. The notes of a chord have no octave until NoteFrom places them with AtOrAbove.
 */
#include "Notes.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace Sound {

namespace {

// Reads a letter with its sharps and flats, and takes it off the text.
int TakeName(const Line& line, std::string_view& text, std::string_view whole) {
    static constexpr std::string_view letters = "C.D.EF.G.A.B";
    // The place of a letter is its semitone above C. The dots fill the places of the black keys
    // and would be found too, so they are ruled out first.
    const auto name = text.empty() || text.front() == '.' ? std::string_view::npos : letters.find(text.front());
    if (name == std::string_view::npos) line.Complain("'{}' is no note or chord", whole);
    int note = static_cast<int>(name);
    text.remove_prefix(1);
    while (!text.empty() && (text.front() == '#' || text.front() == 'b')) {
        note += text.front() == '#' ? 1 : -1;
        text.remove_prefix(1);
    }
    return note;
}

}  // namespace

double Frequency(double note) { return 440 * std::exp2((note - 69) / 12); }

int ParseNote(const Line& line, std::string_view text) {
    std::string_view rest = text;
    const int name = TakeName(line, rest, text);
    if (rest.size() != 1 || rest.front() < '0' || rest.front() > '9')
        line.Complain("'{}' is no note such as 'C4'", text);
    // "Bb3" is 12 * 4 + 10 = 58.
    return 12 * (rest.front() - '0' + 1) + name;
}

Chord ParseChord(const Line& line, std::string_view text) {
    static const std::map<std::string_view, std::vector<int>> kinds{
        {"", {0, 4, 7}},         {"m", {0, 3, 7}},        {"7", {0, 4, 7, 10}},     {"m7", {0, 3, 7, 10}},
        {"maj7", {0, 4, 7, 11}}, {"6", {0, 4, 7, 9}},     {"m6", {0, 3, 7, 9}},     {"add9", {0, 2, 4, 7}},
        {"madd9", {0, 2, 3, 7}}, {"maj9", {0, 2, 4, 11}}, {"9", {0, 2, 4, 10}},     {"m9", {0, 2, 3, 10}},
        {"sus4", {0, 5, 7}},     {"sus2", {0, 2, 7}},     {"7sus4", {0, 5, 7, 10}}, {"dim", {0, 3, 6}},
        {"m7b5", {0, 3, 6, 10}}, {"69", {0, 2, 4, 9}}};
    const auto slash = text.find('/');
    std::string_view rest = text.substr(0, slash);
    Chord chord;
    const int root = TakeName(line, rest, text);
    const auto kind = kinds.find(rest);
    if (kind == kinds.end()) line.Complain("'{}' is no known chord", text);
    chord.bass = root;
    chord.fifth = root + 7;
    for (const int step : kind->second) {
        // Cb has a root of -1, so 12 is added before the remainder. Am7 becomes 9, 0, 4 and 7.
        chord.notes.push_back((root + step + 12) % 12);
        if (step == 6) chord.fifth = root + 6;
    }
    if (slash != std::string_view::npos) {
        std::string_view bass = text.substr(slash + 1);
        chord.bass = TakeName(line, bass, text);
    }
    return chord;
}

// A remainder can be negative, hence the second one: for 57 and 0 it is -9, then 3, and the result
// is 60.
int AtOrAbove(int lowest, int name) { return lowest + ((name - lowest) % 12 + 12) % 12; }

int Chord::NoteFrom(int lowest, int number) const {
    std::vector<int> up;
    for (const int name : notes) up.push_back(AtOrAbove(lowest, name));
    std::ranges::sort(up);
    const int count = static_cast<int>(up.size()), index = std::max(0, number - 1);
    // Past the last note it starts again an octave higher: number 5 of C, E, G from 60 is 64 + 12
    // = 76. Numbers below 1 count as 1.
    return up[static_cast<std::size_t>(index % count)] + 12 * (index / count);
}

}  // namespace Sound
