"""A lesson with a scan, questions that are typed and spoken, and then one with ultrasound.

    seminar.py BUILD FOLDER SLICES     SLICES is a folder of DICOM files
"""
import json
import sys
import time

import scans
import sound
from classroom import Classroom
from picture import differing_pixels
from program import all_play

QUESTIONS = ("这是哪块骨头？", "<size=400>x")
GRACE = 0.2  # seconds in which a voice may still be heard


class Seminar(scans.Scans):
    def play(self):
        self.show_a_scan()
        self.ask_by_typing("phone")
        self.ask_aloud("desktop")
        self.room.close()
        self.room = Classroom(self.room.build, self.folder / "ultrasound")
        self.show_ultrasound()

    def show_a_scan(self):
        host = self.room.create_room("Dicom")
        self.room.join("desktop")
        self.room.join("tablet")
        all_play(self.room.programs.values(), "stats")
        host.play('click "Library"', "sleep 1", "click Library/Import", "sleep 1", "click Path/InputField", "key ctrl+a",
                  f"type {self.slices}", "key enter", "sleep 1", "click Buttons/Submit")
        self.wait_for(host, "Syncing Clients...")
        self.check("a scan reaches all")
        longest = [json.loads(answer)["longestFrameMs"] for answer in all_play(self.room.programs.values(), "stats")]
        print(f"longest frames meanwhile, in ms: {longest}", flush=True)
        for title, steps in (("its colours follow", ['click "Colorize"', "sleep 1", "click Items/Angio"]),
                             ("a slice, too", ['click "Slicing"', "sleep 1", "click Slicing/X/Slider"]),
                             ("and the box", ['click "Slicing"', 'click "Cut-off"', "sleep 1", "click Cutoff/Scale", "click Cutoff/Y/Slider"])):
            host.play(*steps, "sleep 1")
            self.check(title)
        self.room.join("phone")  # on which a scan stands further away
        self.expect("a phone gets it, too", not self.wait_for_screens(self.room.programs))

    def ask_by_typing(self, name):
        asking = self.room.programs[name]
        asking.play("click Chat/Header/Minimize", "sleep 1")
        for question in QUESTIONS:
            asking.play("click Footer/Message within 20", "type " + question, "click Footer/Send", "sleep 1")
        for other, program in self.room.programs.items():
            texts = [element["text"] for element in json.loads(program.play("list"))]
            self.expect(f"{other} reads what {name} has typed",
                        all(any(text.endswith(": " + question) for text in texts) for question in QUESTIONS))
            program.play(f"shot {self.folder / 'chat'}-{other}.png")
        asking.play("click Chat/Header/Minimize")

    def ask_aloud(self, name):
        sound.write_tone(self.room.folder / name / "said", 440, 60)
        others = [other for other in self.room.programs if other != name]
        files = [self.room.folder / other / "heard" for other in others]
        begins = [sound.end_of(file) for file in files]
        self.room.switch(name, "Voice")
        time.sleep(3)
        middles = [sound.end_of(file) for file in files]
        self.room.switch(name, "Voice")
        ends = [sound.end_of(file) for file in files]
        time.sleep(2)
        for other, file, begin, middle, end in zip(others, files, begins, middles, ends):
            before, during = sound.heard(file, 0, begin), sound.heard(file, middle - sound.RATE, middle)
            after = sound.heard(file, end, sound.end_of(file))
            last = max(sound.loud_parts(after), default=0) / sound.RATE
            self.expect(f"{other} hears nothing before", before and not sound.loud_parts(before))
            self.expect(f"then {name}'s 440 Hz ({sound.frequency(during):.0f})", abs(sound.frequency(during) - 440) < 5)
            self.expect(f"and nothing {GRACE} s after the switch ({last:.2f} s)", last <= GRACE)

    def show_ultrasound(self):
        host = self.room.create_room("Ultrasound")
        self.room.join("desktop")
        host.play("drag 490,250 to 515,210", 'click "Linear"', "click Depth/Slider", "sleep 1")
        self.room.join("late desktop")
        self.room.join("phone")
        latest = time.monotonic() + scans.PATIENCE
        while (apart := self.differing_scans()) and time.monotonic() < latest:
            time.sleep(0.5)
        self.expect(f"all see the same ultrasound {apart or ''}", not apart)
        self.room.programs["phone"].play(f"shot {self.folder / 'ultrasound-phone'}.png")

    def differing_scans(self):
        """Of those with equal windows."""
        files, areas = [], []
        for name in ("host", "desktop", "late desktop"):
            program = self.room.programs[name]
            files.append(self.folder / f"ultrasound-{name.replace(' ', '-')}.png")
            program.play(f"shot {files[-1]}")
            areas += [element["rect"] for element in json.loads(program.play("list"))
                      if element["path"].endswith("Live/Picture")]
        return [count for file in files[1:] if (count := differing_pixels(files[0], file, areas[0]))]


if __name__ == "__main__":
    scans.main(*sys.argv[1:], Seminar)
