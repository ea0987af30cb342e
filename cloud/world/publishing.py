"""The page for users who want to publish a book: who reads it, what it must not contain, how to withdraw it.
The services' setting publishingPolicy is the address of this page."""
from kit import *

picture("publishing/road.png", 880, 170, put("open-book", 90, 85, 130), put("right-arrow", 250, 85, 60), put("owl", 440, 85, 130),
        put("right-arrow", 630, 85, 60), put("books", 790, 85, 130))

PAGE = """<html><head><title>Publishing a book</title></head><body style="background-color:#fff8e8; color:#47301c">
<h1 align="center">Your book in the store</h1>
<p align="center"><img src="publishing/road.png" width="880" height="170"></p>
<p align="center">You send your book. Our editors read it. If they like it, children everywhere can read it, too!</p>
<h2>Your book needs</h2>
<ul>
<li>a title, and a few words about what happens in it</li>
<li>your own story. A story that somebody else has written belongs to them.</li>
<li>words and pictures that are kind, and that small children can look at without being scared</li>
</ul>
<h2>Please leave out</h2>
<ul>
<li>where you or others live, your school, telephone numbers and e-mail addresses</li>
<li>your own photos. A book with photos or other pictures from your tablet isn’t published: it stays with you and your family.</li>
</ul>
<h2>For parents and teachers</h2>
<ul>
<li>The store shows the title, the description and the author’s name as the account has it. It shows no age, no school and no
e-mail address.</li>
<li>Recorded voices stay on the tablet. They are not sent with the book.</li>
<li>Editors and reviewers read every book before anybody else does. They may correct the description, or send the book back with a
comment. A book with a child’s own photos always comes back.</li>
<li>The book is free for everybody, and it stays the author’s.</li>
<li>Would you like a book taken out again? Write to us on the app’s message page, and we’ll do it.</li>
</ul>
</body></html>
"""


def give(world):
    world.serve("/VYP/publishing/road.png", world.pictures()["publishing/road.png"])
    world.serve("/VYP/publishing.html", PAGE)
