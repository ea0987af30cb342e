"""Animals and what they say. A touch makes them speak."""
from book import *

# The animal, the narrator's text, and what the animal itself says. The farmer and the baby come last.
ANIMALS = {
    "en": (("cow", "“Moo!” says the cow.", "Moo!"), ("duck", "“Quack!” says the duck.", "Quack!"), ("ewe", "“Baa!” says the sheep.", "Baa!"),
           ("rooster", "“Cock-a-doodle-doo!” says the rooster.", "Cock-a-doodle-doo!"),
           "And what does the farmer say? “Quiet, please! The baby is asleep.”", "And what does the baby say? “Moo!”"),
    "de": (("cow", "Die Kuh macht: „Muh!“", "Muh!"), ("duck", "Die Ente macht: „Quak, quak!“", "Quak, quak!"),
           ("ewe", "Das Schaf macht: „Mäh!“", "Mäh!"), ("rooster", "Der Hahn macht: „Kikeriki!“", "Kikeriki!"),
           "Und was sagt der Bauer? „Leise, bitte! Das Baby schläft.“|schlähft.", "Und was sagt das Baby? „Muh!“"),
    "fr": (("cow", "La vache fait « meuh ».", "Meuh !"), ("duck", "Le canard fait « coin-coin ».", "Coin-coin !"),
           ("ewe", "Le mouton fait « bêê ».", "Bêê !"), ("rooster", "Le coq fait « cocorico ».", "Cocorico !"),
           "Et que dit le fermier ? « Chut,|Chute, s’il vous plaît ! Le bébé dort. »", "Et que dit le bébé ? « Meuh ! »"),
    "es": (("cow", "La vaca dice: «¡Muuu!».", "¡Muuu!"), ("duck", "El pato dice: «¡Cuac, cuac!».", "¡Cuac, cuac!"),
           ("ewe", "La oveja dice: «¡Beee!».", "¡Beee!"), ("rooster", "El gallo dice: «¡Quiquiriquí!».", "¡Quiquiriquí!"),
           "¿Y qué dice el granjero? «¡Silencio, por favor! El bebé está dormido».", "¿Y qué dice el bebé? «¡Muuu!»."),
    "hi": (("dog", "कुत्ता बोला, “भौं-भौं!”", "भौं भौं"), ("cat", "बिल्ली बोली, “म्याऊँ!”", "म्याऊँ"), ("goat", "बकरी बोली, “में-में!”", "में में"),
           ("rooster", "मुर्गा बोला, “कुकड़ूँ-कूँ!”", "कुकड़ूँ कूँ"), "और किसान क्या बोला? “चुप रहो, मुन्ना सो रहा है!”", "और मुन्ना क्या बोला? “भौं-भौं!”"),
}
# The first animal speaks on the cover: the colour of its word, and the index of the animal that listens.
COVERS = {"en": (BLUE, 1), "de": (GREEN, 2), "fr": ("#7a4b8c", 3), "es": (RED, 1), "hi": ("#b5541f", 2)}

QUIET = {"en": "Shh!", "de": "Leise!", "fr": "Chut|Chute !", "es": "¡Silencio!", "hi": "चुप!"}


def tell(language):
    *animals, farmer, last = ANIMALS[language]
    colour, listener = COVERS[language]
    sound = animals[0][2]
    says = (f'<path d="M240 430L330 520L150 470Z" fill="#fff"/><ellipse cx="190" cy="390" rx="165" ry="88" fill="#fff"/>'
            + write([sound], 190, 390, min(92, 480 / len(sound)), colour))
    cover("farm", stand(animals[0][0], 540, 866, 480), stand(animals[listener][0], 180, 900, 210, flip=True), says, colour=colour, middle=160)
    for animal, text, sound in animals:
        page(whole(text, "farm", put(animal, 512, 690, 480), says={animal: sound}))
    skin = "medium" if language == "hi" else "medium-light"
    baby = (head(f"baby-{skin}-skin-tone", 512, 816, 113, "asleep")
            + '<path d="M462 848Q512 894 562 848Q568 902 512 908Q456 902 462 848Z" fill="#cfe8fb"/>')
    around = [put(who, *place, flip=place[0] < 512) for (who, *_), place in zip(animals, ((165, 770, 270), (720, 880, 130), (860, 770, 250), (310, 880, 140)))]
    sounds = {animal: sound for animal, _, sound in animals}
    page(whole(farmer, "farm", *around, friend(f"man-{skin}-skin-tone", 512, 950, 420, "hold", shirt=BLUE, trousers="#5a6b7d", mood="surprised"),
               baby, says=sounds | {"man": QUIET[language], "baby": harp("G4 E4 C4", every=0.4)}))
    page(whole(last, "farm", *around, friend(f"baby-{skin}-skin-tone", 512, 940, 390, "cheer", shirt="#cfe8fb", mood="surprised"),
               says=sounds | {"baby": animals[0][2]}))
