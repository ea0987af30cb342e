"""Packs for the classroom's screens: topics, and in each of them what children read, make and answer.

    Course("first_stories", ISLANDS, [put("fox", 75, 75, 100)],
           topic("animals", "Animals", "fox", "Make a book about an animal that you like.",
                 reads("Who says moo?", "cow", "Who_Says_Moo"),
                 makes("My_Animal", "My animal", "turtle", "Single Panel Book", [[on("Farm", task="Who lives here?")]])))

Names of drawings are those of /pictures."""
from typing import NamedTuple

from illustrated import illustrated
from kit import picture, put
from kit.album import album
from looks import draw
from project import image, project, words
from store import address
from tags import tag


class Item(NamedTuple):
    kind: str
    icon: str           # a drawing
    values: dict        # attributes for the app
    project: tuple = ()  # folder, title, description, kind of book, pages
    

class Topic(NamedTuple):
    key: str
    name: str
    icon: str
    items: tuple


def topic(key, name, icon, overview, *items):
    return Topic(key, name, icon, (Item("overview", "light-bulb", {"description": overview}), *items))


def reads(name, icon, book="", kind="TextEffect"):
    """An item that opens a book of the store. `book` is the name of its file in books/; without it the item
    opens the whole library."""
    return Item("readbook", icon, {"name": name, "type": kind, "dir": address(book)} if book else {"name": name})


def shows(folder, name, icon, kind, pages):
    """An item with a finished book to look at. Its pages can be drawings: drawn("My_Book", ...)"""
    return Item("createbook", icon, {"name": name, "type": kind, "dir": folder}, (folder, name, name, kind, pages))


def drawn(folder, *pages):
    return illustrated(f"projects/{folder}", pages)


def makes(folder, name, icon, kind, pages, task="", assets="", border=False, ideas=False, by_machine=False):
    """An item with a begun book, which the child continues. `assets`: the packs of pictures that the child
    can use in this book; without it, all packs. `by_machine`: the item opens the story machine first."""
    more = {"assetsToShow": assets, "isShowFrame": "true" if border else "",
            "isShowPlotGenerator": "true" if ideas else ""}
    return Item("createplotbook" if by_machine else "createbook", icon,
                {"name": name, "type": kind, "dir": folder, "isSubmit": "true"} | {key: value for key,
                                                                                   value in more.items() if value},
                (folder, name, task or name, kind, pages))


def own(name, icon):
    """An item that opens the child's own books."""
    return Item("createbook", icon, {"name": name, "type": "Comic Book", "isSubmit": "true", "isShowPlotGenerator": "true"})


def asks(name, icon, quiz):
    """An item that opens a quiz of quizzes.py."""
    return Item("quiz", icon, {"name": name, "dir": f"{quiz}_Quiz/quiz.xml", "path": f"quizzes/{quiz}.zip"})


def leads(to):
    """A reference to another topic. Course packs can contain such references, but the app ignores them."""
    return Item("redirect", "", {"totopic": to})


class Course:
    """Draws all pictures of a course pack; `files` returns its content."""

    def __init__(self, folder, look, friends, *topics, grades=""):
        self.folder, self.topics, self.grades = folder, topics, grades
        draw(folder, look, friends, len(topics))
        self.projects = {}
        for topic in topics:
            self.icon(topic.icon, 100)
            for item in topic.items:
                if item.icon:
                    self.icon(item.icon, 120)
                if item.project:
                    name, title, about, kind, pages = item.project
                    if name in self.projects:
                        raise ValueError(f"{name} is defined twice")
                    self.projects[name] = project(title, "Storymint", about, "Others", kind, pages, name=name, published=False)

    def icon(self, drawing, size):
        path = f"{self.folder}/{icon_of(drawing, size)}"
        if path not in album:
            picture(path, size, size, put(drawing, size / 2, size / 2, size * 0.92))

    def description(self):
        topics = (tag("topic", {"dir": key, "icon": icon_of(icon, 100), "name": name},
                      *map(self.element, items)) for key, name, icon, items in self.topics)
        return '<?xml version="1.0" encoding="utf-8" ?>\n' + tag("content", {}, tag("class", {}, tag("subject", {}, *topics)))

    def element(self, item):
        icon = {"icon": icon_of(item.icon, 120)} if item.icon else {}
        graded = {"gradesXml": "grades"} if self.grades and item.project and "isSubmit" in item.values else {}
        return tag(item.kind, icon | item.values | graded)

    def files(self, world):
        pack = {"content_org.xml": self.description()} | ({"grades.xml": self.grades} if self.grades else {})
        for folder, files in self.projects.items():
            pack |= {f"{folder}/{name}": text for name, text in files.items()}
            pack |= world.pictures(f"projects/{folder}", folder, sharp=False)
        return pack | world.pictures(self.folder)


def icon_of(drawing, size):
    return f"Images/{drawing}-{size}.png"


def template(grades, feedback):
    """A grade template. `grades` has the categories, each with a sentence for each star. "Overall" has to be
    the last category, because the app uses the stars of the last category as the grade of the whole work.
    `feedback` has sentences from which the teacher can choose her feedback."""
    return '<?xml version="1.0" encoding="utf-8" ?>\n' + tag(
        "template", {},
        tag("grade", {}, *(tag("category", {"name": name}, *(tag("criterion", {"desc": step, "weight": stars}) for stars,
                                                             step in enumerate(steps, 1)))
                           for name, steps in grades.items())),
        tag("feedback", {}, *(tag("text", {"desc": line}) for line in feedback)))


# ---- Frames that children continue, with pictures that are built into the app ----

def on(place, *elements, task=""):
    """A frame of a comic or of a single panel book. Its background is the picture `place` in
    Assets/Ideas/Places. The task is on a paper strip at the top. Below the task, the strip has room for the
    lines that children write themselves."""
    return [image(f"Assets/Ideas/Places/{place}.png", 251, 251, scale=2.52, pinned=True), *elements, *told(task)]


def told(task):
    """The strip with the task. The first line is always at the same height."""
    return [image("Assets/Abc/Bubbles/Story.png", 251, 62, scale=(1.2, 1)), words(task, 251, 34 if len(task) < 40 else 49)] if task else []


def who(name, x, y=380, scale=1.0):
    return image(f"Assets/Ideas/Heroes/{name}.png", x, y, scale=scale)


def what(name, x, y, scale=1.0):
    return image(f"Assets/Ideas/Things/{name}.png", x, y, scale=scale)


def says(x, y, text="", bubble="Speak"):
    """A bubble; an empty one waits for the child's words."""
    return [image(f"Assets/Abc/Bubbles/{bubble}.png", x, y), *([words(text, x, y - 22, size="para1", width=200)] if text else [])]
