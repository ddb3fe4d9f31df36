#!/usr/bin/env python3
"""Lives with the game for some days, and tells of each what came.

    tools/build play dabbleroo peer-program
    tools/live/week.py --work build/week --peer

Each day is a line: levels won and lost, coins, and the windows that came; [10 s] is when the map answered. The folder
has a picture of each window, named by the game's date. Every fifth day the game is killed, and nothing may get lost by
it. All events of tools/peer/month.json run from the first day on, so the first evenings are fuller than real ones.

To live otherwise, copy this file: player.py decides what is tapped, and game.py does it.
"""
import argparse
import atexit
import shutil
import subprocess
from datetime import datetime, timedelta, timezone
from pathlib import Path

from game import Clock, Game, prepare
from player import Player

options = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
options.add_argument("--work", type=Path, required=True, help="a new folder for what the games save, and for pictures")
options.add_argument("--days", type=int, default=7)
options.add_argument("--levels", type=int, default=4, help="that are played each day")
options.add_argument("--won", help="levels that are won before the first day")
options.add_argument("--away", type=int, nargs="*", default=[], help="days without the game, not the first")
options.add_argument("--peer", action="store_true", help="with servers that run on this computer, and all their events")
options.add_argument("--tablet", type=int, nargs="*", default=[], help="days on a second device; needs --peer")
chosen = options.parse_args()
project, work = Path(__file__).resolve().parents[2], chosen.work.resolve()
start = datetime(2027, 1, 4, 19, tzinfo=timezone.utc)
prepare(project, work)
clock = Clock(work)
clock.set(start - timedelta(hours=1))
servers = ["--constants", work / "constants.txt"] if chosen.peer else []
if chosen.peer:
    (work / "peer").mkdir()
    shutil.copy(project / "tools/peer/month.json", work / "peer/features.json")
    peer = subprocess.Popen([project / "build/play/bin/peer", "--folder", work / "peer"],
                            stdout=subprocess.PIPE, text=True, env=clock.environment)
    atexit.register(peer.terminate)
    peer.stdout.readline()  # it speaks once it can be asked
    constants = (work / "peer/constants.txt").read_text()
    (work / "constants.txt").write_text(f"{constants}\nSOCIAL_PERSON Mia Berg\n")  # the same player on both devices
reminders = {}
print("day             device  won lost coins  came before the map [after seconds], between levels | from its buttons")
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
    is_new = not (work / device).exists()
    game = Game(work, work / device, clock, *servers, *(["--won", chosen.won] if day == 1 and chosen.won else []))
    player = Player(game)
    try:
        if is_new and chosen.peer:
            player.sign_in()
        player.play_a_day(day, chosen.levels)
    except (RuntimeError, OSError) as problem:
        player.came.append(f"FAILED: {problem}")
    (game.kill if day % 5 == 4 else game.close)()  # nothing may get lost by it
    reminders[device] = game.saved("notifications") or []
    print(f"{day:3}  {now:%a %d %b}  {device:6} {player.won:4} {player.lost:4} {game.saved('in')['it']['Coin']:5} ",
          *(name.removesuffix("View") for name in player.came), flush=True)
