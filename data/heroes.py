"""Tables of the heroes: who they are, and their upgrades."""
import hero_spells
from attributes import *
from people import DEFEND, HEROES, HERO_OF, MONSTERS
from rows import *

CRAFT = {'晴城': '燈紋', '葉海': '葉織', '霧嶺': '雲染', '霜原': '霜縫', '鐵谷': '爐鍛', '鹽港': '潮洗'}
WEAR = {DEFEND: ('盔', '甲', '靴')}
VARIANT = 13021                                             # 柳弦 in disguise, who appears in stories
RARE = [hero.id for hero in HEROES if hero.best == 4]
WICKS = {hero.id: 30 if hero.quality == 2 else 80 for hero in HEROES}      # needed to recruit a hero
ROLE = {1: '把傷害打出去', 2: '站在前面，保護大家', 3: '讓隊友更好', 4: '讓敵人動不了', 5: '帶路'}

CALLED_HERO, SMALL, LARGE, HOODED = 1, 10, 12, 50      # classes


def hero_row(place, who, about, says, **more):
    """The row of a hero or a monster. `place` gives the numbers of its texts."""
    first = 400001 + 10 * place
    says = (says * 3)[:3]
    row = Row(entry=who.id, name=set_text(91100086 if who.id == 4401 else first, who.name), gender=who.sex,
              head_icon_id=who.id, image_id=who.id, vocation_id=who.vocation, exp_ratio=1, equip=[0] * 4, quality=3,
              image_zoom_rate=1, offset={3011: 324, 4401: 170}.get(who.id, 240), skill_dubbing='3011_skill3_dubbing',
              talk_dubbing=[str(set_text(first + 1, says[0])), says[0]], introduction=set_text(first + 2, about),
              talk=[set_text(first + 3 + n, line) for n, line in enumerate(says)],
              description=[set_text(first + 6, ROLE[who.vocation])], caster=set_text(first + 7, '旅團'))
    return row | Row(**more)


def wicks_and_gear(hero, wicks, wearer):
    return dict(item=hero, item_num=wicks, convert_num=wicks, equip=[wearer * 10 + n for n in range(4)])


def heroes_and_monsters():
    for place, hero in enumerate(HEROES, 1):
        about, *says = hero.texts
        yield hero_row(place, hero, hero.title + '。' + about, says, class_=CALLED_HERO, quality=hero.quality,
                       is_active=1, **wicks_and_gear(hero.id, WICKS[hero.id], hero.id))
    archer = HERO_OF['柳弦']
    hooded = Row(**archer | {'id': VARIANT, 'name': '葉下人'})
    yield hero_row(90, hooded, '有人在葉子底下看著你。', archer.texts[1:], class_=HOODED, head_icon_id=archer.id,
                   image_id=archer.id, **wicks_and_gear(archer.id, 80, VARIANT))
    for place, monster in enumerate(MONSTERS, 100):
        about, line = monster.texts
        yield hero_row(place, monster, about, [line], class_=LARGE if monster.size == 'large' else SMALL)


# Base attack, defence and health of each vocation
SHARE = {1: (30, 8, 120), 2: (20, 12, 180), 3: (27.5, 9, 135), 4: (25, 10, 150), 5: (22.5, 11, 165)}
GRADES = 12
# For each grade: the hero level that the next one needs, and its price in gold, stones and the hero's own wicks
NEED = [1, 15, 25, 32, 38, 44, 50, 56, 62, 70, 80, 90, 0]
GOLD = [24000, 72000, 120000, 200000, 300000, 450000, 650000, 900000, 1200000, 1800000, 2600000, 4000000, 0]
STONES = [50, 100, 200, 400, 600, 900, 1200, 1600, 2100, 2800, 3600, 4800, 0]
OWN = [0, 0, 0, 20, 20, 30, 40, 50, 60, 80, 100, 120, 0]


def qualities():
    for hero in HEROES:
        for quality in range(hero.quality, hero.best + 1):
            yield hero.id, quality


def spell_keys():
    """All keys of grades and spells, with their hero and quality."""
    for entry, quality in qualities():
        yield entry - 1 + quality, entry, quality
    for hero in HEROES:
        yield hero.id, hero.id, hero.quality


