"""Ten words to spell: what is seen on a long way home."""
from book import *
from series.words import learn

book("A Seat by the Window", "Language", "Jonas Weller", "Ten words to spell on the long way home, from the car to the moon.", kind="Toddler", pace=0.75)


def noor(x, y, size, does="stand"):
    return friend("girl-medium-dark-skin-tone", x, y, size, does, shirt=YELLOW, trousers="#7a4b8c")


cover("evening", put("bus", 512, 760, 470), put("crescent-moon", 790, 430, 150))

learn("town",
      ("Noor sits by the window. What does she see?", put("bus", 512, 800, 430), noor(190, 960, 260, "wave")),
      "car", "train", "boat", "rocket", "bus",
      ("“A rocket?” asks her dad. “It was a very small one,” says Noor.", noor(300, 950, 330), put("rocket", 160, 560, 100),
       friend("man-medium-dark-skin-tone", 680, 950, 440, "hold", shirt=BLUE, trousers="#3a4a63")),
      "sun", "rain", "bird", "star", "moon",
      ("“The moon is coming home with us,” says Noor. “It has been there the whole time.”", put("full-moon", 760, 460, 170), noor(300, 950, 330, "point"), put("house", 640, 790, 250)))
