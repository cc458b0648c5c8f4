"""The guild: jobs, levels, the town and its keepers, research, and the lion that everybody may hit."""
from rows import *

RIGHTS = {1: (20401, 1, [1] * 12), 2: (20402, 2, [1] * 7 + [0] * 3 + [1] * 2), 3: (20403, 99, [1] * 2 + [0] * 10), 4: (20404, 99, [1] + [0] * 11)}
LEVEL_EXP = [600, 1300, 1900, 2600, 3400, 4200, 5000, 5800, 7500, 9200, 11000, 12800, 14800, 16800, 18900, 21000, 23300, 25600, 28000, 30400, 34900, 38800, 42700, 46500, 50400, 54300, 62000, 69800, 77500,
             85300, 93000, 100800, 108500, 116300, 124000, 131800, 139500, 147300, 155000, 162800]


def levels():
    for level, exp in enumerate(LEVEL_EXP, 1):
        members = min(45, 24 + level)
        boxes = [first + step * min(level, 21) for first, step in ((240, 10), (620, 20), (920, 30), (1170, 30))]
        drops = [390000 + 10 * level + n for n in range(1, 5)]
        for n, d in enumerate(drops):
            drop(d, (21, 30 * (n + 1) + 2 * level), (3, 10 * (n + 1)), (1, 10000 * (n + 1) + 1000 * level), *([(31, 5 + level)] if n > 1 else []))
        yield level, exp, members, 2, min(40, 19 + level), round(.9 + .1 * level, 1), array([[a, b] for a, b in zip(boxes, drops)])


KEEPERS = [
    # entry, figure's animation, head, place, bubble, touch area and its offset, function, depth, lines by state, what he does while he speaks
    (1, 'instance', 1, (284, 286), (9, -15), (140, 248), (0, 0), 703, 500, {0: [33000, 33001, 33002], 1: [33003], 2: [33004]}, 'idle'),
    (2, 'hall', 3, (1368, 269), (-41, -15), (185, 210), (0, 0), 700, 501, {0: [33010, 33011, 33012], 1: [33013]}, 'idle'),
    (3, 'tech', 4, (1298, -64), (-141, -15), (470, 334), (0, 0), 701, 503, {0: [33020, 33021], 1: [33023], 2: [33024]}, 'idle'),
    (4, 'war', 3, (560, 262), (9, -15), (140, 210), (0, 0), 702, 501, {0: [33080, 33081, 33082]}, 'idle'),
    (5, 'shop', 6, (1179, 258), (16, 19), (190, 220), (0, 55), 306, 500, {0: [33040, 33041, 33042]}, 'idle'),
    (6, 'exchange', 7, (1722, 120), (22, -15), (94, 225), (0, 0), 706, 502, {0: [33050, 33051], 1: [33053], 2: [33054]}, 'idle'),
    (7, 'redpacket', 8, (938, 207), (9, -15), (104, 231), (0, 0), 705, 503, {0: [33060, 33061, 33062], 1: [33063], 2: [33064]}, 'special1'),
    (8, 'sit1', 0, (528, -64), (0, 0), (520, 317), (0, 0), 0, 500, {}, 'idle'),
    (9, 'stand1', 2, (1909, 290), (0, 0), (115, 170), (0, 0), 1003, 500, {0: [33070, 33071, 33072]}, 'idle'),
]
RESEARCH = [(1, 20301, 2001, 50.0), (2, 20302, 3001, 25.0), (3, 20303, 1001, 280.0), (4, 20304, 20001, .01), (5, 20305, 23001, .01), (6, 20306, 21001, .01), (7, 20307, 24001, .01)]


