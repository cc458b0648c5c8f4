"""Spirits, their jewels, and the album."""
from attributes import *
from power_spells import NUMBERS
from rows import *

NAMES = ['泡泡', '燎燎', '泥泥', '芽芽', '颼颼', '鏘鏘', '亮亮']
SIZES = {3: '小', 4: '', 5: '大'}
ABOUT = ['頭上頂著一顆泡泡，破了會再吹一顆。', '三個尖尖，碰到水會打噴嚏。', '戴著石頭帽子，走到哪睡到哪。',
         '兩片葉子，聽得懂歌。', '停不下來，停下來就不見了。', '裡面有一顆火星，搖一搖會響。',
         '七個裡最小的，怕黑，所以自己亮著。']
SERVES = [4, 1, 2, 3, 1, 2, 0]
GRADES = {3: 10, 4: 15, 5: 20}
HOLES = {3: (4, 2, [(3, 5), (4, 10)]),
         4: (6, 2, [(3, 3), (4, 7), (5, 11), (6, 15)]),
         5: (8, 3, [(4, 4), (5, 8), (6, 12), (7, 16), (8, 20)])}
TALENTS = [5, 15, 25, 40, 55, 70, 80]
COUNT = {3: 4, 4: 5, 5: 7}

# What each next grade costs: food of that spirit, and great tinder
SWEETS = {3: [25, 45, 65, 85, 150, 200, 260, 330, 410]}
TINDER = {3: [8, 10, 11, 12, 16, 18, 20, 22, 24]}
HOME = {3: 80, 4: 160, 5: 320}


def rising_costs(first, count, total):
    """Rising costs with a given first step and a given sum."""
    wish = [first * (1 + .35 * n + .055 * n * n) for n in range(count)]
    steps = [round(v * total / sum(wish)) for v in wish]
    steps[-1] += total - sum(steps)
    return steps


SWEETS[4], TINDER[4] = rising_costs(35, 14, 5400), rising_costs(10, 14, 420)
SWEETS[5], TINDER[5] = rising_costs(50, 19, 15230 - 320), rising_costs(12, 19, 1018)


def cost(*pairs):
    return ';'.join('20,%d,%d' % pair for pair in pairs if pair[1])


def spirits():
    for kind, name in enumerate(NAMES, 1):
        sweet = 2300 + kind
        for quality, grades in GRADES.items():
            first = 2300000 + kind * 10000 + (quality - 2) * 1000
            title, text = add_text(SIZES[quality] + name), add_text(ABOUT[kind - 1])
            count, always, opening = HOLES[quality]
            talents = ';'.join('%d,%d' % (kind * 10000 + quality * 100 + n + 1, TALENTS[n])
                               for n in range(COUNT[quality]))
            for grade in range(1, grades + 1):
                top = grade == grades
                back = cost((sweet, HOME[quality] + sum(SWEETS[quality][:grade - 1])),
                            (200132, sum(TINDER[quality][:grade - 1])))
                need = '' if top else cost((sweet, SWEETS[quality][grade - 1]), (200132, TINDER[quality][grade - 1]))
                yield Row(id=first + grade, name=title, sprite_des=text, image=230000 + kind * 1000 + quality,
                          icon=230000 + kind * 1000 + quality, grade=grade, kind=kind, quality=quality, hole_num=count,
                          hole_open_num=always + sum(grade >= opens for _, opens in opening),
                          hole_limit=';'.join('%d,%d' % pair for pair in opening), base_skill_entry=first + 1,
                          base_skill_level=grade, extra_skill_info=talents, destroy_grade_part=back, up_grade_need=need,
                          next_grade_entry=0 if top else first + grade + 1,
                          suggest_ability_grade_part=round((grade - 1) ** 1.5 * 1800 * (quality - 2)))


KINDS = {1: 27003, 2: 20003, 3: 27003, 4: HEALTH_SHARE, 5: 26003, 6: 23003, 7: 23003}
GIVEN = {(3, 1): (58, 1056), (3, 2): (60, None)}


