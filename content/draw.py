#!/usr/bin/env python3
"""Draws the sample's pictures, models and sounds anew. Run it after a change; the files are kept
in the repository. Needs the packages ffmpeg, librsvg2-bin and fonts-quicksand."""
import array
import base64
import json
import math
import pathlib
import random
import subprocess
import wave

ASSETS = pathlib.Path(__file__).parent / "Assets"
CARD = "Res/Character/NPC/ZOLOCard"  # where the client looks for cards

PAPER = "#fcf5e8"
SUITS = {
    "Sun": "#e08a1e",
    "Moon": "#7d4f86",
    "Leaf": "#5c8a3c",
    "Drop": "#2b7f9a",
}
# In a square from -50 to 50, in the colour of the suit; "paper" stands for that of the card.
SYMBOLS = {
    "Sun": '<circle r="21"/>' + "".join(
        f'<line y1="-31" y2="-43" stroke-width="9" transform="rotate({a})"/>'
        for a in range(0, 360, 45)),
    "Moon": '<path d="M12 -42 A42 42 0 1 0 42 14 A36 36 0 0 1 12 -42 Z"/>'
            '<circle cx="28" cy="-20" r="6"/>',
    "Leaf": '<path d="M0 -46 C36 -22 34 18 0 38 C-34 18 -36 -22 0 -46 Z"/>'
            '<path d="M0 -18 V28 M0 6 L14 -8 M0 20 L-14 6" fill="none" stroke="paper"'
            ' stroke-width="5"/>',
    "Drop": '<path d="M0 -46 C14 -22 32 -6 32 14 A32 32 0 0 1 -32 14 C-32 -6 -14 -22 0 -46 Z"/>'
            '<path d="M-17 14 A17 17 0 0 0 0 31" fill="none" stroke="paper" stroke-width="6"/>',
}


def picture(name, width, height, body):
    svg = (f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}"'
           f' stroke-linecap="round" stroke-linejoin="round">{body}</svg>')
    file = ASSETS / (name + ".png")
    file.parent.mkdir(parents=True, exist_ok=True)
    file.write_bytes(subprocess.run(["rsvg-convert"], input=svg.encode(), check=True,
                                    stdout=subprocess.PIPE).stdout)


def symbol(suit, x, y, size, color=None, paper=PAPER):
    color = color or SUITS[suit]
    return (f'<g transform="translate({x} {y}) scale({size / 100})" fill="{color}"'
            f' stroke="{color}" stroke-width="0">{SYMBOLS[suit].replace("paper", paper)}</g>')


def cards():
    """A face is a picture of its suit with a number on it, which is white here."""
    for suit, color in SUITS.items():
        corner = symbol(suit, 56, 130, 44)
        picture(f"{CARD}/Model/Textures/card_front_{suit}", 400, 560,
                f'<rect width="400" height="560" fill="{PAPER}"/>'
                f'<circle cx="200" cy="280" r="122" fill="{color}" fill-opacity="0.13"/>'
                + symbol(suit, 200, 280, 170) + corner
                + f'<g transform="rotate(180 200 280)">{corner}</g>')
    for number in range(1, 8):
        corner = (f'<text x="56" y="88" font-family="Quicksand" font-weight="700"'
                  f' font-size="84" text-anchor="middle" fill="#fff">{number}</text>')
        picture(f"{CARD}/Model/Textures/card_{number}", 400, 560,
                corner + f'<g transform="rotate(180 200 280)">{corner}</g>')


def card_backs():
    """For the cards themselves, and for the pile."""
    colors = {"Sun": ("#b4543a", "#f0b45a"), "Moon": ("#6b4a78", "#c9a6d4"),
              "Leaf": ("#4e7237", "#b3cd83"), "Drop": ("#25708b", "#8ccbdc")}
    for number, (suit, (ground, color)) in enumerate(colors.items()):
        diamonds = "".join(
            symbol(suit, 200 + x * 36, y * 70, 42, color, ground)
            for y in range(1, 8) for x in range(-4, 5) if (x + y) % 2)
        for kind in ("back_face", "pile"):
            picture(f"{CARD}/Model/Textures/custom_card_{kind}_{number}", 400, 560,
                    f'<rect width="400" height="560" fill="{PAPER}"/>'
                    '<clipPath id="c"><rect x="24" y="24" width="352" height="512" rx="26"/></clipPath>'
                    f'<rect x="24" y="24" width="352" height="512" rx="26" fill="{ground}"/>'
                    f'<g clip-path="url(#c)">{diamonds}</g>')


