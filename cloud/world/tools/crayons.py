"""Symbols of the Phosphor set, as if drawn by a child with crayons, in a square of 200."""
from kit import put

# Shaky lines, and strokes through which the paper is visible.
HAND = ('<filter id="hand" x="-5%" y="-5%" width="110%" height="110%"><feTurbulence baseFrequency=".035" numOctaves="2" seed="4"/>'
        '<feDisplacementMap in="SourceGraphic" scale="9" xChannelSelector="R" yChannelSelector="G"/></filter>')
STROKES = ('<filter id="strokes" x="0" y="0" width="100%" height="100%"><feTurbulence type="fractalNoise" baseFrequency=".03 .42" numOctaves="2" '
           'seed="7"/><feColorMatrix values="0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  0 0 0 -9 5.2" result="grain"/>'
           '<feComposite in="SourceGraphic" in2="grain" operator="in"/></filter>')
SLANT = 38


def crayon(name, colour):
    filled = f"ph:{name}-fill"
    return (HAND + STROKES + '<g filter="url(#hand)">' + put(filled, 100, 100, 176, "#fffdf4")
            + f'<g transform="rotate({-SLANT} 100 100)" filter="url(#strokes)"><g transform="rotate({SLANT} 100 100)">{put(filled, 103, 103, 176, colour)}</g></g>'
            + put(f"ph:{name}", 100, 100, 180, "#3a3430") + "</g>")
