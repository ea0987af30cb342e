"""Everything that a book needs. Each book is a file next to this folder; ../README.md describes how to
write one."""
from kit import *
from kit.faces import head
from kit.friends import friend, in_bed
from kit.places import place
from questions import *
from studio import air, applause, bells, glide, harp, marimba, say

from .binding import book, cover, give, page
from .effects import art, effect, icons, on
from .games import *
from .life import *
from .pages import Face as face
from .pages import small, whole, wide
from .quizzes import *
from .things import *
from .voices import quoted
