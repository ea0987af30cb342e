"""Draws particles for page effects, masks for frames, and a picture that replaces missing ones."""
from kit import *

# Page effects colour and stretch these particles.
picture("Reader/Textures/generic_particle.png", 32, 32,
        '<radialGradient id="soft"><stop stop-color="#fff"/><stop offset=".5" stop-color="#fff" stop-opacity=".8"/>'
        '<stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient><circle cx="16" cy="16" r="16" '
        'fill="url(#soft)"/>')
picture("Reader/Textures/sparkle_particle.png", 64, 64,
        '<radialGradient id="gleam"><stop stop-color="#fff"/><stop offset="1" stop-color="#fff" stop-opacity="0"/>'
        '</radialGradient>'
        '<circle cx="32" cy="32" r="18" fill="url(#gleam)" opacity=".8"/>'
        '<path d="M32 0Q34 30 64 32Q34 34 32 64Q30 34 0 32Q30 30 32 0Z" fill="#fff"/>')

# A mask hides what is outside of a frame. When a child edits a frame of a comic, the app enlarges the mask
# 1.706 times. Its white opening is then as large as the frame: 497 x 497 or 1004 x 497 units.
for path, width, opening in (("creator/trial3.png", 300, 497), ("creator/rectangle_mask1.png", 600, 1004)):
    picture(path, width, 300, box(0, 0, width, 300, 0, "#000"),
            box((width - opening / 1.706) / 2, (300 - 497 / 1.706) / 2, opening / 1.706, 497 / 1.706, 0, "#fff"))

# The app shows this picture in place of a missing one.
picture("creator/asset_delete.png", 140, 140,
        '<rect x="5" y="5" width="130" height="130" rx="24" fill="#fff8e8" stroke="#b07a3c" stroke-width="5" '
        'stroke-dasharray="16 10"/>',
        put("ph:image-broken-fill", 70, 70, 80, "#b07a3c"))
