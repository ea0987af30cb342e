"""French: a king wants the moon, and a girl brings it in a bucket."""
from book import *

book("Le roi qui voulait la lune", "FairyTales", "Odile Marchand", "Le roi a tout, sauf la lune. Qui peut la lui apporter ?", language="fr")


def king(x, y, size, does="stand", mood=""):
    return friend("prince-medium-light-skin-tone", x, y, size, does, shirt="#7a4b8c", trousers="#4a2f5c", mood=mood)


def zoe(x, y, size, does="stand"):
    return friend("girl-dark-skin-tone", x, y, size, does, shirt=YELLOW, trousers=GREEN)


cover("night", king(430, 930, 460, "point"), colour="#7a4b8c")

page(whole("Il était une fois un roi qui avait tout. Mais il voulait la lune.", "night", king(420, 930, 430, "point", "sad"), shines(814, 400),
           says={"prince": "Je veux la lune !"}))
page(
    small("« Une échelle ! » dit le roi. Mais l’échelle était trop courte.", "night", put("ladder", 330, 350, 260),
          king(140, 480, 210, "point", "cross"), says={"prince": "Trop courte !"}),
    small("« Une fusée ! » dit le roi. Mais la fusée avait peur du noir.", "night", king(140, 480, 210, "point", "cross"),
          rocks("rocket", 350, 360, 190, by=4, seconds=0.1), says={"prince": "Mais non, petite fusée !"}),
    wide("« Un magicien ! » dit le roi. Mais le magicien dormait déjà.", "nursery", king(330, 480, 220, "point", "cross"),
         in_bed("mage-light-skin-tone", 690, 320, 350), says={"prince": "Réveille-toi !", "mage": "Abraca… chut|chute !"}))
page(whole("Alors arriva la petite Zoé, avec un seau d’eau. « La voilà, Majesté ! »", "night", zoe(620, 940, 360, "hold"), put("bucket", 620, 870, 150),
           king(260, 930, 420, mood="surprised"), says={"girl": "La voilà, Majesté !", "prince": "Où est la lune ?"}))
page(
    wide("Le roi regarda dans le seau. La lune était là, toute ronde.", box(0, 0, 1004, 497, 0, "#1c2a63"),
         '<ellipse cx="500" cy="350" rx="330" ry="120" fill="#8b97ad"/><ellipse cx="500" cy="345" rx="300" ry="100" fill="#2b5a9b"/>',
         bobs("full-moon", 500, 345, 140, by=5, seconds=1.2), shines(500, 340)),
    wide("Et il dansa toute la nuit autour du seau.", "night", put("bucket", 500, 420, 110),
         trots(*steps("prince-medium-light-skin-tone", 230, shirt="#7a4b8c", trousers="#4a2f5c"), (200, 380), (800, 380), seconds=5),
         behind=marimba("C5 E5 G5 E5 F5 A5 G5 E5", every=0.25)))
page(whole("« Demain, dit le roi, je voudrais le soleil. » « D’accord, dit Zoé. Mais après le petit déjeuner. »", "castle_hall",
           king(300, 940, 430), zoe(720, 940, 370, "hold"), put("croissant", 720, 860, 120),
           says={"prince": "Et demain, le soleil !", "girl": "Bon appétit !"}))
