"""Turns the scenes in stories/ into steps that the game plays. stories/README.md has their format."""
import os
import re

from people import HEROES, MONSTERS
from rows import *

OPENING = 1000      # plays before the first fight
STORIES = {}        # by number and moment: the steps. The moment is "" for a scene without a fight

PEOPLE = {person.name: str(person.id) for person in MONSTERS + HEROES}
PEOPLE |= {name: 'spark_%d' % k for k, name in enumerate('泡泡 燎燎 泥泥 芽芽 颼颼 鏘鏘 亮亮'.split(), 1)}
PEOPLE['另一個石墩'] = PEOPLE['石墩']
PEOPLE |= {name: 'dragon_%d' % k for k, name in zip((6, 3, 1, 4, 2), '炬龍 霧龍 岳龍 潮龍 曉龍'.split())}

FOES = {monster.name for monster in MONSTERS} - {'芯芯', '晨叔'}

MIDDLE = 568
LEFT, RIGHT = 1, 2
OUTSIDE = {'left': -110, 'right': 1246}
AWAY = 200          # pixels outside the screen, as wings and tails are long
SPEED = {'walk': 210, 'run': 460, 'fly': 400, 'fall': 1300}
ABOVE = 520         # where a fall starts
# The figure's animation, whether it stays in it, and the seconds before the next step
ACTS = {'stand': ('idle', 1, .1),
        'fight': ('fidle', 1, .2),
        'hit': ('hit', 0, .4),
        'cast': ('hold', 1, .5),
        'strike': ('skill0', 0, .7),
        'style': ('style', 0, .6),
        'fall': ('die', 1, .8),
        'hurt': ('weak', 1, .5),
        'sad': ('sad', 1, .5),
        'lies': ('sleep', 1, .9),
        'happy': ('happy', 1, .7),
        'angry': ('angry', 1, .6),
        'asleep': ('asleep', 1, .9)}
SHAKES = {'small': (2, .3), 'large': (4, .7)}
FOREVER = 600
# The colour of the light at an hour
HOURS = {'day': 'ffffff', 'dusk': 'ffd0ae', 'night': '8c98d8', 'dim': '5c609c', 'morning': 'ffe6d0', 'blue': '9adcff'}
SHINING = 'lamps candle candles fire 芯芯 小燈妖 燭娘 泡泡 燎燎 泥泥 芽芽 颼颼 鏘鏘 亮亮'.split()  # visible in the dark
WIDE = dict.fromkeys('八爪帥 撞山羊 咕嘟 鼓氣豚 風車怪 鼴將軍 千燈婆 雪雁帥 肥老闆'.split(), .82)


def spoken(text):
    """The seconds that players need to read a text."""
    return round(.9 + .15 * len(re.sub(r'[，。！？…—「」、\s]', '', text)) + .05 * len(text), 2)


