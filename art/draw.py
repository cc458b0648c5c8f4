"""Functions that draw one picture: from an SVG, from the recipe of a figure, or from pictures drawn before."""
import struct
import subprocess

import figure
import paint

ZOOM = 2             # pixels per point, for the interface
FIGURE_ZOOM = 1.12   # the scale of figures in the hero window; fights show them at half of it
SPEAKER = 1.6        # scale of figures who speak in a story
FACE = 'head', 'face', 'beard', 'hair', 'hat'


def size_of(png):
    """Width and height in pixels, from the head of the file."""
    return struct.unpack('>II', png.read_bytes()[16:24])


def render(svg, target, zoom=ZOOM):
    target.parent.mkdir(parents=True, exist_ok=True)
    paint.png(svg, str(target), zoom)


def widget(source, variant, target):
    render(paint.paint(str(source), variant), target)


def portrait(name, kind, target):
    """head, bust: for icons and cards; face: the head with its hat; half: from the hips up, for stories."""
    drawn = figure.Figure(name)
    size, bones = drawn.r.getfloat('size', 1), drawn.matrices('stand')
    if kind == 'face':
        _, (x, y, w, h) = drawn.picture('head')
        body, box = [drawn.group('stand', FACE)], (x - w * .35, y - h * .5, w * 1.7, h * 1.7)
    elif kind == 'half':
        body, (x, y, w, h) = drawn.picture('stand')
        y *= drawn.r.getfloat('ceiling', 1)
        box = x, y, w, size * (bones['hip'][1] + 6) - y
    else:
        body, box = drawn.picture(kind)
    render(drawn.P.document(body, box), target, ZOOM * (SPEAKER if kind == 'half' else 1))


def rig(name, target):
    figure.rig(name, str(target), FIGURE_ZOOM)


def compose(pictures, w, h, target, zoom=ZOOM):
    """Puts pictures on each other: file, place, size (None for its own), and whether it is clipped to the inner edge of a soul shard."""
    target.parent.mkdir(parents=True, exist_ok=True)
    sheet = target.parent.parent / (target.stem + '.svg')     # the renderer only opens files below this folder
    clip = ' clip-path="url(#shard)"'
    sheet.write_text(f'<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="{w}" height="{h}">'
                     '<clipPath id="shard"><path d="M40 5 L70 20 L74 56 L42 75 L8 58 L10 22Z"/></clipPath>'
                     + ''.join(f'<g{clip if cut else ""}><image xlink:href="{file.relative_to(sheet.parent)}" '
                               f'x="{x}" y="{y}" width="{wide}" height="{high}"/></g>' for file, x, y, wide, high, cut in pictures) + '</svg>')
    subprocess.run(['rsvg-convert', '-z', str(zoom), '-o', str(target), str(sheet)], check=True)
    sheet.unlink()


def overlay(below, above, target):
    """Two pictures on each other, both with the width of an item."""
    compose([(below, 0, 0, 80, 80, 'soulframe' in above.name), (above, 0, 0, 80, 80, False)], 80, 80, target)


def notice(ground, figure, title, words, target):
    """A full-screen picture with a figure at the left and what they say. The game adds the buttons."""
    def at(file, x, y, wide):
        w, h = size_of(file)
        return file, x, y, wide, wide * h / w, False
    compose([(ground, -72, -40, 1280, 720, False), at(figure, -20, 96, 700), at(title, 560, 150, 560), at(words, 600, 300, 480)], 1136, 640, target, 1)


def crop(w, h, scene, target):
    """A scene, cropped to the size of a card."""
    wide, high = size_of(scene)
    scale = max(w / wide, h / high)
    compose([(scene, (w - wide * scale) / 2, (h - high * scale) / 2, wide * scale, high * scale, False)], w, h, target)


def merge_layers(far, middle, near, target):
    """The three layers of a battle background in one picture."""
    compose([(far, 0, 0, 1300, 640, False), (middle, -150, 4, 1600, 640, False), (near, -486, 10, 2272, 640, False)], 1300, 640, target)
