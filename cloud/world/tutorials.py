"""The three tutorials for the creator, from the first book to a comic with the child's own voice."""
from controls import control
from course import *
from kit import *
from kit.friends import friend
from kit.places import place
from looks import CLOUDS, MEADOW, PLANETS
from project import image, moves, words

SINGLE, COMIC, CARD = "Single Panel Book", "Comic Book", "Greeting"


def scene(ground, text, *things):
    return (place(ground, 502, 502), *things), text


def fox(does="point", x=130, size=236):
    return friend("fox", x, 404, size, does, BLUE)


def rabbit(does="wave", x=380, size=216, **more):
    return friend("rabbit-face", x, 406, size, does, RED, **more)


def page_of(x, y, *lines):
    """A sheet of paper with writing on it."""
    return (f'<g transform="rotate(4 {x} {y})">' + box(x - 96, y - 116, 200, 240, 6, "#3a2610", 'opacity=".2"') + box(x - 100,
                                                                                                                      y - 120, 200,
                                                                                                                      240, 6, PAPER)
            + "".join(text(line, x, y - 70 + 56 * i, 180, 50, 30 if i == 0 else 22) for i, line in enumerate(lines)) + "</g>")


BASIC = Course(
    "content_org_basic", MEADOW, [stand("fox", 75, 138, 100)],
    topic("read", "Read a book", "open-book",
          "Books here can talk, sing and play. Read one of these, or look at all of them. Then come back and make a book of your own!",
          reads("Who says moo?", "cow", "Who_Says_Moo"),
          reads("The house that Mouse drew", "mouse-face", "The_House_That_Mouse_Drew", "Toddler"),
          reads("My trip to the moon", "rocket", "My_Trip_to_the_Moon", "MyFaceBooks"),
          reads("All the books", "books")),
    topic("begin", "My first picture", "framed-picture",
          "A book can begin with one picture and one sentence. See how Ferdi does it. Then it is your turn: touch the copy sign, and give your book a name.",
          shows("Ferdi_Makes_a_Book", "Ferdi makes a book", "fox", SINGLE, drawn(
              "Ferdi_Makes_a_Book",
              [scene("meadow", "Ferdi wants to make a book. He touches New.", fox(), control("new", 350, 210, 170))],
              [scene("classroom", "He gives it a title, and says who has made it.", fox("hold"), put("pencil", 190, 300, 70),
                     page_of(360, 240, "My friends", "made by", "Ferdi"))],
              [scene("forest", "The yellow plus brings places, friends and things.", fox(), control("pictures", 330, 150, 120),
                     rabbit("jump", 330, 150), put("umbrella", 440, 350, 90))],
              [scene("pond", "With the T he writes what happens.", fox(), control("words", 330, 150, 120),
                     box(232, 222, 240, 56, 10, PAPER), text("A frog says hello.", 352, 250, 220, 50, 26),
                     friend("frog", 390, 404, 110, "wave", YELLOW))],
              [scene("evening", "Then he touches Play, and reads it to Rosa.", fox("wave", 100), control("play", 250, 170, 140),
                     rabbit("sit", 390))])),
          makes("In_the_Forest", "In the forest", "deciduous-tree", SINGLE,
                [[on("Forest", who("Fox", 150, 370), task="Who is in the forest with Ferdi?")]], assets="Ideas,Abc")),
    topic("tools", "Big, small, upside down", "hammer-and-wrench",
          "Touch a friend in your picture, and the tools come up. Try them all: you can’t break anything!",
          shows("What_the_Tools_Do", "What the tools do", "hammer-and-wrench", SINGLE, drawn(
              "What_the_Tools_Do",
              [scene("farm", "Plus makes things larger, and minus makes them smaller.", control("larger", 190, 90, 100),
                     control("smaller", 312, 90, 100),
                     friend("mouse-face", 90, 404, 80, "wave", "#d6336c"), friend("mouse-face", 190, 404, 140, "wave", "#d6336c"),
                     friend("mouse-face", 360, 404, 230, "wave", "#d6336c"))],
              [scene("ice", "The arrow turns them, and the triangles flip them over.", control("turn", 190, 90, 100),
                     control("flip", 312, 90, 100),
                     put("penguin", 110, 320, 130), put("penguin", 250, 300, 130, turn=90),
                     put("penguin", 390, 320, 130, turn=180))],
              [scene("attic", "The stars make them pale, like a ghost.", control("fade", 251, 90, 100), put("ghost", 110, 320, 130),
                     put("ghost", 250, 310, 130, alpha=.55), put("ghost", 390, 300, 130, alpha=.22))],
              [scene("beach", "The pin keeps them in place. The dustbin throws them away.", control("pin", 190, 90, 100),
                     control("delete", 312, 90, 100),
                     put("crab", 160, 340, 120), put("beach-with-umbrella", 350, 300, 170))])),
          makes("The_Giant_Visits", "The giant visits", "dragon", SINGLE,
                [[on("Castle", who("Dragon", 170, 350), who("Rabbit", 360, 380),
                     task="Make one of them very big, and one very small!")]],
                assets="Ideas,Abc"),
          makes("Hide_and_Seek", "Hide-and-seek", "see-no-evil-monkey", SINGLE,
                [[on("Farm", who("Bear", 120, 370), what("Hat", 300, 400), what("Key", 400, 400),
                     task="Hide three things. Who can find them?")]],
                assets="Ideas,Abc")),
    topic("words", "What do they say?", "speech-balloon",
          "Touch the yellow T, and choose letters, lines to write on, or a bubble. Then write in the field at the top.",
          makes("Ferdi_Meets_Olga", "Ferdi meets Olga", "owl", SINGLE,
                [[on("Night", who("Fox", 120, 380), who("Owl", 390, 380), *says(170, 130),
                     *says(350, 230, bubble="Speak_small_right"))]],
                "What do the fox and the owl say to each other?", assets="Ideas,Abc"),
          makes("A_Letter_for_Rosa", "A letter for Rosa", "love-letter", SINGLE,
                [[on("Farm", who("Rabbit", 130, 380), what("Letter", 340, 390), task="Rosa has got a letter. What does it say?")]],
                assets="Ideas,Abc")),
    topic("pages", "One page more", "books",
          "The blue sliders beside your page lead to what a whole page needs: a new one after it, a broom, and the dustbin.",
          makes("My_Day", "My day", "sun-with-face", SINGLE,
                [[on("Farm", task="In the morning…")], [on("School", task="At noon…")],
                 [on("Night", task="In the evening…")]],
                "What do you do all day? Add a page for your dream.")),
    topic("answer", "What do you know?", "trophy", "Seven small questions about making books. You have ten minutes, and that is plenty.",
          asks("What do you know?", "trophy", "First_Book")))


