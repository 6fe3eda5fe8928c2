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
from program import Program, StepFailed

HEADSET = ["--product", "vr_windows", "--screen", "1200x600"]
PEOPLE = {"teacher": HEADSET, "student": HEADSET, "fingers": HEADSET, "desktop": classroom.DESKTOP}
ROOM = "Headset lesson"
AHEAD = "head 0,1.6,0 0,0"
MENU = "head 0,1.6,0 -30,0"  # where the windows are that decide what the model shows
DESK = "head 0,1.6,0 40,-35"  # the room's members

CLOSE = "/Header/I0005"

# What the teacher does, where he looks meanwhile, and how.
STEPS = [
    ("bones come", MENU, ['click "Systems"', "sleep 1", 'click "Skeletal"']),
    ("arteries come, too", MENU, ['click "Arteries"']),
    ("the body rises", AHEAD, ["stick left 0,1", "sleep 0.6", "stick left 0,0"]),
    ("it grows", AHEAD, ["stick left 1,0", "sleep 0.6", "stick left 0,0"]),
    ("it is turned", AHEAD, ["stick right 1,0", "sleep 0.3", "stick right 0,0"]),
    ("a bone is pulled out", AHEAD, ["pull 01710190"]),
    ("arteries go", MENU, ['click "Arteries"']),
    ("a bone is selected", AHEAD, ["click part 01720190"]),
    ("it is faded", AHEAD, ['click "Fade"']),
    ("it is hidden", AHEAD, ['click "Hide"']),
    ("a bone gets a spur", AHEAD, ["click HandPanels/Bar/Tools", 'click "Spur"', "grip 01720210",
                                    f"click ToolWindows/Settings{CLOSE}"]),
    ("a line is drawn", AHEAD, ['click "Draw"', "grip 01720210", f"click ToolWindows/Settings{CLOSE}"]),
    ("the body is taken apart", AHEAD, ['click "Explode"', "click Buttons/I0094", "click Buttons/I0094"]),
    ("it is cut through", AHEAD, [f"click ToolWindows/Explode{CLOSE}", 'click "Dissolve"', "sleep 1", "hand right 0.3,1.6,0.4 0,0,0",
                                  "grip right", "hand right 0.3,0.3,0.4 0,0,0", "grip right 0", f"click ToolWindows/Dissolve{CLOSE}"]),
    ("a piece of the cut hip is pulled out", AHEAD, ["click HandPanels/Bar/Tools", "pull 01510010"]),
]
AFTER_THE_LAST_HAS_COME = [
    ("systems go for a region", MENU, ["click CloseSystems", "sleep 1", 'click "Regional"', "sleep 1", "click Items/01Elbow"]),
    ("a tissue is seen", MENU, [f"click Regional/Window{CLOSE}", "sleep 1", 'click "Microscopic"', "sleep 1",
                                "click Items/MI01001000"]),
    ("bones come again", MENU, [f"click Microscopic/Window{CLOSE}", "sleep 1", 'click "Systems"', "sleep 1",
                                'click "Skeletal"']),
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
    SHARED = ("ModelHolder/", "ModelTools/")  # the body, and marks and lines on it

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

    def create(self, module):
        teacher = self.room.open("teacher")
        teacher.play("click Header/Create", "sleep 1", "click Form/Name", "type " + ROOM, "click Keyboard/Close",
                     "click Modules/" + module)
        self.shot("teacher", "create")
        # Where he looks when it has loaded, the module opens.
        teacher.play("click Create/Form/Create", "sleep 2", "gone LoadingScreen within 120", "sleep 1", DESK,
                     "wait Members/Header within 120")
        self.shot("teacher", "members")
        self.join("student")

    def gather(self):
        self.create("Anatomy")
        desktop = self.room.open("desktop")
        texts = [element["text"] for element in json.loads(desktop.play("list"))]
        self.expect("a desktop doesn't list this room", [text for text in texts if ROOM in text or text == "Join"])
        desktop.quit()
        del self.room.programs["desktop"]

    def join(self, name):
        program = self.room.open(name)
        self.shot(name, "rooms-of-" + name)
        program.play('click "Join"', "sleep 2", "gone LoadingScreen within 120", "sleep 1", DESK,
                     "wait Members/Header within 120", AHEAD)

    def model(self, name):
        return index([mesh for mesh in json.loads(self.room.programs[name].play("meshes"))
                      if mesh["path"].startswith(self.SHARED) and "/Hands/" not in mesh["path"]])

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
        self.expect("a metre away within 0.6 s", [] if abs(way - 1) < 0.05 else [f"{way} m"])
        teacher.play(AHEAD)
        student.play("sleep 1")

    def give_rights(self):
        """For a while."""
        teacher, student = self.room.programs["teacher"], self.room.programs["student"]
        turn = ["stick right 1,0", "sleep 0.5", "stick right 0,0"]
        self.switch("Rights")
        self.expect("with rights a student is seen", [] if len(self.heads("teacher")) == 1 else ["he isn't"])
        before = self.model("teacher")
        student.play(AHEAD, *turn)
        found = self.differences() or ([] if compare(before, self.model("teacher")) else ["it stands still"])
        self.expect("he turns the body", found)
        self.switch("Rights")
        self.expect("and without them no more", [] if not self.heads("teacher") else ["he is"])
        before = self.model("student")
        student.play(*turn, "sleep 1")
        self.expect("nor does he turn it", compare(before, self.model("student")))
        teacher.play(AHEAD)

    def switch(self, toggle):
        """For the student, whose row is the last one."""
        teacher = self.room.programs["teacher"]
        teacher.play(DESK, "sleep 0.5")
        x, y, width, height = max((element["rect"] for element in json.loads(teacher.play("list"))
                                   if element["path"].endswith("Toggles/" + toggle)), key=lambda area: area[1])
        teacher.play(f"click {x + width // 2},{y + height // 2}", "sleep 2")

    def chat(self):
        """With the keyboards in the air, which stay open."""
        lines = [("student", "femur"), ("teacher", "yes"), ("student", "left"), ("teacher", "right")]
        writers = [self.room.programs[name] for name in ("student", "teacher")]
        for writer in writers:
            writer.play(DESK, "click Footer/Message", "sleep 1")
        for name, line in lines:
            self.room.programs[name].play(*(f"click Keyboard/Keys/Key_{letter}" for letter in line), "click Footer/Send",
                                          "sleep 0.5", "click Footer/Send", "sleep 0.5")
        for writer in writers:
            said = [element["text"].split(": ")[1] for element in json.loads(writer.play("list"))
                    if element["path"].endswith("Rows/Message/Text")]
            self.expect(f"{writer.name} reads each line once", [] if said[::-1] == [line for _, line in lines] else said)
            writer.play("click Keyboard/Close", AHEAD)

    def write(self):
        student = self.room.programs["student"]
        student.play(DESK, "click Footer/Message", "type Which bone is this?", "click Keyboard/Close", "click Footer/Send",
                     "sleep 1", AHEAD)
        for name in list(self.room.programs):
            texts = [element["text"] for element in json.loads(self.room.programs[name].play(DESK, "sleep 0.5", "list"))]
            self.expect(f"{name} reads a question", [] if any("Which bone is this?" in text for text in texts) else texts)
        self.shot("student", "chat")

    def work(self, steps):
        self.room.programs["teacher"].play("hand left -0.1,1.35,0.45 0,20,0")  # with the tools before his eyes
        for title, look, script in steps:
            before = self.model("student")
            try:
                for step in script:
                    self.do(look, step)
            except StepFailed as failure:
                self.expect(title, [str(failure)])
                continue
            latest = time.monotonic() + 20
            while not compare(before, self.model("student")) and time.monotonic() < latest:
                time.sleep(0.5)
            found = self.differences() or ([] if compare(before, self.model("student")) else ["nothing changes"])
            self.expect(f"{title}, and all see it", found)
            for name in self.room.programs:
                self.shot(name, f"{title.replace(' ', '-')}-{name}")

    def go_on(self, latest):
        while time.monotonic() < latest:
            self.do(AHEAD, "stick right -1,0"), self.do(AHEAD, "sleep 2"), self.do(AHEAD, "stick right 0,0")
            self.expect("all still agree", self.differences())

    def do(self, look, step):
        teacher = self.room.programs["teacher"]
        verb, _, part = step.partition(" ")
        teacher.play(look)
        if verb not in ("pull", "grip") or not part.isdigit():
            return teacher.play(step, "sleep 0.7", "gone LoadingView")
        teacher.play(f"point right {teacher.place_of(part)}", "sleep 0.5")
        if verb == "grip":  # as tools do
            teacher.play("grip right", "sleep 0.5", "grip right 0", "sleep 0.5")
        else:
            teacher.play("trigger right", "sleep 1", "hand right 0.5,1.3,0.6 0,0,0", "sleep 0.5", "trigger right 0", "sleep 0.5")

    def differences(self, patience=20):
        latest = time.monotonic() + patience
        while True:
            host, *others = (self.model(name) for name in self.room.programs)
            found = [line for other in others for line in compare(host, other)]
            found = found or ([] if host else ["there is no body"])
            if not found or time.monotonic() > latest:
                return found
            time.sleep(0.5)

    def leave(self):
        """By the button below the members."""
        teacher = self.room.programs["teacher"]
        there = "head 0,1.6,0 40,0"  # where he looks, the lobby comes
        teacher.play(DESK, "click Footer/Leave", "sleep 1", 'click "Yes"', "sleep 3", there, 'wait "Rooms" within 60')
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
        lesson.chat()
        lesson.write()
        begin = time.monotonic()
        lesson.work(STEPS[:2])
        lesson.give_rights()
        lesson.work(STEPS[2:])
        lesson.join("fingers")
        lesson.expect("somebody with bare hands comes late and sees the same", lesson.differences())
        lesson.shot("fingers", "late")
        lesson.work(AFTER_THE_LAST_HAS_COME)
        lesson.go_on(begin + 60 * float(dict(zip(words, words[1:])).get("minutes", 0)))
        lesson.leave()
    finally:
        lesson.room.close()
    sys.exit(1 if lesson.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
