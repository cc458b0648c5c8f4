"""The heroes' own tables: who they are, what they may become, and how they grow."""
import hero_spells
from people import *
from rows import *

CRAFT = {'晴城': '燈紋', '葉海': '葉織', '霧嶺': '雲染', '霜原': '霜縫', '鐵谷': '爐鍛', '鹽港': '潮洗'}
WEAR = {DEFEND: ('盔', '甲', '靴')}
VARIANT = 13021                                             # 柳弦 under the leaf hood, who is only met
RARE = [w[0] for w in WHO if w[6] == 4]
WICKS = {w[0]: 30 if (w[5], w[6]) == (2, 3) else 80 for w in WHO}
ROLE = {1: '把傷害打出去', 2: '站在前面，保護大家', 3: '讓隊友更好', 4: '讓敵人動不了', 5: '帶路'}

HERO = ('entry name gender class head_icon_id image_id vocation_id is_active item item_num convert_num exp_ratio equip quality image_zoom_rate offset skill_dubbing talk_dubbing '
        'introduction talk description caster avatar_reverse')


def hero(k, entry, name, sex, vocation, kind, quality, intro, lines, wicks=0, zoom=1.0, image=None, owned=0, item=None):
    base = 400001 + 10 * k
    texts = [91100086 if entry == 4401 else base] + [base + n for n in range(1, 8)]
    lines = (list(lines) * 3)[:3]
    for number, text in zip(texts, [name, lines[0], intro] + lines + [ROLE[vocation], '旅團']):
        say(number, text)
    image = image or entry
    return (entry, texts[0], sex, kind, image, image, vocation, owned, item or 0, wicks, wicks, 1.0, [entry * 10 + n for n in range(4)] if wicks else [0] * 4, quality, zoom,
            {3011: 324, 4401: 170}.get(entry, 240), '3011_skill3_dubbing', [str(texts[1]), lines[0]], texts[2], texts[3:6], [texts[6]], texts[7], 0)


def everybody():
    for k, w in enumerate(WHO):
        entry, name, sex, vocation, home, first, last, weapon, title, intro, *lines = w
        yield hero(k + 1, entry, name, sex, vocation, 1, first, title + '。' + intro, lines, WICKS[entry], owned=1, item=entry)
    w = next(w for w in WHO if w[0] == 3021)
    yield hero(90, VARIANT, '葉下人', w[2], w[3], 50, 3, '有人在葉子底下看著你。', w[10:], 80, image=3021, item=3021)
    for k, (entry, name, sex, vocation, large, intro, line) in enumerate(MONSTERS + OTHERS):
        yield hero(100 + k, entry, name, sex, vocation, 12 if large else 10, 3, intro, [line], zoom=1.0)


# What stands in a fighter of each vocation: attack, defence, health; a book hero with fine gear is ten to the power of a beginner
SHARE = {1: (30, 8, 120), 2: (20, 12, 180), 3: (27.5, 9, 135), 4: (25, 10, 150), 5: (22.5, 11, 165)}
GRADES = 12
NEED = [1, 15, 25, 32, 38, 44, 50, 56, 62, 70, 80, 90, 0]
GOLD = [24000, 72000, 120000, 200000, 300000, 450000, 650000, 900000, 1200000, 1800000, 2600000, 4000000, 0]
STONES = [50, 100, 200, 400, 600, 900, 1200, 1600, 2100, 2800, 3600, 4800, 0]
OWN = [0, 0, 0, 20, 20, 30, 40, 50, 60, 80, 100, 120, 0]


def qualities():
    for entry, name, weapon, vocation, first, last in HEROES:
        for quality in range(first, last + 1):
            yield entry, quality


def keys():
    """Every key that a hero's grades and spells stand under, with the hero and the quality."""
    for entry, quality in qualities():
        yield entry - 1 + quality, entry, quality
    for entry, name, weapon, vocation, first, last in HEROES:
        yield entry, entry, first


def numbers(vocation, quality, grade):
    """Fifteen values at level 0 and their growth for each level."""
    attack, defence, health = SHARE[vocation]
    better = {2: 1, 3: 1.12, 4: 1.28}[quality]
    start, grow = better * (1 + .55 * grade + .09 * grade ** 2), better * (1 + .32 * grade + .05 * grade ** 2)
    base = [attack * 3.47 * start, defence * 4.5 * start, health * 4.5 * start, 0, 0, 1000, .1]
    rise = [attack / 6 * grow, defence / 4 * grow, health / 3.43 * grow]
    return [float(round(v)) if k != 6 else v for k, v in enumerate(base)] + [0.0] * 8, [round(v, 1) for v in rise] + [0.0] * 12


