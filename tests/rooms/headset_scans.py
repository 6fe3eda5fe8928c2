"""Two people with headsets look at a scan together, talk, and then use ultrasound: both must see the same.

    headset_scans.py BUILD FOLDER
"""
import json
import pathlib
import shutil
import sys
import threading
import time

import made_scan
import sound
from headsets import AHEAD, MENU, Headsets, Lesson

UP, DOWN = "hand left -0.25,1.35,0.3 0,10,0", "hand left -0.3,1,0.2 0,0,0"  # with the tools, and out of the way
READY = "hand right 0.2,1.2,0.1 0,0,0"


def tool(name):
    return [READY, UP, "sleep 1", f"click Panels/Tools/List/Items/{name}", "sleep 1"]


def hold(*places):
    """From one place to the next, with a closed hand."""
    first, *others = (f"hand right {place}" for place in places)
    return [first, "sleep 0.3", "grip right", "sleep 1.5", *(step for place in others for step in (place, "sleep 1")),
            "grip right 0", "sleep 0.5", READY]


SCAN = [
    ("a plane cuts it", [READY, UP, "sleep 1", "click Panels/Bar/Tools", *tool("Slicing")]),
    ("a hand pulls the plane", hold("0.2,1.3,0.1 0,0,0", "0.2,1.15,0.1 0,0,0")),
    ("a box takes its place", [*tool("Slicing"), *tool("Cutoff")]),
    ("a hand pulls the box", hold("0.2,1.3,0.1 0,0,0", "0.2,1.1,0.1 0,0,0")),
    ("a pin is set", [*tool("Cutoff"), *tool("Pins"), *hold("0,1.3,0.55 0,0,0")]),
    ("a distance is measured", [*tool("Distance"), *hold("0,1.3,0.55 0,0,0", "0,1.4,0.55 0,0,0")]),
    ("a line is painted", [*tool("Paint"), *hold("0,1.3,0.55 0,0,0", "0.05,1.35,0.55 0,0,0", "0.05,1.2,0.55 0,0,0")]),
    ("it grows", [*tool("Paint"), DOWN, "stick left 1,0", "sleep 0.5", "stick left 0,0"]),
    ("a hand carries it", [READY, "point right 310,350", "sleep 0.5", "trigger right", "sleep 1.5",
                           "hand right 0.25,1.25,0.1 0,0,0", "sleep 1", "trigger right 0"]),
]
ULTRASOUND = [
    ("the bed rises", ["stick left 0,1", "sleep 0.5", "stick left 0,0"]),
    ("the head rises", ["stick right 0,-1", "sleep 0.5", "stick right 0,0"]),
    ("a hand takes the probe along", hold("0,1.2,0.6 0,-90,0", "0.05,1.15,0.62 0,-90,0")),
]


