/*
 * Turns authored texts into scores of timed notes. Book::Add sorts lines into named entries;
 * Book::Read puts the lines of an entry behind those of its model and hands them to a ScoreReader.
 * The reader first gathers parts, voices and chords, and only then plays the parts in order, which
 * fills the tracks. Names of models and instruments are looked up at reading, so all texts must be
 * added before the first Read.
 */
#include "Score.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <span>

#include "Notes.h"

namespace Sound {

namespace {

// How a score differs from the sketch that it is based on: other instruments, another pitch, another pace.
struct Adaptation {
    Settings changes;
    int up = 0;
    double pace = 1;

    explicit Adaptation(const Settings& settings)
        : changes(settings), up(static_cast<int>(settings.Number("up", 0))), pace(settings.Number("pace", 1)) {}
};

// Reads the lines of one score. Its notes stand on a grid of steps.
class ScoreReader {
public:
    // Keeps references to both arguments, so they must outlive the reader.
    ScoreReader(const std::map<std::string, std::shared_ptr<const Instrument>>& instruments,
                const Adaptation& adaptation)
        : instruments(instruments), adaptation(adaptation) {}

    Score Read(const std::vector<Line>& lines) {
        // Lines before the first 'part' belong to this nameless part. No 'order' line can name it,
        // so it is heard only when there is no order.
        parts.push_back({});
        for (const Line& line : lines) ReadLine(line);
        // Comes after all lines are read, because only then are all voice names known. A change
        // that fits no voice is most likely misspelt and would otherwise go unnoticed.
        for (const auto& [name, value] : adaptation.changes.All()) {
            if (!voiceNames.contains(name) && name != "up" && name != "pace")
                adaptation.changes.At().Complain("there is no voice '{}' to change", name);
        }
        if (order.empty()) {
            for (std::size_t i = 0; i < parts.size(); ++i) order.push_back(i);
        }
        // Counts in steps, not seconds. Playing begins after the last line is read, so the final
        // tempo, bar, swing and looseness hold for the whole score, wherever they stand.
        double start = 0;
        for (const std::size_t part : order) start += Play(parts[part], start);
        score.seconds = start * stepSeconds;
        return std::move(score);
    }

private:
    struct Voice {
        // The line where the voice began; complaints about its words name this one, even if they
        // stand on a line that goes on with it.
        Line line;
        std::string instrument;
        Settings settings;
        std::vector<std::string> words;
        bool goesOn = false;  // "...": repeated until the part ends
    };
    struct Part {
        std::string name;
        std::vector<Chord> chords;
        std::vector<Voice> voices;
    };

    void ReadLine(const Line& line) {
        std::vector<std::string> words = Words(line.text);
        // There is at least one word, as ReadLines drops blank lines.
        const std::string first = words.front();
        const auto number = [&](std::size_t index, double otherwise) {
            return words.size() > index ? ParseNumber(line, words[index]) : otherwise;
        };
        if (first == "tempo") {
            // Has to be set before the next line divides by it. 'tempo 120 2' at pace 1 gives 60 /
            // 120 / 2 = .25 seconds a step, and at pace 2 half of that.
            stepsPerBeat = number(2, 1);
            stepSeconds = 60 / number(1, 60) / stepsPerBeat / adaptation.pace;
            // Written as a negation so that a value that is not a number is refused too; a tempo
            // of 0 gives an infinite step and ends here as well.
            if (!(stepSeconds > .001 && stepSeconds < 60))
                line.Complain("a step of {} seconds cannot be played", stepSeconds);
        } else if (first == "bar")
            stepsPerBar = static_cast<int>(std::clamp(number(1, 8), 1.0, 64.0));
        else if (first == "swing")
            swing = number(1, 0);
        else if (first == "loose")
            looseness = number(1, 0);
        else if (first == "room")
            score.room = number(1, .2), score.roomSize = number(2, .5);
        else if (first == "loudness")
            score.loudness = number(1, -18);
        else if (first == "part")
            AddPart(line, words);
        else if (first == "order")
            ReadOrder(line, words);
        else if (first == "chords") {
            // Each chord fills one bar. Bar lines are only for the eye, and further 'chords' lines
            // of the same part add to the first.
            for (const std::string& word : std::span(words).subspan(1)) {
                if (word != "|") parts.back().chords.push_back(ParseChord(line, word));
            }
        } else if (first.starts_with(':')) {
            if (parts.back().voices.empty()) line.Complain("there is no voice above that could go on here");
            AddWords(parts.back().voices.back(), line);
        } else
            ReadVoice(line);
    }

