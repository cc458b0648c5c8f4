"""The guild: jobs, levels, the characters of its town, research, and its boss."""
from attributes import *
from rows import *

# By job: text of its name, how many members can have it, the rights 1 to 12
RIGHTS = {1: (20401, 1, [1] * 12),
          2: (20402, 2, [1] * 7 + [0] * 3 + [1] * 2),
          3: (20403, 99, [1] * 2 + [0] * 10),
          4: (20404, 99, [1] + [0] * 11)}
LEVEL_EXP = [600, 1300, 1900, 2600, 3400, 4200, 5000, 5800, 7500, 9200, 11000, 12800, 14800, 16800, 18900, 21000, 23300,
             25600, 28000, 30400, 34900, 38800, 42700, 46500, 50400, 54300, 62000, 69800, 77500, 85300, 93000, 100800,
             108500, 116300, 124000, 131800, 139500, 147300, 155000, 162800]


def levels():
    for level, exp in enumerate(LEVEL_EXP, 1):
        members = min(45, 24 + level)
        boxes = [first + step * min(level, 21) for first, step in ((240, 10), (620, 20), (920, 30), (1170, 30))]
        drops = [390000 + 10 * level + n for n in range(1, 5)]
        for n, d in enumerate(drops):
            drop(d, ('21公會幣', 30 * (n + 1) + 2 * level), ('3鑽石', 10 * (n + 1)),
                 ('1金幣', 10000 * (n + 1) + 1000 * level), *([('31歌譜殘頁', 5 + level)] if n > 1 else []))
        yield Row(level=level, exp=exp, max_member=members, max_vice_president=2, redpacket_num=min(40, 19 + level),
                  redpacket_value_scale=round(.9 + .1 * level, 1),
                  donate_progress_award=as_json([[a, b] for a, b in zip(boxes, drops)]))


# Research: id, text of its name, attribute, value of each level
RESEARCH = [(1, 20301, ATTACK, 50),
            (2, 20302, DEFENCE, 25),
            (3, 20303, HEALTH, 280),
            (4, 20304, CRIT, .01),
            (5, 20305, BLOCK, .01),
            (6, 20306, ANTI_CRIT, .01),
            (7, 20307, ANTI_BLOCK, .01)]


def keepers():
    for keeper in read_list('guild_keepers'):
        lines = [pair.split(':') for pair in keeper.lines.split(' ')] if keeper.lines else []
        talk = [[int(state), [int(text) for text in texts.split(',')]] for state, texts in lines]
        yield Row(entry=keeper.id, effect='effect_guildnpc_' + keeper.figure, npc_scale=100, hero_icon=str(keeper.head),
                  npc_pos_x=keeper.place[0], npc_pos_y=keeper.place[1], title_offset=as_json(keeper.bubble),
                  respond_size=as_json(keeper.touch), respond_offset=as_json(keeper['from']), fuc=keeper.function,
                  z_order=keeper.depth, dialog=as_json(talk or [[0, 0]]), action=keeper.speaking)


def research():
    """Ninety levels for the first six. Guilds end at level 40, so the last ones can't be reached."""
    number = 0
    for entry, *_ in RESEARCH:
        for level in range(1, 91 if entry < 7 else 21):
            number += 1
            if entry > 3:
                first, later = min(level, 20), max(0, level - 20)
                money = rounded(400 * 1.2834 ** first * 1.04 ** later)
                coins = rounded(180 * 1.197 ** first * 1.03 ** later)
                need = 5 + 2 * level
            elif level < 25:
                money, coins, need = (50, 25, 1) if level <= 10 else (80, 37, 2) if level <= 19 else (100, 50, 3)
            else:
                money, coins = rounded(100 * 1.1 ** (level - 24)), rounded(50 * 1.075 ** (level - 24))
                need = 4 + (level - 25) * 36 // 65
            if (entry, level) == (7, 20):           # the last level of the last research
                money, coins, need = 58800, 6535, 45
            yield Row(id=number, entry=entry, level=level, cost_guild_money=money, cost_player_coin=coins,
                      need_guild_level=need)


# The slots of a prize pool: how many times the smallest prize each holds
SHAPE = [16] + [8] * 3 + [4] * 6 + [2] * 10 + [1] * 30


