"""What the classroom's quizzes let children hear."""
from studio import say, sound

sound("Quiz/sounds/moo.mp3", say("Moo!", pace=0.6))
