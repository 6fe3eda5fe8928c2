"""A lesson with a scan: all must see what the host does, whoever comes, goes or is killed, and nobody may be kept
waiting for long. Two act at once, and one goes on while the host's line is gone.

    scans.py BUILD FOLDER SLICES     SLICES is a folder of DICOM files
"""
import json
import pathlib
import shutil
import signal
import sys
import threading
import time

import made_scan
from classroom import ASIDE, MOST_DIFFERENT, Classroom
from picture import differing_pixels
from program import StepFailed
from relay import Relay

PATIENCE = 90  # seconds for what has to be packed, sent and read


class Scans:
    def __init__(self, build, folder, slices):
        self.room, self.folder, self.slices, self.faults = Classroom(build, folder), folder, slices, 0

    def play(self):
        host = self.create_room_over_own_line()
        self.import_slices(host, self.slices)
        host.play('click "Views"', "click Viewport/Buttons/I0089", 'click "Views"')
        self.room.join("desktop")
        self.room.join("tablet")
        self.check("who comes sees what was open before")
        host.play('click "Colorize"', "sleep 1", "click Items/Angio", "sleep 1", 'click "Slicing"', "sleep 1",
                  "click Slicing/X/Slider", 'click "Scenes"', "sleep 1", "click Scenes/InputField", "type Cut", "click Scenes/Save",
                  "wait Items/Cut", 'click "Library"', "sleep 1", f"click Items/{self.slices.name}")
        self.wait_for(host, "Syncing Clients...")
        self.check("a dataset reaches all")
        host.play('click "Scenes"', "sleep 1", "click Items/Cut")
        self.wait_for(host, "Syncing Clients...")
        self.check("a saved view, too")
        self.room.join("late desktop")
        self.check("who comes late sees the same")
        self.act_at_once()
        self.go_on_without_host()
        self.lose_pupils()
        self.take_look_of_another()

        host.play('click "Library"', "sleep 1", f"click Items/{self.slices.name}")
        self.wait_for(host, "Syncing Clients...")
        self.kill("tablet")
        self.wait_for_screens(["desktop", "late desktop"])
        begin = time.monotonic()
        self.wait_for_screens(["host"])
        self.expect("nobody waits longer than 15 seconds for who is killed while he loads", time.monotonic() - begin < 15)
        self.check("and the others see it")

        host.process.kill()
        host.process.wait()
        host = self.room.start("host")
        host.play('click "Rooms" within 120', 'click "Join"', "wait Members/Header within 120")
        self.room.close_list(host)
        self.check("a host whose program was killed goes on with what they see")

    def create_room_over_own_line(self):
        """So that only the host may lose it."""
        common, self.line = self.room.address, Relay(self.room.relay.service[1])
        self.room.address = common.replace(str(self.room.relay.port), str(self.line.port))
        host = self.room.create_room("Dicom")
        self.room.address = common
        return host

    def act_at_once(self):
        """While somebody's program is asleep."""
        host, pupil = (self.room.programs[name] for name in ("host", "desktop"))
        self.room.switch("desktop")
        sleeper = self.room.programs.pop("tablet")
        sleeper.process.send_signal(signal.SIGSTOP)
        covered = []

        def act(program, steps):
            for step in steps:
                try:
                    step(program) if callable(step) else program.play(step)
                    program.play("sleep 0.15")
                except StepFailed:
                    pass  # he has just opened something else himself
                covered.extend(element["path"] for element in json.loads(program.play("list"))
                               if element["path"].startswith("LoadingScreen"))
        for title, function, hosts, pupils in (
                ("two planes", "Slicing", slide("Slicing/X/Slider", 12), slide("Slicing/Y/Slider", 12)),
                ("the colours", "Colorize", ["click Items/Angio", "click Items/Profile_2"] * 3,
                 ["click Items/Profile_4", "click Items/Profile_3"] * 3),
                ("a plane and how it is drawn", "Slicing", slide("Slicing/X/Slider", 6),
                 ['click "Rendering"', "sleep 0.3", "click Shaders/Density", "click Shaders/I0107"]),
                ("the menu", "Views", ['click "Colorize"', 'click "Rendering"'] * 3, ['click "Cut-off"', 'click "Slicing"'] * 3)):
            self.open(function)
            hands = [threading.Thread(target=act, args=pair) for pair in ((host, hosts), (pupil, pupils))]
            for hand in hands:
                hand.start()
            for hand in hands:
                hand.join()
            if title == "a plane and how it is drawn":
                self.expect("each keeps his own window", "Slicing/X/Slider" in host.play("list"))
            self.check_pair(f"two act at once, {title}")
        self.expect(f"nobody waits for who is asleep {covered[:1] or ''}", not covered)
        sleeper.process.send_signal(signal.SIGCONT)
        self.room.programs["tablet"] = sleeper
        self.check_pair("who sees the same once he is awake")

    def go_on_without_host(self):
        pupil = self.room.programs["desktop"]
        pupil.play('click "Cut-off"', 'click "Slicing"', "sleep 1")
        self.line.lose_network(25)
        for step in slide("Slicing/Z/Slider", 3):
            step(pupil)
        time.sleep(30)
        cut = self.cut_of("desktop")
        found = self.room.wait_until_same(PATIENCE)  # each may have moved it for windows of his own
        self.expect("a host whose line was gone takes over what was done without him "
                    f"{found[:3] or ''}", not found and self.cut_of("desktop") == self.cut_of("host") == cut)
        self.room.switch("desktop")

    def open(self, function):
        """For those who may act: each has windows of his own."""
        for program in (self.room.programs[name] for name in ("host", "desktop")):
            if not any(element["on"] and element["text"] == function for element in json.loads(program.play("list"))):
                program.play(f'click "{function}"', "sleep 1")

    def lose_pupils(self):
        """Only for a moment, and they have the scan."""
        self.room.relay.cut_some(1, 0)
        latest, covered = time.monotonic() + 10, []
        while time.monotonic() < latest:
            covered += [element["path"] for element in json.loads(self.room.programs["host"].play("list"))
                        if element["path"].startswith("LoadingScreen")]
        self.expect(f"the host doesn't wait for who comes back {covered[:1] or ''}", not covered)
        self.check("and all see the same")

    def take_look_of_another(self):
        """What was saved of one scan gives another its colours and its side, but neither place nor size."""
        host, other = self.room.programs["host"], self.folder / "chest"
        made_scan.write(other, "chest")
        host.play('click "Reset"', "sleep 1", 'click "Presets"', "sleep 1", "click Presets/InputField", "type Look",
                  "click Presets/Save", "wait Items/Look")
        self.import_slices(host, other)
        self.wait_for(host, "Syncing Clients...")
        self.check("another scan reaches all")
        places = self.places_of_volume()
        host.play('click "Presets"', "sleep 1", "click Items/Look", "sleep 2", 'click "Presets"')
        self.check("and the first one's look")
        self.expect("which leaves it where it was", places and self.places_of_volume() == places)

    @staticmethod
    def import_slices(host, slices):
        host.play('click "Library"', "sleep 1", "click Library/Import", "sleep 1", "click Path/InputField",
                  "key ctrl+a", f"type {slices}", "key enter", "sleep 1", "click Buttons/Submit", "sleep 1")

    def places_of_volume(self):
        return [mesh["from"] + mesh["to"] for program in self.room.programs.values()
                for mesh in json.loads(program.play("meshes")) if mesh["path"].endswith("DicomContent/Volume")]

    def cut_of(self, name):
        return [mesh["from"] for mesh in json.loads(self.room.programs[name].play("meshes")) if "SliceHolder" in mesh["path"]]

    def check_pair(self, title):
        """All show the same, and those two who may act see it alike beside the same window."""
        between_menu_and_members = (150, 0, 840, 720)
        found = self.room.wait_until_same(PATIENCE)
        self.open("Colorize")  # so large that the picture moves to the same place on both
        self.open("Slicing")
        latest = time.monotonic() + 10
        while True:
            files = [self.folder / f"{title.replace(' ', '-')}-{name}.png" for name in ("host", "desktop")]
            for name, file in zip(("host", "desktop"), files):
                self.room.programs[name].play(ASIDE, f"shot {file}")
            different = differing_pixels(*files, between_menu_and_members)
            if different <= MOST_DIFFERENT or time.monotonic() > latest:
                break
        self.expect(f"{title} {found[:3] or ''} {different or ''}", not found and different <= MOST_DIFFERENT)

    def kill(self, name):
        program = self.room.programs.pop(name)
        program.process.kill()
        program.process.wait()

    @staticmethod
    def wait_for(program, text):
        latest = time.monotonic() + PATIENCE
        while text not in program.play("list") and time.monotonic() < latest:
            time.sleep(0.1)

    def check(self, title):
        begin = time.monotonic()
        found = self.room.wait_until_same(PATIENCE) or self.wait_for_screens(self.room.programs)
        found = found or self.room.wait_for_equal_pictures(self.folder, 30)
        for name, program in self.room.programs.items():
            program.play(f"shot {self.folder / title.replace(' ', '-')}-{name.replace(' ', '-')}.png")
        self.expect(f"{title} ({time.monotonic() - begin:.1f} s)", not found)
        for line in found[:10]:
            print("      " + line[:300], flush=True)

    def wait_for_screens(self, names):
        latest = time.monotonic() + PATIENCE
        while True:
            waiting = [name for name in names if "LoadingScreen" in self.room.programs[name].play("list")]
            if not waiting or time.monotonic() > latest:
                return [f"{name} still waits" for name in waiting]
            time.sleep(0.2)

    def expect(self, title, is_so):
        print(f"{title}: {'yes' if is_so else 'NO'}", flush=True)
        self.faults += not is_so


def slide(path, times):
    """Drags to so many places of a slider, which its knob's way shows."""
    def drag(share):
        def step(program):
            found = [element["rect"] for element in json.loads(program.play("list")) if element["path"].endswith(path)]
            if not found:
                raise StepFailed(f"{program.name}: {path} isn't there")
            x, y, width, height = found[0]
            program.play(f"click {x + width * share // 12},{y + height // 2}")
        return step
    return [drag(2 + 5 * i % 9) for i in range(times)]


def main(build, folder, slices, kind=Scans):
    folder = pathlib.Path(folder).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    scans = kind(pathlib.Path(build).resolve(), folder, pathlib.Path(slices).resolve())
    try:
        scans.play()
    finally:
        scans.room.close()
    sys.exit(1 if scans.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
