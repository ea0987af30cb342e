"""A case with three clues. The suspects answer when they are touched."""
from book import *

book("Who Ate the Cake?", "Puzzles", "Detective Mole", "A cake is gone. There are three clues, and four who look very innocent.", featured=True)

SUSPECTS = (("cat", "It wasn't me! I have no feathers."), ("rooster", "It wasn't me! I hate water."),
            ("pig", "It wasn't me! I would have eaten the plate, too."), ("duck", "Oh! Is there still cream on my beak?"))


def plate(x, y, size):
    return f'<ellipse cx="{x}" cy="{y}" rx="{size}" ry="{size * 0.26}" fill="#fff" stroke="#c9dbe2" stroke-width="6"/>'


def webbed_feet():
    foot = '<path d="M0 34Q-5 20 -27 -12Q-16 -12 -13 -21Q-6 -13 0 -31Q6 -13 13 -21Q16 -12 27 -12Q5 20 0 34Z" fill="#7fb4cf"/>'
    return "".join(f'<g transform="translate({x} {y}) rotate({turn})">{foot}</g>' for x, y, turn in ((60, 190, 60), (130, 130, 78), (200, 170, 60), (270, 95, 78)))


cover("kitchen", put("birthday-cake", 512, 650, 420), put("magnifying-glass-tilted-left", 720, 780, 280))

page(whole("Mrs|Missis Goat baked a cake. She put it by the window, and went to fetch one more candle.", "kitchen", put("goat", 730, 750, 340),
           put("birthday-cake", 270, 482, 230), says={"goat": "One more candle!"}))
page(
    wide("When she came back, there was only a plate. “Somebody has eaten my cake!” cried Mrs|Missis Goat.", "kitchen", animal("goat", 700, 370, 200, mood="cross"),
         plate(130, 287, 66), says={"goat": "My cake! My lovely cake!"}),
    small("The first clue: a feather on the plate.", box(0, 0, 497, 497, 0, "#ffe9c2"), plate(250, 390, 190), put("feather", 250, 340, 180), shines(250, 330)),
    small("The second clue: small wet footprints.", "kitchen", replays("FadeIn", art(330, 230, f'<g transform="translate(0 60) scale(1 .7)">{webbed_feet()}</g>'), 250, 370, seconds=2)))
page(whole("And the third clue: somebody said thank you. Very quietly. It sounded like “quack”.", "kitchen", animal("goat", 360, 750, 340, flip=True, mood="surprised"),
           pops("speech-balloon", 770, 640, 170, after=9), sings(say("quack"), after=9), says={"goat": "Did you hear that?"}))
page(whole("Who was it? Touch them and ask!", "farm", *(put(who, 150 + 235 * i, 850, 225) for i, (who, _) in enumerate(SUSPECTS)),
           speaks(*((150 + 235 * i, 850, 220, 260, say(answer)) for i, (_, answer) in enumerate(SUSPECTS)))))
page(
    wide("“It was me,” said the duck. “I’m sorry. It’s my birthday, and I was so hungry.”", "pond", animal("duck", 500, 390, 200, mood="weeping"),
         weeps((452, 335), (470, 335), 470, size=18), says={"duck": "I’m so sorry!"}),
    wide("“But, my dear duck,” said Mrs|Missis Goat, “whose cake do you think it was?”", "pond", put("goat", 330, 380, 210, flip=True),
         animal("duck", 660, 400, 170, mood="surprised"), says={"goat": "Happy birthday, duck!", "duck": "For me?"}))
page(whole("So she baked another one. And they all ate it together, even those who were innocent.", "farm", table(512, 740, 380, ("birthday-cake", 0, 230)),
           put("duck", 300, 860, 170, flip=True), put("goat", 120, 800, 230, flip=True), put("cat", 520, 890, 150), put("pig", 710, 870, 170),
           put("rooster", 890, 830, 180), falls("party-popper balloon", 50), says={"duck": "The best birthday ever!", "goat": "Who wants a piece?"}))
