"""The tutorials: one film for all five. `ninja -C build/dev film && build/dev/tests/film cloud/world/tutorials/first_book.mp4`
makes it anew."""
import pathlib


def give(world):
    for number in range(1, 6):
        world.serve(f"/tutorials/{number}.mp4", pathlib.Path(__file__).parent / "tutorials/first_book.mp4")
