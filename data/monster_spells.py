"""The spells of the monsters: a normal attack, a skill, and for large ones an ultimate.

The texts of bosses tell players how to counter them."""
from hero_spells import BLOW, HALOS, innate, looks, skill, ultimate
from people import GUIDE, MONSTERS
from spellbook import *

BLOWS = {1: ('揮打', OPPOSITE), 2: ('衝撞', OPPOSITE), 3: ('亂丟', ANYBODY), 4: ('偷襲', BEHIND)}
FAR = '小燈妖 燭娘 千燈婆 風車怪 雪雁帥 半殼龍 信影 蹦菇'.split()
NO_ULTIMATE = (1, 1, 1, 0)
GROW = .006             # per spell level, of which monsters have up to 94
EIGHT = cut((0, .125), *[(5, .125)] * 7)


def strike(target, times, **more):
    return hit(target, times, GROW, **more)


BOOK = {
    '賴皮': [skill('偷一把', '從正對面的人身上抓走%{1}點怒氣。', anger(OPPOSITE, -150))],
    '赤焰': [skill('戰吼', '整支魔軍的傷害提高%{1}%，兩回合。撐過去，他就喊累了。', change(TEAM, DEALS, .2)),
             ultimate('焚天斧', '一斧掃過每個人，造成%{1}%奧義傷害。', strike(ENEMIES, 2.4))],
    '蹦菇': [skill('孢子雲', '替朋友補一補，兩回合內每回合恢復攻擊%{1}%的生命。', regen(TEAM, .5))],
    '鼴將軍': [skill('挖地道', '鑽到地下一回合，誰也打不到他。奧義等他出來再放。', hide()),
               ultimate('地底翻身', '從前排腳下冒出來，造成%{1}%奧義傷害。', strike(FRONT, 2.4))],
    '瓜頭': [skill('嚇一跳', '嚇得一個人一回合動不了。', stun(ANYBODY))],
    '滾桶豬': [skill('滾過來', '從一整列人身上滾過去，造成攻擊%{1}%的傷害。', strike(COLUMN, 1.6))],
    '呆頭鵝': [skill('追著咬', '盯上一個人，造成攻擊%{1}%的傷害。牠對面站個皮厚的。', strike(OPPOSITE, 2.4)),
               innate('咬上癮', '再追著咬同一個人，一口比一口多痛%{1}%，最多加五次。', trait(again(.25, SKILLS))),
               ultimate('鵝滿為患', '羽毛撲向前排，造成%{1}%奧義傷害，還一回合什麼都看不見。', strike(FRONT, 1.9),
                        blind(FRONT))],
    '樁公': [skill('拔不出來', '兩回合內，誰打他誰的手痛，彈回%{1}%的傷害。', reflect(SELF, .3, 2, sign=SHIELD))],
    '小燈妖': [skill('吐舌頭', '照得一個人一回合看不見。當歸和煙雨洗得掉。', blind(ANYBODY)),
               ultimate('四十盞一起', '四十個表親撲向三個人，造成%{1}%奧義傷害。', strike(THREE, 2.0))],
    '風車怪': [skill('轉暈你', '兩個人各有%{1}%的機會一回合分不清方向。', confuse(TWO, .8))],
    '螺絲蝸': [skill('縮殼', '三回合內，前三次挨打只受一半的傷害。', endure(SELF, 3, .5, 3, sign=SHIELD))],
    '鼓氣豚': [skill('鼓起來', '三回合內刺都豎起來，彈回%{1}%的傷害；這時倒下會爆開，刺到所有人，造成攻擊80%的傷害。',
                     reflect(SELF, .25, 3, sign=SHIELD), when_fallen(ENEMIES, hit(SELF, .8), 3))],
    '賈不虧': [skill('收燈稅', '抽走%{1}點能量當作稅。先用掉，就沒得抽。', energy(OPPOSITE, -80)),
               ultimate('連本帶利', '誰最健康誰欠最多，造成%{1}%奧義傷害，再加上他生命上限的%{2}%。',
                        strike(HEALTHIEST, 2.4), plus_victims(HP, .1))],
    '八爪帥': [skill('墨汁', '後排一回合什麼都看不見。會打的人站前排。', blind(BACK)),
               ultimate('八鍋齊炒', '八個鍋子各找一個人，一共造成%{1}%奧義傷害。',
                        strike(ANYBODY, 5.0, stages=EIGHT, anew=1))],
    '撞山羊': [skill('數到三', '下回合撞倒一整列，造成攻擊230%的傷害。束縛他或打掉他四分之一的生命，他就不撞。',
                     charge(903101, turns=1, bears=.25, rounds=3)),
               ultimate('撞山', '沒有人攔住他，一整列都被撞飛，造成%{1}%奧義傷害。', strike(COLUMN, 2.2))],
    '陶罐兵': [skill('空罐回聲', '兩回合內，把挨的打小聲一點還回去，彈回%{1}%。', reflect(SELF, .25, 2, sign=SHIELD))],
    '苔巨人': [skill('抱石', '抱起石頭，擋下生命上限%{1}%的傷害，兩回合。只有奧義打得穿。',
                     shield(SELF, .2, against=NO_ULTIMATE)),
               ultimate('坐下', '他坐在前排身上，傷害是他生命上限的%{1}%。', by_weight(FRONT, .14, .0005))],
    '棉婆婆': [skill('加一件', '每個人多一條棉被，擋下生命上限%{1}%的傷害，兩回合。奧義掀得開。',
                     shield(TEAM, .08, against=NO_ULTIMATE)),
               ultimate('抖到大家',
                        '造成%{1}%奧義傷害，對方冷得發抖：兩回合攻擊少兩成，打到誰就有六成的機會傳給誰。',
                        hit(OPPOSITE, 1.5, GROW), infect(OPPOSITE, change(SELF, ATTACK, -.2), .6, 2, sign=DOWN))],
    '晷王': [skill('古時辰', '每三個回合敲一次鐘，所有人都會痛，造成攻擊60%的傷害。先把大家補滿。',
                   at_rounds(Cast('報時', '鐘聲震到每個人，造成攻擊%{1}%的傷害。', strike(ENEMIES, .6)), 3, 3)),
             ultimate('日正當中', '太陽照到每個人，沒有影子可以躲，造成%{1}%奧義傷害，防禦降低%{2}%，兩回合。',
                      strike(ENEMIES, 1.6), change(ENEMIES, DEFENCE, -.15))],
    '七寸': [skill('搖啊搖', '攻擊最高的人看呆了，一回合忘了出手。', stun(STRONGEST, sign=CHARMED))],
    '醋猿': [skill('潑醋', '酸掉的盔甲比較軟，前排防禦降低%{1}%，兩回合。當歸和煙雨洗得掉。',
                   change(FRONT, DEFENCE, -.25)),
             ultimate('長臂撈月', '手很長，最虛弱的兩個人站哪裡都搆得到，造成%{1}%奧義傷害。',
                      strike(TWO_WEAKEST, 2.4))],
    '長牙': [skill('浪頭槳', '船槳橫著掃過前排，造成攻擊%{1}%的傷害。', strike(FRONT, 1.5))],
    '堆堆': [skill('冷擁抱', '抱住一個人，一回合兩個都動不了。', tie(OPPOSITE))],
    '雪雁帥': [skill('編隊', '每隻還在飛的雁，都讓他多%{1}%的攻擊，兩回合。先打他身邊的。', by_company(ATTACK, .06, 2)),
               ultimate('南飛', '從頭頂飛過去，落在後排，造成%{1}%奧義傷害。', strike(BACK, 2.4))],
    '千燈婆': [skill('點一盞', '點亮一盞燈，叫來一隻小燈妖，攻擊是她的一半。一次打很多人，就點不完。',
                     summon(8192, attack=.5, defence=.5, life=.35, others=.5)),
               ultimate('討價還價', '拿你的力氣換她的，公道：兩回合內，攻擊最高的人少兩成攻擊，她們每人多他的5%。',
                        shared_gain(STRONGEST, TEAM, ATTACK, -.2, -.25, harm=1))],
    '肥老闆': [skill('秤一秤', '看看誰比較重，造成攻擊%{1}%的傷害，再加上他比你多的生命的%{2}%。讓最壯的站他對面。',
                     strike(OPPOSITE, 1.8), plus_difference(HP, .06)),
               ultimate('有賺就好', '三回合內，做什麼都有賺：多得%{1}點怒氣，打到人再恢復生命上限的%{2}%。',
                        anger_when_done(100, 3, sign=UP), life_by_hitting(.06, 3))],
    '鱗衛': [skill('口令', '怒氣最高的兩個人說不出口令，一回合不能用技能。怒氣別存著。', silence(TWO_ANGRIEST)),
             ultimate('守門人', '站到所有人前面，兩回合內有%{1}%的機會替人擋，少痛三成。', guard(.8, .3, 2, sign=SHIELD))],
    '半殼龍': [skill('火嗝', '點著前排，燒兩回合，每回合造成攻擊%{1}%加生命上限4%的傷害。當歸和煙雨洗得掉。',
                     burn(FRONT, .04, 2, 0, .5)),
               ultimate('不要！', '鑽回蛋裡，一回合內什麼都傷不了她。', untouchable(8061))],
    '饞箱': [skill('一口吞掉', '最虛弱的人在箱子裡待一回合。', swallow(WEAKEST))],
    '空甲': [skill('空空的', '還健康的時候，打他的都穿過去了，少受三成傷害，兩回合。奧義留到他剩一半。',
                   while_well(.3, rounds=2)),
             ultimate('借你穿', '裡面的人回來了：三回合內倒下的話，過一回合，帶著三成的生命再站起來。', rise_again(.3, 1, 3))],
    '燭娘': [skill('流淚', '融掉自己生命上限的%{1}%，治療傷得最重的朋友，多治五成。她動不了，就流不出淚。',
                   give_life(WOUNDED, .12, 1.5)),
             ultimate('燭影', '三回合內她要是熄了，其他人都會暖起來，恢復她生命上限的%{1}%。',
                      last_gift(.25, 3, kept=1, sign=UP))],
    '倉鼠王': [skill('塞滿腮', '把挨的打都塞進腮幫子，兩回合後四成變成生命。這時候先打別人。', store(.4)),
               ultimate('全吐出來', '整個冬天的存糧一次吐出來，每人失去生命上限的%{1}%。', take_life(ENEMIES, .15, 3))],
    '不眠王': [skill('別出聲', '請怒氣最高、最吵的兩個人一回合不要用技能，你們全隊也別存能量。', silence(TWO_ANGRIEST),
                     stop_energy(SAME, 1)),
               ultimate('熄燈', '把最弱的那盞燈熄掉：生命剩最少的人當場倒下。', put_out(WEAKEST)),
               innate('數羊', '睡不著的每一回合，他都更兇一點，傷害提高%{1}%。別拖。', trait(each_round(.06)))],
    '芯芯': [skill('亮一下', '在傷得最重的朋友耳邊亮一下，恢復攻擊%{1}%的生命。', heal(WOUNDED, 1.0))],
    '晨叔': [skill('點燈', '火順著長竿燒過去，造成攻擊%{1}%的傷害。', hit(OPPOSITE, 2.6)),
             innate('餘光', '還亮著，只是已經沒有力氣了。', afterglow())],
    '信影': [skill('蓋章', '在表格上蓋章。什麼事都沒有發生，蓋了很久。', nothing()),
             ultimate('限時專送', '信同時送到每個人手上，造成%{1}%奧義傷害。', strike(ENEMIES, 2.0),
                      show=dict(animation_type=3, speed=300, fly_effect_id=603103, hit_effect_id=603103))],}


