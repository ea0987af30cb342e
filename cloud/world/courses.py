"""The course "First Stories": its topics, the pictures of its screens, and a project to begin with for each activity."""
from xml.sax.saxutils import quoteattr

from kit import *
from project import project, words
from store import address

# dir, name, icon, overview, and the activities: dir, name, icon, what to do, kind of book
TOPICS = [
    ("animals", "Animals", "fox", "Make a book about an animal that you like. Where does it live, and what does it love?", [
        ("My_Animal", "My animal", "turtle", "Show your animal at home.", "Single Panel Book"),
        ("Two_Friends", "Two friends", "dog-face", "Two animals meet. What happens?", "Comic Book")]),
    ("weather", "Weather", "sun-behind-rain-cloud", "Sun, rain, wind or snow: let the weather start a story.", [
        ("A_Rainy_Day", "A rainy day", "umbrella-with-rain-drops", "What can you do when it rains?", "Single Panel Book")]),
    ("space", "Space", "rocket", "A rocket is waiting. Who is flying, and where to?", [
        ("My_Planet", "My planet", "ringed-planet", "Who lives on your planet?", "Single Panel Book"),
        ("The_Visitor", "The visitor", "alien", "Somebody lands in your garden.", "Comic Book")]),
    ("feelings", "Feelings", "smiling-face-with-hearts", "Happy, sad, brave or shy: tell us about a day with a big feeling.", [
        ("Brave", "How I was brave", "lion", "When were you brave?", "Single Panel Book")]),
]

# Books of the store that stand before a topic's activities: title, icon, name
READ = {"animals": [("Who says moo?", "cow", "Who_Says_Moo")]}

# Quizzes at a topic's end: title, name
QUIZ = {"animals": ("What do you know?", "Animals")}

GRADES = {"Story": ["It has begun.", "I can follow it.", "It carries me along."],
          "Pictures": ["There is a picture.", "The pictures fit the story.", "The pictures tell a story of their own."],
          "Overall": ["Good start!", "Well done!", "Wonderful!"]}
FEEDBACK = ["I would love to read what happens next.", "Read it aloud once more and listen for missing words.",
            "Your pictures made me smile."]


def description():
    """content_org.xml."""
    def item(element, /, **values):
        return f"<{element}{''.join(f' {key}={quoteattr(value)}' for key, value in values.items())}"

    text = '<?xml version="1.0" encoding="utf-8" ?>\n<content>\n<class>\n<subject>\n'
    for folder, name, _, overview, activities in TOPICS:
        text += item("topic", dir=folder, icon=f"Images/{folder}.png", name=name) + ">\n"
        text += item("overview", icon="Images/overview.png", description=overview) + "/>\n"
        for title, _, book in READ.get(folder, []):
            text += item("readbook", name=title, icon=f"Images/{book}.png", type="TextEffect", dir=address(book)) + "/>\n"
        for project, title, _, _, kind in activities:
            text += item("createbook", name=title, icon=f"Images/{project}.png", type=kind, dir=project, isSubmit="true",
                         gradesXml="grades") + "/>\n"
        if folder in QUIZ:
            title, quiz = QUIZ[folder]
            text += item("quiz", name=title, icon="Images/quiz.png", dir=f"{quiz}_Quiz/quiz.xml", path=f"quizzes/{quiz}.zip") + "/>\n"
        text += "</topic>\n"
    return text + "</subject>\n</class>\n</content>\n"


def grades():
    text = '<?xml version="1.0" encoding="utf-8" ?>\n<template>\n<grade>\n'
    for name, steps in GRADES.items():
        text += f"<category name={quoteattr(name)}>\n"
        text += "".join(f"<criterion desc={quoteattr(step)} weight=\"{stars}\"/>\n" for stars, step in enumerate(steps, 1))
        text += "</category>\n"
    return text + "</grade>\n<feedback>\n" + "".join(f"<text desc={quoteattr(line)}/>\n" for line in FEEDBACK) + "</feedback>\n</template>\n"


