#!/usr/bin/env python3
"""Draws the gallery's own models and pictures anew. Run it after a change; the files are kept in the
repository. Needs the package librsvg2-bin."""
import array
import base64
import json
import math
import pathlib
import random
import sys

sys.path.insert(0, str(pathlib.Path(__file__).parents[2] / "content"))
import draw
from draw import PAPER, SUITS, picture, symbol

draw.ASSETS = pathlib.Path(__file__).parent / "Assets"


# --- Models ---
# A part is a list of faces, each with its corners and a point that it looks away from, or towards.

def write_model(name, parts, with_uvs=False, folder="Valley"):
    data, views, accessors, primitives = bytearray(), [], [], []

    def add(values, kind, code, component):
        content = array.array(code, [n for value in values for n in value]).tobytes()
        views.append({"buffer": 0, "byteOffset": len(data), "byteLength": len(content)})
        accessors.append({"bufferView": len(views) - 1, "componentType": component,
                          "count": len(values), "type": kind})
        if kind == "VEC3":
            accessors[-1]["min"] = [round(min(v[i] for v in values), 6) for i in range(3)]
            accessors[-1]["max"] = [round(max(v[i] for v in values), 6) for i in range(3)]
        data.extend(content + bytes(-len(content) % 4))
        return len(accessors) - 1

    for faces in parts:
        places, corners = {}, []
        for face, away_from in faces:
            # The file's x points the other way than the engine's.
            points = [(-p[0], *p[1:]) for p in face]
            a, b, c = points[:3]
            u, v = [b[i] - a[i] for i in range(3)], [c[i] - a[i] for i in range(3)]
            normal = (u[1] * v[2] - u[2] * v[1], u[2] * v[0] - u[0] * v[2], u[0] * v[1] - u[1] * v[0])
            other = (-away_from[0], *away_from[1:])
            if sum(n * (p - o) for n, p, o in zip(normal, a, other)) < 0:
                points.reverse()
            numbers = [places.setdefault(p, len(places)) for p in points]
            for i in range(1, len(numbers) - 1):
                corners += [(numbers[0],), (numbers[i],), (numbers[i + 1],)]
        attributes = {"POSITION": add([p[:3] for p in places], "VEC3", "f", 5126)}
        if with_uvs:
            attributes["TEXCOORD_0"] = add([(p[3], 1 - p[4]) for p in places], "VEC2", "f", 5126)
        primitives.append({"attributes": attributes, "indices": add(corners, "SCALAR", "H", 5123)})
    model = {
        "asset": {"version": "2.0"},
        "scene": 0,
        "scenes": [{"nodes": [0]}],
        "nodes": [{"name": name, "mesh": 0}],
        "meshes": [{"name": name, "primitives": primitives}],
        "buffers": [{"byteLength": len(data), "uri": "data:application/octet-stream;base64,"
                     + base64.b64encode(bytes(data)).decode()}],
        "bufferViews": views,
        "accessors": accessors,
    }
    (draw.ASSETS / f"{folder}/{name}.gltf").write_text(json.dumps(model, indent=1) + "\n")


def cone(x, y, z, radius, height, sides=6, top=0.0, turn=0.0):
    middle = (x, y + height / 3, z)

    def ring(r, up):
        return [(x + r * math.cos(turn + i * math.tau / sides), y + up,
                 z + r * math.sin(turn + i * math.tau / sides)) for i in range(sides)]
    low, high = ring(radius, 0), ring(radius * top, height)
    faces = [(low, middle)]
    for i in range(sides):
        j = (i + 1) % sides
        faces.append(([low[i], low[j], high[j], high[i]] if top else
                      [low[i], low[j], (x, y + height, z)], middle))
    if top:
        faces.append((high, middle))
    return faces


# --- The valley: a path leads from z = 0 to -64, and the camera looks along it ---

def path_x(z):
    return 2.6 * math.sin(z * 0.16) + 1.2 * math.sin(z * 0.37 + 1)


def ground_y(x, z):
    aside = abs(x - path_x(z))
    rise = max(0, aside - 2.2)
    return 0.055 * rise ** 1.7 + 0.25 * math.sin(x * 0.7 + z * 0.4) * min(1, rise / 3)


