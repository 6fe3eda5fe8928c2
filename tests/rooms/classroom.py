"""A service, a host's program and those of his class, and whether all of them show the same."""
import fcntl
import json
import subprocess
import time

from picture import differing_pixels
from program import Program, all_play
from relay import Relay

DESKTOP = ["--screen", "1280x720"]
WINDOWS = {
    "host": DESKTOP,
    "desktop": DESKTOP,
    "tablet": ["--product", "ios", "--screen", "1024x768"],
    "phone": ["--product", "android", "--screen", "390x844", "--dpi", "160"],
    "late desktop": DESKTOP,
}
ROOM = "Anatomy lesson"
MOST_DIFFERENT = 20  # pixels, where a thin edge falls to one side or the other
ASIDE = "hover 200,700"  # neither window nor model lie there


class Classroom:
    def __init__(self, build, folder):
        self.build, self.folder = build, folder
        self.programs = {}
        (folder / "service").mkdir(parents=True)
        self.lock = (folder / "service" / "programs.lock").open("w")
        fcntl.flock(self.lock, fcntl.LOCK_SH)  # the service ends with the last who holds it
        start, _, port = self.begin_service().rpartition(":")
        self.relay = Relay(int(port))
        self.address = f"{start}:{self.relay.port}"

    def begin_service(self):
        """Its address is the same each time."""
        self.service = subprocess.Popen([self.build / "vitrane-service", "--data", self.folder / "service"],
                                        stdout=subprocess.PIPE, text=True)
        return self.service.stdout.readline().strip()

    def kill_service(self):
        self.service.kill()
        self.service.wait()

    def close(self):
        for program in self.programs.values():
            program.quit()
        self.lock.close()
        self.service.wait(30)

    def start(self, name):
        """With what this user had before."""
        data = self.folder / name.replace(" ", "-")
        program = Program(self.build / "vitrane", name, data, self.address, WINDOWS[name], sound_in(data))
        self.programs[name] = program
        return program

    def open(self, name, card="Rooms"):
        """From the sign-in to what this card of the lobby leads to."""
        program = self.start(name)
        program.play('wait "Sign in" within 120', "click EmailField", f"type {name.replace(' ', '.')}@school.org",
                     "click PasswordField", "type a secret", 'click "Sign in"', 'click "Ok"', 'click "Sign in"',
                     f'click "{card}" within 120')
        return program

    def create_room(self, module="Anatomy"):
        host = self.open("host")
        host.play("sleep 3", "click Header/Create", "click Form/Name", "type " + ROOM, "click Modules/" + module,
                  "click Create/Form/Create", "wait Members/Header within 120")
        self.close_list(host)
        return host

    def join(self, name):
        member = self.programs.get(name) or self.open(name)
        member.play('click "Join"', "wait Members/Header within 120")
        self.close_list(member)
        return member

    @staticmethod
    def close_list(program):
        """That of the members, which names each program's own user."""
        switch = "Members/Header/Minimize"
        while not any(element["on"] for element in json.loads(program.play("list"))
                      if element["path"].endswith(switch)):
            program.play("click " + switch, "sleep 1")  # a scene on its way may cover it meanwhile
        program.play(ASIDE)

    def switch(self, name, toggle="Rights"):
        """For a member, in the host's list."""
        host = self.programs["host"]
        host.play("click Members/Header/Minimize", "sleep 1")
        switches = [element["rect"] for element in json.loads(host.play("list"))
                    if element["path"].endswith("Toggles/" + toggle)]
        row = list(self.programs).index(name) - len(self.programs) + len(switches)  # the host's own may lack
        x, y, width, height = sorted(switches, key=lambda area: area[1])[row]
        host.play(f"click {x + width // 2},{y + height // 2}")
        self.close_list(host)

    def differences(self):
        """Lines about what somebody sees otherwise than the host."""
        host, *others = self.meshes()
        found = []
        for name, other in zip(list(self.programs)[1:], others):
            found += [f"{name}: {line}" for line in compare(host, other)]
        return found

    def meshes(self):
        return [index(json.loads(answer)) for answer in all_play(self.programs.values(), "meshes")]

    def wait_until_same(self, patience):
        """An empty list when all show the same, and go on to."""
        latest, same = time.monotonic() + patience, 0
        while True:
            found = self.differences()
            same = 0 if found else same + 1
            if same == 2 or (found and time.monotonic() > latest):
                return found
            time.sleep(0.5)

    def wait_for_equal_pictures(self, folder, patience):
        """Of those who follow in equal windows."""
        pair = [self.programs[name] for name in ("desktop", "late desktop") if name in self.programs]
        latest = time.monotonic() + patience
        while len(pair) == 2:
            files = [folder / (program.name.replace(" ", "-") + ".png") for program in pair]
            for program, file in zip(pair, files):
                program.play(f"shot {file}")
            different = 0 if files[0].read_bytes() == files[1].read_bytes() else differing_pixels(*files)
            if different <= MOST_DIFFERENT:
                break
            if time.monotonic() > latest:
                return [f"the pictures of both desktops differ in {different} pixels: {files[0]} {files[1]}",
                        *compare_windows(*pair)]
            time.sleep(0.5)
        return []


def sound_in(folder):
    """Microphone and speakers are files there."""
    return {"SDL_AUDIODRIVER": "disk", "SDL_DISKAUDIOFILEIN": str(folder / "said"),
            "SDL_DISKAUDIOFILE": str(folder / "heard")}


def compare_windows(one, other):
    """What stands in one of them only."""
    own, others = ({(element["path"], element["text"], element["on"], element["enabled"])
                    for element in json.loads(program.play("list"))} for program in (one, other))
    return [f"only in one: {element}" for element in sorted(own ^ others)]


def index(meshes):
    """By their paths; of several with one path, in the order of their places."""
    by_path = {}
    for mesh in meshes:
        by_path.setdefault(mesh.pop("path"), []).append(mesh)
    return {(path, number): mesh for path, all_of_them in by_path.items()
            for number, mesh in enumerate(sorted(all_of_them, key=lambda mesh: [round(x, 3) for x in mesh["from"]]))}


def compare(expected, seen):
    lines = [f"lacks {path[0]}" for path in expected.keys() - seen.keys()]
    lines += [f"also shows {path[0]}" for path in seen.keys() - expected.keys()]
    for path in expected.keys() & seen.keys():
        one, other = expected[path], seen[path]
        lines += [f"{path[0]}, {key}: {other.get(key)} instead of {one.get(key)}" for key in one.keys() | other.keys()
                  if not alike(one.get(key, 0), other.get(key, 0))]
    return sorted(lines)


def alike(one, other):
    if isinstance(one, list) and isinstance(other, list):
        return len(one) == len(other) and all(map(alike, one, other))
    return not isinstance(one, list) and not isinstance(other, list) and abs(one - other) < 0.001
