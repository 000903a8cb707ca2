#!/usr/bin/env python3
"""Draws the pictures of the launch window anew, in the style of the sample. Run it after a change;
the files are kept in the repository. Needs the packages librsvg2-bin and fonts-quicksand."""
import pathlib
import sys

sys.path.insert(0, str(pathlib.Path(__file__).parent.parent / "content"))
import draw
from draw import PAPER, SUITS, symbol

draw.ASSETS = pathlib.Path(__file__).parent / "Launch"

SHADOW = ('<filter id="s" x="-20%" y="-20%" width="140%" height="140%">'
          '<feGaussianBlur stdDeviation="16"/></filter>')


def card(suit, transform):
    return (f'<g transform="{transform}">'
            '<rect x="-118" y="-162" width="240" height="338" rx="26" fill="#2a0f08"'
            ' fill-opacity="0.55" filter="url(#s)"/>'
            f'<rect x="-120" y="-170" width="240" height="340" rx="24" fill="{PAPER}"/>'
            f'<circle r="78" fill="{SUITS[suit]}" fill-opacity="0.13"/>'
            + symbol(suit, 0, 0, 112) + symbol(suit, -86, -134, 34)
            + f'<g transform="rotate(180)">{symbol(suit, -86, -134, 34)}</g></g>')


def cards():
    """The suits as cards: spread about a point below them, and each by itself, to be moved."""
    fan = ""
    for place, suit in enumerate(SUITS):
        fan += card(suit, f"translate(530 1090) rotate({15 * place - 22.5}) translate(0 -820)")
        draw.picture("Card" + suit, 320, 420, SHADOW + card(suit, "translate(160 210)"))
    draw.picture("Cards", 1060, 600, SHADOW + fan)


def bulb():
    """Stands beside a tip."""
    gold = "#f5bd62"
    draw.picture("Tip", 96, 96, f'<circle cx="48" cy="40" r="26" fill="{gold}"/>'
                 f'<path d="M36 60h24v8h-24zM39 74h18" stroke="{gold}" stroke-width="6" fill="{gold}"/>'
                 f'<path d="M40 40l8 8 8-8" stroke="{PAPER}" stroke-width="5" fill="none"/>')


def logo():
    """The game's name; two suits stand for its round letters."""
    gold = "#f5bd62"
    letters = "".join(
        f'<text x="{x}" y="176" font-family="Quicksand" font-weight="700" font-size="190"'
        f' text-anchor="middle" fill="{PAPER}">{letter}</text>' for x, letter in ((80, "Z"), (306, "l")))
    draw.picture("Logo", 476, 220, letters + symbol("Sun", 214, 122, 128, gold)
                 + symbol("Moon", 396, 122, 124, gold, "#a14d37"))


def shapes():
    draw.picture("Panel", 64, 64, '<rect width="64" height="64" rx="32" fill="#fff"/>')
    draw.picture("Bar", 24, 24, '<rect width="24" height="24" rx="12" fill="#fff"/>')
    draw.picture("../Res/UI/UIAtlas_CN/empty", 4, 4, "")  # what images show until there is more


def coin():
    draw.picture("../Res/UI/Coin", 96, 96, '<circle cx="48" cy="48" r="46" fill="#c9822b"/>'
                 '<circle cx="48" cy="46" r="43" fill="#f5bd62"/>'
                 '<circle cx="48" cy="46" r="33" fill="#e9a545"/>' + symbol("Sun", 48, 46, 48, "#fbe3b0"))


def nobody():
    """A player whose face isn't there yet."""
    draw.picture("../Res/UI/Nobody", 188, 188, '<clipPath id="c"><rect width="188" height="188" rx="20"/></clipPath>'
                 '<g clip-path="url(#c)"><rect width="188" height="188" fill="#dccbb8"/>'
                 '<g fill="#b89f89"><circle cx="94" cy="76" r="36"/><ellipse cx="94" cy="184" rx="68" ry="62"/></g></g>')


cards()
bulb()
logo()
shapes()
coin()
nobody()
