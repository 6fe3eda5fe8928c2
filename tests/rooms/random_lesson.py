"""A lesson of random steps, while members are stopped, cut off, slow, or leave: at rest all must show the same.

    random_lesson.py BUILD FOLDER [seed N] [rounds N] [members desktop,tablet,phone] [acting desktop] [steps "STEP; STEP"]
        [file FILE]

Each round is a line of steps, which is printed before it is played. "steps" plays a line again, "file" several. Whoever
is "acting" has rights, and does meanwhile what stands behind a bar in the line: "turn 60 0; line | mark Spur 01720190".
"""
import json
import math
import pathlib
import random
import shutil
import signal
import sys
import threading
import time

from classroom import Classroom
from program import StepFailed
from relay import SlowRelay
from user import User

PATIENCE = 25
MOST_APART = 0.02  # of how far the camera is away

PLAYER = "ActionControls/Window/I0049"

SYSTEMS = ["IS02", "IS03", "IS04", "IS05", "IS07", "IS08", "IS09", "IS10", "IS11", "IS12", "IS13", "IS14", "IS06"]
PARTS_OF = {"IS03": ["03620020", "03720010", "03610020"], "IS04": ["04720010", "04620030"], "IS05": ["05720010", "05620070"],
            "IS07": ["07720010", "07620030"], "IS09": ["09330010"]}
BONES = ["01710190", "01720190", "01620030", "01110010", "01720210", "01710210"]
FOUND = ["humerus|Left humerus", "femur|Right femur", "femoral artery|Left femoral artery", "renal vein|Left renal vein",
         "biceps brachii|Left biceps brachii muscle", "trachea|Trachea", "aortic valve|Aortic valve",
         "testicular artery|Left testicular artery", "radial nerve|Left radial nerve", "ulna|Left ulna"]
TOOLS = ["Hide", "Fade", "Fade others", "Isolate"]
VIEWS = ["I0085", "I0088", "I0089", "I0087", "I0090", "I0086", "I0008"]


def steps_that_belong_together(r):
    def selection():
        name = r.choice(list(PARTS_OF))
        return r.choice([["part " + r.choice(BONES)], ["part " + r.choice(BONES)],
                         ["system " + name, "part " + r.choice(PARTS_OF[name])], ["search " + r.choice(FOUND)]])

    def tool():
        return "tool " + r.choice(TOOLS)

    kinds = [
        (5, lambda: ["system " + r.choice(SYSTEMS)]), (8, lambda: [*selection(), tool()]), (3, selection), (2, lambda: [tool()]),
        (3, lambda: ["gender"]), (3, lambda: ["muscles " + r.choice("+-")]), (1, lambda: ["outline"]), (1, lambda: ["lock"]),
        (2, lambda: ["view " + r.choice(VIEWS)]), (3, lambda: [f"turn {r.randrange(-120, 120)} {r.randrange(-60, 60)}"]),
        (2, lambda: [f"zoom {r.choice([-6, -3, 3, 5])}"]), (2, lambda: [f"cut {r.randrange(600, 800)} {r.randrange(250, 500)}"]),
        (1, lambda: ["uncut"]), (2, lambda: [f"explode {r.randrange(1, 4)}"]), (1, lambda: ["unexplode"]),
        (2, lambda: [f"mark {r.choice(['Growth', 'Spur', 'Pain'])} {r.choice(BONES)}"]), (2, lambda: ["line"]),
        (1, lambda: ["note"]),
        (3, lambda: ["part 01710190", "map " + r.choice(["Landmarks|Greater trochanter", "Attachments|", "Surfaces|"])]),
        (1, lambda: ["part 01710190", "clinical"]),
        (3, lambda: ["regional " + r.choice(["Cervical spine", "Skull, front", "Thoracic cage", "Lower jaw"])]),
        (1, lambda: ["merge"]), (2, lambda: ["topographic " + r.choice(["6/6/IS04", "4/4/IS11", "2/2/IS07", "7/7/IS03"])]),
        (2, lambda: ["action " + r.choice(["Knee|Knee, flexion", "Elbow|Elbow, flexion"])]), (1, lambda: ["diagram"]),
        (2, lambda: ["multi", "part " + r.choice(BONES), "part " + r.choice(BONES), tool(), "multi"]),
        (2, lambda: ["save", *selection(), tool(), "load"]), (2, lambda: ["micro " + r.choice(["MI12001000", "MI01001000"])]),
        (3, lambda: ["reset"]),
    ]
    return r.choices([make for _, make in kinds], [weight for weight, _ in kinds])[0]()


