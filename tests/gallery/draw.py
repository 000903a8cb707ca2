#!/usr/bin/env python3
"""Draws the gallery's video anew. Run it after a change; the file is kept in the repository. Needs
the packages ffmpeg and librsvg2-bin."""
import math
import pathlib
import subprocess
import sys
import tempfile

ROOT = pathlib.Path(__file__).parent.parent.parent
sys.path.insert(0, str(ROOT / "content"))
import draw
from draw import PAPER, SUITS, symbol

WIDTH, HEIGHT, SECONDS, RATE = 640, 360, 4, 25


def card(suit, turn):
    """Goes round; the nearer, the larger."""
    angle = 2 * math.pi * turn
    near = 1 - 0.35 * math.cos(angle)
    x, y = WIDTH / 2 + 215 * math.sin(angle), HEIGHT / 2 - 42 * math.cos(angle)
    return near, (
        f'<g transform="translate({x:.2f} {y:.2f}) scale({0.8 * near:.4f})'
        f' rotate({14 * math.sin(angle):.2f})">'
        '<rect x="-62" y="-88" width="128" height="182" rx="14" fill="#2a0f08" fill-opacity="0.3"/>'
        f'<rect x="-64" y="-90" width="128" height="180" rx="14" fill="{PAPER}"/>'
        f'<circle r="44" fill="{SUITS[suit]}" fill-opacity="0.13"/>{symbol(suit, 0, 0, 62)}'
        f'<rect x="-64" y="-90" width="128" height="180" rx="14" fill="#5e2a1c"'
        f' fill-opacity="{0.8 * (1.35 - near):.3f}"/></g>')


draw.ASSETS = pathlib.Path(tempfile.mkdtemp())
for frame in range(SECONDS * RATE):
    cards = sorted(card(suit, frame / SECONDS / RATE + place / 4)
                   for place, suit in enumerate(SUITS))
    draw.picture(f"{frame:03}", WIDTH, HEIGHT,
                 '<radialGradient id="light"><stop stop-color="#b85c41"/>'
                 '<stop offset="1" stop-color="#7a3826"/></radialGradient>'
                 '<rect width="100%" height="100%" fill="url(#light)"/>'
                 + "".join(drawing for _, drawing in cards))
target = pathlib.Path(__file__).parent / "media/Suits.mp4"
target.parent.mkdir(exist_ok=True)
subprocess.run(["ffmpeg", "-loglevel", "error", "-y",
                "-framerate", str(RATE), "-i", draw.ASSETS / "%03d.png",
                "-i", ROOT / "content/Assets/Sounds/Music.ogg", "-t", str(SECONDS),
                "-c:v", "libx264", "-pix_fmt", "yuv420p", "-preset", "veryslow", "-crf", "26",
                "-c:a", "aac", "-b:a", "48k", "-movflags", "+faststart", "-bitexact", target],
               check=True)
