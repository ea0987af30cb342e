"""The classrooms: grids of eight tiles a page, and what a class does."""
from kit import *

for name, icon in (("prev", "ph:caret-left-bold"), ("next", "ph:caret-right-bold")):
    button(f"assets/{name}.png", 90, 70, GO, icon=icon)
