"""Draws one picture each: from its source, a figure's recipe, or pictures that were drawn before."""
import struct
import subprocess

import figure
import paint

ZOOM = 2             # pixels to a point, for the interface
FIGURE_ZOOM = 1.12   # a figure as large as in the hero window; a fight shows it at half of that
SPEAKER = 1.6        # how much larger somebody is who speaks in a story
FACE = 'head', 'face', 'beard', 'hair', 'hat'


def render(svg, target, zoom=ZOOM):
    target.parent.mkdir(parents=True, exist_ok=True)
    paint.png(svg, str(target), zoom)


def widget(source, variant, target):
    render(paint.paint(str(source), variant), target)


def portrait(name, kind, target):
    """head and bust for icons and cards; face: the head alone, with its hat; half: from the hips up, as large as one who speaks."""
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


def lay(pictures, w, h, target, zoom=ZOOM):
    """Pictures over one another: file, place, size or none for its own, and whether it is cut to a soul shard's inner edge."""
    target.parent.mkdir(parents=True, exist_ok=True)
    sheet = target.parent.parent / (target.stem + '.svg')     # the renderer only opens what lies below
    sheet.write_text(f'<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="{w}" height="{h}">'
                     '<clipPath id="shard"><path d="M40 5 L70 20 L74 56 L42 75 L8 58 L10 22Z"/></clipPath>'
                     + ''.join(f'<g{" clip-path=%surl(#shard)%s" % (chr(34), chr(34)) if cut else ""}><image xlink:href="{file.relative_to(sheet.parent)}" '
                               f'x="{x}" y="{y}" width="{wide}" height="{high}"/></g>' for file, x, y, wide, high, cut in pictures) + '</svg>')
    subprocess.run(['rsvg-convert', '-z', str(zoom), '-o', str(target), str(sheet)], check=True)
    sheet.unlink()


def laid(below, above, target):
    """One picture over another, both as wide as an item."""
    lay([(below, 0, 0, 80, 80, 'soulframe' in above.name), (above, 0, 0, 80, 80, False)], 80, 80, target)


def notice(ground, figure, title, words, target):
    """A picture over the whole screen: somebody at the left, and what he has to say. Its buttons come from the game."""
    def at(file, x, y, wide):
        w, h = struct.unpack('>II', file.read_bytes()[16:24])
        return file, x, y, wide, wide * h / w, False
    lay([(ground, -72, -40, 1280, 720, False), at(figure, -20, 96, 700), at(title, 560, 150, 560), at(words, 600, 300, 480)], 1136, 640, target, 1)


def glimpse(w, h, scene, target):
    """As much of a scene as fits into a card of that size."""
    wide, high = struct.unpack('>II', scene.read_bytes()[16:24])
    k = max(w / wide, h / high)
    lay([(scene, (w - wide * k) / 2, (h - high * k) / 2, wide * k, high * k, False)], w, h, target)


def view(far, middle, near, target):
    """The three layers of a fight as one picture, as one sees them from the middle."""
    lay([(far, 0, 0, 1300, 640, False), (middle, -150, 4, 1600, 640, False), (near, -486, 10, 2272, 640, False)], 1300, 640, target)
