#!/usr/bin/env python3
"""Lives with the game for some days, and tells of each what came.

    tools/live/week.py --work build/spring --events tools/peer/month.json --won 30 --days 14

Each day is a row: levels won and lost, coins, the windows that came by themselves, those behind the map's buttons, and
what was given, by the names of its events. [10s] is when the map answered. The folder has a picture of each window,
named by the game's date. Every fifth day the game is killed, and nothing may get lost by it.

The first day is a Monday. He plays at 19:00, and the times of the schedule count from 18:00 of that day: what has
"startsIn": 86400 comes on the second evening. Without a schedule, the game plans events by its own calendar.

To live otherwise, copy this file: player.py decides what is tapped, and game.py does it.
"""
import argparse
import shutil
import signal
import subprocess
import textwrap
from datetime import datetime, timedelta, timezone
from pathlib import Path

from game import Clock, Game, prepare
from player import Player

options = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
options.add_argument("--work", type=Path, required=True, help="a new folder for what the games save, and for pictures")
options.add_argument("--events", type=argparse.FileType(), help="a schedule, for servers that run on this computer")
options.add_argument("--days", type=int, default=7)
options.add_argument("--levels", type=int, default=4, help="that are played each day")
options.add_argument("--won", type=int, help="levels that are won before the first day")
options.add_argument("--away", type=int, nargs="+", default=[], metavar="DAY", help="without the game")
options.add_argument("--tablet", type=int, nargs="+", default=[], metavar="DAY", help="on a tablet; needs --events")
chosen = options.parse_args()
project, work = Path(__file__).resolve().parents[2], chosen.work.resolve()
if work.exists():
    options.error(f"{work} is there already")
if chosen.tablet and not chosen.events:
    options.error("--tablet needs --events")
signal.signal(signal.SIGINT, signal.SIG_DFL)  # Ctrl+C says nothing
prepare(project, work)
start = datetime(2027, 1, 4, 19, tzinfo=timezone.utc)
clock = Clock(work)
clock.set(start - timedelta(hours=1))
servers = []
if chosen.events:
    (work / "peer").mkdir()
    (work / "peer/features.json").write_text(chosen.events.read())
    peer = subprocess.Popen(["setpriv", "--pdeathsig", "TERM",  # it ends with this program
                             project / "build/play/bin/peer", "--folder", work / "peer"],
                            stdout=subprocess.PIPE, text=True, env=clock.environment)
    peer.stdout.readline()  # it speaks once it can be asked
    constants = (work / "peer/constants.txt").read_text()
    (work / "constants.txt").write_text(f"{constants}\nSOCIAL_PERSON Mia Berg\n")  # the same player on both devices
    servers = ["--constants", work / "constants.txt"]
reminders, given = {}, set()
print("day             device  won lost coins  came | behind buttons | given")
for day in range(1, chosen.days + 1):
    now = start + timedelta(days=day - 1)
    for reminder in sum(reminders.values(), []):
        when = datetime.strptime(reminder["utcWhen"] + "+0000", "%m/%d/%Y %H:%M:%S%z")
        if now - timedelta(days=1) < when < now:
            print(f"     {when:%a %d %b %H:%M}  reminder: {reminder['body']}")
    if day in chosen.away:
        continue
    clock.set(now)
    device = "tablet" if day in chosen.tablet else "phone"
    won = ["--won", str(chosen.won)] if chosen.won and not reminders else []
    game = Game(work, work / device, clock, *servers, *won)
    player = Player(game)
    try:
        if chosen.events and device not in reminders:
            player.sign_in()
        player.play_a_day(day, chosen.levels)
    except (RuntimeError, OSError) as problem:
        print(f"     {clock.now():%a %d %b %H:%M}  FAILED: {problem}", flush=True)
    (game.kill if day % 5 == 4 else game.close)()
    reminders[device] = game.saved("notifications") or []
    inventory = game.saved("in")
    presents = [present["id"] for present in inventory["presents"] if present["id"] not in given]
    given.update(presents)
    row = " ".join([f"{day:3}  {now:%a %d %b}  {device:6} {player.won:4} {player.lost:4} {inventory['it']['Coin']:5} ",
                    *(name.removesuffix("View") for name in player.came), "|", *presents])
    width = shutil.get_terminal_size().columns
    print(textwrap.fill(row, width, subsequent_indent=" " * 17, break_on_hyphens=False), flush=True)