def base_attributes(vocation, quality, grade):
    """The 15 attributes at level 0, and what each level adds."""
    attack, defence, health = SHARE[vocation]
    better = {2: 1, 3: 1.12, 4: 1.28}[quality]
    start, grow = better * (1 + .55 * grade + .09 * grade ** 2), better * (1 + .32 * grade + .05 * grade ** 2)
    base = [attack * 3.47 * start, defence * 4.5 * start, health * 4.5 * start, 0, 0, 1000, .1]
    rise = [attack / 6 * grow, defence / 4 * grow, health / 3.43 * grow]
    return [round(v) if k != 6 else v for k, v in enumerate(base)] + [0] * 8, [round(v, 1) for v in rise] + [0] * 12


def grades():
    number, vocations = 0, {hero.id: hero.vocation for hero in HEROES}
    for key, entry, quality in sorted(set(spell_keys())):
        vocation = vocations[entry]
        for grade in range(GRADES + 1):
            number += 1
            base, rise = base_attributes(vocation, quality, grade)
            if (key, grade) == (3012, 0):
                base[:3], rise[:3] = [104, 36, 540], [5, 2, 35]
            spell, fight, level, shown = spells_of_grade(key, entry, vocation, grade)
            yield Row(entry=number, hero_entry=key, grade=grade, require_level=NEED[grade], gold=GOLD[grade],
                      item=[20, entry if OWN[grade] else 0] if grade < GRADES else [0, 0],
                      amount=[STONES[grade], OWN[grade]], attr_base=base, attr_grow=rise, spell=as_json(spell),
                      spell_fight=as_json(fight), spell_level=level, show_level=shown)


def spells_of_grade(key, entry, vocation, grade):
    """What a grade teaches: the special, the skill and the ultimate in turn, in between a small bonus."""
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
    """The hero's spells by class: 1 skill, 2 special, 5 ultimate. 柳弦 has no special."""
    first = hero_spells.first_key(entry, next(hero.quality for hero in HEROES if hero.id == entry)) * 100
    own = {1: first + 2, 2: first + 1, 5: first + 3}
    if entry == 3021:
        del own[2]
    return own