class Scene:
    """Turns paragraphs into steps. Time stops while somebody talks in the box, so it doesn't count for delays."""

    def __init__(self, lines, ground=0):
        self.ground = ground
        self.steps, self.now = [], 0.0          # the seconds after which the next paragraph begins
        self.isIn = set()                       # figures who have entered at some time
        self.at, self.home = {}, {}             # by figure: the position, and the side from which it came
        self.talks = None                       # the lines of the box that is open
        self.isDark, self.hasBackground = False, False
        # A scene without a place of its own plays in a fight, with the fighters
        self.ownPlace = any(line.startswith('place ') for line in lines)
        text = '\n'.join(line for line in lines if not line.startswith('#')).strip()
        paragraphs = [part.split('\n') for part in re.split(r'\n\s*\n', text)]
        if not self.ownPlace:
            self.bind(paragraphs)
        for k, paragraph in enumerate(paragraphs):
            self.coming = [line for part in paragraphs[k:] for line in part]
            self.play(paragraph)
        self.steps.append(dict(type='empty', delay=self.now + .2))
        for step in self.steps:
            step['delay'] = round(step['delay'], 2)

    def add(self, kind, after=0.0, **fields):
        self.steps.append(dict(type=kind, delay=self.now + after, **fields))

    def bind(self, paragraphs):
        """Within a fight the units of the fight are used."""
        names = dict.fromkeys(word for part in paragraphs for line in part for word in re.split(r'[ :]', line)[:2]
                              if word in PEOPLE)
        for side in (LEFT, RIGHT):
            for place, name in enumerate((name for name in names if self.sideOf(name) == side), 1):
                self.add('defNpc', id=name, url=PEOPLE[name], name=str(self.nameOf(name)), roletype=2, side=side,
                         pos=place)

    def play(self, paragraph):
        """Adds the steps of a paragraph. Each line calls the method that its first word names."""
        # All in seconds from the start of the paragraph: its end, when the last action begins, when each figure is free
        self.length, self.lastStart, self.busy = 0.0, 0.0, {}
        self.cover = None                       # the step that shows a picture
        self.entering = [(side, int(place.split(',')[0]), way)
                         for _, _, side, place, way in (line.split() for line in paragraph if line.startswith('enter '))
                         if way not in ('fall', 'there')]
        talk = None
        for line in paragraph:
            said = re.match(r'(\S+?)( \(bubble\))?: (.+)$', line)
            if said and said[2]:
                self.bubble(said[1], said[3])
            elif said:
                talk = said[1], said[3]
            else:
                word, *rest = line.split(' ', 1)
                getattr(self, word)(*(rest[0].split(' ') if rest and word != 'caption' else rest))
        if talk:
            self.say(*talk, alone=len(paragraph) == 1)
        else:
            self.now += self.length
            self.talks = None
        if self.cover:
            isWide = 'imageSizeStyle' in self.cover         # fades into the next picture; a small one is gone before
            self.cover['stayTime'] = round(max(.8, self.length - (0 if isWide else .5)), 2)
            if talk:
                self.cover.update(untilTalk=1, stayTime=FOREVER, delay=self.spoke)

    def takes(self, seconds, who=None, after=0.0):
        self.length = max(self.length, after + seconds)
        if who:
            self.busy[who] = after + seconds

    def when(self, who):
        """The time from which this figure is free."""
        after = self.busy.get(who, 0)
        self.lastStart = max(self.lastStart, after)
        return after

    # --- words

    def say(self, who, text, alone):
        """A line in the box. If nothing else happens meanwhile, the box stays open from the paragraph before."""
        entry = dict(url=PEOPLE[who], name=str(self.nameOf(who)), side=self.sideOf(who), talk=str(add_text(text)),
                     time=round(.045 * len(text), 2), last=round(spoken(text) + 1.5, 2))
        if who in WIDE:
            entry['headScale'] = WIDE[who]
        if alone and self.talks is not None:
            return self.talks.append(entry)
        enters = min(.9, self.busy.get(who, 0))
        start = max(self.lastStart, enters)
        self.talks = [entry]
        self.spoke = self.now + start
        self.add('say2', start, talks=self.talks)
        # The first second of a talk covers what is still going on
        self.now += start + max(.05, self.length - start - 1.2)

    @staticmethod
    def nameOf(who):
        return add_text(who)

    def sideOf(self, who):
        """The side where somebody stands. Enemies who haven't entered are on the right."""
        if who in self.at:
            x = self.at[who][0]
            side = RIGHT if x > MIDDLE else LEFT
            # in the middle: the side from which they came
            return self.home.get(who, side) if abs(x - MIDDLE) < 130 else side
        return RIGHT if who in FOES else LEFT

    def bubble(self, who, text):
        after = min(self.when(who), 1.0)
        frame = 3 if re.search(r'！！|——！', text) else 2 if text[0] in '（…' else 1
        self.add('say', after, id=who, talk=str(add_text(text)), frame=frame, time=spoken(text))
        self.length = max(self.length, after + spoken(text))

    def caption(self, text):
        """The place of a caption: in the middle of a dark screen, below a picture, else at the top."""
        inDark = self.isDark and not self.cover
        after, seconds, y = .4 if self.cover else .15, spoken(text), 0 if inDark else -225 if self.cover else 190
        self.add('display', after, text=str(add_text(text)), textSize=34, textColor='fff6dcff', strokeColor='2a1330ff',
                 textAlign=0, textWidth=900, level=60, sAlpha=0, showStyle=[1], showTime=.35, stayTime=seconds,
                 hideStyle=[1], hideTime=.35, hAlpha=0, hScaleX=1, hScaleY=1, sOffy=y, dOffy=y, hOffy=y,
                 **({} if inDark else dict(url='ui/ribbon_toast', scale9='70,0,60,60', imageSizeStyle=2)))
        self.takes(after + seconds + .7)

    # --- people

    def enter(self, who, side, place, way):
        x, y = map(int, place.split(','))
        if way == 'there':
            return self.stand(who, x, y)
        came = (x, y + ABOVE) if way == 'fall' else (OUTSIDE[side], y + (60 if way == 'fly' else 0))
        start = self.when(who)
        # Figures who stand farther from the edge enter first
        needs = lambda to, pace: abs(to - OUTSIDE[side]) / SPEED[pace]
        if way != 'fall':
            start = max([start] + [needs(to, pace) - needs(x, way) for from_, to, pace in self.entering
                                   if from_ == side and abs(to - OUTSIDE[side]) > abs(x - OUTSIDE[side])])
        self.home[who] = RIGHT if side == 'right' else LEFT
        if self.ownPlace and who in self.isIn:
            self.add('showNpc', start, id=who, x=came[0], y=came[1])
        else:
            self.add('defNpc', start, id=who, url=PEOPLE[who], name=str(self.nameOf(who)),
                     side=LEFT if x <= MIDDLE else RIGHT, x=came[0], y=came[1], face=RIGHT if side == 'left' else LEFT,
                     shines=who in SHINING)
        self.isIn.add(who)
        self.takes(self.go(who, came, (x, y), way, start, RIGHT if side == 'left' else LEFT))
        if way == 'fall':
            self.add('shake', start + self.busy[who], style=2, time=.3)

    def stand(self, who, x, y):
        self.add('defNpc', 0, id=who, url=PEOPLE[who], name=str(self.nameOf(who)), side=LEFT if x <= MIDDLE else RIGHT,
                 x=x, y=y, face=RIGHT if x <= MIDDLE else LEFT, shines=who in SHINING)
        self.isIn.add(who)
        self.at[who] = x, y

    def go(self, who, begin, to, way, start, face):
        seconds = max(.1, ((begin[0] - to[0]) ** 2 + (begin[1] - to[1]) ** 2) ** .5 / SPEED[way])
        self.add('moveTo', start, id=who, x=to[0], y=to[1], speed=SPEED[way], face=face,
                 **({} if way in ('walk', 'run') else {'action': 'idle' if way == 'fly' else 'hit'}))
        self.at[who] = to
        self.busy[who] = start + seconds
        return start + seconds

    def move(self, who, place, way):
        to = tuple(map(int, place.split(',')))
        begin = self.at.get(who, (MIDDLE, to[1]))
        self.takes(self.go(who, begin, to, way, self.when(who), RIGHT if to[0] >= begin[0] else LEFT))

    def leave(self, who, side, way):
        start, begin = self.when(who), self.at.get(who, (MIDDLE, 220))
        self.go(who, begin,
                (OUTSIDE[side] + (-AWAY if side == 'left' else AWAY), begin[1] + (300 if way == 'fly' else 0)), way,
                start, RIGHT if side == 'right' else LEFT)
        self.takes(start + .7)      # the scene goes on before they are out of sight
        self.at.pop(who)

    def turn(self, who, side):
        self.add('faceTo', self.when(who) + .05, id=who, side=LEFT if side == 'left' else RIGHT)

    def act(self, who, what):
        action, loops, seconds = ACTS[what]
        start = self.when(who)
        self.add('action', start, id=who, actionName=action, loop=loops)
        self.takes(seconds, who, start)

    # --- the place

    def stays(self, who):
        """Figures who act in the next place without entering are there from the start."""
        later = self.coming[next(k for k, line in enumerate(self.coming) if line.startswith('place ')) + 1:]
        following = next((line for line in later if re.match(r'(\w+ )?%s( |:)' % who, line + ' ')), 'enter')
        return not following.startswith('enter')

    def place(self, name):
        for who in sorted(self.isIn):
            if not self.stays(who):
                self.add('hideNpc', id=who)
        self.add('place', url=name, decoration=name.startswith('battle') and self.ground)
        if not self.isDark and not self.hasBackground:
            self.add('screenMask', hide=1, actionTime=.5)
        self.hasBackground = True

    def put(self, name, place, size='1', *how):
        x, y = map(int, place.split(','))
        self.add('put', id=name, url=name if '_' in name else 'thing_' + name, x=x, y=y, scale=float(size),
                 front='front' in how, shines=name in SHINING)

    def take(self, name):
        self.add('take', self.length, id=name, time=.3)

    def hour(self, name, seconds='0'):
        self.add('light', color=HOURS[name], time=float(seconds))
        self.takes(float(seconds))

    def picture(self, name):
        isWide = re.match(r'(map_\d|map_dream|home|bg)_?', name) is not None
        if isWide:
            self.add('display', url='ui/' + name, imageSizeStyle=1, level=20, sAlpha=0, dScaleX=1.06, dScaleY=1.06,
                     showStyle=[1], showTime=.4, hideStyle=[1], hideTime=.5, hAlpha=0, hScaleX=1.1, hScaleY=1.1)
            self.hasBackground = True
        else:
            kinds = {'map': (.9, 40), 'egg': (.5, 225), 'meal': (.8, 190), 'thing': (.8, 190)}
            size, y = next((look for kind, look in kinds.items() if name.startswith(kind)), (1.9, 200))
            self.add('display', url='ui/' + name, imageScaleX=size, imageScaleY=size, level=30, sAlpha=1, sScaleX=.2,
                     sScaleY=.2, sOffy=y, dOffy=y, hOffy=y, showStyle=[3], showTime=.3, showEase='backOut',
                     hideStyle=[1, 3], hideTime=.25, hAlpha=0, hScaleX=.6, hScaleY=.6)
        self.cover = self.steps[-1]
        self.takes(1.6 if isWide else 1.2)

    def dark(self):
        self.add('screenMask', actionTime=.5 if self.steps else .01, showTime=FOREVER)
        self.isDark = True
        self.takes(.5 if len(self.steps) > 1 else .1)

    def light(self):
        self.add('screenMask', hide=1, actionTime=.8)
        self.isDark = False
        self.takes(.5)

    def flash(self):
        self.add('display', url='image/story/1.png', imageSizeStyle=1, level=90, sAlpha=1, showTime=0, hideStyle=[1],
                 hideTime=.6, hAlpha=0, hScaleX=1, hScaleY=1)
        self.takes(.3)

    def shake(self, how):
        style, seconds = SHAKES[how]
        self.add('shake', style=style, time=seconds)
        self.takes(seconds)

    def camera(self, who, near, seconds=None):
        if who == 'back':
            self.add('camera', idx=1, scale=1, time=float(near), inRect=True)
            return self.takes(float(near))
        x, y = self.at.get(who, (0, 0))  # where they are going
        self.add('camera', id=who, scale=float(near), time=float(seconds), inRect=True, **(dict(x=x) if x else {}))
        self.takes(float(seconds))

    def sound(self, name):
        self.add('playsound', url=name)

    def music(self, name):
        self.add('changeBGM', url=name)

    def effect(self, name, who):
        self.add('effect1', self.when(who), id=who, url=name, actionName='effect')
        self.takes(self.when(who) + .4)

    def wait(self, seconds):
        self.takes(float(seconds))


