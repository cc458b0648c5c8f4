#include "app/models/cg/stories.h"
#include <map>
#include <string>

namespace {

using Story = std::vector<StoryTalk>;

enum Side { LEFT = 1, RIGHT = 2 };

enum Who : int64_t {
    XINXIN = 6011,    // the light in the glass who guides the player
    CHENSHU = 6021,   // first captain of the company
    XINYING = 6031,   // the Sleepless King's messenger
    CANGLAN = 3011,
    PANYUE = 1031,
    FEIDENG = 2091,
    TIEBO = 2021,
    DANGGUI = 2011,
    LIUXIAN = 3021,
    MUDI = 2101,
    XIAMING = 2031,
    DIDA = 2041,
    JIULI = 3141,
    KAISHAN = 3201,
    SHUANGHUA = 3071,
    LAIPI = 7011,
    CHIYAN = 7061,
    MOLE = 7091,
    WINDMILL = 9121,
    WALRUS = 8051,
    SHROOM = 9011,
};

const std::map<std::pair<int64_t, std::string>, Story, std::less<>>& stories()
{
    static const std::map<std::pair<int64_t, std::string>, Story, std::less<>> all{
        // The night of the feast
        {{1001, ""},
         {{CHIYAN, RIGHT, "哈哈哈哈！晨燈，借走啦！"},
          {PANYUE, LEFT, "借？你上次借的湯鍋還沒還。"},
          {XINXIN, LEFT, "團長！團長！磐岳準備好了，快看他的頭像！"}}},
        {{1002, ""},
         {{FEIDENG, LEFT, "誰、誰怕黑了？我只是覺得……應該再亮一點！"},
          {XINXIN, LEFT, "大家的能量滿了！現在是緋燈的奧義！"}}},
        {{1003, ""},
         {{CHIYAN, RIGHT, "你們這點火，連我的腳趾都烤不熱……"},
          {CHIYAN, RIGHT, "燈，我拿走了。哈——哈啾！"},
          {XINXIN, LEFT, "不要——！晨燈……碎了……"}}},
        // The morning after
        {{2, ""},
         {{XINXIN, LEFT, "團長，醒醒。天亮了……大概亮了七分之一。"},
          {CHENSHU, RIGHT, "晨燈碎成七顆星火，全跑了。備用的那盞，每天少亮一刻鐘。"},
          {XINXIN, LEFT, "所以要有人去把星火找回來。要有人背燈油、背便當、還要背我。"},
          {CHENSHU, RIGHT, "蒼穹旅團以前只送燈油。從今天起，送光。交給你了，團長。"}}},

        // The road
        {{10010, "fight_1_s"},
         {{XINXIN, LEFT, "滿地都是碎燈籠……咦？那邊有人在往口袋裡塞！"},
          {LAIPI, RIGHT, "沒、沒有！口袋本來就這麼亮！"},
          {CANGLAN, LEFT, "放下燈籠！不然我……我先跑過去再想！"}}},
        {{10010, "fight_2_s"},
         {{CHIYAN, RIGHT, "都別動。我只是回來拿圍巾的。"},
          {CHIYAN, RIGHT, "哈……哈……哈啾！……這座城真冷。走了。"},
          {LAIPI, RIGHT, "老大！那我們呢？老大——！"}}},
        {{10020, "fight_1_s"},
         {{PANYUE, LEFT, "小兄弟，有沒有看見我的跑腿？這麼高，會迷路。"},
          {CANGLAN, LEFT, "沒看見。可是我這麼高，也會迷路！"},
          {PANYUE, LEFT, "……行。站到盾牌後面來。"}}},
        {{10030, "fight_1_s"},
         {{XINXIN, LEFT, "蒼嵐，出招的時候把名字喊出來！書上說的！"},
          {CANGLAN, LEFT, "真的會比較痛嗎？"},
          {SHROOM, RIGHT, "會。拜託小聲一點。"}}},
        {{10040, "fight_1_s"},
         {{CHENSHU, LEFT, "這是旅團的火種。我的袖子空了一邊，用不上了。"},
          {CANGLAN, LEFT, "給我嗎？"},
          {CHENSHU, LEFT, "借你。藍色的時候，就往上劃。"}}},
        {{10050, "fight_1_s"},
         {{PANYUE, LEFT, "你們先過橋。這裡我來守。"},
          {CHIYAN, RIGHT, "一個人？對我？"},
          {PANYUE, LEFT, "一面盾，一個人。夠站滿一座橋了。"}}},
        {{10050, "fight_1_e"},
         {{CHIYAN, RIGHT, "只剩一口氣還不倒……算你行。今天不打了！"},
          {PANYUE, LEFT, "……走了嗎？那我坐一下。"}}},
        {{11040, "fight_1_s"},
         {{MOLE, RIGHT, "報告！地下發現大量燈油……聞起來像白菜！"},
          {TIEBO, LEFT, "那是我醃了三年的白菜。門，你也沒關。"}}},
        {{12020, "fight_1_s"},
         {{DANGGUI, LEFT, "跑那麼快，便當也不帶！站好，先吃一口再打！"},
          {CANGLAN, LEFT, "嗯、嗯嗯！（這是胡蘿蔔……）"}}},
        {{13010, "fight_1_s"},
         {{LIUXIAN, LEFT, "你們在這裡。我釘在圖上了。"},
          {CANGLAN, LEFT, "箭離我的鼻子只有三寸！"},
          {LIUXIAN, LEFT, "兩寸九。這一仗我幫你們打，二十支箭以內。"}}},
        {{13030, "fight_1_s"},
         {{MUDI, LEFT, "咩咩？是你嗎？在上面？"},
          {WINDMILL, RIGHT, "呼——呼——這隻羊是我的。"},
          {MUDI, LEFT, "真的不是我的。可是牠看起來想下來。"}}},
        {{14030, "fight_1_s"},
         {{XIAMING, LEFT, "請容我介紹。這位是老大，這位是老二，這位是老三……"},
          {TIEBO, LEFT, "小子，對面睡著了。"},
          {XIAMING, LEFT, "……這位是老九。失禮了，各位，請出鞘。"}}},
        {{14060, "fight_1_s"},
         {{DIDA, RIGHT, "早安。很抱歉。我現在要，打倒，各位。請，排隊。"},
          {TIEBO, LEFT, "發條多轉了四分之一圈。誰去她背後幫個忙？"}}},
        {{17060, "fight_1_s"},
         {{JIULI, LEFT, "別信她，我才是九璃。"},
          {JIULI, RIGHT, "別信她，我才是九璃。"},
          {KAISHAN, LEFT, "我餓了。有包子的是哪一個？"}}},
        {{18030, "fight_1_s"},
         {{WALRUS, RIGHT, "呼……嗯？我沒睡。水手站著，是在看海。"},
          {SHUANGHUA, LEFT, "極光是誰關的？"},
          {WALRUS, RIGHT, "一個很高、很累、很有禮貌的人。他還跟燈說了對不起。"}}},
        {{18060, "fight_1_s"},
         {{XINYING, RIGHT, "信。請簽收。一式三份。"},
          {XINXIN, LEFT, "「各位好。能不能請你們小聲一點？——不眠王」……他的字好漂亮。"}}},
    };
    return all;
}

}

const std::vector<StoryTalk>& storyOf(int64_t id, std::string_view part)
{
    static const Story nothing;
    auto found = stories().find(std::pair(id, std::string(part)));
    return found == stories().end() ? nothing : found->second;
}
