"""Faces for moods, besides the normal face and the one for pain.

Human figures get other faces. All others keep theirs, with closed eyes or lowered brows."""
import json
import pathlib
import xml.etree.ElementTree as ET

import draw
import figure
import paint

HERE = pathlib.Path(__file__).resolve().parent
SOURCE = (HERE / 'moods.svg').read_text() + (HERE / 'moods.py').read_text()
MOODS = 'happy', 'angry', 'asleep'
FINER = 1.8          # enough pixels for the hero window on a screen of 1080 lines
PARTS = {g.get('id'): g for g in ET.fromstring((HERE / 'moods.svg').read_text()) if g.get('id')}
# moods.svg only names these eyes, as they belong to the parts of the figures
PARTS['mood/angry'][0].extend(figure.PARTS['face/eyes-fierce'])
PARTS['mood/angry'][0].attrib.pop('part')

MEN = 'bold gentle fierce merry sunny proud stern calm asleep content kid doll sly cool squint'.split()
NO_ROOM = 'goose snail shadow'.split()                      # for a vein at the temple
SMILING = 'wise', 'granny'                                  # their eyes are always closed, so joy only shows in the mouth
# Of all others whose eyes can close: centre and size of the near eye and the far eye, colour of the lids
EYES = dict(
    lion=((6, -43, 26, 22), (42, -43, 18, 20), 'skin'), polar=((6, -48, 14, 19), (44, -52, 12, 18), 'white'), owl=((6, -48, 34, 34), (46, -49, 27, 27), 'fur'), frog=((-8, -76, 31, 31), (48, -78, 27, 27), 'skin'),
    goblin=((5, -40, 33, 23), (42, -41, 27, 21), 'skin'), shroom=((6, -30, 16, 21), (32, -30, 14, 21), 'skin'), demon=((6, -37, 32, 18), (40, -37, 24, 18), 'skin'), golem=((5, -40, 28, 18), (38, -39, 18, 16), 'stone'),
    mole=((12, -62, 22, 22), (48, -66, 19, 19), 'fur'), pumpkin=((4, -47, 38, 32), (48, -46, 30, 30), 'skin'), boar=((8, -28, 16, 16), (40, -34, 14, 14), 'skin'), goose=((8, -24, 18, 21), (8, -24, 0, 0), 'white'),
    stump=((-1, -44, 40, 24), (45, -44, 27, 24), 'skin'), lantern=((4, -56, 27, 31), (42, -56, 23, 29), 'skin'), dizzy=((3, -46, 26, 26), (40, -46, 22, 24), 'skin'), snail=((39, -92, 28, 28), (92, -84, 26, 26), 'skin'),
    puffer=((8, -58, 34, 34), (54, -60, 29, 29), 'skin'), taxman=((6, -38, 27, 17), (37, -37, 20, 16), 'skin'), octopus=((3, -46, 40, 30), (50, -46, 34, 30), 'skin'), ram=((15, -30, 25, 19), (43, -29, 17, 17), 'second'),
    claypot=((4, -43, 30, 20), (45, -43, 28, 20), 'skin'), sundial=((2, -66, 38, 22), (46, -66, 30, 22), 'skin'), snake=((17, -29, 33, 24), (53, -30, 21, 19), 'skin'), ape=((9, -48, 19, 18), (42, -49, 16, 17), 'skin'),
    walrus=((10, -98, 15, 18), (48, -100, 13, 17), 'fur'), snowman=((8, -54, 16, 16), (40, -56, 14, 14), 'white'), lizard=((17, -50, 33, 23), (55, -51, 21, 20), 'skin'), hatch=((3, -54, 36, 26), (42, -54, 26, 26), 'skin'),
    gap=((4, -37, 22, 20), (34, -37, 18, 20), 'skin'), hamster=((-10, -62, 20, 25), (44, -64, 18, 24), 'fur'), king=((7, -36, 31, 25), (38, -37, 23, 24), 'skin'), wick=((-6, -32, 15, 21), (24, -32, 14, 21), 'skin'),
    shadow=((9, -42, 19, 26), (37, -42, 17, 26), 'skin'), wolf=((18, -28, 31, 23), (55, -28, 21, 18), 'fur'), bear=((12, -32, 14, 17), (44, -38, 12, 15), 'fur'), beetle=((17, -11, 28, 24), (46, -11, 18, 20), 'skin'),
    slime=((0, 0, 18, 24), (36, 0, 16, 24), 'skin'), bat=((0, -22, 25, 27), (34, -23, 21, 25), 'skin'), ghost=((6, -42, 21, 29), (38, -42, 18, 27), 'skin'), tree=((5, -38, 32, 26), (40, -37, 22, 24), 'skin'),
    dragon=((27, -31, 36, 24), (69, -35, 20, 16), 'skin'), spark=((-8, -30, 15, 20), (24, -30, 14, 20), 'skin'))


