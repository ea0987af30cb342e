"""The old Greek king, at breakfast."""
from book import *

book("King Midas and the Golden Toast", "MythologyTales", "Maud Allister", "Whatever King Midas touches turns to gold. Then comes breakfast.", featured=True)

GOLD = ('<filter id="gold"><feColorMatrix type="matrix" values=".33 .5 .17 0 0 .33 .5 .17 0 0 .33 .5 .17 0 0 0 0 0 1 0"/><feComponentTransfer>'
        '<feFuncR type="table" tableValues=".45 .85 1 1"/><feFuncG type="table" tableValues=".25 .6 .85 .98"/><feFuncB type="table" tableValues="0 .08 .25 .75"/>'
        '</feComponentTransfer></filter>')


def thing(name, size):
    if name != "slippers":
        return put(name, size / 2, size / 2, size)
    return put("flat-shoe", size * 0.42, size * 0.4, size * 0.8) + put("flat-shoe", size * 0.58, size * 0.62, size * 0.8)


def king(x, y, size, does="stand", mood=""):
    return friend("prince-medium-skin-tone", x, y, size, does, shirt="#7a4b8c", trousers="#4a2f5c", mood=mood)


def touches(name, x, y, size, after=1.5):
    drawing = thing(name, size)
    return turns_into(art(size, size, drawing), art(size, size, f'{GOLD}<g filter="url(#gold)">{drawing}</g>'), x, y, seconds=0.8, after=after)


cover("castle_hall", king(400, 930, 480, "point"), GOLD + f'<g filter="url(#gold)">{put("bread", 740, 760, 250)}</g>', colour="#b9783c")

page(whole("King Midas liked gold. He had a golden chair, a golden spoon and one golden sock.", "castle_hall", king(420, 940, 430, "wave"),
           GOLD + f'<g filter="url(#gold)">{put("chair", 170, 800, 260)}{put("spoon", 590, 640, 130)}</g>' + sock(845, 835, 150),
           says={"prince": "Gold! Gold! Gold!"}))
page(
    wide("One day he helped an old man who had lost his way. But the old man was a friend of the gods.", "desert", king(350, 480, 230, "point"),
         friend("old-man-medium-light-skin-tone", 620, 480, 220, "hold", shirt="#e8ecf2", trousers="#e8ecf2"),
         '<path d="M600 478L606 370Q608 344 586 350" fill="none" stroke="#7a4f2c" stroke-width="9" stroke-linecap="round"/>',
         on("gods", shines(620, 290)), says={"prince": "This way, please.", "old-man": "Thank you, my friend."}),
    wide("“Make a wish!” said the gods. “Let all that I touch turn to gold!” said the king.", "evening", king(500, 480, 240, "cheer"),
         shines(740, 300), says={"prince": "I wish… gold!"}))
page(
    small("He touched a rose. Gold!", "garden", king(140, 480, 230, "point"), touches("rose", 340, 380, 170), says={"prince": "Ouch! It’s hard."}),
    small("He touched his slippers. Gold! And very heavy.", "castle_hall", king(140, 480, 230, "point"), touches("slippers", 350, 400, 160),
          says={"prince": "They are heavy!"}),
    wide("Then came breakfast. Crack! The toast was gold. The egg was gold. The tea went clonk.", "castle_hall", king(180, 480, 230, "hold", "surprised"),
         table(620, 400, 600), touches("bread", 450, 340, 120, after=2),
         GOLD + f'<g filter="url(#gold)">{put("egg", 620, 356, 90)}{put("hot-beverage", 790, 350, 110)}</g>', says={"prince": "My poor teeth!"}))
page(whole("And then he stroked his cat.", "castle_hall", king(260, 940, 430, "point", "surprised"), touches("cat", 660, 760, 330, after=1.6),
           behind=air(softness=0.01), says={"prince": "No, not my cat!", "cat": bells("E6 C6")}))
page(
    wide("“Oh no!” cried the king. “I want my cat back. And my toast!”", "castle_hall", king(500, 480, 250, "cheer", "weeping"),
         weeps((478, 315), (522, 315), 480, size=18), says={"prince": "Meow? Say meow!"}),
    wide("“Then go and wash your hands,” laughed the gods. “And don’t forget between the fingers!”", "pond", king(330, 440, 210, "hold", "sad"), put("soap", 600, 400, 110),
         rises("bubbles", 60, left=420, right=760), says={"prince": "Between the fingers, too?"}))
page(whole("The cat said meow, and the toast was warm. And ever since that day King Midas has washed his hands before breakfast.",
           "castle_hall", king(250, 940, 400, "cheer"), put("cat", 560, 820, 260), put("bread", 820, 830, 190), says={"prince": "Breakfast!"}))