def valley():
    steps = [-24, -19, -15, -12, -9.5, -7.5, -5.8, -4.4, -3.2, -2.2, -1.3, -0.55,
             0.55, 1.3, 2.2, 3.2, 4.4, 5.8, 7.5, 9.5, 12, 15, 19, 24]
    rows = [6 - 2 * i for i in range(52)]
    grass, path = [], []
    for z, next_z in zip(rows, rows[1:]):
        for a, b in zip(steps, steps[1:]):
            face = [(round(path_x(w) + s, 3), round(ground_y(path_x(w) + s, w), 3), w)
                    for s, w in ((a, z), (b, z), (b, next_z), (a, next_z))]
            (path if a == -0.55 else grass).append((face, (face[0][0], -100, face[0][2])))
    write_model("Ground", [grass, path])

    chance = random.Random(12)
    leaves, trunks = [], []
    for _ in range(130):
        z = chance.uniform(4, -88)
        x = path_x(z) + chance.choice((-1, 1)) * (2.6 + 13 * chance.random() ** 1.6)
        y, size = ground_y(x, z) - 0.1, chance.uniform(0.7, 1.35)
        trunks += cone(x, y, z, 0.16 * size, 0.9 * size, 5, 0.8)
        for level in range(3):
            leaves += cone(x, y + (0.6 + 0.62 * level) * size, z, (0.95 - 0.24 * level) * size,
                           1.1 * size, 7, 0, chance.random())
    write_model("Trees", [leaves, trunks])

    walls, roofs, windows = [], [], []
    for z, side in ((-10, 1), (-15, -1), (-27, -1), (-34, 1), (-39, 1), (-50, -1), (-56, 1)):
        x = path_x(z) + side * 3.4
        y = ground_y(x, z) - 0.2
        middle = (x, y + 0.8, z)

        def box(w, low, high, d, into):
            c = [(x + sx * w, y + h, z + sz * d) for h in (low, high)
                 for sx, sz in ((-1, -1), (1, -1), (1, 1), (-1, 1))]
            into += [(c[:4], middle), (c[4:], middle)]
            into += [([c[i], c[(i + 1) % 4], c[4 + (i + 1) % 4], c[4 + i]], middle) for i in range(4)]
        box(1, 0, 1.5, 0.8, walls)
        ridge = [(x, y + 2.5, z - 0.95), (x, y + 2.5, z + 0.95)]
        eaves = [(x + sx * 1.25, y + 1.4, z + sz * 0.95) for sx, sz in ((-1, -1), (1, -1), (1, 1), (-1, 1))]
        roofs += [([eaves[0], ridge[0], ridge[1], eaves[3]], middle),
                  ([eaves[1], ridge[0], ridge[1], eaves[2]], middle),
                  ([eaves[0], eaves[1], ridge[0]], middle), ([eaves[3], eaves[2], ridge[1]], middle)]
        for place in (-0.5, 0.5):  # towards the camera, and one towards the path
            windows.append(([(x + place + sx * 0.2, y + 0.9 + sy * 0.25, z + 0.81)
                             for sx, sy in ((-1, -1), (1, -1), (1, 1), (-1, 1))], middle))
        windows.append(([(x - side * 1.01, y + 0.9 + sy * 0.25, z + sz * 0.22)
                         for sz, sy in ((-1, -1), (1, -1), (1, 1), (-1, 1))], middle))
    write_model("Houses", [walls, roofs, windows])

    posts, lamps = [], []
    for number in range(16):
        z = -4 - 4.2 * number
        x = path_x(z) + (1.15 if number % 2 else -1.15)
        y = ground_y(x, z)
        posts += cone(x, y, z, 0.06, 1.25, 5, 0.7)
        lamps += cone(x, y + 1.25, z, 0.12, 0.26, 6, 1.3)
        posts += cone(x, y + 1.51, z, 0.22, 0.16, 6)
    write_model("Lamps", [posts, lamps])

    sky = []
    columns, levels = 32, 12  # from 30 degrees below the horizon to the top
    for i in range(columns):
        for k in range(levels):
            def corner(column, level):
                turn, up = column / columns * math.tau, math.radians(10 * level - 30)
                return (120 * math.cos(up) * math.cos(turn), 120 * math.sin(up),
                        120 * math.cos(up) * math.sin(turn), column / columns,
                        max(0, math.degrees(up) / 90))
            face = [corner(i, k), corner(i + 1, k), corner(i + 1, k + 1), corner(i, k + 1)]
            sky.append((face if k < levels - 1 else face[:3], tuple(2 * n for n in face[0][:3])))
    write_model("Dome", [sky], with_uvs=True)


