"""What a user does in the anatomy module, in short words: `system IS04`, `part 01710190`, `tool Hide`."""
import json
import time

from program import StepFailed

TOOLS, SCENES, VIEWS, RESET = ("Menu/Items/" + end for end in ("I0077", "I0022", "I0023", "I0055"))
SYSTEMS, REGIONAL, TOPOGRAPHIC, MICROSCOPIC, ACTIONS, DIAGRAM = (
    "Menu/Items/" + end for end in ("I0003", "I0007", "I0009", "I0041", "I0001", "I0010"))
MODEL = "700,400"


class User:
    """Of a program on a desktop."""

    def __init__(self, program):
        self.program, self.scenes = program, 0

    def do(self, step):
        verb, _, rest = step.partition(" ")
        getattr(self, verb)(rest)

    def play(self, *steps):
        self.program.play(*steps)

    def raw(self, step):
        """As the program takes it."""
        self.play(step)

    def pause(self, seconds):
        time.sleep(float(seconds))

    def elements(self):
        return json.loads(self.program.play("list"))

    def is_on(self, path, text=None):
        return any(one["on"] for one in self.elements() if one["path"].endswith(path) and text in (None, one["text"]))

    def reveal(self, wanted, row="Menu/Scroll/Items/I"):
        """By the end of its path, or its text: phones have menus and tools in rows, which one pushes aside."""
        for way in 6 * [-220] + 7 * [220]:
            elements = self.elements()
            places = [one["rect"] for one in elements if row in one["path"]]
            if not places or any(one["path"].endswith(wanted) or one["text"] == wanted for one in elements):
                return
            y = places[0][1] + places[0][3] // 2
            self.play(f"drag {195 - way // 2},{y} to {195 + way // 2},{y}", "sleep 0.5")

    def open(self, function):
        if not self.is_on(function):
            self.play(f"click {function} within 9")

    def close(self, function):
        if self.is_on(function):
            self.play(f"click {function} within 9")

    def unfold(self):
        """The lists at the right, which members find folded away."""
        for one in self.elements():
            if one["path"].endswith("Systems/Arrow/I0004") and not one["on"]:
                self.play("click " + one["path"], "sleep 0.9")

    # Systems.
    def clean(self, _):
        """The skeleton alone, as at the beginning."""
        self.open(SYSTEMS)
        for function in (TOOLS, SCENES, VIEWS):
            self.close(function)
        self.play("sleep 0.5")
        for one in self.elements():
            name = one["path"][-4:]
            if "/Scroll/Content/" in one["path"] and name.startswith("IS") and one["on"] != (name == "IS01"):
                self.system(name)
        self.reset("")
        self.play("sleep 0.5")

    def in_systems(self, target):
        self.open(SYSTEMS)
        self.unfold()
        self.play(f"click {target} within 9")

    def system(self, name):
        self.in_systems(("Holder/" if name == "IS03" else "Content/") + name)

    def gender(self, _):
        self.in_systems("Content/I0034")

    def lock(self, _):
        self.in_systems("Content/I0029")

    def outline(self, _):
        self.in_systems("Content/I0122")

    def muscles(self, way):
        self.in_systems("Levels/I0094" if way == "+" else "Levels/I0095")

    def reset(self, _):
        self.play(f"click {RESET} within 9")

    def leave(self):
        """The module. On phones the end of its menu has to be swiped into view."""
        for _ in range(10):
            row = {one["path"].rpartition("/")[2]: one["rect"] for one in self.elements() if "/Menu/Scroll/Items/" in one["path"]}
            if not row or "I0015" in row:
                break
            _, y, _, height = next(iter(row.values()))
            self.play(f"drag 340,{y + height // 2} to 20,{y + height // 2}", "sleep 0.5")
        self.play("click Items/I0015 within 10", 'click "Yes" within 10', "sleep 1.5")

    # Parts.
    def place_of(self, part):
        for _ in range(25):
            place = self.program.play("part " + part)
            if place != "hidden":
                return place
            time.sleep(0.3)
        raise StepFailed(part + " can't be seen")

    def part(self, part):
        if any(self.is_on(function) for function in (TOPOGRAPHIC, MICROSCOPIC, ACTIONS, DIAGRAM)):
            self.open(SYSTEMS)
        self.play("click " + self.place_of(part))

    def search(self, rest):
        text, name = rest.split("|")
        self.in_systems("Search/InputField")
        self.play("key ctrl+a", "type " + text, f'click "{name}" within 9')

    def tool(self, name):
        if not any("PartTools/" in one["path"] for one in self.elements()):
            self.play("sleep 1")
        self.play(f'click "{name}" within 2')

    def map(self, rest):
        mode, region = rest.split("|")
        self.play(*(f'click "{text}" within 9' for text in (mode, region) if text))

    def clinical(self, _):
        self.play('click "Clinical" within 9', 'click "Fracture" within 9')

    def note(self, _):
        self.part("01710190")
        self.play("click Information/PartButton within 5", "click ScreenNote/Window/Text within 5", "type Look here",
                  "click ScreenNote/Window/Header")  # who types keeps his note whatever others do

    # Model and camera.
    def turn(self, way):
        """From where no window is, or it would be dragged away."""
        x, y = map(int, way.split())
        windows = [one["rect"] for one in self.elements() if one["path"].endswith(("Panel", "Header"))]
        u, v = next((place for place in ((760, 600), (760, 300), (640, 640), (560, 200)) if not any(
            left < place[0] < left + width and top < place[1] < top + height for left, top, width, height in windows)),
                    (760, 600))
        self.play(f"drag {u},{v} to {u + x},{v + y}")

    def zoom(self, steps):
        self.play("hover " + MODEL, "wheel " + steps)

    def view(self, side):
        self.open(VIEWS)
        self.play(f"click Viewport/Buttons/{side} within 9", f"click {VIEWS} within 9")

    # Tools.
    def with_tool(self, name, *steps, ends=True):
        self.open(TOOLS)
        self.unfold()
        self.play(f'click "{name}" within 9')
        try:
            self.play(*steps)
        finally:
            if ends and self.is_on("", name):
                self.play(f'click "{name}" within 9')
            self.close(TOOLS)

    def cut(self, place):
        x, y = map(int, place.split())
        self.with_tool("Dissolve", "sleep 0.3", f"drag {x},{y} to {x + 200},{y + 20}")

    def uncut(self, _):
        self.with_tool("Dissolve", "sleep 0.3", "click Dissolve/Header/I0056 within 2")

    def explode(self, times):  # closing the window ends it
        more = "click Explode/Values/Value/Buttons/I0094 within 9"
        self.with_tool("Explode", *[more] * int(times), ends=False)

    def unexplode(self, _):
        self.with_tool("Explode", "click Explode/Header/I0056 within 2", "click Explode/Header/I0120 within 2", ends=False)

    def mark(self, rest):
        tool, part = rest.split()
        self.with_tool(tool, "click " + self.place_of(part))

    def line(self, _):
        self.with_tool("Draw", f"drag {MODEL} to 760,450")

    def multi(self, _):
        self.with_tool("Multi-selection", ends=False)

    # Other functions of the menu.
    def regional(self, view):
        self.open(REGIONAL)
        self.play(f'click "{view}" within 8')

    def merge(self, _):
        self.regional("Merge")

    def topographic(self, subsystem):
        self.open(TOPOGRAPHIC)
        self.play(f"click Regions/{subsystem} within 9")

    def micro(self, model):
        self.open(MICROSCOPIC)
        self.play(f"click Items/{model} within 9")

    def action(self, rest):
        """Played for a moment, then paused."""
        self.open(ACTIONS)
        if any(one["path"].endswith("Actions/I0005") for one in self.elements()):
            self.play("click Actions/I0005")  # back from another group
        self.play(*(f'click "{text}" within 9' for text in rest.split("|")), "sleep 1.5",
                  "click ActionControls/Window/I0049 within 5")

    def diagram(self, _):
        self.open(DIAGRAM)
        self.play('click "Skeletal system" within 9', 'click "Bones of the head" within 9')

    # Scenes.
    def save(self, _):
        self.scenes += 1
        name = f"S{self.scenes}"
        self.play(f"click {SCENES} within 9", f"click SceneList/{'SaveAs' if self.scenes > 1 else 'Save'} within 9",
                  "click Body/InputField within 9", "type " + name, 'click "OK" within 9', f"wait Items/{name} within 8",
                  "click Scenes/Header/I0120 within 9")

    def load(self, _):
        self.play(f"click {SCENES} within 9", f"click Items/S{self.scenes} within 5")
