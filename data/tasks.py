"""What there is to do every day, once in a life, and in the first fourteen days."""
from rows import *

EVERY_DAY, ONCE, SPECIAL = 1, 0, 2

DAILY = [
    # what counts, how often, name, what to do, where, from which level, experience, prizes
    ('LOGIN', 1, '早安', '今天來過旅團', '0', 1, 10, [(1, 10000), (3, 10)]),
    ('STAGE', 5, '走一段路', '通過旅途關卡5次', 'jumpToLevel', 1, 20, [(1, 20000), (102, 2)]),
    ('HERO_LEVEL_UP', 3, '多喝幾瓶', '讓魔導士升級3次', 'jumpToHero', 1, 15, [(102, 3)]),
    ('RECRUIT', 1, '街口招呼', '召喚魔導士1次', 'jumpToTavern', 1, 20, [(451, 1), (3, 10)]),
    ('EQUIP_STRONG', 3, '敲敲打打', '強化裝備3次', 'jumpToHero', 4, 20, [(1, 20000), (10200, 1)]),
    ('SEND_ENERGY', 3, '分一半給你', '送體力給3位朋友', 'jumpToFriendSend', 6, 15, [(2, 15)]),
    ('POINT_GOLD', 1, '點石成金', '點石成金1次', 'jumpToPointGold', 8, 15, [(1, 30000)]),
    ('ARENA', 3, '比劃比劃', '在競技場挑戰3次', 'jumpToArena', 10, 30, [(10, 60), (3, 10)]),
    ('DONATE', 1, '添一點油', '公會捐獻1次', 'fun_700', 11, 20, [(21, 50)]),
    ('ELITE', 3, '借過，夢裡', '通過夢境關卡3次', 'jumpToLevel', 13, 30, [(451, 1), (20, 30)]),
    ('RESOURCE', 2, '缺什麼打什麼', '完成每日資源2次', 'fun_905', 23, 25, [(103, 1), (1, 20000)]),
    ('TRIALS', 2, '數錢與熬藥', '完成試煉2次', 'fun_549', 18, 25, [(20, 40)]),
    ('EXPLORE', 5, '沒走過的路', '探索秘境5次', 'jumpToExplore', 22, 30, [(7, 10), (3, 10)]),
    ('PAGODA', 5, '上樓', '通過千燈塔5層', 'jumpToPagoda', 25, 40, [(11, 60), (3, 10)]),
    ('TRANSPORT', 1, '老本行', '護送燈油1次', 'fun_651', 26, 30, [(450, 5)]),
    ('ROB_HOLY', 2, '拼拼湊湊', '奪寶2次', 'jumpToRobHoly', 32, 30, [(9999, 2)]),
]
FOR_LIFE = [
    # what counts, the four targets, name, what to do, where, what the first one pays: three times as much each time
    ('PLAYER_LEVEL', (10, 20, 35, 50), '團長的腳程', '團長達到%d級', '0', (3, 50)),
    ('STAGE_ENTRY', (11070, 14060, 16100, 19070), '地圖的邊', '通過旅途%s', 'jumpToLevel', (3, 30)),
    ('HERO_NUMBER', (6, 12, 20, 30), '一張大桌子', '旅團有%d位魔導士', 'jumpToTavern', (451, 3)),
    ('HERO_UPGRADE', (5, 20, 60, 150), '踩著石頭往上', '魔導士進階%d次', 'jumpToHero', (20, 60)),
    ('STAR_UP', (3, 15, 40, 100), '廚房的星空', '點亮星座%d次', 'jumpToHero', (105000, 2)),
    ('ARENA', (10, 50, 200, 600), '熟面孔', '在競技場挑戰%d次', 'jumpToArena', (10, 200)),
    ('PAGODA', (20, 60, 150, 300), '樓梯真長', '通過千燈塔%d層', 'jumpToPagoda', (11, 200)),
    ('TOWER', (20, 60, 150, 400), '熱氣往上跑', '通過無盡塔%d層', 'fun_940', (40, 2)),
    ('POWER', (10000, 50000, 200000, 800000), '越來越可靠', '戰力達到%d', 'jumpToHero', (3, 40)),
    ('DONATE', (5, 30, 100, 300), '一盞燈的油', '公會捐獻%d次', 'fun_700', (21, 150)),
    ('RECRUIT', (10, 50, 200, 600), '聲音傳得很遠', '召喚%d次', 'jumpToTavern', (451, 2)),
]
STAGE_NAMES = {11070: '2-7', 14060: '5-6', 16100: '7-10', 19070: '10-7'}

