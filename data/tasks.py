"""Daily tasks, tasks for life, and those of the first fourteen days."""
from rows import *

EVERY_DAY, ONCE, SPECIAL = 1, 0, 2
STAGE_NAMES = {11070: '2-7', 14060: '5-6', 16100: '7-10', 19070: '10-7', 22060: '13-6', 25060: '16-6', 28090: '19-9'}
NUMERALS = '一 二 三 四 五 六 七 八 九 十 十一 十二 十三 十四'.split()


# The icon of a task, which is that of a function, by where the task is done
PICTURES = {'0': 465, 'jumpToLevel': 400, 'jumpToHero': 1, 'jumpToTavern': 11, 'jumpToFriendSend': 13,
            'jumpToPointGold': 450, 'jumpToArena': 500, 'jumpToExplore': 501, 'jumpToRobHoly': 502, 'jumpToPagoda': 504,
            'jumpToGuildGve': 703}


def function_at(where):
    return int(where[4:]) if where.startswith('fun_') else PICTURES[where]


def is_valid(where):
    """0 for tasks of functions without a screen, which players don't get."""
    return int(where == '0' or function_at(where) in DOORS)


def level_of(kind, where):
    """The player level from which a task for life can be done."""
    function = N['FUNCTION_HERO_STAR_UP'] if kind == 'STAR_UP' else function_at(where)
    return 1 if where == '0' else opening_levels()[function]


def task(entry, kind, times, title, text, where, **more):
    """A row with the columns that all tasks need."""
    return Row(entry=entry, name=set_text(20200000 + entry * 10, title), icon=function_at(where),
               require_type=N['TASK_' + kind], progress=times, arg=[0, 0, 0], where=where, valid=is_valid(where),
               des=set_text(20200001 + entry * 10, text)) | more


# Points for a daily task, from which player level on. New players have few tasks, but shall reach all boxes, too, even
# without friends and a guild
POINTS = [[1, 30], [8, 20], [13, 15], [22, 12], [25, 10]]


def daily_tasks():
    for entry, row in enumerate(read_list('tasks_daily'), 1):
        yield task(entry, row.counts, row.times, row.name, row.text, row.where or '0',
                   extra={'STAGE': 1, 'ELITE': 2}.get(row.counts, 0), sort=entry,
                   drops=drop(451000 + entry, row.prizes), player_xp=row.experience, score=as_json(POINTS),
                   player_level=row.level) | {'class': EVERY_DAY}


def lifetime_tasks():
    """A step pays 2.2 times as much as the one before, up to the fourth."""
    for k, row in enumerate(read_list('tasks_for_life')):
        where, (prize,) = row.where or '0', bundle(row.pays)
        steps = list(map(int, row.steps.split(' ')))
        for n, target in enumerate(steps):
            entry, stage = 1001 + k * 10 + n, row.counts == 'STAGE_ENTRY'
            yield task(entry, row.counts, 1 if stage else target, row.name + '・' + NUMERALS[n],
                       row.text % (STAGE_NAMES[target] if stage else target), where, arg=[target if stage else 0, 0, 0],
                       extra=int(stage), sort=100 + k * 10 + n, child=entry + 1 if target != steps[-1] else 0,
                       parent=entry - 1 if n else 0,
                       drops=drop(1020000 + entry, (*prize[:2], rounded(prize[2] * 2.2 ** min(n, 3))),
                                  ('1金幣', 20000 * 3 ** min(n, 3))),
                       player_level=level_of(row.counts, where))


def first_step_tasks():
    """Tasks that pay for the first step in a new function, when it opens."""
    levels = opening_levels()
    for k, (name, title, prizes) in enumerate([
            ('FUNCTION_ANGLE', '小亮亮來了', 'spirit 2371001小亮亮×1, 200131火種×30, 2307亮亮糖×25, 200132晨火種×8'),
            ('FUNCTION_DRAGON_SOUL', '老燈龍聞到了', '212001燈油×65, 212002陳年燈油×5'),
            ('FUNCTION_DRAGON_CRYSTAL', '第一片龍鱗', '210001炬龍鱗碎片×40, 213001龍鱗粉×100')]):
        function, entry = N[name], 1501 + k
        level = levels[function]
        yield task(entry, 'PLAYER_LEVEL', level, title, '團長達到%d級' % level, '0', icon=function, sort=290 + k,
                   drops=drop(1020000 + entry, prizes), player_level=level, valid=int(function in DOORS))


