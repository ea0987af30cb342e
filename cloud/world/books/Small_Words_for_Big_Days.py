"""Proverbs from all over the world."""
from book import *

book("Small Words for Big Days", "Quotes", "Maud Allister", "What grandmothers say in Japan, in India, in Kenya and in France.")

cover("evening", put("globe-showing-europe-africa", 512, 560, 360), put("speech-balloon", 770, 420, 170),
      friend("girl-dark-skin-tone", 200, 920, 340, "wave", shirt=YELLOW), friend("boy-light-skin-tone", 410, 940, 340, "cheer", shirt=GREEN),
      friend("girl-medium-light-skin-tone", 620, 940, 340, "cheer", shirt=RED), friend("boy-medium-skin-tone", 830, 920, 340, "wave", shirt=BLUE))

page(whole("When something takes a long time, they say in France: “Little by little, the bird builds its nest.”",
           "forest", put("nest-with-eggs", 640, 740, 330), visits("bird", (150, 420), (540, 640), 200, seconds=2.5)))
page(
    wide("When you make a mistake, they say in Japan: “Even monkeys fall from trees.”",
         "jungle", put("banana", 760, 430, 80), glides("monkey", (500, 225), (500, 410), 150, seconds=0.7, way="topToDown")),
    wide("And when you fall again, they say there: “Fall seven times, get up eight.”",
         "snow", changes(art(380, 260, friend("monkey-face", 80, 185, 240, "cheer", shirt=RED, turn=80, mood="weeping")),
                         art(380, 260, friend("monkey-face", 190, 250, 240, "cheer", shirt=RED)),
                         512, 340, every=1)))
page(
    small("When you save up, they say in India: “Drop by drop the jug is filled.”",
          "kitchen", clay_pot(250, 390, 190), weeps((235, 190), (265, 215), 310, size=20)),
    small("When you are sad, they say in Sweden: “A shared worry is half a worry.”",
          "evening", friend("koala", 170, 470, 210, "sit", mood="sad"), friend("bear", 330, 475, 250, "sit")),
    wide("When you are in a hurry, they say in Kenya: “Hurry, hurry has no blessing.”",
         "evening", put("elephant", 250, 390, 180), put("giraffe", 450, 370, 190), put("zebra", 640, 400, 150), put("turtle", 800, 440, 80)))
page(whole("And what does your grandmother say? “Put on a jacket!”",
           "meadow", friend("old-woman-medium-light-skin-tone", 330, 950, 430, "point", shirt="#cf7a9b", trousers="#8d5a70"),
           friend("boy-medium-light-skin-tone", 720, 950, 340, shirt=YELLOW, trousers=BLUE, mood="cross"), on("jacket", pops("coat", 720, 838, 150))))
