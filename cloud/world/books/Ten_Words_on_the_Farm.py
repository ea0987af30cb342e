"""Words for animals and things on a farm."""
from book import *
from series import first_words

book("Ten Words on the Farm", "EarlyReading", "Tallowin", "A cow, a pig, a duck: touch them, hear them, and catch their letters!", kind="Toddler", pace=0.75)
first_words.tell("farm", "What is on the farm? Touch it!", "cow pig horse goat duck egg dog cat tree bee".split(), "pig",
                 whole("The pig is in the bath. “Please knock first!”", "farm", put("pig", 500, 660, 260, flip=True), put("bathtub", 512, 740, 440),
                       put("duck", 800, 880, 130), rises("bubbles", 60, left=300, right=720), says={"pig": "Please knock first!"}),
                 "Who sits on the eggs? Who is it now?\nIt isn’t the duck. Oh dear, it’s the cow!",
                 "farm", put("nest-with-eggs", 580, 850, 250), put("cow", 560, 700, 400), put("duck", 190, 850, 190, flip=True),
                 on("duck", pops("question-mark", 190, 680, 110)), rhymes("now", "cow"), says={"duck": "That’s my nest!"})
