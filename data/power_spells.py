"""All other spells: auras, team spells, talents, weapons, dragons, spirits, and buffs in towers."""
from people import HEROES
from spellbook import *

NUMBERS = '一二三四五六七八九十'
PERCENT = '%{1}%'


def quiet(entry, name, text, *effects, icon=900100, **more):
    """A spell that works from the start of the fight, without an animation."""
    return spell(entry, name, SPECIAL, BEFORE, text, *effects, icon=icon, **more)


HEAT = .25      # how much more damage everybody deals with each round of a fight between players
NO_HEAT = 1101  # the spell by which groups of monsters take that back. Where two groups fight, only one may have it


def heat(target, share):
    return trait(each_round(share, target, BY_MODE))


def halos():
    """Each hero has the aura of the vocation. The strongest of each kind counts."""
    # Every team begins with this spell. Without the heat, teams that heal would fight until the clock ends it
    spell(1, '旅團同心', HALO, BEFORE, '隊伍裡每種定位最強的光環，照亮全隊。', halo(), heat(TEAM, HEAT))
    quiet(NO_HEAT, '慢慢來', '全隊和所有敵人都不急：傷害不會每過一回合就提高%{1}%。', heat(TEAM, -HEAT),
          heat(ENEMIES, -HEAT))
    spell(2, '喘口氣', 0, BEFORE, '換下一波敵人前，每人恢復生命上限的%{1}%。', fill(TEAM, .125))
    for entry, name, what, effect in [(900001, '銳氣', '全隊攻擊', change(TEAM, ATTACK, .05, FOREVER, kept=1)),
                                      (900011, '沉穩', '全隊減傷', change(TEAM, TAKES_LESS, .05, FOREVER, kept=1)),
                                      (900021, '同心', '全隊治療', change(TEAM, HEALS, .1, FOREVER, kept=1)),
                                      (900031, '先機', '出手多存能量', change(TEAM, ENERGY, 5, FOREVER, kept=1))]:
        spell(entry, name, HALO, BEFORE, what, effect)


# Small bonuses that heroes learn with some grades
LEARNED = {1: [('手勁', '攻擊提高', ATTACK),
               ('狠勁', '傷害提高', DEALS),
               ('底子', '生命提高', HP),
               ('看穿', '無視防禦提高', IGNORES)],
           2: [('站樁', '防禦提高', DEFENCE),
               ('底子', '生命提高', HP),
               ('硬骨', '受到的傷害減少', TAKES_LESS),
               ('手勁', '攻擊提高', ATTACK)],
           3: [('細心', '治療效果提高', HEALS),
               ('底子', '生命提高', HP),
               ('硬骨', '受到的傷害減少', TAKES_LESS),
               ('手勁', '攻擊提高', ATTACK)],
           4: [('手勁', '攻擊提高', ATTACK),
               ('底子', '生命提高', HP),
               ('狠勁', '傷害提高', DEALS),
               ('硬骨', '受到的傷害減少', TAKES_LESS)]}


def learned():
    for vocation, four in LEARNED.items():
        for k, (name, text, attribute) in enumerate(four):
            quiet(20001 + 10 * (vocation - 1) + k, name, text + PERCENT + '。',
                  change(SELF, attribute, 0, FOREVER, .01, kept=1))


SONGS = [(900100, '出發歌', '大家唱，傷害提高%{1}%，三回合', lambda f: change(TEAM, DEALS, .06 + .03 * f, 3),
          '，開場多%{2}點怒氣', lambda f: anger(TEAM, 20 * f)),
         (900110, '圍爐', '全隊三回合內每回合恢復隊上最高攻擊%{1}%的生命', lambda f: regen(TEAM, .2 + .08 * f, 3),
          '，第一個毛病也沾不上身', lambda f: immune(TEAM, -1, 1, 3)),
         (900120, '疊羅漢', '大家疊得高高的，前兩次挨打少痛%{1}%', lambda f: endure(TEAM, 2, .2 + .06 * f, 9),
          '，還多一面擋下生命上限%{2}%的盾，兩回合', lambda f: shield(TEAM, .02 * f)),
         (900130, '拔河', '一起拉，敵人開場少%{1}點怒氣', lambda f: anger(ENEMIES, -60 - 25 * f),
          '，每次出手再少%{2}點，兩回合', lambda f: change(ENEMIES, ANGER_GAIN, -10 * f)),
         (900140, '放天燈', '天燈掉到敵人頭上，造成隊上最高攻擊%{1}%的傷害', lambda f: hit(ENEMIES, .25 + .1 * f),
          '，再燒兩回合，每次%{2}%生命', lambda f: burn(ENEMIES, .006 * f, 2)),]