def scene(*names, ground=0):
    """The steps of a scene, or of several in a row. `ground` is the number of the background."""
    lines = []
    for name in names:
        with open(os.path.join(HERE, 'stories', name + '.txt'), encoding='utf-8') as file:
            lines += file.read().strip().split('\n') + ['']
    return Scene(lines, ground).steps


def is_written(name):
    return os.path.exists(os.path.join(HERE, 'stories', name + '.txt'))


def stage(entry, name, waves, ground=0):
    """The numbers of the scenes within and before a stage's fight; 0 if there is none."""
    before = entry if is_written(name + '-before') else 0
    if before:
        STORIES[before] = {'fight_1_s': scene(name + '-before', ground=ground)}
    moments = {'fight_%d_s' % wave: scene('%s-wave%d' % (name, wave)) for wave in range(2, waves + 1)
               if is_written('%s-wave%d' % (name, wave))}
    if is_written(name + '-after'):
        moments['fight_%d_e' % waves] = scene(name + '-after', *(['ending'] if name == '28000-9' else []),
                                              ground=ground)
    if moments:
        STORIES[entry + 1] = moments
    return (entry + 1 if moments else 0), before


def build():
    """The scenes of the tutorial. `campaign` asks for all others."""
    for number, name in ((2, 'town'), (1001, 'guide-1001'), (1002, 'guide-1002'), (1003, 'guide-1003')):
        STORIES[number] = {'': scene(name)}
    STORIES[OPENING] = {'fight_1_s': scene('opening')}


