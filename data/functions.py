"""What opens when, where its icon stands, and the first steps that the guide shows."""
from rows import *

# places on the home screen
AWAY, LEFT, BAR_LEFT, TOP, BAR_RIGHT, LEFT2, CORNER, RIGHT = 0, 1, 3, 4, 5, 7, 8, 10
SILENT = 999

FUN, SHOPS = N['FUNCTION_FUN_PANEL'], N['FUNCTION_SHOP_PANEL']
# What opens later stands behind what is there, so that no icon leaves its place under the finger; what comes and goes stands last.
NAMES = {
    # name: caption, level, place, order, what the card and the help say, and what else it takes
    'FUNCTION_HERO': ('魔導士', 1, BAR_LEFT, 1, '看看大家今天過得好不好。'),
    'FUNCTION_BAG': ('背包', 1, BAR_LEFT, 2, '當歸整理過，別亂翻。'),
    'FUNCTION_FETTER': ('圖鑑', 9, LEFT, 98, '認識過的人和怪物，都記在這裡。', dict(told=True, guide=1000, task=1618)),
    'FUNCTION_LINE': ('隊伍', 1, BAR_RIGHT, 2, '誰站前面，誰站後面。'),
    'FUNCTION_SOCIATY': ('公會', 11, BAR_RIGHT, 3, '一盞燈照得近，很多盞照得遠。', dict(told=True)),
    'FUNCTION_REBIRTH': ('煥新坊', 20, BAR_RIGHT, 4, '用不到的東西，換個樣子再來。', dict(told=True, guide=1400, task=1627)),
    'FUNCTION_CARD': ('召喚', 1, BAR_LEFT, 3, '點一盞燈，看看誰會來。'),
    'FUNCTION_SHOP_PANEL': ('商店', 5, BAR_LEFT, 4, '整條街都開著。', dict(told=True)),
    'FUNCTION_LEVEL': ('出征', 1, CORNER, 1, '追著晨星去遠方。'),
    'FUNCTION_TASK': ('任務', 3, LEFT, 2, '做完的事，都有回報。', dict(told=True)),
    'FUNCTION_EMAIL': ('信箱', 1, LEFT, 1, '信影會送到，準時得可怕。'),
    'FUNCTION_FRIEND': ('好友', 6, LEFT, 3, '體力送出去，不會變少。', dict(told=True)),
    'FUNCTION_FUN_PANEL': ('更多', 7, LEFT, 4, '還有好多地方可以去。'),
    'FUNCTION_TRAIN': ('試煉', 10, RIGHT, 1, '每天都有新的對手。', dict(told=True)),
    'FUNCTION_PVP_SELECT': ('競技', 26, RIGHT, 2, '和別的旅團比一比。', dict(told=True)),
    'FUNCTION_AWAKEN_BOX': ('覺醒寶盒', 24, SHOPS, 2, '劃一根火柴，看看盒子裡是誰的回憶。', dict(told=True)),
    'FUNCTION_SHOP': ('商店街', 8, SHOPS, 1, '每個老闆都說自己最便宜。'),
    'FUNCTION_VIP_STORE': ('雜貨', 5, SHOPS, 3, '旅行用得到的，這裡都有。'),
    'FUNCTION_SOUL_SHOP': ('燈芯舖', 8, SHOPS, 4, '每天都進新的燈芯。'),
    'FUNCTION_ASTROLOGY': ('觀星', 28, FUN, 1, '斗翁早就看到了，只是忘了說。', dict(told=True)),
    'FUNCTION_ANGLE': ('星火', 30, FUN, 2, '七點星火，一點一點找回來。', dict(told=True)),
    'FUNCTION_DRAGON_SOUL': ('龍魂', 34, FUN, 3, '老燈龍睡了一千年，輕一點。', dict(told=True)),
    'FUNCTION_DRAGON_CRYSTAL': ('龍晶', 58, FUN, 4, '五條拉繩子的龍，都留下了東西。', dict(told=True)),
    'FUNCTION_TAlENT': ('天賦書', 16, FUN, 5, '晨、午、夜，一卷一卷地讀。', dict(told=True)),
    'FUNCTION_RANK': ('排行榜', 12, FUN, 6, '看看誰走得最遠。'),
    'FUNCTION_RANK2': ('排行榜', 12, FUN, 6, '看看誰走得最遠。'),
    'FUNCTION_BEST_LINE': ('推薦隊伍', 12, FUN, 7, '別人都這樣站。'),
    'FUNCTION_HELPER_VIEW': ('意見箱', 7, FUN, 8, '想到什麼，寫下來丟進去。'),
    'FUNCTION_CULTIVATE_HELP': ('怎麼變強', 5, FUN, 9, '缺什麼，一看就知道。'),
    'FUNCTION_FUNCTION_ADVANCE': ('功能預告', 2, FUN, 10, '接下來會開什麼？'),
    'FUNCTION_WISH': ('許願樹', 15, LEFT, 99, '許大一點，樹聽不清楚。', dict(told=True)),
    'FUNCTION_CARNIVAL': ('嘉年華', 3, LEFT2, 1, '開張十四天，天天有節目。', dict(days=[1, 7, 7])),
    'FUNCTION_CARNIVAL_2': ('嘉年華', 3, LEFT2, 2, '熱鬧還沒結束。', dict(days=[8, 14, 15])),
    'FUNCTION_FULI': ('福利', 2, TOP, 1, '每天都來看看。'),
    'FUNCTION_ACTIVITY': ('活動', 5, TOP, 4, '最近有什麼好玩的。'),
    'FUNCTION_FIRST_PAY': ('首儲', 2, TOP, 2, '柳弦的箭，釘在地圖上。'),
    'FUNCTION_LJDL': ('累計登入', 2, TOP, 3, '回來就有禮物。'),
    'FUNCTION_KFJJ': ('成長基金', 10, TOP, 11, '一路升級，一路領。'),
    'FUNCTION_POWER_RANKING': ('戰力爭霸', 10, TOP, 12, '曙瑤在看。她還準備了一個笑話。', dict(days=[1, 7, 8])),
    'FUNCTION_GIFT_PACK': ('限時禮包', 12, TOP, 14, '老闆今天心情好。'),
    'FUNCTION_RESOURCE_REGAIN': ('資源找回', 10, TOP, 20, '錯過的，幫你留著。'),
    'FUNCTION_FESTIVAL': ('節日', 8, TOP, 5, '街上掛滿了燈。'),
    'FUNCTION_LIMIT_HERO': ('限時召喚', 9, TOP, 10, '他只待幾天。'),
    'FUNCTION_LIMIT_DRAGON_CRYSTAL': ('限時龍晶', 58, TOP, 18, '龍打了一個噴嚏，掉下來的。'),
    'FUNCTION_LIMIT_TIME_GOD': ('跨服召喚', 20, TOP, 17, '很遠很遠的客人。'),
    'FUNCTION_SHAKE_DIAMOND': ('搖鑽石', 8, TOP, 6, '搖一搖，鑽石就掉下來。'),
    'FUNCTION_TUENTABLE': ('幸運轉盤', 8, TOP, 7, '轉到哪裡，算哪裡。'),
    'FUNCTION_Egg': ('砸金蛋', 8, TOP, 8, '裡面沒有小龍，別擔心。'),
    'FUNCTION_FLIP_CARDS': ('翻翻樂', 8, TOP, 9, '八張牌，兩張是一對。'),
    'FUNCTION_WORLDCUP': ('競猜', 14, TOP, 16, '海棠說她沒有作弊。'),
    'FUNCTION_CALLBACK': ('老友重逢', 1, TOP, 19, '好久不見，飯還熱著。'),
    'FUNCTION_PHONE_BIND': ('綁定手機', 12, TOP, 15, '帳號不怕丟。'),
    'FUNCTION_PAYBACK': ('回饋禮', 1, FUN, 11, '謝謝你陪我們試玩。'),
    'FUNCTION_RECHARGE': ('儲值', 1, AWAY, 0, ''),
    'FUNCTION_FIRST_CHARGE': ('VIP特權', 1, AWAY, 0, ''),
    'FUNCTION_MONTH_CARD': ('月卡', 2, AWAY, 0, '每天都有鑽石。'),
    'FUNCTION_GIFTPACK': ('禮包', 2, AWAY, 0, ''),
    'FUNCTION_GOLD_GIVE': ('點石成金', 8, AWAY, 0, '用一點鑽石，換一袋金幣。', dict(told=True)),
    'FUNCTION_LUCKY_WISH': ('幸運許願', 12, AWAY, 0, '猜猜明天誰值日。'),
    'FUNCTION_HONOR_SIGNIN': ('榮譽簽到', 10, AWAY, 0, '', dict(days=[8, 0, 0])),
    'FUNCTION_SIGN': ('每日簽到', 2, AWAY, 0, '來了就簽。'),
    'FUNCTION_TEAM_INFO': ('團長', 1, AWAY, 0, ''),
    'FUNCTION_HOME': ('晴城', 1, AWAY, 0, ''),
    'FUNCTION_HERO_LIST': ('魔導士', 1, AWAY, 0, ''),
    'FUNCTION_INTER_SERVICE': ('跨服', 26, RIGHT, 3, '和別的旅團一起走，或者一起比。'),
    'FUNCTION_FIGHT': ('戰鬥', 1, AWAY, 0, ''),
    # growing a hero
    'FUNCTION_HERO_LV_UP': ('升級', 1, AWAY, 0, '喝藥水，長本事。'),
    'FUNCTION_HERO_EVOLUTION': ('進階', 3, AWAY, 0, '踩著進階石往上一階。', dict(told=True)),
    'FUNCTION_HERO_SPELL': ('技能', 2, AWAY, 0, ''),
    'FUNCTION_HERO_MAGIC': ('秘術', 255, AWAY, 0, ''),
    'FUNCTION_HERO_FETTER': ('羈絆', 9, AWAY, 0, '認識的人越多，心裡越踏實。', dict(told=True)),
    'FUNCTION_HERO_QUALITY': ('升品', 20, AWAY, 0, '好的還能更好。'),
    'FUNCTION_HERO_FRIENDSHIP': ('守護', 32, AWAY, 0, '有人在背後看著你。', dict(told=True)),
    'FUNCTION_TRANSFORM': ('轉換', 35, AWAY, 0, '兩個人換一換。'),
    'FUNCTION_HERO_STAR_UP': ('升星', 50, AWAY, 0, '把廚房的星座一顆一顆點亮。', dict(told=True)),
    'FUNCTION_EXCHANGE': ('交換所', 20, AWAY, 0, '用不到的燈芯，換煥新石。'),
    'FUNCTION_RENASCENCE': ('重生', 20, AWAY, 0, '回到一級，材料全退。'),
    'FUNCTION_TREASURE_RENEW': ('神器重生', 32, AWAY, 0, '像剛拼好一樣。'),
    'FUNCTION_EQUIP_STRONG': ('裝備強化', 4, AWAY, 0, '鐵伯敲一敲。', dict(told=True)),
    'FUNCTION_EQUIP_QUAILITY': ('裝備升品', 5, AWAY, 0, '換更好的金屬。', dict(told=True)),
    'FUNCTION_EQUIP_AWAKEN': ('裝備覺醒', 40, AWAY, 0, '裝備想起自己是誰。', dict(told=True)),
    'FUNCTION_HERO_RUNE': ('符', 255, AWAY, 0, ''),
    'FUNCTION_SSR_STONE': ('遠客燈芯', 20, AWAY, 0, ''),
    'FUNCTION_UR_STONE': ('貴客燈芯', 20, AWAY, 0, ''),
    'FUNCTION_ARTIFACT_ATTR': ('神器', 32, AWAY, 0, '家裡的老東西，關鍵時刻最可靠。', dict(told=True)),
    'FUNCTION_SPECIAL_EQUIP_STRONG': ('神器強化', 32, AWAY, 0, ''),
    'FUNCTION_SPECIAL_EQUIP_QUAILITY': ('神器精煉', 36, AWAY, 0, '', dict(told=True)),
    'FUNCTION_SPECIAL_EQUIP_AWAKEN': ('神器精煉', 36, AWAY, 0, ''),
    'FUNCTION_SPECIAL_EQUIP_FUSHI': ('神器寶石', 38, AWAY, 0, '嵌一顆亮的。', dict(told=True)),
    'FUNCTION_RHEQUIP_RHBTN': ('熔煉', 34, AWAY, 0, ''),
    'FUNCTION_HERO_BREAK': ('突破', 38, AWAY, 0, '敲不開，明天再敲。', dict(told=True)),
    'FUNCTION_NEW_TAlENT': ('天賦', 42, AWAY, 0, '天生就會的，也能練。', dict(told=True)),
    # places to fight
    'FUNCTION_GATES': ('旅途', 1, AWAY, 0, '從晴城門走到枕山。'),
    'FUNCTION_ELITE': ('夢境', 13, AWAY, 0, '走進大家的夢裡，小聲一點。', dict(told=True, stage=13060)),
    'FUNCTION_RESOURCE': ('每日資源', 23, AWAY, 0, '今天缺什麼，就去打什麼。', dict(told=True)),
    'FUNCTION_ARENA': ('競技場', 10, AWAY, 0, '打贏了，就換到他的名次。', dict(told=True, prizes=[[20, 10], [20, 3]])),
    'FUNCTION_DAILY_TRAIN': ('每日試煉', 18, AWAY, 0, '四種對手，四種收穫。', dict(told=True, prizes=[[20, 1], [20, 102], [20, 20]])),
    'FUNCTION_GOLD_TRAIN': ('金幣試煉', 18, AWAY, 0, '賈不虧又欠稅了。'),
    'FUNCTION_MEDICAMENT_TRAIN': ('藥水試煉', 22, AWAY, 0, '八爪帥煮了八鍋。'),
    'FUNCTION_FEMAL_TRAIN': ('進階石試煉', 25, AWAY, 0, '千燈婆的攤子。'),
    'FUNCTION_MAN_TRAIN': ('寶物試煉', 27, AWAY, 0, '赤焰收藏了不少東西。'),
    'FUNCTION_EXPLORE_PALACE': ('秘境', 22, AWAY, 0, '去沒有人去過的地方。', dict(told=True, prizes=[[20, 1], [20, 39]])),
    'FUNCTION_ROB_HOLY_PALACE': ('奪寶', 32, AWAY, 0, '拼神器，也小心別人來搶。', dict(told=True, prizes=[[60, 23990]])),
    'FUNCTION_EVIL_PALACE': ('試煉殿', 255, AWAY, 0, ''),
    'FUNCTION_PAGODA': ('千燈塔', 25, AWAY, 0, '一層一盞燈，一直爬上去。', dict(told=True, prizes=[[20, 11], [20, 9999]])),
    'FUNCTION_TOWER': ('無盡塔', 30, AWAY, 0, '熱氣往上跑，赤焰也是。', dict(told=True, prizes=[[20, 200001], [20, 3]])),
    'FUNCTION_DUNGEON': ('冷灶地城', 55, AWAY, 0, '一路闖過三十個關口。', dict(told=True, prizes=[[20, 212001], [20, 3]])),
    'FUNCTION_BOT': ('遺跡遠征', 27, AWAY, 0, '派人去，等他們回來。', dict(told=True, prizes=[[20, 14], [20, 450]])),
    'FUNCTION_BOUNTY': ('懸賞', 29, AWAY, 0, '榜上的每一個都有話要說。', dict(told=True, prizes=[[20, 21], [20, 20]])),
    'FUNCTION_MELEE': ('晴洲大賽', 35, AWAY, 0, '全伺服器的旅團，只有一個冠軍。', dict(told=True, prizes=[[20, 3]])),
    'FUNCTION_TOP_FIGHT': ('巔峰賽', 36, AWAY, 0, '山頂的風很大。', dict(told=True, prizes=[[20, 309401]])),
    'FUNCTION_TEAM': ('結伴同行', 26, AWAY, 0, '三個人一起走，路就短了。', dict(told=True, prizes=[[20, 3011]])),
    'FUNCTION_TRANSPORT': ('燈油護送', 26, AWAY, 0, '旅團的老本行。', dict(told=True, prizes=[[20, 450]])),
    'FUNCTION_LADDER_PVP': ('天梯', 28, AWAY, 0, '你出一招，他出一招。', dict(told=True, prizes=[[20, 3]])),
    'FUNCTION_MINE_NORMAL': ('星礦', 36, AWAY, 0, '佔下礦點，慢慢採。', dict(told=True)),
    'FUNCTION_HALVANE': ('五人聯戰', 45, AWAY, 0, '五支隊伍一起上。', dict(told=True)),
    'FUNCTION_BATTLEFIELD': ('戰場', 33, AWAY, 0, '三條路，兩座堡，遇見誰都算數。', dict(told=True)),
    # the guild
    'FUNCTION_GUILD_HALL': ('公會大廳', 11, AWAY, 0, ''),
    'FUNCTION_GUILD_TECH': ('公會研究', 11, AWAY, 0, '', dict(guild=2)),
    'FUNCTION_GUILD_GVG': ('公會戰', 40, AWAY, 0, ''),
    'FUNCTION_GUILD_GVE': ('公會特訓', 15, AWAY, 0, '石墩讓大家隨便打。', dict(guild=1)),
    'FUNCTION_GUILD_RED_PACKET': ('公會紅包', 11, AWAY, 0, ''),
    'FUNCTION_GUILD_EXCHANGE': ('燈芯交換', 11, AWAY, 0, ''),
    'FUNCTION_GUILD_STORE': ('公會商店', 11, AWAY, 0, ''),
    'FUNCTION_GUILD_HAPPYBUY': ('公會團購', 11, TOP, 13, '人多，就便宜。'),
    'FUNCTION_LIMIT_RECHARGE': ('限時儲值', 255, AWAY, 0, ''),
    'FUNCTION_LIMIT_EXCHANGE': ('限時兌換', 255, AWAY, 0, ''),
    'FUNCTION_DOU11_SHOP': ('特賣', 255, AWAY, 0, ''),
    'FUNCTION_COMMUNITY': ('社群', 255, AWAY, 0, ''),
    'FUNCTION_YYB_BBS': ('論壇', 255, AWAY, 0, ''),
    'RIVIZIRI_VO_DEREZ': ('平台特權', 255, AWAY, 0, ''),
    'ZEZEROVE_RA_VIZIDO': ('部落', 255, AWAY, 0, ''),
    'DODEDEZE_DE_DIZOV_IVUVE': ('會員禮', 255, AWAY, 0, ''),
}
NUMBERS = {
    # named in the code by their number
    15: ('夢境', 13, AWAY, 0, ''),
    117: ('團隊技', 12, AWAY, 0, '大家一起唱，一起走。', dict(told=True)),
    121: ('隊伍', 1, AWAY, 0, ''),
    303: ('星座舖', 50, AWAY, 0, ''),
    305: ('寶石舖', 38, AWAY, 0, ''),
    308: ('遠征商店', 27, AWAY, 0, ''),
    310: ('星火商店', 30, AWAY, 0, ''),
    312: ('龍晶商店', 36, AWAY, 0, ''),
    465: ('至尊簽到', 5, AWAY, 0, ''),
    751: ('日礦', 58, AWAY, 0, ''),
    919: ('每週禮包', 5, AWAY, 0, ''),
    956: ('名望', 45, FUN, 12, '被記得的人，比較有力氣。', dict(told=True)),
    1002: ('公會活動', 11, AWAY, 0, ''),
    1006: ('許願', 15, AWAY, 0, ''),
    1013: ('敬請期待', 255, AWAY, 0, ''),
}


