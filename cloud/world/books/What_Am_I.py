"""Riddles."""
from book import *
from series.guesses import asks

book("What Am I?", "Riddles", "Benny Quill", "Seven riddles. The last one only you can answer.", featured=True)

cover("meadow", put("cloud-with-rain", 512, 720, 440), put("question-mark", 512, 400, 150), *(put(name, x, y, size, turn=turn) for name, x, y, size, turn in (
    ("clapping-hands", 180, 560, 190, -10), ("straight-ruler", 840, 570, 190, 10), ("footprints", 200, 820, 170, 8), ("hammer", 830, 830, 160, -12))))

asks("I have a face, but I can’t smile. I have two hands, but I can’t clap. What am I?", "bedroom", "clapping-hands",
     "A clock!", rocks("mantelpiece-clock", 512, 690, 400, by=3, seconds=0.5))
asks("I am full of holes, and still I hold a lot of water. What am I?", "kitchen", "hole",
     "A sponge!", put("sponge", 512, 680, 360), rises("bubbles", 70))
asks("When I’m young, I’m tall. When I’m old, I’m short. And all my life I shine. What am I?", "night", "straight-ruler",
     "A candle!", put("candle", 512, 700, 400), shines(512, 560))
asks("When the rain comes down, I go up. What am I?", "town", "cloud-with-rain",
     "An umbrella!", falls("droplet", 26), grows("umbrella", (512, 900), (512, 620), size=420, times=3, seconds=1))
asks("You have to break me before you can use me. What am I?", "farm", "hammer",
     "An egg!", turns_into("egg", "cooking", 512, 700, 380, after=2.5))
asks("I walk with you all day long, but I go home when the sun does. What am I?", "beach", "footprints",
     "Your shadow!", '<ellipse cx="700" cy="905" rx="240" ry="42" fill="#7a5a2a" opacity=".45" transform="rotate(8 700 905)"/>',
     friend("boy-medium-skin-tone", 430, 900, 460, "cheer", shirt=YELLOW, trousers=BLUE))
asks("I belong to you, but your friends use me more than you do. What am I?", "meadow", "teddy-bear",
     "Your name! It’s a lovely one.", friend("girl-light-skin-tone", 200, 950, 330, "wave", shirt=RED, trousers=BLUE),
     friend("boy-dark-skin-tone", 512, 950, 330, "cheer", shirt=YELLOW, trousers="#5a6b7d"),
     friend("girl-medium-skin-tone", 820, 950, 330, "wave", shirt=GREEN, trousers="#7a4b8c"))
