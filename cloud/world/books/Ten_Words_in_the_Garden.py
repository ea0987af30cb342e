"""Words for what grows and creeps outside."""
from book import *
from series import first_words

book("Ten Words in the Garden", "EarlyReading", "Tallowin", "An ant, a leaf, the sun: touch them, hear them, and catch their letters!", kind="Toddler", pace=0.75)
first_words.tell("garden", "What is in the garden? Touch it!", "ant bird flower leaf snail frog apple pear rain sun".split(), "sun",
                 whole("Who lives in the apple? Knock, knock! The ant!", "garden", put("red-apple", 512, 700, 480),
                  '<path d="M452 880V770A60 60 0 0 1 572 770V880Z" fill="#fff3dc" stroke="#8a5530" stroke-width="12"/>',
                  bobs("ant", 512, 830, 110, by=6),
                       says={"ant": "Come in!"}),
                 "It rains on the ant. It rains on the pear.\nThe snail is at home, and she doesn’t care!",
                 "garden", snail_shell(560, 780, 300), put("pear", 250, 850, 150), put("ant", 840, 900, 110), falls("droplet", 34),
                 rhymes("pear", "care"), says={"snail": "It’s nice and dry in here!"})
