"""Hindi: the old fable of the thirsty crow. At the end, the crow invites its friends to drink, and asks them
to bring pebbles."""
from book import *

book("प्यासा कौआ", "MoralTales", "मीरा जोशी", "गर्मी का दिन, एक घड़ा और एक चतुर कौआ।", language="hi", pace=0.75)

JUG = clay_pot(512, 700, 420)


def crow(x, y, size, mood="", flip=False):
    """Draws a crow: the blackbird among the Noto illustrations, but with a dark beak and dark feet."""
    return head("black-bird", x, y, size, mood, flip).replace("#f97d23", "#2b2b30").replace("#4d4d4d", "#5a5a62")


def pebbles(*places, size=50):
    return "".join(put("rock", x, y, size) for x, y in places)


cover("desert", clay_pot(620, 680, 430), crow(240, 780, 270, flip=True))

page(whole("गर्मी का दिन था। एक कौआ बहुत प्यासा था।", "desert", crow(512, 720, 340, "sad"), on("प्यासा", pops("sweat-droplets", 700, 560, 110)),
           says={"black-bird": "काँव! प्यास लगी है!"}))
page(
    wide("उसने इधर देखा, उधर देखा। कहीं पानी नहीं था।", "desert",
         trots(art(180, 180, crow(90, 90, 160, "sad")), art(180, 180, crow(90, 78, 160, "sad")), (850, 390), (180, 400), seconds=5)),
    small("तभी उसे एक घड़ा दिखा।", "desert", clay_pot(320, 360, 220), crow(120, 400, 130, flip=True), says={"black-bird": "अरे, घड़ा!"}),
    small("घड़े में पानी था, पर बहुत नीचे।", box(0, 0, 497, 497, 0, "#b5562a"), '<ellipse cx="250" cy="330" rx="170" ry="120" fill="#7c3516"/>'
          '<ellipse cx="250" cy="360" rx="110" ry="70" fill="#4fb2dc"/>'))
page(
    wide("कौए ने सोचा। फिर उसने एक कंकड़ उठाया और घड़े में डाला।", "desert", clay_pot(620, 350, 230), crow(580, 202, 140, flip=True),
         on("डाला", glides("rock", (648, 190), (630, 262), 34, seconds=0.8)), says={"black-bird": "एक कंकड़!"}),
    wide("एक कंकड़, दो कंकड़, तीन कंकड़… और पानी ऊपर आने लगा!", "desert", clay_pot(500, 350, 230), crow(330, 400, 140, flip=True), gathers("rock", 500, 250, 40),
         pebbles((200, 450), (260, 460), (760, 455), (820, 445)), behind=marimba("C4 - E4 - G4 - C5 -", every=0.3),
         says={"black-bird": "एक और कंकड़!"}))
page(whole("कौए ने जी भरकर|भर्कर पानी पिया।", "desert", JUG, crow(440, 428, 250, flip=True), weeps((545, 420), (565, 420), 540, size=26),
           says={"black-bird": "आहा! ठंडा पानी!"}))
page(whole("फिर उसने अपने सब दोस्तों को बुलाया, “आओ, पानी पियो! पर अपना कंकड़ साथ लाना।”", "desert", clay_pot(620, 680, 360), crow(600, 460, 190),
           put("peacock", 200, 720, 250, flip=True), put("monkey", 390, 800, 200), put("elephant", 870, 780, 240),
           pebbles((270, 880), (440, 920), (790, 920), size=60), says={"black-bird": "आओ, पियो!"}))
