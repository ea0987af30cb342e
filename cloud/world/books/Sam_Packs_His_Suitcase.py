"""Ten words to spell: what a boy takes along on a journey."""
from book import *
from series.words import learn

book("Sam Packs His Suitcase", "Language", "Benny Quill", "Ten words to put together, and a suitcase that won’t close.", kind="Toddler", pace=0.75)


def sam(x, y, size, does="stand", mood=""):
    return friend("boy-light-skin-tone", x, y, size, does, shirt=GREEN, trousers=BLUE, mood=mood)


cover("bedroom", put("luggage", 680, 780, 330), sam(330, 930, 460, "wave"))

learn("bedroom",
      whole("Sam is going to see his grandma. What does he need?", "bedroom", sam(380, 950, 430, "hold"), put("luggage", 720, 830, 260),
            says={"boy": "I’m going to Grandma’s!"}),
      "hat", "shoe", "book", "ball", "drum",
      whole("“A drum?” asks his mum. “Grandma loves music,” says Sam.", "bedroom", sam(300, 950, 360), put("drum", 490, 880, 140),
            friend("woman-light-skin-tone", 740, 950, 440, "hold", shirt="#cf7a9b", trousers="#4a5f86", mood="surprised"),
            says={"boy": "Boom, boom, boom!", "woman": "A drum? Really?"}),
      "kite", "cup", "chair", "door", "boat",
      whole("Now the suitcase won’t close.|cloze. So Sam takes it all out again…", "bedroom", put("door", 430, 640, 260), put("chair", 250, 790, 190),
            put("sailboat", 800, 636, 170), put("luggage", 720, 850, 210), sam(540, 960, 330, "cheer", "cross"), put("drum", 130, 880, 120),
            put("kite", 880, 830, 130),
            put("top-hat", 380, 860, 100), put("running-shoe", 280, 930, 100), put("closed-book", 400, 950, 80), put("soccer-ball", 690, 950, 80),
            put("hot-beverage", 840, 940, 90), says={"boy": "It won’t close!|cloze!"}),
      # The bedroom has a teddy bear, too. Sam stands in front of it: only the bear in his hands is visible.
      whole("…and packs his bear. That’s all he needs.", "bedroom", sam(130, 985, 450, "hold"), put("teddy-bear", 130, 860, 155),
            put("luggage", 560, 840, 240), says={"boy": "That’s all I need."}))