def level_costs():
    """The costs of the 99 level steps, by quality."""
    early = [1, 2, 2, 3, 3, 3, 4, 4, 4, 4]
    for quality, total in ((3, 12000), (4, 21000), (5, 33903)):
        wish = [(n + 1) ** 2 for n in range(89)]
        later = [round(v * (total - sum(early)) / sum(wish)) + 4 for v in wish]
        later[-1] += total - sum(early) - sum(later)
        yield quality, early + later


def spirit_levels():
    number, steps = 0, dict(level_costs())
    for kind in range(1, 8):
        for quality in (3, 4, 5):
            factor = {3: 1, 4: 1.9, 5: 53142 / (3020 * 5.6)}[quality]
            for level in range(1, 101):
                number += 1
                attack = round(30.2 * level * (1 + 4.6 * (level / 100) ** 4) * factor)
                power = None
                if (quality, level) in GIVEN:
                    attack, power = GIVEN[quality, level]
                defence = round(attack * 24957 / 53142) if quality > 3 else 0
                rate = .001 * level if quality > 4 else 0
                third = KINDS[kind] if quality > 4 else 0
                power = power or {(3, 10): 5448, (5, 100): 1293498}.get((quality, level)) or round(attack * 18
                                                                                                   + defence * 13.5)
                yield Row(id=number, kind=kind, quality=quality, level=level,
                          attr_kind=[ATTACK, DEFENCE if defence else 0, third],
                          attr_value=[attack, defence, rate * 10000 if third == HEALTH_SHARE else rate],
                          destroy_level_part=cost((200131, sum(steps[quality][:level - 1]))),
                          up_level_need=cost((200131, steps[quality][level - 1])) if level < 100 else '',
                          suggest_ability_level_part=power)


def spirit_talents():
    tough = [(BLOCK, .01), (TAKES_LESS, .01), (HEALTH_SHARE, 200), (BLOCK, .02), (TAKES_LESS, .02), (HEALTH_SHARE, 300),
             (BLOCK, .02)]
    sharp = [(CRIT, .01), (DEALS, .01), (ATTACK_SHARE, 200), (CRIT, .02), (DEALS, .02), (ATTACK_SHARE, 300),
             (CRIT, .02)]
    names = {BLOCK: '擋得住', TAKES_LESS: '站得穩', HEALTH_SHARE: '吃得飽', CRIT: '看得準', DEALS: '使得上勁',
             ATTACK_SHARE: '握得緊'}
    gains = {BLOCK: '格擋', TAKES_LESS: '減傷', HEALTH_SHARE: '生命', CRIT: '暴擊', DEALS: '增傷', ATTACK_SHARE: '攻擊'}
    for kind in range(1, 8):
        for quality, count in COUNT.items():
            for n, (attribute, value) in enumerate((sharp if kind in (2, 5) else tough)[:count]):
                share = value * 100 if value < 1 else value / 100
                yield Row(entry=kind * 10000 + quality * 100 + n + 1, attr_class=attribute, attr_value=value,
                          vocation=0 if n in (4, 6) else SERVES[kind - 1],
                          name=add_text('%s・%s' % (names[attribute], NUMBERS[n])),
                          dec=add_text('%s提升%g%%' % (gains[attribute], share)))


JEWELS = ['露珠', '焰珠', '岩珠', '葉珠', '風珠', '金珠', '光珠', '影珠', '塵珠']
BEAD_KINDS = [(ATTACK_EXTRA, DEFENCE_EXTRA),
              (ATTACK_EXTRA, 0),
              (DEFENCE_EXTRA, HEALTH_EXTRA),
              (HEALTH_EXTRA, DEFENCE_EXTRA),
              (ATTACK_EXTRA, HEALTH_EXTRA),
              (DEFENCE_EXTRA, 0),
              (ATTACK_EXTRA, DEFENCE_EXTRA),
              (HEALTH_EXTRA, 0)]
BEAD_GRADES = 10


