"""Player levels, VIP privileges, avatars and frames."""
from attributes import *
from people import HEROES
from rows import *

LEVELS = 100
VIP_LEVELS = range(17)


def experience(level):
    """Experience for the next level. Players reach 10 within an hour, 30 within a week."""
    if level == LEVELS:
        return 0
    return rounded(20 + 4.5 * level ** 1.9 + (max(0, level - 30) * 9) ** 1.75)


def hero_cap(level):
    return 3 if level == 1 else 5 if level <= 5 else 10 if level <= 8 else min(100, level + 2) if level < 98 else 100


def power(level):
    """The recommended power: 1140 at level 1, 1586437 at level 100."""
    return round(1140 * (1586437 / 1140) ** (((level - 1) / 99) ** 0.72))


def levels():
    for level in range(1, LEVELS + 1):
        top = level == LEVELS
        score = 0 if level < 45 else round(40 + (level - 60) * 1.5)
        coins = 0 if level < 45 else round(313 + (level - 60) * 10)
        energy = 5 if level <= 7 else 0 if top else min(30, 10 + (level - 8) // 5)
        yield Row(level=level, need_exp=experience(level), recovery_energy=energy, hero_max_level=hero_cap(level),
                  notice_name=[0], notice_function=[0, 0], assistant_recommend_ability=power(level),
                  final_battle_winner_score_base=score, final_battle_loser_score_base=score // 2,
                  final_battler_winner_coin_base=coins, final_battler_loser_coin_base=coins // 2)


def mall_limits(vip):
    """[goods of the mall, daily limit] pairs; 0 is no limit."""
    return as_json([[row.id, row.daily + vip * row.vip] for row in read_list('mall')])


# Privileges by their number in the list. 1280 and 1290 are packs: their drop, price and usual price
COMPUTED = {
    1120: lambda vip: 720000 + 10 * vip,
    1270: mall_limits,
    1280: lambda vip: as_json([720000 + 10 * vip, 28 + 60 * vip, 280 + 600 * vip]),
    1290: lambda vip: as_json([730000 + 10 * vip, 18 + 20 * vip, 90 + 100 * vip]),
}


def privileges():
    """A value for each VIP level from 0 to 16."""
    for order, row in enumerate(read_list('privileges'), 1):
        if row.id in COMPUTED:
            values = [str(COMPUTED[row.id](vip)) for vip in VIP_LEVELS]
        else:
            known = str(row.steps).split(' ')
            values = known + known[-1:] * (len(VIP_LEVELS) - len(known))
        yield Row(entry=row.id, func_name=row.name, vip=values,
                  des=set_text(20600000 + row.id, row.text) if row.text else 0, is_show=int(bool(row.text)), sort=order)


def build():
    table('player_levelup', levels())
    set_text(20000, '等級越高，每天能做的事越多。等級只會上升，不會下降。')
    table('vip_info', privileges())
    for v in VIP_LEVELS:        # a pack that players can buy once, and one for each week
        drop(720000 + 10 * v, ('452邀請函', 1 + v), ('20進階石', 300 * (v + 1)), ('104大藥水', 5 + 2 * v),
             ('700突破石', 5 * (v + 1)))
        drop(730000 + 10 * v, '2體力×60', ('1金幣', 80000 * (v + 1)), ('410火柴盒', 2 + v), ('25升品石', 1 + v // 4))
    heads = [Row(entry=entry, name=set_text(20700000 + entry, name),
                 description=set_text(20710000 + entry, '和%s一起旅行的證明。' % name), catalog=1,
                 way=int(entry != 3011), icon=entry) for entry, name in sorted((hero.id, hero.name) for hero in HEROES)]
    heads.append(Row(entry=10000, name=set_text(20700001, '旅團徽章'),
                     description=set_text(20710001, '剛加入旅團的人都戴這個。'),
                     catalog=2, icon=1))
    table('avatar_info', heads)
    rows = []
    for k, frame in enumerate(read_list('frames')):
        values = [0] * 3 if not frame.item else [8000, 900, 1200] if k < 6 else [2400, 270, 360]
        rows.append(Row(entry=frame.id, icon=frame.id, name=set_text(20720000 + frame.id, frame.name),
                        active_item=frame.item, description=set_text(20730000 + frame.id, frame.text),
                        attr_class=[HEALTH, ATTACK, DEFENCE] if frame.item else [0, 0, 0], attr_value=values))
    table('frame_info', rows)
    table('title_info',
          [Row(exp=100, name=22011, star=1, gift=340001, attr_class=[ATTACK_EXTRA, 0], attr_value=[0, 0])])
    drop(340001, '3鑽石×10')
    table('channel_info', [Row(entry=1, name=set_text(20740001, '旅團直營'), flag='kofra_HOME')])
    table('topic_comment_info',
          [Row(entry=1, name=set_text(3300001, '路過的人'), avatar=3011, frame=10000, level=15, hero=3011,
               content=set_text(3300101, '他把午餐分給我一半。好人。'))])
