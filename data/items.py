"""All items and currencies: lists/money.txt, lists/items.txt, and families of similar items."""
from attributes import *
from people import HEROES
from rows import *

# Item classes and tabs of the bag, by their names in the lists
WICK, WEAPON, GEM, LETTER, HIDDEN, CRYSTAL_PIECE = 1, 21, 50, 7, 110, 51
CLASSES = {'wick': WICK, 'potion': 2, 'growth': 3, 'any_wick': 4, 'star': 5, 'spirit': 12, 'box': 30, 'choice': 31,
           'supply': 32, 'ticket': 33, 'feed': 52, 'money': 100}
TABS = {'use': 1, 'wicks': 2, 'material': 3, 'artifacts': 4, 'stars': 5, 'gems': 6, 'crystals': 7, '-': 100}
GROWTH, SUPPLY = CLASSES['growth'], CLASSES['supply']

ITEMS = {}      # id -> row


FIXED_NAMES = {20206: 91100746}         # texts with the name of an item, apart from those that `item` numbers


def item(id, name, kind, tab, quality, text, order=0, level=0, most=0, price=0, exp=0, arg=0, icon=0):
    texts = 300000 + id * 10 if id < 10000 else 60000000 + id * 10
    ITEMS[id] = Row(entry=id, name=set_text(FIXED_NAMES.get(id, texts + 1), name), class_=kind, tag=TABS[tab],
                    order=order or id, quality=quality, icon=icon or id, required_level=level or 1, stackable=most,
                    price=price, exp=exp, access='0', description=[set_text(texts + 2, text), 0],
                    arg=arg if isinstance(arg, list) else [arg, 0], notice_item='0', effect=int(id == 3))


for row in read_list('money'):
    item(row.id, row.name, CLASSES['money'], row.tab or '-', row.quality, row.text, most=row.most)
STAR_ITEMS = []
for row in read_list('items', **{'class': CLASSES}):
    item(row.id, row.name, row['class'], row.tab or '-', row.quality, row.text, row.order, row.level, price=row.price,
         exp=row.exp, arg=row.arg)
    if row['class'] == CLASSES['star']:
        STAR_ITEMS.append(row.id)

# Wicks that call a hero, and memories that awaken the weapon
LAMP = {2: '%s家裡有一盞小燈。燈芯夠了，他看見燈亮，就會來。',
        3: '%s家裡的小燈，要多一點燈芯才點得亮。',
        4: '%s家裡的燈很大，得慢慢湊。'}
for hero in HEROES:
    item(hero.id, hero.name + '燈芯', WICK, 'wicks', hero.best + 1, LAMP[hero.best] % hero.name + '人來了，進階還要用。',
         arg=5 * hero.best)
    item(500000 + hero.id, hero.weapon + '之憶', WEAPON, 'material', hero.best + 1,
         '%s的%s想起了從前的一件事。' % (hero.name, hero.weapon), order=hero.id)

# Letters of thanks: `arg` has the vocation and sex of the heroes who can read them
for k, (short, who, kind) in enumerate([('攻', '衝在前面的', 1), ('防', '擋在前面的', 2), ('輔', '在後面幫忙的', 5)]):
    for sex, name in ((1, '大哥'), (2, '大姐')):
        item(2410 + 2 * k + sex, '感謝信・' + short + name, LETTER, 'material', 4,
             '「給%s%s：謝謝你。」字很醜，心意很大。' % (who, name), exp=10, arg=[kind, sex])

# Metals: up to five ingots of each, and grit
for quality, metal, count in [(2, '銅', 1), (3, '鐵', 4), (4, '銀', 5), (5, '金', 5)]:
    for k in range(count):
        title = metal + '錠' + ('・' + '一二三四五'[k] if count > 1 else '')
        item(10000 + quality * 100 + k * 10, title, GROWTH, 'material', quality, '鐵伯說這塊%s還行。' % metal,
             order=30, price=50 * 4 ** (quality - 2) * (k + 1))
    if quality > 2:                 # copper has no grit
        item(10090 + quality * 100, metal + '砂', GROWTH, 'material', quality,
             '鑄造時撒一把，接縫才牢；拿來擦裝備，越擦越亮。', order=30, price=20 * 4 ** (quality - 2),
             exp=10 * 3 ** (quality - 3))