def further_backs():
    """Of the content package "backs"; two patterns of all four suits."""
    suits = list(SUITS)
    garden = "".join(symbol(suits[(x + y) % 4], 200 + x * 72, 280 + y * 72, 46, "#fcf5e8", "#2e4a3f")
                     for y in range(-3, 4) for x in range(-2, 3))
    night = symbol("Moon", 200, 280, 120, "#f0b45a", "#1f2a4a")
    for width, height, color in ((95, 115, "#c9d4f0"), (145, 220, "#f0b45a")):
        for turn in range(12):
            angle = math.pi * turn / 6
            night += symbol("Sun", 200 + width * math.cos(angle), 280 + height * math.sin(angle), 30,
                            color, "#1f2a4a")
    for number, (ground, pattern) in enumerate((("#2e4a3f", garden), ("#1f2a4a", night)), 4):
        for kind in ("back_face", "pile"):
            picture(f"Backs/custom_card_{kind}_{number}", 400, 560,
                    f'<rect width="400" height="560" fill="{PAPER}"/>'
                    '<clipPath id="c"><rect x="24" y="24" width="352" height="512" rx="26"/></clipPath>'
                    f'<rect x="24" y="24" width="352" height="512" rx="26" fill="{ground}"/>'
                    f'<g clip-path="url(#c)">{pattern}</g>')


def light_and_shapes():
    picture("Panel", 64, 64, '<rect width="64" height="64" rx="32" fill="#fff"/>')
    knobs = ((20, 40), (32, 22), (44, 36))  # of three sliders
    picture("Windows/Settings", 64, 64, "".join(
        f'<path d="M{x} 12 V{y - 6} M{x} {y + 6} V52 " stroke="#fff" stroke-width="5"/>'
        f'<circle cx="{x}" cy="{y}" r="5" fill="none" stroke="#fff" stroke-width="4"/>'
        for x, y in knobs))
    picture("Table/Spark", 64, 64,
            '<radialGradient id="g"><stop stop-color="#fff"/>'
            '<stop offset="0.25" stop-color="#fff" stop-opacity="0.9"/>'
            '<stop offset="0.45" stop-color="#fff" stop-opacity="0.25"/>'
            '<stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient>'
            '<circle cx="32" cy="32" r="32" fill="url(#g)"/>')