def other_tasks():
    # These come with a new function
    yield task(1618, 'HERO_NUMBER', 5, '翻開圖鑑', '旅團有5位魔導士', 'jumpToTavern', sort=300, player_level=9,
               drops=drop(1021618, '451招呼券×2, 3鑽石×30'))
    yield task(1627, 'HERO_UPGRADE', 30, '煥然一新', '魔導士進階30次', 'jumpToHero', sort=301, player_level=20,
               drops=drop(1021627, '18煥新石×200, 3鑽石×50'))
    # This one is done already when the tutorial explains tasks
    yield task(1600, 'STAGE_ENTRY', 1, '出門了', '通過旅途1-1', 'jumpToLevel', arg=[10010, 0, 0], extra=1, sort=99,
               player_level=1, drops=drop(1021600, '451招呼券×1, 3鑽石×30'))
    # Special tasks of the cook
    cook = Row(name=9505203, icon=1, class_=SPECIAL, require_type=N['TASK_STAGE'], arg=[0, 0, 0], player_level=1,
               valid=1, des=9505203)
    yield cook | Row(entry=1717, progress=30, where='jumpToLevel', extra=1, sort=400,
                     drops=drop(1021717, '200001老湯的包裹×2'))
    yield cook | Row(entry=1719, progress=10, where='0', sort=401, parent_task=1717)


KINDS = {kind.counts: kind for kind in read_list('task_kinds')}


def first_days():
    for day, row in enumerate(read_list('tasks_first_days'), 1):
        name = set_text(21000000 + day, '第%s天・%s' % (NUMERALS[day - 1], row.title))
        (offer, amount), = [(thing[:2], thing[2]) for thing in bundle(row.offer)]

        def add_line(group, place, title, kind, times, text, *prizes, where='0', arg=(0, 0, 0, 0, 0), stage=0, vip=0):
            entry = day * 10000 + group * 100 + place
            return Row(entry=entry, activity_id=day * 10000 + group * 100, open_day=day, day_name=name,
                       activity_sort=group, task_sort=place, activity_name=set_text(21100000 + entry - place, title),
                       task_desc=set_text(21200000 + entry, text), require_type=N['TASK_' + kind], progress=times,
                       arg=list(arg), where=where, extra=stage, drops=drop(1400000 + entry, *prizes), vip_level=vip,
                       stage=1 if day <= 7 else 2)

        gift = '每日禮物'
        yield add_line(1, 1, gift, 'LOGIN', 1, '今天來過旅團', ('3鑽石', 30 + 5 * day), ('1金幣', 30000 * day))
        yield add_line(1, 2, gift, 'RECHARGE_DAILY', 100, '%{1}日當天儲值，金額不限', '452邀請函×1, 2體力×60',
                       where='jumpToRecharge')
        yield add_line(1, 3, gift, 'LOGIN', 1, 'VIP2以上，今天來過旅團', '451招呼券×2', ('20進階石', 30 * day), vip=2)
        yield add_line(1, 4, gift, 'STAGE', 3, '通過旅途關卡3次', ('102小藥水', 5 + day), where='jumpToLevel', stage=1)
        for k, asked in enumerate(row.tasks.split(', ')):
            counts, times = asked.split(' ')
            kind = KINDS[counts]
            yield add_line(2, k + 1, row.tab, counts, int(times), kind.text % int(times), ('3鑽石', 20 + 10 * k),
                           (*offer, max(1, amount // 6)), where=kind.where or '0', stage=kind.stage)
        price = row.price
        yield add_line(3, 1, '半價', 'BARGAIN', 1, '今天的特價', (*offer, amount), arg=(price, price * 2, 0, 0, 0))
        yield add_line(3, 2, '半價', 'BARGAIN', 1, '貴客的特價', (*offer, amount * 3), arg=(price * 2, price * 6, 3, 0, 0))


# Kinds of tasks that only festivals have: code, name, text
FESTIVAL = [(1, '登入', '節日期間登入%{1}天'), (10, '鑽石', '花費%{1}鑽石'), (11, '體力', '花費%{1}體力'),
            (31, '歌譜', '用掉%{1}張歌譜殘頁'), (33, '合唱', '用掉%{1}張歌譜'), (36, '嘉年華', '完成嘉年華任務%{1}個'),
            (41, '礦場', '花費%{1}礦燈油'), (42, '特價', '買下%{1}份特價品'), (43, '禮物', '送出%{1}份禮物'),
            (88888888, '集滿', '完成上面%{1}個任務')]


def activity_tasks():
    """Names and texts of the tasks of activities, for a whole activity and for each day."""
    kinds = FESTIVAL + [(N['TASK_' + kind.counts], kind.text.replace('%d', '').replace('次', ''),
                         kind.text.replace('%d', '%{1}')) for kind in KINDS.values()]
    kinds += [(N['TASK_RECHARGE'], '儲值', '累積儲值%{1}元'), (N['TASK_RECHARGE_DAILY'], '每日儲值', '今天儲值%{1}元'),
              (N['TASK_LOGIN'], '登入', '登入%{1}天')]
    for k, (code, name, text) in enumerate(kinds):
        today = '今天來過旅團' if code == N['TASK_LOGIN'] else text if text.startswith('今天') else '今天' + text
        yield Row(entry=code, name=set_text(20240000 + k * 10, name),
                  desc=[set_text(20240001 + k * 10, text), set_text(20240002 + k * 10, today)])


def build():
    table('task_info', [*daily_tasks(), *lifetime_tasks(), *first_step_tasks(), *other_tasks()])
    table('activity_task_info', activity_tasks())
    days = list(first_days())
    table('carnival_info', days)
    table('new_carnival_info', [{name: value for name, value in days[0].items() if name != 'stage'}])