COMICS = Course(
    "content_org_int", CLOUDS, [stand("penguin", 75, 138, 96)],
    topic("comics", "Four pictures", "framed-picture",
          "A comic tells its story picture by picture. Something begins, something happens, somebody has an idea, and then comes the end.",
          shows("Pelles_New_Hat", "Pelle’s new hat", "top-hat", COMIC, drawn(
              "Pelles_New_Hat",
              [scene("ice", "Pelle has a new hat.", put("penguin", 250, 290, 220), put("top-hat", 246, 160, 110)),
               scene("ice", "The wind likes it, too.", put("penguin", 150, 310, 190), put("top-hat", 330, 120, 100, turn=30),
                     put("wind-face", 90, 110, 120)),
               scene("ice", "Pelle runs and runs and runs.", put("penguin", 230, 310, 180, turn=14),
                     put("dashing-away", 90, 330, 100, flip=True),
                     put("top-hat", 430, 190, 80, turn=70)),
               scene("ice", "Who looks better in it?", put("penguin", 120, 320, 170), put("snowman-without-snow", 340, 270, 240),
                     put("top-hat", 340, 160, 128))])),
          makes("The_Lost_Key", "The lost key", "old-key", COMIC,
                [[on("Castle", who("Princess", 130), *says(330, 150, "My key is gone!")),
                  on("Forest", who("Fox", 130), task="Ferdi looks in the forest."),
                  on("Pond", who("Fox", 120), what("Key", 360, 390), task="There it is! But who is that?"),
                  on("Night", task="How does it end?")]], "Pia’s key is gone. How does the story end?")),
    topic("bubbles", "Speak, think, shout", "speech-balloon",
          "A round bubble speaks, a cloud thinks, a dotted line whispers, and spikes shout. The tail shows who it is.",
          makes("Shh", "Shh!", "shushing-face", COMIC,
                [[on("Night", who("Rabbit", 120), *says(320, 160, bubble="Whisper")),
                  on("Castle", who("Dragon", 130, 370), *says(330, 150, bubble="Shout")),
                  on("School", who("Robot", 120, 370), *says(320, 150, bubble="Think")),
                  on("Beach", who("Bear", 120), *says(320, 160))]],
                  "One whispers, one shouts, one thinks and one speaks. What about?")),
    topic("moving", "Make it move", "kite",
          "Touch something in your picture, and then the running figure. Choose an effect, and touch Start. Put it where it should go, and touch Stop.",
          shows("The_Kite_Wants_to_Fly", "The kite wants to fly", "kite", SINGLE, [
              [[image("Assets/Ideas/Places/Beach.png", 251, 251, scale=2.52, pinned=True), who("Fox", 110),
                image("Assets/Ideas/Things/Kite.png", 190, 300, effect=moves("Move", (170, -130), 3000)), *told("Up it goes!")]],
              [[image("Assets/Ideas/Places/Town.png", 251, 251, scale=2.52, pinned=True),
                image("Assets/Ideas/Things/Kite.png", 120, 200, effect=moves("Move", (270, 60), 4000)),
                image("Assets/Ideas/Heroes/Fox.png", 120, 380, effect=moves("Move", (230, 0), 5000)), *told("Wait for me!")]]]),
          makes("The_Big_Race", "The big race", "chequered-flag", SINGLE,
                [[on("Desert", who("Rabbit", 190, 400, 0.8), who("Bear", 90, 320, 0.8),
                     task="Ready, steady, go! Who is the fastest?")]],
                assets="Ideas,Abc")),
    topic("machine", "The story machine", "game-die",
          "No idea? The story machine turns up a place, a hero, a thing and something that happens. Turn its wheels until you have to laugh. Then tell that story!",
          makes("From_the_Machine", "Turn the wheels!", "game-die", COMIC,
                [[on("Town", task="Once upon a time…"), [], [], []]], by_machine=True, ideas=True)),
    topic("cards", "A card for you", "birthday-cake",
          "A greeting card is one large page. Give it a border, write a line from your heart, and then give it to somebody.",
          makes("My_Card", "My card", "birthday-cake", CARD,
                [[[image("Assets/Ideas/Things/Cake.png", 502, 560, scale=3),
                   words("For somebody whom I like:", 502, 220, size="text1")]]], border=True)),
    topic("answer", "What do you know?", "trophy", "Seven small questions about comics. You have ten minutes, and that is plenty.",
          asks("What do you know?", "trophy", "Comics")))

