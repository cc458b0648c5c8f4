"""Functions with their level and icon, and the steps of the tutorial."""
from rows import *

SILENT = 999        # `notice_level` of a function that isn't announced
PLACES = {'-': 0, 'left': 1, 'bar_left': 3, 'top': 4, 'bar_right': 5, 'left2': 7, 'corner': 8, 'right': 10,
          'more': N['FUNCTION_FUN_PANEL'], 'shops': N['FUNCTION_SHOP_PANEL']}


def functions():
    for function in read_list('functions', place=PLACES):
        entry, more = function.function, options(' '.join(function.texts))
        has_prizes = function.news not in (0, 'yes')
        prizes = [list(thing(name)) for name in str(function.news).split(', ')] if has_prizes else []
        yield Row(entry=entry, father_ID=function.place if function.place in (PLACES['more'], PLACES['shops']) else 0,
                  name=set_text(20100000 + entry, function.name), notice_level=1 if function.news else SILENT,
                  notice_des=set_text(20110000 + entry, '%s現在沒有開放。' % function.name),
                  unlock_des=set_text(20120000 + entry, function.text) if function.text else 0, icon=entry,
                  player_level=function.level, player_level_old=function.level, guide_id=more.get('guide', 0),
                  guild_level=more.get('guild', 0), start_server_days=as_json(more.get('days', [0, 0, 0])),
                  start_server_days_old='[0,0,0]', stage=more.get('stage', 0), pos_type=function.place,
                  pos_id=function.order, tipflag=int(bool(function.news)), award_icon=as_json(prizes) if prizes else '',
                  task_entry=more.get('task', 0), image=str(more.get('task', '')))


WICK = 6011         # the hero who explains the tutorial


def steps():
    for place, step in enumerate(read_list('guide')):
        more = options(step.also)
        x, y = more.get('hand', (0, 0))
        index = more.get('index', 10 * place)
        points = step.says and 'story' not in more and 'free' not in more
        row = Row(index=index, id=step.step, nextid=step.next, jump_id=more.get('jump', 0), is_over=int('over' in more),
                  is_save=int('save' in more), issupple=more.get('after', 0), memo=more.get('memo', ''),
                  play_type=100 if 'home' in more else 1 if 'swipe' in more else 0, hand_off_set_x=x, hand_off_set_y=y,
                  size_x=100 if points else 0, size_y=100 if points else 0, dir=4, face_img='0',
                  lua=more.get('story', 0), is_gm_save=1)
        if step.says:
            row.update(face_id=WICK, name=set_text(20130001, '芯芯'), talk=set_text(20131000 + index, step.says),
                       face_img=str(WICK))
        yield row


def build():
    table('function', functions(), by='entry')
    ways = [Row(functionId=way.function, arg=[way.detail], title=set_text(20140000 + k * 10, way.title),
                content=set_text(20140001 + k * 10, way.text), icon=way.icon)
            for k, way in enumerate(read_list('where_to_get'))]
    table('access_config', ways)
    table('assistant_info',
          [Row(entry=k + 1, function=f, goto='jumpToHero')
           for k, f in enumerate([100, 101, 109, 113, 114, 115, 105, 103, 950, 930])])
    guide = list(steps())
    table('new_player_guide_info', guide)
    table('old_new_player_guide_info', guide[:1])
