"""The classroom's quizzes. In the file of a course, the item that opens the quiz "Animals" has the attributes
dir="Animals_Quiz/quiz.xml" and path="quizzes/Animals.zip"."""
from controls import control
from kit import BLUE, INK, text
from questions import *
from questions import Sheet
from tags import tag

MINUTES = 10


def bubble(words, kind="speak"):
    """Words in a speech bubble, in a square of 100."""
    ink = f'fill="#ffffff" stroke="{INK}" stroke-width="3" stroke-linejoin="round"'
    shape = {"speak": f'<path {ink} d="M50 16C76 16 94 28 94 46S76 76 50 76Q42 76 36 74L16 92L22 69C12 64 6 56 6 46C6 28 24 16 50 16Z"/>',
             "think": "".join(f'<circle cx="{x}" cy="{y}" r="{r}" {ink}/>' for x, y, r in ((24, 82, 6), (14, 94, 3.5), (24, 46, 17), (76, 46, 17), (38, 33, 17),
                                                                                          (62, 33, 17), (38, 59, 17), (62, 59, 17)))
             + '<ellipse cx="50" cy="46" rx="37" ry="23" fill="#ffffff"/>',
             "shout": f'<path {ink} d="M50 8L60 24L80 14L78 32L97 36L82 50L96 66L76 66L76 86L58 74L46 92L38 74L18 84L22 64L3 60L18 47L6 30L26 30L26 12L42 24Z"/>'}[kind]
    return shape + text(words, 50, 48, 62, 34, 20)

