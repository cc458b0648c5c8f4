"""Everything a player can own in numbers, and what it is made of."""
from people import HEROES
from rows import *

# classes and bag tabs
WICK, POTION, GROWTH, ANYONE, STAR, FAME, SPARK, WEAPON, GEM, CRYSTAL_FOOD, MONEY, HIDDEN = 1, 2, 3, 4, 5, 7, 12, 21, 50, 52, 100, 110
USE, WICKS, MATERIAL, ARTIFACTS, RUNES, GEMS, CRYSTALS, NOWHERE = 1, 2, 3, 4, 5, 6, 7, 100
BOX = 30                        # opened for what is in it
CHOICE = 31                     # one thing out of several
SUPPLY = 32                     # used up for what `arg` says
TICKET = 33                     # paid with, somewhere else
CRYSTAL_PIECE = 51

ROWS = {}


def item(entry, name, what, kind, tab, quality, text, price=0, exp=0, arg=(0, 0), most=0, level=1, icon=0):
    base = 300000 + entry * 10 if entry < 10000 else 60000000 + entry * 10
    title = {20206: 91100746}.get(entry, base + 1)
    ROWS[entry] = (entry, say(title, name), what, 0, tab, kind if kind else what * 10, 0, quality, icon or entry, level, most,
                   0, 0, price, exp, '0', [say(base + 2, text), 0], list(arg), 0, 0, '0', int(entry == 3))


# Money and what is counted like it
for row in [
    (1, '金幣', 2, '去哪裡都用得到，老湯也收。', 999999999),
    (2, '體力', 3, '走路要力氣。每幾分鐘自己恢復一點。', 1500),
    (3, '鑽石', 5, '亮亮的，九璃說是假的，其實是真的。', 99999999),
    (4, '星石', 3, '掉下來的星座碎成的小石頭，可以換新的星座。', 0),
    (5, '培養石', 3, '握在手裡練功，會越來越順手。', 0),
    (6, '技能點', 3, '練招用的。睡一覺就會多幾點。', 0),
    (7, '活力', 3, '去秘境、搶寶物都要靠它。', 300),
    (10, '競技幣', 3, '在競技場贏來的，只有競技場商店收。', 0),
    (11, '塔幣', 3, '千燈塔的住戶用的錢。', 0),
    (12, '行動力', 3, '在秘境裡走一步要一點。', 0),
    (13, '挑戰券', 3, '遇到大傢伙時撕一張。', 0),
    (14, '遠征幣', 3, '遺跡裡撿來的舊錢，還能用。', 0),
    (15, '成長值', 3, '許願樹長高了多少。', 0),
    (16, '公會資金', 3, '公會大家的錢，研究要用。', 0),
    (17, '聯戰幣', 4, '五個人一起打來的，一個人也能花。', 0),
    (18, '煥新石', 4, '用不到的燈芯化成的，可以換別的。', 0),
    (19, '轉盤幣', 3, '轉盤每轉一次，掉一枚。', 0),
    (20, '進階石', 3, '魔導士往上一階時墊在腳下。', 0),
    (21, '公會幣', 3, '幫公會做事，公會記得。', 0),
    (22, '天賦點', 4, '讀懂一頁天賦書需要的靈光。', 0),
    (25, '升品石', 5, '讓好的變得更好。', 0),
    (26, '彩鑽', 5, '一顆可以換一顆鑽石。', 0),
    (28, '龍幣', 5, '龍之寶庫只收這個。', 0),
    (31, '歌譜殘頁', 3, '湊幾頁就能哼兩句。', 0),
    (33, '歌譜', 4, '完整的一首，還附和聲。', 0),
    (37, '總譜', 5, '全團的譜都在這裡，翻頁要小心。', 0),
    (39, '塵珠粉', 3, '磨碎的珠子，餵給別的珠子吃。', 0),
    (40, '鼓令', 4, '在無盡塔裡，拿它可以敲一次鼓。', 0),
    (41, '礦燈油', 3, '沒有燈就不能下礦。', 0),
    (45, '儲值', 5, '儲值的數目。', 0),
    (48, '重逢幣', 4, '回來的人才有，可以換重逢禮。', 0),
    (309401, '巔峰幣', 4, '在山頂上撿的，風很大。', 0),
    (8888, '礦場積分', 3, '礦場排名看這個。', 0),
]:
    entry, name, quality, text, most = row
    item(entry, name, MONEY, entry, MATERIAL if entry in (20, 31, 33, 37) else USE if entry in (4, 26) else NOWHERE, quality, text, most=most)

