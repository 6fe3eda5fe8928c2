"""A lesson with a scan: all must see what the host does, whoever comes, goes or is killed, and nobody may be kept
waiting for long.

    scans.py BUILD FOLDER SLICES     SLICES is a folder of DICOM files
"""
import json
import pathlib
import shutil
import sys
import time

from classroom import Classroom

PATIENCE = 90  # seconds for what has to be packed, sent and read


class Scans:
    def __init__(self, build, folder, slices):
        self.room, self.folder, self.slices, self.faults = Classroom(build, folder), folder, slices, 0

    def play(self):
        host = self.room.create_room("Dicom")
        host.play('click "Library"', "sleep 1", "click Library/Import", "sleep 1", "click Path/InputField",
                  "key ctrl+a", f"type {self.slices}", "key enter", "sleep 1", "click Buttons/Submit", "sleep 1",
                  'click "Views"', "click Viewport/Buttons/I0089", 'click "Views"')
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
