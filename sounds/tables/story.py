"""Sounds of the reader, and of a story that plays sounds when its frames open (app/Reader/sound.cpp). Sounds
whose names end in _lp are loops."""
from studio import air, applause, bells, glide, harp, marimba, sound


def story(name, *parts):
    for ending in ("m4a", "mp3"):
        sound(f"sound/{name}.{ending}", *parts, loop=name.endswith("_lp"))


story("ui_beep_1", bells("A5", length=0.5))
story("ui_click_1", marimba("C6", length=0.15))
story("ui_click_2", marimba("G5", length=0.15))
story("ui_page_turn_1", glide(500, 1500, time=0.35, noise=0.9))
story("zoom1_in", glide(350, 800, time=0.35, noise=0.4))
story("zoom1_out", glide(800, 350, time=0.35, noise=0.4))

story("msc_theme", harp("C4+E4 G4 C5 G4 A3+C4 E4 A4 E4 F3+A3 C4 F4 C4 G3+B3 D4 G4 D4", every=0.3),
      bells("E5 - G5 - C6 - - A5 F5 - A5 - G5 - - -", every=0.3, volume=0.6))

story("amb_house_indoor_lp", air(softness=0.01, swell=0.1))
story("amb_outdoor_lp", air(), *(glide(2600, 3400, time=0.09, at=at, volume=0.15) for at in (1, 1.15, 1.3, 3.8, 3.95)))
story("amb_pool_flashback_lp", air(softness=0.1, swell=0.5),
      *(glide(400, 900, time=0.08, at=at, volume=0.3) for at in (0.6, 1.9, 2.1, 3.7, 4.9)))
story("amb_suburbs_short", air(time=4.0, softness=0.02), glide(2400, 3000, time=0.1, at=2, volume=0.15))
story("crowd_murmur_small_lp", air(softness=0.06, swell=0.4),
      *(glide(180 + 30 * (k % 4), 150 + 20 * (k % 3), time=0.3, at=0.35 * k, volume=0.25) for k in range(16)))

story("basketball_dribble_01", *(glide(160, 70, time=0.12, at=0.45 * k) for k in range(4)))
story("basketball_net", glide(900, 400, time=0.3, noise=1.0))
story("basketball_shoot_01", glide(300, 600, time=0.25, noise=0.8))
story("basketball_shoot_02", glide(260, 700, time=0.3, noise=0.8))
story("blender", *(glide(170, 175, time=0.5, noise=0.3, at=0.3 * k) for k in range(5)))
story("ice_in_glass_01", bells("E7 C7 G7 D7", every=0.11, length=0.4))
story("pushup", glide(200, 300, time=0.45, noise=1.0), glide(300, 200, time=0.5, noise=1.0, at=0.6))
story("cheer_group", applause(), *(glide(330 + 40 * k, 520 + 50 * k, time=0.7, at=0.1 * k, volume=0.3) for k in range(4)))
story("clapping_friends", applause(time=3.0, hands=5))

# The voices of the characters in the stories. They speak no words.
story("character_cry", *(glide(620, 430, time=0.32, noise=0.15, at=at, volume=0.8) for at in (0, 0.42, 0.8)),
      glide(560, 300, time=0.7, noise=0.15, at=1.2))
story("character_growl", *(glide(95 + 12 * (k % 2), 80, time=0.12, noise=0.35, at=0.09 * k) for k in range(11)))
story("character_laugh", *(glide(520 - 25 * k, 400 - 20 * k, time=0.13, noise=0.1, at=0.17 * k) for k in range(6)))
