"""Good day in German, French, Spanish and Hindi, from the first floor to the roof."""
from book import *
from kit.places import room, rug

book("Hello, Neighbour!", "Language", "Maud Allister", "Emma has moved into a house where every floor says hello in a different way.", featured=True)

HELLOS = (("Otto lives on the first floor. He says hello like this:", "boy-light-skin-tone", "Guten Tag!", "de", GREEN, "#d8efe0"),
          ("Marie lives on the second floor. She says hello like this:", "girl-medium-light-skin-tone", "Bonjour !", "fr", "#7a4b8c", "#cfdcf7"),
          ("Pablo lives|livz on the third floor. He says hello like this:", "boy-medium-skin-tone", "¡Hola!", "es", YELLOW, "#ffe9c2"),
          ("Asha lives|livz on the fourth floor. She says hello like this:", "girl-medium-dark-skin-tone", "नमस्ते!", "hi", "#e8743b", "#f5d9e6"))


def emma(x, y, size, does="stand"):
    return friend("girl-light-skin-tone", x, y, size, does, shirt=RED, trousers=BLUE)


def hello(word, language):
    return say(word.strip(" !¡"), language=language)


def floor(wall):
    return "".join(room(1024, wall, "#d9a667", rug(512, 910, 760, mix(wall, "#b0603a", 0.45)), put("door", 800, 545, 460), put("potted-plant", 90, 690, 170)))


cover("town", emma(512, 930, 440, "wave"), put("speech-balloon", 760, 520, 200))

page(whole("Emma has a new room in a new house. But she doesn’t know anybody yet.", "bedroom", emma(450, 950, 380), put("package", 720, 860, 190)))
for text, who, word, language, shirt, wall in HELLOS:
    page(whole(text, floor(wall), friend(who, 600, 950, 390, "wave", shirt=shirt, trousers="#3a4a63"), emma(220, 950, 330, "wave"),
               box(290, 375, 420, 96, 40, "#ffffff"), signs((word, 500, 424, hello(word, language)), size=58), sings(hello(word, language), after=5.5)))
page(whole("And a dog lives under the roof. He says “Woof!” to everybody.", floor("#e6dccb"), bobs("dog", 560, 780, 300, by=20, seconds=0.3),
           emma(230, 950, 340, "cheer")))
page(whole("The next morning Emma opens her window and says it all at once. And the whole house answers!", "town", emma(512, 950, 360, "cheer"),
           *(put(who, 130 + 248 * i, 560, 120) for i, (_, who, *_) in enumerate(HELLOS)), put("dog", 800, 880, 160),
           sings(*(hello(word, language) for _, _, word, language, *_ in HELLOS), say("Woof, woof!"), after=7)))
