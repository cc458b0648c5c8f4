"""What is for sale: the stores of the town, the mall, and what real money buys."""
from rows import *
from people import HEROES

TEN_TIMES, FIXED, BUTTON, NEVER = 0, 1, 2, 3      # how a store changes its goods
GOLD, GEMS = 1, 3


def rule(mode, times=0, by_vip=False, free=False):
    parts = [[mode], [1] + (times or [0]), [2, 0]]
    if by_vip:
        parts.append([3, 1, 1140])
    if free:
        parts += [[4, 7200, 5]]
    return array(parts)


# entry, order, name, group, function, money shown, rule, pays a refresh, listed, the keeper's lines, what he says when touched
STORES = [
    ('STORE_ARENA_ENTRY', 20, '競技場', '競技場', 500, 10, rule(TEN_TIMES, ['12:00', '24:00']), (GEMS, 20), 1, ['贏來的錢，花起來最痛快。', '輸了也可以看看。', '磐岳上次買了一把椅子。'], ['別摸，會倒。', '要買就快，他們要來了。', '我數到三。']),
    ('STORE_TOPFIGHT_ENTRY', 21, '巔峰賽', '競技場', 506, 309401, rule(FIXED, ['24:00']), (0, 0), 1, ['山頂進的貨，特別冷。', '風大，抓好。', '這裡看得見全部的人。'], ['哈啾。', '小心腳邊。', '別往下看。']),
    ('STORE_GUILD_HALF_PRICE_ENTRY', 30, '公會', '公會', 306, 21, rule(TEN_TIMES, ['12:00', '24:00']), (GEMS, 20), 1, ['老朋友，給你老朋友的價格。', '今天半價，昨天是一半再多一點。', '秤得準不準？當然準。'], ['呼嚕。', '尾巴不賣。', '再摸加錢。']),
    ('STORE_DUNGEON_ENTRY', 50, '地城', '地城', 941, 3, rule(NEVER), (0, 0), 1, ['這麼深的地方也有人開店，是我。', '燈油算你便宜。', '往前還很長。'], ['嚇我一跳。', '小聲點，有回音。', '回音。']),
    ('STORE_BOT_ENTRY', 41, '遠征', '遠征', 942, 14, rule(TEN_TIMES, ['24:00']), (GEMS, 20), 1, ['舊錢也是錢。', '這個是真的古董。那個昨天做的。', '遺跡裡風很大吧？'], ['輕一點，三百年了。', '碎了。……開玩笑的。', '要收據嗎？']),
    ('STORE_DRAGON_ENTRY', 60, '龍之寶庫', '龍晶', 458, 28, rule(FIXED, ['24:00']), (0, 0), 0, ['龍不在。龍說可以賣。', '只收龍幣。', '口令？……好，請進。'], ['別吵醒牠。', '口令？', '這是鱗片，不是我的。']),
    ('STORE_HALVANE_ENTRY', 42, '聯戰', '遠征', 1008, 17, rule(FIXED, ['24:00']), (0, 0), 1, ['五個人一起來，站得下嗎？', '一個人花也可以。', '算你們團體價。'], ['一個一個來。', '誰摸的？', '五隻手！']),
    ('STORE_JIANG_HUN_ENTRY', 10, '燈芯', '燈芯', 302, 18, rule(BUTTON, None, True, True), (GEMS, 20), 1, ['每一根都記得自己的主人。', '今天有你找的那位。', '燈亮了，他就會來。'], ['癢。', '別吹，會滅。', '要點點看嗎？']),
    ('STORE_SHEN_HUN_ENTRY', 11, '星座', '燈芯', 303, 4, rule(BUTTON, None, True, True), (GEMS, 20), 1, ['星座論顆賣，不論斤。', '湯勺座剛到，還熱的。', '斗翁欠我三顆。'], ['那顆是燈。', '會燙。', '噓，它們在睡。']),
    ('STORE_JING_JI_CHANG_REWARD_ENTRY', 22, '排名獎勵', '競技場', 500, 10, rule(NEVER), (0, 0), 1, ['名次越前，貨架越高。', '夠得到的都能買。', '再往上一點。'], ['夠不到吧？', '我也夠不到。', '去拿梯子。']),
    ('STORE_QUENMARO_REWARD_ENTRY', 70, '千燈塔', '塔', 504, 11, rule(NEVER), (0, 0), 1, ['爬得越高，燈越亮。', '每一層都有人記得你。', '要不要跟我討價還價？'], ['這盞不行。', '你的影子不錯。', '燙的。']),
    ('STORE_DRAGON_SPIRIT_ENTRY', 61, '龍晶', '龍晶', 312, 214001, rule(TEN_TIMES, ['24:00']), (GEMS, 50), 1, ['星礦換龍晶，公道。', '五條龍的都有。', '心比較貴，心都比較貴。'], ['割手。', '聽見龍打呼了嗎？', '放下，慢慢地。']),
    ('STORE_MI_JING_REWARD_ENTRY', 40, '秘境', '遠征', 501, 39, rule(FIXED, ['24:00']), (0, 0), 1, ['走過的地方越多，我越熟。', '這是你上次掉的。', '地圖背面還有一張地圖。'], ['別踩到苗。', '那是真的樹。', '噓。']),
    ('STORE_AWAKEN_ENTRY', 80, '覺醒', '覺醒', 22, 410, rule(NEVER), (0, 0), 1, ['回憶不能賣，但可以換。', '盒子開越多，櫃子越滿。', '這把劍昨天哭了。'], ['它認得你。', '輕輕放。', '別問它戰績。']),
    ('STORE_TOWER_ENTRY', 71, '無盡塔', '塔', 940, 40, rule(NEVER), (0, 0), 1, ['熱吧？熱氣往上跑。', '再上一層就有風。……騙你的。', '鼓令在左邊。'], ['咚！', '別敲櫃檯。', '流汗了？']),
    ('STORE_LUCKY_PANEL_ENTRY', 90, '轉盤', '轉盤', 202, 19, rule(NEVER), (0, 0), 0, ['轉到頭暈？坐。', '手氣不好，這裡補。', '一枚一枚慢慢花。'], ['還在轉。', '停！', '你猜哪一格？']),
    ('STORE_WORLDCUP_NOREFRESH_ENTRY', 91, '競猜', '競猜', 205, 3, rule(NEVER), (0, 0), 0, ['猜中的人總說是實力。', '骰子？什麼骰子？', '下一場我看好你。'], ['嘿！', '買定離手。', '海棠來過了。']),
    ('STORE_WORLDCUP_ENTRY', 92, '晚場', '競猜', 205, 3, rule(FIXED, ['24:00']), (0, 0), 0, ['每天半夜補貨。', '先吃飯，再下注。', '上一場？別提了。'], ['燙！', '排隊。', '哨子還我。']),
]

