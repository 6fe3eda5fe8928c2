"""Teacher and pupil each do something of their own at the same time. At the end all of it has to be there, for all.

    together.py BUILD FOLDER [line SECONDS] [pupil tablet] [CASE ...]

"line" is how long all takes to the server, and back again. Where a case falls short, it says what everybody has.
"""
import collections
import json
import pathlib
import shutil
import sys
import threading
import time

import classroom
from program import StepFailed
from user import User

LEFT, RIGHT = "01720190", "01710190"  # femurs
MARKS = ("Growth", "Spur", "Pain")
TOOLS, RESET = "Items/I0077", "Items/I0055"


class Together:
    def __init__(self, build, folder, line, pupil):
        classroom.WINDOWS |= {"pupil": classroom.WINDOWS[pupil], "watcher": classroom.DESKTOP}  # who has no rights
        self.room = classroom.Classroom(build, folder)
        pass_on = self.room.relay.pass_on

        def later(received, *way):
            time.sleep(line if len(received) < 16000 else 0)  # content isn't what this is about
            pass_on(received, *way)
        self.room.relay.pass_on = later
        self.room.create_room()
        for member in ("pupil", "watcher"):
            self.room.join(member)
        self.room.switch("pupil")
        self.people = self.room.programs

    def list(self, who):
        return json.loads(self.people[who].play("list"))

    def begin(self, tools):
        """All anew, with these tools in hand."""
        for who in tools:
            User(self.people[who]).reveal(RESET)
            self.people[who].play("click " + RESET + " within 5", "sleep 1")
        for who, tool in tools.items():
            User(self.people[who]).unfold()
            User(self.people[who]).reveal(TOOLS)
            is_open = any("/Items/Tool/" in element["path"] for element in self.list(who))
            if is_open != bool(tool):
                self.people[who].play("click " + TOOLS + " within 5", "sleep 0.7")
            if tool:
                User(self.people[who]).reveal(tool, "Tools/Scroll/Items/Tool/")
                self.people[who].play(f'click "{tool}" within 3', "sleep 0.7")

    def act(self, **steps):
        """What failed, as lines."""
        failed = []

        def play(who):
            for step in steps[who]:
                try:
                    step(self.people[who]) if callable(step) else self.people[who].play(step)
                except StepFailed as fault:
                    failed.append(str(fault)[:120])
        hands = [threading.Thread(target=play, args=(who,)) for who in steps]
        for hand in hands:
            hand.start()
        for hand in hands:
            hand.join()
        return failed

    def made(self, who):
        """What has been made, and what is shown."""
        paths = [mesh["path"] for mesh in json.loads(self.people[who].play("meshes"))]
        elements = self.list(who)
        found = collections.Counter()
        for *_, part, name in (path.split("/") for path in paths if "/" in path):
            if name in MARKS:
                found[f"{name} {part[1:9]}"] += 1
        found["lines"] = sum(element["path"] == "Line" for element in elements)
        found["notes"] = sorted(element["text"] for element in elements
                                if element["path"].endswith("ScreenNote/Window/Text") and element["text"])
        found["systems"] = sorted({path.split("/")[1] for path in paths if path.startswith("ModelHolder/S")})
        found["hidden"] = [part for part in (LEFT, RIGHT) if not any("/N" + part in path for path in paths)]
        return {what: much for what, much in found.items() if much}


def slowly(x, y, by, down, moves=8):
    """Drags as a hand does."""
    def drag(program):
        program.play(f"press {x},{y}")
        for i in range(1, moves + 1):
            program.play(f"hover {x + by * i // moves},{y + down * i // moves}", "sleep 0.05")
        program.play("release")
    return drag


def turn(times):
    return [slowly(540, 640, 40, 0), slowly(580, 640, -40, 0)] * times


def draw(x, count):
    return [step for i in range(count) for step in (slowly(x, 200 + 50 * i, 60, 20), "sleep 0.7")]


def mark(part, count):
    """Beside each other on this bone."""
    def place(i):
        def click(program):
            x, y = map(float, program.place_of(part).split(","))
            program.play(f"click {x:.0f},{y + 9 * i - 27:.0f}")
        return click
    return [step for i in range(count) for step in (place(i), "sleep 0.8")]


def write(text):
    def notes(program):
        return [e["rect"] for e in json.loads(program.play("list")) if e["path"].endswith("ScreenNote/Window/Text")]

    def new_note(program):
        on_tablet = classroom.WINDOWS[program.name] is classroom.WINDOWS["tablet"]
        if on_tablet:
            program.play("sleep 1.5")  # the other one's is there by then
        others, elements = notes(program), json.loads(program.play("list"))
        y = next(e["rect"][1] for e in elements if e["text"] == "Notes" and "Tools/Items/Tool" in e["path"])
        x, y, width, height = min((e["rect"] for e in elements if e["path"].endswith("/I0094") and "Tools" in e["path"]),
                                  key=lambda rect: abs(rect[1] - y))
        program.play(f"click {x + width // 2},{y + height // 2}", "sleep 0.8")
        if on_tablet:  # where a new one opens no keyboard
            x, y, width, height = next(rect for rect in notes(program) if rect not in others)
            program.play(f"click {x + width // 2},{y + height // 2}", "sleep 0.3")
    return [new_note, *[step for letter in text for step in ("type " + letter, "sleep 0.12")]]