def trouble(r, members):
    who = r.choice(members)
    return r.choices([f"stall {who} {r.uniform(1, 5):.1f}", f"lag {who} {r.uniform(1, 4):.1f}", f"cut-off {who}",
                      f"return {who}", f"slow {who} {r.uniform(0.1, 1):.1f}"], [6, 3, 2, 2, 8])[0]


def random_round(r, members, acting):
    """Who acts stays in the room, and keeps his rights."""
    steps, others = [], [one for one in members if one != acting]
    for _ in range(r.randrange(2, 6)):
        if r.random() < 0.6:
            wrong = trouble(r, members)
            steps += [wrong] if wrong != f"return {acting}" else []
        steps += steps_that_belong_together(r)
        if r.random() < 0.15:
            steps.append(f"pause {r.uniform(0.3, 2):.1f}")
    if others and r.random() < 0.1:
        who = r.choice(others)
        steps += [f"rights {who}", "pause 1", f"by {who} reset", f"rights {who}"]
    if acting:
        steps.append("|")
        for _ in range(r.randrange(2, 6)):
            steps += steps_that_belong_together(r)
    return steps


class SlowClassroom(Classroom):
    """Each program has a way of its own to the service."""

    def __init__(self, build, folder):
        super().__init__(build, folder)
        self.ways = {}

    def start(self, name):
        way = self.ways.setdefault(name, SlowRelay(self.relay.service[1]))
        usual = self.address
        self.address = f"{usual.rpartition(':')[0]}:{way.port}"
        try:
            return super().start(name)
        finally:
            self.address = usual

    def differences(self):
        """An action that nobody has paused moves on for each as soon as it has come."""
        host = User(self.programs["host"])
        if host.is_on(PLAYER):
            host.play("click " + PLAYER, "sleep 0.5")
        return super().differences()


class RandomLesson:
    def __init__(self, build, folder, members, acting):
        self.room, self.folder, self.members, self.acting = SlowClassroom(build, folder), folder, members, acting
        self.users, self.later, self.faults = {}, [], 0
        self.not_returned = []  # lines about those who should have

    def open(self):
        self.users["host"] = User(self.room.create_room())
        for name in self.members:
            self.users[name] = User(self.room.join(name))
        if self.acting:
            self.room.switch(self.acting)

    def do(self, step):
        verb, *words = step.split()
        if verb in ("rights", "return", "by"):  # these need all members
            self.wait_for_members()
        if trouble := getattr(self, "do_" + verb.replace("-", "_"), None):
            trouble(*words)
        else:
            self.users["host"].do(step)

    def do_clean(self):
        """Everybody begins with the same."""
        self.users["host"].clean("")
        if found := self.room.wait_until_same(PATIENCE):
            print("      clean, but different:", found[:3], flush=True)

    def do_by(self, name, *words):
        self.users[name].do(" ".join(words))

    def do_rights(self, name):
        self.room.switch(name)

    # What goes wrong.
    def do_stall(self, name, seconds):
        self.do_stop(name)
        self.start_later(threading.Timer(float(seconds), self.do_go, [name]))

    def do_stop(self, name):
        self.room.programs[name].process.send_signal(signal.SIGSTOP)

    def do_go(self, name):
        self.room.programs[name].process.send_signal(signal.SIGCONT)

    def do_lag(self, name, seconds):
        self.room.ways[name].lag(float(seconds))

    def do_slow(self, name, seconds):
        self.room.ways[name].content_delay = float(seconds)

    def do_cut_off(self, name):
        way = self.room.ways[name]
        for pair in list(way.pairs):
            way.end(pair)

    def do_return(self, name):
        """Leaves the room and enters it again, while the others go on."""
        self.start_later(threading.Thread(target=self.leave_and_return, args=[self.users[name]]))

    def leave_and_return(self, user):
        try:
            user.leave()
            texts = [one["text"] for one in user.elements()]
            if "Join" not in texts:
                user.play('click "Network"' if "Network" in texts else 'click "Rooms" within 60')
            user.play('click "Join" within 60', "wait Members/Header within 60")
            self.room.close_list(user.program)
        except StepFailed as failure:
            self.not_returned.append(f"return: {failure}")

    def start_later(self, thread):
        thread.start()
        self.later.append(thread)

    def wait_for_members(self):
        for thread in self.later:
            thread.join()
        self.later = []

    # Whether all see the same.
    def play(self, steps, title):
        print(f"{title}: {'; '.join(steps).replace('; |; ', ' | ')}", flush=True)
        begin = time.monotonic()
        bar = steps.index("|") if "|" in steps else len(steps)
        beside = threading.Thread(target=self.do_all, args=[steps[bar + 1:], lambda step: self.do_by(self.acting, step)])
        beside.start()
        self.do_all(steps[:bar], self.do)
        beside.join()
        self.wait_for_members()
        for way in self.room.ways.values():
            way.content_delay = 0
        middle = time.monotonic()
        found = self.take_not_returned() + (self.room.wait_until_same(PATIENCE) or self.differing_windows() or self.differing_views())
        print(f"   {'same' if not found else f'{len(found)} DIFFERENCES'} "
              f"({middle - begin:.0f} + {time.monotonic() - middle:.0f} s)", flush=True)
        for line in found[:8]:
            print("      " + line[:170], flush=True)
        if found:
            self.faults += 1
            for name, program in self.room.programs.items():
                program.play(f"shot {self.folder / title.replace(' ', '-')}-{name}.png")
            self.begin_anew()

    def begin_anew(self):
        """So that the next round isn't blamed for this one."""
        try:
            for name in self.members:  # one by one, so that the host's list keeps its order
                self.do_return(name)
                self.wait_for_members()
            found = self.take_not_returned() + (self.room.wait_until_same(PATIENCE) or self.differing_windows())
            if self.acting:
                self.room.switch(self.acting)
            print(f"   after they have entered again: {'same' if not found else 'STILL ' + str(found[:3])[:300]}", flush=True)
        except StepFailed as failure:
            print("   they can't enter again:", failure, flush=True)

    @staticmethod
    def do_all(steps, do):
        for step in steps:
            try:
                do(step)
            except (StepFailed, IndexError) as failure:
                print(f"      not done: {str(failure)[:110]}", flush=True)

    def take_not_returned(self):
        lines, self.not_returned = self.not_returned, []
        return lines

    def differing_windows(self):
        """Of host and member with the same kind of screen."""
        return self.ask_for_a_while(compare_windows)

    def differing_views(self):
        """Windows leave room for the model elsewhere on each screen, but all see it from the same place."""
        return [f"{name}, view: {line}" for name in self.members for line in self.ask_for_a_while(compare_views, name)]

    def ask_for_a_while(self, compare, name="desktop"):
        host, other = self.users["host"], self.users.get(name)
        latest = time.monotonic() + 6
        while other:
            found = compare(host, other)
            if not found or time.monotonic() > latest:
                return found
            time.sleep(0.5)
        return []


