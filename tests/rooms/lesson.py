"""A lesson of thirty steps: after each of them everybody shows the same.

    lesson.py BUILD FOLDER [cut PERCENT] [seed N] [first N]

"cut" breaks so many of all connections with each step, at any moment. "first" ends after so many steps.
"""
import pathlib
import random
import shutil
import sys
import time

from classroom import Classroom
from program import StepFailed

# What is done, by whom, and how.
STEPS = [
    ("a system comes", "host", ['click "Arteries"']),
    ("muscles of another depth", "host", ['click "Muscular"', "click Levels/I0094", "click Levels/I0094"]),
    ("systems go", "host", ['click "Muscular"', 'click "Arteries"']),
    ("the other sex", "host", ['click "Male"', 'click "Urinary"']),
    ("a part is clicked", "host", ["click part 01720190"]),
    ("a part is hidden", "host", ['click "Hide"']),
    ("a part is found", "host", ["click Search/InputField", "type humerus", 'click "Left humerus"']),
    ("a part is faded", "host", ['click "Fade"']),
    ("all others are faded", "host", ['click "Fade"', 'click "Fade others"']),
    ("the model is turned", "host", ['click "Fade others"', "drag 760,600 to 860,570"]),
    ("it comes closer", "host", ["hover 640,400", "wheel 5"]),
    ("a part is alone", "host", ['click "Isolate"']),
    ("it is seen from the left", "host", ['click "Isolate"', 'click "Views"', "click Viewport/Buttons/I0088"]),
    ("the model is taken apart", "host", ["click Viewport/Buttons/I0085", 'click "Views"', 'click "Tools"',
                                           'click "Explode"', "click Explode/Values/Value/Buttons/I0094",
                                           "click Explode/Values/Value/Buttons/I0094"]),
    ("it is cut through", "host", ["click Explode/Header/I0056", "click Explode/Header/I0120", 'click "Dissolve"',
                                    "sleep 1", "drag 700,300 to 940,330", 'click "Dissolve"']),
    ("a bone gets marks", "host", ['click "Growth"', "click part 01710190", 'click "Growth"', 'click "Spur"',
                                    "click part 01710190", 'click "Spur"']),
    ("a line is drawn", "host", ['click "Draw"', "drag 750,560 to 790,600", 'click "Draw"']),
    ("a note is written", "host", ['click "Notes"', "click ScreenNote/Window/Text", "type Look here"]),
    ("all begins anew", "host", ['click "Reset"']),
    ("a bone has regions", "host", ["click part 01710190", 'click "Landmarks"', 'click "Greater trochanter"']),
    ("clinical notes are read", "host", ['click "Landmarks"', 'click "Clinical"', 'click "Fracture"']),
    ("a view of a region", "host", ['click "Regional"', 'click "Cervical spine"']),
    ("regions have systems", "host", ['click "Topographic"', "click Regions/6/6/IS04"]),
    ("a movement is shown", "host", ['click "Actions"', 'click "Knee"', 'click "Knee, flexion"', "sleep 2",
                                      "click ActionControls/Window/I0049"]),
    ("the diagram unfolds", "host", ['click "Diagram"', 'click "Skeletal system"', 'click "Bones of the head"']),
    ("several parts are selected", "host", ['click "Systems"', 'click "Reset"', 'click "Tools"',
                                             'click "Multi-selection"', "sleep 1", "click part 01710190",
                                             "click part 01720190", 'click "Left femur"', 'click "Hide"']),
    ("a scene is loaded", "host", ['click "Scenes"', 'click "Save"', "click Body/InputField", "type Femora",
                                    'click "OK"', "wait Items/Femora", 'click "Reset"', "sleep 1",
                                    'click "Scenes"', "click Items/Femora", "gone Items/Femora"]),
    ("a student gets rights and selects", "tablet", ["rights", 'click "Reset"', "click part 01710210"]),
    ("he turns the model", "tablet", ["drag 700,300 to 800,300"]),
    ("the teacher takes the rights back", "host", ["take rights", 'click "Reset"']),
]
LATE = 12  # the last one comes before this step
PATIENCE = 30  # seconds until all have followed, also after a cut


class Lesson:
    def __init__(self, build, folder, percent_cut):
        self.room, self.folder, self.percent_cut = Classroom(build, folder), folder, percent_cut
        self.faults, self.seen = 0, None

    def play(self, steps):
        self.room.create_room()
        for name in ("desktop", "tablet", "phone"):
            self.room.join(name)
        self.check(0, "all are there")
        for number, (title, who, script) in enumerate(steps, 1):
            if number == LATE:
                self.room.join("late desktop")
                self.seen = None
                self.check(number, "somebody comes late")
            self.room.relay.cut_some(self.percent_cut / 100, 4)
            try:
                self.do(who, script)
            except StepFailed as failure:
                self.tell(number, title, [str(failure)])
            else:
                self.check(number, title)

    def do(self, who, script):
        for step in script:
            if step == "rights" or step == "take rights":
                self.room.switch("tablet")
            else:
                self.room.programs[who].play(step)

    def check(self, number, title):
        begin = time.monotonic()
        found = self.room.wait_until_same(PATIENCE) or self.room.wait_for_equal_pictures(self.folder, PATIENCE)
        found = found or self.look_for_change(number)
        self.tell(number, f"{title} ({time.monotonic() - begin:.1f} s)", found)

    def look_for_change(self, number):
        """A step without any effect would prove nothing."""
        picture = self.folder / f"step-{number}.png"
        self.room.programs["desktop"].play(f"shot {picture}")
        before, self.seen = self.seen, picture.read_bytes()
        return ["the members see nothing of it"] if before == self.seen else []

    def tell(self, number, title, found):
        print(f"{number:2} {title}: {'all the same' if not found else f'{len(found)} differences'}", flush=True)
        for line in found[:10]:
            print("      " + line[:300], flush=True)
        self.faults += bool(found)


def main(build, folder, *words):
    options = dict(zip(words, words[1:]))
    seed = int(options.get("seed", random.randrange(1000)))
    random.seed(seed)
    folder = pathlib.Path(folder).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    lesson = Lesson(pathlib.Path(build).resolve(), folder, float(options.get("cut", 0)))
    try:
        lesson.play(STEPS[:int(options.get("first", len(STEPS)))])
    finally:
        lesson.room.close()
    if lesson.percent_cut:
        print(f"{lesson.room.relay.cuts} connections were cut (seed {seed})")
    sys.exit(1 if lesson.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
