"""A lesson with three headsets, one of them worn by somebody with bare hands: who is seen where, and whether all show
the same body.

    headsets.py BUILD FOLDER [minutes N]
"""
import json
import pathlib
import shutil
import sys
import time

import classroom
from classroom import Classroom, compare, index, sound_in
from program import Program

HEADSET = ["--product", "vr_windows", "--screen", "1200x600"]
PEOPLE = {"teacher": HEADSET, "student": HEADSET, "fingers": HEADSET, "desktop": classroom.DESKTOP}
ROOM = "Headset lesson"
AHEAD = "head 0,1.6,0 0,0"
MENU = "head 0,1.6,0 -30,0"  # where the windows are that decide what the model shows
DESK = "head 0,1.6,0 40,-35"  # the room's members
BODY = "ModelHolder/"

# What the teacher does, where he looks meanwhile, and how.
STEPS = [
    ("bones come", MENU, ['click "Systems"', "sleep 1", 'click "Skeletal"']),
    ("arteries come, too", MENU, ['click "Arteries"']),
    ("the body rises", AHEAD, ["stick left 0,1", "sleep 0.6", "stick left 0,0"]),
    ("it grows", AHEAD, ["stick left 1,0", "sleep 0.6", "stick left 0,0"]),
    ("it is turned", AHEAD, ["stick right 1,0", "sleep 1", "stick right 0,0"]),
    ("a bone is pulled out", AHEAD, ["pull 01710190"]),
    ("arteries go", MENU, ['click "Arteries"']),
]


class Headsets(Classroom):
    def open(self, name):
        data = self.folder / name
        program = Program(self.build / "vitrane", name, data, self.address, PEOPLE[name], sound_in(data))
        self.programs[name] = program
        if PEOPLE[name] != HEADSET:
            return self.sign_in(program, name, [])
        program.play('wait "Sign in" within 120', AHEAD, "hand right 0.2,1.2,0.3 0,0,0", "hand left -0.2,1.2,0.3 0,0,0")
        if name == "fingers":
            program.play("fingers open")
        return self.sign_in(program, name, ["click Keyboard/Close"])

    def sign_in(self, program, name, after_typing):
        program.play('wait "Sign in" within 120', "click EmailField", f"type {name}@school.org", *after_typing,
                     "click PasswordField", "type a secret", *after_typing, 'click "Sign in"', 'click "Ok"', 'click "Sign in"',
                     'click "Rooms" within 120', "sleep 3")
        return program


