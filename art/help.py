"""Help pages that show upgrades, composed of pictures drawn before."""
import pathlib

import draw

SOURCE = pathlib.Path(__file__).read_text()


def hero_card(quality, who, x, y, wide):
    """A hero's picture in the frame of its quality."""
    return [(f'ui/card_ground_{quality}', x, y, wide * .9), (f'figure/{who}/bust', x, y + 4, wide * .86), (f'ui/card_hero_{quality}', x, y, wide)]


# Pictures with their centre and width; texts have their own width
HELPS = dict(
    rebirth=[*hero_card(4, 'flame', 250, 206, 210), *hero_card(4, 'flame', 610, 206, 210), ('word/help_grown', 250, 342, 0), ('word/help_new', 610, 342, 0),
             ('ui/item_exp_3', 358, 402, 60), ('ui/item_advance_4', 430, 402, 60), ('ui/item_ingot_3', 502, 402, 60), ('word/help_back', 430, 342, 0)],
    quality=[*hero_card(3, 'archer', 250, 214, 196), *hero_card(5, 'archer', 610, 206, 230), ('word/help_quality', 430, 396, 0)],
    exchange=[('laid/figure.bear.head+ui.item_soulframe_4', 250, 214, 190), ('ui/item_unishard_2', 430, 318, 90), ('laid/figure.frost.head+ui.item_soulframe_4', 610, 214, 190),
              ('word/help_spare', 250, 392, 0), ('word/help_wanted', 610, 392, 0)])


def help_page(places, ground, *files_and_target):
    *files, target = files_and_target
    pictures = [(ground, 0, 0, 860, 480, False)]
    for file, (_, x, y, wide) in zip(files, places):
        w, h = draw.size_of(file)
        wide = wide or w / draw.ZOOM
        pictures.append((file, x - wide / 2, y - wide * h / w / 2, wide, wide * h / w, False))
    draw.compose(pictures, 860, 480, target)
