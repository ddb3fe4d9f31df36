#!/usr/bin/env python3
"""Gives levels their moves and stars, and their hardLevelParameters. The bot plays them, three levels at a time.

    tools/level/tune.py normal assets/Resources/Levels/Teapot.xml ...

In place of normal: first, for the first ten of the game; rest, after a hard level; late, before the next one; key, for
a gate; hard, for one that is announced as hard; or a number of moves, and one for the hard level: 9,7

    tools/level/tune.py road [120 Teapot ...]

changes nothing. It tells how the levels of the main map play, or only those, and marks what lies off the aims below.
"""
import functools
import math
import os
import re
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor

HERE = os.path.dirname(__file__)
RESOURCES = os.path.join(HERE, "../../assets/Resources")
BOTS = [os.path.join(HERE, f"../../build/{preset}/bin/level-bot") for preset in ("play", "test")]
BOT = next(filter(os.path.exists, BOTS), None)
# Won in percent, by a hand that misses a little after a bounce; and where the level is a hard one.
OFTEN = {"first": (97, 82), "rest": (91, 77), "normal": (87, 70), "late": (81, 65), "key": (87, 70), "hard": (79, 53)}
# The waves begin after so many levels. From their beginning to the end of the road, they climb: this times as many lose.
CALM, CLIMB = 40, (0.85, 1.1)
NEVER_BELOW = 47
NEAR = 7  # so much more or less is no matter
UNFIT = 10  # percent of the games, at most, in which neither of the first two balls sets anything off
SAVED = 50  # percent of the cats that the middle one of the losers has saved, at least
# In how many of the levels from the 41st on a cat can be charged, and the umbrella helps, in percent at least.
CATS, UMBRELLA = 33, 20


def play(level, *options):
    run = subprocess.run([BOT, level, *options], capture_output=True, text=True)
    if run.returncode:
        sys.exit(run.stderr.strip())
    return run.stdout


@functools.cache
def won(level, moves):
    return float(play(level, "--games", "300", "--shaky", "2", "--moves", str(moves), "--brief").split("%")[0])


def choose_moves(level, often, often_hard):
    """The numbers of moves whose shares of wins are nearest, the hard level's being smaller."""
    needed = re.search(r" 50 %: (\d+)", play(level, "--games", "100", "--shaky", "2", "--moves", "60"))
    if not needed:
        return None
    shares = {}
    moves = int(needed[1])
    while not shares or shares[moves - 1] < max(often, 90) and len(shares) < 12:
        shares[moves] = won(level, moves)
        moves += 1
    pairs = [(normal, hard) for normal in shares for hard in shares if hard < normal and shares[hard] >= NEVER_BELOW]
    return min(pairs, key=lambda pair: abs(shares[pair[0]] - often) + abs(shares[pair[1]] - often_hard), default=None)


def stars(level, *options):
    """A quarter of the games won gets one star, a third all three."""
    result = play(level, "--games", "300", *options)
    _, quarter, middle, most, _ = map(int, re.search(r"points +(\d+) (\d+) (\d+) (\d+) (\d+)", result).groups())

    def rounded(points, how=round):
        step = 100 if points < 3000 else 500
        return how(points / step) * step

    three = rounded((middle + 2 * most) / 3, math.floor)  # down, for it has to be within reach
    two = rounded(min(quarter, 0.85 * three))  # also where all games are alike, one shot more has to cost a star
    return f"{rounded(two / 3)} {two} {three}"


def write(level, change):
    with open(level) as file:
        text = file.read()
    with open(level, "w") as file:
        file.write(change(text))


def set_attributes(element, moves, thresholds):
    return lambda text: re.sub(rf'(<{element} moves=)"\d+"(.*? starThresholds=)"[^"]*"',
                               rf'\g<1>"{moves}"\g<2>"{thresholds}"', text, count=1, flags=re.S)


def add_hard(text):
    """Until somebody changes them, the cats are the same as else."""
    if "<hardLevelParameters" in text:
        return text
    charge = re.search(r'overrideChargeAmount="(\d+)"', text)
    cats = re.search(r'enabledPowerupColors="([^"]*)"', text)
    more = (f' overrideCharge="{charge[1]}"' if charge else "") + ' starThresholds="0 0 0"' + \
           (f' enabledPowerupColors="{cats[1]}"' if cats else "")
    return text.replace("</LevelAsset>", f'  <hardLevelParameters moves="1"{more}/>\n</LevelAsset>')


