"""The spells of the heroes: normal attack, skill (at full anger), ultimate (for energy of the team), special."""
from people import HEROES
from rows import *
from spellbook import *

# Heroes who attack from afar
FAR = '緋燈 柳弦 雲豆 斗翁 牧笛 汐音 翰林 曇香 錦屏 霜華 九璃 匣鳴 織星'.split()
# Sounds of attacks by weapon: fists, sticks
SOUNDS = dict.fromkeys('開山 石墩 柴扉'.split(), 2005) | dict.fromkeys('咚咚 當歸 糯米 老湯'.split(), 2006)
ELEMENTS = ['fire', 'water', 'wind', 'earth', 'light', 'dark']
HALOS = {1: 900001, 2: 900011, 3: 900021, 4: 900031}
SEVEN = cut((0, .143), (5, .143), (5, .143), (5, .143), (5, .143), (5, .143), (5, .142))
THREE_CUTS = cut((0, .25), (5, .25), (7, .5))


def blow(name, text, *effects, **more):
    return name, text, BLOW, AT_FULL, effects, more


def skill(name, text, *effects, **more):
    return name, text, SKILL, AT_FULL, effects, more


def ultimate(name, text, *effects, **more):
    return name, text, ULTIMATE, AT_FULL, effects, more


def innate(name, text, *effects, **more):
    """A special that works from the start of the fight."""
    return name, text, SPECIAL, BEFORE, effects, more


def sometimes(name, text, *effects, chance=2, **more):
    """A special that sometimes replaces the normal attack. chance: 1 rarely, 2, 3, 4 often"""
    return name, text, SPECIAL, EACH_ROUND, effects, dict(more, chance=chance)


SHY = '等著出手的時候，有四分之一的機會躲掉整次攻擊。'
NEVER = 6               # a `chance` for specials that only fill their slot

