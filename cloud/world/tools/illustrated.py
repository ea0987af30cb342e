"""Pages of creator projects with scenes that are drawn for them."""
from kit import box, picture
from project import image, words

# The paper strip behind the words of a scene.
LINE = box(16, 422, 470, 68, 18, "#fffdf4", 'opacity=".94"')


def illustrated(folder, pages):
    """Draws a picture for each panel into the folder, and returns the project's pages. `pages` has a list of
    panels for each page. A panel is a pair (drawings, words), and measures 502 x 502."""
    made, number = [], 0
    for page in pages:
        panels = []
        for scene, text in page:
            number += 1
            picture(f"{folder}/p{number}.jpg", 502, 502, *scene, LINE)
            panels.append([image(f"Project/p{number}.jpg", 251, 251, pinned=True), words(text, 251, 456)])
        made.append(panels)
    return made
