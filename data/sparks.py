"""The seven sparks of the Dawn Lamp, the beads that they wear, and the album that they fill."""
from power_spells import NUMBERS
from rows import *

NAMES = ['泡泡', '燎燎', '泥泥', '芽芽', '颼颼', '鏘鏘', '亮亮']
SIZES = {3: '小', 4: '', 5: '大'}
ABOUT = ['頭上頂著一顆泡泡，破了會再吹一顆。', '三個尖尖，碰到水會打噴嚏。', '戴著石頭帽子，走到哪睡到哪。', '兩片葉子，聽得懂歌。', '停不下來，停下來就不見了。', '裡面有一顆火星，搖一搖會響。', '七個裡最小的，怕黑，所以自己亮著。']
SERVES = [4, 1, 2, 3, 1, 2, 0]
GRADES = {3: 10, 4: 15, 5: 20}
HOLES = {3: (4, 2, [(3, 5), (4, 10)]), 4: (6, 2, [(3, 3), (4, 7), (5, 11), (6, 15)]), 5: (8, 3, [(4, 4), (5, 8), (6, 12), (7, 16), (8, 20)])}
TALENTS = [5, 15, 25, 40, 55, 70, 80]
COUNT = {3: 4, 4: 5, 5: 7}

# What the next grade costs of the spark's own sweets and of great tinder
SWEETS = {3: [25, 45, 65, 85, 150, 200, 260, 330, 410]}
TINDER = {3: [8, 10, 11, 12, 16, 18, 20, 22, 24]}
HOME = {3: 80, 4: 160, 5: 320}


def stretched(first, count, total):
    """The same beginning, then steadily more, so that all steps together come to the total."""
    wish = [first * (1 + .35 * n + .055 * n * n) for n in range(count)]
    steps = [round(v * total / sum(wish)) for v in wish]
    steps[-1] += total - sum(steps)
    return steps


SWEETS[4], TINDER[4] = stretched(35, 14, 5400), stretched(10, 14, 420)
SWEETS[5], TINDER[5] = stretched(50, 19, 15230 - 320), stretched(12, 19, 1018)


def cost(*pairs):
    return ';'.join('20,%d,%d' % pair for pair in pairs if pair[1])


def sparks():
    for kind, name in enumerate(NAMES, 1):
        sweet = 2300 + kind
        for quality, grades in GRADES.items():
            first = 2300000 + kind * 10000 + (quality - 2) * 1000
            title, text = words(SIZES[quality] + name), words(ABOUT[kind - 1])
            count, always, opening = HOLES[quality]
            talents = ';'.join('%d,%d' % (kind * 10000 + quality * 100 + n + 1, TALENTS[n]) for n in range(COUNT[quality]))
            for grade in range(1, grades + 1):
                top = grade == grades
                back = cost((sweet, HOME[quality] + sum(SWEETS[quality][:grade - 1])), (200132, sum(TINDER[quality][:grade - 1])))
                need = '' if top else cost((sweet, SWEETS[quality][grade - 1]), (200132, TINDER[quality][grade - 1]))
                yield (first + grade, title, text, 230000 + kind * 1000 + quality, 230000 + kind * 1000 + quality, grade, kind, quality, count, always + sum(grade >= opens for _, opens in opening),
                       ';'.join('%d,%d' % pair for pair in opening), first + 1, grade, talents, back, need, 0 if top else first + grade + 1, round((grade - 1) ** 1.5 * 1800 * (quality - 2)), 0, 0, 0)


KINDS = {1: 27003, 2: 20003, 3: 27003, 4: 1002, 5: 26003, 6: 23003, 7: 23003}
GIVEN = {(3, 1): (58, 1056), (3, 2): (60, None)}


def tinder():
    """What each of the 99 steps costs, by quality."""
    early = [1, 2, 2, 3, 3, 3, 4, 4, 4, 4]
    for quality, total in ((3, 12000), (4, 21000), (5, 33903)):
        wish = [(n + 1) ** 2 for n in range(89)]
        later = [round(v * (total - sum(early)) / sum(wish)) + 4 for v in wish]
        later[-1] += total - sum(early) - sum(later)
        yield quality, early + later


def spark_levels():
    number, steps = 0, dict(tinder())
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
                rate = .001 * level if quality > 4 else 0.0
                third = KINDS[kind] if quality > 4 else 0
                power = power or {(3, 10): 5448, (5, 100): 1293498}.get((quality, level)) or round(attack * 18 + defence * 13.5)
                yield (number, kind, quality, level, [2001, 3001 if defence else 0, third], [float(attack), float(defence), rate * 10000 if third == 1002 else rate], cost((200131, sum(steps[quality][:level - 1]))),
                       cost((200131, steps[quality][level - 1])) if level < 100 else '', power, 0)