def systems(*ids):
    return [step for one in ids for step in (f"click Content/{one} within 5", "sleep 0.7")]


SKELETON = ["S01"]
MANY = [f"IS{number:02}" for number in (2, 4, 5, 6, 7, 8, 9, 10, 11, 12)]
HIDE = [f"click part {LEFT}", "sleep 0.7", 'click "Hide"', "sleep 0.5", f"click part {RIGHT}", "sleep 0.7", 'click "Hide"']
KNEE = ['click "Actions"', "sleep 0.7", 'click "Knee"', "sleep 0.7", 'click "Knee, flexion"', "sleep 3"]
CLOSE_NOTE, LONG = "click ScreenNote/Window/Header/Tools/Close", "the_longest_bone_of_the_body"
PAUSE = "click ActionControls/Window/I0049 within 5"
CASES = {  # the tools of both, what the teacher does, what the pupil does meanwhile, and what there is then
    "alone": ((None, "Draw"), [], draw(860, 5), {"lines": 5}),
    "turn-draw": ((None, "Draw"), turn(8), draw(860, 5), {"lines": 5}),
    "turn-mark": ((None, "Growth"), turn(8), mark(LEFT, 5), {"Growth " + LEFT: 5}),
    "turn-note": ((None, "Notes"), turn(8), write("the_longest_bone"), {"notes": ["the_longest_bone"]}),
    "turn-hide": ((None, None), turn(8), HIDE, {"hidden": [LEFT, RIGHT]}),
    "draw-turn": (("Draw", None), draw(860, 5), turn(8), {"lines": 5}),
    "draw-draw": (("Draw", "Draw"), draw(520, 5), draw(860, 5), {"lines": 10}),
    "note-note": (("Notes", "Notes"), write("ends_at_the_hip"), write("the_longest_bone"),
                  {"notes": ["ends_at_the_hip", "the_longest_bone"]}),
    "reset-note": ((None, "Notes"), ["sleep 3", "click " + RESET], write(LONG), {"notes": [LONG]}),
    "close-note": ((None, "Notes"), ["sleep 3", CLOSE_NOTE], write(LONG), {"notes": [LONG]}),
    "growth-spur": (("Growth", "Spur"), mark(RIGHT, 4), mark(LEFT, 4), {"Growth " + RIGHT: 4, "Spur " + LEFT: 4}),
    "draw-growth": (("Draw", "Growth"), draw(860, 4), mark(LEFT, 4), {"Growth " + LEFT: 4, "lines": 4}),
    "undo": (("Growth", "Growth"), [*mark(RIGHT, 2), "sleep 2.5", "key ctrl+z"], ["sleep 0.4", *mark(LEFT, 3)],
             {"Growth " + RIGHT: 1, "Growth " + LEFT: 3}),
    "clicks-turn": ((None, None), systems(*MANY), turn(12), {"systems": ["S01", *(one[1:] for one in MANY)]}),
    "systems": ((None, None), systems("IS04", "IS07", "IS09"), ["sleep 0.1", *systems("IS05", "IS08", "IS11")],
                {"systems": ["S01", "S04", "S05", "S07", "S08", "S09", "S11"]}),
    "view-draw": ((None, "Draw"), ['click "Regional"', "sleep 1.2", 'click "Cervical spine"'], draw(860, 4),
                  {"lines": 4, "hidden": [LEFT, RIGHT], "systems": None}),
    "action-turn": ((None, None), [*KNEE, *turn(6)], ["sleep 7", PAUSE, "sleep 1", PAUSE, "sleep 1", PAUSE],
                    {"systems": None, "hidden": None}),
}


def main(build, folder, *words):
    build, folder, words = pathlib.Path(build).resolve(), pathlib.Path(folder).resolve(), list(words)
    line, pupil = 0.0, "desktop"
    while words and words[0] in ("line", "pupil"):
        name, value = words.pop(0), words.pop(0)
        line, pupil = (float(value), pupil) if name == "line" else (line, value)
    shutil.rmtree(folder, ignore_errors=True)
    folder.mkdir(parents=True)
    lesson, short = Together(build, folder, line, pupil), 0
    try:
        for name in words or CASES:
            (teachers, pupils), host, other, expected = CASES[name]
            try:
                lesson.begin({"host": teachers, "pupil": pupils})
            except StepFailed as failure:  # phones have no notes
                print(name, "can't be played:", failure, flush=True)
                continue
            failed = lesson.act(host=host, pupil=other)
            time.sleep(2)
            different = lesson.room.wait_until_same(8)
            made = {who: lesson.made(who) for who in lesson.people}
            expected = {"systems": SKELETON} | expected
            holds = not different and not failed and all(
                one.get(what) == much for one in made.values() for what, much in expected.items() if much is not None)
            short += not holds
            print(name, "holds" if holds else f"FALLS SHORT: expected {expected}", flush=True)
            if not holds:
                for who, one in made.items():
                    print("   ", who, one)
                    lesson.people[who].play(f"shot {folder}/{name}-{who}.png")
                for told in (different + failed)[:4]:
                    print("   ", told[:160], flush=True)
    finally:
        lesson.room.close()
    print(f"{short} of {len(words or CASES)} cases fall short")
    return short > 0


if __name__ == "__main__":
    sys.exit(main(*sys.argv[1:]))