# What heroes drink and grow by
item(102, '小藥水', POTION, 11, USE, 2, '當歸熬的。苦，但有效。', 200, 300)
item(103, '中藥水', POTION, 12, USE, 3, '當歸多熬了一個鐘頭。', 800, 1500)
item(104, '大藥水', POTION, 13, USE, 4, '一口喝完，不准剩。', 3000, 6000)
item(201, '熱包子', SUPPLY, 20, USE, 3, '吃一個，恢復60點體力。', 0, 0, (60, 0))
item(202, '薄荷茶', SUPPLY, 21, USE, 3, '喝一杯，恢復30點活力。', 0, 0, (30, 0))
item(203, '秘境地圖', SUPPLY, 22, USE, 3, '照著走，多出10點行動力。', 0, 0, (10, 0))
item(204, '挑戰券夾', SUPPLY, 23, USE, 3, '打開來，裡面有5張挑戰券。', 0, 0, (5, 0))
item(210, '鐵槌', SUPPLY, 210, NOWHERE, 3, '鐵伯打的，只敲金蛋，不敲人。')
item(700, '突破石', GROWTH, 30, MATERIAL, 4, '敲開它，就突破了。敲不開，明天再敲。')
item(9999, '精煉石', GROWTH, 31, MATERIAL, 4, '磨神器用，越磨越亮。')

# Letters from those whom heroes have helped, by what the hero does and who he is
for k, (who, kind) in enumerate([('衝在前面的', 1), ('擋在前面的', 2), ('在後面幫忙的', 5)]):
    for sex, name in ((1, '大哥'), (2, '大姐')):
        item(2411 + 2 * k + sex - 1, '感謝信・%s%s' % ('攻防輔'[k], name), FAME, 2411 + 2 * k + sex - 1, MATERIAL, 4, '「給%s%s：謝謝你。」字很醜，心意很大。' % (who, name), 0, 10, (kind, sex))

# Tickets
item(30, '翻牌券', TICKET, 46, NOWHERE, 3, '九璃說這張不是她畫的。一張翻一次牌。')
item(410, '火柴盒', TICKET, 40, USE, 4, '點一根，打開一個覺醒寶盒。')
item(411, '覺醒石', GROWTH, 41, MATERIAL, 4, '裝備在夢裡想起自己是誰，需要它。')
item(412, '覺醒晶', GROWTH, 42, MATERIAL, 5, '很少見。裝備會想起最重要的那一天。')
item(450, '遠行徽章', GROWTH, 43, MATERIAL, 3, '把燈油送到了，蓋一個章。')
item(24, '換貨籤', TICKET, 47, USE, 3, '在燈芯舖出示一張，老闆就把貨架重新排過。')
item(451, '招呼券', TICKET, 44, USE, 3, '在街口喊一聲，看看誰會回頭。')
item(452, '邀請函', TICKET, 45, USE, 5, '寫得很客氣，很難拒絕。')

# A small lamp for every hero, and wicks that fit any
LAMP = {2: '%s家裡有一盞小燈。燈芯夠了，他看見燈亮，就會來。', 3: '%s家裡的小燈，要多一點燈芯才點得亮。', 4: '%s家裡的燈很大，得慢慢湊。'}
for entry, name, weapon, vocation, quality, last in HEROES:
    item(entry, name + '燈芯', WICK, entry, WICKS, last + 1, LAMP[last] % name, 0, 0, (5 * last, 0))     # falls apart into rebirth stones
for entry, name, text in [(400021, '無名燈芯', '沒寫名字，三品以下的魔導士都能用。'), (400022, '遠客燈芯', '路很遠的魔導士也看得見。'), (400023, '貴客燈芯', '那八位了不起的客人，看到它才肯來。'),
                          (400024, '同鄉燈芯', '同一個家鄉的，聞得出來。'), (400025, '故人燈芯', '很久不見的人，燈還替他留著。')]:
    item(entry, name, ANYONE, entry, WICKS if entry < 400023 else NOWHERE, min(entry - 400018, 6), text)