def grades():
    number = 0
    for key, entry, quality in sorted(set(keys())):
        vocation = next(w[3] for w in WHO if w[0] == entry)
        for grade in range(GRADES + 1):
            number += 1
            base, rise = numbers(vocation, quality, grade)
            if (key, grade) == (3012, 0):
                base[:3], rise[:3] = [104.0, 36.0, 540.0], [5.0, 2.0, 35.0]
            spell, fight, level, shown = learned(key, entry, vocation, grade)
            yield (number, key, grade, NEED[grade], GOLD[grade], [20, entry if OWN[grade] else 0] if grade < GRADES else [0, 0], [STONES[grade], OWN[grade]], base, rise,
                   array(spell), array(fight), level, shown)


def learned(key, entry, vocation, grade):
    """What a grade brings: the special, skill and ultimate in turn, each at the level of its grade, and something small in between."""
    own = spells_of(entry)
    if grade == 0:
        return [0, 0], [[0, 0]], 0, 0
    if grade == GRADES:
        return [5, own[5]], [[kind, spell] for kind, spell in own.items()], grade, grade
    kind = {1: 2, 3: 1, 5: 5, 6: 2, 8: 1, 9: 5, 11: 2}.get(grade)
    if kind in own:
        return [kind, own[kind]], [[kind, own[kind]]], grade, 0 if grade == 1 else grade
    small = 20001 + 10 * (vocation - 1) + {1: 0, 2: 0, 4: 1, 6: 1, 7: 2, 10: 3, 11: 3}[grade]
    return [101, small], [[101, small]], grade, grade


def spells_of(entry):
    """By class: 1 skill, 2 special, 5 ultimate. Who changes himself before the fight has no special."""
    first = hero_spells.first_key(entry, next(h[4] for h in HEROES if h[0] == entry)) * 100
    own = {1: first + 2, 2: first + 1, 5: first + 3}
    if entry == 3021:
        del own[2]
    return own


