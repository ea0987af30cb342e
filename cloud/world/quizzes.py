"""The classroom's quizzes. A course opens "Animals" with dir="Animals_Quiz/quiz.xml" and path="quizzes/Animals.zip"."""
from kit import BLUE
from questions import *
from questions import Sheet
from tags import tag

MINUTES = 10

QUIZZES = {
    "Animals": [
        one_of("Listen! Who is it?", ("cow", "Cow"), ("duck", "Duck"), ("ewe", "Sheep"), ("rooster", "Rooster"), things=True)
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
        some_of("How many marbles can two children share?", ["4", "10"], ["3", "7"],
                why="4 is 2 for each of them, and 10 is 5. With 3 and 7 one is left over./nSuch numbers are called odd."),
        is_true("9 is more than 7.", True, beside=word("9 > 7", BLUE)),
        in_order("Begin with the smallest number.", word("6"), word("9"), word("12"), word("20")),
        belong_together("How many are there?", (word("2"), many("strawberry", 2)), (word("3"), many("lemon", 3)), (word("5"), many("cherries", 5))),
        fill_in("Write the number.", ("3 + 4 =", "7"), ("10 – 6 =", "4")),
        choose("Choose what fits.", ("A week has", "seven days", "five days", "ten days"), ("Half of eight is", "four", "two", "six")),
        touch("Touch the four animals!", "farm", (many("duck", 4), 380, 270), (many("ewe", 3), 130, 270), (many("pig", 5), 630, 270)),
        bring("Where does each number belong?", "sea", (word("1"), 170, 270), (word("2"), 470, 270),
              around=[("sailboat", 170, 260, 150), (many("sailboat", 2), 470, 260, 170)]),
    ],
    "The_Slow_Way": [
        one_of("Where does Milo want to go?", "to the sea", "to the moon", "to school", "to the farm", beside="snail"),
        one_of("Who tells Milo about the sea?", "the wind", "a frog", "the crab", "a mouse", why="Every evening the wind told him about it."),
        is_true("The rabbit gets to the sea first.", False, beside="rabbit-face", why="He ran too fast and was tired. Milo took him along."),
        some_of("What does Milo find on his way?", ["flowers", "a strawberry"], ["a bicycle", "a banana"]),
        in_order("What happened first, next and last?", "sunflower", "crescent-moon", "mushroom", "crab",
                 why="He smelled the flowers, slept at night, met the rabbit under a mushroom,/nand danced with the crab."),
        belong_together("Where did Milo meet them?", ("crab", "beach-with-umbrella"), ("rabbit-face", "mushroom"), ("frog", "lotus")),
        fill_in("What is missing?", ("Wet paths are quick", "paths"), ("A snail carries its house on its", "back")),
        choose("What did they say?", ("“Too slow!” said", "the rabbit", "the frog", "Milo"), ("“Dance with us!” said", "the crab", "the wind", "a mouse")),
        touch("Touch the one who ran too fast!", "beach", ("snail", 380, 280), ("rabbit-face", 130, 270), ("crab", 630, 280)),
        bring("Where do they live?", "beach", ("snail", 170, 250), ("crab", 470, 250),
              around=[("deciduous-tree", 170, 220, 210), ("water-wave", 470, 250, 170)]),
    ],
}

files = {f"{name}_Quiz/quiz.xml": tag("quiz", {"timeduration": MINUTES}, *(question.element(Sheet(False, f"{name}_Quiz")) for question in questions))
         for name, questions in QUIZZES.items()}


def give(world):
    for name in QUIZZES:
        folder = f"{name}_Quiz"
        world.archive(f"/VYP/quizzes/{name}.zip", {f"{folder}/quiz.xml": files[f"{folder}/quiz.xml"]} | world.pictures(folder, folder))
