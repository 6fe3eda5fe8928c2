"""Ways into a room and out of it, also those that fail.

    doors.py BUILD FOLDER
"""
import json
import pathlib
import shutil
import signal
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
        self.room.kill_service()
        for member in (self.host, *inside):
            self.expect_end_for(member)
        self.begin_anew()
        self.enter_while_it_ends(outside)
        self.room.begin_service()
        for student in (outside, *inside):
            self.join(student)
            self.room.programs[student.name] = student
        self.expect("With it, the host's new room is open to all", not self.room.wait_until_same(30))

    def enter_while_it_ends(self, student):
        self.fill_in(student)
        self.room.service.send_signal(signal.SIGSTOP)
        student.play('click "Join"')
        self.room.kill_service()
        message = "The room service can’t be reached."
        self.expect("Who gets no answer is told, too", wait(20, lambda: message in texts(student)))
        self.expect("and nothing is locked for him", wait(5, lambda: self.is_free(student)))

    def expect_end_for(self, member):
        message = "The connection to the room is lost."
        self.expect("Without the service the room ends with a message", wait(150, lambda: message in texts(member)))
        member.play('click "Ok"')
        self.expect("and nothing is locked", wait(5, lambda: texts(member).get("Systems")))

    def begin_anew(self):
        self.room.begin_service()
        self.show_rooms(self.host)
        self.host.play('wait "No rooms yet. Create one with “+”." within 60')
        self.create("10")

    @staticmethod
    def show_rooms(program):
        """Also from the lobby."""
        program.play("sleep 1")  # a window may be closing
        shown = texts(program)
        if "Module" not in shown:
            program.play('click "Network"' if "Network" in shown else 'click "Rooms" within 60')

    def fill_in(self, student):
        self.show_rooms(student)
        student.play("click Room/Password within 60", "key ctrl+a", "type " + PASSWORD)

    def join(self, student):
        self.fill_in(student)
        student.play('click "Join"', "wait Members/Header within 60")

    def leave(self, student, others):
        before = self.members()
        student.play('click MainMenu/Menu/Items/I0015', 'click "Yes"')
        self.expect("Who exits is gone at once", self.wait_for_members(3, before - 1))
        self.join(student)
        student.play('click "Settings"', 'click "Log out"', 'click "Yes"')
        self.expect("as is who logs out", self.wait_for_members(3, before - 1))
        others[0].play("quit")
        self.expect("and who closes the program", self.wait_for_members(3, before - 2))
        others[1].process.kill()
        self.expect("and who crashes, soon", self.wait_for_members(15, before - 3))
        self.lose_the_host(self.room.start(others[0].name))

    def lose_the_host(self, student):
        """While somebody enters, who gets no workspace until the host has begun anew."""
        self.show_rooms(student)
        self.fill_in(student)
        self.host.process.send_signal(signal.SIGSTOP)
        student.play('click "Join"', "wait Members/Header within 60")
        self.host.process.kill()
        self.host = self.room.start("host")
        self.join(self.host)
        self.host.play('click "Arteries"')
        self.room.programs = {"host": self.host, student.name: student}
        self.expect("A host who crashes has his room again, and the others follow", not self.room.wait_until_same(30))

    def members(self):
        return sum(element["path"].endswith("Member/Name/Text") for element in json.loads(self.host.play("list")))

    def wait_for_members(self, seconds, count):
        return wait(seconds, lambda: self.members() == count)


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
