"""The courses: "First Stories" for beginners, "The Comic Workshop" for children from nine on."""
from course import *
from kit import *
from kit.places import place
from looks import DESK, ISLANDS
from project import words

SINGLE, COMIC, CARD = "Single Panel Book", "Comic Book", "Greeting"

FIRST = Course(
    "first_stories", ISLANDS, [stand("fox", 75, 138, 100)],
    topic("animals", "Animals", "fox", "Make a book about an animal that you like. Where does it live, and what does it love?",
          reads("Who says moo?", "cow", "Who_Says_Moo"),
          makes("My_Animal", "My animal", "turtle", SINGLE, [[on("Forest", task="Show your animal at home.")]]),
          makes("Two_Friends", "Two friends", "dog-face", COMIC,
                [[on("Farm", task="Two animals meet. What happens?"), [], [], []]]),
          asks("What do you know?", "trophy", "Animals")),
    topic("weather", "Weather", "sun-behind-rain-cloud", "Sun, rain, wind or snow: let the weather start a story.",
          reads("Where does the rain go?", "droplet", "Where_Does_the_Rain_Go"),
          makes("A_Rainy_Day", "A rainy day", "umbrella-with-rain-drops", SINGLE,
                [[on("Town", what("Umbrella", 370, 380), task="What can you do when it rains?")]])),
    topic("numbers", "Numbers", "abacus", "One dragon, two hats, three cakes: numbers can tell stories, too.",
          reads("One picnic, ten ants", "ant", "One_Picnic_Ten_Ants"),
          makes("One_Two_Three", "One, two, three", "balloon", COMIC, [[on("Farm", task="One"), on("Farm", task="Two"), on("Farm", task="Three"), []]],
                "What is there one of, and two, and three? And what happens then?"),
          asks("Can you count?", "trophy", "Numbers")),
    topic("space", "Space", "rocket", "A rocket is waiting. Who is flying, and where to?",
          reads("My trip to the moon", "full-moon", "My_Trip_to_the_Moon", "MyFaceBooks"),
          makes("My_Planet", "My planet", "ringed-planet", SINGLE, [[on("Moon", task="Who lives on your planet?")]]),
          makes("The_Visitor", "The visitor", "alien", COMIC, [[on("Night", task="Somebody lands in your garden."), [], [], []]])),
    topic("feelings", "Feelings", "smiling-face-with-hearts", "Happy, sad, brave or shy: tell us about a day with a big feeling.",
          reads("Bolt learns to hug", "robot", "Bolt_Learns_to_Hug"),
          makes("Brave", "How I was brave", "lion", SINGLE, [[on("Night", task="When were you brave?")]])),
    grades=template({"Story": ["It has begun.", "I can follow it.", "It carries me along."],
                     "Pictures": ["There is a picture.", "The pictures fit the story.", "The pictures tell a story of their own."],
                     "Overall": ["Good start!", "Well done!", "Wonderful!"]},
                    ["I would love to read what happens next.", "Read it aloud once more and listen for missing words.",
                     "Your pictures made me smile."]))


def farm(near):
    """A mouse sits on the fence, seen from far away or from nearer."""
    middle = 251 - 251 * near
    return f'<g transform="translate({middle} {-300 * (near - 1)}) scale({near})">{place("farm", 502, 502)}{put("mouse", 262, 338, 34)}</g>'


