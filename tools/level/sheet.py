#!/usr/bin/env python3
"""Draws levels side by side, as they look from afar.

    tools/level/sheet.py OUT.png assets/Resources/Levels/Teapot.xml ...
"""
import os
import shutil
import subprocess
import sys
import xml.etree.ElementTree as xml

if len(sys.argv) < 3 or not sys.argv[1].endswith(".png"):
    sys.exit(__doc__.strip())
if not shutil.which("rsvg-convert"):
    sys.exit("The picture is drawn by rsvg-convert, of the package librsvg2-bin.")

SIZE, COLUMNS = 16, 8  # of a bubble; levels in a row
COLORS = {"Red": "#F2555A", "Blue": "#3FA7F5", "Green": "#58C863", "Yellow": "#FFC83A", "Purple": "#A866E6", "?": "#D9D2C5",
          "?0": "#F4A6A6", "?1": "#A6C8F4", "?2": "#AEE3B4", "?3": "#F7E6A0", "?4": "#D3B5EE"}
LETTERS = dict(zip("RBGYP", ("Red", "Blue", "Green", "Yellow", "Purple")))
SIGNS = {"PlusPiece": "+", "MinusPiece": "–", "FillPowerPiece": "!", "MorphPiece": "~", "FirePiece": "F",
         "PowerPieceHorizontal": "H", "PowerPieceVertical": "V", "PowerPieceTriple": "T", "RainbowPiece": "W"}
PLAIN = {"FrozenPiece": "#D8F3FF", "CloudPiece": "#FFFFFF", "DeathPiece": "#26202B", "MetalPiece": "#7B8794",
         "SpikePiece": "#5B4A3A", "BumperPiece": "#FF7AC0"}


def legend(root):
    letters = {"?": ("NormalPiece:?", "")} | {str(i): (f"NormalPiece:?{i}", "") for i in range(5)}
    for letter, color in LETTERS.items():
        letters |= {letter: (f"NormalPiece:{color}", ""), letter.lower(): (f"GoalPiece:{color}", "")}
    letters |= dict(zip("*ox#^%", ((kind, "") for kind in PLAIN)))
    return letters | {l.get("letter"): (l.get("piece"), l.get("attachments") or "") for l in root.findall("legend")}


def draw(file, left, top):
    root = xml.parse(file).getroot()
    letters = legend(root)
    rows = [row.split() for row in root.find("rows").text.splitlines() if row.strip()]
    shapes, half = [], SIZE / 2
    for y, row in enumerate(rows):
        for x, letter in enumerate(row):
            if letter == ".":
                continue
            piece, lying = letters[letter]
            kind, _, color = piece.partition(":")
            kind, _, angle = kind.partition("@")
            at = f'transform="translate({left + SIZE * (x + y % 2 / 2) + half} {top + SIZE * 0.866 * y + half}) rotate({-int(angle or 0)})"'
            fill = COLORS.get(color) or PLAIN.get(kind, "#FF9D1F")
            body = f'<rect x="-{half}" y="-{half}" width="{SIZE}" height="{SIZE}"' if kind == "BumperPiece" else f'<circle r="{half * 0.96}"'
            inside = '<circle r="4.5" fill="#FFF"/><path d="M-4-2l0-5 4 3 4-3 0 5z" fill="#FFF"/>' if kind == "GoalPiece" else ""
            if kind in SIGNS:
                inside = f'<text y="4.5" font-size="13" font-weight="bold" text-anchor="middle">{SIGNS[kind]}</text>'
            if "Chain" in lying:
                turn = lying.split("@")[1].split()[0] if "@" in lying else 0
                inside += f'<path d="M-{half} 0H{half}" stroke="#333" stroke-width="3" transform="rotate(-{turn})"/>'
            inside += '<path d="M-4-3H4V4H-4z" fill="#8A5A10"/>' if "Lock" in lying else ""
            inside += '<circle r="7" fill="#1D2B4A" opacity=".85"/>' if "Ink" in lying or "Squid" in lying else ""
            shapes.append(f'<g {at}>{body} fill="{fill}"/>{inside}</g>')
    name = os.path.basename(file).removesuffix(".xml")
    return f'<text x="{left}" y="{top - 6}" font-size="13" fill="#FFF">{name}</text>' + "".join(shapes), len(rows)


picture, top = "", 24
for first in range(2, len(sys.argv), COLUMNS):
    drawn = [draw(file, 10 + i * SIZE * 12.8, top) for i, file in enumerate(sys.argv[first:first + COLUMNS])]
    picture += "".join(shapes for shapes, _ in drawn)
    top += max(rows for _, rows in drawn) * SIZE * 0.866 + 34
width = 10 + SIZE * 12.8 * min(COLUMNS, len(sys.argv) - 2)
svg = f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{top}"><rect width="100%" height="100%" fill="#3D6F8E"/>{picture}</svg>'
subprocess.run(["rsvg-convert", "-o", sys.argv[1]], input=svg.encode(), check=True)
