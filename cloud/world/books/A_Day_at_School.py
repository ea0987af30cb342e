"""For the very first readers: a day at school, and what there is to do."""
from book import *

book("A Day at School", "EarlyReading", "Tallowin", "Write, play and spell with Bella the bear and her friends.", kind="Toddler", pace=0.75)

cover("classroom", friend("bear", 512, 900, 520, "wave", shirt=BLUE), middle=160)

page(whole("Bella goes to school. Her friends are there!", "playground", friend("bear", 340, 800, 380, "wave", shirt=BLUE),
           friend("rabbit-face", 700, 800, 340, shirt=YELLOW), below=True))
page(whole("", "classroom", writes("A", "A, apple")))
page(whole("", "playground", finds_pairs(("one", "1"), ("two", "2"), ("three", "3"), ask="Find the pairs!")))
page(whole("", "meadow", learns_word("cat")))