    // "part b like a" keeps the accompaniment of a: its voices that go on.
    void AddPart(const Line& line, const std::vector<std::string>& words) {
        if (words.size() != 2 && (words.size() != 4 || words[2] != "like"))
            line.Complain("a part is written 'part b' or 'part b like a'");
        Part part{words[1]};
        if (words.size() == 4) {
            // The voices are copied before the new part is pushed, since that may move all parts
            // in memory. Chords are not taken over, so the copied voices follow the chords of the
            // new part.
            part.voices = FindPart(line, words[3]).voices;
            std::erase_if(part.voices, [](const Voice& voice) { return !voice.goesOn; });
        }
        parts.push_back(std::move(part));
    }

    // Sees only the parts read so far, and of two with the same name the first. The reference
    // holds until another part is added.
    const Part& FindPart(const Line& line, const std::string& name) const {
        const auto part = std::ranges::find(parts, name, &Part::name);
        if (part == parts.end()) line.Complain("there is no part '{}' above", name);
        return *part;
    }

    void ReadOrder(const Line& line, const std::vector<std::string>& names) {
        // Keeps places instead of pointers, as parts may still move while lines are read. With
        // parts a and b, 'order a a b' gives 1, 1, 2, because 0 is the nameless part. A second
        // 'order' line adds to the first.
        for (const std::string& name : std::span(names).subspan(1))
            order.push_back(static_cast<std::size_t>(&FindPart(line, name) - parts.data()));
    }

    // "marimba level=.5 pan=-.2: C5 E5 . G5"; a line that begins with the colon goes on with the voice above.
    void ReadVoice(const Line& line) {
        const auto colon = line.text.find(':');
        if (colon == std::string::npos) line.Complain("a voice is written 'marimba: C5 E5'");
        const std::string head = line.text.substr(0, colon), name = Words(head).empty() ? "" : Words(head).front();
        // The name before the colon is also the instrument, unless the adaptation replaces it:
        // with 'voice=marimba', a line 'voice level=.5: C5' plays the marimba at level .5.
        Voice voice{line,
                    adaptation.changes.Text(name, name),
                    {line, std::string_view(head).substr(head.find(name) + name.size())}};
        // The name as written, not the instrument that replaced it, since Read compares it with
        // the names of the changes.
        voiceNames.insert(name);
        voice.settings.Allow({"level", "pan", "room", "from", "up", "ring"});
        if (!instruments.contains(voice.instrument)) line.Complain("there is no instrument '{}'", voice.instrument);
        AddWords(voice, line);
        parts.back().voices.push_back(std::move(voice));
    }

    // Neither '...' nor '|' takes up a step. The '...' counts for the whole voice, wherever it
    // stands.
    static void AddWords(Voice& voice, const Line& line) {
        for (std::string& word : Words(std::string_view(line.text).substr(line.text.find(':') + 1))) {
            if (word == "...")
                voice.goesOn = true;
            else if (word != "|")
                voice.words.push_back(std::move(word));
        }
    }

    // The longer of the chords and the longest written voice: 2 chords in bars of 8 steps give 16,
    // but a voice of 20 words makes it 20. Voices that go on count here only with the words
    // written.
    std::size_t Steps(const Part& part) const {
        std::size_t steps = part.chords.size() * static_cast<std::size_t>(stepsPerBar);
        for (const Voice& voice : part.voices) steps = std::max(steps, voice.words.size());
        return steps;
    }

    // Places the notes of one part from the given step on and returns its steps, by which Read
    // moves the start of the next part.
    double Play(const Part& part, double start) {
        const std::size_t steps = Steps(part);
        for (const Voice& voice : part.voices) {
            // Also keeps the remainder below from dividing by zero; a voice without words that
            // does not go on has a count of 0 and never gets there.
            if (voice.goesOn && voice.words.empty()) voice.line.Complain("'...' repeats what stands before it");
            Track& track = FindTrack(voice);
            const std::size_t count = voice.goesOn ? steps : voice.words.size();
            for (std::size_t step = 0; step < count; ++step) {
                const std::string& word = voice.words[step % voice.words.size()];
                // A hold is taken up by the note before it, so one without such a note is silent.
                // In '_ C5 ...' step 0 is silent, while the C5 of step 1 lasts through step 2,
                // where the pattern begins again.
                if (word == "." || word == "_") continue;
                std::size_t length = 1;
                while (step + length < count && voice.words[(step + length) % voice.words.size()] == "_") ++length;
                // When the chords run out, the last one stays for the remaining bars.
                const auto bar = step / static_cast<std::size_t>(stepsPerBar);
                const Chord* chord =
                    part.chords.empty() ? nullptr : &part.chords[std::min(bar, part.chords.size() - 1)];
                PlayWord(voice, word, chord, start + static_cast<double>(step), static_cast<double>(length), track);
            }
        }
        return static_cast<double>(steps);
    }

