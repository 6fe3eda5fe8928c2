"""Programs without a window, each played through a pipe of its own."""
import os
import subprocess


class StepFailed(Exception):
    pass


class Program:
    def __init__(self, binary, name, data, service, window, settings):
        self.name, self.folder = name, data
        data.mkdir(parents=True, exist_ok=True)
        words = [binary, "--headless", "--play", "-", "--data", data, "--service", service, *window]
        self.process = subprocess.Popen([str(word) for word in words], stdin=subprocess.PIPE,
                                        stdout=subprocess.PIPE, stderr=(data / "log").open("w"),
                                        text=True, bufsize=1, env={**os.environ, **settings})

    def begin(self, step):
        """Others can go on meanwhile."""
        self.process.stdin.write(step + "\n")

    def end(self, step):
        answer = self.process.stdout.readline().rstrip("\n")
        result, _, rest = answer.partition(" ")
        if result != "ok":
            raise StepFailed(f"{self.name}, {step}: {rest or 'the program has ended'}")
        return rest

    def play(self, *steps):
        """`click part ID` clicks a part of the body where it can be seen."""
        answer = ""
        for step in steps:
            verb, _, part = step.partition(" part ")
            if part:
                step = f"{verb} {self.place_of(part)}"
            self.begin(step)
            answer = self.end(step)
        return answer

    def place_of(self, part):
        for _ in range(20):  # it may be on its way
            place = self.play("part " + part)
            if place != "hidden":
                return place
            self.play("sleep 0.5")
        raise StepFailed(f"{self.name}: part {part} can't be seen")

    def quit(self):
        try:
            self.play("quit")
            self.process.wait(30)
        except (StepFailed, OSError, subprocess.TimeoutExpired):
            self.process.kill()


def all_play(programs, step):
    """At the same time."""
    for program in programs:
        program.begin(step)
    return [program.end(step) for program in programs]
