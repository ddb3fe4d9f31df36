"""A player's day: takes what comes by itself, plays levels, loses some, and visits the buttons beside the map.

He pays nothing, finds no differences, and a window stands in his diary once a day.
"""
import re
from collections import Counter

CENTRE = [(0, 0), (0, 150), (0, -150), (0, -280), (0, 280), (-120, 60), (120, 60), (0, -400), (0, 400)]
EVERYWHERE = [(x, y) for y in range(540, -541, -30) for x in range(-300, 301, 30)]
PLAY = (0, -491)  # the map's big button: whatever lies over the map covers it
MAP, LEVEL = "Map/MainMapButtonsView", "UI/GameView"
BEHIND = ("Map/MainMap", "Map/Elements", LEVEL, "Worlds/", "Effects/", "UI/Tutorial",
          "LevelPlaying/LevelObjective", "LevelPlaying/LevelComplete")

# What is tapped in a view, the most wanted first; else the player goes back. Nothing here costs money.
WANTED = ("Claim|Collect", "Play|Next|Continue|Start|Begin|Confirm|OnAccept|Join|Wheel|Open",
          "Close|Dismiss|Exit|Button0")
UNWANTED = re.compile("MapButton|SideButton|^MainMap|^MapDot|^GameView|^BoosterBar|Overlay|"
                      "^HighscorePanel|^LevelRushPresent|^PiggyBankView::Open")


def middle(places):
    """The place that is the nearest to the centre of them all."""
    x, y = (sum(numbers) / len(places) for numbers in zip(*places))
    return "%d %d" % min(places, key=lambda place: (place[0] - x) ** 2 + (place[1] - y) ** 2)


class Player:
    def __init__(self, game):
        self.game = game
        self.levels_left = self.won = self.lost = 0
        self.came, self.tapped = [], Counter()

    def sign_in(self):
        """On the title of a new game with a peer. The last button lies in the network's own window, without objects."""
        self.game.wait(3)
        for button in "SignIn", "AuthenticationInfoView/Continue", "LoginView/Platform1", "-130 -146":
            self.game.tap(button, 3)

    def play_a_day(self, day, levels):
        self.settle()
        self.came.append(f"[{self.game.seconds:.0f}s]")
        self.visit("Deck/Play", levels)
        while 0 < self.levels_left < levels:  # news has held him up on his way to the next level
            levels = self.levels_left
            self.visit("Deck/Play", levels)
        self.came.append("|")
        for name in sorted(self.buttons_beside_map())[day % 3::3]:  # each of them every third day
            if place := self.buttons_beside_map().get(name):
                self.visit(place, 1)
        self.visit("Deck/Events", 1)
        self.visit("Deck/Achievements", 0)

    def visit(self, place, levels):
        """Taps a button of the map, plays at most so many levels there, and comes back."""
        self.levels_left = levels
        self.game.tap(place)
        self.settle()

    def buttons_beside_map(self):
        buttons = {}
        for spot in self.game.look(EVERYWHERE):
            if name := re.search(r"(\w+)Button(\.xml|::)", f"{spot.things[0]} {spot.tap}"):
                buttons.setdefault(name[1], []).append(spot.place)
        return {name: middle(places) for name, places in buttons.items()}

    def top(self):
        """The view that lies on top. The map and a level count only when nothing lies over them."""
        views = [spot.view for spot in self.game.look([PLAY, *CENTRE])]
        for view in views:
            if view and not view.startswith(BEHIND):
                return view
        return LEVEL if LEVEL in views else MAP if views[0] == MAP else ""

    def settle(self):
        """Answers whatever comes, until the map has been quiet for some seconds."""
        self.tapped.clear()
        seen, before = 0, None
        for _ in range(200):
            view = self.top()
            seen, before = seen + 1 if view == before else 0, view
            if view == MAP and seen == 2:
                return
            if view == LEVEL and seen % 9 == 0:  # after the last shot the level stays for a while
                self.play_level()
            elif view not in ("", MAP, LEVEL) and seen:  # by now it has grown
                if seen == 1:
                    self.note(view.split("/")[-1])
                self.answer(view)
            self.game.wait(1)
        self.game.take_picture("stuck")
        raise RuntimeError(f"no way on from {view or 'here'}, as the last picture shows")

    def play_level(self):
        self.game.let_pass(50)
        if (self.won + self.lost) % 4 == 3:  # he loses it
            self.game.do("play 3")
            for _ in range(50):  # a lesson may want something else than balls that go nowhere
                self.game.tap("0 100", 1.5)
                if self.top() != LEVEL:
                    return
        self.game.do("play")

    def note(self, name):
        if "LevelResultView" in name or name == "OutOfMovesView":
            self.won += name != "OutOfMovesView"
            self.lost += name == "OutOfMovesView"
            self.levels_left -= 1
            self.tapped.clear()  # the same buttons lead on from the next level
        elif name == "NoMoreLivesView":
            self.levels_left = 0
        if name not in ("IntroView", "LevelStartView", "LevelResultView", "OutOfMovesView", *self.came):
            self.came.append(name)
            self.game.take_picture(name)

    def answer(self, view):
        buttons = {}
        for spot in self.game.look(EVERYWHERE):
            if spot.tap and not UNWANTED.search(spot.tap):
                buttons.setdefault((spot.tap, spot.line), []).append(spot.place)
            elif any(re.match("  (Dot|Rays): .*(ColorPulsator|RotationAnimation)", thing) for thing in spot.things[:3]):
                buttons.setdefault(("Dot::Play", ""), []).append(spot.place)
        has_enough = self.levels_left < 1 and re.search("LevelStart|SagaView|MapButtonView", view)
        for wish in WANTED[-1:] if has_enough else WANTED:
            fits = [button for button in buttons
                    if re.search(rf"::\w*({wish})", button[0]) and self.tapped[button] < 3]  # as a tour has steps
            if fits:
                button = max(fits, key=lambda button: len(buttons[button]))
                self.tapped[button] += 1
                self.game.tap(middle(buttons[button]))
                return
        self.game.do("key back")
