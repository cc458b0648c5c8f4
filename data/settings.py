"""The table `variables`: prices, limits, times and chances by name."""
from people import HERO_OF
from rows import *
from stores import price_steps, diamonds_for

FAR = 999


def rank_prizes(first, prizes, *bounds):
    """[rank, drop] pairs. The best rank gets `prizes`, each further one less."""
    return as_json([[bound,
                     drop(first + 10 * k, *[(*thing, rounded(amount * .78 ** k)) for *thing, amount in bundle(prizes)])]
                    for k, bound in enumerate(bounds)])


def prize_boxes(first, prizes, *marks, last=None):
    """[points, drop] pairs. The first box has `prizes`, each further one more, and the last one also `last`."""
    def content(k):
        more = [last] if last and k == len(marks) - 1 else []
        return [(*thing, rounded(amount * (1 + .8 * k))) for *thing, amount in bundle(prizes)] + more
    return as_json([[mark, drop(first + 10 * k, *content(k))] for k, mark in enumerate(marks)])


def drops(first, *contents):
    """Adds a drop for each of these contents, and returns their numbers."""
    return [drop(first + 10 * k, *content) for k, content in enumerate(contents)]


def heroes(names):
    return [HERO_OF[name].id for name in names.split(' ')]


def exploration_prizes():
    """[find, drop] pairs for the bosses of exploration: food of spirits."""
    sweets = [(2301, 2302, 2303, 2304, 2305, 2306, 2307), (2304, 2305, 2306), (2301, 2303), (2302, 2307)]
    return as_json([[3 * kind + quality,
                     random_drop(443000 + 3 * kind + quality,
                                 (1.0, [(10, sweet, (5, 8, 12)[quality - 1]) for sweet in some]),
                                 *([(1.0, [(10, '200132晨火種', 1)])] if quality == 3 else []))]
                    for kind, some in enumerate(sweets) for quality in (1, 2, 3)])


CONSTANT = '[[10,200],[11,150],[12,0],[13,0],[14,0],[15,500],[16,0],[18,40],[20,0],[22,0.5],[23,0],[25,0.5],[37,25]]'
SPOTS = [[-464, 70], [468, 66], [462, -76], [-428, -68], [240, -72], [-252, 72], [-8, -94], [258, 72], [-250, -202]]


