"""A lesson whose service is killed and started again, and whose network is away for a minute: all return by themselves,
with their rights, and see the same.

    returns.py BUILD FOLDER
"""
import json
import pathlib
import shutil
import sys
import time

from classroom import Classroom

STUDENTS = ["desktop", "tablet", "phone"]


class Returns:
    def __init__(self, build, folder):
        self.room, self.faults = Classroom(build, folder), 0

    def expect(self, title, found):
        """No lines are good news."""
        print(f"{title}: {'yes' if not found else 'NO'}", flush=True)
        for line in found[:10]:
            print("      " + line[:300], flush=True)
        self.faults += bool(found)

    def play(self):
        self.host = self.room.create_room()
        for student in STUDENTS:
            self.room.join(student)
        self.room.switch("desktop")
        self.host.play('click "Arteries"', "click part 01710190", 'click "Hide"')
        self.expect("All see the same", self.room.wait_until_same(60))

        self.room.kill_service()
        self.room.begin_service()
        time.sleep(15)
        self.expect_lesson("15 seconds after the service began anew", desktop="01620030", host="01720190")

        self.room.relay.lose_network(60)
        self.host.play('click "Arteries"')
        time.sleep(60 + 15)
        self.expect_lesson("15 seconds after a minute without a network", desktop="01720210", host="01710210")

    def expect_lesson(self, when, **parts):
        self.expect(f"{when}, all see the same", self.room.differences())
        self.expect("and are there with their rights", self.wrong_in_list())
        for name, part in parts.items():
            self.room.programs[name].play(f"click part {part}", 'click "Hide"')
            self.expect(f"and what the {name} does is seen by all", self.room.wait_until_same(30))

    def wrong_in_list(self):
        self.host.play("click Members/Header/Minimize", "sleep 1")
        switches = [element for element in json.loads(self.host.play("list"))
                    if element["path"].endswith("Toggles/Rights")]
        rights = [switch["on"] for switch in sorted(switches, key=lambda switch: switch["rect"][1])]
        self.room.close_list(self.host)
        return [] if rights == [True, False, False] else [f"the students' rights are {rights}"]


def main(build, folder):
    folder = pathlib.Path(folder).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    returns = Returns(pathlib.Path(build).resolve(), folder)
    try:
        returns.play()
    finally:
        returns.room.close()
    sys.exit(1 if returns.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
