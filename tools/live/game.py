"""One running game that a script plays, and the date at which it lives.

Frames run quicker than time: wait with `Game.wait`, which moves the date along, never with `time.sleep`. A line of the
script that fails ends the game, such as `play` without a level, or `tap` on what isn't there.
"""
import json
import mmap
import os
import shutil
import subprocess
import time
from contextlib import suppress
from datetime import datetime, timezone
from pathlib import Path
from types import SimpleNamespace


def prepare(project, work):
    """Builds the game, and puts it into a folder without its sources, which `what` would read for each place."""
    subprocess.run([project / "tools/build", "play", "dabbleroo", "peer-program"], check=True)
    (work / "bin").mkdir(parents=True)
    (work / "build").mkdir()
    for name in "dabbleroo", "video.so":
        shutil.copy(project / "build/play/bin" / name, work / "bin")
    for name in "assets", "build/baked":
        (work / name).symlink_to(project / name)


class Clock:
    """The date of all programs that are started with its environment."""

    def __init__(self, work):
        library, file = work / "clock.so", work / "clock"
        subprocess.run(["clang-19", "-shared", "-fPIC", "-o", library, Path(__file__).with_name("clock.c")], check=True)
        file.write_bytes(bytes(8))
        with file.open("r+b") as opened:
            self.ahead = memoryview(mmap.mmap(opened.fileno(), 8)).cast("q")  # seconds
        self.environment = os.environ | {"LD_PRELOAD": str(library), "CLOCK": str(file)}

    def now(self):
        return datetime.fromtimestamp(time.time() + self.ahead[0], timezone.utc)

    def set(self, when):
        self.ahead[0] = round(when.timestamp() - time.time())


class Game:
    """Runs until `close` or `kill`. What it saves stays in the folder, for the next one."""

    def __init__(self, work, folder, clock, *options):
        self.folder, self.clock, self.seconds = folder, clock, 0
        folder.mkdir(exist_ok=True)
        self.program = subprocess.Popen(
            [work / "bin/dabbleroo", "--headless", "--data", folder / "data", "--script", "/dev/stdin", *options],
            stdin=subprocess.PIPE, stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True, env=clock.environment)

    def do(self, *lines):
        """Does lines of a script, as src/engine/app/Script.h lists them, and returns what the game says meanwhile."""
        with suppress(BrokenPipeError):  # what the game has said last tells more
            print(*lines, "what 9999 9999", sep="\n", file=self.program.stdin, flush=True)  # the last answer
        said, answers = [], 1 + sum(line.startswith("what ") for line in lines)
        for line in self.program.stdout:
            answers -= "things are drawn here" in line
            if not answers:
                return said
            said.append(line.rstrip())
        raise RuntimeError("the game has ended: " + "\n".join(said[-9:]))

    def wait(self, seconds):
        self.do(f"frames {round(seconds * 60)}")
        self.let_pass(seconds)

    def let_pass(self, seconds):
        """Frames come quicker than the clock goes."""
        self.clock.ahead[0] += int(self.seconds + seconds) - int(self.seconds)
        self.seconds += seconds

    def tap(self, place, seconds=1):
        """The place is "X Y" from the centre, or an object such as Deck/Play."""
        self.do(f"tap {place}")
        self.wait(seconds)

    def take_picture(self, name):
        self.do(f"shot {self.folder}/{self.clock.now():%m-%d %H.%M.%S} {name}.png")

    def look(self, places):
        """What is drawn at each place, the nearest first, in which view and line of it, and what a tap there calls."""
        seen = []
        for line in self.do(*(f"what {x} {y}" for x, y in places)):
            if "things are drawn here" in line:
                seen.append(SimpleNamespace(place=places[len(seen)], things=[], tap=""))
            elif line.startswith("a tap calls "):
                seen[-1].tap = line[12:]
            elif line.startswith("  "):
                seen[-1].things.append(line)
        for spot in seen:
            spot.line = "".join(spot.things[:1]).split(" ")[-1]
            spot.view = spot.line.split(".xml:")[0] if ".xml:" in spot.line else ""
        return seen

    def saved(self, part):
        """What the game keeps under this name: "in" is the inventory, "notifications" are the reminders it has set."""
        read = json.JSONDecoder().raw_decode  # ignores what follows: a signature, and the check sum of the line
        for line in (self.folder / "data/preferences").read_text().splitlines():
            if ' "{' in line:
                record, _ = read(read(line.split(" ", 1)[1])[0])
                if part in record:
                    return record[part]

    def close(self):
        self.program.communicate()

    def kill(self):
        self.program.kill()
        self.close()
