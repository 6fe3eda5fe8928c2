"""Somebody's line is gone for some seconds, or the host leaves and comes back, while others go on. Then all is there that
anybody has done, for all, and nobody's tool, list or text has been taken from him.

    away.py BUILD FOLDER [CASE ...]
    away.py BUILD FOLDER random MINUTES [SEED]

"random" goes on by chance: lines are gone, programs sleep or begin anew, and everybody draws meanwhile.
"""
import json
import pathlib
import random
import shutil
import signal
import sys
import time

import classroom
from relay import Relay
from program import StepFailed
from together import RESET, TOOLS, RIGHT, Together, slowly, write
from user import User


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
        self.lines.setdefault(name, Line(self.relay.service[1]))
        self.address = f"{self.address.rpartition(':')[0]}:{self.lines[name].port}"
        return super().start(name)


class Away(Together):
    def __init__(self, build, folder):
        classroom.WINDOWS |= {"pupil": classroom.DESKTOP, "watcher": classroom.WINDOWS["tablet"]}  # who has no rights
        self.room, self.faults = School(build, folder), 0
        self.host = self.room.create_room()
        self.pupil = self.room.join("pupil")
        self.watcher = self.room.join("watcher")
        self.room.switch("pupil")
        self.people = self.room.programs
        self.pupil.play("click " + TOOLS, "sleep 1", 'click "Draw"', "sleep 1")

    def expect(self, title, found):
        """No lines are good news."""
        print(f"{title}: {'yes' if not found else 'NO'}", flush=True)
        for line in found[:10]:
            print("      " + line[:300], flush=True)
        self.faults += bool(found)

    def expect_all(self, when, before, lines=0, **news):
        """All that there was, and what has come since."""
        expected = before | ({"lines": before.get("lines", 0) + lines} if lines else {}) | news
        self.expect(f"{when}, all see the same", self.room.wait_until_same(30))
        latest = time.monotonic() + 20
        for who in self.people:
            while (made := self.made(who)) != expected and time.monotonic() < latest:
                time.sleep(1)  # who has slept catches up
            self.expect(f"and {who} has all of it", [f"{what}: {made.get(what)} instead of {expected.get(what)}"
                                                     for what in made | expected if made.get(what) != expected.get(what)])


def play(person, *steps):
    for step in steps:
        step(person) if callable(step) else person.play(step)


def windows(person):
    """All that stands in them, and where."""
    return [json.dumps([element["path"], element["text"], element["on"], element["rect"]])
            for element in json.loads(person.play("list")) if element["path"] != "Line"]


def pupil_draws(lesson, before):
    play(lesson.pupil, slowly(760, 300, 60, 20))  # not on the note
    lesson.room.lines["pupil"].cut(8)
    lesson.pupil.play("press 760,660", "hover 780,680")  # goes on all the time
    lesson.host.play('click "Arteries"', "sleep 1", "click part " + RIGHT, 'click "Hide"', "sleep 9")
    lesson.pupil.play("hover 820,660", "release")
    play(lesson.pupil, slowly(760, 400, 60, 20))
    lesson.expect_all("A pupil's line was gone while he drew", before, lines=3, hidden=[RIGHT],
                      systems=sorted({*before["systems"], "S04"}))


def pupil_holds_a_line(lesson, before):
    lesson.pupil.play("press 760,660", "hover 780,680", "sleep 1")
    lesson.room.lines["pupil"].cut(3)
    lesson.pupil.play("hover 800,680", "sleep 6", "hover 820,660", "release")
    lesson.expect_all("A pupil's line was gone in the middle of what he drew", before, lines=1)


def pupil_writes(lesson, before):
    lesson.pupil.play('click "Notes"', "sleep 1")
    play(lesson.pupil, *write("the_longest"))
    lesson.room.lines["pupil"].cut(6)
    lesson.host.play('click "Joints"')
    for word in ("_bone", "_of", "_the", "_body"):
        lesson.pupil.play("type " + word, "sleep 3")
    lesson.expect_all("A pupil's line was gone while he wrote", before, notes=["the_longest_bone_of_the_body"],
                      systems=sorted({*before["systems"], "S02"}))


