"""Draws the story machine, which gives children ideas for stories. It has four wheels. They select a place, a
hero, a problem and an object at random."""
from html import escape

from kit import *
from kit.album import file
from kit.friends import friend
from kit.places import place

HERE = "PlotGenerator/assets/"

# ---- The places, heroes, objects and problems ----

# Their pictures are also on the creator's shelves, from which children choose pictures for their books.
SHELF = "Assets/Ideas"

PLACES = {"Forest": "forest", "Beach": "beach", "Castle": "castle_hall", "Moon": "space", "School": "classroom", "Farm": "farm",
          "Snow": "snow",
          "Deep sea": "underwater", "Town": "town", "Desert": "desert", "Pond": "pond", "Night": "night"}
# Each hero has a drawing, a name, a strength, a weakness and a fun fact.
HEROES = {
    "Fox": (friend("fox", 92, 194, 188, "wave", BLUE), "Ferdi the fox", "Has a clever plan for everything.",
            "Never waits for the others.", "He hums when he thinks."),
    "Rabbit": (friend("rabbit-face", 100, 196, 176, "jump", RED), "Rosa the rabbit", "Is faster than the wind.",
               "Is afraid of the dark.", "She eats her carrots with jam."),
    "Dragon": (put("dragon", 100, 100, 196), "Drago the dragon", "Can light any fire.", "Sneezes when he is excited.",
               "He collects teacups."),
    "Robot": (put("robot", 100, 100, 196), "Robo Rita", "Can mend anything.", "Must not get wet.",
              "Her battery runs on lemonade."),
    "Princess": (friend("princess-medium-skin-tone", 86, 194, 184, "point", "#d6336c", trousers="#a3254f"), "Princess Pia",
                 "Speaks with animals.", "Always loses her left shoe.", "She wants to be a pirate."),
    "Owl": (put("owl", 100, 100, 196), "Olga the owl", "Has read every book in the wood.", "Falls asleep in the daytime.",
            "Her glasses belong to her grandfather."),
    "Astronaut": (put("astronaut-medium-dark-skin-tone", 100, 100, 196), "Captain Ada", "Is never afraid.",
                  "Gets lost on the way home.", "She has a cat on the moon."),
    "Bear": (friend("bear", 92, 194, 188, "wave", GREEN), "Bruno the bear", "Can carry a whole tree.", "Is always hungry.",
             "He is a very good dancer."),
    "Unicorn": (put("unicorn", 100, 100, 196), "Uma the unicorn", "Makes everybody happy again.", "Can’t keep a secret.",
                "Her mane smells of strawberries."),
    "Penguin": (put("penguin", 100, 100, 196), "Pelle the penguin", "Swims through every storm.", "Has cold feet.",
                "He wears a suit every day."),
}
THINGS = {"Key": "old-key", "Map": "world-map", "Umbrella": "umbrella", "Lamp": "flashlight", "Magic wand": "magic-wand",
          "Cake": "birthday-cake",
          "Treasure": "treasure-chest", "Balloon": "balloon", "Letter": "love-letter", "Hat": "top-hat", "Kite": "kite",
          "Bell": "bell"}
SITUATIONS = (
    "Something has gone missing, and nobody knows where it is.", "A storm is coming, and the way home is long.",
    "There is a door that wasn’t there yesterday.", "Somebody is crying. But why?",
    "Everybody has forgotten the birthday.", "Two friends have quarrelled.", "It is night, and there is a strange light.",
    "A letter arrives, but who wrote it?", "The big race is about to begin.", "A very small visitor needs help.",
    "Everything is suddenly upside down.", "Nobody can laugh any more.")


def entries(kind, names, about=lambda name: ""):
    return f"<{kind}>\n" + "".join(f' <entry image="{SHELF}/{folder(kind)}/{name}.png" path="Home/Ideas/{folder(kind)}"{about(name)}/>\n'
                                   for name in names) + f"</{kind}>\n"


def folder(kind):
    return {"backgrounds": "Places", "characters": "Heroes", "objects": "Things"}[kind]


def about(hero):
    keys = zip(("Name", "Strength", "Weakness", "InterestingTrivia"), HEROES[hero][1:])
    return f' about="{escape("".join(f"{key}:{words};" for key, words in keys))}"'


file("PlotGenerator/plot_generator.xml", '<?xml version="1.0" encoding="utf-8"?>\n<plot>\n' + entries("backgrounds", PLACES)
     + entries("characters", HEROES, about) + entries("objects", THINGS)
     + "<situation>\n" + "".join(f' <entry text="{escape(words)}"/>\n' for words in SITUATIONS) + "</situation>\n</plot>\n")
for name, scene in PLACES.items():
    picture(f"creator/{SHELF}/Places/{name}.png", 300, 200,
            f'<clipPath id="edge">{box(0, 0, 300, 200, 18, "#fff")}</clipPath><g clip-path="url(#edge)">', place(scene, 300, 200),
            "</g>")
for name, (drawing, *_) in HEROES.items():
    picture(f"creator/{SHELF}/Heroes/{name}.png", 200, 200, drawing)