    // Finds the track of a voice. Voices of the same instrument at the same place share one.
    Track& FindTrack(const Voice& voice) {
        // Looks through the tracks of the whole score, so a voice that returns in another part
        // fills the same track. Settings such as 'ring' and 'up' go into the notes and do not
        // split tracks. The reference holds only until a new track is added.
        const auto& instrument = instruments.at(voice.instrument);
        const double level = voice.settings.Number("level", 1), pan = voice.settings.Number("pan", 0),
                     room = voice.settings.Number("room", 1);
        for (Track& track : score.tracks) {
            if (track.instrument == instrument && track.level == level && track.pan == pan && track.room == room)
                return track;
        }
        return score.tracks.emplace_back(Track{instrument, level, pan, room});
    }

    // Turns steps into seconds, with the odd steps late by the swing. At .1 seconds a step and a
    // swing of .3, step 3 sounds at .33 and step 4 at .4. Odd and even count from the start of the
    // score, not of the part.
    double Time(double step) const {
        const double late = std::fmod(std::floor(step), 2) == 1 ? swing : 0;
        return (step + late) * stepSeconds;
    }

    // A word is one step: "C5", "C5+E5" together, "C5/D5" one after the other, "C5~G5~E5" gliding, "C5!" strong, "C5?"
    // soft.
    void PlayWord(const Voice& voice, std::string word, const Chord* chord, double start, double length, Track& track) {
        double strength = .75;
        for (; !word.empty() && (word.back() == '!' || word.back() == '?'); word.pop_back())
            strength *= word.back() == '!' ? 1.33 : .6;
        const auto pieces = Split(word, '/');
        for (std::size_t i = 0; i < pieces.size(); ++i) {
            // The pieces share the first step, and the last one also takes what is held after it:
            // 'C5/D5 _' plays C5 for half a step and D5 for one and a half.
            const double from = start + static_cast<double>(i) / static_cast<double>(pieces.size());
            const double end = i + 1 == pieces.size()
                                   ? start + length
                                   : start + static_cast<double>(i + 1) / static_cast<double>(pieces.size());
            for (const std::string& sound : Split(pieces[i], '+')) {
                // A piece can be a rest: './D5' plays only in the second half of the step.
                if (sound == ".") continue;
                const auto glide = Split(sound, '~');
                // '*' gives four notes here, each with its own seed. A glide takes them all to the
                // first note of each target.
                for (const int number : Notes(voice, glide.front(), chord)) {
                    Note note{.start = Time(from),
                              .length = Time(end) - Time(from),
                              .frequency = {{Frequency(number)}},
                              .strength = strength,
                              .ring = voice.settings.Number("ring", 0),
                              .seed = ++noteCount};
                    for (const std::string& target : std::span(glide).subspan(1))
                        note.frequency.points.push_back(Frequency(Notes(voice, target, chord).front()));
                    Loosen(note);
                    track.notes.push_back(note);
                }
            }
        }
    }

    // Moves the note a little in time and loudness, as no musician plays like a clock.
    void Loosen(Note& note) const {
        // Scrambles the seed instead of drawing a random number, so the same text gives the same
        // notes each time. The product wraps at 32 bits. Seed 1 yields 55 for the time and 158 for
        // the strength: late by .22 of the looseness, and 1.02 times as strong.
        const std::uint32_t random = note.seed * 2654435761u;
        // The looseness is in seconds and the shift goes from none to all of it, so a loose note
        // comes later, not earlier.
        note.start += looseness * (random >> 16 & 255) / 255;
        if (looseness > 0) note.strength *= .92 + .16 * (random >> 24) / 255;
    }

    // A note by name, or by its place in the chord of the bar: "r" the lowest note, "v" its fifth, "1" to "9" the notes
    // of the chord counted from the voice's own "from", "*" four of them together. "x" is "from" itself.
    std::vector<int> Notes(const Voice& voice, const std::string& word, const Chord* chord) const {
        // The shift is added after a note is chosen from the chord, so it moves the same voicing
        // as a whole.
        const int up = adaptation.up + static_cast<int>(voice.settings.Number("up", 0));
        const int from = voice.settings.Has("from") ? ParseNote(voice.line, voice.settings.Text("from", "")) : 60;
        // Returned without any shift, so 'x' stays the same sound when a score is transposed. It
        // needs no chord either.
        if (word == "x") return {from};
        // Whatever is longer than one letter is a note by name; the single letters and digits
        // below need a chord.
        if (word.size() > 1) return {ParseNote(voice.line, word) + up};
        if (!chord) voice.line.Complain("'{}' needs chords", word);
        if (word == "r") return {AtOrAbove(from, chord->bass) + up};
        if (word == "v") return {AtOrAbove(from, chord->fifth) + up};
        if (word == "*")
            return {chord->NoteFrom(from, 1) + up, chord->NoteFrom(from, 2) + up, chord->NoteFrom(from, 3) + up,
                    chord->NoteFrom(from, 4) + up};
        return {chord->NoteFrom(from, static_cast<int>(ParseNumber(voice.line, word))) + up};
    }