# Gems: attributes, their values at rank 1, growth with each rank
GEM_RANKS = [('碎', '刺刺的'), ('粗', '粗粗的'), ('清', '涼涼的'), ('亮', '滑滑的'), ('暖', '暖暖的'), ('明', '亮亮的')]
GEM_KINDS = [('玉', [ATTACK, HEALTH, 0], [20, 100], 2.2),
             ('紅晶', [ATTACK, 0, 0], [30, 0], 2.2),
             ('藍晶', [DEFENCE, 0, 0], [15, 0], 2.2),
             ('黃晶', [HEALTH, 0, 0], [300, 0], 2.2),
             ('紫晶', [ATTACK_SHARE, HEALTH_SHARE, 0], [40, 40], 1.6)]
GEM_LEVELS = [2, 3, 5, 7, 8, 10] # of the ranks; the eight gems of a hero fill a bar of 80
GEM_STONES = [[40101 + 100 * kind + rank for rank in range(6)] for kind in range(5)]
for kind, (name, *_) in enumerate(GEM_KINDS):
    for k, (rank, feel) in enumerate(GEM_RANKS):
        item(GEM_STONES[kind][k], rank + name, GEM, 'gems', 1 + k, '嵌在神器上。摸起來%s。' % feel, price=100 * 4 ** k,
             arg=kind + 1)
        ITEMS[GEM_STONES[kind][k]].update(level=GEM_LEVELS[k])

# Pieces of dragon crystals
CRYSTAL_NAMES = [dragon + part for dragon in ('炬龍', '霧龍', '岳龍', '潮龍', '曉龍') for part in '鱗角心']
VARIANTS = '外海鱗 外海角 外海心 月夜鱗 月夜角 月夜心 山門心 林間心 老港鱗 老港角 老港心'.split()
for first, names, tab in ((210001, CRYSTAL_NAMES, 'crystals'), (210019, VARIANTS, '-')):
    for k, name in enumerate(names):
        item(first + k, name + '碎片', CRYSTAL_PIECE, tab, 3 + '鱗角心'.index(name[-1]), '湊齊了，就是一顆%s。' % name)
CRYSTAL_PARTS = [210001 + k for k in range(len(CRYSTAL_NAMES))]

# Badges of guilds, and frames of avatars
for k, name in enumerate('布旗 木徽 鐵徽 冰徽 金徽 燈徽'.split()):
    item(51000 + k, name, HIDDEN, '-', 1 + k, '公會門上掛的。', most=1)
FRAMES = [frame for frame in read_list('frames') if frame.item]
for frame in FRAMES:
    item(frame.item, frame.name, SUPPLY, 'use', 5, '用了之後，頭像就有%s。' % frame.name, order=90, most=1)

# Items that are useless before a function opens. They drop from that level on, unless a sure group has nothing else
USED_FOR = {'FUNCTION_HERO_QUALITY': [25], 'FUNCTION_HERO_BREAK': [700],
            'FUNCTION_EQUIP_AWAKEN': [411, 412] + [500000 + hero.id for hero in HEROES],
            'FUNCTION_SPECIAL_EQUIP_QUAILITY': [9999], 'FUNCTION_HERO_STAR_UP': STAR_ITEMS,
            'FUNCTION_ANGLE': [200131, 200132, 26100] + list(range(2301, 2308)),
            'FUNCTION_SPECIAL_EQUIP_FUSHI': [stone for stones in GEM_STONES for stone in stones],
            'FUNCTION_NEW_TAlENT': [60001, 60002, 60003, 60004], 'FUNCTION_DRAGON_CRYSTAL': [213001] + CRYSTAL_PARTS,
            'FUNCTION_AWAKEN_BOX': [410],}