# What a store sells: (what, how many, price, how often drawn, limit, discount)
WICKS_COMMON = [h[0] for h in HEROES if h[5] == 3 and h[0] not in (3151, 3121)]
EVERYDAY = [(102, 20, 40, 20, 5, 100), (103, 10, 60, 20, 5, 100), (20, 100, 80, 20, 5, 100), (10390, 10, 60, 20, 5, 100), (10490, 5, 90, 15, 5, 100), (451, 2, 60, 10, 3, 80)]


def goods():
    """(store, category, entry, amount, weight, currency, price, tab, limit, discount)"""
    def of(name, money, offers, tab=0):
        for what, amount, price, weight, limit, sale in offers:
            category, entry = what if isinstance(what, tuple) else (ITEM, what)
            yield N[name], category, entry, amount, weight, money, price, tab, limit, sale

    yield from of('STORE_ARENA_ENTRY', 10, EVERYDAY + [(3131, 5, 300, 10, 1, 100), (3161, 5, 300, 10, 1, 100), (1031, 5, 200, 15, 2, 100), (2021, 5, 200, 15, 2, 100)])
    yield from of('STORE_TOPFIGHT_ENTRY', 309401, [(20206, 1, 60000, 10, 1, 100), (26005, 1, 40000, 10, 1, 100), (412, 2, 40000, 10, 2, 100), (411, 10, 20000, 10, 5, 100), (25, 5, 15000, 10, 5, 100), (9999, 10, 12000, 10, 5, 100),
                                                   (700, 30, 12000, 10, 5, 100), (400022, 5, 30000, 10, 2, 100), (20, 300, 6000, 10, 0, 100)])
    yield from of('STORE_GUILD_HALF_PRICE_ENTRY', 21, [(31, 30, 150, 20, 5, 50), (33, 1, 400, 10, 2, 50), (2011, 5, 200, 15, 2, 100), (2061, 5, 200, 15, 2, 100), (3061, 5, 300, 10, 1, 100),
                                                       (20, 100, 80, 20, 5, 50), (37, 1, 1500, 10, 1, 100), (2, 30, 100, 10, 2, 100), (102, 20, 40, 20, 5, 50), (451, 2, 80, 10, 3, 100)])
    yield from of('STORE_DUNGEON_ENTRY', 3, [(212001, 20, 30, 10, 5, 80), (212002, 5, 50, 10, 5, 80), (212004, 10, 40, 10, 3, 80), (212005, 3, 90, 10, 3, 100), (20, 200, 40, 10, 3, 80), (104, 5, 40, 10, 3, 80)])
    yield from of('STORE_BOT_ENTRY', 14, [(700, 10, 200, 15, 3, 100), (2071, 5, 200, 10, 2, 100), (3031, 5, 200, 10, 2, 100), (2031, 5, 200, 10, 2, 100), (60001, 5, 120, 10, 3, 100),
                                          (60002, 5, 120, 10, 3, 100), (60003, 5, 120, 10, 3, 100), (60004, 5, 120, 10, 3, 100), (20, 100, 80, 20, 5, 100)])
    # Old stones from the ruins, a few of each kind
    yield from of('STORE_BOT_ENTRY', 14, [(40101 + 100 * kind, 4, 80, 15, 5, 100) for kind in range(5)])
    # For badges: wicks of whomever one likes, and parcels to choose from
    yield from of('STORE_BOT_ENTRY', 450, [(400021, 5, 15, 15, 2, 100), (400022, 1, 12, 15, 2, 100), (20207, 1, 12, 15, 2, 100), (20208, 1, 15, 15, 2, 100)])
    yield from of('STORE_DRAGON_ENTRY', 28, [((CRYSTAL, 1001), 1, 600, 10, 1, 100), (210002, 10, 400, 10, 2, 100), (210005, 10, 400, 10, 2, 100), (210008, 10, 400, 10, 2, 100), (210011, 10, 400, 10, 2, 100),
                                             (210014, 10, 400, 10, 2, 100), (213001, 50, 100, 10, 0, 100), (212003, 5, 200, 10, 5, 100)])
    yield from of('STORE_HALVANE_ENTRY', 17, [(400022, 5, 1500, 10, 2, 100), *[((SPARK, 2303001 + 10000 * kind), 1, 8000, 10, 1, 100) for kind in range(1, 8)], (412, 1, 1200, 10, 2, 100), (411, 5, 600, 10, 5, 100), (25, 3, 800, 10, 3, 100), (20, 200, 200, 10, 0, 100)])
    yield from of('STORE_JIANG_HUN_ENTRY', 18, [(entry, 5, 250 if h[4] == 3 else 150, 10, 1, 100) for h in HEROES for entry in [h[0]] if entry in WICKS_COMMON])
    yield from of('STORE_SHEN_HUN_ENTRY', 4, [(entry, 2, 60 + 25 * k, 20 - k, 2, 100) for k, entry in enumerate([105000, 106000, 107000, 108000] + [110000 + 1000 * n for n in range(10)])])
    yield from of('STORE_JING_JI_CHANG_REWARD_ENTRY', 10, [(3201, 10, 800, 10, 1, 100), (3131, 10, 800, 10, 1, 100), (452, 2, 1000, 10, 2, 100), (25, 3, 800, 10, 2, 100), (412, 1, 1500, 10, 1, 100), (9999, 10, 600, 10, 3, 100)])
    yield from of('STORE_QUENMARO_REWARD_ENTRY', 11, [(9999, 5, 250, 10, 5, 100), (411, 3, 300, 10, 5, 100), (700, 10, 250, 10, 5, 100), (10590, 5, 200, 10, 5, 100), (10530, 5, 150, 10, 5, 100), (10540, 5, 200, 10, 5, 100), (3041, 10, 900, 10, 1, 100), (25, 2, 500, 10, 2, 100), (104, 5, 100, 10, 0, 100)])
    yield from of('STORE_DRAGON_SPIRIT_ENTRY', 214001, [(210001 + 3 * k, 5, 150, 15, 2, 100) for k in range(5)] + [(210002 + 3 * k, 5, 400, 8, 1, 100) for k in range(5)] + [(213001, 20, 60, 20, 5, 100), (212001, 20, 80, 20, 5, 100),
                                                      (212002, 5, 200, 10, 5, 100), (212003, 5, 500, 10, 5, 100), (212004, 5, 600, 10, 5, 100), (212005, 5, 800, 10, 5, 100)])
    yield from of('STORE_MI_JING_REWARD_ENTRY', 39, [((BEAD, 2600101 + 10000 * kind), 1, 45, 10, 0, 100) for kind in range(1, 9)] + [(26100, 1, 120, 10, 0, 100), (200131, 10, 100, 10, 5, 100)]
                  + [(2301 + k, 10, 60, 10, 5, 100) for k in range(7)] + [((SPARK, 2301001 + 10000 * kind), 1, 1200, 10, 1, 100) for kind in range(1, 8)] + [(1021, 10, 600, 10, 1, 100), (2101, 10, 600, 10, 1, 100), (204, 1, 150, 10, 1, 100)])
    yield from of('STORE_AWAKEN_ENTRY', 410, [(500000 + h[0], 2, 12, 10, 5, 100) for h in HEROES] + [(411, 5, 4, 10, 0, 100), (412, 1, 10, 10, 5, 100)])
    yield from of('STORE_TOWER_ENTRY', 40, [(3271, 10, 20, 10, 1, 100), (4401, 10, 20, 10, 1, 100), (200131, 10, 3, 10, 5, 100), (200132, 1, 4, 10, 5, 100), *[((SPARK, 2302001 + 10000 * kind), 1, 200, 10, 1, 100) for kind in range(1, 8)], (452, 1, 10, 10, 2, 100), (9999, 5, 5, 10, 5, 100)])
    yield from of('STORE_LUCKY_PANEL_ENTRY', 19, [(412, 1, 60, 10, 0, 100), (452, 1, 40, 10, 0, 100), (400022, 1, 30, 10, 0, 100), (25, 1, 25, 10, 0, 100), (20, 100, 10, 10, 0, 100), (104, 2, 8, 10, 0, 100)])
    yield from of('STORE_WORLDCUP_NOREFRESH_ENTRY', 3, [(451, 5, 90, 10, 5, 60), (102, 30, 40, 10, 5, 60), (20, 200, 60, 10, 5, 60)])
    yield from of('STORE_WORLDCUP_ENTRY', 3, [(10490, 20, 90, 10, 5, 60), (2, 60, 50, 10, 2, 80), (700, 20, 120, 10, 3, 70)])