def card_model():
    """A sheet of 1 x 1.4 with its face to -z: its back, its front, and what lies around it as a
    shadow. It bends inwards and outwards, about both axes, at two corners, and twists."""
    columns, rows, margin = 8, 12, 0.16

    def bent(along, amount):  # round a pole; the face is inside for positive amounts
        angle = along * amount
        return math.sin(angle) / amount, -(1 - math.cos(angle)) / amount

    def rolled(amount):
        def shape(u, v):
            x, z = bent(u - 0.5, amount)
            return x, (v - 0.5) * 1.4, z
        return shape

    def arched(amount):
        def shape(u, v):
            y, z = bent((v - 0.5) * 1.4, amount)
            return u - 0.5, y, z
        return shape

    def curled(side):  # the lower corner of a side
        def shape(u, v):
            near = max(0, 0.75 - (u if side < 0 else 1 - u) - v) / 0.75
            return u - 0.5 - side * 0.1 * near ** 2, (v - 0.5) * 1.4, -0.35 * near ** 2
        return shape

    def twisted(u, v):
        angle = (v - 0.5) * 0.9
        return (u - 0.5) * math.cos(angle), (v - 0.5) * 1.4, (u - 0.5) * math.sin(angle)

    def flat(u, v):
        return u - 0.5, (v - 0.5) * 1.4, 0.0

    shapes = {"Inner": rolled(1.6), "Outer": rolled(-1.6), "Bow": arched(0.9), "Arch": arched(-0.9),
              "LeftCorner": curled(-1), "RightCorner": curled(1), "Twist": twisted}

    def normal(shape, u, v):
        step = 0.01
        a = [q - p for p, q in zip(shape(u - step, v), shape(u + step, v))]
        b = [q - p for p, q in zip(shape(u, v - step), shape(u, v + step))]
        n = [a[2] * b[1] - a[1] * b[2], a[0] * b[2] - a[2] * b[0], a[1] * b[0] - a[0] * b[1]]
        length = math.hypot(*n)
        return [x / length for x in n]

    data = bytearray()
    views, accessors = [], []

    def add(values, kind, code, component):
        flat_values = [n for value in values for n in value] if kind != "SCALAR" else values
        content = array.array(code, flat_values).tobytes()
        views.append({"buffer": 0, "byteOffset": len(data), "byteLength": len(content)})
        accessor = {"bufferView": len(views) - 1, "componentType": component,
                    "count": len(values), "type": kind}
        if kind == "VEC3":
            accessor["min"] = [round(min(v[i] for v in values), 6) for i in range(3)]
            accessor["max"] = [round(max(v[i] for v in values), 6) for i in range(3)]
        accessors.append(accessor)
        data.extend(content + bytes(-len(content) % 4))
        return len(accessors) - 1

    floats, shorts = 5126, 5123
    vec3 = lambda values: add(values, "VEC3", "f", floats)
    mirrored = lambda p: [-p[0], p[1], p[2]]  # the file's x points the other way than the engine's

    def part(is_back, border):
        texture = [(x / columns, y / rows) for y in range(rows + 1) for x in range(columns + 1)]
        grow = lambda t: 0.5 + (t - 0.5) * (1 + border)
        places = [(grow(u), grow(v)) for u, v in texture]
        side = -1 if is_back else 1
        moved = lambda shape: [mirrored([q - p for p, q in zip(flat(u, v), shape(u, v))])
                               for u, v in places]
        turned = lambda shape: [mirrored([side * (q - p) for p, q in zip(normal(flat, u, v),
                                                                         normal(shape, u, v))])
                                for u, v in places]
        corners = []
        for y in range(rows):
            for x in range(columns):
                a = y * (columns + 1) + x
                b, c, d = a + 1, a + columns + 1, a + columns + 2
                corners += [a, c, b, b, c, d] if is_back else [a, b, c, b, d, c]
        return {
            "attributes": {
                "POSITION": vec3([mirrored(flat(u, v)) for u, v in places]),
                "NORMAL": vec3([mirrored([side * n for n in normal(flat, u, v)])
                                for u, v in places]),
                "TEXCOORD_0": add([(1 - u if is_back else u, 1 - v) for u, v in texture], "VEC2",
                                  "f", floats),
            },
            "indices": add(corners, "SCALAR", "H", shorts),
            "targets": [{"POSITION": vec3(moved(shape)), "NORMAL": vec3(turned(shape))}
                        for shape in shapes.values()],
        }

    model = {
        "asset": {"version": "2.0"},
        "scene": 0,
        "scenes": [{"nodes": [0]}],
        "nodes": [{"name": "Card", "mesh": 0}],
        "meshes": [{"name": "Card", "weights": [0] * len(shapes),
                    "primitives": [part(True, 0), part(False, 0), part(False, margin)],
                    "extras": {"targetNames": list(shapes)}}],
        "buffers": [{"byteLength": len(data), "uri": "data:application/octet-stream;base64,"
                     + base64.b64encode(bytes(data)).decode()}],
        "bufferViews": views,
        "accessors": accessors,
    }
    (ASSETS / "Card/Card.gltf").write_text(json.dumps(model, indent=1) + "\n")


def sheet_model():
    """A plain sheet of 1 x 1 with its face to -z."""
    corners = [(-0.5, -0.5), (-0.5, 0.5), (0.5, 0.5), (0.5, -0.5)]
    data = array.array("f", [n for x, y in corners for n in (-x, y, 0)]
                       + [n for _ in corners for n in (0, 0, -1)]
                       + [n for x, y in corners for n in (x + 0.5, 0.5 - y)]).tobytes()
    data += array.array("H", [0, 2, 1, 2, 0, 3]).tobytes()
    accessor = lambda view, kind, count, component: {
        "bufferView": view, "componentType": component, "count": count, "type": kind}
    model = {
        "asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}],
        "nodes": [{"name": "Sheet", "mesh": 0}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "NORMAL": 1, "TEXCOORD_0": 2},
                                    "indices": 3}]}],
        "buffers": [{"byteLength": len(data), "uri": "data:application/octet-stream;base64,"
                     + base64.b64encode(data).decode()}],
        "bufferViews": [{"buffer": 0, "byteOffset": at, "byteLength": length}
                        for at, length in ((0, 48), (48, 48), (96, 32), (128, 12))],
        "accessors": [accessor(0, "VEC3", 4, 5126) | {"min": [-0.5, -0.5, 0], "max": [0.5, 0.5, 0]},
                      accessor(1, "VEC3", 4, 5126), accessor(2, "VEC2", 4, 5126),
                      accessor(3, "SCALAR", 6, 5123)],
    }
    (ASSETS / "Table/Sheet.gltf").write_text(json.dumps(model, indent=1) + "\n")