def shown_by(user):
    names = ("PartTools/", "Menu/Items/", "Clinical", "ScreenNote", "SelectedList", "Cadaver")
    # What each user opens for himself, and how much room that leaves.
    own = ("I0077", "I0022", "I0023", "I0003", "I0007", "Line", "Bar")
    return {(one["path"], one["text"], one["on"]) for one in user.elements()
            if any(name in one["path"] for name in names) and not one["path"].endswith(own) and "Surface" not in one["path"]
            and (one["on"] or "/Regions/" not in one["path"])}  # a window may cover the others


def compare_windows(host, other):
    expected, seen = shown_by(host), shown_by(other)
    return [f"desktop, window: {'lacks' if one in expected else 'has'} {one}" for one in sorted(expected ^ seen)]


def compare_views(host, other):
    expected, seen = (json.loads(user.program.play("free")) for user in (host, other))
    if not expected or not seen:
        return []
    eyes = [tuple(view["eye"][axis] for axis in "xyz") for view in (expected, seen)]
    apart = math.dist(*eyes)
    return [f"from {eyes[1]} instead of {eyes[0]}"] if apart > MOST_APART * eyes[0][2] else []


def main(build, folder, *words):
    signal.signal(signal.SIGTERM, lambda *_: sys.exit(2))
    options = dict(zip(words[::2], words[1::2]))
    folder = pathlib.Path(folder).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    members = options.get("members", "desktop,tablet").split(",")
    lines = [options["steps"]] if "steps" in options else []
    if "file" in options:
        lines = [line for line in pathlib.Path(options["file"]).read_text().splitlines() if line.strip()]
    r = random.Random(int(options.get("seed", 1)))
    acting = options.get("acting")
    rounds = [line.replace(" | ", "; |; ").split("; ") for line in lines] or \
             [random_round(r, members, acting) for _ in range(int(options.get("rounds", 10)))]
    lesson = RandomLesson(pathlib.Path(build).resolve(), folder, members, acting)
    try:
        lesson.open()
        print("All are there", flush=True)
        for number, steps in enumerate(rounds, 1):
            lesson.play(steps, f"round {number}")
    finally:
        for name in lesson.room.programs:
            lesson.do_go(name)
        lesson.room.close()
    print(lesson.faults, "rounds with differences")
    sys.exit(1 if lesson.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