# --- the output format

def written(value, indent=''):
    if isinstance(value, dict):
        first = [key for key in ('type', 'delay') if key in value]
        fields = [(key, value[key]) for key in first + sorted(set(value) - set(first)) if value[key] is not False]
        return '{%s}' % ','.join('%s=%s' % (key, written(v, indent + '\t')) for key, v in fields)
    if isinstance(value, list):
        if not value or not isinstance(value[0], (dict, list)):
            return '{%s}' % ','.join(written(v) for v in value)
        return '{' + ''.join('\n%s\t%s%s\n%s' % (indent, ',' if k else '', written(v, indent + '\t'), indent)
                             for k, v in enumerate(value)) + '}'
    if isinstance(value, bool):
        return 'true' if value else 'false'
    return '"%s"' % value if isinstance(value, str) else '%.10g' % value


def module(moments):
    if '' in moments:
        return 'local story=%s\n\nreturn story' % written(moments[''])
    order = sorted(moments, key=lambda moment: (moment[6], moment[8] != 's'))       # fight_1_s, fight_1_e, fight_2_s
    scenes = ''.join('\nstory.%s=%s\n' % (moment, written(moments[moment])) for moment in order)
    return 'local story={}\n' + scenes + '\nreturn story'


def files():
    return {'Story_%d' % number: module(moments) for number, moments in STORIES.items()}