WORKSHOP = Course(
    "comic_workshop", DESK, [put("superhero-medium-skin-tone", 75, 84, 118)],
    topic("hero", "A hero with a flaw", "woman-superhero-dark-skin-tone",
          "Perfect heroes are boring. Give yours something to be good at, and something that always goes wrong.",
          makes("Meet_My_Hero", "Meet my hero", "identification-card", CARD,
                [[[words("My name:", 502, 120, size="text1"), words("I am good at:", 502, 350, size="text1"),
                   words("It always goes wrong when I", 502, 580, size="text1"),
                   words("I want more than anything:", 502, 810, size="text1")]]], border=True),
          makes("The_First_Day", "The first day", "sunrise", COMIC,
                [[on("Town", task="An ordinary morning. And then…"), [], [], []]],
                "How does your hero find out that today is different?")),
    topic("places", "Near and far", "telescope",
          "The first picture shows where we are. Then come closer: a face tells more than a whole town.",
          shows("Near_and_Far", "What is that noise?", "ear", COMIC, drawn("Near_and_Far", [
              ((farm(1),), "Far away: a quiet morning on the farm."),
              ((farm(2),), "Closer: somebody is awake."),
              ((place("farm", 502, 502), put("mouse-face", 251, 230, 330)), "Very close: and he has heard something!"),
              ((place("farm", 502, 502), put("cat-face", 251, 200, 420)), "Too close.")])),
          makes("Come_Closer", "Come closer", "magnifying-glass-tilted-left", COMIC,
                [[on("Beach", task="Far away"), on("Beach", task="Closer"), on("Beach", task="Very close"), []]],
                "One place, seen from far, from near and from very near. What do we find?")),
    topic("trouble", "Trouble!", "high-voltage",
          "What does your hero want, and what is in the way? Make it worse three times before it gets better.",
          reads("Expedition to the kitchen", "ant", "Expedition_to_the_Kitchen"),
          makes("Worse_and_Worse", "Worse and worse", "tornado", COMIC,
                [[on("Town", task="It began with a small problem."), on("Town", task="Then it got worse."), [], []],
                 [on("Night", task="And worse!"), [], [], []]],
                "Three times worse, and then one good idea.")),
    topic("talk", "Say less", "speech-balloon",
          "What the picture shows, nobody has to say. Write your bubbles, and then take half of the words out.",
          makes("Without_a_Word", "Without a word", "shushing-face", COMIC,
                [[on("Snow", who("Penguin", 140), what("Letter", 340, 390)), on("Snow", who("Penguin", 251)), on("Snow"),
                  on("Snow")]], "Tell what happens without a single word."),
          makes("At_the_Door", "At the door", "door", COMIC,
                [[on("Castle", who("Robot", 130), *says(330, 150)),
                  on("Castle", who("Dragon", 370), *says(170, 150, bubble="Speak_right")), [], []]],
                "Two who don’t understand each other. Five words in each bubble, no more.")),
    topic("joke", "The last picture", "clown-face",
          "A joke goes one way for three pictures. The fourth goes another way.",
          reads("Why did the banana go to the doctor?", "banana", "Why_Did_the_Banana"),
          makes("One_Two_Three_Oops", "One, two, three, oops!", "face-with-tears-of-joy", COMIC,
                [[on("School", task="One"), on("School", task="Two"), on("School", task="Three"), on("School", task="Oops!")]],
                "What does nobody expect?")),
    topic("mystery", "A mystery", "detective",
          "Hide three clues: one that all can see, one that only good detectives find, and one that leads the wrong way.",
          reads("Who ate the cake?", "shortcake", "Who_Ate_the_Cake"),
          makes("The_Empty_Chest", "The empty chest", "treasure-chest", COMIC,
                [[on("Castle", what("Treasure", 330, 380, 1.3), who("Princess", 120), task="Yesterday the chest was full."),
                  on("Castle", task="Today it is empty. Who was it?"), [], []], [[], [], [], on("Castle", task="It was…")]],
                "Who took the treasure, and which clues are there?")),
    topic("tales", "The other side", "wolf",
          "Every old tale has somebody whom nobody asked. What would the wolf, the witch or the giant say?",
          reads("King Midas and the golden toast", "crown", "King_Midas_and_the_Golden_Toast"),
          makes("That_Is_Not_What_Happened", "That’s not what happened!", "wolf", COMIC,
                [[on("Forest", task="Everybody says that I was the villain."), [], [], []]],
                "Tell an old tale as the villain would tell it.")),
    topic("true", "True stories", "microscope",
          "A comic can explain the world. Choose something that you know well, and show in four pictures how it works.",
          reads("Where does the rain go?", "droplet", "Where_Does_the_Rain_Go"),
          makes("How_It_Works", "How it works", "gear", COMIC, [[told("1"), told("2"), told("3"), told("4")]],
                "How does bread rise, a bicycle brake or a volcano wake up?")),
    topic("machine", "No idea?", "game-die",
          "Turn the wheels of the story machine, and take the first story that it gives you. The odder it is, the better.",
          makes("Ten_Minutes", "A comic in ten minutes", "stopwatch", COMIC,
                [[on("Town", task="Ready, steady, draw!"), [], [], []]], by_machine=True, ideas=True)),
    topic("magazine", "Our magazine", "newspaper",
          "Make a magazine with your whole class. Everybody takes one page, and nobody reads it before it is done.",
          leads("joke"), leads("mystery"),
          makes("The_Cover", "The cover", "star-struck", CARD,
                [[[words("Number 1", 502, 120, size="text1"), words("In this magazine:", 502, 800, size="text1")]]],
                "What makes people want to open it?", border=True),
          makes("The_Interview", "The interview", "microphone", COMIC,
                [[on("School", who("Owl", 130), *says(330, 150, "Who are you?")), [], [], []]],
                "Ask somebody whom you have never asked before."),
          makes("The_Recipe", "The recipe", "cooking", COMIC, [[told("You need:"), told("First"), told("Then"), told("Eat it!")]],
                "Something that you can really cook. Or perhaps not!"),
          makes("The_Weather", "Tomorrow’s weather", "sun-behind-rain-cloud", SINGLE,
                [[on("Town", task="Tomorrow it will rain…")]], "What will fall from the sky tomorrow?"),
          makes("The_Advert", "The advert", "megaphone", SINGLE, [[on("Town", task="Everybody needs this!")]],
                "Sell something that nobody needs."),
          reads("Look how others do it", "books"),
          own("A page of your own", "pencil"),
          asks("Are you a comic maker?", "trophy", "Comic_Workshop")),
    grades=template({"Story": ["Something happens.", "One thing leads to the next.", "I want to know how it ends.",
                               "It surprises me, and it still fits."],
                     "Pictures": ["I can see who it is.", "I can see where it is.", "The pictures change from near to far.",
                                  "They tell what the words leave out."],
                     "Words": ["There are words.", "I can tell who is speaking.", "They are short and clear.",
                               "Each one has to be there."],
                     "Overall": ["You are on your way.", "A good comic!", "A very good comic!", "I would buy it!"]},
                    ["Take out one bubble. Is it still clear?", "Come closer once: show us the face.",
                     "What does your hero want? Tell us sooner.",
                     "I did not see that ending coming. Great!", "Read it to somebody, and watch where they laugh."]))

# Each row contains a course, the id of its record, its name and its description.
COURSES = [(FIRST, "firstStories", "First Stories", "Small books about animals, weather, numbers, space and feelings."),
           (WORKSHOP, "comicWorkshop", "The Comic Workshop",
            "For comic makers from nine on: heroes, trouble, jokes, mysteries and a magazine.")]

for course, _, _, _ in COURSES:
    picture(f"icons/{course.folder}.png", 120, 120, put("open-book" if course is FIRST else "newspaper", 60, 60, 110))


def give(world):
    for course, id, name, about in COURSES:
        place = f"/VYP/tallowin/co/{course.folder}/"
        pack = world.archive(place + "content_org.zip", {f"content_org/{name}": content for name,
                                                         content in course.files(world).items()})
        world.record("Course", id, status="Published", coursename=name, description=about, content_org_url=pack,
                     icon_url=world.serve(place + "icon.png", world.pictures("icons")[f"{course.folder}.png"]))
        # The same course for everybody without a school.
        world.record("Classroom0", id, schoolname="global", fullname=name, classcode=course.folder, description=about, courseptr=id,
                     teacherptr="")