def settings():
    # The fight
    yield 'FIGHTATTR_CONSTANT', CONSTANT, '每位隊友都有的基本屬性'
    yield 'FIGHTATTR_NPC_CONSTANT', CONSTANT, '怪物也一樣'
    order = [2001, 3001, 1001, 4001, 10003, 17003, 20003, 21003, 22003, 23003, 24003, 25003, 26003, 27003, 28003]
    yield 'FIGHTATTR_CLASS', order, '怪物屬性的順序'
    yield 'SPELL_RATE', ('{{{0,0.05},{1,0.2},{2,0.33},{3,0.6},{4,1},},{{0,0.2},{1,0.4},{2,0.65},{3,1},{4,0},},'
                         '{{0,0.4},{1,0.7},{2,0.9},{3,1},{4,0},},{{0,0.63},{1,0.85},{2,1},{3,0},{4,0},},'
                         '{{0,1}},{{0,0}},{{0,0}}}'), '特技的機率'
    yield 'NPC_WEAPON_AWAKEN', '{{59,0},{69,3},{79,6},{89,9},{99,12},{999,15}}', '怪物的武器覺醒'
    yield 'TEAMSKILL_DAMAGE', '[0.5,0.4,0.05]'
    yield 'TEAMSKILL_NUMBER', '[3,4,4.5,5,5.5,6]'
    yield 'TEAM_ANGER_TIMES', '[4,3,2.4,2,1.8,1.6]', '人少時，每人存得快一點'
    for key, value in (('TEAM_ANGER_LIMIT', 1000), ('TEAM_ANGER_INIT', 0), ('TEAM_ANGER_ENDTURN', 10),
                       ('HERO_ANGER_LIMIT', 1000), ('PVE_INIT_ANGER', 400), ('AUTO_SWITCH', 10), ('STOP_SWITCH', 8),
                       ('FIGHT_TYPE_LEVEL_VIP_JUMP', 15), ('PLAYER_INIT_ELITE_STAGE_ENTRY', 1010010)):
        yield key, value
    yield 'SPEED_SWITCH', '[[1.05,1,999],[1.5,5,999]]', '速度、團長等級、VIP'
    yield 'ARENA_SKIP', [4, 30], 'VIP、團長等級'

    # The player
    yield 'PLAYER_MAX_LEVEL', 100
    yield 'PLAYER_LINEUP_MAX_NUM', [[1, 3], [3, 4], [6, 5], [10, 6]], '團長等級、上陣人數'
    yield 'PLAYER_TEAM_SPELL', [[900100, 12], [900110, 16], [900120, 24], [900130, 32],
                                [900140, 40]], '團隊技、團長等級'
    yield 'CHANGE_NICKNAME_COST', [[0, 1], [100, 2], [200, 5], [500, 999]], '第一次免費'
    yield 'FAME_LETTER_DROP', 445001, '感謝信'
    yield 'FAME_QUALITY_PRIORITY', [[2, 50], [3, 100], [4, 200], [5, 350], [6, 500]], '魔導士的品質、名望'
    yield 'FAME_STAR_PRIORITY', [[star, 40 * star] for star in range(1, 7)], '星數、名望'
    yield 'ENERGY_RECOVERY_TIME', 360, '秒'
    yield 'POWER_RECOVERY_TIME', 600, '秒'
    yield 'EXPLORE_ATTACK_COIN_RECOVERY_TIME', 3600, '秒'
    yield 'BUY_ENERGY_COST', price_steps('30:5 50:15 60:30 80:999'), '和雜貨舖一樣'
    yield 'BUY_POWER_COST', price_steps('20:5 40:10 60:999'), '和雜貨舖一樣'
    yield 'BUY_GOLD_COST', price_steps('0:1 10:4 20:10 40:30 60:999'), '第一次免費'
    yield 'BUY_GOLD_NUM', 20000
    yield 'BUY_GOLD_LEVEL_NUM', 1200
    yield 'BUY_GOLD_TIMES_RATIO', 0.05
    yield 'BUY_GOLD_PROGRESS_BOX', prize_boxes(440110, '1金幣×20000, 3鑽石×10', 3, 5, 12, 30)
    yield 'DAILY_ENERGY_INFO', [[43200, 60, 30, 7200], [64800, 60, 30, 7200], [75600, 60, 30, 7200]], '中飯、晚飯、宵夜'
    yield 'RECHARGE_RATIO', 2
    yield 'TASK_SCORE_AWARD', prize_boxes(450010, '1金幣×20000, 3鑽石×15, 102小藥水×3', 30, 60, 90, 120,
                                          last='25升品石×1'), '活躍度寶箱'
    yield 'FIRST_PAY_AWARD', drop(460010, 'hero 3021柳弦×1, 452邀請函×2, 1金幣×200000'), '柳弦'
    yield 'QGSK_DAILY_AWARD_DROP_ID', drop(460020, '1金幣×20000, 2體力×20')
    yield 'ASSUPDATE_DROP', drop(1022000, '3鑽石×100, 451招呼券×5')
    yield 'CHECKIN_BONUS_AWARD', '[1,%d]' % drop(460030, '3鑽石×30, 451招呼券×1')
    yield 'MONTHLY_VIP_INFO', [[30, 100, 30, 3, set_text(27000001, '月卡')],
                               [90, 220, 30, 3, set_text(27000002, '至尊卡')]], '價錢、每天鑽石、天數、提醒、名字'
    packs = [[8, drop(1600011, diamonds_for(8), '451招呼券×3, 1金幣×80000'), 2, 50, 1],
             [30, drop(1600012, '452邀請函×2, 25升品石×3, 104大藥水×20'), 1, 75, 10]]
    yield 'GIFT_PACK_OFFERS', packs, '每週禮包：價錢、內容、次數、折扣、團長等級'
    yield 'FUND_PRICE', 980
    yield 'FUND_INFO', [[level, drop(1360000 + 10 * k, ('3鑽石', 300 + 20 * k))]
                        for k, level in enumerate(range(10, 66, 5))], '團長等級、獎勵'
    yield 'LOADING_SETTINGS', ['home_dawn', 'home_night', 'arenaBg', 'recruit', 'newParadiseStarBg', 'red_packet']
    yield 'LOCAL_POS_OFF_LIST', [[-18, -194], [100, -194], [-132, -176], [214, -176], [-212, -140], [318, -146],
                                 [40, -120]], '晴城廣場上的位置'
    yield 'CHAT_TIME_LINE', 5, '分鐘'
    yield 'CHAT_IM_GAME', 'xingmang', '從前的聊天服務：遊戲代號'
    yield 'CHAT_IM_ADDRESS', '127.0.0.1', '位址'
    yield 'FRIEND_MAX_NUM', 50
    yield 'FRIEND_GIVE_ENERGY_NUM', 2
    yield 'FRIEND_RECEIVE_ENERGY_TIMES', 20
    yield 'MATCH_FRIEND_COOL_TIME', 30, '秒'

    # Heroes and what they own
    yield 'LEVEL_UP_DOT', 3
    yield 'EQUIP_LEVELUP_MAXLEVEL_MUL', 2
    yield 'EQUIP_REFINE_ITEMS', [10390, 10490, 10590], '擦亮裝備的砂'
    yield 'EQUIP_DOWN_STAR_COST', [20 + 10 * left for left in range(15)], '收回一次覺醒的鑽石，依剩下的等級'
    yield 'HERO_UPQUALITY_COST', 10
    yield 'HERO_TRAIN_COST', [[5, 1, -2, 3], [1, 20000, -1, 3], [3, 10, 1, 4]], '培養：物品、數量、最少、最多'
    yield 'HERO_TRAIN_MAX', [[2001, 20], [3001, 10], [1001, 100]], '培養：每級最多多少'
    yield 'SPELL_POINT_RECOVERY_TIME', 600, '秒'
    yield 'SPELL_POINT_MAX', 20
    yield 'SPELL_POINT_BUY', [20, 10], '鑽石、技能點'
    yield 'SPELL_LEVEL_GOLD', 5000, '每級多這麼多'
    yield 'SPELL_LEVEL_MAX', 10
    yield 'MAGIC_COST', [10, 0.05], '一點鬥魂經驗要的金幣、鑽石'
    yield 'MAGIC_EXP', [[102, 30], [103, 150], [104, 600], [20, 20], [700, 50], [400021, 500]], '物品、鬥魂經驗'
    yield 'RUNE_REFRESH_COST', [[26005, 2], [3, 20]], '洗一條；每鎖一條多一份'
    yield 'HERO_REBORN_COST', 200
    yield 'HERO_TRANSFER_ID', [[13021, 3021]]
    yield 'TRANSFER_COST', price_steps('200:3 400:5 600:999')
    yield 'MAX_ADVANCE_RATE', 1
    yield 'ARTIFACT_NUM_LIMIT', 100
    yield 'ARTIFACT_EXP_GOLD_RATIO', 10
    yield 'ARTIFACT_REBORN_COST', 100
    yield 'ARTIFACT_REFINE_MICRO_NUM', 10
    yield 'ARTIFACT_TRANSFER_COST', [[3, 100], [4, 200], [5, 400], [6, 800]]
    yield 'ELEMENT_LIMIT', [[3, 10], [4, 15], [5, 20]]
    yield 'DRAGON_CRYSTAL_LOCK_LEVEL', [[1, 1], [2, 45], [3, 55], [4, 65], [5, 75]]
    yield 'HIGHLIGHT_CLASS', [N['EXP_ITEM']], '找其中一種時，同類的都算'

    # The campaign
    yield 'STAGE_RESET_COST', price_steps('30:1 50:2 100:999')
    yield 'DAILY_STAGE_VIP', [[n + 1, cost] for n, cost in enumerate((30, 50, 50, 80, 80, 100, 100, 150))]
    yield 'DAILY_SHOW', [[[20, 1], [20, 20]], [[20, 103], [20, 10390]], [[20, 1], [20, 103], [20, 20]]]
    yield 'TEAMSTAGE_FIGHT_NUM', 3
    yield 'TEAMSTAGE_BUY_TIMES', price_steps('50:2 100:999')
    yield 'TEAMSTAGE_GHOST_COST', 20
    yield 'TEAMSTAGE_INCREASE_TIME', [['12:00', '14:00'], ['18:00', '20:00']]
    yield 'TRANSPORT_INCREASE_TIME', [['12:00', '14:00'], ['20:00', '22:00']]
    yield 'TRANSPORT_QUALITY_REFRESH_FREE', 1
    yield 'TRANSPORT_QUALITY_REFRESH_COST', price_steps('10:3 20:999')
    yield 'TRANSPORT_RESET_COOLDOWN', 30, '秒'
    yield 'DUNGEON_DAILY_REFRESH_NUM', 1
    powers = [[int(power) for power in line.split()] for line in read('trials.txt')]
    yield 'TRIALS_CONFIG', [[1, [1, 2, 3, 4, 5, 6, 7], 2, powers[0]],
                            [2, [1, 2, 3, 4, 5, 6, 7], 2, powers[1]],
                            [3, [1, 3, 5, 7], 2, powers[2]],
                            [4, [2, 4, 6, 7], 2, powers[3]]], '種類、星期、次數、每一級的推薦戰力'

    # Arena, ladder, tournament, championship
    yield 'ARENA_BUY_FIGHT_TIMES_COST', '[[10,2],[20,2],[40,2],[60,2],[80,2],[100,2],[120,2],[150,999]]'
    yield 'ARENA_CAN_FIGHT_TOP_RANK', 20
    yield 'ARENA_COOL_SECOND', 0
    yield 'ARENA_DAILY_AWARDS', rank_prizes(305010, '3鑽石×300, 10競技幣×1500, 1金幣×200000', 1, 2, 3, 10, 20, 50, 100, 200,
                                            500, 1000, 2000, 5000, 15000)
    yield 'ARENA_FIGHT_COIN_NUM', 20
    yield 'ARENA_FREE_FIGHT_TIMES', 5
    yield 'ARENA_RANK_AWARD_SHOW', [3, 10, 1]
    yield 'ARENA_REFRESH_COST', price_steps('0:999')
    yield 'ARENA_RESET_COST', 20
    boxes = [[('10競技幣', 20 + 10 * k), ('1金幣', 5000 * (k + 1))] for k in range(5)]
    boxes[-1].append('451招呼券×1, 25升品石×1, 24換貨籤×1')
    yield 'ARENA_SCORE_AWARDS', drops(306010, *boxes)
    yield 'ARENA_WORSHIP_AWARD', drop(306100, '1金幣×10000'), '磨亮他的椅子'
    yield 'REALTIME_FIGHTTIME', [['12:00', '14:00'], ['20:00', '22:00']]
    yield 'REALTIME_RANK_AWARD', rank_prizes(493010, '3鑽石×2000, 452邀請函×10', 1, 2, 3, 10, 50, 100, 500, 1000)
    yield 'REALTIME_SEARCH_MAX_TIME', 60, '秒'
    yield 'CHAMPIONSHIP_BUY_FIGHT_COST', price_steps('20:2 50:3 100:999')
    ranked = drops(494010, *[[('3鑽石', 50 + 30 * rank), ('412覺醒晶', 1 + rank // 3)] for rank in range(9)])
    yield 'CHAMPIONSHIP_GRADE_REWARD', [[rank, prize] for rank, prize in enumerate(ranked, 1)]
    yield 'TOP_FIGHT_BUBBLE_AWARD', '[[5,411],[15,411],[30,411]]'
    yield 'CHAMPIONSHIP_FIGHT_REWARD', [[fights, drop(494100 + fights, ('411覺醒石', amount))]
                                        for fights, amount in ((5, 5), (15, 10), (30, 15))], '一個賽季打幾場'
    yield 'CHAMPIONSHIP_RANK_REWARD', rank_prizes(494210, '309401巔峰幣×60000', 1, 2, 3, 10, 30, 100, 300), '賽季結束時的名次'
    yield 'CHAMPIONSHIP_GROUP_RANK_REWARD', rank_prizes(494310, '412覺醒晶×8', 1, 3, 10, 30, 100)
    yield 'MATCH_SCHEDULE', [36000, 70200, 72000, 75600, 77400, 79200,
                             81000], '秒：報名、小組準備、小組、淘汰準備、淘汰、決賽準備、決賽'
    yield 'MATCH_GROUP_SCORE', [10, 3, 2, 1]
    yield 'MATCH_GROUP_RANK_PRIZE', rank_prizes(495010, '3鑽石×200, 1金幣×200000', 1, 2, 4, 8, 64)
    yield 'MATCH_PLAYOFF_RANK_PRIZE', rank_prizes(495110, '3鑽石×1500, 452邀請函×8', 1, 2, 4, 8, 16, 32)
    yield 'MATCH_FINAL_INSPIRE', [100, 5, drop(495210, '3鑽石×20'), 20]
    yield 'MATCH_FINAL_INSPIRE_COST', price_steps('10:5 20:10 50:999')
    yield 'MATCH_PLAYOFF_INSPIRE', [50, 5, drop(495220, '3鑽石×10'), 10]
    yield 'MATCH_PLAYOFF_INSPIRE_COST', price_steps('10:5 20:999')
    yield 'MATCH_BET', [3, 20000, 40000, 10000], '每輪次數、押金、猜中、猜錯'
    yield 'MATCH_WORSHIP_AWARD', drop(495230, '1金幣×10000'), '幫冠軍擦獎盃'
    yield 'FINAL_BATTLE_BUY_COST', price_steps('50:3 100:999')
    yield 'FINAL_BATTLE_FREE_TIMES', 3
    yield 'FINAL_BATTLE_RANK_COINS', [[1, 1500], [3, 1200], [10, 900], [50, 600], [100, 400]], '名次、聯戰幣，每星期'
    yield 'ABILITY_RANK_AWARD', [[k, 901000 + 10 * k] for k in range(1, 11)], '曙瑤在看'
    drop(901010, 'hero 4011曙瑤×1, 3鑽石×2000')
    for k in range(1, 10):
        drop(901010 + 10 * k, ('4011曙瑤燈芯', 60 - 5 * k), ('3鑽石', 1500 - 120 * k))
    yield 'ABILITY_RANK_MIN_VALUE', 0
    powers = [30000, 60000, 100000, 500000, 800000, 1200000]
    yield 'ABILITY_VALUE_AWARD', [[power, 481500 - 100 * k] for k, power in enumerate(powers)], '前三個人人都到得了'
    for k in range(len(powers)):
        drop(481500 - 100 * k, ('4011曙瑤燈芯', 5 + 5 * k), ('3鑽石', 200 + 200 * k))

    # Calling heroes, stars, boxes, wheels
    yield 'CALL_GIVEBACK_ITEM', [[20, 18, 5]], '每次召喚附贈煥新石'
    yield 'ACTIVITY_TIMED_HERO_GACHA_COST', [[0, 280], [1, 280]]
    yield 'ACTIVITY_TIMED_HERO_GACHA_COST_TEN', [[0, 2680], [1, 2680]]
    yield 'ACTIVITY_TIMED_HERO_PRAISE', drop(460040, '3鑽石×20')
    yield 'GLOBAL_ACTIVITY_TIMED_HERO_GACHA_COST', 300
    yield 'GLOBAL_ACTIVITY_TIMED_HERO_GACHA_COST_TEN', 2880
    yield 'TIMED_DRAW_BOXES', prize_boxes(470010, '3鑽石×100, 452邀請函×1', 50, 150, 300, 600, 1000), '積分寶箱'
    least = [(1, 1000), (3, 800), (10, 500), (50, 100)]
    yield 'TIMED_DRAW_RANKS', [
        [rank, points, drop(470110 + 10 * k, ('3鑽石', 2000 - 450 * k), ('452邀請函', 8 - 2 * k))]
        for k, (rank, points) in enumerate(least)], '名次、至少幾分'
    fields = [('3鑽石×500', 3), ('451招呼券×2', 20), ('1金幣×80000', 19), ('452邀請函×1', 10), ('412覺醒晶×1', 5),
              ('20進階石×150', 18), ('104大藥水×3', 10), ('3鑽石×60', 15)]
    fields = [[*bundle(prize)[0], percent] for prize, percent in fields]
    yield 'TURNTABLE_FIELDS', fields, '從上面順時針：類別、東西、數量、百分比'
    yield 'TURNTABLE_COST', 100
    yield 'TURNTABLE_COST_TEN', 900
    yield 'TURNTABLE_BOXES', prize_boxes(470210, '3鑽石×80, 451招呼券×2', 50, 150, 300, 600), '積分寶箱'
    yield 'AWAKEN_BOX_COST', price_steps('80:10 80:999')
    yield 'LOTTERY_HERO_NUMBER', heroes('蒼嵐 緋燈 柳弦 磐岳 鐵伯 斗翁 當歸 霜華 騰霞 烏啼 開山 煙雨 匣鳴 呱爺 蜜兒')
    yield 'LOTTERY_AWARDS', drops(1361000, ['3鑽石×888, 452邀請函×3'], ['3鑽石×188, 451招呼券×2'],
                                  ['3鑽石×60, 1金幣×50000'], ['1金幣×20000']), '中三位、兩位、一位、沒中'
    yield 'ACTIVITY_TAROT_BUY', '1:20:50'
    yield 'ACTIVITY_TAROT_REFRESH', '3:100'
    yield 'LUCKEY_TURNTABLE_GIVEBACK_ITEM', [[20, 19, 1]]
    yield 'ASTROLOGY_COST', [[1, 10000], [1, 20000], [1, 40000], [1, 60000], [1, 100000]]
    yield 'ASTROLOGY_DIAMOND_PRICE', 60
    yield 'ASTROLOGY_HEAD', heroes('斗翁 織星 匣鳴 霜華 曙瑤')
    sweets = [2301 + k for k in range(7)]
    yield 'ASTROLOGY_SHOW', [[200131, 39], [200131, 39], sweets[:3], sweets[3:5] + [200132], [200132]]
    spirits = [(weight, SPIRIT, 2300001 + kind * 10000 + size * 1000, 1) for weight, size in ((25, 1), (5, 2))
              for kind in range(1, 8)]
    yield 'ASTROLOGY_DROP', [
        random_drop(1490010, (1.0, [(60, '200131火種', 2), (40, '39塵珠粉', 10)])),
        random_drop(1490020, (1.0, [(60, '200131火種', 4), (40, '39塵珠粉', 20)])),
        random_drop(1490030, (1.0, [(10, sweet, 5) for sweet in sweets])),
        random_drop(1490040, (1.0, [(16, sweet, 10) for sweet in sweets] + [(28, '200132晨火種', 2)])),
        random_drop(1490050, (1.0, [(490, '200132晨火種', 5)] + spirits)),
    ], '每顆星星掉下來的東西，第五顆有星火'
    yield 'ASTROLOGY_NEXT', [.5, .45, .4, .3, 0], '下一顆亮起來的機率'
    yield 'ASTROLOGY_AGAIN', [0, 0, 0, .1, .1], '再看一次的機率'
    yield 'ASTROLOGY_VIP', 0, '一次看完當天的星星，人人都可以'
    yield 'WORLDCAP_OPEN_TIME', [0, 4102444800]
    captains = heroes('蒼嵐 緋燈 柳弦 磐岳 鐵伯 斗翁 當歸 霜華 騰霞 烏啼 開山 煙雨 匣鳴 呱爺 蜜兒 織星')
    yield 'WORLDCAP_TEAMS', captains, '十六隊的隊長'
    yield 'WORLDCAP_BOXES', prize_boxes(470310, '3鑽石×60, 451招呼券×2', 100, 300, 800, 1500), '積分寶箱'

    # Carnival
    yield 'CARNIVAL_FUNCTIONID', [[1, N['FUNCTION_CARNIVAL']], [2, N['FUNCTION_CARNIVAL_2']]]
    yield 'CARNIVAL_MAX_PROGRESS', [[1, 30], [2, 30]]
    yield 'CARNIVAL_PROGRESS_PRIZE', [[1, drop(465010, '3051雲豆燈芯×30')], [2, drop(465020, '3141九璃燈芯×30')]]
    yield 'CARNIVAL_TASK_PRIZE', prize_boxes(466010, '3鑽石×200, 452邀請函×1', 8, 15, 22, 30)
    yield 'ROLE_QUERY_SALT', 'wick-and-lantern', '問老角色的服務：繁中版的簽名'
    yield 'ROLE_QUERY_HOST', 'roles.localhost', '其他版本的服務'
    yield 'ROLE_QUERY_APP', '1001'
    yield 'ROLE_QUERY_KEY', '5a1d0e7c3b9f2648'
    yield 'OLD_PLAYER_BACK_BIND_REWARDS', [[vip,
                                            drop(467010 + 10 * vip, ('3鑽石', 200 + 150 * vip), ('452邀請函', 2 + vip),
                                                 '48重逢幣×50')] for vip in range(17)]

    # The guild
    yield 'GUILD_CREATE_COST', 200
    yield 'GUILD_EXCHANGE_CD', 28800, '秒'
    yield 'GUILD_EXCHANGE_GIVE_LIMIT', 5
    yield 'GUILD_RED_PACKETS_RECEIVE_LIMIT', 10
    yield 'GUILD_RED_PACKETS_TIME', [72000], '晚上八點'
    yield 'GVE_BUY_BUFF_AWARD', drop(475010, '21公會幣×50')
    yield 'GVE_BUY_BUFF_COST', 50
    yield 'GVE_BUY_BUFF_NUM_LIMIT', 3
    yield 'GVE_BUY_FIGHT_COST', price_steps('50:2 100:999')
    yield 'GVE_FIGHT_LIMIT_HOUR', [0, 23]

    # Exploration, mines, bounties, guild war
    yield 'EXPLORE_SEARCH_COIN_COST', price_steps('20:5 50:999')
    yield 'EXPLORE_ATTACK_COIN_COST', price_steps('30:5 60:10 100:999')
    yield 'EXPLORE_ATTACK_COIN_MAX_NUM', 20
    yield 'EXPLORE_AUTO_LEVEL', 30
    yield 'EXPLORE_BOSS_MAX_NUM', 3
    yield 'EXPLORE_HALF_COIN_TIME', ['12:00', '14:00']
    yield 'EXPLORE_DOUBLE_SCORE_TIME', ['18:00', '20:00']
    yield 'EXPLORE_DAMAGE_RANK_PRIZE', rank_prizes(476010, '3鑽石×300, 39塵珠粉×1500', 1, 2, 3, 10, 50, 100, 500)
    yield 'EXPLORE_PLAYER_RANK_PRIZE', rank_prizes(476110, '3鑽石×300, 200131火種×40', 1, 2, 3, 10, 50, 100, 500)
    yield 'EXPLORE_BOSS_PRIZE', exploration_prizes(), '打倒以後，發現者和幫手各一份'
    yield 'POWER_EXP_RATE', 10
    yield 'ARTIFACT_FIGHT_POWER_COST', 2
    yield 'ARTIFACT_FIGHT_DEFENSE', '[[10,18000],[20,43200]]'
    yield 'MINING_AWARD_SECOND', 60
    yield 'MINING_SWITCH_INTERVAL', 300
    for room in (1, 2, 3):
        yield 'MINE_POSITION_ROOM_%d' % room, SPOTS
    yield 'BOUNTY_CHALLENGE_TIMES', 5
    yield 'BOUNTY_PLAYER_RANK_MIN_SCORE', 100
    yield 'BOUNTY_GUILD_RANK_MIN_SCORE', 1000
    yield 'BOUNTY_MULTI_REFRESH_TIMES', 20
    yield 'BOUNTY_REFRESH_COST', price_steps('0:3 10:10 20:999')
    yield 'BOUNTY_SCORE_PRIZE', prize_boxes(477010, '21公會幣×60, 20進階石×40', 50, 100, 200, 300)
    yield 'BOUNTY_SS_NUMBER_PRIZE', prize_boxes(477110, '3鑽石×30, 700突破石×5', 1, 3, 6, 10)
    yield 'GVG_FIGHT_TIMES', 5
    yield 'GVG_FIGHT_DROP', drop(442003, '21公會幣×30'), '輸贏都有'
    yield 'GVG_RANK_PRIZE', [[place, drop(479000 + min(place, 5), prizes)]
                             for place, prizes in [(1, '37總譜×3, 21公會幣×1500'),
                                                   (2, '37總譜×2, 21公會幣×1000'),
                                                   (3, '37總譜×1, 21公會幣×700'),
                                                   (4, '37總譜×1, 21公會幣×500'),
                                                   (FAR, '21公會幣×300')]], '公會的名次，報名的人都有'
    yield 'HAPPYBUY_GOODS', [[row.level, row.limit, *prize, row.price] for row in read_list('group_buy')
                             for prize in bundle(row.thing)], '等級、每人限購、種類、東西、數量、鑽石'
    yield 'HAPPYBUY_BOXES', prize_boxes(479110, '21公會幣×100, 20進階石×100', 1000, 2000, 3000, 5000,
                                        last='452邀請函×1'), '全公會的積分，每個人都有一份'
    yield 'RUIN_EXPLORERS_HEROES_NUM_ADD', [[n + 1, share] for n, share in enumerate((40, 70, 100, 120, 140, 160))]
    yield 'RUIN_EXPLORERS_HEROES_UPGRADE_ADD', [[g, 2 * g] for g in range(1, 13)]
    yield 'RUIN_EXPLORERS_VIP_ADD_ITEMID', [[14], [450]]

    # Towers
    yield 'PAGODA_BOSS_WORD', ['別急，慢慢爬。', '這一層的燈是我的。', '要不要跟我換影子？']
    yield 'PAGODA_BOX_NUM_PRIZE', prize_boxes(478010, '11塔幣×100, 3鑽石×20', 5, 10, 20, 40)
    yield 'PAGODA_BUY_BOX_COST', price_steps('20:2 50:3 100:999')
    yield 'PAGODA_GO_COST', price_steps('50:2 100:999')
    yield 'PAGODA_PAY_BOX_COST', price_steps('20:1 40:1 80:999')
    yield 'PAGODA_RELIVE_COST', price_steps('50000:1 100000:1 50:1 100:999')
    yield 'PAGODA_RELIVE_GOLD_TIMES', 2
    yield 'PAGODA_REST', 20
    yield 'PAGODA_TIMES', 2
    yield 'TOWER_FIGHT_CLEAN_PROGRESS', 5
    yield 'TOWER_FREE_TIMES', 1
    yield 'TOWER_REFRESH_COST', price_steps('100:1 200:999')
    yield 'TEMPLE_SWEEP_TIMES_COST', price_steps('50:2 100:999')


def build():
    table('variables',
          [Row(key=key, value=as_json(value) if isinstance(value, list) else str(value), memo=''.join(memo))
           for key, value, *memo in settings()])
