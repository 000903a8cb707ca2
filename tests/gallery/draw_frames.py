#!/usr/bin/env python3
"""Draws the gallery's frames and digits anew. Needs the packages librsvg2-bin and fonts-quicksand."""
import math
import pathlib
import sys

HERE = pathlib.Path(__file__).parent
sys.path.insert(0, str(HERE.parent.parent / "content"))
import draw


def moons():
    """One round of the moon: the lit part lies between the rim and an arc of changing width."""
    for i in range(8):
        share = math.cos(i * math.pi / 4)
        waxing = i < 4
        rim = f'M64 12 A52 52 0 0 {int(waxing)} 64 116'
        bend = int((share > 0) != waxing)
        arc = f'A{abs(share) * 52:.1f} 52 0 0 {bend} 64 12 Z'
        draw.picture(f"Frames/Moon_{i + 1}", 128, 128,
                '<circle cx="64" cy="64" r="52" fill="#3f4a63"/>'
                f'<path d="{rim} {arc}" fill="#f3d9a0"/>')


def digits():
    for digit in range(10):
        draw.picture(f"Frames/Digit{digit}", 56, 80,
                '<text x="28" y="66" font-family="Quicksand" font-weight="700" font-size="78"'
                f' text-anchor="middle" fill="#fff">{digit}</text>')


def triangle():
    draw.picture("Frames/Triangle", 160, 110, '<path d="M0 110 H160 L80 0 Z" fill="#fff"/>')


draw.ASSETS = HERE / "Assets"
moons()
digits()
triangle()
