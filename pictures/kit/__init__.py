"""The functions for the tables of pictures."""
from .album import picture, stretched
from .drawings import character_attribute, put
from .letters import fit, write
from .look import *
from .scenery import *