def pupil_reads(lesson, before):
    """He has scrolled in a list."""
    lesson.host.play('click "Regional"', "sleep 3")
    for x in (1180, 1100, 1000):
        lesson.pupil.play(f"hover {x},400", "wheel -3")
    lesson.pupil.play("sleep 1")
    seen = windows(lesson.pupil)
    lesson.room.lines["pupil"].cut(5)
    lesson.host.play('click "Regional"', 'click "Regional"', "sleep 12")
    now = windows(lesson.pupil)
    lesson.expect("Who only reads while his line is gone sees it as before",
                  [f"lacks {one}" for one in seen if one not in now] + [f"has {one}" for one in now if one not in seen])
    lesson.host.play('click "Systems"', "sleep 1")
    lesson.expect_all("His line is back", before)


def host_away(lesson, before):
    lesson.room.lines["host"].cut(8)
    play(lesson.pupil, slowly(760, 500, 60, 20))
    lesson.host.play('click "Veins"', "sleep 10")
    lesson.expect_all("The host's line was gone", before, lines=1, systems=sorted({*before["systems"], "S05"}))


def host_has_acted_alone(lesson, before):
    """So nothing has told his program what of that the others have."""
    lesson.host.play('click "Arteries"', "sleep 1", 'click "Nervous"', "sleep 1", "click " + RESET, "sleep 4")
    lesson.room.lines["host"].cut(3)
    play(lesson.pupil, slowly(760, 350, 60, 20), "sleep 0.5", slowly(760, 450, 60, 20))
    lesson.expect_all("The host had acted alone before his line was gone", {"lines": 2, "systems": ["S01"]})


def host_opens_a_scene(lesson, before):
    lesson.host.play('click "Arteries"', "sleep 2")
    saved = lesson.made("host")
    User(lesson.host).do("save")
    lesson.room.lines["host"].cut(3)
    play(lesson.pupil, slowly(760, 250, 60, 20))
    lesson.host.play("sleep 12", 'click "Veins"', "sleep 1", "click Menu/Items/I0022 within 9", "click Items/S1 within 5", "sleep 3")
    lesson.expect_all("The host opens a scene after his line was gone", saved)
    lesson.host.play('click "Veins"', "sleep 2")
    lesson.room.lines["host"].cut(9)
    lesson.host.play("sleep 1", "click Menu/Items/I0022 within 9", "click Items/S1 within 5")
    play(lesson.pupil, slowly(760, 420, 60, 20))
    time.sleep(20)
    lesson.expect_all("He opens one while it is gone", saved, lines=1)


def service_begins_anew(lesson, before):
    """It knows nothing of what was done before."""
    lesson.host.play("click " + RESET, "sleep 4")
    lesson.room.kill_service()
    lesson.room.lines["host"].lose_network(6)
    lesson.room.begin_service()
    time.sleep(25)
    play(lesson.pupil, slowly(760, 350, 60, 20), "sleep 0.5", slowly(760, 450, 60, 20))
    time.sleep(12)
    lesson.expect_all("The service has begun anew", {"lines": 2, "systems": ["S01"]})


def enter(person):
    """From the lobby or the module."""
    person.play("sleep 1")
    shown = [element["text"] for element in json.loads(person.play("list"))]
    if "Module" not in shown:
        person.play('click "Network"' if "Network" in shown else 'click "Rooms" within 60')
    person.play('click "Join" within 60', "wait Members/Header within 120")
    classroom.Classroom.close_list(person)


def host_comes_back(lesson, before):
    lesson.host.play("click MainMenu/Menu/Items/I0015", 'click "Yes"', "sleep 2")
    lesson.watcher.play('click "Ok" within 10')  # who can't go on is told
    play(lesson.pupil, slowly(760, 550, 60, 20))
    lesson.host.play('click "Anatomy" within 60', 'click "Nervous" within 120', "sleep 3")  # alone
    enter(lesson.host)
    lesson.expect_all("The host has left and come back", before, lines=1)


def host_begins_anew(lesson, before):
    lesson.host.process.kill()
    time.sleep(2)
    play(lesson.pupil, slowly(760, 600, 60, 20))
    lesson.host = lesson.room.start("host")
    enter(lesson.host)
    lesson.host.play('click "Nervous"')  # at once
    lesson.expect_all("The host's program has begun anew", before, lines=1, systems=sorted({*before["systems"], "S07"}))