def row(entry, name, level, place, order, text, also=None):
    also = also or {}
    told = also.get('told')
    return (entry, place if place in (FUN, SHOPS) else 0, say(20100000 + entry, name), 1 if told else SILENT,
            say(20110000 + entry, '%s現在沒有開放。' % name), say(20120000 + entry, text) if text else 0, entry, level, level,
            also.get('guide', 0), 0, 0, also.get('guild', 0), array(also.get('days', [0, 0, 0])), '[0,0,0]', also.get('stage', 0), 0, 0, 0,
            place, order, int(bool(told)), array(also['prizes']) if 'prizes' in also else '', 0, also.get('task', 0), str(also['task']) if 'task' in also else '')


# Ways to get something, in the words of whoever knows
WAYS = [
    (0, -1, '旅途中', '走著走著就會遇到', 0), (7, 0, '煥新坊', '用不到的東西可以換', 7), (22, 0, '覺醒寶盒', '劃一根火柴打開它', 22), (26, 0, '許願樹', '許個願，就會開花', 26),
    (302, 0, '燈芯舖', '每天進新的燈芯', 3), (303, 0, '星座舖', '星座論顆賣', 3), (305, 0, '寶石舖', '亮的比較貴', 3), (306, 0, '公會商店', '用公會幣買', 3), (308, 0, '遠征商店', '用遠征幣買', 3),
    (310, 0, '星火商店', '星火愛吃的都有', 3), (400, 0, '旅途', '打贏關卡就有機會', 4), (400, 99999, '旅途', '多走幾關試試', 4), (401, 0, '夢境', '走進他的夢裡找', 4), (401, 99999, '夢境', '夢裡什麼都有', 4),
    (650, 0, '結伴同行', '三個人一起打', 6), (650, 99999, '結伴同行', '約朋友一起去', 6), (502, 0, '奪寶', '去拼，或者去搶', 16), (700, 0, '公會大廳', '捐獻就有', 7), (702, 0, '公會戰', '贏了就有', 7),
    (703, 0, '公會特訓', '打石墩的寶箱', 7), (501, 0, '秘境', '探索時會撿到', 21), (504, 0, '千燈塔', '爬塔的獎勵', 22), (504, 1, '千燈塔', '塔裡的寶箱', 22), (504, 2, '千燈塔', '星星換的獎勵', 22),
    (550, 0, '金幣試煉', '幫賈不虧數錢', 16), (551, 0, '藥水試煉', '搶一鍋就走', 16), (552, 0, '進階石試煉', '跟千燈婆殺價', 16), (553, 0, '寶物試煉', '赤焰的收藏', 16), (500, 0, '競技場', '打贏就有', 16),
    (500, 1, '競技場商店', '用競技幣買', 16), (500, 2, '競技場', '每日積分獎勵', 16), (505, 0, '晴洲大賽', '名次越前越多', 16), (108, 0, '轉換', '和別人換一換', 7), (651, 0, '燈油護送', '平安送到就有', 6),
    (652, 0, '天梯', '每天前幾勝有寶箱', 6), (106, 0, '升品', '升品時退還', 7), (11, 0, '召喚', '點一盞燈試試', 26), (16, 99999, '嘉年華', '每天的任務', 36), (312, 0, '龍晶商店', '用星礦買', 3),
    (506, 0, '巔峰賽', '每小時都會產出', 16), (208, 0, '限時召喚', '他只待幾天', 26), (940, 0, '無盡塔', '第一次通過就有', 22), (941, 0, '冷灶地城', '闖關的寶箱', 22), (750, 0, '星礦', '派人去採', 21),
    (751, 0, '星礦', '特別的礦點才有', 21), (1002, 0, '公會活動', '大家一起來', 7), (209, 0, '限時龍晶', '龍打噴嚏的時候', 26), (1006, 0, '許願樹', '照顧它，會有禮物', 26), (952, 0, '星火', '分解星火', 21), (450, 0, '點石成金', '用鑽石換', 36),
    (28, 0, '觀星', '星星掉下來的', 21), (301, 0, '雜貨', '用鑽石買', 3), (458, 0, '榮譽簽到', '每天簽到就有', 36), (501, 1, '秘境商店', '用塵珠粉買', 21), (506, 1, '巔峰賽商店', '用巔峰幣買', 16),
    (905, 0, '每日資源', '今天缺什麼就打什麼', 16), (940, 1, '無盡塔商店', '用鼓令買', 22), (942, 0, '遺跡遠征', '派人去找', 21), (1003, 0, '懸賞', '榜上有名的都有賞', 16), (1008, 0, '五人聯戰', '一起打贏就有', 6),
    (1008, 1, '聯戰商店', '用聯戰幣買', 6), (2, 0, '背包', '用不到的星座可以分解', 2),
]