MALL = [
    # category, entry, amount, tiers, level, price before
    (ITEM, 201, 1, [[30, 5], [50, 15], [60, 30], [80, 150]], 1, 60), (ITEM, 202, 1, [[20, 5], [40, 10], [60, 999]], 22, 40), (ITEM, 451, 10, [[90, 999]], 1, 120), (ITEM, 452, 1, [[250, 999]], 1, 280),
    (ITEM, 104, 5, [[60, 10], [80, 999]], 10, 100), (ITEM, 410, 10, [[600, 999]], 24, 800), (ITEM, 412, 1, [[200, 999]], 24, 260), (ITEM, 20, 200, [[100, 5], [120, 999]], 3, 150), (ITEM, 700, 20, [[150, 999]], 38, 200),
    (ARTIFACT, 24990, 1, [[300, 999]], 32, 400), (ITEM, 9999, 10, [[200, 999]], 36, 260), (ITEM, 25, 10, [[300, 999]], 20, 400), (ITEM, 200001, 1, [[128, 999]], 1, 300),
]
DEFAULT_PRICES = [(60, 30), (180, 90), (300, 150), (680, 330), (980, 490), (1980, 990), (3280, 1690), (6000, 2990)]
CHANNEL = 1027
CHANNEL_PRICES = [(60, 30), (100, 50), (180, 90), (300, 150), (500, 250), (680, 340), (980, 490), (1280, 640), (1980, 990), (2580, 1290), (3280, 1640), (4880, 2440), (6000, 3000), (6480, 3240), (10000, 5000), (15000, 7500), (20000, 10000)]
PACK_PRICES = [8, 12, 18, 25, 28, 30, 38, 40, 45, 48, 50, 58, 60, 68, 78, 80, 88, 98, 100, 108, 118, 128, 138, 148, 158, 168, 188, 198, 208, 218, 238, 258, 298, 328, 388, 448, 488, 518, 618]


