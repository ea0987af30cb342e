"""Asset packs: the pictures that children can put into their own books. A pack is a folder below Assets/ on
the tablet. The app shows the pictures in a folder only if the folder has no subfolders."""
from crayons import crayon
from kit import *
from kit.friends import friend
from kit.places import PLACES, place

# Packs of illustrations, with the names of the illustrations. The other packs are defined below.
PACKS = {
    "Animals": {
        "Farm": "cow pig ewe ram goat rooster chicken hatching-chick baby-chick duck goose turkey horse donkey dog cat "
                "rabbit mouse",
        "Forest": "deer boar hedgehog chipmunk badger beaver raccoon skunk moose owl bird black-bird snail lizard snake frog "
                  "fox bear",
        "Far away": "lion tiger leopard elephant giraffe zebra hippopotamus rhinoceros monkey gorilla orangutan kangaroo "
                    "koala panda camel llama crocodile flamingo parrot peacock sloth ox",
        "Ice and snow": "penguin polar-bear seal mammoth orca wolf swan otter",
        "Long ago": "sauropod t-rex dodo mammoth dragon phoenix",
        "Tiny": "butterfly monarch-butterfly lady-beetle honeybee ant bug beetle cricket spider spider-web worm mosquito fly "
                "scorpion"},
    "Faces": {
        "Happy": "grinning-face smiling-face-with-smiling-eyes face-with-tears-of-joy star-struck "
                 "smiling-face-with-heart-eyes smiling-face-with-sunglasses partying-face hugging-face winking-face "
                 "face-savoring-food cowboy-hat-face",
        "Sad and cross": "crying-face loudly-crying-face pensive-face worried-face pouting-face angry-face "
                         "face-with-steam-from-nose disappointed-face frowning-face",
        "And more": "face-screaming-in-fear exploding-head sleeping-face yawning-face thinking-face shushing-face "
                    "face-with-monocle face-with-thermometer cold-face hot-face dizzy-face nerd-face zany-face"},
    "Fairytales": "castle prince princess crown dragon unicorn fairy genie mage elf merperson troll ghost vampire "
                  "crystal-ball magic-wand treasure-chest old-key shield crossed-swords bow-and-arrow scroll candle goblin "
                  "ring mirror carousel-horse wolf",
    "Food": {
        "Fruit": "red-apple green-apple pear tangerine lemon banana watermelon grapes strawberry blueberries melon cherries "
                 "peach mango pineapple coconut kiwi-fruit",
        "Vegetables": "tomato eggplant avocado broccoli leafy-green cucumber hot-pepper ear-of-corn carrot garlic onion "
                      "potato brown-mushroom",
        "Meals": "bread croissant pretzel pancakes waffle cheese-wedge cooking hamburger french-fries pizza hot-dog sandwich "
                 "taco spaghetti pot-of-food sushi cooked-rice green-salad popcorn",
        "Sweets": "soft-ice-cream ice-cream doughnut cookie birthday-cake shortcake cupcake pie chocolate-bar candy lollipop "
                  "custard honey-pot",
        "Drinks": "glass-of-milk hot-beverage teapot beverage-box cup-with-straw bubble-tea tropical-drink"},
    "Homes": {
        "Houses": "house house-with-garden houses derelict-house hut tent castle school hospital post-office bank hotel "
                  "convenience-store factory stadium church mosque hindu-temple synagogue lighthouse circus-tent "
                  "ferris-wheel fountain",
        "Rooms": "couch-and-lamp bed chair door window mirror bathtub toilet shower television telephone mantelpiece-clock "
                 "teddy-bear candle light-bulb potted-plant framed-picture basket broom bucket soap roll-of-paper key"},
    "Nature": "deciduous-tree evergreen-tree palm-tree leafless-tree christmas-tree cactus seedling herb four-leaf-clover "
              "maple-leaf fallen-leaf mushroom tulip rose sunflower blossom cherry-blossom hibiscus hyacinth lotus bouquet "
              "rock wood mountain snow-capped-mountain volcano camping desert-island nest-with-eggs feather paw-prints fire",
    "People": {
        "At work": "firefighter-medium-skin-tone woman-firefighter-light-skin-tone police-officer-medium-light-skin-tone "
                   "woman-pilot-dark-skin-tone astronaut-medium-skin-tone health-worker-medium-dark-skin-tone "
                   "woman-health-worker-light-skin-tone farmer-light-skin-tone cook-medium-dark-skin-tone "
                   "woman-mechanic-medium-skin-tone scientist-dark-skin-tone artist-medium-light-skin-tone "
                   "teacher-medium-skin-tone construction-worker-medium-light-skin-tone singer-medium-dark-skin-tone "
                   "judge-dark-skin-tone detective-light-skin-tone guard-medium-skin-tone",
        "At home": "baby-light-skin-tone baby-medium-dark-skin-tone old-man-medium-light-skin-tone "
                   "old-woman-medium-skin-tone woman-medium-dark-skin-tone man-medium-dark-skin-tone woman-light-skin-tone "
                   "man-light-skin-tone woman-with-headscarf-medium-skin-tone bearded-person-medium-light-skin-tone "
                   "woman-curly-haired-dark-skin-tone woman-feeding-baby-medium-skin-tone man-feeding-baby-light-skin-tone "
                   "person-in-bed-medium-skin-tone person-taking-bath-light-skin-tone",
        "On the move": "woman-running-medium-skin-tone man-walking-dark-skin-tone woman-biking-light-skin-tone "
                       "man-swimming-medium-dark-skin-tone woman-surfing-medium-light-skin-tone man-climbing-light-skin-tone "
                       "woman-cartwheeling-dark-skin-tone person-juggling-medium-skin-tone "
                       "woman-dancing-medium-dark-skin-tone man-dancing-medium-light-skin-tone "
                       "woman-bouncing-ball-medium-skin-tone man-in-manual-wheelchair-light-skin-tone "
                       "woman-in-manual-wheelchair-medium-dark-skin-tone woman-rowing-boat-light-skin-tone "
                       "superhero-medium-skin-tone woman-superhero-dark-skin-tone"},
    "School": "school backpack books open-book notebook pencil crayon fountain-pen paintbrush artist-palette scissors "
              "straight-ruler triangular-ruler paperclip memo globe-showing-europe-africa abacus microscope test-tube magnet "
              "bell laptop soccer-ball basketball graduation-cap trophy sports-medal drum guitar violin trumpet "
              "musical-keyboard",
    "Sea": "fish tropical-fish blowfish dolphin whale spouting-whale shark octopus squid jellyfish crab lobster shrimp seal "
           "turtle coral spiral-shell bubbles water-wave anchor sailboat canoe ship lighthouse treasure-chest ring-buoy "
           "diving-mask beach-with-umbrella desert-island mermaid merman",
    "Space": "rocket flying-saucer alien alien-monster robot astronaut satellite telescope satellite-antenna ringed-planet "
             "full-moon crescent-moon globe-showing-americas sun star glowing-star shooting-star comet milky-way sparkles",
    "Toys": "teddy-bear balloon wrapped-gift party-popper confetti-ball pinata kite yo-yo puzzle-piece nesting-dolls "
            "game-die video-game kick-scooter skateboard roller-skate playground-slide sled birthday-cake sparkler fireworks "
            "clown-face ribbon",
    "Vehicles": "automobile sport-utility-vehicle pickup-truck taxi bus police-car fire-engine ambulance delivery-truck "
                "articulated-lorry tractor racing-car bicycle motor-scooter motorcycle locomotive train high-speed-train "
                "tram airplane small-airplane helicopter rocket sailboat speedboat ferry ship parachute "
                "vertical-traffic-light stop-sign fuel-pump",
    "Weather": "sun sun-with-face sun-behind-cloud cloud sun-behind-rain-cloud cloud-with-rain cloud-with-lightning-and-rain "
               "cloud-with-snow rainbow snowflake snowman tornado wind-face high-voltage droplet umbrella "
               "umbrella-with-rain-drops crescent-moon star",
}