# What 芯芯 says while she points: step, the next one, the line, and what else. Each step is saved under ten times its place here, so new ones go to the end of
# their road; whoever is between two saved ones is led on from home.
WICK = 6011
ROAD = [
    (100, 0, '', dict(memo='載入資料')),
    (9010, 9020, '', dict(story=1001)),
    (9020, 0, '頭像發光了！點一下磐岳，讓他把壞蛋的眼睛叫過來！', dict(hand=(3, -22))),
    (9030, 9050, '', dict(story=1002)),
    (9050, 0, '往上滑！緋燈要把整條街都點亮了！', dict(swipe=True, hand=(190, -20))),
    (9060, 0, '', dict(story=1003, save=True, jump=9900)),
    (9900, 1001, '', dict(story=2)),
    # the first guest, and a place for her
    (1001, 1002, '團長，點這裡！有人看見燈光，正往這邊走。', {}),
    (1002, 1003, '街口招呼，第一次不用錢喔。', {}),
    (1003, 1004, '喊一聲，看看誰會回頭！', dict(save=True, jump=1005)),
    (1004, 1005, '是緋燈！有一點點燒焦，不過沒關係。', dict(save=True)),
    (1005, 1006, '來幫大家排隊。', dict(home=True)),
    (1006, 1007, '點一下緋燈，請她上場。', {}),
    (1007, 10002, '你看，她站好了！我們回去吧。', dict(save=True, over=True)),
    (10002, 10090, '準備好了就出發！路在那一邊。', dict(home=True, save=True, over=True)),
    # more company, once the first fights are won
    (10090, 10100, '又有一盞燈亮了，去看看是誰！', dict(home=True)),
    (10100, 10110, '這邊請的是有名的人。第一次也不用錢！', {}),
    (10110, 10120, '喊大聲一點！', dict(save=True, jump=10130)),
    (10120, 10130, '歡迎歡迎！茶已經在煮了。', dict(save=True)),
    (10130, 10150, '新來的人還站在門口呢。', dict(home=True)),
    (10150, 10153, '來，請進！', {}),
    (10153, 10151, '還有一位，也請進來。', {}),
    (10151, 10004, '人多，路就亮了。我們回去吧。', dict(save=True, over=True)),
    (10004, 900041, '好，繼續走！', dict(home=True, over=True)),
    # 1-3: a hero's skill; then a potion
    (900041, 9901, '蒼嵐的怒氣滿了，就能放技能。看他的頭像！', dict(free=True)),
    (9901, 10010, '就是現在！點一下！喊出招式的名字也有用！', dict(save=True, over=True)),
    (10010, 10011, '去看看大家吧。蒼嵐說他長高了。', dict(home=True)),
    (10011, 10190, '就是他。站直一點，量得比較準。', {}),
    (10190, 10014, '喝一瓶小藥水。苦，但有效。', dict(save=True, jump=10015)),
    (10014, 10015, '有效吧？我們上路！', {}),
    (10015, 9902, '走吧，前面還有人提著燈籠亂跑。', dict(home=True, over=True)),
    # 1-4: the team's ultimate; then what has been done is paid
    (9902, 9906, '這顆球裝著大家一起攢的能量。滿了，就能放奧義！', {}),
    (9906, 20070, '往上滑，放奧義！', dict(swipe=True, save=True, over=True)),
    (9904, 20070, '往上滑！', dict(swipe=True, save=True, over=True)),
    (20070, 20090, '做完的事都記在這裡。', dict(home=True)),
    (20090, 20100, '一輩子做一次就夠的，在這一頁。', {}),
    (20100, 10020, '這個是你的，領吧！', dict(save=True, over=True)),
    (10020, 10005, '路還長，走吧！', dict(home=True, over=True)),
    (10005, 10050, '星星夠了，這個箱子是你的。', dict(save=True, over=True)),
    # 1-5: faster fights
    (10050, 9907, '赤焰在橋上等我們。他等得打噴嚏了。', dict(home=True, over=True)),
    (9907, 20000, '打得好慢？點這裡，大家就會跑起來。', dict(save=True, over=True)),
    # 2-4 brings the last wicks of somebody who waits to be called
    (20000, 20001, '聽，打鐵的聲音！鐵伯在等我們。', dict(home=True)),
    (20001, 20010, '把燈點起來，請他過來。', dict(over=True)),
    (20010, 20011, '鐵伯來了！給他一個位子，要結實一點的。', dict(free=True)),
    (20011, 20012, '來，請進！', {}),
    (20012, 20050, '還有人站著。都請進來！', {}),
    (20050, 20060, '好，大家都有位子了。', dict(save=True, over=True)),
    (20060, 0, '接下來的路，你比我還熟。出發！', dict(home=True, save=True, over=True)),
]
# Beside the road: each once, when its thing is there
ASIDE = [
    (30002, 30003, '旅團有自己的歌。來，選一首。', dict(after=10190)),
    (30003, 30004, '練熟一點，大家就走得更齊。', dict(after=30002)),
    (30004, 0, '就唱這首！', dict(after=30003, over=True)),
    (20840, 20850, '這個盒子要用火柴打開。', dict(after=10190)),
    (20850, 0, '劃一根試試。', dict(after=20840, over=True)),
    (20960, 20970, '把星座一顆一顆點亮。', dict(after=10190)),
    (20970, 0, '都亮了，就升星！', dict(after=20960, over=True)),
    (20990, 0, '這邊是夢境。進去的時候，腳步輕一點。', dict(after=10190, over=True)),
    (1000, 0, '這本冊子，認識誰就多一頁。', dict(after=10190, over=True)),
    (1400, 0, '用不到的東西，換個樣子再來。', dict(after=10190, over=True)),
    (30120, 0, '冷灶地城很長，先喝口水。', dict(after=10190, over=True)),
    (20410, 0, '好，我們走吧！', dict(free=True, over=True)),
    (30000, 0, '又有人的燈芯湊齊了！去把燈點起來，請他過來。', dict(after=10190, over=True)),
    (30001, 0, '隊伍裡空著一個位子，請個人上場吧！', dict(after=10190, over=True)),
    (30005, 0, '來，請進！', dict(after=30001, over=True)),
]
STEPS = [(10 * place, *step) for place, step in enumerate(ROAD + ASIDE)] + [(1290, 20471, 20410, '大家都在等你。', dict(home=True))]
GUIDE = ('index id nextid jump_id is_over is_save issupple memo face_id name play_type talk hand_off_set_x hand_off_set_y size_x size_y '
         'is_unlock dir _X _Y face_img isoverturn lua is_gm_save')