def research():
    """Ninety levels for the first six arts; what needs a guild above level 40 stays a dream."""
    number = 0
    for entry, *_ in RESEARCH:
        for level in range(1, 91 if entry < 7 else 21):
            number += 1
            if entry > 3:
                money, coins, need = nice(400 * 1.2834 ** min(level, 20) * 1.04 ** max(0, level - 20)), nice(180 * 1.197 ** min(level, 20) * 1.03 ** max(0, level - 20)), 5 + 2 * level
            elif level < 25:
                money, coins, need = (50, 25, 1) if level <= 10 else (80, 37, 2) if level <= 19 else (100, 50, 3)
            else:
                money, coins, need = nice(100 * 1.1 ** (level - 24)), nice(50 * 1.075 ** (level - 24)), 4 + (level - 25) * 36 // 65
            yield (number, entry, level) + ((58800, 6535, 45) if (entry, level) == (7, 20) else (money, coins, need))


DAMAGE = [25310, 39440, 58340, 87150, 114460, 150200, 227480, 291200, 384600, 483210, 587320, 725090, 862650, 1034220, 1279530, 1535480, 1746470, 1985640, 2348350, 2959780, 3571210, 4182640, 4794070, 5405500, 6016930,
          6628360, 7239790, 7851220, 8514287, 9233353, 10013147, 10858798, 11775868, 12770388, 13848899, 15018495, 16286868, 17662360]
MONEY = [620, 640, 660, 680, 700, 710, 730, 750, 770, 790, 810, 820, 840, 860, 880, 900, 920, 930] + [930] * 10 + [1000] * 10
LESSONS = ['第一課・站穩', '第二課・敲門', '第三課・用力', '第四課・再用力', '第五課・休息', '第六課・一起來', '第七課・別怕痛', '第八課・換手', '第九課・前排', '第十課・後排', '第十一課・燒起來', '第十二課・凍起來', '第十三課・慢慢來',
           '第十四課・快一點', '第十五課・數到三', '第十六課・喝口水', '第十七課・閉眼睛', '第十八課・張開眼睛', '第十九課・聽腳步', '第二十課・月光下', '第二十一課・下雨天', '第二十二課・大風天', '第二十三課・橋上', '第二十四課・橋下', '第二十五課・滾石球',
           '第二十六課・接石球', '第二十七課・獅子吼', '第二十八課・背著走', '第二十九課・踮腳尖', '第三十課・憋住氣', '第三十一課・一起喊', '第三十二課・別回頭', '第三十三課・讓一讓', '第三十四課・撐住門',
           '第三十五課・搬石頭', '第三十六課・聽雷聲', '第三十七課・不眨眼', '最後一課・叫醒石頭']
# What a pool holds, by the shape of the first: one slot of the best, three of half, and so on
SHAPE = [16] + [8] * 3 + [4] * 6 + [2] * 10 + [1] * 30