def tune(level):
    kind = sys.argv[1]
    moves = choose_moves(level, *OFTEN[kind]) if kind in OFTEN else tuple(map(int, kind.split(",")))
    if not moves:
        return f"{level}: won too rarely, or always with the same number of moves"
    write(level, add_hard)
    write(level, set_attributes("LevelAsset", moves[0], stars(level, "--moves", str(moves[0]))))
    write(level, set_attributes("hardLevelParameters", moves[-1], stars(level, "--hard", "--moves", str(moves[-1]))))
    return f"{level}: {moves[0]} moves, won {won(level, moves[0]):.0f} %; as a hard one {moves[-1]}, {won(level, moves[-1]):.0f} %"


def find_road():
    """The main map's levels: what players call them, the file, and the kind and the aim that their place asks for."""
    def assets(file):
        return re.findall(r'<level asset="([^"]+)"([^>]*)', open(f"{RESOURCES}/{file}.xml").read())

    levels = assets("LevelDatabases/Main")
    last = sum(not asset.startswith("Gates/") for asset, _ in levels)
    number, was_hard = 0, False
    for asset, more in levels:
        if asset.startswith("Gates/"):
            yield from ((f"{number} key", key, "key", OFTEN["key"][0]) for key, _ in assets(asset))
            continue
        number += 1
        place = number % 10 or 10  # in its wave
        wave = "rest" if place < 4 or was_hard else "normal" if place < 7 else "late"
        kind = "first" if number <= 10 else "rest" if number <= 20 else "late" if number <= 40 else wave
        was_hard = "Hard" in more
        kind = "hard" if was_hard else kind
        climb = CLIMB[0] + (CLIMB[1] - CLIMB[0]) * (number - CALM) / (last - CALM) if number > CALM else 1
        yield str(number), asset, kind, round(100 - climb * (100 - OFTEN[kind][was_hard]))


def measure(stop):
    number, asset, kind, aim = stop
    hard = kind == "hard"
    level = f"{RESOURCES}/{asset}.xml"
    line = play(level, "--games", "300", "--shaky", "2", "--brief", *["--hard"] * hard)
    share, unfit = (float(re.search(rf"([\d.]+) % {word}", line)[1]) for word in ("won", "unfit"))
    saved = re.search(r"(\d+) % saved", line)
    off = [f"won by {aim}?"] * (share < aim - NEAR or share > aim + NEAR and kind != "key")
    off += ["dead end!"] * (float(play(level, "--games", "100", "--dead-ends").split("%")[0]) > 1)
    off += ["opening!"] * (unfit > UNFIT) + ["losers!"] * bool(saved and int(saved[1]) < SAVED)
    colors = re.findall(r'enabledPowerupColors="([^"]*)"', open(level).read().split("<hardLevelParameters")[hard])
    line = line.replace(level, f"{' '.join(colors):22} {os.path.basename(asset)}").strip()
    return number, bool(colors and colors[0]), "umbrella" in line, f"{number:>7} {kind:6} {line}  {' '.join(off)}"


def tell_road(words):
    stops = [stop for stop in find_road() if not words or any(word in (stop[0], os.path.basename(stop[1])) for word in words)]
    late = []
    with ThreadPoolExecutor(3) as pool:
        for number, has_cat, has_work, line in pool.map(measure, stops):
            print(line, flush=True)
            if number.isdigit() and int(number) > 40:
                late.append((has_cat, has_work))
    if late and not words:
        cats, umbrella = (100 * sum(column) / len(late) for column in zip(*late))
        print(f"From the 41st on a cat can be charged in {cats:.0f} % (at least {CATS}), "
              f"and the umbrella helps in {umbrella:.0f} % (at least {UMBRELLA}).")


is_road = sys.argv[1:2] == ["road"]
if not is_road and (len(sys.argv) < 3 or not (sys.argv[1] in OFTEN or re.fullmatch(r"\d+(,\d+)?", sys.argv[1]))):
    sys.exit(__doc__.strip())
if not BOT:
    sys.exit("tools/build play level-tools builds the bot.")
if is_road:
    tell_road(sys.argv[2:])
    sys.exit()
with ThreadPoolExecutor(3) as pool:
    for line in pool.map(tune, sys.argv[2:]):
        print(line, flush=True)