BOOK = {
    # --- attack
    '蒼嵐': (blow('風切', '俐落的一刀，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('追風三連', '順著一列連斬三刀，最後一刀最重，造成攻擊%{1}%的傷害。',
                   hit(COLUMN, 1.7, stages=THREE_CUTS)),
             ultimate('穹蒼一閃', '衝到場地中央，一劍掃過所有敵人，造成%{1}%奧義傷害。', hit(ENEMIES, 2.0, delay=10),
                      show=dict(animation_type=301131, fly_effect_id=301131)),
             innate('乘勝追擊', '打倒一個敵人，馬上再補一刀，每追一次力道減兩成。', trait(chase(.8)))),
    '緋燈': (blow('燈花', '一點火星彈到臉上，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('焚燈咒', '點著前排，造成攻擊%{1}%的傷害，再燒兩回合，每回合燒掉生命上限的%{2}%。', hit(FRONT, 1.3),
                   burn(FRONT, .04)),
             ultimate('萬燈照夜', '滿城的燈照亮每個敵人，造成%{1}%奧義傷害。對方越健康，燒得越痛，最多再多一半。',
                      hit(ENEMIES, 1.7, delay=12), by_victims(LIFE, .5),
                      show=dict(animation_type=2, fly_effect_id=209103, hit_effect_zoom=1.2)),
             innate('火種', '被她打中的人有%{1}%的機會著火，燒兩回合，每回合燒掉生命上限的3%。', trait(when_hitting(.35, burn(SELF, .03))))),
    '柳弦': (blow('點葉', '箭繞過前排，射向後面的人，造成攻擊%{1}%的傷害。', hit(BEHIND, 1.0)),
             skill('一箭點名', '點名攻擊最高的敵人，只射他一個，造成攻擊%{1}%的傷害。', hit(STRONGEST, 2.8)),
             ultimate('千葉箭雨', '箭像落葉一樣下在敵陣，造成%{1}%奧義傷害。她的星越多，箭越密。',
                      hit(ENEMIES, 1.9, stages=cut((0, .34), (6, .33), (6, .33)), delay=9),
                      show=dict(animation_type=302131, fly_effect_id=302131)),
             innate('鷹眼', '箭會找到縫隙：每次攻擊有%{1}%的機會，對方的防禦只算一半。', trait(pierce(.4, .5)))),
    '騰霞': (blow('龍牙突', '一槍刺出，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('破雲貫', '長槍貫穿正對面的一整列，造成攻擊%{1}%的傷害。', hit(COLUMN, 1.8)),
             ultimate('墜龍式', '跳到天上，落在最健康的敵人身上，造成%{1}%奧義傷害，再加上對方生命上限的%{2}%。',
                      hit(HEALTHIEST, 3.4, delay=12), plus_victims(HP, .08),
                      show=dict(animation_type=314101, fly_effect_id=313103, hit_effect_id=313103, near=1)),
             innate('咬住不放', '再打中同一個敵人，一次比一次多痛%{1}%，最多加五次。', trait(again(.12)))),
    '烏啼': (blow('暗刺', '悄悄找上最虛弱的敵人，造成攻擊%{1}%的傷害。', hit(WEAKEST, 1.0)),
             skill('影遁連刺', '三把匕首，各找一個最虛弱的敵人，造成攻擊%{1}%的傷害。', hit(THREE_WEAKEST, 1.4)),
             ultimate('全場熄燈', '舞台全黑，刀光飛向最虛弱的三人，造成%{1}%奧義傷害。生命剩不到%{2}%的，當場坐下。',
                      hit(THREE_WEAKEST, 2.2, delay=13), take_life(SAME, .15, 8, only_the_last=True, delay=-1),
                      show=dict(animation_type=314101, fly_effect_id=316103, hit_effect_id=316103, speed=0)),
             sometimes('怕生', SHY, nothing(), chance=NEVER)),
    '開山': (blow('直拳', '就是一拳，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('捨身崩拳', '拿自己生命上限的%{2}%換一記大拳，造成攻擊%{1}%的傷害，換掉的生命也加倍奉還。',
                   hit(OPPOSITE, 2.2), for_life(.1, 2)),
             ultimate('開山掌', '一掌推開前排，造成%{1}%奧義傷害。自己傷得越重，推得越痛，最多加倍。',
                      hit(FRONT, 2.2, delay=10), by_own(LOST_LIFE, 1),
                      show=dict(animation_type=2, fly_effect_id=320103, repel_distance=110, near=1)),
             innate('越打越餓', '生命越低，攻擊越高，最多提高%{1}%。', trait(desperate(ATTACK, .6)))),
    '海棠': (blow('甩鉤', '甩出小鉤子，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('拋錨', '把怒氣最高的敵人拖下水，造成攻擊%{1}%的傷害，他的怒氣也沉掉%{2}點。', hit(ANGRIEST, 2.0),
                   anger(SAME, -300)),
             ultimate('滿帆衝撞', '整艘船撞向前排，造成%{1}%奧義傷害。怒氣夠300點就倒進風裡，多痛%{2}%。',
                      hit(FRONT, 2.2, delay=12), for_anger(300, .5),
                      show=dict(animation_type=314101, fly_effect_id=327103, hit_effect_id=8, hit_effect_zoom=1.5,
                                repel_distance=70)),
             innate('戰利品', '打倒敵人，就恢復他生命上限的%{1}%。', trait(loot(.15)))),
    '咚咚': (blow('鼓槌', '兩根鼓槌敲在同一個頭上，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('催陣鼓', '跟著他的拍子，攻擊最高的兩位隊友馬上各打一下。', let_strike(TWO_BEST)),
             ultimate('三通大鼓', '三聲鼓震到所有敵人，造成%{1}%奧義傷害。隊友的傷害提高%{2}%，兩回合。',
                      hit(ENEMIES, 1.6, stages=THREE_CUTS, delay=8), change(TEAM, DEALS, .2),
                      show=dict(animation_type=2, fly_effect_id=420103, hit_effect_zoom=.8)),
             innate('停不下來', '不管做什麼，做完都多得%{1}點怒氣。', trait(anger_when_done(50)))),
    '雲豆': (blow('電指頭', '隨便戳一個，造成攻擊%{1}%的傷害。', hit(ANYBODY, 1.05)),
             skill('抽籤雷', '亂抽：攻擊320%劈一個、170%劈前排、120%劈全部、140%劈兩個並麻一回合，或全隊120點怒氣。',
                   one_of(Cast('單挑雷', '只劈一個，造成攻擊%{1}%的傷害。', hit(ANYBODY, 3.2)),
                          (.25, Cast('排隊雷', '劈前排，造成攻擊%{1}%的傷害。', hit(FRONT, 1.7))),
                          (.5, Cast('下雨雷', '劈全部，造成攻擊%{1}%的傷害。', hit(ENEMIES, 1.2))),
                          (.7,
                           Cast('麻麻雷', '劈兩個，造成攻擊%{1}%的傷害，還會麻一回合。', hit(TWO, 1.4), stun(SAME))),
                          (.85, Cast('甜甜雷', '全隊多得%{1}點怒氣。', anger(TEAM, 120))))),
             ultimate('大鬧一場', '七道閃電，各自去找人，一共造成%{1}%奧義傷害。',
                      hit(ANYBODY, 8.0, .04, SEVEN, anew=1, delay=8),
                      show=dict(animation_type=2, fly_effect_id=305103, hit_effect_id=305103, speed=0)),
             innate('打嗝閃電', '大家輪流出手的空檔，他偶爾會打一個嗝，嗝是閃電，隨便劈一個敵人，造成攻擊60%的傷害。',
                    trait(hiccup(Cast('嗝', '造成攻擊%{1}%的傷害。', hit(ANYBODY, .6)), chance=.12, pause=6)))),
    '曙瑤': (blow('晨斬', '慢慢的，重重的一劍，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.1)),
             skill('破曉', '光越過前排的頭頂，照在後排身上，造成攻擊%{1}%的傷害。', hit(BACK, 1.6)),
             ultimate('日出', '舉劍等一口氣那麼久，然後太陽照到每個敵人，造成%{1}%奧義傷害。一回合內什麼都傷不了她。',
                      hit(ENEMIES, 2.3, delay=60), untouchable(),
                      show=dict(animation_type=2, fly_effect_id=440103, fly_effect_y=70, near=1)),
             innate('天色漸亮', '每過一回合，傷害提高%{1}%。', trait(each_round(.08)))),
    # --- defence
    '磐岳': (blow('盾擊', '用盾牌的邊，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('看著我', '把前排的眼睛都叫過來，一回合內只准打他；他舉起盾，擋下生命上限%{1}%的傷害，兩回合。',
                   taunt(FRONT), shield(SELF, .25)),
             ultimate('銅牆鐵壁', '每個人身前都多一面盾，擋下生命上限%{1}%的傷害，兩回合。',
                      shield(TEAM, .18, delay=10), show=dict(fly_effect_id=103131)),
             innate('老將', '開打後的前三下，只會受到一半的傷害。', endure(SELF, 3, .5, kept=1))),
    '鐵伯': (blow('敲一敲', '用身上盔甲的重量去敲，造成攻擊%{1}%加防禦%{2}%的傷害。', hit(OPPOSITE, .9),
                  plus_own(DEFENCE, .5)),
             skill('趁熱打鐵', '把前排的盔甲再敲厚%{1}%，三回合。', change(OWN_FRONT, DEFENCE, .35, 3, .002)),
             ultimate('千錘百鍊', '一槌砸向前排，造成%{1}%奧義傷害。一回合內被他打到的盔甲都會裂，防禦減四分之一，兩回合。',
                      hit(FRONT, 2.2, delay=8), crack(change(SELF, DEFENCE, -.25)),
                      show=dict(animation_type=2, fly_effect_id=202131, hit_effect_id=202131, near=1)),
             innate('淬火', '這一回合失去幾成生命，下一下就少痛幾成。', trait(harden(1)))),
    '石墩': (blow('滾石球', '石球滾過腳背，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('吞聲忍氣', '把挨的打都吞下去，兩回合後吐出一半，變成自己的生命。', store(.5)),
             ultimate('獅子吼', '對著所有敵人一吼，造成%{1}%奧義傷害，手臂都軟了：攻擊降低%{2}%，兩回合。',
                      hit(ENEMIES, 1.4, delay=10), change(ENEMIES, ATTACK, -.2, delay=10),
                      show=dict(animation_type=2, fly_effect_id=207131, hit_effect_id=207131, near=1)),
             innate('借位', '隊友挨打時，有%{1}%的機會站到他前面，少痛兩成。', trait(guard(.3, .2)))),
    '煙雨': (blow('傘尖', '很有禮貌地戳一下，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('同傘', '大家躲進傘下：一次打很多人的招式，打在每個人身上輕一成半到三成，兩回合。',
                   umbrella(TEAM, .15, .25, .3)),
             ultimate('煙雨濛濛', '細雨洗掉每個人的毛病；兩回合內，再來的一次束縛和兩個毛病也沾不上身。', wash(TEAM),
                      immune(TEAM, 1, 2, delay=10), show=dict(fly_effect_id=306131, delay=10)),
             innate('大傘', '和隊友一起挨打時，替每個人分擔%{1}%，分來的傷只痛六成。', trait(take_over(.15, .4)))),
    '柴扉': (blow('拍門', '門板，平的那一面，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('關門', '把門關上，三回合內受到的傷害少六成；風一直吹，每回合漏進來一成半。', closing(.6, .15)),
             ultimate('熊抱', '一口氣長大一半，把前排整個抱起來，造成%{1}%奧義傷害。', hit(FRONT, 2.3, delay=8),
                      grow_larger(.5),
                      show=dict(animation_type=314101, fly_effect_id=310131, hit_effect_id=310131, repel_height=60,
                                repel_distance=0, near=1)),
             innate('皮厚', '每次挨打，都恢復生命上限的%{1}%。', trait(life_when_hurt(.012)))),
    '洪鐘': (blow('噹', '連人帶鐘撞過去，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('躲進鐘裡', '頭和腳都縮進去。一回合不能動，挨打少痛七成，剩下的再彈回去一半。',
                   thorns(reflect(SELF, .5, 1, .15), endure(SELF, 99, .7, 1), sign=3122)),
             ultimate('百八聲', '一百零八聲，敵人的牙齒都在抖，造成%{1}%奧義傷害，每人少%{2}點怒氣。',
                      hit(ENEMIES, 1.4, delay=10), anger(ENEMIES, -200, delay=10),
                      show=dict(animation_type=2, fly_effect_id=312131, hit_effect_id=312131, near=1)),
             innate('回音', '挨的每一下，都彈回去%{1}%。', reflect(SELF, .15, kept=1))),
    '森嚴': (blow('角戟', '戟和鹿角一起來，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('同根', '樹根送來盔甲：自己的樹皮擋下生命上限%{1}%的傷害，和他連著根的人防禦提高三成，兩回合。',
                   shield(SELF, .15), for_linked(change(SELF, DEFENCE, .3))),
             ultimate('萬木連心',
                      '樹根打向前排，造成%{1}%奧義傷害，隊友連在一起兩回合：生命上限多一成，受傷、治療大家一起分。',
                      hit(FRONT, 1.8, delay=8), link(TEAM, .1, sign=308131, delay=8),
                      show=dict(animation_type=1, fly_effect_id=308131, hit_effect_id=308131, near=1)),
             innate('群鹿', '站著的隊友越多，他越難推倒，每人讓他少受%{1}%的傷害。',
                    trait(by_company(TAKES_LESS, .03)))),
    '橫波': (blow('側擊', '繞過前排，造成攻擊%{1}%的傷害。', hit(BEHIND, 1.0)),
             skill('鉗住', '鉗住攻擊最高的敵人，一回合內兩個人都動不了。', tie(STRONGEST, sign=4102)),
             ultimate('橫掃千帆', '橫著掃過前排，造成%{1}%奧義傷害。盔甲比對方厚多少，就多痛多少。',
                      hit(FRONT, 2.2, delay=10), plus_difference(DEFENCE, 1),
                      show=dict(animation_type=2, fly_effect_id=410131, near=1)),
             innate('沉住氣', '挨打時，%{1}%的傷用怒氣來付。', trait(pay_by_anger(.5)))),
    '咕嘟': (blow('壺嘴撞', '壺嘴先到，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('整壺壓下', '整個坐在敵人身上，傷害是自己生命上限的%{1}%。', by_weight(OPPOSITE, .3, .002, delay=9),
                   show=dict(animation_type=314101, fly_effect_id=322102, hit_effect_id=322102, near=1)),
             ultimate('大沸騰', '蒸汽燙到每個敵人，造成%{1}%奧義傷害，盔甲都燙軟了，防禦降低%{2}%，兩回合。',
                      hit(ENEMIES, 1.5, delay=10), change(ENEMIES, DEFENCE, -.2, delay=9),
                      show=dict(animation_type=1, fly_effect_id=322131, hit_effect_id=322131, hit_effect_position=1,
                                near=1)),
             innate('安全閥', '差點倒下的時候先洩氣，留住生命上限的%{1}%，毛病也一起洩掉。一場一次。', trait(last_breath(.2)))),
    '青花': (blow('缸底', '重的那一頭，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('倒一碗給你', '倒出自己生命上限的%{1}%，給傷得最重的隊友喝，喝下去多六成。',
                   give_life(WOUNDED, .15, 1.6)),
             ultimate('釉裡藏天', '給每個人上一層釉，擋下生命上限%{1}%的傷害，兩回合。第一次挨打時，釉會厚一倍。',
                      shield(TEAM, .1, delay=9), thick_shield(TEAM, 2), show=dict(fly_effect_id=440131)),
             innate('碎碎平安', '要是她的缸破了，其他人都恢復她生命上限的%{1}%。', trait(last_gift(.12)))),
    # --- support
    '斗翁': (blow('星砂', '一撮星星，隨便撒一個，造成攻擊%{1}%的傷害。', hit(ANYBODY, 1.0)),
             skill('北斗引路', '把北斗拉近一點，全隊多得%{2}點能量；順手打一下，造成攻擊%{1}%的傷害。',
                   hit(OPPOSITE, 1.4), energy(SELF, 150)),
             ultimate('滿天星斗',
                      '天客氣地塌下來，敵人一人一顆，造成%{1}%奧義傷害。隊友每次出手多得%{2}點怒氣，兩回合。',
                      hit(ENEMIES, 1.5, delay=15), change(TEAM, ANGER_GAIN, 60),
                      show=dict(animation_type=1, fly_effect_id=304131, hit_effect_id=304131)),
             innate('早有預感', '有人生命不到一半時，先替傷得最重的人恢復攻擊200%的生命，再出手。兩回合最多一次。',
                    trait(look_after(Cast('早有預感', '治療傷得最重的隊友，恢復攻擊%{1}%的生命。', heal(WOUNDED, 2.0)),
                                     under=.5, pause=2)))),
    '當歸': (blow('葫蘆敲', '葫蘆敲一下，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('一帖見效', '傷得最重的兩位各喝一帖，恢復攻擊%{1}%的生命。', heal(TWO_WOUNDED, 1.6)),
             ultimate('十全大補', '每個人都要喝，恢復奧義傷害%{1}%的生命，毛病也一起帶走。', heal(TEAM, 2.0, delay=12),
                      wash(TEAM), show=dict(animation_type=201101, fly_effect_id=201101)),
             sometimes('飯後再服', '不打人，改給傷得最重的人配三回合的藥，每回合恢復攻擊%{1}%的生命。',
                       regen(WOUNDED, .3, 3))),
    '老湯': (blow('鍋蓋', '熱的鍋蓋，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('分一碗', '攻擊最高的隊友吃飽了，攻擊提高六成；旁邊的人聞到香味，也多他攻擊的一成，兩回合。',
                   shared_gain(BEST, COMPANIONS, ATTACK, .5, .2)),
             ultimate('大鍋飯', '一人一大碗，恢復生命上限的%{1}%。', fill(TEAM, .35, delay=13),
                      show=dict(animation_type=1, fly_effect_id=206131)),
             innate('試味道', '做完事嚐一口湯，恢復生命上限的%{1}%。', trait(when_done(heal(SELF, share=.04))))),
    '牧笛': (blow('短調', '三個音，全錯，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('牧歌', '怒氣最低的兩位，接下來每次出手前多得%{1}點怒氣，兩回合。', calm(TWO_CALMEST, 220)),
             ultimate('滿坡風', '風向變了：隊友每次出手多得%{1}點怒氣，敵人少得%{2}點，兩回合。',
                      change(TEAM, ANGER_GAIN, 200, delay=7), change(ENEMIES, ANGER_GAIN, -200, delay=14),
                      show=dict(animation_type=2, fly_effect_id=210131)),
             innate('哼著走', '不管做什麼，做完都替全隊多存%{1}點能量。', trait(energy_when_done(100)))),
    '汐音': (blow('泡泡音', '一個泡泡，破的時候很大聲，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('潮汐之歌', '攻擊最高的兩位，兩回合內把造成傷害的%{1}%變成自己的生命。', drain(TWO_BEST, .5)),
             ultimate('滿潮',
                      '大浪打過所有敵人，造成%{1}%奧義傷害。隊友浮在水上，兩回合內每回合恢復奧義傷害%{2}%的生命。',
                      hit(ENEMIES, 1.4, delay=10), regen(TEAM, .8, delay=10),
                      show=dict(animation_type=2, fly_effect_id=208103, hit_effect_id=8)),
             innate('回浪', '每次出手打中敵人，自己就恢復生命上限的%{1}%。', trait(life_by_hitting(.05)))),
    '翰林': (blow('點墨', '一滴墨，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('眉批', '在頁邊寫幾句：三回合內，攻擊最高的隊友打出的頭三下多痛%{1}%。', next_blows(BEST, 3, .5)),
             ultimate('全文校訂', '把敵人寫在自己身上的好話全部劃掉，造成%{1}%奧義傷害。',
                      hit(ENEMIES, 1.6, delay=10), wash(ENEMIES, good=1, delay=10),
                      show=dict(animation_type=1, fly_effect_id=101103, hit_effect_id=101103)),
             sometimes('隨堂小考', '替傷得最重的隊友恢復攻擊%{1}%的生命。每三次（+10後兩次）有一次大考，全隊恢復攻擊的1.4倍。',
                       heal(WOUNDED, 1.6))),
    '曇香': (blow('花粉', '對著某人打噴嚏，造成攻擊%{1}%的傷害。', hit(ANYBODY, 1.0)),
             skill('午夜香', '替傷得最重的人開一朵花，恢復攻擊%{1}%的生命，再加失去生命的三成。',
                   heal(WOUNDED, 1.6, .3, 1)),
             ultimate('再開一次', '最後倒下的隊友睜開眼睛，帶著三成半的生命站起來；其他人恢復奧義傷害%{1}%的生命。',
                      heal(TEAM, 1.2, delay=11), raise_last(.35, delay=11),
                      show=dict(animation_type=1, fly_effect_id=311103)),
             innate('月下才開', '生命不到一半時花就開了，治療效果加倍。',
                    trait(while_low(.5, change(SELF, HEALS, 1, FOREVER))))),
    '糯米': (blow('木杵', '咚，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('輪流吃', '一塊年糕大家輪流吃：三回合內，一回合換一位，恢復攻擊%{1}%的生命。',
                   in_turn(regen(SELF, 1.8, 1), 3)),
             ultimate('滿月大餅', '一人一口，恢復奧義傷害%{1}%的生命。生命不到一半的人，兩回合內少痛四分之一。',
                      heal(TEAM, 1.7, delay=10), change_while_low(TEAM, TAKES_LESS, .25, delay=10),
                      show=dict(animation_type=2, fly_effect_id=315103, hit_effect_id=315103)),
             sometimes('黏手', '把攻擊最高的敵人手指黏住：他每次出手少得%{1}點怒氣，兩回合。',
                       change(STRONGEST, ANGER_GAIN, -100))),
    '錦屏': (blow('羽扇', '路過時搧一下，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('指名', '扇子指向攻擊最高的敵人：兩回合內隊友的招式都打他，多痛%{1}%。他倒下，她就多300點怒氣。',
                   point_at(STRONGEST, .75)),
             ultimate('開屏', '羽毛掃過所有敵人，造成%{1}%奧義傷害。兩回合內隊友普攻時再補一根，造成自己攻擊%{2}%的傷害。',
                      hit(ENEMIES, 1.8, delay=12), after_blows(TEAM, hit(SELF, 1.5), delay=12),
                      show=dict(animation_type=2, fly_effect_id=425131, hit_effect_id=425131)),
             sometimes('安可', '把怒氣最低的隊友叫回台上，多得%{1}點怒氣。', anger(CALMEST, 300))),
    # --- control
    '霜華': (blow('冰針', '一根冰針，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('霜封', '冰封前排，造成攻擊%{1}%的傷害，各有%{2}%的機會凍住一回合。', hit(FRONT, 1.3),
                   stun(FRONT, .4, FROZEN)),
             ultimate('長冬', '整個敵陣都是冬天，造成%{1}%奧義傷害，各有%{2}%的機會凍住一回合。',
                      hit(ENEMIES, 1.7, delay=10), stun(ENEMIES, .3, FROZEN, delay=10),
                      show=dict(animation_type=2, fly_effect_id=307103, hit_effect_id=307103, hit_effect_position=1)),
             innate('踏雪', '被束縛的敵人，會多受她%{1}%的傷害。', trait(against_held(.35)))),
    '九璃': (blow('狐火', '小小一朵藍色的火，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('迷魂扇', '攻擊最高的兩個敵人，一回合內分不清誰是朋友。', confuse(TWO_STRONGEST)),
             ultimate('狐火百戲',
                      '她不見了，只剩狐火在敵陣跳舞，造成%{1}%奧義傷害，各有%{2}%的機會一回合分不清誰是朋友。',
                      hit(ENEMIES, 1.7, delay=24), confuse(ENEMIES, .35, delay=24),
                      show=dict(animation_type=314101, fly_effect_id=314101)),
             sometimes('借據', '在攻擊最高的敵人身上貼一張借據，攻擊少四分之一，直到他用技能還清，最多四回合。',
                       curse(STRONGEST, change(SELF, ATTACK, -.25, FOREVER)))),
    '匣鳴': (blow('老大先請', '老大飛出去，造成攻擊%{1}%的傷害，留下一個記號，四回合。', hit(OPPOSITE, 1.0),
                  at_end(OPPOSITE, mark())),
             skill('釘影', '三把劍釘住三個影子：各留一個記號，四回合；每次出手少得%{1}點怒氣，兩回合。',
                   at_end(THREE, mark()), change(SAME, ANGER_GAIN, -80)),
             ultimate('十二歸匣',
                      '十二把劍落在敵陣，造成%{1}%奧義傷害，再穿過記號飛回家：每個記號再加%{2}%，最多五個。',
                      hit(ENEMIES, 1.9, delay=24), hurt_by_marks(ENEMIES, .2, .6, delay=30),
                      show=dict(animation_type=203131, fly_effect_id=203131)),
             sometimes('請安靜', '他點名的時候，怒氣最高的敵人一回合不能用技能。', silence(ANGRIEST))),
    '呱爺': (blow('甩竿', '鉤住前排後面的人，造成攻擊%{1}%的傷害。', hit(BEHIND, 1.2)),
             skill('一口吞', '吞掉怒氣最高的敵人：一回合不能動，也打不到他，再濕答答地吐出來。', swallow(ANGRIEST)),
             ultimate('滿塘蛙鳴', '蛙鳴從四面八方吵向後排，造成%{1}%奧義傷害，每人少%{2}點怒氣。',
                      hit(BACK, 2.6, delay=9), anger(BACK, -300, delay=9),
                      show=dict(animation_type=2, fly_effect_id=303101, hit_effect_id=303101)),
             sometimes('放長線', '攻擊最高的敵人上鉤了：兩回合內，他打單人的招式都落在我們最健康的人身上。',
                       lure(STRONGEST, HEALTHIEST))),
    '蜜兒': (blow('煙燻', '一團煙，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('蜂擁而上', '蜂群圍住攻擊最高的敵人，他一回合內亂揮亂打；打到誰，蜜蜂有一半的機會搬到誰身上。',
                   confuse(STRONGEST, sign=1021), infect(STRONGEST, confuse(SELF, sign=1021), .5, 1)),
             ultimate('滿天嗡嗡',
                      '每個敵人都被叮兩回合，每回合受到%{1}%奧義傷害加生命上限的5%，頭一回合還什麼都看不見。',
                      burn(ENEMIES, .05, 2, 2, .5, delay=9), blind(ENEMIES, sign=1021, delay=9),
                      show=dict(animation_type=1, fly_effect_id=102101)),
             sometimes('多嘴的一隻', '總有一隻蜜蜂太熱情，隨便叮一個人兩回合，每回合造成攻擊%{1}%加生命上限4%的傷害。',
                       burn(ANYBODY, .04, 2, 2, .4))),
    '滴答': (blow('秒針', '滴，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('停擺', '讓攻擊最高的敵人停下來兩回合；他身上別的束縛也多一回合。', stun(STRONGEST),
                   lengthen(SAME, 1, delay=2)),
             ultimate('十三點鐘', '不存在的一個鐘頭，對所有敵人造成%{1}%奧義傷害。對方的能量停在原地，兩回合。',
                      hit(ENEMIES, 1.7, delay=10), stop_energy(OPPOSITE, 2, delay=10),
                      show=dict(animation_type=2, fly_effect_id=204101, hit_effect_id=204101)),
             sometimes('倒撥', '把對方的能量往回撥%{1}點。', energy(OPPOSITE, -80))),
    '織星': (blow('飛針', '一針，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('封口線', '把怒氣最高的兩個敵人嘴巴縫起來，一回合不能用技能。', silence(TWO_ANGRIEST)),
             ultimate('牽一髮',
                      '每個敵人身上一根線，造成%{1}%奧義傷害。兩回合內誰用技能誰就扯到線，再受%{2}%奧義傷害。',
                      hit(ENEMIES, 1.5), thread(ENEMIES, hit(SELF, 1.2), sign=3091, delay=12),
                      show=dict(animation_type=3, fly_effect_id=309101, speed=300, hit_effect_id=309101)),
             sometimes('補丁', '替傷得最重的隊友補一塊，擋下生命上限%{1}%的傷害，兩回合。', shield(WOUNDED, .12))),
    '竹馬': (blow('長腳踢', '從上面來，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('變戲法', '攻擊最高的敵人，變成呆頭鵝一回合。', stun(STRONGEST, sign=0), disguise(SAME, 9092, delay=6)),
             ultimate('滿台都是鵝', '觀眾朝敵人丟東西，造成%{1}%奧義傷害。兩三個敵人變成鵝，一回合。',
                      hit(ENEMIES, 1.6, delay=9), together(SOME, stun(SELF, sign=0), disguise(SELF, 9092), delay=9),
                      show=dict(animation_type=2, fly_effect_id=430101, hit_effect_id=430101)),
             innate('站得高', '前兩次束縛和第一個毛病，都搆不到他。', immune(SELF, 2, 1, FOREVER, kept=1))),
    '黃粱': (blow('枕頭', '先是軟的，然後不軟，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 1.0)),
             skill('搖籃曲', '讓怒氣最高的敵人睡一回合。睡著時挨的打，醒來時再算一次。', stun(ANGRIEST, sign=SLEEP),
                   suffer_again(SAME, 1)),
             ultimate('一鍋夢', '敵人各有%{1}%的機會睡一回合；全都消了氣，兩回合內每次出手前少%{2}點怒氣。',
                      stun(ENEMIES, .7, SLEEP, delay=10), calm(ENEMIES, -200, delay=10),
                      show=dict(animation_type=2, fly_effect_id=321101)),
             innate('別吵', '每次被打到剩不到一半生命，正對面吵他的人就自己先睡一回合。',
                    trait(when_down_to(.5, OPPOSITE, stun(SELF, sign=SLEEP))))),}


def looks():
    """For each figure its kind of attack and its element, from art/figures.tsv."""
    lines = [line.split('\t') for line in read('../art/figures.tsv')]
    return {int(line[0]): (line[4], ELEMENTS.index(line[6]) + 1) for line in lines}


def first_key(hero, quality):
    """The key of the spells that all qualities of a hero share. 曙瑤 has that of her last quality."""
    return {4011: 4014}.get(hero, hero - 1 + quality)


def change_of(entry, key):
    """A spell that some heroes cast on themselves before the fight, besides their special."""
    return {3021: 302199, 1011: key * 100 + 99, 3161: key * 100 + 99}.get(entry, 0)         # 柳弦, 翰林, 烏啼


def write():
    """Writes all spells of the heroes. Returns the rows of `hero_spell_info`."""
    sets, look = [], looks()
    for hero in HEROES:
        entry, name = hero.id, hero.name
        key = first_key(entry, hero.quality)
        assert entry in look, f'{name}: art/figures.tsv has no line {entry}'
        strike, element = look[entry]
        appearance = Look(entry, name in FAR, strike, element, SOUNDS.get(name, 0))
        own = BOOK[name]
        for place, (title, text, kind, trigger, effects, more) in enumerate(own):
            # blow, skill, ultimate, special
            number = (key * 100, key * 100 + 2, key * 100 + 3, key * 1000 + 11)[place]
            if kind == SKILL:
                more.setdefault('show', drawn(entry * 100 + 2, effects[0].target))
            if name == '柳弦' and place == 3:
                number = change_of(entry, key)
            spell(number, title, kind, trigger, text, *effects, look=appearance, icon=entry * 100 + place + 1, **more)
            if place == 3 and name != '柳弦':
                # the same spell, as heroes learn it with the first grade
                spell(key * 100 + 1, title, kind, trigger, text, *effects, look=appearance, icon=entry * 100 + 4,
                      **more)
        change = change_of(entry, key)
        if name == '烏啼':            # he dodges only while a special is in its slot
            spell(change, '怕生', SPECIAL, BEFORE, SHY, trait(slip_away(.25, Cast('怕生', '躲開了。', nothing()))),
                  look=appearance, icon=entry * 100 + 4)
        if name == '翰林':
            exam = Cast('隨堂大考', '全隊恢復攻擊%{1}%的生命。', heal(TEAM, 1.4))
            spell(change, '大考日', SPECIAL, BEFORE, '每三次小考就有一次大考。',
                  trait(instead(exam, 3, 3, (5, 2, 3), (10, 2, 2))), look=appearance, icon=entry * 100 + 4)
        special = 0 if name == '柳弦' else key * 1000 + 11
        for quality in range(hero.quality, hero.best + 1):
            sets.append(Row(entry=entry - 1 + quality, normal_attack_spell=key * 100, tran_spell=change,
                            spell=[key * 100 + 2, key * 100 + 3, special], aureole=HALOS[hero.vocation]))
    return sets
