"""Ways into a room and out of it, also those that fail.

    doors.py BUILD FOLDER
"""
import json
import pathlib
import shutil
import sys
import time

from classroom import Classroom
from program import all_play

PASSWORD = "femur"


def texts(program):
    return {element["text"]: element["enabled"] for element in json.loads(program.play("list"))}


def wait(seconds, is_so):
    latest = time.monotonic() + seconds
    while not is_so() and time.monotonic() < latest:
        time.sleep(0.2)
    return is_so()


class Doors:
    def __init__(self, build, folder):
        self.room, self.faults = Classroom(build, folder), 0

    def expect(self, title, is_so):
        print(f"{title}: {'yes' if is_so else 'NO'}", flush=True)
        self.faults += not is_so

    def play(self):
        self.host, *students = [self.room.open(name) for name in ("host", "desktop", "late desktop", "tablet")]
        self.host.play("sleep 3")
        self.create("3")
        outside, *inside = self.enter(students)
        self.lose_the_service(outside, inside)
        self.leave(outside, inside)

    def create(self, places):
        self.host.play("click Header/Create", "click Form/Name", "type Anatomy lesson", "click Form/Clients",
                       "type " + places, "click Form/Private", "click Form/Password", "type " + PASSWORD,
                       "click Create/Form/Create", "wait Members/Header within 120", 'click "Arteries"')

    def enter(self, students):
        """Three of them for two places, in the same second. The one who stays outside comes first."""
        for student in students:
            student.play("click Room/Password", "type tibia")
            self.expect("A wrong password opens nothing", not texts(student)["Join"])
            student.play("key ctrl+a", "type " + PASSWORD)
        all_play(students, 'click "Join"')
        told = set()

        def is_somebody_told():
            told.update(student for student in students if "This room is full." in texts(student))
            return told
        self.expect("Who finds no place is told why", wait(60, is_somebody_told))
        inside = [student for student in students if student not in told]
        for student in inside:
            student.play("wait Members/Header within 60")
        self.expect("The others are inside", len(inside) == 2)
        del self.room.programs[next(iter(told)).name]
        self.expect("Both have the host's workspace", not self.room.wait_until_same(30))
        return [*told, *inside]

    def is_free(self, student):
        """With all functions, and no room to leave."""
        shown = texts(student)
        return shown.get("Systems") and shown.get("Tools") and "Exit" in shown

    def lose_the_service(self, outside, inside):
        self.expect("Nothing is locked without a room", wait(5, lambda: self.is_free(outside)))
        self.room.service.kill()
        self.room.service.wait()
        message = "The connection to the room is lost."
        self.expect("Without the service the room ends with a message",
                    wait(40, lambda: message in texts(inside[0])))
        self.expect("and nothing is locked", wait(5, lambda: texts(inside[0]).get("Systems")))
        self.room.begin_service()
        self.host.play('click "Network"', 'wait "No rooms yet" within 60')
        self.create("10")
        for student in (outside, *inside):
            student.play('click "Network"', "click Room/Password within 60", "key ctrl+a", "type " + PASSWORD,
                         'click "Join"', "wait Members/Header within 60")
            self.room.programs[student.name] = student
        self.expect("With it, a new room is open to all", not self.room.wait_until_same(30))

    def leave(self, by_exit, others):
        def members():
            return sum(element["path"].endswith("Member/Name/Text")
                       for element in json.loads(self.host.play("list")))
        before = members()
        by_exit.play('click MainMenu/Menu/Items/I0015', 'click "Yes"')
        self.expect("Who exits is gone at once", wait(3, lambda: members() == before - 1))
        others[0].play("quit")
        self.expect("as is who closes the program", wait(3, lambda: members() == before - 2))
        others[1].process.kill()
        self.expect("and who crashes, soon", wait(15, lambda: members() == before - 3))


def main(build, folder):
    folder = pathlib.Path(folder).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    doors = Doors(pathlib.Path(build).resolve(), folder)
    try:
        doors.play()
    finally:
        doors.room.close()
    sys.exit(1 if doors.faults else 0)


if __name__ == "__main__":
    main(*sys.argv[1:])