TASK = 'entry name icon class require_type progress arg where extra sort child parent drops player_xp score player_level vip_level valid des parent_task week zone'


# The function whose picture a task bears, by the place where it is done
PICTURES = {'0': 465, 'jumpToLevel': 400, 'jumpToHero': 1, 'jumpToTavern': 11, 'jumpToFriendSend': 13, 'jumpToPointGold': 450, 'jumpToArena': 500, 'jumpToExplore': 501,
            'jumpToRobHoly': 502, 'jumpToPagoda': 504, 'jumpToGuildGve': 703}


def picture(where):
    return int(where[4:]) if where.startswith('fun_') else PICTURES[where]


def given(where):
    """What leads to a function without a screen isn't asked of anybody."""
    return int(where == '0' or picture(where) in DOORS)


def opens(kind, where):
    """The player's level from which a task for life can be worked at."""
    function = N['FUNCTION_HERO_STAR_UP'] if kind == 'STAR_UP' else picture(where)
    return 1 if where == '0' else dict(zip(column('function', 'entry'), column('function', 'player_level')))[function]


# What a new function brings along: the first step's price, for whom reaches its level
WELCOME = [('FUNCTION_ANGLE', '小亮亮來了', [(SPARK, 2371001, 1), (200131, 30), (2307, 25), (200132, 8)]), ('FUNCTION_DRAGON_SOUL', '老燈龍聞到了', [(212001, 65), (212002, 5)]),
           ('FUNCTION_DRAGON_CRYSTAL', '第一片龍鱗', [(210001, 40), (213001, 100)])]


def tasks():
    for k, (kind, times, name, text, where, level, experience, prizes) in enumerate(DAILY):
        entry = k + 1
        yield (entry, say(20200000 + entry * 10, name), picture(where), EVERY_DAY, N['TASK_' + kind], times, [0, 0, 0], where, int(kind == 'STAGE') or 2 * int(kind == 'ELITE'), k + 1, 0, 0,
               drop(451000 + entry, *prizes), experience, '[[1,10]]', level, 0, given(where), say(20200001 + entry * 10, text), 0, 0, '')
    for k, (kind, targets, name, text, where, (item, amount)) in enumerate(FOR_LIFE):
        first = 1001 + k * 10
        for n, target in enumerate(targets):
            entry = first + n
            goal = text % (STAGE_NAMES[target] if kind == 'STAGE_ENTRY' else target)
            yield (entry, say(20200000 + entry * 10, name + '・' + '一二三四'[n]), picture(where), ONCE, N['TASK_' + kind], 1 if kind == 'STAGE_ENTRY' else target,
                   [target if kind == 'STAGE_ENTRY' else 0, 0, 0], where, int(kind == 'STAGE_ENTRY'), 100 + k * 10 + n, entry + 1 if n < 3 else 0, entry - 1 if n else 0,
                   drop(1020000 + entry, (item, nice(amount * 2.2 ** n)), (1, 20000 * 3 ** n)), 0, '', opens(kind, where), 0, given(where), say(20200001 + entry * 10, goal), 0, 0, '')
    levels = dict(zip(column('function', 'entry'), column('function', 'player_level')))
    for k, (name, title, prizes) in enumerate(WELCOME):
        entry, level = 1501 + k, levels[N[name]]
        yield (entry, say(20200000 + entry * 10, title), N[name], ONCE, N['TASK_PLAYER_LEVEL'], level, [0, 0, 0], '0', 0, 290 + k, 0, 0, drop(1020000 + entry, *prizes), 0, '', level, 0, int(N[name] in DOORS),
               say(20200001 + entry * 10, '團長達到%d級' % level), 0, 0, '')
    # Two that a new function brings along, and the cook's own, which stand apart
    yield (1618, say(20216180, '翻開圖鑑'), picture('jumpToTavern'), ONCE, N['TASK_HERO_NUMBER'], 5, [0, 0, 0], 'jumpToTavern', 0, 300, 0, 0,
           drop(1021618, (451, 2), (3, 30)), 0, '', 9, 0, 1, say(20216181, '旅團有5位魔導士'), 0, 0, '')
    yield (1627, say(20216270, '煥然一新'), picture('jumpToHero'), ONCE, N['TASK_HERO_UPGRADE'], 30, [0, 0, 0], 'jumpToHero', 0, 301, 0, 0,
           drop(1021627, (18, 200), (3, 50)), 0, '', 20, 0, 1, say(20216271, '魔導士進階30次'), 0, 0, '')
    # Done already when the guide shows where such things are paid
    yield (1600, say(20216000, '出門了'), picture('jumpToLevel'), ONCE, N['TASK_STAGE_ENTRY'], 1, [10010, 0, 0], 'jumpToLevel', 1, 99, 0, 0,
           drop(1021600, (451, 1), (3, 30)), 0, '', 1, 0, 1, say(20216001, '通過旅途1-1'), 0, 0, '')
    yield (1717, 9505203, 1, SPECIAL, N['TASK_STAGE'], 30, [0, 0, 0], 'jumpToLevel', 1, 400, 0, 0, drop(1021717, (200001, 2)), 0, '', 1, 0, 1, 9505203, 0, 0, '')
    yield (1719, 9505203, 1, SPECIAL, N['TASK_STAGE'], 10, [0, 0, 0], '0', 0, 401, 0, 0, 0, 0, '', 1, 0, 1, 9505203, 1717, 0, '')


