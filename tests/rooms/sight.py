"""What one looks at stays in sight: parts, regions and an action from all sides, on each of a class's screens.

    sight.py BUILD FOLDER [alone] [room] [look TEXT]

First each screen is used alone, then a host leads a tablet and a phone, which leave in the end and come late. A line tells for
each screen which share of the thing lies within the picture and beside the windows, from the side where that is least, and how
much of the free room it fills from the side where that is most. What falls short is marked, and its picture stays in the folder.
"""
import json
import pathlib
import shutil
import sys
import threading
import time

from classroom import WINDOWS, Classroom
from program import StepFailed

WINDOWS["tablet"] += ["--dpi", "132"]
SCREENS = ("desktop", "tablet", "phone")
SYSTEMS, REGIONAL, ACTIONS, VIEWS, RESET, EXIT = "I0003", "I0007", "I0001", "I0023", "I0055", "I0015"
SIDES = {"front": "I0085", "back": "I0088", "left": "I0089", "right": "I0087", "above": "I0090", "below": "I0086"}
SIDES["centre"] = "I0008"
ROUND_ABOUT = ("front", "back", "left", "right", "above", "below", "by hand")
AND_BACK = (*ROUND_ABOUT, "centre")
LEAST_FREE = 0.97  # a hairline may be covered
LEAST_SIZE = 0.45
LEAST_SCALE = 0.5  # from any side, beside the one where it is largest

# What is looked at, how one comes there, what `free` is asked for, and what is done with it.
LOOKS = [
    ("left humerus", ["part 01620030", "isolate"], "", AND_BACK),
    ("right patella", ["part 01710290", "isolate"], "", AND_BACK),
    ("right scapula", ["part 01610020", "isolate"], "", AND_BACK),
    ("left clavicle", ["part 01620010", "isolate"], "", AND_BACK),
    ("left femur", ["part 01720190", "isolate"], "", AND_BACK),
    ("left scaphoid bone", ["part 01620110", "isolate"], "", AND_BACK),
    ("both humeri, clavicle", ["several", "part 01610030", "part 01620030", "part 01620010", "isolate"], "", AND_BACK),
    ("left cochlea", ["system IS14", "system IS01", "part 14120110", "isolate"], "", AND_BACK),
    ("liver", ["system IS11", "system IS01", "part 11430010", "isolate"], "", AND_BACK),
    ("left biceps", ["system IS03", "deeper -2", "part 03620020", "isolate"], "", AND_BACK),
    ("scapula, found rhomboids", ["part 01610020", "isolate", "found rhomboid|Right rhomboid muscles"], "", AND_BACK),
    ("patella, found fibula", ["part 01710290", "isolate", "found fibula|Left fibula"], "01720220", AND_BACK),
    ("left humerus, focused", ["double 01620030"], "01620030", ROUND_ABOUT),
    ("right ulna, selected", ["part 01610050"], "01610050", ()),
    ("right ulna, closer", ["part 01610050", "closer"], "01610050", ()),
    ("Knee joint, front, left", ["region IS02 02Knee"], "02Knee", AND_BACK),
    ("Heart, inside", ["region IS08 08Inside"], "08Inside", AND_BACK),
    ("Hand arteries, right", ["region IS04 04HandRight"], "04HandRight", AND_BACK),
    ("Chewing", ["action Lower jaw|Chewing"], "A01Chewing", AND_BACK),
]


class NotThere(Exception):
    """On this screen; no fault."""


