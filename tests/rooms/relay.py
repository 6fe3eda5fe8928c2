"""Stands between programs and their service, and cuts connections, or all that goes over them."""
import random
import socket
import threading
import time


class Relay:
    def __init__(self, port):
        self.service = ("127.0.0.1", port)
        self.pairs, self.cuts = [], 0
        self.lock = threading.Lock()
        self.network = threading.Event()
        self.network.set()
        self.listener = socket.create_server(("127.0.0.1", 0), backlog=64)
        self.port = self.listener.getsockname()[1]
        threading.Thread(target=self.accept, daemon=True).start()

    def accept(self):
        while True:
            program, _ = self.listener.accept()
            self.network.wait()
            try:
                pair = (program, socket.create_connection(self.service))
            except OSError:
                program.close()
                continue
            with self.lock:
                self.pairs.append(pair)
            for source, target in (pair, pair[::-1]):
                source.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
                threading.Thread(target=self.carry, args=(source, target, pair), daemon=True).start()

    def carry(self, source, target, pair):
        try:
            while received := source.recv(65536):
                self.network.wait()
                self.pass_on(received, source, target, source is pair[0])
        except OSError:
            pass
        self.end(pair)

    def pass_on(self, received, source, target, is_question):
        """The service answers to its own name alone, and its answers lead back here."""
        here, there = (b"127.0.0.1:%d" % port for port in (self.port, self.service[1]))
        if len(here) == len(there):  # else lengths that were announced would be wrong
            received = received.replace(here, there) if is_question else received.replace(there, here)
        target.sendall(received)

    def end(self, pair):
        with self.lock:
            if pair in self.pairs:
                self.pairs.remove(pair)
        for one in pair:
            try:
                one.shutdown(socket.SHUT_RDWR)
            except OSError:
                pass  # it has ended already

    def lose_network(self, seconds):
        """Nothing arrives any more, and nobody is told."""
        self.network.clear()
        threading.Timer(seconds, self.network.set).start()

    def cut_some(self, share, seconds):
        """Each connection with this probability, at any moment within the next seconds."""
        with self.lock:
            chosen = [pair for pair in self.pairs if random.random() < share]
        for pair in chosen:
            threading.Timer(random.uniform(0, seconds), self.end, [pair]).start()
        self.cuts += len(chosen)
        return len(chosen)


class SlowRelay(Relay):
    """Holds back all that passes, or only the content that is asked for."""

    def __init__(self, port):
        self.lags_until, self.content_delay = 0, 0
        super().__init__(port)

    def lag(self, seconds):
        self.lags_until = time.monotonic() + seconds

    def pass_on(self, received, source, target, is_question):
        while time.monotonic() < self.lags_until:
            time.sleep(0.02)
        if is_question and self.content_delay and b"/files/content/payloads/" in received:
            time.sleep(self.content_delay)
        super().pass_on(received, source, target, is_question)