class Scans(Lesson):
    SHARED = ("DicomModule/DicomContent/", "UltrasoundModule/", "Probe/")

    def show(self, kind):
        """The scan reaches both."""
        teacher = self.room.programs["teacher"]
        slices = self.folder / kind
        made_scan.write(slices, kind)
        teacher.play(DOWN, READY, MENU, 'click "Library"', "sleep 1", "click Library/Import", "sleep 1", "click Path/InputField",
                     "sleep 0.5", "key ctrl+a", f"type {slices}", "key enter", "click Keyboard/Close", "sleep 0.5",
                     "click Buttons/Submit", "sleep 2")
        latest = time.monotonic() + 60
        while time.monotonic() < latest and any("LoadingScreen" in program.play("list")
                                                for program in self.room.programs.values()):
            time.sleep(0.3)
        teacher.play("click Library/Header/I0005", AHEAD, "sleep 1")
        volume = self.meshes("student", "DicomContent/Volume")[0]
        height = volume["to"][1] - volume["from"][1]
        self.expect(f"both see the {kind}, {height:.2f} m high",
                    self.differences() or ([] if 0.2 < height < 1 else ["not at a usable size"]))
        for name in self.room.programs:
            self.shot(name, f"{kind}-{name}")

    def work_at_once(self):
        """Each with his own tool, whatever the other one has in his hand."""
        self.switch("Rights")
        people = [self.room.programs[name] for name in ("teacher", "student")]
        people[1].play(AHEAD, READY, UP, "sleep 1", "click Panels/Bar/Tools")
        along = hold("0,1.3,0.45 0,0,0", *(f"{0.01 * i:.2f},{1.3 + 0.02 * i:.2f},0.45 0,0,0" for i in range(1, 6)))
        for title, tools, added in (("measure", ("Distance", "Distance"), ("DistancePair/Line", 2)),
                                    ("measure and draw", ("Distance", "Paint"), ("Stroke", 1))):
            before = len(self.meshes("student", added[0]))
            for person, tool_of_his in zip(people, tools):
                person.play(AHEAD, *tool(tool_of_his))
            hands = [threading.Thread(target=person.play, args=along) for person in people]
            for hand in hands:
                hand.start()
            for hand in hands:
                hand.join()
            more = len(self.meshes("student", added[0])) - before
            self.expect(f"two {title} at once", self.differences() or ([] if more >= added[1] else [f"only {more} more"]))
            for person, tool_of_his in zip(people, tools):
                self.shot(person.name, f"at-once-{tool_of_his}-{person.name}")
                person.play(*tool(tool_of_his))
        lines = [self.meshes("student", "DistancePair/Line")]
        people[1].play(AHEAD, *tool("Distance"), *along[:-3])
        people[0].play(DOWN)
        lines.append(self.meshes("teacher", "DistancePair/Line"))
        self.switch("Rights")
        people[0].play(AHEAD, "sleep 1")
        lines += [self.meshes(person.name, "DistancePair/Line") for person in people]
        numbers = [len(some) - len(lines[0]) for some in lines]
        people[1].play("grip right 0", READY, DOWN)
        self.expect("of half a distance nothing stays without rights",
                    self.differences() or ([] if numbers == [0, 1, 0, 0] else [str(numbers)]))

    def color(self):
        student = self.room.programs["student"]
        pictures = []
        for steps in ([], [MENU, 'click "Colorize"', "sleep 1", "click Items/Angio", "sleep 2", "click Header/I0005", AHEAD]):
            self.room.programs["teacher"].play(*steps)
            student.play("sleep 2", f"shot {self.folder / 'colors.png'}")
            pictures.append((self.folder / "colors.png").read_bytes())
        self.expect("its colours follow", [] if pictures[0] != pictures[1] else ["the student sees the old ones"])

    def talk(self):
        sound.write_tone(self.room.folder / "student" / "said", 440, 60)
        heard = self.room.folder / "teacher" / "heard"
        begin = sound.end_of(heard)
        self.switch("Voice")
        time.sleep(3)
        middle = sound.end_of(heard)
        self.switch("Voice")
        time.sleep(0.5)
        end = sound.end_of(heard)
        time.sleep(2)
        during = sound.heard(heard, middle - sound.RATE, middle)
        self.expect("nothing is heard of the student before", sound.loud_parts(sound.heard(heard, 0, begin)))
        self.expect("then his voice", [] if abs(sound.frequency(during) - 440) < 5 else [f"{sound.frequency(during)} Hz"])
        self.expect("and nothing once he is muted", sound.loud_parts(sound.heard(heard, end, sound.end_of(heard))))

    def look_inside(self):
        """Whoever picks an organ in the picture tells the other one its name."""
        teacher = self.room.programs["teacher"]
        teacher.play(READY, AHEAD, "click Live/Picture", "sleep 1")
        names = [[element["text"] for element in json.loads(program.play("list")) if element["path"].endswith("Header/Organ")]
                 for program in self.room.programs.values()]
        self.expect(f"both read {' '.join(names[0])}", [] if names[0] == names[1] != ["Point at an organ"] else [str(names)])


def main(build, folder):
    folder = pathlib.Path(folder).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    lesson = Scans(pathlib.Path(build).resolve(), folder)
    try:
        lesson.create("Dicom")
        lesson.talk()
        lesson.show("body")
        lesson.show("chest")
        lesson.work([(title, AHEAD, steps) for title, steps in SCAN])
        lesson.work_at_once()
        lesson.color()
        lesson.join("fingers")
        lesson.expect("somebody with bare hands comes late and sees the same", lesson.differences())
        lesson.room.close()
        lesson.room = Headsets(lesson.room.build, folder / "ultrasound")
        lesson.create("Ultrasound")
        lesson.look_inside()
        lesson.work([(title, AHEAD, steps) for title, steps in ULTRASOUND])
    finally:
        lesson.room.close()
    sys.exit(1 if lesson.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
