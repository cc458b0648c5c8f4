"""How large every figure is and what it sounds like: measured on the drawings, so that bars, numbers and arrows meet them."""
import os
import re
import sys

from people import HEROES
from rows import HERE, table

sys.path.insert(0, os.path.join(HERE, '../art/kit'))
import figure  # noqa: E402

FIGHT = .56             # a figure's size in a fight
REACH = 73              # from the foremost hand to where a blow begins
GIVEN = {3011: (156, 90), 9111: (200, 107)}     # head and middle above the feet

COLUMNS = ('hero_entry image_id weight_coefficient manual_xy manual_scale height_y body_x body_y '
           + ' '.join(f'skill{k}_effect_fore' for k in range(5)) + ' ' + ' '.join(f'skill{k}_effect_back' for k in range(5)) + ' style_effect_fore '
           + ' '.join(f'skill{k}_effect_x skill{k}_effect_y' for k in range(4)) + ' ' + ' '.join(f'skill{k}_sound_delay' for k in range(4))
           + ' skill3_sound_effect_delay skill0_sound skill1_sound skill2_sound skill3_sound skill1_sound_effect skill3_sound_effect '
             'stopaction_frames die_sound die_sound_effect hit_sound_effect style_sound')


def height(drawn):
    """From the feet to the top of whatever is on the head."""
    bones, top = drawn.matrices('fight'), 0
    for _, bone, part in drawn.pieces('fight'):
        if bone == 'head':
            _, y, _, size = bones[bone]
            points = [float(v) for shape in part.iter() for key in ('p', 'puff') for v in re.findall(r'-?[\d.]+,(-?[\d.]+)', shape.get(key, ''))]
            points += [float(shape.get('cy')) - float(shape.get('r1') or shape.get('r')) for shape in part.iter() if shape.tag.endswith('circle') and shape.get('m')]
            top = min([top] + [y + size * point for point in points])
    return -top


def model(entry, name, hero):
    drawn = figure.Figure(name)
    size = drawn.r.getfloat('size', 1) * FIGHT
    high = round(height(drawn) * size) + 8
    high, middle = GIVEN.get(entry, (high, round(high * .55)))
    bones = drawn.matrices('strike')
    hand = max(bones[bone][0] for bone in ('weapon', 'off', 'foreN', 'head') if bone in bones)
    launch = [round(hand * size) + REACH, middle - 7]
    sounds = [f'{form}_{entry}' for form in ('Atk', 'Skl', 'Pro', 'Ult', 'Vox_Skl', 'Vox_Uit')]
    return (entry, entry, 100, '0,0', .72, high, 0, middle, *[-1] * 11, *launch * 4, *[0] * 5, *sounds, 5 if hero else 0,
            '0' if hero else f'Dth_{entry}', f'Vox_Die_{entry}', f'Vox_Hit_{entry}', f'Vox_Show_{entry}')


def build():
    heroes = {hero[0] for hero in HEROES}
    with open(os.path.join(HERE, '../art/figures.tsv'), encoding='utf-8') as file:
        drawn = sorted((int(line.split('\t')[0]), line.split('\t')[2]) for line in file if line[0] != '#')
    # Variants stand on the figure of the hero whom they vary.
    table('model_height', COLUMNS, [model(entry, name, entry in heroes) for entry, name in drawn if entry < 10000])