def pools():
    """The first eight are for the last blow, the others for the quarters of each lesson."""
    number = 0
    for pool in range(1, 161):
        worth = 20000 * (pool + 1) if pool < 9 else nice(40000 * (12 ** ((pool - 9) / 151)))
        for slot, times in enumerate(SHAPE):
            number += 1
            item, amount = (1, worth * times)
            if pool > 8 and slot % 5 == 3:                       # every fifth slot holds something else
                item, amount = [(31, 5), (20, 10), (21, 8), (102, 4)][slot // 5 % 4]
                amount = nice(amount * times * (1 + pool / 80))
            if pool == 160 and slot == 49:
                item, amount = 1, 480000
            yield number, pool, item, amount, slot + 1, int(times >= 8)


def instance():
    best = {}                                                                # of each thing in a pool: shown before it is opened
    for _, pool, item, amount, *_ in pools():
        best[pool, item] = max(amount, best.get((pool, item), 0))
    for s in range(1, 39):
        pool = [4 * s + 5 + n for n in range(4)]
        for p in pool:
            drop(p, *[(item, amount) for (of, item), amount in best.items() if of == p])
        clear = 470290 + 100 * s
        always = [(21, 60 + 5 * s), (33, 1 + s // 10), (1, 50000 + 10000 * s), (3, 20)]
        lots(clear, *[(1.0, [(10, *prize)]) for prize in always], *([(1 / 3, [(10, 37, 1)])] if s >= 14 else []))
        name = 31021 + 10 * s
        say(name, LESSONS[s - 1])
        yield (s, name, 50020 + 10 * s, array([[25 * (n + 1), p] for n, p in enumerate(pool)]), clear, 44 + 4 * s, DAMAGE[s - 1], 180,
               1010 + 30 * (min(s, 18) - 1), MONEY[s - 1], min(100, 40 + 10 * s), 1 + (s - 1) * 8 // 38)


def build():
    table('guild_job_info', 'job name power max_num', [(job, name, array([[k + 1, v] for k, v in enumerate(rights)]), most) for job, (name, most, rights) in RIGHTS.items()])
    table('guild_level_info', 'level exp max_member max_vice_president redpacket_num redpacket_value_scale donate_progress_award', levels())
    badges = [(0, 0, 0), (200, 6, 1), (500, 8, 2), (1000, 10, 3), (2000, 10, 3), (3000, 10, 3)]
    table('guild_badge_info', 'entry cost vip_limit member_add pre_entry item_entry award icon des display_level',
          [(k + 1, cost, vip, add, k, 51000 + k, drop(393000 + k, (21, 100 + 200 * k), (3, 20 + 50 * k)) if k else 303000, k + 1, 20501 + k, k) for k, (cost, vip, add) in enumerate(badges)])
    table('guild_donate_info', 'class cost_item cost_value guild_exp guild_money donate_progress guild_coin', [(1, 1, 30000, 10, 10, 10, 30), (2, 3, 30, 30, 15, 30, 100), (3, 3, 200, 50, 20, 50, 300)])
    drop(391000, (21, 20), (1, 10000))
    table('guild_exchange_info', 'talent stone_get give_limit drop consume_times', [(2, 5, 1, 391000, 1), (3, 3, 1, 391000, 1)])
    table('guild_log', 'entry body', [(k + 1, 37011 + 10 * k) for k in range(6)])
    table('guild_main_bg', 'entry img zorder ratioX ratioY', [(2, 'guild_desk_1', 2, 1.0, 0.0), (3, 'guild_counter', 2, 1.0, 0.0), (4, 'guild_stage', 1, 1.0, 0.0), (5, 'guild_counter_1', 501, 1.0, 0.0)])
    table('guild_npc_info', 'entry effect npc_scale hero_icon npc_pos_x npc_pos_y title_offset respond_size respond_offset fuc z_order dialog action',
          [(entry, 'effect_guildnpc_' + figure, 100, str(head), x, y, array(list(bubble)), array(list(size)), array(list(offset)), function, depth,
            array([[state, ids] for state, ids in lines.items()]) if lines else '[[0,0]]', action) for entry, figure, head, (x, y), bubble, size, offset, function, depth, lines, action in KEEPERS])
    drop(392001, (21, 200))
    drop(392002, (21, 1000), (452, 1))
    table('guild_red_packets_info', 'id class index name guild_level cost giver_drop red_packet_type red_packet_num red_packet_value',
          [(1, 1, 1, 32001, 1, 0, 0, 1, 0, 1000000), (2, 1, 2, 32011, 4, 0, 0, 3, 0, 500), (3, 1, 3, 32021, 7, 0, 0, 21, 0, 1000), (4, 2, 1, 32031, 1, 200, 392001, 3, 5, 50), (5, 2, 2, 32041, 1, 1000, 392002, 3, 10, 200)])
    table('guild_tech_info', 'entry name attr_class attr_value icon', [(e, name, [kind], [value], 1000 + e) for e, name, kind, value in RESEARCH])
    table('guild_tech_levelup', 'id entry level cost_guild_money cost_player_coin need_guild_level', research())
    drop(442002, (21, 10), (31, 10))                                        # comes with each fight against him
    drop(442004, (21, 30), (1, 20000))                                      # for three fights in a day, as it was before there were lessons
    table('gve_info', 'stage name npc_group progress_award clear_award fight_award_limit fight_damage_limit time guild_exp guild_money max_level kill_award_pool', instance())
    table('gve_pool_info', 'entry pool item amount idx effect', pools())