def write():
    sets, look = [], looks()
    for monster in MONSTERS:
        entry, name, vocation = monster.id, monster.name, monster.vocation
        appearance = Look(entry, name in FAR, *look[entry])
        title, target = BLOWS.get(vocation, BLOWS[4])
        spell(entry * 100, title, BLOW, AT_FULL, '造成攻擊%{1}%的傷害。', strike(target, 1.0), look=appearance,
              icon=entry * 100 + 1)
        slots = [0, 0, 0]
        for title, text, kind, trigger, effects, more in BOOK[name]:
            place = (SKILL, ULTIMATE, SPECIAL).index(kind)
            slots[place] = (entry * 100 + 2, entry * 100 + 3, entry * 1000 + 11)[place]
            more.setdefault('show', drawn(slots[place], effects[0].target))
            spell(slots[place], title, kind, trigger, text, *effects, look=appearance, icon=entry * 100 + 2 + place,
                  **more)
        if name == '撞山羊':
            spell(903101, '三！', SPECIAL, EACH_ROUND, '數完了，撞向一整列，造成攻擊%{1}%的傷害。', strike(COLUMN, 2.3),
                  look=appearance, icon=903102)
        sets.append(Row(entry=entry, normal_attack_spell=entry * 100, spell=slots,
                        aureole=0 if vocation == GUIDE else HALOS[vocation]))
    return sets
