"""The creator's five tutorial films, which are all the same one. To record it again:

    ninja -C build/dev film && build/dev/tests/film cloud/world/tutorials/first_book.mp4"""
import pathlib


def give(world):
    for number in range(1, 6):
        world.serve(f"/tutorials/{number}.mp4", pathlib.Path(__file__).parent / "tutorials/first_book.mp4")