def all_but_one_sleep(lesson, before):
    """While the host's program begins anew."""
    for name in ("desktop", "phone"):
        lesson.room.join(name)
    lesson.host.process.kill()
    sleeping = [lesson.people[name].process for name in ("pupil", "watcher", "desktop")]
    for process in sleeping:
        process.send_signal(signal.SIGSTOP)
    try:
        lesson.host = lesson.room.start("host")
        enter(lesson.host)
        time.sleep(20)
    finally:
        for process in sleeping:
            process.send_signal(signal.SIGCONT)
    lesson.expect_all("All but one were asleep when the host's program began anew", before)


def take_brush(person):
    User(person).reveal(TOOLS)
    person.play("sleep 2", "click " + TOOLS, 'click "Draw" within 5', "sleep 1")


def play_by_chance(lesson, minutes, seed):
    """Counts what has been drawn, since all may also have lost it alike."""
    r, latest, number = random.Random(seed), time.monotonic() + 60 * minutes, 0
    take_brush(lesson.host)

    def draw(name, expected):
        for _ in range(r.randrange(4)):
            play(lesson.people[name], slowly(760, r.randrange(240, 500), 60, 20), f"sleep {r.uniform(0, 1):.1f}")
            expected.append(name)

    while time.monotonic() < latest:
        number += 1
        if number % 8 == 0:
            lesson.host.play("click " + RESET, "sleep 3")
            take_brush(lesson.host)
        before, drawn = lesson.made("host"), []
        who, trouble = r.choice(["host", "host", "pupil", "watcher"]), r.choice(["cut", "cut", "sleep", "anew", "leave"])
        trouble = "anew" if (who, trouble) == ("pupil", "leave") else trouble  # he keeps his rights
        seconds, program = r.uniform(0.5, 9), lesson.people[who]
        title = f"{number}: {who}, {trouble} for {seconds:.1f} s"
        if trouble == "cut":
            lesson.room.lines[who].cut(seconds)
        elif trouble == "sleep":
            program.process.send_signal(signal.SIGSTOP)
        elif trouble == "anew":
            program.process.kill()
        else:
            program.play("click MainMenu/Menu/Items/I0015", 'click "Yes"', "sleep 1")
        for name in ("host", "pupil"):
            if name != who or trouble == "cut":
                draw(name, drawn)
        time.sleep(seconds)
        if trouble == "sleep":
            program.process.send_signal(signal.SIGCONT)
        elif trouble == "anew":
            program = lesson.room.start(who)
        if trouble in ("anew", "leave"):
            enter(program)
            for other in lesson.people.values():
                if any(element["text"] == "Ok" for element in json.loads(other.play("list"))):
                    other.play('click "Ok" within 2')  # he was told that the host had left
        lesson.host, lesson.pupil = lesson.people["host"], lesson.people["pupil"]
        if trouble in ("anew", "leave") and who != "watcher":
            take_brush(lesson.people[who])
        draw("host", drawn)
        lesson.expect_all(title, before, lines=len(drawn))


CASES = {case.__name__: case for case in (
    pupil_writes, pupil_draws, pupil_holds_a_line, pupil_reads, host_away, host_has_acted_alone, host_opens_a_scene,
    service_begins_anew, host_comes_back, host_begins_anew, all_but_one_sleep)}


def main(build, folder, *wanted):
    folder = pathlib.Path(folder).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    folder.mkdir(parents=True)
    lesson = Away(pathlib.Path(build).resolve(), folder)
    try:
        if "random" in wanted:
            play_by_chance(lesson, float(wanted[1]), int((*wanted, 1)[2]))
            wanted = ["pupil_reads"]
        for name in wanted or CASES:
            CASES[name](lesson, lesson.made("host"))
            for person in lesson.people.values():
                person.play(f"shot {folder}/{name}-{person.name}.png")
    except StepFailed:
        for person in lesson.people.values():
            person.play(f"shot {folder}/failed-{person.name}.png")
        raise
    finally:
        lesson.room.close()
    sys.exit(1 if lesson.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