# Whole figures in several poses: face, colour of the shirt
FIGURES = {
    "Friends": {"Bear": ("bear", "#2a7f3b"), "Cat": ("cat-face", "#1c6bb5"), "Cow": ("cow-face", "#cf3a2c"),
                "Dog": ("dog-face", "#6a3fa8"),
                "Fox": ("fox", "#1c6bb5"), "Frog": ("frog", "#ffc93c"), "Hamster": ("hamster", "#0d6e78"),
                "Koala": ("koala", "#ff9d42"),
                "Lion": ("lion", "#cf3a2c"), "Monkey": ("monkey-face", "#2a7f3b"), "Mouse": ("mouse-face", "#d6336c"),
                "Panda": ("panda", "#ffc93c"),
                "Pig": ("pig-face", "#1c6bb5"), "Polar bear": ("polar-bear", "#cf3a2c"), "Rabbit": ("rabbit-face", "#cf3a2c"),
                "Tiger": ("tiger-face", "#0d6e78")},
    "Children": {"Amina": ("girl-medium-dark-skin-tone", "#ffc93c"), "Ben": ("boy-light-skin-tone", "#2a7f3b"),
                 "Kofi": ("boy-dark-skin-tone", "#ff9d42"),
                 "Lena": ("girl-light-skin-tone", "#cf3a2c"), "Mei": ("girl-medium-light-skin-tone", "#6a3fa8"),
                 "Noah": ("child-medium-light-skin-tone", "#1c6bb5"),
                 "Ravi": ("boy-medium-skin-tone", "#0d6e78"), "Sofia": ("girl-medium-skin-tone", "#d6336c")},
}