# What weapons remember
for entry, name, weapon, vocation, quality, last in HEROES:
    item(500000 + entry, weapon + '之憶', WEAPON, entry, MATERIAL, last + 1, '%s的%s想起了從前的一件事。' % (name, weapon))

# Metals by tier: ingots numbered one to five, and the grit that goes with them
TIERS = [(2, '銅', 1), (3, '鐵', 4), (4, '銀', 5), (5, '金', 5)]
for quality, metal, count in TIERS:
    for k in range(count):
        title = metal + '錠' + ('・' + '一二三四五'[k] if count > 1 else '')
        item(10000 + quality * 100 + k * 10, title, GROWTH, 0, MATERIAL, quality, '鐵伯說這塊%s還行。' % metal, 50 * 4 ** (quality - 2) * (k + 1), 0)
    if quality > 2:                 # copper needs none
        item(10090 + quality * 100, metal + '砂', GROWTH, 0, MATERIAL, quality, '鑄造時撒一把，接縫才牢；拿來擦裝備，越擦越亮。', 20 * 4 ** (quality - 2), 10 * 3 ** (quality - 3))

# Star items: the fourteen kitchen constellations. They fall apart into star stones
STARS = ['草鞋座', '湯勺座', '茶壺座', '竹籃座', '雨傘座', '板凳座', '風箏座', '剪刀座', '算盤座', '風車座', '石磨座', '大鼓座', '帆船座', '晨燈座']
STAR_ITEMS = [n * 1000 for n in (105, 106, 107, 108, 110, 111, 112, 113, 114, 115, 116, 117, 118, 119)]
for k, (entry, name) in enumerate(zip(STAR_ITEMS, STARS)):
    item(entry, name, STAR, entry, RUNES, 2 + k // 4, ['右腳那顆磨平了，還是走得到天亮。', '斗翁每次看到它，就餓了。', '壺嘴朝東的時候，天快亮了。', '縫很大，流星都從這裡掉下來。', '下雨的晚上看不見。斗翁說這不公平。', '四顆都在，才坐得穩。', '線太長，斗翁還沒看到另一頭。', '請離風箏座遠一點。', '斗翁數星星數到一半，改用它數。', '看久了會轉。轉的是斗翁。', '一個晚上轉半圈，不急。', '打雷的時候，斗翁說是它。', '水手靠它回家。海棠說她不用。', '中間最亮的那一顆，現在空著。'][k], 200 * (k + 1), 0, (4, 8 * (k + 1)), level=1 + max(0, k - 1) * 5)

# Gems of five kinds, one of each in an artifact; four of one make the next. What they give at first, and how it grows
GEM_RANKS = ['碎', '粗', '清', '亮', '暖', '明']
GEM_KINDS = [('玉', [2001, 1001, 0], [20, 100], 2.2), ('紅晶', [2001, 0, 0], [30, 0], 2.2), ('藍晶', [3001, 0, 0], [15, 0], 2.2),
             ('黃晶', [1001, 0, 0], [300, 0], 2.2), ('紫晶', [2002, 1002, 0], [40, 40], 1.6)]
GEM_STONES = [[40101 + 100 * kind + rank for rank in range(6)] for kind in range(5)]
for kind, (name, *_) in enumerate(GEM_KINDS):
    for k, entry in enumerate(GEM_STONES[kind]):
        item(entry, GEM_RANKS[k] + name, GEM, entry, GEMS, 1 + k, '嵌在神器上。摸起來%s。' % ['刺刺的', '粗粗的', '涼涼的', '滑滑的', '暖暖的', '亮亮的'][k], 100 * 4 ** k, 0, (kind + 1, 0))

# Talent stones, by vocation
for k, (name, who) in enumerate([('銳氣石', '攻擊'), ('沉穩石', '防禦'), ('先機石', '控制'), ('同心石', '輔助')]):
    item(60001 + k, name, GROWTH, 60001 + k, MATERIAL, 4, '%s型魔導士練天賦用。' % who)

# Runes: one brush stroke each
for k, name in enumerate(['點符', '橫符', '豎符', '撇符', '捺符', '鉤符']):
    item(26011 + k, name, MATERIAL, 26011 + k, MATERIAL, 3 + k // 2, '翰林寫的一筆。湊六筆就是一個好字。')
item(26005, '空白符紙', MATERIAL, 26005, MATERIAL, 3, '還沒落筆，最值錢的就是這時候。')

# Sparks: sweets for each kind, tinder for all, and what their beads need
for k, name in enumerate(['泡泡', '燎燎', '泥泥', '芽芽', '颼颼', '鏘鏘', '亮亮']):
    item(2301 + k, name + '糖', SPARK, 2301 + k, MATERIAL, 4, '%s最愛吃的口味。' % name)
item(200131, '火種', SPARK, 2310, MATERIAL, 3, '每一顆星火都要吃的小點心。')
item(200132, '晨火種', SPARK, 2311, MATERIAL, 5, '晨燈的火留下來的，吃一口就長大。')
item(26100, '串珠線', SPARK, 2312, MATERIAL, 4, '珠子要升品，先換一條結實的線。')

# What the old dragon likes, what crystals eat, and their pieces
for entry, name, quality, text in [(212001, '燈油', 3, '老燈龍聞到就會動一動鼻子。'), (212002, '陳年燈油', 4, '放了十年，香得龍都翻身。'), (212003, '桂花燈油', 5, '龍會小聲地說：再一點。'),
                                   (212004, '橙皮燈油', 4, '提神，對賴床的龍很有用。'), (212005, '雪松燈油', 4, '龍尾最喜歡，暖。'), (212006, '晨露燈油', 6, '三瓶雪松熬成的，龍會睜開一隻眼睛。')]:
    item(entry, name, GROWTH, entry, MATERIAL, quality, text)
item(213001, '龍鱗粉', CRYSTAL_FOOD, 213001, CRYSTALS, 3, '撒在龍晶上，亮一點點。', 0, 20)
item(211001, '月礦', MATERIAL, 211001, MATERIAL, 3, '夜裡自己會發光的石頭，四塊能榨一瓶燈油。', 50, 0)
item(211002, '日礦', CRYSTAL_FOOD, 211002, CRYSTALS, 4, '握久了會暖手，龍晶也喜歡。', 200, 100)
item(214001, '星礦', MONEY, 214001, NOWHERE, 4, '礦場裡最亮的那種，龍晶商店收。')
CRYSTAL_NAMES = []
for dragon in ['炬龍', '霧龍', '岳龍', '潮龍', '曉龍']:
    CRYSTAL_NAMES += [dragon + part for part in ('鱗', '角', '心')]
for k, name in enumerate(CRYSTAL_NAMES):
    item(210001 + k, name + '碎片', CRYSTAL_PIECE, 210001 + k, CRYSTALS, 3 + k % 3, '湊齊了，就是一顆%s。' % name)
CRYSTAL_PARTS = [210001 + k for k in range(len(CRYSTAL_NAMES))]
VARIANTS = ['外海鱗', '外海角', '外海心', '月夜鱗', '月夜角', '月夜心', '山門心', '林間心', '老港鱗', '老港角', '老港心']
for k, name in enumerate(VARIANTS):
    item(210019 + k, name + '碎片', CRYSTAL_PIECE, 210019 + k, NOWHERE, 3 + '鱗角心'.index(name[-1]), '湊齊了，就是一顆%s。' % name)

# Marks of guilds and frames of heads
for k, name in enumerate(['布旗', '木徽', '鐵徽', '冰徽', '金徽', '燈徽']):
    item(51000 + k, name, HIDDEN, 51000 + k, NOWHERE, 1 + k, '公會門上掛的。', most=1)
FRAMES = [(200164, 101, '紙燈框'), (200166, 103, '荷葉框'), (200167, 104, '雪花框'), (200170, 107, '齒輪框'), (200172, 109, '浪花框'), (200175, 111, '狐火框'), (200179, 113, '龍鱗框'), (200184, 115, '晨光框')]
for entry, frame, name in FRAMES:
    item(entry, name, SUPPLY, 90, USE, 5, '用了之後，頭像就有%s。' % name, most=1)

# Parcels: who packed them
item(200001, '老湯的包裹', BOX, 1, USE, 4, '打開先有一股湯香，然後才是獎勵。', arg=(1500001, 0))
item(200002, '咚咚的包裹', BOX, 1, USE, 5, '還沒打開就在響。', arg=(1500002, 0))
item(200044, '當歸的包裹', BOX, 1, USE, 4, '藥水、藥水，還有一張字條：記得吃飯。', arg=(1500044, 0))
item(200048, '曇香的包裹', BOX, 1, USE, 4, '只在晚上打得開。現在就是晚上。', arg=(1500048, 0))
item(20206, '九璃的包裹', CHOICE, 1, USE, 5, '只能選一樣。她說每一樣都是最好的。', arg=(100020, 0))
item(20207, '呱爺的包裹', CHOICE, 1, USE, 4, '選一條魚。不是，選一樣材料。', arg=(100021, 0))
item(20208, '柳弦的包裹', CHOICE, 1, USE, 5, '她數過了，正好四樣，你拿一樣。', arg=(100022, 0))

COLUMNS = ('entry name class auto_sell tag order level quality icon required_level stackable use_start_time use_end_time '
           'price exp access description arg tab is_notice notice_item effect')


def pieces():
    """Every artifact is put together from pieces: they are called after it."""
    if 'artifact_info' not in TABLES:
        return
    columns, lines = TABLES['artifact_info']
    for line in lines:
        row = dict(zip(columns, line))
        for k, entry in enumerate(entry for entry in row['item'] if entry and entry not in ROWS):
            whole = TEXTS[row['name']]
            item(entry, '%s碎片・%s' % (whole, '一二三四五六'[k]), MATERIAL, entry, ARTIFACTS, row['quality'], '湊齊了，就能拼出%s。' % whole, icon=entry)


def build():
    pieces()
    table('item_info', COLUMNS, sorted(ROWS.values()))
    compose = [(stones[k + 1], [stones[k], 0, 0], [4, 0, 0], 0) for stones in GEM_STONES for k in range(5)]
    compose += [(STAR_ITEMS[k + 1], [STAR_ITEMS[k], 0, 0], [3, 0, 0], 0) for k in range(3, 13)]
    compose.append((212006, [212005, 0, 0], [3, 0, 0], 1))
    compose.append((212001, [211001, 0, 0], [4, 0, 0], 1))
    table('item_compose', 'item_id material amount decompose_unable', compose)
    # Star items give attack, defence and health in turn with their rank; gems by what they are set into.
    attributes = []
    for k, entry in enumerate(STAR_ITEMS):
        grow = 1.32 ** k
        attributes.append((entry, [2001, 3001, 1001], [float(nice(12 * grow)), float(nice(5 * grow)), float(nice(60 * grow))]))
    for stones, (_, classes, first, growth) in zip(GEM_STONES, GEM_KINDS):
        for k, entry in enumerate(stones):
            attributes.append((entry, classes, [float(nice(value * growth ** k)) for value in first] + [0.0]))
    table('item_attr_info', 'entry attr_class attr_value', attributes)
    table('drop_select', 'refer drop_id', [(100020, 1210000), (100020, 1000216), (100020, 1250010), (100021, 1250020), (100021, 1250021), (100021, 1250022),
                                           (100022, 1250030), (100022, 1250031), (100022, 1250032), (100022, 1250033)])
    drop(1210000, (451, 5))
    drop(1000216, (410, 10))
    drop(1250010, (452, 2))
    drop(1250020, (10390, 30))
    drop(1250021, (10490, 20))
    drop(1250022, (10590, 10))
    for k in range(4):
        drop(1250030 + k, (60001 + k, 20))
    drop(1500001, (1, 50000), (102, 10), (20, 100))
    drop(1500002, (1, 200000), (104, 5), (3, 50))
    drop(1500044, (103, 5), (102, 10))
    drop(1500048, (20, 80), (1, 60000))
