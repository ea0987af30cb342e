"""The pack of texts and speech bubbles, as it is built into the app. The setting `textPackId` of the services
contains the id of its record."""
import tables.text_pack  # noqa: F401


def give(world):
    archive = world.archive("/VYP/packs/Abc.zip", world.pictures("creator/Assets/Abc", "Assets/Abc"))
    world.record("Assets", "textPack", assetPath="Assets/Abc", isFree=True, assetFUrl=archive, assetD1Url=archive,
                 assetD2Url=archive, downloadCount=0)