    const std::map<std::string, std::shared_ptr<const Instrument>>& instruments;
    const Adaptation& adaptation;
    Score score;
    std::vector<Part> parts;
    std::vector<std::size_t> order;
    std::set<std::string> voiceNames;
    double stepSeconds = .1, stepsPerBeat = 1, swing = 0, looseness = 0;
    int stepsPerBar = 8;
    std::uint32_t noteCount = 0;
};

}  // namespace

// Lines belong to the last heading above them in the same text, since the entry starts out as null
// for each one. The pointer stays valid while more entries come, as a map does not move its
// elements.
void Book::Add(const std::string& file, std::string_view text) {
    Entry* entry = nullptr;
    for (const Line& line : ReadLines(file, text)) {
        const std::vector<std::string> words = Words(line.text);
        const std::string& kind = words.front();
        if (kind != "instrument" && kind != "sketch" && kind != "sound" && kind != "loop") {
            if (!entry) line.Complain("'{}' belongs to no instrument, sketch, sound or loop", kind);
            entry->lines.push_back(line);
            // Layers are read at once, so a faulty instrument is reported while its text is added.
            // The lines of scores stay text until Read.
            if (entry->instrument) entry->instrument->layers.push_back(ReadLayer(line));
            continue;
        }
        if (words.size() < 2) line.Complain("the {} needs a name", kind);
        const auto [place, isNew] = entries.try_emplace(words[1]);
        if (!isNew)
            line.Complain("'{}' is there already, in {}:{}", words[1], place->second.line.file,
                          place->second.line.number);
        entry = &place->second;
        entry->line = line;
        entry->kind = kind;
        entry->name = words[1];
        // Only instruments get this pointer; Add and Read tell them from scores by it.
        if (kind == "instrument") entry->instrument = std::make_shared<Instrument>(Instrument{entry->name});
        if (words.size() < 3) continue;
        if (words[2] != "like" || words.size() < 4)
            line.Complain("after the name stands nothing, or 'like' and a sketch");
        // For 'sound PowerRedReady like Ready voice=marimba up=2' the model is 'Ready' and the
        // changes are 'voice=marimba up=2'. Whether the model exists shows at Read, so it may
        // stand in a later text.
        entry->model = words[3];
        std::string changes;
        for (const std::string& word : std::span(words).subspan(4)) changes += word + " ";
        entry->changes = Settings(line, changes);
    }
}

std::vector<std::string> Book::Names(bool loops) const {
    std::vector<std::string> names;
    for (const auto& [name, entry] : entries) {
        if (entry.kind == (loops ? "loop" : "sound")) names.push_back(name);
    }
    return names;
}

const Book::Entry& Book::Find(const Line& line, const std::string& name) const {
    const auto found = entries.find(name);
    if (found == entries.end()) line.Complain("there is no '{}'", name);
    return found->second;
}

// Takes only the model's own lines; if the model is itself like another, that one is not followed.
Score Book::Read(const std::string& name) const {
    const Entry& entry = Find({}, name);
    std::map<std::string, std::shared_ptr<const Instrument>> instruments;
    for (const auto& [key, other] : entries) {
        if (other.instrument) instruments[key] = other.instrument;
    }
    // The sound's own lines come after those of its model, and so override them.
    std::vector<Line> lines = entry.model.empty() ? std::vector<Line>{} : Find(entry.line, entry.model).lines;
    lines.insert(lines.end(), entry.lines.begin(), entry.lines.end());
    // Needs a name of its own because the reader keeps a reference to it.
    const Adaptation adaptation(entry.changes);
    Score score = ScoreReader(instruments, adaptation).Read(lines);
    score.name = name;
    score.loops = entry.kind == "loop";
    if (score.tracks.empty() || score.seconds <= 0) entry.line.Complain("'{}' has no notes", name);
    return score;
}

// Reads the whole score to learn which instruments it uses, and so fails where Read fails. Files
// and line numbers stay out of the text, so moving an entry does not change it.
std::string Book::Basis(const std::string& name) const {
    const Entry& entry = Find({}, name);
    std::string basis = entry.line.text;
    const auto add = [&](const Entry& part) {
        for (const Line& line : part.lines) basis += "\n" + line.text;
    };
    if (!entry.model.empty()) add(Find(entry.line, entry.model));
    add(entry);
    // An instrument on two tracks is added twice, which does no harm as the text only has to
    // change when its parts do.
    for (const Track& track : Read(name).tracks) {
        basis += "\n" + track.instrument->name;
        add(entries.at(track.instrument->name));
    }
    return basis;
}

}  // namespace Sound
