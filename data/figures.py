"""The size of each figure, measured on its drawing, and its sounds."""
import os
import re
import sys

from people import HEROES
from rows import HERE, Row, table

sys.path.insert(0, os.path.join(HERE, '../art/kit'))
import figure  # noqa: E402

FIGHT = .56             # the scale of figures in a fight
REACH = 73              # pixels from the foremost hand to where an attack starts
GIVEN = {3011: (156, 90), 9111: (200, 107)}     # heights of the head and the middle that aren't measured


def height(drawn):
    """The height with whatever is on the head: its highest point, where y grows downwards."""
    bones, top = drawn.matrices('fight'), 0
    for _, bone, part in drawn.pieces('fight'):
        if bone == 'head':
            _, y, _, size = bones[bone]
            points = [float(v) for shape in part.iter() for key in ('p', 'puff')
                      for v in re.findall(r'-?[\d.]+,(-?[\d.]+)', shape.get(key, ''))]
            points += [float(shape.get('cy')) - float(shape.get('r1') or shape.get('r')) for shape in part.iter()
                       if shape.tag.endswith('circle') and shape.get('m')]
            top = min([top] + [y + size * point for point in points])
    return -top


def model(entry, name, hero):
    drawn = figure.Figure(name)
    size = drawn.r.getfloat('size', 1) * FIGHT
    high = round(height(drawn) * size) + 8
    high, middle = GIVEN.get(entry, (high, round(high * .55)))
    bones = drawn.matrices('strike')
    hand = max(bones[bone][0] for bone in ('weapon', 'off', 'foreN', 'head') if bone in bones)
    row = Row(hero_entry=entry, image_id=entry, weight_coefficient=100, manual_xy='0,0', manual_scale=.72,
              height_y=high, body_y=middle, style_effect_fore=-1, skill0_sound=f'Atk_{entry}',
              skill1_sound=f'Skl_{entry}', skill2_sound=f'Pro_{entry}', skill3_sound=f'Ult_{entry}',
              skill1_sound_effect=f'Vox_Skl_{entry}', skill3_sound_effect=f'Vox_Uit_{entry}',
              stopaction_frames=5 if hero else 0, die_sound='0' if hero else f'Dth_{entry}',
              die_sound_effect=f'Vox_Die_{entry}', hit_sound_effect=f'Vox_Hit_{entry}', style_sound=f'Vox_Show_{entry}')
    for skill in range(5):
        row.update({f'skill{skill}_effect_fore': -1, f'skill{skill}_effect_back': -1})
    for skill in range(4):
        row.update({f'skill{skill}_effect_x': round(hand * size) + REACH, f'skill{skill}_effect_y': middle - 7})
    return row


def build():
    heroes = {hero.id for hero in HEROES}
    with open(os.path.join(HERE, '../art/figures.tsv'), encoding='utf-8') as file:
        drawn = sorted((int(line.split('\t')[0]), line.split('\t')[2]) for line in file if line[0] != '#')
    # Variants use the size of their hero.
    table('model_height', [model(entry, name, entry in heroes) for entry, name in drawn if entry < 10000])