def gem():
    def ring(radius, y, turn):
        angles = [(i + turn) * math.tau / 8 for i in range(8)]
        return [(radius * math.cos(a), y, radius * math.sin(a)) for a in angles]
    top, edge = ring(0.6, 0.5, 0), ring(1, 0.16, 0.5)
    faces = [top]
    for i in range(8):
        j = (i + 1) % 8
        faces += [(top[i], top[j], edge[i]), (edge[i], edge[j], top[j]), (edge[i], edge[j], (0, -0.95, 0))]
    write_model("Gem", [[(face, (0, 0, 0)) for face in faces]], folder="Gallery")


# --- Pictures ---

def wheel():
    """16 sectors; the first one lies at the top, the others follow clockwise."""
    colors = ("#e08a1e", "#fcf5e8", "#7d4f86", "#fcf5e8", "#5c8a3c", "#fcf5e8", "#2b7f9a", "#fcf5e8")
    body = '<circle cx="400" cy="400" r="396" fill="#8a3f2a"/>'
    for i in range(16):
        a, b = (math.radians(22.5 * (i + side) - 90) for side in (-0.5, 0.5))
        body += (f'<path fill="{colors[i % 8]}" d="M400 400 L{400 + 368 * math.cos(a):.2f}'
                 f' {400 + 368 * math.sin(a):.2f} A368 368 0 0 1 {400 + 368 * math.cos(b):.2f}'
                 f' {400 + 368 * math.sin(b):.2f} Z"/>')
        suit = list(SUITS)[i // 2 % 4]
        color = SUITS[suit] if i % 2 else PAPER
        paper = PAPER if i % 2 else colors[i % 8]
        body += (f'<g transform="rotate({22.5 * i} 400 400)">'
                 + symbol(suit, 400, 104, 76, color, paper)
                 + f'<text x="400" y="206" font-family="Quicksand" font-weight="700" font-size="44"'
                   f' text-anchor="middle" fill="{color}">{i + 1}</text></g>')
    body += "".join(f'<circle cx="{400 + 382 * math.cos(a):.1f}" cy="{400 + 382 * math.sin(a):.1f}"'
                    ' r="7" fill="#f5bd62"/>' for a in (math.radians(22.5 * i + 11.25) for i in range(16)))
    picture("Turntable/Wheel", 800, 800,
            body + '<circle cx="400" cy="400" r="70" fill="#8a3f2a"/><circle cx="400" cy="400" r="52"'
                   ' fill="#f5bd62"/>')
    picture("Turntable/Pointer", 90, 110,
            '<path d="M8 12 H82 L45 104 Z" fill="#5a2417" stroke="#5a2417" stroke-width="12"/>'
            '<path d="M18 18 H72 L45 86 Z" fill="#f5bd62"/>')


def stations():
    """Red tells the point, green how far on its way a place lies: first the road, then the station."""
    body, count = "", 7
    for i in range(count):
        x = 60 + i * 180
        red = 8 * i + 4
        if i:
            body += (f'<linearGradient id="g{i}"><stop stop-color="rgb({red},0,0)"/>'
                     f'<stop offset="1" stop-color="rgb({red},128,0)"/></linearGradient>'
                     f'<rect x="{x - 132}" y="50" width="84" height="20" fill="url(#g{i})"/>')
        body += (f'<linearGradient id="s{i}"><stop stop-color="rgb({red},128,0)"/>'
                 f'<stop offset="1" stop-color="rgb({red},255,0)"/></linearGradient>'
                 f'<circle cx="{x}" cy="60" r="42" fill="url(#s{i})"/>')
    picture("Valley/Stations", 60 * 2 + 180 * (count - 1), 120, body)


if __name__ == "__main__":
    valley()
    gem()
    wheel()
    stations()
