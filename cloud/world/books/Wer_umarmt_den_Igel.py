"""German: a hedgehog looks for a hug."""
from book import *

book("Wer umarmt den Igel?", "AnimalTales", "Greta Holm", "Der kleine Igel möchte umarmt werden. Aber er ist sehr, sehr stachelig.", language="de", featured=True)

cover("forest", stand("hedgehog", 512, 957, 420), put("red-heart", 512, 450, 130), colour="#2a7f3b")

page(whole("Der kleine Igel wollte umarmt|um_armt werden. Aber er war sehr, sehr stachelig.", "forest", animal("hedgehog", 512, 790, 360, mood="sad"),
           says={"hedgehog": "Umarmst|um_armst du mich?"}))
page(
    small("„Umarmst|um_armst du mich?“, fragte er den Hasen. „Autsch!“, rief der Hase.", "meadow", put("hedgehog", 130, 430, 130, flip=True),
          friend("rabbit-face", 350, 485, 220, "cheer", mood="afraid"), on("Autsch", pops("collision", 230, 380, 80)),
          says={"hedgehog": "Oh, Verzeihung!", "rabbit": "Autsch!"}),
    small("„Umarmst|um_armst du mich?“, fragte er den Luftballon. Peng!", "meadow", put("hedgehog", 150, 430, 130, flip=True),
          turns_into("balloon", "collision", 340, 320, 180, seconds=0.15, after=4.2), says={"hedgehog": "Peng? Oh je."}),
    wide("„Umarmst|um_armst du mich?“, fragte er das Schaf. Danach|Da_nach hing er eine Stunde lang in der Wolle fest.", "farm", animal("ewe", 500, 380, 210, mood="surprised"),
         head("hedgehog", 560, 370, 90, "afraid", turn=20), says={"hedgehog": "Ich hänge fest!", "ewe": "Das kitzelt!"}))
page(whole("Da setzte sich der Igel unter einen Baum und seufzte.", "evening", put("deciduous-tree", 640, 580, 520),
           animal("hedgehog", 560, 880, 200, mood="weeping"), blows("fallen-leaf", 50), says={"hedgehog": "Niemand umarmt|um_armt mich."}))
page(
    wide("„Na, du?“, sagte eine Schildkröte. „Hast du keine Angst vor Stacheln?“, fragte der Igel.", "evening",
         put("hedgehog", 320, 410, 160, flip=True), put("turtle", 690, 410, 190), says={"hedgehog": "Hallo, du!", "turtle": "Na, du?"}),
    wide("„Ich?“, sagte die Schildkröte und klopfte auf ihren Panzer. Tock, tock!", "evening", put("hedgehog", 320, 410, 160, flip=True), put("turtle", 690, 410, 190),
         on("Tock", flashes("sparkles", 700, 330, 80, times=4, every=0.3)), says={"hedgehog": "Tock, tock?", "turtle": "Tock, tock!"}))
page(whole("Und dann umarmte|um_armte sie ihn. Ganz fest und ganz lange.", "evening", animal("hedgehog", 420, 800, 280, flip=True, mood="asleep"),
           put("turtle", 600, 810, 300), rises("red-heart", 50), says={"hedgehog": "Ist das schön!", "turtle": "Ganz fest!"}))
page(whole("„Noch mal?“, fragte der Igel. „Noch mal“, sagte die Schildkröte. Schildkröten haben viel Zeit.", "night", put("hedgehog", 420, 820, 270, flip=True),
           put("turtle", 600, 830, 290), on("Zeit", shines(502, 640)), says={"hedgehog": "Noch mal!", "turtle": "Immer mit der Ruhe."}))