def spark_talents():
    tough = [(23001, .01), (27001, .01), (1002, 200), (23001, .02), (27001, .02), (1002, 300), (23001, .02)]
    sharp = [(20001, .01), (26001, .01), (2002, 200), (20001, .02), (26001, .02), (2002, 300), (20001, .02)]
    names = {23001: '擋得住', 27001: '站得穩', 1002: '吃得飽', 20001: '看得準', 26001: '使得上勁', 2002: '握得緊'}
    gains = {23001: '格擋', 27001: '減傷', 1002: '生命', 20001: '暴擊', 26001: '增傷', 2002: '攻擊'}
    for kind in range(1, 8):
        for quality, count in COUNT.items():
            for n, (attribute, value) in enumerate((sharp if kind in (2, 5) else tough)[:count]):
                share = value * 100 if value < 1 else value / 100
                yield kind * 10000 + quality * 100 + n + 1, attribute, float(value), 0 if n in (4, 6) else SERVES[kind - 1], words('%s・%s' % (names[attribute], NUMBERS[n])), words('%s提升%g%%' % (gains[attribute], share))


BEADS = ['露珠', '焰珠', '岩珠', '葉珠', '風珠', '金珠', '光珠', '影珠', '塵珠']
BEAD_KINDS = [(2003, 3003), (2003, 0), (3003, 1003), (1003, 3003), (2003, 1003), (3003, 0), (2003, 3003), (1003, 0)]
BEAD_GRADES = 10


def feeding():
    """What a bead eats for its next level, by grade and level: from the fourth grade on each asks for more than half as much again."""
    known = [[10, 16, 18, 19], [21, 26, 31, 36], [42, 50, 58, 66]]
    return known + [[round(amount * 1.6 ** n) for amount in known[-1]] for n in range(1, BEAD_GRADES - 2)]


def shine():
    """Attack and defence of each grade's first level, and what each further level adds."""
    first = [(40, 5), (193, 20), (430, 46)]
    more = [(30, 3), (45, 5)] + [(65 + 18 * n, 7 + 2 * n) for n in range(BEAD_GRADES - 2)]
    while len(first) < BEAD_GRADES:
        first.append(tuple(first[-1][k] + 5 * more[len(first) - 1][k] + 5 for k in range(2)))
    return [[(a + x * n, d + y * n) for n in range(5)] for (a, d), (x, y) in zip(first, more)]


def beads():
    food, light = feeding(), shine()
    for kind, classes in enumerate(BEAD_KINDS, 1):
        inside = 0
        for grade in range(1, BEAD_GRADES + 1):
            for level in range(1, 6):
                entry = 2600000 + kind * 10000 + grade * 100 + level
                top = level == 5
                step = 0 if top else food[grade - 1][level - 1]
                attack, defence = light[grade - 1][level - 1]
                both = dict(zip(classes, (attack * {2003: 1, 3003: .5, 1003: 10}[classes[0]], defence * {2003: 1, 3003: 1, 1003: 10, 0: 0}[classes[1]])))
                values = [float(round(both[c])) if c else 0.0 for c in classes]
                power = sum(value * {2003: 4, 3003: 3, 1003: .45}.get(c, 0) for c, value in zip(classes, values))
                following = entry + 1 if not top else entry - 4 + 100 if grade < BEAD_GRADES else 0
                title = words('%s・%s品' % (BEADS[kind - 1], NUMBERS[grade - 1]))
                yield (entry, 26000 + kind * 100 + grade, title, words('%s第%s圈亮了。' % (BEADS[kind - 1], NUMBERS[level - 1])), min(5, 3 + (grade - 1) // 3), kind, grade, level, [*classes, 0], [*values, 0.0], step,
                       cost((26100, 2 * grade)) if top and grade < BEAD_GRADES else '', 9 + inside, following, round(power), 1, '20,39,%d' % round((9 + inside) * .265), following)
                inside += step
    yield 2691001, 26910, words('塵珠・十品'), words('自己不亮，磨碎了給別的珠子吃。'), 5, 9, 10, 1, [0, 0, 0], [0.0] * 3, 0, '', 6000, 0, 0, 0, '20,39,30650', 0


ALBUM = ['初火', '螢火', '燭火', '燈火', '爐火', '篝火', '烽火', '星火', '晨火', '天火']


def build():
    table('element_sprite', 'id name sprite_des image icon grade kind quality hole_num hole_open_num hole_limit base_skill_entry base_skill_level extra_skill_info destroy_grade_part up_grade_need next_grade_entry '
                            'suggest_ability_grade_part offset_x offset_y player_level_limit', sparks())
    table('element_sprite_level', 'id kind quality level attr_kind attr_value destroy_level_part up_level_need suggest_ability_level_part player_level_limit', spark_levels())
    table('element_sprite_extra_attr', 'entry attr_class attr_value vocation name dec', spark_talents())
    table('element_jewel', 'entry icon name description quality kind grade level attr_kind attr_value up_exp up_need base_exp next_entry suggest_ability put destroy next_jewel', beads())
    totals, awards = [5, 15, 30, 50, 75, 105, 140, 180, 225, 270], ['32010101', '32010201', '32010301'] + ['3201%03d' % (10 * k) for k in range(4, 11)]
    table('element_book', 'entry level sprite_total_grade attr_kind attr_value award name',
          [(k, k, totals[k - 1], [2001, 3001, 1001], [1000.0 * k, 500.0 * k, 5000.0 * k], awards[k - 1], say(9501774 + k, ALBUM[k - 1])) for k in range(1, 11)])