def element(name, **fields):
    return ET.Element('{%s}%s' % (figure.NS, name), {key.replace('_', '-'): str(value) for key, value in fields.items()})


def eyelids(mood, eyes, lid, line):
    """Closed eyes for joy and sleep, or brows over open eyes for anger."""
    for x, y, w, h in eyes:
        if not w:       # seen from the side, a figure has one eye
            continue
        if mood == 'angry':
            way = 1 if x < eyes[1][0] else -1       # brows sink towards the nose
            yield element('path', d='M%g %g L%g %g' % (x - way * w * .62, y - h * .85, x + way * w * .55, y - h * .3), fill='none', stroke=line, stroke_width=6, stroke_linecap='round')
            continue
        yield element('ellipse', cx=x, cy=y, rx=w / 2 + 1, ry=h / 2 + 1, fill='@' + lid)
        bend = -.55 if mood == 'happy' else .5
        yield element('path', d='M%g %g Q%g %g %g %g' % (x - w * .42, y - bend * h * .25, x, y + bend * h, x + w * .42, y - bend * h * .25), fill='none', stroke=line, stroke_width=4, stroke_linecap='round')


def face(drawn, mood):
    """The face of a mood."""
    made = ET.Element('g')
    for colour, usual in (('eye', '#8a5a2a'), ('hair', '#5a3a2a'), ('skin', '#ffdfc4')):
        drawn.pal.setdefault(colour, usual)
    own = drawn.part_ids('face', 'face')
    kind = own[0].split('/')[1] if own else ''
    if kind in MEN:
        made.extend(PARTS['mood/' + mood])
    else:
        made.extend(c for key in own for c in figure.PARTS[key])
        if kind in EYES:
            near, far, lid = EYES[kind]
            lid = lid if lid in drawn.pal or lid in paint.PALETTE else 'skin'
            made.extend(eyelids(mood, (near, far), lid, '#f4f8ff' if kind == 'shadow' and mood != 'angry' else '#2a1330'))
        elif kind in SMILING and mood == 'happy':
            made.extend(PARTS['mood/smile'])
    if mood == 'asleep' or mood == 'angry' and kind not in NO_ROOM:
        made.extend(PARTS['mood/vein' if mood == 'angry' else 'mood/breath'])
    return made


def rig(name, target):
    """The parts of a figure with a face for each mood."""
    draw.rig(name, target)
    add_faces(name, target, draw.FIGURE_ZOOM)


def fine_rig(name, target):
    """The same parts with more pixels, for figures that are shown large."""
    figure.rig(name, str(target), draw.FIGURE_ZOOM * FINER)
    add_faces(name, target, draw.FIGURE_ZOOM * FINER)


def add_faces(name, target, zoom):
    drawn = figure.Figure(name)
    bone = drawn.matrices('stand')['head']
    data = json.loads((target / 'rig.json').read_text())
    at = next((k for k, slot in enumerate(data['slots']) if slot['slot'] == 'face'), None)
    if at is None:
        return
    if data['slots'][-1]['slot'] == 'face-hurt':        # below the hair, like the others
        data['slots'].insert(at + 1, data['slots'].pop())
    for mood in MOODS:
        part = face(drawn, mood)
        reach = figure.radius_of(part) + 6
        paint.png(drawn.P.document([drawn.part('face', part)], (-reach, -reach, 2 * reach, 2 * reach)), str(target / f'face-{mood}.png'), drawn.r.getfloat('size', 1) * zoom * bone[3])
        data['slots'].insert(at + 1, dict(slot='face-' + mood, bone=data['slots'][at]['bone']))
    (target / 'rig.json').write_text(json.dumps(data, indent=1))


def sheet(out):
    """A sheet of all heads in all moods."""
    names, cells, cols, side = figure.RECIPES.sections(), [], 6, 150
    painter = figure.Painter()
    shown = [slot for slot, _, kind in figure.Figure(names[0]).frame['slots'] if kind not in figure.LIMBS]
    for k, name in enumerate(names):
        for n, mood in enumerate(MOODS):
            drawn = figure.Figure(name, painter)
            usual = drawn.pieces
            drawn.pieces = lambda pose, usual=usual, drawn=drawn, mood=mood: ((slot, bone, face(drawn, mood) if slot == 'face' else part) for slot, bone, part in usual(pose))
            groups, box = drawn.picture('head')
            cell = element('svg', x=((k % cols) * 3 + n) * side, y=k // cols * side, width=side, height=side, viewBox='%g %g %g %g' % box)
            cell.extend(groups)
            cells.append(cell)
            if not n:
                label = element('text', x=(k % cols) * 3 * side + 4, y=(k // cols + 1) * side - 4, font_size=16)
                label.text = name
                cells.append(label)
    w, h = cols * 3 * side, (len(names) + cols - 1) // cols * side
    paint.png(painter.document([element('rect', width=w, height=h, fill='#8d9fc8')] + cells, (0, 0, w, h)), out, .8)
