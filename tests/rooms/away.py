"""Somebody's line is gone for some seconds, or he leaves and comes back, while others go on. Then all is there that
anybody has done, for all, and nobody's tool, list or text has been taken from him.

    away.py BUILD FOLDER [CASE ...]
"""
import json
import pathlib
import shutil
import sys
import time

import classroom
from relay import Relay

classroom.WINDOWS.update(pupil=classroom.DESKTOP, watcher=classroom.WINDOWS["tablet"])  # the last one without rights
TOOLS = "Menu/Items/I0077"
FEMUR = "01710190"


class Line(Relay):
    """Of one program."""

    def cut(self, seconds):
        self.lose_network(seconds)
        with self.lock:
            pairs = list(self.pairs)
        for pair in pairs:
            self.end(pair)


class School(classroom.Classroom):
    """Everybody has a line of his own."""

    def __init__(self, build, folder):
        super().__init__(build, folder)
        self.lines = {}

    def start(self, name):
        start = self.address.rpartition(":")[0]
        self.lines.setdefault(name, Line(self.relay.service[1]))
        self.address = f"{start}:{self.lines[name].port}"
        return super().start(name)


class Lesson:
    def __init__(self, build, folder):
        self.room, self.faults = School(build, folder), 0
        self.host = self.room.create_room()
        self.pupil = self.room.join("pupil")
        self.room.join("watcher")
        self.room.switch("pupil")
        self.pupil.play("click " + TOOLS, "sleep 1", 'click "Draw"', "sleep 1")

    def expect(self, title, found):
        """No lines are good news."""
        print(f"{title}: {'yes' if not found else 'NO'}", flush=True)
        for line in found[:10]:
            print("      " + line[:300], flush=True)
        self.faults += bool(found)

    def made(self, who):
        """Marks, lines, notes and systems."""
        meshes = [mesh["path"].split("/") for mesh in json.loads(self.room.programs[who].play("meshes"))]
        elements = json.loads(self.room.programs[who].play("list"))
        return {"marks": sum(path[-1] in ("Growth", "Spur", "Pain") for path in meshes),
                "lines": sum(element["path"] == "Line" for element in elements),
                "notes": sorted(e["text"] for e in elements if e["path"].endswith("ScreenNote/Window/Text") and e["text"]),
                "systems": sorted({path[1] for path in meshes if len(path) > 1 and path[1].startswith("S")})}

    def expect_all(self, when, before, lines, systems=()):
        """So much has come since."""
        expected = {**before, "lines": before["lines"] + lines, "systems": sorted({*before["systems"], *systems})}
        self.expect(f"{when}, all see the same", self.room.wait_until_same(30))
        for who in self.room.programs:
            made = self.made(who)
            self.expect(f"and {who} has all of it", [f"{what}: {made[what]} instead of {expected[what]}"
                                                     for what in made if made[what] != expected[what]])


def draw(program, x, y):
    program.play(f"press {x},{y}", f"hover {x + 30},{y + 20}", f"hover {x + 60},{y}", "release")


def pupil_away(lesson, before):
    draw(lesson.pupil, 860, 200)
    lesson.room.lines["pupil"].cut(8)
    lesson.pupil.play("press 860,300", "hover 880,320")  # goes on all the time
    lesson.host.play('click "Arteries"', "sleep 1", f"click part {FEMUR}", 'click "Hide"', "sleep 9")
    lesson.pupil.play("hover 920,300", "release")
    draw(lesson.pupil, 860, 400)
    lesson.expect_all("A pupil's line was gone while he drew", before, lines=3, systems=["S04"])


def host_away(lesson, before):
    lesson.room.lines["host"].cut(8)
    draw(lesson.pupil, 860, 500)
    lesson.host.play('click "Veins"', "sleep 10")
    lesson.expect_all("The host's line was gone", before, lines=1, systems=["S05"])


def enter(program):
    """From the lobby or the module, alone."""
    program.play("sleep 1")
    shown = [element["text"] for element in json.loads(program.play("list"))]
    if "Module" not in shown:
        program.play('click "Network"' if "Network" in shown else 'click "Rooms" within 60')
    program.play('click "Join" within 60', "wait Members/Header within 120")


def host_comes_back(lesson, before):
    lesson.host.play("click MainMenu/Menu/Items/I0015", 'click "Yes"', "sleep 2")
    for member in (lesson.pupil, lesson.room.programs["watcher"]):
        member.play('click "Ok" within 10')  # they are told
    draw(lesson.pupil, 860, 550)
    lesson.host.play('click "Anatomy" within 60', 'click "Nervous" within 120', "sleep 3")  # alone
    enter(lesson.host)
    lesson.room.close_list(lesson.host)
    lesson.expect_all("The host has left and come back", before, lines=1)


def host_begins_anew(lesson, before):
    lesson.host.process.kill()
    time.sleep(2)
    draw(lesson.pupil, 860, 600)
    lesson.host = lesson.room.start("host")
    enter(lesson.host)
    lesson.room.close_list(lesson.host)
    lesson.expect_all("The host's program has begun anew", before, lines=1)


CASES = {case.__name__: case for case in (pupil_away, host_away, host_comes_back, host_begins_anew)}


def main(build, folder, *wanted):
    folder = pathlib.Path(folder).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    folder.mkdir(parents=True)
    lesson = Lesson(pathlib.Path(build).resolve(), folder)
    try:
        for name in wanted or CASES:
            CASES[name](lesson, lesson.made("host"))
            for program in lesson.room.programs.values():
                program.play(f"shot {folder}/{name}-{program.name}.png")
    finally:
        lesson.room.close()
    sys.exit(1 if lesson.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