# The fourteen days: a title, two tabs of things to do, and the price of the day's two offers
DAYS = [
    ('出發', '整理行李', [('STAGE', 10), ('HERO_LEVEL_UP', 5), ('RECRUIT', 2)], (451, 10), 60),
    ('鐵匠舖', '敲敲打打', [('EQUIP_STRONG', 10), ('STAGE', 15), ('POWER', 10000)], (10200, 10), 60),
    ('街口', '多喊幾聲', [('RECRUIT', 10), ('HERO_NUMBER', 8), ('STAGE', 15)], (452, 2), 200),
    ('競技場', '比劃比劃', [('ARENA', 5), ('POWER', 15000), ('HERO_LEVEL_UP', 20)], (10, 500), 80),
    ('公會', '添油', [('DONATE', 2), ('GVE', 2), ('ARENA', 8)], (21, 600), 80),
    ('夢境', '小聲一點', [('ELITE', 10), ('HERO_LEVEL_UP', 40), ('POWER', 30000)], (20, 400), 100),
    ('大餐', '吃飽再走', [('HERO_UPGRADE', 15), ('PLAYER_LEVEL', 20), ('STAGE', 20)], (20, 600), 120),
    ('試煉', '四種對手', [('TRIALS', 6), ('RESOURCE', 5), ('POWER', 60000)], (104, 20), 120),
    ('秘境', '沒走過的路', [('EXPLORE', 20), ('HERO_UPGRADE', 10), ('ARENA', 15)], (39, 400), 120),
    ('千燈塔', '上樓', [('PAGODA', 30), ('EQUIP_STRONG', 60), ('POWER', 100000)], (11, 800), 150),
    ('結伴', '三個人走', [('TEAM', 3), ('TRANSPORT', 3), ('HERO_NUMBER', 14)], (450, 60), 150),
    ('圖書館', '讀一頁', [('ELITE', 20), ('HERO_UPGRADE', 5), ('POWER', 150000)], (411, 15), 180),
    ('懸賞榜', '榜上有名', [('BOUNTY', 5), ('EXPLORE', 20), ('ARENA', 10)], (700, 40), 180),
    ('慶典', '點燈', [('PLAYER_LEVEL', 32), ('PAGODA', 10), ('POWER', 220000)], (412, 3), 300),
]
WORDS = {
    'STAGE': ('通過旅途關卡%d次', 'jumpToLevel', 1), 'HERO_LEVEL_UP': ('讓魔導士升級%d次', 'jumpToHero', 0), 'RECRUIT': ('召喚%d次', 'jumpToTavern', 0), 'EQUIP_STRONG': ('強化裝備%d次', 'jumpToHero', 0),
    'POWER': ('戰力達到%d', 'jumpToHero', 0), 'HERO_NUMBER': ('旅團有%d位魔導士', 'jumpToTavern', 0), 'ARENA': ('在競技場挑戰%d次', 'jumpToArena', 0), 'DONATE': ('公會捐獻%d次', 'fun_700', 0),
    'GVE': ('公會特訓%d次', 'jumpToGuildGve', 0), 'ELITE': ('通過夢境關卡%d次', 'jumpToLevel', 2), 'STAR_UP': ('點亮星座%d次', 'jumpToHero', 0), 'HERO_UPGRADE': ('魔導士進階%d次', 'jumpToHero', 0),
    'PLAYER_LEVEL': ('團長達到%d級', '0', 0), 'TRIALS': ('完成試煉%d次', 'fun_549', 0), 'RESOURCE': ('完成每日資源%d次', 'fun_905', 0), 'EXPLORE': ('探索秘境%d次', 'jumpToExplore', 0),
    'PAGODA': ('通過千燈塔%d層', 'jumpToPagoda', 0), 'TEAM': ('結伴同行%d次', 'fun_650', 0), 'TRANSPORT': ('護送燈油%d次', 'fun_651', 0), 'BOUNTY': ('完成懸賞%d次', 'fun_1003', 0),
}
CARNIVAL = 'entry activity_id open_day day_name activity_sort task_sort activity_name task_desc require_type progress arg where extra drops vip_level early stage'