class Lesson:
    def __init__(self, build, folder):
        self.room, self.folder, self.faults = Headsets(build, folder), folder, 0

    def expect(self, title, found):
        """`found` lists what is wrong."""
        print(f"{title}: {'yes' if not found else 'NO'}", flush=True)
        for line in found[:8]:
            print("      " + line[:300], flush=True)
        self.faults += bool(found)

    def shot(self, name, title):
        self.room.programs[name].play(f"shot {self.folder / title}.png")

    def gather(self):
        teacher = self.room.open("teacher")
        teacher.play("click Header/Create", "sleep 1", "click Form/Name", "type " + ROOM, "click Keyboard/Close")
        self.shot("teacher", "create")
        teacher.play("click Create/Form/Create", "sleep 2", DESK, "wait Members/Header within 120")
        self.shot("teacher", "members")
        for name in ("student", "fingers"):
            program = self.room.open(name)
            self.shot(name, "rooms-of-" + name)
            program.play('click "Join"', "sleep 2", DESK, "wait Members/Header within 120", AHEAD)
        desktop = self.room.open("desktop")
        texts = [element["text"] for element in json.loads(desktop.play("list"))]
        self.expect("a desktop doesn't list this room", [text for text in texts if ROOM in text or text == "Join"])
        desktop.quit()
        del self.room.programs["desktop"]

    def meshes(self, name, part):
        return [mesh for mesh in json.loads(self.room.programs[name].play("meshes")) if part in mesh["path"]]

    def heads(self, name):
        """Middles of the faces that this one sees."""
        faces = [mesh for mesh in self.meshes(name, "Avatar_") if mesh["path"].endswith("/Face")]
        return [[(a + b) / 2 for a, b in zip(face["from"], face["to"])] for face in faces]

    def watch_the_teacher(self):
        """He takes a step of a metre to the side."""
        teacher, student = self.room.programs["teacher"], self.room.programs["student"]
        teacher.play(AHEAD, "sleep 1")
        before = self.heads("student")
        self.expect("the teacher's head is seen, and no other", [] if len(before) == 1 else [str(before)])
        for side, yaw in (("left", -67), ("right", 67)):
            student.play(f"head 0,1.6,0 {yaw},0", "sleep 0.5")
            self.shot("student", "teacher-at-the-" + side)
        student.play(AHEAD)
        teacher.play("head 1,1.6,0 0,0")
        begin, places = time.monotonic(), before
        while time.monotonic() < begin + 0.6:
            places = places + self.heads("student")
        way = distance(before[0], places[-1])
        self.expect("a metre away within 0.6 s", [] if abs(way - 1) < 0.02 else [f"{way} m"])
        teacher.play(AHEAD)
        student.play("sleep 1")

    def give_rights(self):
        teacher = self.room.programs["teacher"]
        teacher.play(DESK, "sleep 0.5")
        switch = [element["rect"] for element in json.loads(teacher.play("list"))
                  if element["path"].endswith("Toggles/Rights")][0]
        click = f"click {switch[0] + switch[2] // 2},{switch[1] + switch[3] // 2}"
        teacher.play(click, "sleep 2")
        self.expect("with rights a student is seen", [] if len(self.heads("teacher")) == 1 else ["he isn't"])
        teacher.play(click, "sleep 2")
        self.expect("and without them no more", [] if not self.heads("teacher") else ["he is"])
        teacher.play(AHEAD)

    def write(self):
        """With the keyboard in the air."""
        student = self.room.programs["student"]
        student.play(DESK, "click Footer/Message", "type Which bone is this?", "click Keyboard/Close", "click Footer/Send",
                     "sleep 1", AHEAD)
        for name in self.room.programs:
            texts = [element["text"] for element in json.loads(self.room.programs[name].play(DESK, "sleep 0.5", "list"))]
            self.expect(f"{name} reads a question", [] if any("Which bone is this?" in text for text in texts) else texts)
        self.shot("fingers", "chat")

    def work(self, minutes):
        latest = time.monotonic() + 60 * minutes
        seen = {}
        for number, (title, look, steps) in enumerate(STEPS, 1):
            for step in steps:
                self.do(look, step)
            latest = time.monotonic() + 20
            while not compare(seen, index(self.meshes("student", BODY))) and time.monotonic() < latest:
                time.sleep(0.5)
            found = self.differences()
            before, seen = seen, index(self.meshes("student", BODY))
            self.expect(f"{number:2} {title}, and all see it", found or ([] if compare(before, seen) else ["nothing changes"]))
        while time.monotonic() < latest:
            self.do(AHEAD, "stick right -1,0"), self.do(AHEAD, "sleep 2"), self.do(AHEAD, "stick right 0,0")
            self.expect("all still agree", self.differences())

    def do(self, look, step):
        teacher = self.room.programs["teacher"]
        verb, _, part = step.partition(" ")
        if verb != "pull":
            return teacher.play(look, step)
        teacher.play(look, f"point right {self.place_of(part)}", "sleep 0.5", "grip right", "sleep 0.5", "hand right 0.5,1.3,0.6 0,0,0",
                     "sleep 0.5", "grip right 0")

    def place_of(self, part):
        return self.room.programs["teacher"].place_of(part)

    def differences(self, patience=20):
        latest = time.monotonic() + patience
        while True:
            host, *others = (index(self.meshes(name, BODY)) for name in self.room.programs)
            found = [line for other in others for line in compare(host, other)]
            found = found or ([] if host else ["there is no body"])
            if not found or time.monotonic() > latest:
                return found
            time.sleep(0.5)

    def leave(self):
        """By the button below the members."""
        teacher = self.room.programs["teacher"]
        teacher.play(DESK, "click Footer/Leave", "sleep 1", 'click "Yes"', "sleep 3", AHEAD, 'wait "Rooms" within 60')
        for name in ("student", "fingers"):
            self.expect(f"the teacher has left, and {name} sees nobody", [str(head) for head in self.heads(name)])


def distance(one, other):
    return sum((a - b) ** 2 for a, b in zip(one, other)) ** 0.5


def main(build, folder, *words):
    folder = pathlib.Path(folder).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    lesson = Lesson(pathlib.Path(build).resolve(), folder)
    try:
        lesson.gather()
        lesson.watch_the_teacher()
        lesson.give_rights()
        lesson.write()
        lesson.work(float(dict(zip(words, words[1:])).get("minutes", 0)))
        lesson.leave()
    finally:
        lesson.room.close()
    sys.exit(1 if lesson.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