def stars():
    """Forty-two steps up the kitchen's sky; a star each time the lamp comes round."""
    marks = [(s, n) for s in range(6) for n in range(7)] + [(6, 0)]
    sky = [105000, 106000, 107000, 108000] + [110000 + 1000 * n for n in range(10)]
    for k, (star, level) in enumerate(marks):
        first = min(k // 4, 10)
        total = [0.0] * 3 if k == 0 else [float(round(v * k ** 1.35)) for v in (164, 38, 1253)]
        if level == 0 and k:
            bonus, values, text = [26001, 27001, 0], [.01, .01, 0.0], '傷害與減傷各提升1%'
        else:
            kind = (2002, 3002, 1002)[(k - 1) % 3]
            bonus, values, text = ([kind, 0, 0], [100.0, 0.0, 0.0], {2002: '攻擊', 3002: '防禦', 1002: '生命'}[kind] + '提升1%') if k else ([0, 0, 0], [0.0] * 3, '')
        stone = 4300 if star == 6 else nice(25 * 1.13 ** k) if k > 1 else (25, 30)[k]
        gold = 4050000 if star == 6 else nice(90000 * 1.095 ** k) if k > 1 else (90000, 135000)[k]
        yield (k + 1, star, level, min(89, 50 + k), sky[first:first + 4], stone, 0 if level else 5 * star, gold, [2001.0, 3001.0, 1001.0], total, bonus, values,
               say(9500480 + k, text) if k else 0, [2001, 3001, 1001], total)


def breakthroughs():
    levels = [1] * 8 + [56, 59, 62, 65, 68, 71, 74, 77, 80]
    rises = [0, 300] + [round((300 + 6300 * ((n - 1) / 15) ** 1.1) / 10) * 10 for n in range(2, 16)] + [6600]
    back = 0
    for level in range(17):
        last = level == 16
        cost = 0 if last else round(4 * 40 ** (level / 15))
        top = 0 if last else round(100 * 270.4 ** (level / 15))
        add = 0 if last else max(1, round(top / (10 + 2 * level)))
        chances = [[top // 2, 0], [round(top * .65), .1067], [round(top * .8), .2133], [max(top - 1, 0), .8421], [top, 1]]
        yield level, levels[level], cost, add, add * 2, top, (0, 68, 205, 478)[level] if level < 4 else 90180 if last else nice(478 * 1.55 ** (level - 3)), array(chances), [1002, 2002, 3002, 0], [float(rises[level])] * 3 + [0.0]


def awakenings():
    number = 0
    for entry, name, weapon, vocation, first, last in HEROES:
        for level in range(1, 16):
            number += 1
            stage = (1, 1, 1, 2, 2, 3, 3, 3, 4, 4, 5, 5, 5, 6, 6)[level - 1]
            attack = 800.0 if level == 1 else 32800.0 if level == 15 else float(nice(800 + 32000 * ((level - 1) / 14) ** 1.3))
            percent = 80.0 if level == 1 else 1600.0 if level == 15 else float(round(80 + 1520 * (level - 1) / 14))
            yield (number, entry * 10, level, 40 + 3 * (level - 1), [411, 500000 + entry], [3 + 4 * level, 2 * level], nice(60000 * 1.32 ** level), [2001, 2002, 0, 0], [attack, percent, 0.0, 0.0],
                   AWAKENED(entry), level, stage)


def AWAKENED(entry):
    return 800000 + entry


def friends():
    """Five reasons to stand behind each of the 34 of the book: a heirloom, the weapon at its best, and gear that remembers."""
    relics = {1: 25010, 2: 25040, 3: 25030, 4: 25020}
    for w in WHO:
        entry, name, vocation, weapon = w[0], w[1], w[3], w[7]
        if entry in (3211, 3221, 4101, 4251):
            continue
        own = [2001, 200] if vocation != DEFEND else [3001, 120]
        percent = 2002 if vocation != DEFEND else 1002
        conditions = [([3, relics[vocation]], [[0] + own], '傳家寶', '帶著合適的神器'), ([2, 0, 40], [[0, percent, 800]], weapon, '%s升到紫色' % weapon), ([2, 0, 50], [[0, percent, 1200]], '亮亮的' + weapon, '%s升到橙色' % weapon),
                      ([1, 0, 1], [[0, 3001, 200]], '想起來了', '%s覺醒' % weapon), ([1, 3, 1], [[0, 2001, 200], [0, 1001, 1500]], '合腳的鞋', '鞋子覺醒')]
        for order, (condition, effect, title, text) in enumerate(conditions, 1):
            yield entry, order, array(condition), array(effect), say(28000000 + entry * 100 + order * 10, title), say(28000001 + entry * 100 + order * 10, text)


def recommended():
    """Three line-ups for each song of the company: defenders in front, everybody else behind."""
    front = [w[0] for w in WHO if w[3] == DEFEND and w[0] < 5000]
    back = [w[0] for w in WHO if w[3] != DEFEND and w[0] < 5000]
    for k in range(18):
        line = [front[(k + n * 2) % len(front)] for n in range(2)] + [back[(k * 5 + n * 7) % len(back)] for n in range(4)]
        yield k + 1, k // 3 + 1, array(line)


def build():
    table('hero_info', HERO, everybody())
    table('hero_model_info', 'entry hero_entry idx image', [(w[0] * 100 + 1, w[0], 1, w[0]) for w in WHO])
    table('image_setting', 'entry pic_id manual_xyz dialog_xyz hero_xyz', [(3011, 3011, '43,0,0.75', '0,0,1.0', '25,-21,0.44')])
    table('recommend_hero_info', 'entry group_spell lineup', recommended())
    table('friendship_info', 'hero_entry order condition effect name des', friends())
    rows = []
    for k, (entry, quality) in enumerate(qualities()):
        potential = {2: 80, 3: 120 if entry in RARE else 100, 4: 150}[quality]
        rows.append((k + 1, entry, quality, entry - 1 + quality, potential, int(potential < 150)))
    table('hero_quality_info', 'id hero_entry quality sub_entry protential can_transfer', rows)
    first = [80, 130, 180, 230]
    experience = first + [nice(230 + 45 * (n - 4) + (n - 4) ** 2.75 * .95) for n in range(5, 90)] + [310000] + [nice(310000 * 1.1623 ** (n - 90)) for n in range(91, 99)] + [1200000, 0]
    table('hero_levelup', 'level exp', [(k + 1, v) for k, v in enumerate(experience)])
    table('hero_upgrade', 'entry hero_entry grade require_level gold item amount attr_base attr_grow spell spell_fight spell_level show_level', grades())
    table('hero_star_info', 'entry star level require_level star_item star_stone soul_stone gold attr_class attr_value bonus_attr_class bonus_attr_value bonus_des show_attr_class show_attr_value', stars())
    table('hero_advance_info', 'level required_player_level cost_num min_add_value max_add_value max_value recycle_num success_rate attr_class attr_value', breakthroughs())
    table('weapon_awaken_info', 'id entry level required_player_level item amount gold attr_class attr_base spell spell_level display_level', awakenings())
