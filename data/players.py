"""The player himself: levels, privileges, heads, frames."""
from rows import *
from people import HEROES

LEVELS = 100


def need(level):
    """A new player rises to 10 within the first hour, to 30 within a week; later levels take days."""
    if level == LEVELS:
        return 0
    return nice(20 + 4.5 * level ** 1.9 + (max(0, level - 30) * 9) ** 1.75)


def hero_cap(level):
    return 3 if level == 1 else 5 if level <= 5 else 10 if level <= 8 else min(100, level + 2) if level < 98 else 100


def power(level):
    """From a first line-up of 1140 to a finished one of 1586437."""
    return round(1140 * (1586437 / 1140) ** (((level - 1) / 99) ** 0.72))


def levels():
    for level in range(1, LEVELS + 1):
        top = level == LEVELS
        score = 0 if level < 45 else round(40 + (level - 60) * 1.5)
        coins = 0 if level < 45 else round(313 + (level - 60) * 10)
        energy = 5 if level <= 7 else 0 if top else min(30, 10 + (level - 8) // 5)
        yield level, need(level), energy, 0, hero_cap(level), [0], [0, 0], power(level), score, score // 2, coins, coins // 2


def steps(*values):
    """A value for each VIP level from 0 to 16; the last one goes on."""
    return [str(v) for v in (list(values) + [values[-1]] * 17)[:17]]


SAME = lambda v: steps(v)
OPEN = lambda level: steps(*([0] * level + [1]))
MALL = 13       # goods of the mall, each with its daily limit


def mall(vip):
    """[goods, how many a day] in the order of the goods; 0 is no limit."""
    most = [200, 10, 10, 10, 5, 5, 2, 5, 5, 2, 3, 3, 1]
    return array([[entry + 1, count if not entry else count + vip * max(1, count // 5)] for entry, count in enumerate(most)])


PRIVILEGES = [
    # entry, what it is, a value for each VIP level, the line in the list (none: not listed)
    (1000, '升級所需經驗', steps(0, 60, 300, 500, 1000, 3000, 5000, 6000, 10000, 15000, 21000, 30000, 40000, 55000, 90000, 140000, 200000), ''),
    (1010, '特權說明頁', SAME(20000), ''),
    (1020, '每日購買體力', steps(5, 6, 7, 8, 9, 10, 12, 14, 16, 18, 20, 22, 24, 26, 28, 30, 32), '每天可以多買幾次體力'),
    (1030, '技能點恢復秒數', steps(600, 600, 600, 60, 60, 60, 60, 60, 60, 5), ''),
    (1040, '技能點上限', SAME(20), ''),
    (1050, '試煉冷卻', steps(*(['600,600,600,600'] * 4 + ['0,0,0,0'])), ''),
    (1060, '每日點石成金', steps(5, 7, 9, 12, 15, 18, 21, 24, 27, 30, 35, 40, 45, 50, 100, 150, 200), '點石成金每天可以多點幾次'),
    (1070, '點金一倍', SAME(80), ''),
    (1080, '點金兩倍', SAME(13), ''),
    (1090, '點金三倍', SAME(4), ''),
    (1100, '點金五倍', SAME(2), ''),
    (1120, '等級禮包', [str(720000 + 10 * v) for v in range(17)], ''),
    (1130, '試煉殿快速通過', steps(0, 1, 1, 2, 2, 3), ''),
    (1140, '商店換貨次數', steps(2, 4, 6, 8, 10, 12, 14, 16, 18, 20, 25, 30, 35, 40, 50, 60, 80), '商店每天可以多換幾次貨'),
    (1170, '競技場加買次數', steps(2, 3, 4, 5, 6, 8, 10, 12, 14, 16, 18, 20), '競技場每天可以多買幾次挑戰'),
    (1180, '試煉一鍵通關', OPEN(0), ''),
    (1190, '千燈塔次數', steps(2, 3, 4, 5, 6, 7, 8, 9, 10), '千燈塔每天可以多爬幾次'),
    (1200, '公會特訓加買次數', steps(1, 1, 2, 2, 3, 3, 4, 5), '公會特訓每天可以多打幾次'),
    (1210, '懸賞連續換榜', OPEN(4), '懸賞榜可以連續換榜'),
    (1220, '每日資源加買次數', steps(1, 1, 2, 2, 3, 3, 4, 4, 5), '每日資源可以多打幾次'),
    (1230, '秘境加買挑戰券', steps(3, 4, 5, 6, 8, 10, 12, 14, 16, 18, 20), '秘境每天可以多買幾張挑戰券'),
    (1240, '無盡塔加買重置', steps(0, 0, 1, 1, 1, 2, 2, 2, 3), '無盡塔每天可以多重置幾次'),
    (1250, '搖鑽石次數', steps(1, 1, 2, 2, 3, 3, 4, 4, 5, 5, 6, 6, 7, 7, 8, 9), ''),
    (1260, '建立公會', OPEN(1), '可以建立公會'),
    (1270, '雜貨每日限購', [mall(v) for v in range(17)], '雜貨每天可以多買幾樣'),
    (1280, '專屬禮包', [array([720000 + 10 * v, 28 + 60 * v, 280 + 600 * v]) for v in range(17)], '專屬禮包，只賣一次'),
    (1290, '每週禮包', [array([730000 + 10 * v, 18 + 20 * v, 90 + 100 * v]) for v in range(17)], '每週禮包，每週一份'),
    (1300, '神秘招募', OPEN(8), '開放神秘招募'),
    (1310, '每日購買活力', steps(3, 4, 5, 6, 7, 8, 10, 12, 14, 16, 18, 20), '每天可以多買幾次活力'),
    (1330, '覺醒寶盒次數', steps(100, 120, 140, 160, 200, 240, 280, 320, 400, 480, 560, 640, 720, 800, 900, 1000, 1200), '每天可以多開幾個覺醒寶盒'),
    (1340, '結伴同行加買次數', steps(1, 1, 2, 2, 3, 3, 4, 5), '結伴同行每天可以多走幾趟'),
    (1360, '競技場連續挑戰', OPEN(0), ''),
    (1370, '每日資源快速通過', OPEN(0), ''),
    (1400, '自動探索', OPEN(3), '秘境可以自動探索'),
    (1430, '遠征獎勵加成', steps(0, 5, 10, 15, 20, 25, 30, 35, 40, 45, 50, 55, 60, 70, 80, 90, 100), '遺跡遠征帶回更多'),
    (1450, '巔峰賽加買次數', steps(1, 1, 2, 2, 3, 3, 4, 4, 5), '巔峰賽每天可以多打幾場'),
    (1460, '地城重置獎勵', steps(60, 60, 65, 65, 70, 70, 75, 75, 80, 80, 85, 85, 90, 90, 95, 95, 100), '冷灶地城重置時領回更多'),
    (1490, '觀星次數', steps(20, 25, 30, 35, 40, 50, 60, 70, 80, 90, 100, 120, 140, 160, 180, 200), '斗翁可以多看幾次星星'),
    (1500, '觀星點亮次數', steps(1, 2, 3, 4, 5, 6, 8, 10, 12, 14, 16, 18, 20), ''),
    (1520, '晨燈召喚次數', steps(50, 60, 70, 80, 100, 120, 140, 160, 200, 240, 280, 320, 360, 400, 500), '每天可以多召喚幾次'),
    (1521, '聯戰加買次數', SAME(9), ''),
]

FRAMES = [(10000, 0, '木頭框', '旅團發的，人人有一個。'), (101, 200164, '紙燈框', '晴城的紙燈，風大時請扶好。'), (103, 200166, '荷葉框', '呱爺同意借出一片。'),
          (104, 200167, '雪花框', '六個角都數過了。'), (107, 200170, '齒輪框', '滴答每天上一次油。'), (109, 200172, '浪花框', '擦不乾，就是這樣。'),
          (111, 200175, '狐火框', '不燙。九璃保證。'), (113, 200179, '龍鱗框', '龍自己掉的，沒有拔。'), (115, 200184, '晨光框', '晨燈升起的那一秒。')]


def build():
    table('player_levelup', 'level need_exp recovery_energy recovery_power hero_max_level notice_name notice_function assistant_recommend_ability '
          'final_battle_winner_score_base final_battle_loser_score_base final_battler_winner_coin_base final_battler_loser_coin_base', levels())
    say(20000, '等級越高，每天能做的事越多。等級只會上升，不會下降。')
    rows = []
    for order, (entry, name, values, line) in enumerate(PRIVILEGES):
        rows.append((entry, name, values, say(20600000 + entry, line) if line else 0, int(bool(line)), order + 1, 0))
    table('vip_info', 'entry func_name vip des is_show sort emphasis', rows)
    for v in range(17):
        drop(720000 + 10 * v, (452, 1 + v), (20, 300 * (v + 1)), (104, 5 + 2 * v), (700, 5 * (v + 1)))
        drop(730000 + 10 * v, (2, 60), (1, 80000 * (v + 1)), (410, 2 + v), (25, 1 + v // 4))
    heads = [(entry, say(20700000 + entry, name), say(20710000 + entry, '和%s一起旅行的證明。' % name), 1, int(entry != 3011), entry)
             for entry, name, *_ in sorted(HEROES)]
    heads.append((10000, say(20700001, '旅團徽章'), say(20710001, '剛加入旅團的人都戴這個。'), 2, 0, 1))
    table('avatar_info', 'entry name description catalog way icon', heads)
    rows = []
    for k, (entry, item, name, text) in enumerate(FRAMES):
        values = [0.0] * 3 if not item else [8000.0, 900.0, 1200.0] if k < 6 else [2400.0, 270.0, 360.0]
        rows.append((entry, entry, say(20720000 + entry, name), item, say(20730000 + entry, text), 0, [1001, 2001, 3001] if item else [0, 0, 0], values))
    table('frame_info', 'entry icon name active_item description long attr_class attr_value', rows)
    table('title_info', 'level exp name star icon gift exp_reduce attr_class attr_value', [(0, 100, 22011, 1, 0, 340001, 0, [2003, 0], [0.0, 0.0])])
    drop(340001, (3, 10))
    table('channel_info', 'entry name flag', [(1, say(20740001, '旅團直營'), 'kofra_HOME')])
    table('topic_comment_info', 'entry name avatar frame level hero content',
          [(1, say(3300001, '路過的人'), 3011, 10000, 15, 3011, say(3300101, '他把午餐分給我一半。好人。'))])