def jewel_experience():
    """The experience for each next level of a jewel, by grade."""
    known = [[10, 16, 18, 19], [21, 26, 31, 36], [42, 50, 58, 66]]
    return known + [[round(amount * 1.6 ** n) for amount in known[-1]] for n in range(1, BEAD_GRADES - 2)]


def jewel_attributes():
    """Attack and defence of each level of a jewel, by grade."""
    first = [(40, 5), (193, 20), (430, 46)]
    more = [(30, 3), (45, 5)] + [(65 + 18 * n, 7 + 2 * n) for n in range(BEAD_GRADES - 2)]
    while len(first) < BEAD_GRADES:
        first.append(tuple(first[-1][k] + 5 * more[len(first) - 1][k] + 5 for k in range(2)))
    return [[(a + x * n, d + y * n) for n in range(5)] for (a, d), (x, y) in zip(first, more)]


def jewels():
    food, light = jewel_experience(), jewel_attributes()
    for kind, classes in enumerate(BEAD_KINDS, 1):
        inside = 0
        for grade in range(1, BEAD_GRADES + 1):
            for level in range(1, 6):
                entry = 2600000 + kind * 10000 + grade * 100 + level
                top = level == 5
                step = 0 if top else food[grade - 1][level - 1]
                attack, defence = light[grade - 1][level - 1]
                both = dict(zip(classes,
                                (attack * {ATTACK_EXTRA: 1, DEFENCE_EXTRA: .5, HEALTH_EXTRA: 10}[classes[0]],
                                 defence * {ATTACK_EXTRA: 1, DEFENCE_EXTRA: 1, HEALTH_EXTRA: 10, 0: 0}[classes[1]])))
                values = [round(both[c]) if c else 0 for c in classes]
                power = sum(value * {ATTACK_EXTRA: 4, DEFENCE_EXTRA: 3, HEALTH_EXTRA: .45}.get(c, 0)
                            for c, value in zip(classes, values))
                following = entry + 1 if not top else entry - 4 + 100 if grade < BEAD_GRADES else 0
                title = add_text('%s・%s品' % (JEWELS[kind - 1], NUMBERS[grade - 1]))
                yield Row(entry=entry, icon=26000 + kind * 100 + grade, name=title,
                          description=add_text('%s第%s圈亮了。' % (JEWELS[kind - 1], NUMBERS[level - 1])),
                          quality=min(5, 3 + (grade - 1) // 3), kind=kind, grade=grade, level=level,
                          attr_kind=[*classes, 0], attr_value=[*values, 0], up_exp=step,
                          up_need=cost((26100, 2 * grade)) if top and grade < BEAD_GRADES else '', base_exp=9 + inside,
                          next_entry=following, suggest_ability=round(power), put=1,
                          destroy='20,39,%d' % round((9 + inside) * .265), next_jewel=following)
                inside += step
    yield Row(entry=2691001, icon=26910, name=add_text('塵珠・十品'),
              description=add_text('自己不亮，磨碎了給別的珠子吃。'),
              quality=5, kind=9, grade=10, level=1, attr_kind=[0, 0, 0], attr_value=[0] * 3, base_exp=6000,
              destroy='20,39,30650')


ALBUM = ['初火', '螢火', '燭火', '燈火', '爐火', '篝火', '烽火', '星火', '晨火', '天火']


def build():
    table('element_sprite', spirits())
    table('element_sprite_level', spirit_levels())
    table('element_sprite_extra_attr', spirit_talents())
    table('element_jewel', jewels())
    totals = [5, 15, 30, 50, 75, 105, 140, 180, 225, 270]
    prizes = ['32010101', '32010201', '32010301'] + ['3201%03d' % (10 * k) for k in range(4, 11)]
    table('element_book',
          [Row(entry=k, level=k, sprite_total_grade=totals[k - 1], attr_kind=[ATTACK, DEFENCE, HEALTH],
               attr_value=[1000 * k, 500 * k, 5000 * k], award=prizes[k - 1], name=set_text(9501774 + k, ALBUM[k - 1]))
           for k in range(1, 11)])
