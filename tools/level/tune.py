#!/usr/bin/env python3
"""Gives levels their moves and stars, and their hardLevelParameters. The bot plays them, three levels at a time.

    tools/level/tune.py normal assets/Resources/Levels/Teapot.xml ...

In place of normal: rest, after a hard level; hard, for one that is announced as hard; or a number of moves, and one for
the hard level: 9,7
"""
import functools
import os
import re
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor

BOTS = [os.path.join(os.path.dirname(__file__), f"../../build/{preset}/bin/level-bot") for preset in ("play", "test")]
BOT = next(filter(os.path.exists, BOTS), None)
# Won in percent, by a hand that misses a little after a bounce; and where the level is a hard one.
OFTEN = {"rest": (92, 77), "normal": (83, 67), "hard": (79, 53)}
NEVER_BELOW = 47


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

    def rounded(points):
        step = 100 if points < 3000 else 500
        return round(points / step) * step

    three = rounded((middle + 2 * most) / 3)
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


if len(sys.argv) < 3 or not (sys.argv[1] in OFTEN or re.fullmatch(r"\d+(,\d+)?", sys.argv[1])):
    sys.exit(__doc__.strip())
if not BOT:
    sys.exit("tools/build play level-tools builds the bot.")
with ThreadPoolExecutor(3) as pool:
    for line in pool.map(tune, sys.argv[2:]):
        print(line, flush=True)