def carnival():
    for d, (title, tab, goals, offer, price) in enumerate(DAYS):
        day = d + 1
        name = say(21000000 + day, '第%s天・%s' % (['一', '二', '三', '四', '五', '六', '七', '八', '九', '十', '十一', '十二', '十三', '十四'][d], title))
        edition = 1 if day <= 7 else 2

        def line(group, task, heading, text, kind, progress, arg, where, extra, prizes, vip=0):
            entry = day * 10000 + group * 100 + task
            return (entry, day * 10000 + group * 100, day, name, group, task, say(21100000 + entry - task, heading), say(21200000 + entry, text), kind, progress, arg, where, extra,
                    drop(1400000 + entry, *prizes), vip, 0, edition)

        none = [0] * 5
        yield line(1, 1, '每日禮物', '今天來過旅團', N['TASK_LOGIN'], 1, none, '0', 0, [(3, 30 + 5 * day), (1, 30000 * day)])
        yield line(1, 2, '每日禮物', '%{1}日當天儲值，金額不限', N['TASK_RECHARGE_DAILY'], 100, none, 'jumpToRecharge', 0, [(452, 1), (2, 60)])
        yield line(1, 3, '每日禮物', 'VIP2以上，今天來過旅團', N['TASK_LOGIN'], 1, none, '0', 0, [(451, 2), (20, 30 * day)], 2)
        yield line(1, 4, '每日禮物', '通過旅途關卡3次', N['TASK_STAGE'], 3, none, 'jumpToLevel', 1, [(102, 5 + day)])
        for k, (kind, times) in enumerate(goals):
            text, where, extra = WORDS[kind]
            yield line(2, k + 1, tab, text % times, N['TASK_' + kind], times, none, where, extra, [(3, 20 + 10 * k), (offer[0], max(1, offer[1] // 6))])
        yield line(3, 1, '半價', '今天的特價', N['TASK_BARGAIN'], 1, [price, price * 2, 0, 0, 0], '0', 0, [offer])
        yield line(3, 2, '半價', '貴客的特價', N['TASK_BARGAIN'], 1, [price * 2, price * 5, 3, 0, 0], '0', 0, [(offer[0], offer[1] * 3)])


FESTIVAL = [(code, name, what) for code, name, what in [
    (1, '登入', '節日期間登入%{1}天'), (10, '鑽石', '花費%{1}鑽石'), (11, '體力', '花費%{1}體力'), (31, '歌譜', '用掉%{1}張歌譜殘頁'), (33, '合唱', '用掉%{1}張歌譜'), (36, '嘉年華', '完成嘉年華任務%{1}個'),
    (41, '礦場', '花費%{1}礦燈油'), (42, '特價', '買下%{1}份特價品'), (43, '禮物', '送出%{1}份禮物'), (88888888, '集滿', '完成上面%{1}個任務')]]


def build():
    table('task_info', TASK, tasks())
    kinds = FESTIVAL + [(N['TASK_' + kind], text.replace('%d', '').replace('次', ''), text.replace('%d', '%{1}')) for kind, (text, _, _) in WORDS.items()]
    kinds += [(N['TASK_RECHARGE'], '儲值', '累積儲值%{1}元'), (N['TASK_RECHARGE_DAILY'], '每日儲值', '今天儲值%{1}元'), (N['TASK_LOGIN'], '登入', '登入%{1}天')]
    table('activity_task_info', 'entry name desc',
          [(code, say(20240000 + k * 10, name), [say(20240001 + k * 10, text), say(20240002 + k * 10, '今天來過旅團' if code == N['TASK_LOGIN'] else text if text.startswith('今天') else '今天' + text)]) for k, (code, name, text) in enumerate(kinds)])
    days = list(carnival())
    table('carnival_info', CARNIVAL, days)
    table('new_carnival_info', CARNIVAL.replace(' stage', ''), [days[0][:-1]])