QUIZZES = {
    "Animals": [
        one_of("“Moo!” Who is it?", ("cow", "Cow"), ("duck", "Duck"), ("ewe", "Sheep"), ("rooster", "Rooster"), things=True)
        ._replace(sound="Quiz/sounds/moo.mp3"),
        some_of("Who can fly?", [("honeybee", "Bee"), ("eagle", "Eagle")], [("penguin", "Penguin"), ("elephant", "Elephant")], things=True,
                why="A penguin has wings, but it swims with them."),
        is_true("A whale is a fish.", False, beside="whale", why="A whale comes up to breathe, as we do. A fish breathes in the water."),
        in_order("How does a rooster grow up?", "egg", "hatching-chick", "front-facing-baby-chick", "rooster"),
        belong_together("What do they like to eat?", ("rabbit-face", "carrot"), ("monkey-face", "banana"), ("dog-face", "bone"),
                        ("mouse-face", "cheese-wedge")),
        one_of("Where do bees live?", "in a hive", "in a web", "in a stable", "in a pond", beside="honeybee"),
        fill_in("What do we call young animals?", ("A young cow is a", "calf"), ("A young cat is a", "kitten")),
        choose("How many are there?", ("A spider has", "eight legs", "six legs", "four legs"), ("A bird has", "two wings", "four wings")),
        touch("Touch the one who carries its house!", "meadow", ("snail", 380, 270), ("hedgehog", 130, 270), ("lady-beetle", 630, 270)),
        bring("Bring them home!", "meadow", ("dog-face", 170, 250), ("bird", 470, 250),
              around=[("house", 170, 240, 170), ("nest-with-eggs", 470, 250, 170)]),
    ],
    "Numbers": [
        one_of("How many apples are there?", "5", "4", "6", "7", beside=many("red-apple", 5)),
        some_of("How many marbles can two children share fairly?", ["4", "10"], ["3", "7"],
                why="4 is 2 for each of them, and 10 is 5. With 3 and 7 one is left over./nSuch numbers are called odd."),
        is_true("9 is more than 7.", True, beside=word("9 > 7", BLUE)),
        in_order("Begin with the smallest number.", word("6"), word("9"), word("12"), word("20")),
        belong_together("How many are there?", (word("2"), many("strawberry", 2)), (word("3"), many("lemon", 3)), (word("5"), many("tangerine", 5))),
        fill_in("Write the number.", ("3 + 4 =", "7"), ("10 – 6 =", "4")),
        choose("Choose what fits.", ("A week has", "seven days", "five days", "ten days"), ("Half of eight is", "four", "two", "six")),
        touch("Touch the four animals!", "farm", (many("duck", 4), 380, 285), (many("ewe", 3), 170, 285), (many("pig", 5), 590, 285)),
        bring("Where does each number belong?", "sea", (word("1"), 170, 270), (word("2"), 470, 270),
              around=[("sailboat", 170, 260, 150), (many("sailboat", 2), 470, 260, 170)]),
    ],
    "The_Slow_Way": [
        one_of("Where does Milo want to go?", "to the sea", "to the moon", "to school", "to the farm", beside="snail"),
        one_of("Who tells Milo about the sea?", "the wind", "a bee", "the crab", "a mouse", why="Every evening the wind told him about it."),
        is_true("The rabbit gets to the sea first.", False, beside="rabbit-face", why="He ran too fast and was tired. Milo took him along."),
        some_of("What does Milo find on his way?", ["flowers", "a strawberry"], ["a bicycle", "a banana"]),
        in_order("What happened first, next and last?", "sunflower", "crescent-moon", "mushroom", "crab",
                 why="He smelled the flowers, slept at night, met the rabbit under a mushroom,/nand danced with the crab."),
        belong_together("Where did Milo meet them?", ("crab", "beach-with-umbrella"), ("rabbit-face", "mushroom"), ("frog", "lotus")),
        fill_in("What is missing?", ("Wet paths are quick", "paths"), ("A snail carries its house on its", "back")),
        choose("What did they say?", ("“Too slow!” said", "the rabbit", "the frog", "Milo"), ("“Dance with us!” said", "the crab", "the wind", "a mouse")),
        touch("Touch the one who ran too fast!", "beach", ("rabbit-face", 130, 270), ("snail", 380, 280), ("crab", 630, 280)),
        bring("Where do they live?", "beach", ("snail", 170, 250), ("crab", 470, 250),
              around=[("deciduous-tree", 170, 220, 210), ("water-wave", 470, 250, 170)]),
    ],
    # ---- About making and publishing books ----
    "First_Book": [
        one_of("Which one brings friends into your picture?", control("pictures"), control("save"), control("delete"), control("flip"),
               things=True),
        one_of("Which one is for words?", control("words"), control("pin"), control("play"), control("turn"), things=True),
        belong_together("What does each of them do?", (control("larger"), "elephant"), (control("smaller"), "ant"), (control("fade"), "ghost")),
        is_true("The pin keeps things in place.", True, beside=control("pin"), why="Now they stay where they are when your finger touches them."),
        in_order("How does a book begin?", control("new"), control("pictures"), control("words"), control("play"),
                 why="First it is new, then it gets pictures and words, and then it plays."),
        choose("What do you want to do?", ("To keep my book, I touch", "Save", "Delete", "Flip"),
               ("To see it as a book, I touch", "Play", "Copy", "Turn")),
        some_of("What can be in your book?", [("fox", "Friends"), ("speech-balloon", "Words")], [("soft-ice-cream", "Real ice cream")], things=True,
                why="You can draw as much ice cream as you like. But don’t lick the screen!"),
    ],
    "Comics": [
        belong_together("Who uses which bubble?", (bubble("Hello!"), "parrot"), (bubble("Hm…", "think"), "thinking-face"),
                        (bubble("HEY!", "shout"), "angry-face")),
        in_order("Tell the story of the egg!", "egg", "hatching-chick", "baby-chick", "chicken"),
        one_of("Which one makes things move?", control("move"), control("words"), control("border"), control("copy"), things=True),
        is_true("The tail of a bubble shows who is speaking.", True, beside=bubble("It’s me!")),
        in_order("How do you teach a kite to fly?", control("move"), control("start"), "kite", control("stop"),
                 why="The running figure, Start, put the kite where it should go, Stop."),
        choose("How does a comic work?", ("We read the pictures from", "left to right", "right to left"),
               ("The last picture brings", "the end", "the beginning")),
        fill_in("What is missing?", ("A thought stands in a bubble like a", "cloud"), ("The running figure makes things", "move")),
    ],
    "Readers": [
        some_of("What may be in a book for everybody?", [("fox", "Your heroes"), ("star-struck", "Your ideas")],
                [("house", "Your address"), ("telephone", "Your number")], things=True,
                why="Strangers read it, too. They need not know where you live."),
        is_true("I may use a photo of my friend without asking.", False, beside="camera", why="Always ask first. Some people don’t like it."),
        one_of("Who reads your book before everybody can?", "our editors", "nobody", "the fox", "your teddy bear", beside="open-book"),
        in_order("How does your book get to its readers?", "pencil", control("publish"), "magnifying-glass-tilted-left", "party-popper",
                 why="You make it, you publish it, our editors read it, and then it is there for all."),
        some_of("Which names may an author use?", ["Captain Star", "Mia Moonlight"], ["My full name and my school"],
                why="A pen name stands on your cover. The store shows the name of your account."),
        is_true("I can make my book better and send it again.", True, beside="memo"),
    ],
    "Comic_Workshop": [
        some_of("What makes a hero exciting?", ["She wants something badly.", "She is bad at something."], ["She can do everything.", "She never gets into trouble."]),
        one_of("Where does a clue belong?", "before the end", "after the end", "on the cover only", "nowhere", beside="magnifying-glass-tilted-left",
               why="Readers want to have a chance to find out."),
        is_true("The hero has to say what the picture shows.", False, beside="speech-balloon", why="Let the picture talk. Save your words for what it can’t show."),
        in_order("Come closer and closer!", "globe-showing-europe-africa", "houses", "house", "door"),
        choose("What is it called?", ("A name only for your books is a", "pen name", "nickname", "last name"),
               ("What the villain wants is his", "plan", "hat", "tail")),
        choose("What is missing?", ("A story has a beginning, a middle and an", "end", "elephant", "umbrella"),
               ("We read a comic from left to", "right", "left", "lunch")),
        belong_together("Who belongs in which story?", ("detective", "magnifying-glass-tilted-left"), ("astronaut", "rocket"), ("wolf", "evergreen-tree")),
    ],
}

files = {f"{name}_Quiz/quiz.xml": tag("quiz", {"timeduration": MINUTES}, *(question.element(Sheet(False, f"{name}_Quiz")) for question in questions))
         for name, questions in QUIZZES.items()}


def give(world):
    for name in QUIZZES:
        folder = f"{name}_Quiz"
        world.archive(f"/VYP/quizzes/{name}.zip", {f"{folder}/quiz.xml": files[f"{folder}/quiz.xml"]} | world.pictures(folder, folder))
