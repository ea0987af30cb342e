"""Scenes that differ in five places: a mirror makes mistakes."""
from book import *

book("The Magic Mirror", "Puzzles", "Maud Allister", "The old mirror in the hall makes five mistakes in every picture. Can you find them?", kind="Toddler",
     pace=0.75, featured=True)

cover("castle_hall", put("mirror", 512, 670, 520), put("sparkles", 760, 480, 150), put("cat", 512, 690, 190))

page(whole("The old mirror in the hall can’t see very well. It makes five mistakes each time. Can you find them?", "castle_hall", put("mirror", 640, 680, 430),
           friend("princess-medium-skin-tone", 260, 950, 360, "hold", shirt=RED, trousers="#7a2a3c", mood="surprised"), shines(640, 650),
           says={"princess": "Is that me?"}))
page(whole("", "meadow", finds_differences("meadow", (200, 800, 170, "rabbit", "cat"), (512, 700, 200, "deciduous-tree", "evergreen-tree"), (800, 820, 150, "duck", None),
                                           (330, 330, 150, "balloon", "kite"), (640, 880, 110, "red-apple", "pear"))))
page(whole("", "kitchen", finds_differences("kitchen", (240, 850, 180, "dog", "pig"), (512, 860, 170, "pie", "birthday-cake"), (780, 840, 170, "chair", "bucket"),
                                            (620, 200, 120, None, "mantelpiece-clock"), (480, 540, 110, "teapot", "glass-of-milk"))))
page(whole("“Wash your glass!” says the princess. And she gives the mirror a good polish.", "castle_hall", put("mirror", 640, 680, 430),
           friend("princess-medium-skin-tone", 300, 950, 360, "cheer", shirt=RED, trousers="#7a2a3c", mood="cross"),
           rises("bubbles", 60, left=480, right=800), says={"princess": "Scrub, scrub, scrub!"}))
page(whole("", "beach", finds_differences("beach", (250, 850, 170, "crab", "lobster"), (500, 600, 180, "sailboat", "canoe"), (740, 880, 130, "bucket", None),
                                          (512, 860, 150, "beach-with-umbrella", "tent"), (620, 330, 110, None, "parrot"))))
page(whole("", "bedroom", finds_differences("bedroom", (330, 870, 170, "drum", "guitar"), (560, 850, 170, "cat", "mouse"), (640, 350, 150, "framed-picture", None),
                                            (800, 900, 120, "soccer-ball", "yarn"), (440, 730, 120, None, "potted-plant"))))
page(whole("", "town", finds_differences("town", (220, 730, 220, "bus", "fire-engine"), (700, 756, 170, "automobile", "tractor"), (480, 900, 140, "dog", None),
                                         (512, 330, 140, "airplane", "helicopter"), (840, 900, 150, None, "bicycle"))))
page(whole("Now look into the mirror yourself. How many mistakes does it make? None at all!", "castle_hall", put("mirror", 502, 680, 520),
           on("None", pops("red-heart", 502, 640, 170, sound=bells("E5 G5 C6")))))