def pieces():
    """The pieces of all artifacts."""
    for artifact in rows_of('artifact_info'):
        for k, entry in enumerate(entry for entry in artifact.item if entry and entry not in ITEMS):
            whole = TEXTS[artifact.name]
            item(entry, '%s碎片・%s' % (whole, '一二三四五六'[k]), GROWTH, 'artifacts', artifact.quality,
                 '湊齊了，就能拼出%s。' % whole)


def recipes():
    """Items that players can combine: (result, material, how many, 1 if it can't be undone)"""
    for stones in GEM_STONES:
        yield from ((stones[k + 1], stones[k], 4, 0) for k in range(5))
    yield from ((STAR_ITEMS[k + 1], STAR_ITEMS[k], 3, 0) for k in range(3, 13))
    yield 212003, 212002, 3, 1
    yield 212004, 212003, 3, 1
    yield 212006, 212005, 3, 1
    yield 212001, 211001, 4, 1


def attributes():
    """What star items and gems add when they are set. A star uses up its items, so they add less than it does."""
    for k, entry in enumerate(STAR_ITEMS):
        yield entry, [ATTACK, DEFENCE, HEALTH], [rounded(first * 1.2 ** k) for first in (14, 5, 70)]
    for stones, (_, classes, first, growth) in zip(GEM_STONES, GEM_KINDS):
        for k, entry in enumerate(stones):
            yield entry, classes, [rounded(value * growth ** k) for value in first] + [0]


def parcels():
    """Fills the boxes, and returns what each parcel lets players choose from: (choice, drop)"""
    drop(1500001, '1金幣×50000, 102小藥水×10, 20進階石×100')
    drop(1500002, '1金幣×200000, 104大藥水×5, 3鑽石×50')
    drop(1500044, '103中藥水×5, 102小藥水×10')
    drop(1500048, '20進階石×80, 1金幣×60000')
    yield 100020, drop(1210000, '451招呼券×5')
    yield 100020, drop(1000216, '410火柴盒×10')
    yield 100020, drop(1250010, '452邀請函×2')
    yield 100021, drop(1250020, '10390鐵砂×30')
    yield 100021, drop(1250021, '10490銀砂×20')
    yield 100021, drop(1250022, '10590金砂×10')
    yield 100022, drop(1250030, '60001銳氣石×20')
    yield 100022, drop(1250031, '60002沉穩石×20')
    yield 100022, drop(1250032, '60003先機石×20')
    yield 100022, drop(1250033, '60004同心石×20')


def needed_from():
    """Materials for steps of gear and dragon souls, and the player levels that these steps need."""
    for row in rows_of('equip_upquality_info') + rows_of('equip_awaken_info'):
        yield from ((entry, row.required_player_level) for entry in row.item)
    for row in rows_of('dragon_soul_upgrade'):
        yield from ((entry, row.require_level) for _, entry, _ in json.loads(row.cost_item or '[]'))


def build():
    pieces()
    opens = opening_levels()
    levels = [(entry, opens[N[function]]) for function, entries in USED_FOR.items() for entry in entries]
    # Of the levels of all steps, the lowest counts. Grit also polishes gear at any level
    levels += [(entry, level) for entry, level in dict(sorted(needed_from(), reverse=True)).items()
               if entry in ITEMS and not ITEMS[entry].exp]
    for entry, level in levels:
        ITEMS[entry].update(required_level=max(ITEMS[entry].required_level, level))
    table('item_info', ITEMS.values(), by='entry')
    table('item_compose', [Row(item_id=thing, material=[of, 0, 0], amount=[count, 0, 0], decompose_unable=final)
                           for thing, of, count, final in recipes()])
    table('item_attr_info', [Row(entry=entry, attr_class=classes, attr_value=values)
                             for entry, classes, values in attributes()])
    table('drop_select', [Row(refer=choice, drop_id=content) for choice, content in parcels()])