def stars():
    """Six stars of seven steps each."""
    marks = [(s, n) for s in range(6) for n in range(7)] + [(6, 0)]
    sky = [105000, 106000, 107000, 108000] + [110000 + 1000 * n for n in range(10)]
    for k, (star, level) in enumerate(marks):
        first = min(k // 4, 10)
        total = [0] * 3 if k == 0 else [round(v * k ** 1.36) for v in (164, 38, 1253)]
        if level == 0 and k:
            bonus, values, text = [DEALS, TAKES_LESS, 0], [.01, .01, 0], '傷害與減傷各提升1%'
        else:
            kind = (ATTACK_SHARE, DEFENCE_SHARE, HEALTH_SHARE)[(k - 1) % 3]
            bonus, values, text = ([kind, 0, 0], [100, 0, 0],
                                   {ATTACK_SHARE: '攻擊', DEFENCE_SHARE: '防禦', HEALTH_SHARE: '生命'}[kind]
                                   + '提升1%') if k else ([0, 0, 0], [0] * 3, '')
        stone = 4300 if star == 6 else rounded(25 * 1.13 ** k) if k > 1 else (25, 30)[k]
        gold = 4050000 if star == 6 else rounded(90000 * 1.095 ** k) if k > 1 else (90000, 135000)[k]
        yield Row(entry=k + 1, star=star, level=level, require_level=min(89, 50 + k), star_item=sky[first:first + 4],
                  star_stone=stone, soul_stone=0 if level else 5 * star, gold=gold,
                  attr_class=[ATTACK, DEFENCE, HEALTH], attr_value=total, bonus_attr_class=bonus,
                  bonus_attr_value=values, bonus_des=set_text(9500480 + k, text) if k else 0,
                  show_attr_class=[ATTACK, DEFENCE, HEALTH], show_attr_value=total)


def breakthroughs():
    levels = [1] * 8 + [56, 59, 62, 65, 68, 71, 74, 77, 80]
    rises = [0, 300] + [round((300 + 6300 * ((n - 1) / 15) ** 1.1) / 10) * 10 for n in range(2, 16)] + [6600]
    for level in range(17):
        last = level == 16
        cost = 0 if last else round(4 * 40 ** (level / 15))
        top = 0 if last else round(100 * 270.4 ** (level / 15))
        add = 0 if last else max(1, round(top / (10 + 2 * level)))
        chances = [[top // 2, 0], [round(top * .65), .1067], [round(top * .8), .2133], [max(top - 1, 0), .8421],
                   [top, 1]]
        yield Row(level=level, required_player_level=levels[level], cost_num=cost, min_add_value=add,
                  max_add_value=add * 2, max_value=top,
                  recycle_num=(0, 68, 205, 478)[level] if level < 4 else 90180 if last
                  else rounded(478 * 1.55 ** (level - 3)), success_rate=as_json(chances),
                  attr_class=[HEALTH_SHARE, ATTACK_SHARE, DEFENCE_SHARE, 0], attr_value=[rises[level]] * 3 + [0])


def awakenings():
    number = 0
    for hero in HEROES:
        for level in range(1, 16):
            number += 1
            stage = (1, 1, 1, 2, 2, 3, 3, 3, 4, 4, 5, 5, 5, 6, 6)[level - 1]
            attack = 800 if level == 1 else 32800 if level == 15 else rounded(800 + 32000 * ((level - 1) / 14) ** 1.3)
            percent = 80 if level == 1 else 1600 if level == 15 else round(80 + 1520 * (level - 1) / 14)
            yield Row(id=number, entry=hero.id * 10, level=level, required_player_level=40 + 3 * (level - 1),
                      item=[411, 500000 + hero.id], amount=[3 + 4 * level, 2 * level],
                      gold=rounded(60000 * 1.32 ** level), attr_class=[ATTACK, ATTACK_SHARE, 0, 0],
                      attr_base=[attack, percent, 0, 0], spell=800000 + hero.id, spell_level=level, display_level=stage)


def friendships():
    """Five friendship bonuses of each hero: for an artifact, two qualities of the weapon, and two awakenings."""
    relics = {1: 25010, 2: 25040, 3: 25030, 4: 25020}
    for hero in HEROES:
        entry, vocation, weapon = hero.id, hero.vocation, hero.weapon
        if entry in (3211, 3221, 4101, 4251):
            continue
        own = [ATTACK, 200] if vocation != DEFEND else [DEFENCE, 120]
        percent = ATTACK_SHARE if vocation != DEFEND else HEALTH_SHARE
        conditions = [([3, relics[vocation]], [[0] + own], '傳家寶', '帶著合適的神器'),
                      ([2, 0, 40], [[0, percent, 800]], weapon, '%s升到紫色' % weapon),
                      ([2, 0, 50], [[0, percent, 1200]], '亮亮的' + weapon, '%s升到橙色' % weapon),
                      ([1, 0, 1], [[0, DEFENCE, 200]], '想起來了', '%s覺醒' % weapon),
                      ([1, 3, 1], [[0, ATTACK, 200], [0, HEALTH, 1500]], '合腳的鞋', '鞋子覺醒')]
        for order, (condition, effect, title, text) in enumerate(conditions, 1):
            yield Row(hero_entry=entry, order=order, condition=as_json(condition), effect=as_json(effect),
                      name=set_text(28000000 + entry * 100 + order * 10, title),
                      des=set_text(28000001 + entry * 100 + order * 10, text))


def recommended():
    for k, row in enumerate(read_list('line_ups')):
        yield Row(entry=k + 1, group_spell=row.spell, lineup=as_json([HERO_OF[name].id for name in row.heroes.split()]))


def build():
    table('hero_info', heroes_and_monsters())
    table('hero_model_info',
          [Row(entry=hero.id * 100 + 1, hero_entry=hero.id, idx=1, image=hero.id) for hero in HEROES])
    table('image_setting',
          [Row(entry=3011, pic_id=3011, manual_xyz='43,0,0.75', dialog_xyz='0,0,1.0', hero_xyz='25,-21,0.44')])
    table('recommend_hero_info', recommended())
    table('friendship_info', friendships())
    rows = []
    for k, (entry, quality) in enumerate(qualities()):
        potential = {2: 80, 3: 120 if entry in RARE else 100, 4: 150}[quality]
        rows.append(Row(id=k + 1, hero_entry=entry, quality=quality, sub_entry=entry - 1 + quality,
                        protential=potential, can_transfer=int(potential < 150)))
    table('hero_quality_info', rows)
    first = [80, 130, 180, 230]
    middle = [rounded(230 + 45 * (n - 4) + (n - 4) ** 2.75 * .95) for n in range(5, 90)]
    last = [310000] + [rounded(310000 * 1.1623 ** (n - 90)) for n in range(91, 99)] + [1200000, 0]
    table('hero_levelup', [Row(level=k + 1, exp=v) for k, v in enumerate(first + middle + last)])
    table('hero_upgrade', grades())
    table('hero_star_info', stars())
    table('hero_advance_info', breakthroughs())
    table('weapon_awaken_info', awakenings())