def prize_pools():
    """Pools 1 to 8 are for whoever kills the boss, the others for each quarter of its health in each lesson."""
    number = 0
    for pool in range(1, 161):
        worth = 20000 * (pool + 1) if pool < 9 else rounded(40000 * (12 ** ((pool - 9) / 151)))
        for slot, times in enumerate(SHAPE):
            number += 1
            item, amount = (1, worth * times)
            if pool > 8 and slot % 5 == 3:                       # every fifth slot has another item than gold
                item, amount = [(31, 5), (20, 10), (21, 8), (102, 4)][slot // 5 % 4]
                amount = rounded(amount * times * (1 + pool / 80))
            if pool == 160 and slot == 49:
                item, amount = 1, 480000
            yield Row(entry=number, pool=pool, item=item, amount=amount, idx=slot + 1, effect=int(times >= 8))


def boss_lessons():
    """The lessons of the guild's boss, with their prizes."""
    best = {}       # the largest amount of each item in a pool, which players see before they open it
    for row in prize_pools():
        best[row.pool, row.item] = max(row.amount, best.get((row.pool, row.item), 0))
    for s, lesson in enumerate(read_list('guild_lessons'), 1):
        quarters, clear = [4 * s + 5 + n for n in range(4)], 470290 + 100 * s
        for pool in quarters:
            drop(pool, *[(item, amount) for (of, item), amount in best.items() if of == pool])
        random_drop(clear, (1.0, [(10, '21公會幣', 60 + 5 * s)]), (1.0, [(10, '33歌譜', 1 + s // 10)]),
                    (1.0, [(10, '1金幣', 50000 + 10000 * s)]), (1.0, [(10, '3鑽石', 20)]),
                    *([(1 / 3, [(10, '37總譜', 1)])] if s >= 14 else []))
        yield Row(stage=s, name=set_text(31021 + 10 * min(s, 28), lesson.name), npc_group=50020 + 10 * s,
                  progress_award=as_json([[25 * n, pool] for n, pool in enumerate(quarters, 1)]), clear_award=clear,
                  fight_award_limit=44 + 4 * s, fight_damage_limit=lesson.damage, time=180,
                  guild_exp=1010 + 30 * (min(s, 18) - 1), guild_money=lesson.money, max_level=min(100, 40 + 10 * s),
                  kill_award_pool=1 + (s - 1) * 8 // 38)


def build():
    table('guild_job_info',
          [Row(job=job, name=name, power=as_json([[k + 1, v] for k, v in enumerate(rights)]), max_num=most)
           for job, (name, most, rights) in RIGHTS.items()])
    table('guild_level_info', levels())
    badges = [(0, 0, 0), (200, 6, 1), (500, 8, 2), (1000, 10, 3), (2000, 10, 3), (3000, 10, 3)]
    table('guild_badge_info',
          [Row(entry=k + 1, cost=cost, vip_limit=vip, member_add=add, pre_entry=k, item_entry=51000 + k,
               award=drop(393000 + k, ('21公會幣', 100 + 200 * k), ('3鑽石', 20 + 50 * k)) if k else 303000, icon=k + 1,
               des=20501 + k, display_level=k) for k, (cost, vip, add) in enumerate(badges)])
    table('guild_donate_info', read_list('guild_donate_info'))
    drop(391000, '21公會幣×20, 1金幣×10000')
    table('guild_exchange_info',
          [Row(talent=2, stone_get=5, give_limit=1, drop=391000, consume_times=1),
           Row(talent=3, stone_get=3, give_limit=1, drop=391000, consume_times=1)])
    table('guild_log', [Row(entry=k + 1, body=37011 + 10 * k) for k in range(6)])
    table('guild_main_bg', read_list('guild_main_bg'))
    table('guild_npc_info', keepers())
    drop(392001, '21公會幣×200')
    drop(392002, '21公會幣×1000, 452邀請函×1')
    table('guild_red_packets_info', read_list('guild_red_packets_info'))
    table('guild_tech_info',
          [Row(entry=e, name=name, attr_class=[kind], attr_value=[value], icon=1000 + e)
           for e, name, kind, value in RESEARCH])
    table('guild_tech_levelup', research())
    drop(442002, '21公會幣×10, 31歌譜殘頁×10')     # for each fight against the boss
    drop(442004, '21公會幣×30, 1金幣×20000')       # for three fights in a day, in an older version
    table('gve_info', boss_lessons())
    table('gve_pool_info', prize_pools())