def step(index, number, following, line, also):
    story = also.get('story', 0)
    x, y = also.get('hand', (0, 0))
    size = 0 if story or also.get('free') or not line else 100
    speaks = bool(line)
    return (index, number, following, also.get('jump', 0), int('over' in also), int('save' in also), also.get('after', 0), also.get('memo', ''),
            WICK if speaks else 0, say(20130001, '芯芯') if speaks else 0, 100 if also.get('home') else 1 if also.get('swipe') else 0,
            say(20131000 + index, line) if speaks else 0, x, y, size, size, 0, 4, 0, 0, str(WICK) if speaks else '0', 0, story, 1)


def build():
    rows = [row(N[name], *rest) for name, rest in NAMES.items()] + [row(entry, *rest) for entry, rest in NUMBERS.items()]
    table('function', 'entry father_ID name notice_level notice_des unlock_des icon player_level player_level_old guide_id guide_id_old vip_level guild_level '
          'start_server_days start_server_days_old stage elite_stage logic_type fetch_player_leve pos_type pos_id tipflag award_icon function_info task_entry image',
          sorted(rows))
    table('access_config', 'functionId arg title content icon',
          [(f, [a], say(20140000 + k * 10, title), say(20140001 + k * 10, text), icon) for k, (f, a, title, text, icon) in enumerate(WAYS)])
    table('assistant_info', 'entry function goto', [(k + 1, f, 'jumpToHero') for k, f in enumerate([100, 101, 109, 113, 114, 115, 105, 103, 950, 930])])
    steps = [step(*s) for s in STEPS]
    table('new_player_guide_info', GUIDE, steps)
    table('old_new_player_guide_info', GUIDE, steps[:1])
