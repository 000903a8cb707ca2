#!/usr/bin/env python3
"""The game server of the gallery's page Online, for this machine alone:

    python3 tests/gallery/server.py [PORT]

It knows who is there, and hands on what they say. A call is 2 bytes with its number, 4 bytes of
zeros, and its values; texts begin with their length."""
import functools
import http.server
import pathlib
import socketserver
import struct
import sys
import threading

LOG_IN, SAY, PING = 1, 2, 3  # from a player
ARRIVED, LEFT, SAID, PONG = 11, 12, 13, 14  # to all of them, but for the last
FACES = pathlib.Path(__file__).parent / "Assets/Frames"

players = {}  # by name, in the order in which they came
changing = threading.RLock()


def call(number, *texts):
    data = b"".join(struct.pack("<H", len(text)) + text for text in texts)
    return struct.pack("<Hxxxx", number) + data


class Player(socketserver.StreamRequestHandler):
    timeout = 15  # seconds without a word or a ping
    name = None

    def read(self, size):
        data = self.rfile.read(size)
        if len(data) < size:
            raise ConnectionError
        return data

    def text(self):
        return self.read(*struct.unpack("<H", self.read(2)))

    def tell(self, data):
        try:
            self.request.sendall(data)
        except OSError:
            pass  # its own thread notices

    def handle(self):
        try:
            while True:
                number, = struct.unpack("<Hxxxx", self.read(6))
                if number == LOG_IN:
                    self.log_in(self.text())
                elif number == SAY:
                    tell_all(call(SAID, self.name or b"", self.text()))
                elif number == PING:
                    self.tell(call(PONG))
                else:
                    return
        except OSError:
            pass

    def log_in(self, name):
        with changing:
            self.name = name
            # Whoever comes back takes the place of a connection that nobody has missed yet.
            face = players[name].face if name in players else f"Moon_{len(players) % 5 + 3}.png"
            self.face = face
            players[name] = self
            for other in players.values():
                self.tell(arrival(other))
            tell_all(arrival(self), but=self)

    def finish(self):
        super().finish()
        with changing:
            if players.get(self.name) is self:
                del players[self.name]
                tell_all(call(LEFT, self.name))


def arrival(player):
    address = f"http://127.0.0.1:{faces.server_port}/{player.face}"
    return call(ARRIVED, player.name, address.encode())


def tell_all(data, but=None):
    with changing:
        for player in list(players.values()):
            if player is not but:
                player.tell(data)


class Faces(http.server.SimpleHTTPRequestHandler):
    def log_message(self, *_):
        pass


socketserver.ThreadingTCPServer.allow_reuse_address = True
socketserver.ThreadingTCPServer.daemon_threads = True
port = int(sys.argv[1]) if len(sys.argv) > 1 else 7100
faces = http.server.ThreadingHTTPServer(
    ("127.0.0.1", 0), functools.partial(Faces, directory=FACES))
threading.Thread(target=faces.serve_forever, daemon=True).start()
with socketserver.ThreadingTCPServer(("127.0.0.1", port), Player) as game:
    print(game.server_address[1], flush=True)
    try:
        game.serve_forever()
    except KeyboardInterrupt:
        pass
