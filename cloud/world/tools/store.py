"""Puts a book into the store, with all that its lists ask for."""

CATEGORIES = ("AnimalTales Action/Adventure FairyTales MoralTales EarlyReading FolkTales HumorTales MythologyTales Sci-Fi Jokes "
              "Language Puzzles Quotes Riddles Others Math Science").split()


def address(name):
    """What a course item calls the book, and the app's own table of books."""
    return f"books/{name}.zip"


def publish(world, name, package, icon, *, title, author, description, category, language="en", kind="Text", featured=False):
    """`package`: the reader's files, {"coordinates.xml": ..., "pages/page0.jpg": ...}. `icon`: a JPEG. `name` tells the book
    from all others, also on the tablet, where it is a folder. An animated book has "- Animated" in its title. Services count on
    from its first version when it changes."""
    if category not in CATEGORIES:
        raise ValueError(f"{title}: the store shows no {category}")
    world.record("BooksPublished", name, title=title, username="tallowin", fullname=author, description=description,
                 category=category, language=language, bookType=kind, isFree=True, isFeatured=featured, bookVersion=1,
                 minReaderVersion=1, status="Published", downloadCount=0, numUsersRated=0, ratingVal=0,
                 bookUrl=world.archive("/VYP/" + address(name), {f"{name}/{path}": content for path, content in package.items()}),
                 bookIcon=world.serve(f"/VYP/books/icons/{name}.jpg", icon))
