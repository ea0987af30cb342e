"""The pack of texts and speech bubbles. The app contains the same pack, and can also download it from the
services. Their setting `textPackId` contains the id of the pack's record."""
import tables.text_pack  # noqa: F401


def give(world):
    archive = world.archive("/VYP/packs/Abc.zip", world.pictures("creator/Assets/Abc", "Assets/Abc"))
    world.record("Assets", "textPack", assetPath="Assets/Abc", isFree=True, assetFUrl=archive, assetD1Url=archive,
                 assetD2Url=archive, downloadCount=0)
