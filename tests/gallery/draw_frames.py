#!/usr/bin/env python3
"""Draws the gallery's frames, digits and postcard anew. Needs the packages librsvg2-bin and fonts-quicksand."""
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


def postcard():
    """A lake at dusk: what is above the shore shows again in the water, paler and flatter."""
    land = ('<circle cx="500" cy="196" r="44" fill="#fbe3b0"/>'
            '<path d="M0 300 L110 170 L178 232 L300 96 L410 226 L470 180 L620 300 Z" fill="#8a6a86"/>'
            '<path d="M300 96 L340 143 L312 150 L290 136 L262 139 Z" fill="#fcf5e8"/>'
            '<path d="M0 300 V236 L70 210 L210 300 Z M390 300 L560 222 L720 262 V300 Z" fill="#5d4a68"/>')
    trees = "".join(f'<path d="M{x} 304 l{h * 0.22} 0 l{-h * 0.11} {-h} Z" fill="#34415a"/>'
                    for x, h in ((18, 84), (44, 112), (72, 70), (96, 92), (600, 76), (626, 118),
                                 (658, 90), (686, 104)))
    draw.picture("Postcards/Lake", 720, 480,
                 '<linearGradient id="sky" x2="0" y2="1"><stop stop-color="#6d5a86"/>'
                 '<stop offset="0.7" stop-color="#e79a6b"/><stop offset="1" stop-color="#f6c98a"/>'
                 '</linearGradient><rect width="720" height="302" fill="url(#sky)"/>' + land + trees +
                 '<g transform="translate(0 480) scale(1 -0.6)">'
                 '<rect width="720" height="302" fill="url(#sky)"/>' + land + trees + '</g>'
                 '<rect y="300" width="720" height="180" fill="#3d6f86" fill-opacity="0.45"/>'
                 + "".join(f'<path d="M{x} {y} h{w}" stroke="#fcf5e8" stroke-opacity="0.5"'
                           ' stroke-width="3"/>'
                           for x, y, w in ((470, 330, 60), (440, 352, 110), (486, 376, 48),
                                           (130, 366, 70), (230, 420, 90), (60, 440, 50),
                                           (560, 430, 80))))


draw.ASSETS = HERE / "Assets"
moons()
digits()
triangle()
postcard()
