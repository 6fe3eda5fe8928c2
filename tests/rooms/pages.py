"""A host and two members in a room: each page of the web that the host opens comes to all of them.

pages.py BUILD FOLDER
"""
import http.server
import json
import pathlib
import shutil
import sys
import threading
import time

from classroom import Classroom

MEMBERS = ["desktop", "tablet"]
PAGES = ["one", "two", "three", "four", "five"]


class Site(http.server.BaseHTTPRequestHandler):
    asked = []

    def do_GET(self):
        Site.asked.append(self.path[1:])
        text = f"<h1>{self.path[1:]}</h1>".encode()
        self.send_response(200)
        self.send_header("Content-Type", "text/html")
        self.send_header("Content-Length", str(len(text)))
        self.end_headers()
        self.wfile.write(text)

    def log_message(self, *_):
        pass


def area(program, name):
    """In its middle, as soon as it is there."""
    program.play(f"wait {name} within 120")
    x, y, width, height = next(element["rect"] for element in json.loads(program.play("list"))
                               if element["path"].endswith(name))
    return f"{x + width // 2},{y + height // 2}"


def wait_for(page):
    """Until everybody has asked for it."""
    latest = time.monotonic() + 60
    while Site.asked.count(page) <= len(MEMBERS):
        if time.monotonic() > latest:
            sys.exit(f"Only {Site.asked.count(page)} of {len(MEMBERS) + 1} see the page {page}")
        time.sleep(0.2)


def main():
    build, folder = pathlib.Path(sys.argv[1]).resolve(), pathlib.Path(sys.argv[2]).resolve()
    shutil.rmtree(folder, ignore_errors=True)
    server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Site)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    room = Classroom(build, folder)
    host = room.create_room()
    for name in MEMBERS:
        room.join(name)
    host.play('click "Tools"', "sleep 2", 'click "Web"')
    search = area(host, "Content/Controls")
    host.play("sleep 5")
    for page in PAGES:
        host.play(f"click {search}", "sleep 1", "key ctrl+a",
                  f"type 127.0.0.1:{server.server_port}/{page}", "key enter")
        wait_for(page)
    for name, program in room.programs.items():
        program.play("sleep 1", f"shot {folder / name}.png")
    room.close()
    print("All have followed through", len(PAGES), "pages.")


main()
