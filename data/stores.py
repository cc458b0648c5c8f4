"""Stores, the mall, and what real money buys."""
from people import HEROES
from rows import *

DIAMONDS = 3
TEN_TIMES, ALL, BUTTON, NEVER = 0, 1, 2, 3      # when a store changes its goods
CHANGES = {'ten': TEN_TIMES, 'all': ALL, 'button': BUTTON, 'never': NEVER}
WICK_STORE = N['STORE_JIANG_HUN_ENTRY']         # players can also pay with a ticket to change its goods


def price_steps(prices):
    """'30:5 50:15 80:999': 30 for each of the first five, 50 for each of the next fifteen, then 80.

    End with 999: after the last step some things are free, and others can't be bought."""
    return as_json([[int(part) for part in step.split(':')] for step in prices.split(' ')])


def refresh_rule(how, times):
    """When a store changes its goods. `RefreshRule` in src/app/rules/store.cpp explains the parts."""
    parts = [[how], [1, *times.split(',')] if times else [1, 0], [2, 0]]
    if how == BUTTON:
        parts += [[3, 1, 1140], [4, 7200, 5]]           # as often as privilege 1140 allows; free every two hours
    return as_json(parts)


def items_for(name):
    """What `wicks` and `memories` in the list of goods stand for: (item, extra price)."""
    if name == 'wicks':
        return [(hero.id, 100 * (hero.quality == 3)) for hero in HEROES
                if hero.best == 3 and hero.name not in ('糯米', '洪鐘')]
    return [(500000 + hero.id, 0) for hero in HEROES]


def goods():
    stores = {store.name: store for store in read_list('stores')}
    for row in read_list('goods'):
        store, (name, amount) = stores[row.store], row.thing.split('×')
        is_one = name[-1] > 'z'         # names of things end with a Chinese character
        things = [(*thing(name), 0)] if is_one else [(ITEM, entry, dearer) for entry, dearer in items_for(name)]
        for category, entry, dearer in things:
            sale = row.sale or 100
            yield Row(store=store.store, drop_type=category, item=entry, amount=int(amount), weight=row.often,
                      price_item=[row.money or store.money, 0], price=[(row.price + dearer) * sale // 100, 0],
                      buy_rule='[[1,0,0]]', limit=row.limit, sale=sale)


def stores(offers):
    groups = {}
    for k, store in enumerate(read_list('stores')):
        first = 22000000 + k * 10
        if store.group not in groups:
            groups[store.group] = set_text(22010000 + len(groups), store.group)
        how, _, times = store.change.partition(' ')
        count = sum(offer.store == store.store for offer in offers)
        talk, touched = [[str(set_text(first + 3 * n + m + 1, line)) for m, line in enumerate(text.split('  '))]
                         for n, text in enumerate(store.texts)]
        yield Row(entry=store.store, idx=store.order, name=set_text(first, store.name),
                  goods_amount=count if how == 'never' else max(6, min(12, count)),
                  refresh_rule=refresh_rule(CHANGES[how], times),
                  refresh_cost=as_json([[store.refresh, 999]]) if store.refresh else '0',
                  refresh_cost_item=DIAMONDS if store.refresh else 0,
                  rep_cost_item=24 if store.store == WICK_STORE else 0, function_id=store.function, can_repeat=1,
                  parent=groups[store.group], npc_talk=','.join(talk), npc_click_talk=','.join(touched),
                  display_res=store.money, is_display=int(store.listed == 'yes'))


DEFAULT_PRICES = [(60, 30), (180, 90), (300, 150), (660, 330), (980, 490), (1980, 990), (3380, 1690), (6000, 2990)]
CHANNEL = 1027
CHANNEL_PRICES = [(60, 30), (100, 50), (180, 90), (300, 150), (500, 250), (680, 340), (980, 490), (1280, 640),
                  (1980, 990), (2580, 1290), (3280, 1640), (4880, 2440), (6000, 3000), (6480, 3240), (10000, 5000),
                  (15000, 7500), (20000, 10000)]
PACK_PRICES = [8, 12, 18, 25, 28, 30, 38, 40, 45, 48, 50, 58, 60, 68, 78, 80, 88, 98, 100, 108, 118, 128, 138, 148, 158,
               168, 188, 198, 208, 218, 238, 258, 298, 328, 388, 448, 488, 518, 618]


def diamonds_for(price):
    """Each pack has as many diamonds as its price buys elsewhere, so all other items are free."""
    return '3鑽石', 2 * price


def build():
    offers = [Row(entry=entry, **offer) for entry, offer in enumerate(goods(), 1001)]
    table('store_info', stores(offers), by='entry')
    table('store_goods_info', offers)
    mall = []
    for row in read_list('mall'):
        (category, item, amount), = bundle(row.thing)
        mall.append(Row(entry=row.id, category=category, item_id=item, item_amount=amount,
                        item_price=price_steps(row.prices), level_limit=row.level, original_cost=row.before,
                        VIP_notice=int(row.tag == 'VIP')))
    table('mall_goods_info', mall)
    products = []
    for zone, prices in ((0, DEFAULT_PRICES), (CHANNEL, CHANNEL_PRICES)):
        for k, (amount, price) in enumerate(prices):
            entry = len(products) + 1
            products.append(Row(entry=entry, product_id='diamond_%d_%d' % (zone, price),
                                name=set_text(22020000 + amount, '%d鑽石' % amount), amount=amount, price=price,
                                first_rebates=amount, rebates=amount // 10 if k else 0, xp=amount,
                                icon=min(8, 1 + k * 8 // len(prices)), description=set_text(22090000, '首次購買加倍'),
                                display=1, tolva_shop_price=price * 9 // 10, zone=zone))
    table('recharge_info', products)
    table('gift_packs',
          [Row(id=1, price=5, times=1, drop_id=drop(1600001, diamonds_for(5), '451招呼券×5, 1金幣×100000'),
               product_id='pack_5', description=set_text(22040001, '一碗湯的錢')),
           Row(id=2, price=15, times=3, drop_id=drop(1600002, diamonds_for(15), '452邀請函×1, 20進階石×300'),
               product_id='pack_15', description=set_text(22040002, '一鍋湯的錢'))])
    table('gift_packs_activity_recharge',
          [Row(id=k + 1, price=p, product_id='activity_%d' % p) for k, p in enumerate(PACK_PRICES)])