FIRST_LEVEL = [0, 1, 5, 10, 15, 20]


def songs():
    """Five team spells in six forms each. From the third form on they have a second effect."""
    for k, (entry, name, text, first, also, second) in enumerate(SONGS):
        quiet(entry, name, text + '。', first(0), icon=entry)
        for form in range(6):
            whole = form >= 2
            quiet(790000 + 1000 * k + form, '%s・%s' % (name, NUMBERS[form]), text + (also if whole else '') + '。',
                  first(form), *([second(form)] if whole else []), icon=entry,
                  show=drawn(entry) | dict(fly_sound_id=2401))


def song_levels():
    given = {(0, 1): ([31, 0], [30, 0], [20, 0, 200]),
             (0, 4): ([31, 33], [130, 1], [50, 0, 500]),
             (0, 9): ([31, 33], [680, 3], [170, 0, 1700]),
             (0, 11): ([31, 33], [1100, 2], [240, 0, 2400]),
             (4, 20): ([31, 37], [7200, 1], [1500, 1000, 18000])}
    for k, (entry, *_) in enumerate(SONGS):
        for level in range(21):
            form = max(n for n, first in enumerate(FIRST_LEVEL) if level >= first)
            if level == 0:
                items, amounts, values = [0, 0], [0, 0], [0, 0, 0]
            else:
                items = [31, 0 if level < 3 else 33 if level < 15 else 37]
                amounts = [rounded(30 * level ** 1.42 if level < 10 else 770 * 1.255 ** (level - 9)),
                           0 if level < 3 else 1 + level % 5 // 2 if level < 15 else 1]
                attack = rounded(20 + 10 * (level - 1) + 1.1 * (level - 1) ** 2.2)
                if k == 0:                              # between the values in `given`
                    attack = {8: 155, 10: 205}.get(level, attack)
                values = [attack, 0 if k == 0 else rounded(attack * .65), attack * 10 if k < 4 else attack * 12]
            items, amounts, values = given.get((k, level), (items, amounts, values))
            yield Row(entry=(k + 1) * 1000 + level, spell_id=entry, level=level,
                      bind_spell=[None, 790000 + 1000 * k + form], cost_item=items, cost_value=amounts,
                      attr_class=[2001, 0 if k == 0 else 3001, 1001], attr_value=values)


AGAINST = [('輔助', 5), ('控制', 4), ('攻擊', 1), ('防禦', 2), ('所有', None)]


def talents():
    for vocation, name in ((1, '看破'), (2, '站穩腳跟'), (3, '餘力'), (4, '乘隙')):
        for quality in range(1, 6):
            for level in range(1, 11):
                strength = .02 * level + .01 * quality
                if vocation == 1:
                    whom, flag = AGAINST[quality - 1]
                    text = '對%s敵人的傷害提高' % (whom + '型' if flag else whom)
                    effect = trait(against((flag,) if flag else (1, 2, 4, 5), strength))
                elif vocation == 2:
                    text, effect = '生命還有一半以上時，受到的傷害減少', trait(while_well(strength))
                elif vocation == 3:
                    text, effect = '每次出手後，自己恢復生命上限的', trait(when_done(heal(SELF, share=strength / 5)))
                else:
                    text, effect = '對被束縛的敵人，傷害提高', trait(against_held(strength))
                quiet(8100000 + vocation * 1000 + quality * 100 + level, '%s・%s' % (name, NUMBERS[level - 1]),
                      text + PERCENT + '。', effect, icon=900001 + vocation)


def weapons():
    for hero in HEROES:
        vocation = hero.vocation
        if hero.name in ('磐岳', '青花'):
            text, effect = '給隊友的盾，碰到的傷害只算%{1}%。', firm_shield(TEAM, .85, FOREVER, -.02, kept=1)
        elif vocation == 1:
            text, effect = '對正前方前排的敵人，傷害提高' + PERCENT + '。', trait(against_front(.08, grow=.01))
        elif vocation == 2:
            text, effect = '一回合裡傷得越多，越不痛，最多減' + PERCENT + '。', trait(harden(.2, .02))
        elif vocation == 3:
            text, effect = '每次出手，全隊多存%{1}點能量。', trait(energy_when_done(6, 1))
        else:
            text, effect = '每次出手，自己多得%{1}點怒氣。', trait(anger_when_done(15, grow=3))
        quiet(800000 + hero.id, '醒・' + hero.weapon, text, effect, icon=hero.id * 100 + 1)


# By dragon three skills: name, text, effects at strength s (0.3 to 1.6)
DRAGONS = {
    1: [('吐火', '對所有敵人噴火，造成隊上最高攻擊%{1}%的傷害，再燒兩回合，每回合燒掉生命上限的%{2}%',
         lambda s: (hit(ENEMIES, .4 * s), burn(ENEMIES, .015 * s))),
        ('前燒後燎', '全隊對正前方前排的敵人，傷害提高%{1}%，兩回合', lambda s: (against_front(.15 * s, TEAM, 2),)),
        ('火冒三丈', '全隊傷害提高%{1}%，兩回合', lambda s: (change(TEAM, DEALS, .15 * s),))],
    2: [('濃霧', '兩個敵人各有%{1}%的機會一回合看不見', lambda s: (blind(TWO, min(1, .5 * s)),)),
        ('帶錯路', '一個敵人有%{1}%的機會一回合分不清方向', lambda s: (confuse(ANYBODY, min(1, .45 * s)),)),
        ('輕手輕腳', '全隊每次出手多得%{1}點怒氣，兩回合', lambda s: (change(TEAM, ANGER_GAIN, round(50 * s)),))],
    3: [('石鱗', '全隊多一層石鱗，擋下生命上限%{1}%的傷害，四回合', lambda s: (shield(TEAM, .05 * s, 4),)),
        ('疊石', '碰到全隊石鱗的傷害只算%{1}%，兩回合', lambda s: (firm_shield(TEAM, 1 - .2 * s, 2),)),
        ('山影', '生命還有一半以上的隊友，受到的傷害減少%{1}%，兩回合', lambda s: (while_well(.15 * s, TEAM, 2),))],
    4: [('細雨', '兩回合內，全隊每回合恢復隊上最高攻擊%{1}%的生命', lambda s: (regen(TEAM, .3 * s),)),
        ('退潮', '敵人每人少%{1}點怒氣', lambda s: (anger(ENEMIES, -round(80 * s)),)),
        ('大潮', '每人恢復生命上限的%{1}%', lambda s: (fill(TEAM, .06 * s),))],
    5: [('第一聲啼', '每個隊友各替全隊存%{1}點能量', lambda s: (energy(TEAM, round(15 * s)),)),
        ('看清楚', '全隊對控制型敵人的傷害提高%{1}%，兩回合', lambda s: (against((4,), .25 * s, TEAM, 2),)),
        ('破夜', '天亮得刺眼，對所有敵人造成隊上最高攻擊%{1}%的傷害', lambda s: (hit(ENEMIES, .8 * s),))],
}
# By crystal: dragon, quality, first digits of the skills. Crystals from 6001 on are variants with skills of their own
CRYSTALS = {1000 * kind + q - 2: (kind, q, 9804 + 3 * (kind - 1) + q - 3) for kind in range(1, 6) for q in (3, 4, 5)}
VARIANTS = [(6001, 4, 3), (6002, 4, 4), (6003, 4, 5), (7001, 4, 3), (7002, 4, 4), (7003, 4, 5), (8001, 2, 3),
            (9001, 2, 3), (10001, 4, 3), (10002, 4, 4), (10003, 4, 5)]
CRYSTALS.update({entry: (kind, q, 9861 + k) for k, (entry, kind, q) in enumerate(VARIANTS)})
OPENS = (0, 3, 7)           # the star that opens each of the three skills


def crystal_skill(crystal, slot, star):
    if star < OPENS[slot]:
        return 0
    return CRYSTALS[crystal][2] * 100 + (1, 11, 18)[slot] + star - OPENS[slot]


def dragons():
    for crystal, (kind, quality, _) in CRYSTALS.items():
        for slot, (name, text, make) in enumerate(DRAGONS[kind]):
            for star in range(OPENS[slot], 10):
                strength = (.7 + .06 * star) * (1, 1.25, 1.55)[quality - 3]
                spell(crystal_skill(crystal, slot, star), name, SPECIAL, EACH_ROUND,
                      '第%s回合，%s。' % (NUMBERS[2 * slot], text), *make(strength), chance=5, offset=1 + 2 * slot,
                      rounds=1, icon=981001 + 10 * kind + slot)


SPIRITS = [('泡泡罩', '開場有一個泡泡，擋下生命上限%{1}%的傷害，三回合', lambda q: shield(SELF, .05 + .03 * q, 3)),
          ('火氣大', '越健康，傷害越高，最多提高%{1}%', lambda q: trait(by_own(LIFE, .05 + .04 * q, .004))),
          ('站穩', '開打後前兩下少痛%{1}%', lambda q: endure(SELF, 2, .2 + .1 * q)),
          ('長大', '每兩次出手，恢復生命上限的%{1}%', lambda q: recover(.02 + .01 * q, 2, .001)),
          ('先走', '每次出手多得%{1}點怒氣', lambda q: change(SELF, ANGER_GAIN, 15 + 10 * q, FOREVER, 1)),
          ('硬碰硬', '挨打時彈回%{1}%', lambda q: reflect(SELF, .05 + .03 * q)),
          ('不怕黑', '甩掉第一次束縛', lambda q: immune(SELF, 1, -1, FOREVER))]


def spirits():
    for kind, (name, text, make) in enumerate(SPIRITS, 1):
        for quality in (3, 4, 5):
            quiet(2300000 + kind * 10000 + (quality - 2) * 1000 + 1, name, text + '。', make(quality - 2),
                  icon=900001 + kind)


BLESSINGS = [('攻擊', ATTACK), ('增傷', DEALS), ('暴擊', 20), ('生命', HP), ('減傷', TAKES_LESS), ('格擋', 23)]


def blessings():
    for first in (15000, 800010):
        for k, (name, attribute) in enumerate(BLESSINGS):
            effect = change(TEAM, attribute, 0, FOREVER, .01, kept=1)
            effect.args[6] = 99
            effect.sign = 0
            quiet(first + 10 * k, name + '提高', '全隊%s提高%%{1}%%。' % name, effect, icon=900002)
    quiet(1102, '欠條護身', '全隊滿身都是欠條，前三下少痛%{1}%。', endure(TEAM, 3, .3, 9))
    # The special of the best artifact: less damage at low health
    quiet(2400102, '祖傳的用處', '生命掉到三成以下，那一回合受到的傷害減少三成。', trait(while_low(.3, 2400105)))
    tougher = change(SELF, TAKES_LESS, .3, 1, end=1)
    tougher.sign = 0
    EFFECTS.append(effect_row(2400102, 0, tougher, [tougher], Look(), SPECIAL, BEFORE, {}, [0], 2400105))
    # Animations for the training room
    for entry, action, picture in ((1000, 0, 6), (9000, 1, 7), (9001, 2, 6), (9002, 3, 7), (1001, 0, 6)):
        quiet(entry, '熱身', '動一動，準備出發。', nothing(TEAM), chance=1)
        SPELLS[-1].update(trigger=BEFORE_SHOWN, action_name=action, magic_type=picture)


# Bonuses of bosses in exploration, which grow with their level by a thousandth
GROWTH = [('暴擊', 20), ('抗暴', 21), ('格擋', 23), ('破擊', 24), ('增傷', DEALS), ('減傷', TAKES_LESS)]


def growth():
    for k, (name, attribute) in enumerate(GROWTH):
        effect = change(TEAM, attribute, 0, FOREVER, .001, kept=1)
        effect.sign = 0
        quiet(800110 + 10 * k, '越老越' + name, '全隊%s提高%%{1}%%。' % name, effect, icon=900002)


def write():
    for add_spells in (halos, learned, songs, talents, weapons, dragons, spirits, blessings, growth):
        add_spells()
