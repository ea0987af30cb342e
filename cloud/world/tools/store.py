"""Adds a book to the store, with all fields that the store's lists need."""

CATEGORIES = ("AnimalTales Action/Adventure FairyTales MoralTales EarlyReading FolkTales HumorTales MythologyTales Sci-Fi Jokes "
              "Language Puzzles Quotes Riddles Others Math Science").split()


def address(name):
    """The path of a book's archive below /VYP/. Courses use this path to open a book."""
    return f"books/{name}.zip"


def publish(world, name, package, icon, *, title, author, description, category, language="en", kind="Text", featured=False):
    """`package`: the files for the reader, {"coordinates.xml": ..., "pages/page0.jpg": ...}. `icon`: a JPEG.
    `name` identifies the book, also on the tablet, where it is the name of a folder. The title of an
    animated book has to contain "- Animated", because the services recognize animated books by it. A new book
    has the version 1. When its files change, the services increase the version."""
    if category not in CATEGORIES:
        raise ValueError(f"{title}: the store has no category {category}")
    world.record("BooksPublished", name, title=title, username="tallowin", fullname=author, description=description,
                 category=category, language=language, bookType=kind, isFree=True, isFeatured=featured, bookVersion=1,
                 minReaderVersion=1, status="Published", downloadCount=0, numUsersRated=0, ratingVal=0,
                 bookUrl=world.archive("/VYP/" + address(name), {f"{name}/{path}": content for path, content in package.items()}),
                 bookIcon=world.serve(f"/VYP/books/icons/{name}.jpg", icon))
