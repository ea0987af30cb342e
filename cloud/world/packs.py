"""Asset packs: pictures for the creator's shelves. A pack is a folder below Assets/ of the tablet."""
from kit import *

PACKS = {
    "Farm": "cow pig ewe goat rooster chicken duck horse".split(),
}

for pack, drawings in PACKS.items():
    for name in drawings:
        picture(f"{pack}/{name}.png", 200, 200, put(name, 100, 100, 190))


def give(world):
    for pack in PACKS:
        archive = world.archive(f"/VYP/packs/{pack}.zip", world.pictures(pack, f"Assets/{pack}"))
        # The services count the versions. An older one is brought up to date by the whole pack.
        world.record("Assets", f"pack{pack}", assetPath=f"Assets/{pack}", isFree=True, assetFUrl=archive, assetD1Url=archive,
                     assetD2Url=archive, downloadCount=0)