class Viewer:
    """Uses the anatomy module with any screen."""

    def __init__(self, program):
        self.program, self.play = program, program.play
        self.width, self.height = map(int, WINDOWS[program.name][WINDOWS[program.name].index("--screen") + 1].split("x"))

    def do(self, step):
        verb, _, rest = step.partition(" ")
        getattr(self, verb)(*([rest] if rest else []))

    def elements(self):
        return json.loads(self.play("list"))

    def find(self, ending):
        return next((one for one in self.elements() if one["path"].endswith(ending)), None)

    def menu(self, item, on=True):
        """On phones it is a row that one swipes."""
        for way in [0] + [-1] * 5 + [1] * 10:
            if way:
                y = next(one["rect"][1] + one["rect"][3] // 2 for one in self.elements() if "/Menu/Scroll/Items/" in one["path"])
                near, far = self.width * 0.2, self.width * 0.8
                self.play(f"drag {near if way > 0 else far:.0f},{y} to {far if way > 0 else near:.0f},{y}", "sleep 0.5")
            found = self.find("Items/" + item)
            if found and 0 < found["rect"][0] + found["rect"][2] // 2 < self.width:
                if found["on"] != on:
                    self.play("click " + found["path"])
                return
        raise StepFailed(f"{self.program.name}: {item} isn't in the menu")

    def scroll_to(self, item):
        for _ in range(20):
            items = [one for one in self.elements() if "/Pages/Items/" in one["path"] and one["kind"] == "button" and one["text"]]
            if any(one["path"].endswith("/" + item) for one in items):
                return
            self.play("hover " + items[-1]["path"], "wheel -2", "sleep 0.3")

    # What one looks at.
    def begin(self):
        """With the skeleton alone."""
        self.menu(VIEWS, False)
        self.menu(RESET)
        self.menu(SYSTEMS)
        self.play("sleep 2")
        if self.program.name == "phone":   # its list covers half of the body
            self.slide("Systems", False)

    def slide(self, window, is_shown=True):
        self.play(f"wait {window}/Arrow/I0004")
        arrow = self.find(window + "/Arrow/I0004")
        if arrow["on"] != is_shown:
            self.play("click " + arrow["path"], "sleep 1")

    def system(self, name):
        self.slide("Systems")
        self.play(f"click {'Holder' if name == 'IS03' else 'Content'}/{name} within 9", "sleep 2")
        if self.program.name == "phone":
            self.slide("Systems", False)

    def deeper(self, levels):
        """Of the muscles, which begin with the deepest."""
        self.slide("Systems")
        self.play(*[f"click Levels/{'I0095' if int(levels) > 0 else 'I0094'} within 9"] * abs(int(levels)), "sleep 2")
        if self.program.name == "phone":
            self.slide("Systems", False)

    def found(self, rest):
        if self.program.name == "phone":
            raise NotThere("has no search")
        text, name = rest.split("|")
        self.play("click Search/InputField within 9", "type " + text, f'click "{name}" within 9', "sleep 3")

    def part(self, part):
        self.play("click part " + part, "sleep 1")

    def double(self, part):
        self.play("double part " + part, "sleep 1")

    def several(self):
        self.play("key ctrl")

    def isolate(self):
        self.play('click "Isolate" within 9')

    def closer(self):
        middle = f"{self.width // 2},{self.height // 3}"
        if self.program.name in ("tablet", "phone"):
            self.play(f"pinch {middle} by 3")
        else:
            self.play("hover " + middle, *["wheel 3", "sleep 1.5"] * 2)

    def region(self, place):
        system, view = place.split()
        self.menu(REGIONAL)
        self.play(f"click Categories/Rows/{system} within 9", "sleep 1")
        self.scroll_to(view)
        self.play(f"click Items/{view} within 9")

    def action(self, names):
        self.menu(ACTIONS)
        self.play(*(f'click "{name}" within 9' for name in names.split("|")))

    def turn(self, side):
        if side == "by hand":
            middle, y = self.width * 0.5, self.height * 0.6
            return self.play(f"drag {middle - 120:.0f},{y:.0f} to {middle + 120:.0f},{y:.0f}")
        self.menu(VIEWS)
        self.play(f"click Viewport/Buttons/{SIDES[side]} within 9")

    def leave(self):
        self.menu(EXIT)
        self.play('click "Yes" within 10', "sleep 1.5")

    def sight(self, about):
        """Once it stands still."""
        before = None
        for _ in range(20):
            self.play("sleep 0.5")
            now = json.loads(self.play("free " + about)) or {"free": 0, "size": 0, "metre": 1}
            if before and abs(now["free"] - before["free"]) < 0.005 and abs(now["metre"] / before["metre"] - 1) < 0.005:
                break
            before = now
        return now


def together(tasks):
    """Runs them at the same time and raises what the first has failed with."""
    failures = []

    def run(task):
        try:
            task()
        except StepFailed as failure:
            failures.append(failure)

    threads = [threading.Thread(target=run, args=[task]) for task in tasks]
    for thread in threads:
        thread.start()
    for thread in threads:
        thread.join()
    if failures:
        raise failures[0]


class Seen:
    """One look on one screen, from all sides."""

    def __init__(self, viewer, title, about, folder):
        self.viewer, self.title, self.about, self.folder = viewer, title, about, folder
        self.sights, self.failure, self.lack = {}, None, None
        self.largest = 0  # pixels of a metre

    def look(self, side):
        sight = self.sights[side] = self.viewer.sight(self.about)
        self.largest = max(self.largest, sight["metre"])
        if sight["free"] < LEAST_FREE or sight["metre"] < LEAST_SCALE * self.largest:
            self.shoot(side)

    def shoot(self, side):
        name = "-".join([self.title, self.viewer.program.name, side]).replace(",", "").replace(" ", "-")
        self.viewer.play(f"shot {self.folder / name}.png")

    def text(self):
        """And whether all is well."""
        if self.lack:
            return self.lack, True
        if self.failure or not self.sights:
            return f"{self.failure or 'not seen'}"[:60], False
        worst = min(self.sights, key=lambda side: self.sights[side]["free"])
        size = max(sight["size"] for sight in self.sights.values())
        tiny = min(self.sights, key=lambda side: self.sights[side]["metre"])
        free, scale = self.sights[worst]["free"], self.sights[tiny]["metre"] / self.largest
        text = f"{free:4.0%} {worst if free < LEAST_FREE else '':9}fills {min(size, 9.99):4.0%}"
        if scale < LEAST_SCALE:
            text += f" tiny {tiny}"
        is_large = size >= LEAST_SIZE or len(self.sights) == 1  # a part that is only selected may be small
        fits = free >= LEAST_FREE and is_large and scale >= LEAST_SCALE
        return text + ("" if fits else " !"), fits


class Trial:
    def __init__(self, build, folder, looks):
        self.folder, self.looks, self.faults = folder, looks, 0
        self.room = Classroom(build, folder)

    def alone(self):
        viewers = {}

        def open_module(name):
            viewers[name] = Viewer(self.room.open(name, "Anatomy"))
            viewers[name].play("wait Menu within 120", "sleep 4")

        together([lambda name=name: open_module(name) for name in SCREENS])
        for name, steps, about, sides in self.looks:
            seen = [Seen(viewers[screen], "alone " + name, about, self.folder) for screen in SCREENS]
            together([lambda one=one: self.look_around(one, steps, sides) for one in seen])
            self.tell("alone", name, seen)
        for program in self.room.programs.values():
            program.quit()
        self.room.programs.clear()

    def look_around(self, seen, steps, sides):
        try:
            seen.viewer.begin()
            for step in steps:
                seen.viewer.do(step)
            seen.look("at first")
            for side in sides:
                seen.viewer.turn(side)
                seen.look(side)
        except NotThere as lack:
            seen.lack = str(lack)
        except StepFailed as failure:
            seen.failure = failure
            seen.shoot("failure")

    def in_room(self):
        host = Viewer(self.room.create_room())
        members = [Viewer(self.room.join(name)) for name in SCREENS[1:]]
        for name, steps, about, sides in self.looks:
            seen = [Seen(viewer, "room " + name, about, self.folder) for viewer in (host, *members)]
            late = [Seen(viewer, "late " + name, about, self.folder) for viewer in members]
            try:
                host.begin()
                for step in steps:
                    host.do(step)
                for side in ("at first", *sides):
                    if side != "at first":
                        host.turn(side)
                    together([lambda one=one: one.look(side) for one in seen])
                for one, before in zip(late, seen[1:]):
                    one.largest = list(before.sights.values())[-1]["metre"]
                together([lambda one=one: self.come_late(one) for one in late])
            except StepFailed as failure:
                seen[0].failure = failure
                seen[0].shoot("failure")
            self.tell("room", name, seen)
            self.tell("late", name, late)

    def come_late(self, seen):
        try:
            viewer = seen.viewer
            viewer.leave()
            if "Join" not in [one["text"] for one in viewer.elements()]:
                viewer.play('click "Rooms" within 60')
            self.room.join(viewer.program.name)
            viewer.play("sleep 3")
            seen.look("late")
        except StepFailed as failure:
            seen.failure = failure
            seen.shoot("failure")

    def tell(self, when, name, seen):
        texts = [one.text() for one in seen]
        self.faults += sum(not fits for _, fits in texts)
        print(f"{when:6}{name:25}", " | ".join(f"{one.viewer.program.name}: {text:35}" for one, (text, _) in zip(seen, texts)),
              flush=True)


def main(build, folder, *words):
    wanted = words[words.index("look") + 1] if "look" in words else ""
    folder = pathlib.Path(folder).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    trial = Trial(pathlib.Path(build).resolve(), folder, [look for look in LOOKS if wanted in look[0]])
    try:
        if "room" not in words:
            trial.alone()
        if "alone" not in words:
            trial.in_room()
    finally:
        trial.room.close()
    print(trial.faults, "views fall short")
    sys.exit(1 if trial.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