for name, drawing in THINGS.items():
    picture(f"creator/{SHELF}/Things/{name}.png", 160, 160, put(drawing, 80, 80, 156))

# ---- The machine ----

NIGHT = sky(1024, 684, "#33276b", "#5b3f9c", "#a06bc0")
STARS = "".join(put("star", x, y, size) for x, y, size in (
    (40, 330, 22), (404, 146, 16), (600, 130, 20), (440, 620, 22), (590, 560, 16), (990, 330, 18), (40, 650, 18), (30, 40, 16)))
# This is the background of the machine. The app shows in front of it:
# - plot_holder_1.png: centre (234, 182)
# - plot_holder_2.png: centre (234, 498)
# - plot_holder_3.png: centre (790, 182)
# - plot_holder_4.png: centre (790, 498)
# - spin_all.png: centre (512, 330)
# - next.png: centre (980, 634)
# - close.png: centre (984, 40)
picture(HERE + "bg.png", 1024, 684, NIGHT, STARS, write(["Story", "machine"], 512, 72, 44, "#ffffff"),
        '<path d="M384 182H640M384 498H640M512 182V498" stroke="#ffc93c" stroke-width="16" stroke-linecap="round"/>',
        put("gear", 512, 498, 90), put("sparkles", 512, 190, 70))

# Each wheel has such a holder. The app shows the selected picture or text in the white area.
for number, (title, colour) in enumerate((("Where?", BLUE), ("Who?", GREEN), ("What happens?", "#b3440f"),
                                          ("With what?", "#0d6e78")), 1):
    picture(f"{HERE}plot_holder_{number}.png", 300, 300, key(300, 300, colour, 34),
            text(title, 150, 25, 260, 34, 26, ink_on(colour)),
            box(16, 46, 268, 152, 18, "#ffffff"),
            f'<g transform="translate(70 206)">{key(160, 72, CHILD, 28)}{put("ph:dice-five-fill", 48, 32, 42, INK)}{write(["Spin"], 102, 32, 29, INK)}</g>')
picture(HERE + "spin_all.png", 200, 200, key(200, 200, CHILD, 99), put("ph:dice-five-fill", 100, 76, 84, INK),
        write(["Spin all"], 100, 142, 34, INK))
badge(HERE + "next.png", 76, GO, "ph:arrow-right-bold")
badge(HERE + "close.png", 56, STOP, "ph:x-bold")
badge(HERE + "about_button.png", 56, INFO, "ph:info-bold")
# This pinwheel turns while a wheel spins. The animation has four steps, and the lower row repeats them.
picture(HERE + "spin_sprite.png", 400, 200, *(
    f'<g transform="translate({50 + 100 * (i % 4)} {50 + 100 * (i // 4)}) rotate({i % 4 * 22.5})">' + "".join(
        f'<path transform="rotate({90 * k})" d="M0 0V-45Q34 -45 32 -14Z" fill="{colour}"/>'
        for k, colour in enumerate(("#f4705e", "#ffc93c", "#59b7f0", "#6cc04a")))
    + '<circle r="7" fill="#fff"/></g>' for i in range(8)))

# ---- The result ----


def place_for(x, title, colour):
    """Draws a white box with a question, room for a picture, and the button that opens image_path_bg.png."""
    return (box(x - 120, 100, 240, 350, 28, "#ffffff") + text(title, x, 125, 220, 36, 27, colour)
            + box(x - 40, 364, 80, 76, 22, PAPER, f'stroke="{EDGE}" stroke-width="3"')
            + put("ph:folder-open-fill", x, 402, 48, colour))


# The app shows the selected pictures in the three boxes, and writes the problem into the wide box below. It
# also shows:
# - about_button.png, which opens about_char_page.png: centre (340, 160)
# - next.png and close.png: in the same places as on the machine
picture(HERE + "plot_result_bg.png", 1024, 684, NIGHT, STARS, write(["Your story"], 512, 62, 48, "#ffffff"),
        place_for(232, "Who?", GREEN), place_for(512, "Where?", BLUE), place_for(792, "With what?", "#0d6e78"),
        box(152, 476, 720, 130, 28, "#ffffff"), text("What happens?", 512, 500, 400, 36, 27, "#b3440f"))
# This panel says where a picture is on the creator's shelves. The app adds:
# - the path, as a text: centre (512, 300)
# - the folders, in a row: centre (512, 400)
panel(HERE + "image_path_bg.png", 600, 320, "You’ll find it here")
# This panel describes the hero. The app adds:
# - the hero's picture: on the white square
# - the name: centre (620, 200)
# - the strength, the weakness and the fun fact: on the right of the three symbols
panel(HERE + "about_char_page.png", 760, 560, "Who is that?", content_area(290, 330, 240, 240), *(
    put(icon, 458, y, 46, colour) for icon, y, colour in (("ph:barbell-fill", 290, GREEN), ("ph:bandaids-fill", 390, RED),
                                                          ("ph:sparkle-fill", 490, "#b3541e"))))