def paid(price):
    """A pack holds as many diamonds as its price buys alone: what lies beside them is the bargain."""
    return GEMS, 2 * price


def build():
    rows, groups = [], {}
    tokens = {'STORE_JIANG_HUN_ENTRY': 24}      # pay for a refresh in place of money
    for k, (name, order, title, group, function, money, change, (pays, cost), listed, lines, touched) in enumerate(STORES):
        entry, base = N[name], 22000000 + k * 10
        if group not in groups:
            groups[group] = say(22010000 + len(groups), group)
        talk = ','.join(str(say(base + n + 1, line)) for n, line in enumerate(lines))
        click = ','.join(str(say(base + n + 4, line)) for n, line in enumerate(touched))
        rows.append([entry, order, say(base, title), 0, change, array([[cost, 999]]) if cost else '0', pays, tokens.get(name, 0), function, 1, groups[group], talk, click, money, listed])
    offers = [(1001 + k, store, category, item, amount, weight, 0, [money, 0], [price * sale // 100, 0], '[[1,0,0]]', tab, limit, sale)
              for k, (store, category, item, amount, weight, money, price, tab, limit, sale) in enumerate(goods())]
    for r in rows:
        count = sum(o[1] == r[0] for o in offers)
        r[3] = count if r[4] == rule(NEVER) else max(6, min(12, count))
    table('store_info', 'entry idx name goods_amount refresh_rule refresh_cost refresh_cost_item rep_cost_item function_id can_repeat parent npc_talk npc_click_talk display_res is_display', sorted(rows))
    table('store_goods_info', 'entry store drop_type item amount weight position price_item price buy_rule tag limit sale', offers)
    table('mall_goods_info', 'entry category item_id item_amount item_price level_limit original_cost VIP_notice',
          [(k + 1, category, entry, amount, array(tiers), level, before, int(k < 3)) for k, (category, entry, amount, tiers, level, before) in enumerate(MALL)])
    products = []
    for zone, prices in ((0, DEFAULT_PRICES), (CHANNEL, CHANNEL_PRICES)):
        for k, (amount, price) in enumerate(prices):
            entry = len(products) + 1
            products.append((entry, 'diamond_%d_%d' % (zone, price), say(22020000 + amount, '%d鑽石' % amount), amount, price, amount, amount // 10 if k else 0, amount, min(8, 1 + k * 8 // len(prices)),
                             say(22090000, '首次購買加倍'), 1, price * 9 // 10, zone))
    table('recharge_info', 'entry product_id name amount price first_rebates rebates xp icon description display tolva_shop_price zone', products)
    table('gift_packs', 'id price times drop_id product_id description zone',
          [(1, 5.0, 1, drop(1600001, paid(5), (451, 5), (1, 100000)), 'pack_5', say(22040001, '一碗湯的錢'), 0), (2, 15.0, 3, drop(1600002, paid(15), (452, 1), (20, 300)), 'pack_15', say(22040002, '一鍋湯的錢'), 0)])
    table('gift_packs_activity_recharge', 'id price product_id zone', [(k + 1, float(p), 'activity_%d' % p, 0) for k, p in enumerate(PACK_PRICES)])
