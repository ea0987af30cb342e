"""Good day in German, French, Spanish and Hindi, from the first floor to the roof."""
from book import *
from kit.places import room, rug

book("Hello, Neighbour!", "Language", "Maud Allister", "Emma has moved into a house where every floor says hello in a different way.", featured=True)

HELLOS = (("Otto lives on the first floor. He says hello like this:", "boy-light-skin-tone", "Guten Tag!", "de", GREEN, "#d8efe0"),
          ("Marie lives on the second floor. She says hello like this:", "girl-medium-light-skin-tone", "Bonjour !", "fr", "#7a4b8c", "#cfdcf7"),
          ("Pablo lives|livz on the third floor. He says hello like this:", "boy-medium-skin-tone", "¡Hola!", "es", YELLOW, "#ffe9c2"),
          ("Asha lives|livz on the fourth floor. She says hello like this:", "girl-medium-dark-skin-tone", "नमस्ते!", "hi", "#e8743b", "#f5d9e6"))


def emma(x, y, size, does="stand", mood=""):
    return friend("girl-light-skin-tone", x, y, size, does, shirt=RED, trousers=BLUE, mood=mood)


def hello(word, language):
    return say(word.strip(" !¡"), language=language)


def floor(wall):
    return "".join(room(1024, wall, "#d9a667", rug(512, 910, 760, mix(wall, "#b0603a", 0.45)), put("door", 800, 545, 460), put("potted-plant", 90, 690, 170)))


def window(x, y, who=""):
    return (box(x - 62, y - 54, 124, 108, 8, "#ffffff") + box(x - 52, y - 44, 104, 88, 4, "#9fd3ee")
            + (put(who, x, y + 4, 84) if who
              else f'<path d="M{x - 52} {y - 44}H{x + 52}V{y + 44}Q{x + 40} {y} {x} {y - 44}Q{x - 40} {y} {x - 52} {y + 44}Z" fill="#f7e3a8"/>')
            + box(x - 70, y + 46, 140, 12, 4, "#d9d2c4"))


def whole_house():
    """The house with everybody at the window: the dog under the roof, and Emma on the right."""
    rooms = "".join(window(400, 846 - 122 * i, who) + window(610, 846 - 122 * i, "girl-light-skin-tone" if i == 1 else "") for i, (_, who, *_) in enumerate(HELLOS))
    return (box(300, 400, 410, 520, 6, "#f2c9a0") + put("door", 505, 862, 124)
            + '<path d="M262 410L505 268L748 410Z" fill="#c9463a"/>' + '<circle cx="505" cy="356" r="48" fill="#fff"/>'
            '<circle cx="505" cy="356" r="40" fill="#9fd3ee"/>' + put("dog-face", 505, 360, 70)
            + f'<g transform="translate(71 40) scale(.86)">{rooms}</g>')


cover("town", emma(512, 930, 440, "wave"), put("speech-balloon", 760, 520, 200))

page(whole("Emma has a new room in a new house. But she doesn’t know anybody yet.", "bedroom", emma(450, 950, 380, mood="sad"),
           put("package", 720, 860, 190), says={"girl-light": "Is anybody here?"}))
for text, who, word, language, shirt, wall in HELLOS:
    page(whole(text, floor(wall), friend(who, 600, 950, 390, "wave", shirt=shirt, trousers="#3a4a63"), emma(220, 950, 330, "wave"),
               box(290, 375, 420, 96, 40, "#ffffff"), signs((word, 500, 424, hello(word, language)), size=58),
               sings(hello(word, language), after=5.5), says={"girl-light": f"Hello, {text.split()[0]}!", who: hello(word, language)}))
page(whole("And a dog lives under the roof. He says “Woof!” to everybody.", floor("#e6dccb"), bobs("dog", 560, 780, 300, by=20, seconds=0.3),
           emma(230, 950, 340, "cheer"), says={"girl-light": "Good dog!"}))
page(whole("The next morning Emma opens her window and says it all at once. And the whole house answers!", "town",
           whole_house(), rises("speech-balloon red-heart", 50, left=740, right=960),
           sings(*(hello(word, language) for _, _, word, language, *_ in HELLOS), say("Woof, woof!"), after=8),
           says={"girl-light": "Good morning, everybody!"} | {who: hello(word, language) for _, who, word, language, *_ in HELLOS}))