# Where the topics screen puts its topics, as offsets from the centre.
SPOTS = [(-425, -50), (-290, 140), (-240, -180), (-80, -10), (100, 30), (220, -190), (270, 110), (430, -80)]


def island(x, y):
    return (f'<ellipse cx="{x}" cy="{y + 66}" rx="92" ry="30" fill="#2f86ad" opacity=".45"/>'
            f'<ellipse cx="{x}" cy="{y + 56}" rx="84" ry="30" fill="#f0d58e"/><ellipse cx="{x}" cy="{y + 48}" rx="72" ry="24" fill="#74c163"/>')


def draw():
    way = curve([(512 + x, 342 + y + 50) for x, y in SPOTS])
    picture("Images/contentlayout.png", 1024, 684, '<rect width="1024" height="684" fill="#8fd3ec"/>',
            f'<path d="{way}" fill="none" stroke="#fff" stroke-width="10" stroke-dasharray="2 24" stroke-linecap="round" opacity=".85"/>',
            *(island(512 + x, 342 + y) for x, y in SPOTS), put("sailboat", 512, 600, 70), put("whale", 800, 590, 80),
            put("spouting-whale", 90, 600, 70), put("sun", 940, 70, 80))
    picture("Images/topiclayout.png", 1024, 684, sky(1024, 684), cloud(160, 120, 150, .8), cloud(860, 110, 170, .8),
            hill([(0, 600), (300, 570), (700, 610), (1024, 575)], "#74c163"), put("tulip", 60, 620, 60), put("blossom", 950, 640, 50))
    picture("Images/topic_name.png", 560, 72, key(560, 72, CHILD, 30))
    picture("Images/content_title_bg.png", 210, 60, paper(210, 60, PAPER, 18))
    picture("Images/frame.png", 180, 180, paper(180, 180, PAPER, 30))
    picture("Images/classroomphoto.png", 150, 150, box(0, 0, 150, 150, 24, "#bfe6f5"), put("open-book", 75, 96, 96), put("fox", 75, 46, 64))
    picture("Images/overview.png", 120, 120, put("light-bulb", 60, 60, 110))
    picture("Images/quiz.png", 120, 120, put("locomotive", 60, 66, 104), text("?", 88, 30, 30, 50, 44, BLUE))
    picture("icon.png", 120, 120, put("open-book", 60, 60, 110))
    for folder, _, icon, _, activities in TOPICS:
        picture(f"Images/{folder}.png", 100, 100, put(icon, 50, 50, 92))
        for _, symbol, book in READ.get(folder, []):
            picture(f"Images/{book}.png", 120, 120, put(symbol, 60, 60, 108))
        for project, _, symbol, _, _ in activities:
            picture(f"Images/{project}.png", 120, 120, put(symbol, 60, 60, 108))


def give(world):
    content = {"content_org.xml": description(), "grades.xml": grades(), **world.pictures("Images", "Images")}
    for _, _, _, _, activities in TOPICS:
        for folder, title, _, task, kind in activities:
            for name, text in project(folder.replace("_", " "), "Anonymous", task, "Others", kind, [[[words(task, 251, 60)]]],
                                      published=False).items():
                content[f"{folder}/{name}"] = text
    place, about = "/VYP/tallowin/co/first_stories/", "Six small books about animals, weather, space and feelings."
    world.record("Course", "firstStories", status="Published", coursename="First Stories", description=about,
                 content_org_url=world.archive(place + "content_org.zip", {"content_org/" + name: text for name, text in content.items()}),
                 icon_url=world.serve(place + "icon.png", (world.drawn / "icon.png").read_bytes()))
    # The same course, open to everybody who has no school.
    world.record("Classroom0", "firstStories", schoolname="global", fullname="First Stories", classcode="first_stories",
                 description=about, courseptr="firstStories", teacherptr="")


draw()