VOICES = Course(
    "content_org_advance", PLANETS, [stand("owl", 75, 138, 96)],
    topic("plan", "Beginning, middle, end", "world-map",
          "Somebody wants something. Something is in the way. In the end something has changed. Read how others do it, and then tell how Captain Ada gets home.",
          reads("The slow way to the sea", "snail", "The_Slow_Way_to_the_Sea"), asks("How well did you read?", "trophy", "The_Slow_Way"),
          reads("The seed that took its time", "seedling", "The_Seed_That_Took_Its_Time"),
          makes("The_Way_Home", "The way home", "house-with-garden", COMIC,
                [[on("Moon", who("Astronaut", 130, 370), task="Captain Ada wants to go home."), on("Moon", task="But…"), [], []],
                 [on("Deep sea", task="Oh no, that is not home!"), [], [], []],
                 [on("Night", task="At last!"), [], [], []]], "What is in her way, and who helps her?")),
    topic("voice", "Your own voice", "microphone",
          "Play your book, and touch a picture twice. Then hold the yellow microphone while you tell what happens. Each picture keeps what you say.",
          shows("Olga_Tells_a_Story", "Olga tells a story", "owl", SINGLE, drawn(
              "Olga_Tells_a_Story",
              [scene("night", "Olga tells stories with her own voice.", put("owl", 190, 290, 220),
                     put("ph:music-notes-fill", 390, 180, 110, "#ffe9a8"))],
              [scene("night", "She touches a picture twice, and it grows.", put("owl", 120, 310, 170),
                     box(270, 60, 190, 190, 10, PAPER),
                     put("bear", 365, 160, 150), put("backhand-index-pointing-up", 350, 320, 100))],
              [scene("night", "She holds the microphone, and tells what happens.", put("owl", 130, 300, 190),
                     control("microphone", 350, 200, 180))],
              [scene("night", "The triangle lets her hear it. Once more?", put("owl", 130, 300, 190),
                     control("listen", 350, 200, 180))])),
          makes("Brunos_Dream", "Bruno’s dream", "bear", COMIC,
                [[on("Night", who("Bear", 251, 370, 1.2)), on("Moon", who("Bear", 140, 370), what("Cake", 360, 370)),
                  on("Deep sea", who("Bear", 140, 330), what("Umbrella", 350, 300)),
                  on("Farm", who("Bear", 140, 370), what("Bell", 370, 380))]],
                "These pictures have no words. Tell them with your voice!")),
    topic("dance", "Let them dance", "woman-dancing-medium-dark-skin-tone",
          "Behind the yellow plus there is a folder called Animation. Whoever lives there can walk, wave, jump and dance.",
          makes("The_Big_Dance", "The big dance", "mirror-ball", SINGLE,
                [[on("School", task="The music plays. Who is dancing?")]])),
    topic("share", "Show it to others", "megaphone",
          "Publish, on the creator’s first page, sends your book to our editors. If they like it, everybody can read it. The store shows your name, but your address, your school and your photos stay at home.",
          asks("Ready for readers?", "megaphone", "Readers")),
    topic("big", "My big comic", "crown",
          "Now you know it all: pictures, words, effects and your own voice. Make the comic that you would love to read!",
          makes("My_Big_Comic", "My big comic", "crown", COMIC,
                [[on("Town", task="It all began when…"), [], [], []], [[], [], [], []]], ideas=True)))


def give(world):
    for level in (BASIC, COMICS, VOICES):
        world.archive(f"/VYP/tallowin/co/{level.folder}.zip",
                      {f"{level.folder}/{name}": content for name, content in level.files(world).items()})
