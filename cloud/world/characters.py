"""The pack of animated characters. The creator's shelf shows them in the folder "Animation"."""
import json

import tables.bee, tables.crab, tables.dolphin, tables.fish, tables.snail, tables.turtle  # noqa: E401, F401
from kit import *
from kit.friends import friend
from kit.heroes import hero

# Characters that the app itself contains, too. The values are the drawing that the shelf shows for the
# character, and the character's scale. The scale makes it small enough for children's pages, where most
# frames are 500 units high.
OWN = {"bee": ("honeybee", 0.65), "crab": ("crab", 0.65), "dolphin": ("dolphin", 0.6), "fish": ("tropical-fish", 0.4),
       "snail": ("snail", 0.65), "turtle": ("turtle", 0.42)}
HEROES = {
    "amina": ("girl-medium-dark-skin-tone", "#ffc93c"), "ben": ("boy-light-skin-tone", "#2a7f3b"), "bear": ("bear", "#2a7f3b"),
    "cat": ("cat-face", "#1c6bb5"), "dog": ("dog-face", "#6a3fa8"), "fox": ("fox", "#1c6bb5"), "frog": ("frog", "#ff9d42"),
    "lion": ("lion", "#cf3a2c"), "monkey": ("monkey-face", "#2a7f3b"), "panda": ("panda", "#ffc93c"),
    "rabbit": ("rabbit-face", "#cf3a2c"),
    "sofia": ("girl-medium-skin-tone", "#d6336c")}

for name, (drawing, _) in OWN.items():
    picture(f"Animation/{name.title()}.png", 160, 160, put(drawing, 80, 80, 156))
for name, (face, shirt) in HEROES.items():
    trousers = "#3d5a80" if "skin" in face else None
    hero(name, face, shirt, trousers)
    picture(f"Animation/{name.title()}.png", 160, 160, friend(face, 76, 152, 144, "wave", shirt, trousers=trousers))


def give(world):
    files = world.pictures("Animation", "SpineAnimation/Animation")
    for name in OWN | HEROES:
        here = f"SpineAnimation/Spine/{name.title()}"
        skeleton = json.loads((world.drawn / f"spine_example/{name}/skeleton.json").read_text())
        if name in OWN:
            root = skeleton["bones"][0]
            root |= {"xScale": root.get("xScale", 1) * OWN[name][1], "yScale": OWN[name][1]}
        files |= world.pictures(f"spine_example/{name}/Images", here + "/Images")
        files[here + "/skeleton.json"] = json.dumps(skeleton, separators=(",", ":"))
        files[here + "/Animations.txt"] = "".join(f"{animation};" for animation in skeleton["animations"])
    archive = world.archive("/VYP/packs/Animation.zip", files)
    world.record("Assets", "packAnimation", assetPath="Assets/Animation", isFree=True, assetFUrl=archive, assetD1Url=archive,
                 assetD2Url=archive, downloadCount=0)