# Crayon drawings by folder: the colour, and what is drawn with it
SKETCHES = {
    "Animals": {"#ff9d42": "cat", "#a5714f": "horse rabbit", "#d6336c": "butterfly paw-print", "#3fa3c9": "bird", "#3f9140": "bug-beetle"},
    "Friends": {"#3f9140": "alien", "#8d9aa3": "ghost robot", "#d99a6c": "baby hand-waving", "#ffc93c": "smiley smiley-wink", "#3fa3c9": "smiley-sad",
                "#cf3a2c": "smiley-angry", "#6a3fa8": "person-arms-spread"},
    "Outside": {"#cf3a2c": "house-line barn", "#8d9aa3": "castle-turret planet cloud", "#3f9140": "tree tree-evergreen cactus leaf", "#ffc93c": "sun moon",
                "#d6336c": "flower windmill", "#3fa3c9": "waves tent", "#a5714f": "mountains"},
    "On the way": {"#cf3a2c": "rocket", "#ffc93c": "car-profile", "#3fa3c9": "airplane-tilt", "#ff9d42": "sailboat", "#8d9aa3": "flying-saucer"},
    "Things": {"#cf3a2c": "balloon cherries fire", "#3fa3c9": "umbrella-simple t-shirt", "#ffc93c": "crown key lightning", "#a5714f": "treasure-chest guitar",
               "#ff9d42": "carrot orange", "#6a3fa8": "lamp armchair book-open", "#d6336c": "gift ice-cream"},
    "Doodles": {"#cf3a2c": "heart", "#ffc93c": "star sparkle", "#3fa3c9": "chat-circle spiral", "#3f9140": "arrow-fat-right music-notes"},
}

for pack, folders in PACKS.items():
    for folder, drawings in folders.items() if isinstance(folders, dict) else [("", folders)]:
        for name in drawings.split():
            picture(f"packs/{pack}/{folder}/{name}.png".replace("//", "/"), 200, 200, put(name, 100, 100, 190))
for folder, colours in SKETCHES.items():
    for colour, names in colours.items():
        for name in names.split():
            picture(f"packs/Sketch/{folder}/{name}.png", 200, 200, crayon(name, colour))
DOES = "stand walk wave cheer hold point jump sit".split()
for pack, figures in FIGURES.items():
    for name, (face, shirt) in figures.items():
        child = {"trousers": "#3d5a80"} if pack == "Children" else {}
        for does in DOES:
            picture(f"packs/{pack}/{name}/{does}.png", 180, 252, friend(face, 90, 230, 200, does, shirt, **child))
        if not child:
            picture(f"packs/{pack}/{name}/sleep.png", 270, 160, friend(face, 134, 148, 200, "sleep", shirt))

# Backgrounds for a square frame, a wide one and a whole page
for name in PLACES:
    for shape, width, height in (("Square", 512, 512), ("Wide", 1024, 512), ("Whole page", 1024, 1024)):
        picture(f"packs/Places/{shape}/{name}.jpg", width, height, place(name, width, height),
                scales=(1,) if height > 512 else (1, 2))


def promotion(pack, *drawings):
    """The picture that the app shows when it offers the pack."""
    picture(f"promotions/{pack}.png", 440, 188,
            f'<clipPath id="edge">{box(0, 0, 440, 188, 18, "#fff")}</clipPath><g clip-path="url(#edge)">',
            sky(440, 200), cloud(90, 60, 100, 0.9), cloud(350, 50, 90, 0.9),
            hill([(0, 158), (150, 144), (300, 160), (440, 146)], "#8ccf8c", 200), *drawings, "</g>")


for pack, folders in PACKS.items():
    drawings = (folders if isinstance(folders, str) else " ".join(names.split()[0] + " " + names.split()[1]
                                                                  for names in folders.values())).split()
    promotion(pack, *(stand(name, 60 + 107 * i, 178, 96) for i, name in enumerate(drawings[:4])))
for pack, figures in FIGURES.items():
    promotion(pack, *(friend(face, 60 + 80 * i, 178, 138, does, shirt, trousers="#3d5a80" if pack == "Children" else None)
                      for i, (does, (face, shirt)) in enumerate(zip(("wave", "stand", "jump", "hold", "walk"),
                                                                    figures.values()))))
promotion("Sketch", *(f'<svg x="{12 + 107 * i}" y="78" width="98" height="98" viewBox="0 0 200 200">{crayon(*drawing)}</svg>'
                      for i, drawing in enumerate((("cat", "#ff9d42"), ("house-line", "#cf3a2c"), ("tree", "#3f9140"), ("rocket", "#1c6bb5")))))
promotion("Places", *(f'<g transform="translate({20 + 140 * i} 30)">{place(name, 120, 128)}</g>'
                      for i, name in enumerate(("beach", "castle_hall", "space"))))


def give(world):
    for pack in [*PACKS, *FIGURES, "Places", "Sketch"]:
        archive = world.archive(f"/VYP/packs/{pack}.zip", world.pictures(f"packs/{pack}", f"Assets/{pack}"))
        # assetD1Url and assetD2Url are for tablets whose pack is one or two versions older. They download the
        # whole new pack, too.
        world.record("Assets", f"pack{pack}", assetPath=f"Assets/{pack}", isFree=True, assetFUrl=archive, assetD1Url=archive,
                     assetD2Url=archive, downloadCount=0,
                     assetPromoUrl=world.serve(f"/VYP/promotions/{pack}.png", world.pictures("promotions")[f"{pack}.png"]))
