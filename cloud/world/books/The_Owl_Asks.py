"""Questions of every kind: an owl wants to know what children know about the forest."""
from book import *

book("The Owl Asks", "EarlyReading", "Tallowin", "Tomorrow Olga the owl will teach the whole forest. Help her, and try her questions!", kind="Toddler", pace=0.75)

PUPILS = "hedgehog frog rabbit fox".split()  # no mouse, because Olga the owl eats mice
BOARD = (box(300, 330, 440, 300, 18, "#b9783c") + box(318, 348, 404, 264, 8, "#2f6b57") + write(["?"], 620, 480, 190, "#fffdf4")
         + '<path d="M360 630L330 860M680 630L710 860" stroke="#8d5a2b" stroke-width="18" stroke-linecap="round"/>')

cover("forest", BOARD, put("owl", 440, 560, 300), *(animal(who, 170 + 225 * i, 860, 190) for i, who in enumerate(PUPILS)), middle=160)

page(whole("Tomorrow Olga has to teach the whole forest. “Are my questions good?” she asks. “Please try them!”", "night", BOARD,
           put("owl", 440, 560, 300), below=True, says={"owl": "Hoo! How many questions are enough?"}))
page(whole("", "forest", quiz(one_of("Who carries a house on its back?", "snail", "fox", "rabbit", "deer", things=True,
                                     why="A snail pulls its house over its head and sleeps in it."), "forest")))
page(whole("", "forest", quiz(one_of("What does Olga catch at night?", "mice", "carrots", "fireflies", beside="owl",
                                     why="An owl hears a mouse run under the leaves."), "night")))
page(whole("", "forest", quiz(some_of("Who sleeps through the winter?", ["hedgehog", "bear"], ["fox", "owl"], things=True,
                                      why="Hedgehogs and bears eat a lot in autumn. Then they sleep until spring."), "snow")))
page(whole("", "forest", quiz(is_true("A bat is a bird.", False, beside="bat", why="A bat has wings, but no feathers."), "night")))
page(whole("", "forest", quiz(in_order("What comes first, and what comes last?", "egg", "bug", "butterfly",
                                       why="Out of an egg comes a caterpillar, and one day it has wings."), "meadow")))
page(whole("", "forest", quiz(belong_together("What do you take along?", ("sun", "sunglasses"), ("cloud-with-rain", "umbrella"), ("snowflake", "gloves")),
                              "mountains")))
page(whole("", "forest", quiz(fill_in("Olga has forgotten two words.", ("The moon shines at", "night"), ("An owl sleeps by", "day")), "evening")))
page(whole("", "forest", quiz(choose("What do they say?", ("An owl says", "hoo", "moo", "quack"), ("A frog says", "croak", "woof", "baa")), "pond")))
page(whole("", "forest", quiz(touch("Where does the frog live?", "pond", ("lotus", 380, 268), ("deciduous-tree", 120, 190), ("tent", 640, 190)), "pond")))
page(whole("", "forest", quiz(bring("Take everybody home!", "pond", ("bird", 170, 250), ("frog", 470, 250),
                                    around=[("nest-with-eggs", 170, 260, 170), ("lotus", 470, 260, 170)]), "forest")))
page(whole("", "night", plays("Who is awake? Touch them!", "night", ("owl", 250, 380, 230, say("Hoo! Hoo!")), ("wolf", 780, 400, 230, say("Awoo!")),
                              ("frog", 512, 520, 190, say("Croak! Croak!")))))
page(whole("In the morning they all come to school. But Olga has fallen asleep.", "forest", BOARD, animal("owl", 440, 560, 300, mood="asleep"),
           *(animal(who, 160 + 225 * i, 715, 150, mood="surprised" if who == "frog" else "") for i, who in enumerate(PUPILS)),
           bobs("zzz", 570, 400, 90, by=8, seconds=1.2), below=True, says={"owl": "Zzz… hoo… zzz!", "frog": "Shh, she’s asleep!"}))