RATE = 44100


def save(name, samples):
    file = ASSETS / "Sounds" / (name + ".wav")
    file.parent.mkdir(parents=True, exist_ok=True)
    with wave.open(str(file), "wb") as out:
        out.setnchannels(1)
        out.setsampwidth(2)
        out.setframerate(RATE)
        out.writeframes(array.array(
            "h", [int(max(-1, min(1, s)) * 32000) for s in samples]).tobytes())
    return file


def sound(name, seconds, at):
    """`at` tells the sample at a time, from -1 to 1."""
    save(name, [at(i / RATE) for i in range(int(seconds * RATE))])


def music():
    """A quiet round of four chords; what still sounds at its end goes on at its start."""
    bar = 4 * RATE
    samples = [0.0] * (4 * bar)

    def note(start, key, seconds, loudness, attack, overtones):
        step = 2 * math.pi * 440 * 2 ** ((key - 69) / 12) / RATE
        for i in range(int(seconds * RATE)):
            t = i / (seconds * RATE)
            shape = min(1, i / (attack * RATE)) * (1 - t) ** 2 * loudness
            samples[(start + i) % len(samples)] += shape * sum(
                share * math.sin(step * i * n) for n, share in overtones)

    chords = [(48, 55, 64, 67, 74), (45, 52, 60, 64, 72), (41, 53, 60, 64, 69), (43, 50, 59, 64, 71)]
    melody = [2, 3, 4, 3, 2, 4, 3, 1]
    for place, chord in enumerate(chords):
        for key in chord[:3]:
            note(place * bar, key, 6, 0.09, 0.8, [(1, 1), (2, 0.25)])
        for beat, which in enumerate(melody):
            if (place + beat) % 5 != 3:
                note(place * bar + beat * bar // 8, chord[which] + 12, 1.6, 0.13, 0.004,
                     [(1, 1), (4, 0.18)])
    file = save("Music", samples)
    subprocess.run(["ffmpeg", "-loglevel", "error", "-y", "-i", file, "-c:a", "libvorbis", "-q:a",
                    "2", "-bitexact", "-map_metadata", "-1", file.with_suffix(".ogg")], check=True)
    file.unlink()


def sounds():
    noise = random.Random(7)
    last = 0.0

    def paper(share):  # noise without its highest tones
        nonlocal last
        last += (noise.uniform(-1, 1) - last) * share
        return last

    # A card slides over the others.
    sound("Slide", 0.16, lambda t: 0.8 * paper(0.5) * math.sin(math.pi * t / 0.16) ** 2)

    # It lands, and two soft tones answer.
    def land(t):
        slap = paper(0.25) * math.exp(-t * 60) * 1.5
        thump = math.sin(2 * math.pi * 110 * t) * math.exp(-t * 28) * 0.5
        chime = sum(math.sin(2 * math.pi * pitch * (t - start)) * math.exp(-(t - start) * 9) * 0.13
                    for pitch, start in ((784, 0.03), (1175, 0.1)) if t > start)
        return (slap + thump + chime) * min(1, (0.6 - t) * 20)

    sound("Land", 0.6, land)

    # All cards are played: a chord, one tone after the other.
    def praise(t):
        return min(1, (2.2 - t) * 4) * sum(
            math.sin(2 * math.pi * 440 * 2 ** ((key - 69) / 12) * (t - start) * overtone)
            * math.exp(-(t - start) * 2.4 * overtone) * 0.16 / overtone
            for start, key in ((0, 72), (0.1, 76), (0.2, 79), (0.3, 84), (0.42, 88))
            for overtone in (1, 2) if t > start)

    sound("Praise", 2.2, praise)


if __name__ == "__main__":
    cards()
    card_backs()
    further_backs()
    light_and_shapes()
    card_model()
    sheet_model()
    sounds()
    music()
