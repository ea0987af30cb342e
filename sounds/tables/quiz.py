"""Sounds for the questions of the classroom's quizzes."""
from studio import say, sound

sound("Quiz/sounds/moo.mp3", say("Moo!", pace=0.6))
