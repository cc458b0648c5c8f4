#include "server/bot_remarks.h"
#include "app/config/localized.h"
#include <algorithm>
#include <span>
#include <vector>

namespace server {

namespace {

// In all remarks, "#1" and the like are the chat's emojis.
constexpr Remark WORLD_REMARKS[] = {
    {"早安！今天的燈點了嗎？ #1", "點了，還順手幫隔壁點了", 5, 10},
    {"洪鐘說了聲早安，整條街都醒了", "我在三條街外，也醒了", 5, 9},
    {"競技場的獎勵寄到信箱了，記得收", nullptr, 7, 12},
    {"開飯了！福利裡有飯糰，趁熱", "吃飽才有力氣走路", 12, 14},
    {"晚餐好了，福利裡自己拿", "老湯今天又多放了一根蔥", 18, 20},
    {"晚上的燈好漂亮，快出來看", "在看了。數到第九十九盞", 19, 24},
    {"睡前把體力用掉，滿了就不會再長", nullptr, 21, 24},
    {"再打一關就睡", "你一小時前也這麼說", 22, 24},
    {"這麼晚還有人醒著？", "不眠王，是你嗎？", 0, 5},
    {"有人知道霜華要配誰嗎？", "配盾。前面站得住，她就凍得完"},
    {"前排放兩個盾，後排就能安心出手"},
    {"剛剛召喚十次，來了一堆燈芯和一口鍋 #12", "鍋也不錯，我連鍋都沒有"},
    {"商店街來新貨了，大家快去看"},
    {"赤焰怎麼打？他一打噴嚏就燒到我", "帶兩個會補血的，等他打完"},
    {"卡關的話先把裝備強化到頂，很有感", "還真的過了！謝謝 #1"},
    {"夢境拿到三顆星就能掃蕩，省好多時間"},
    {"誰來切磋一下？輸了不准笑 #20", "笑一下也不行？"},
    {"好友還有位子，加我互送體力", "加了！記得回送"},
    {"原來點名字就能看到別人的陣容"},
    {"千燈塔爬到一半，腿痠", "一階一盞燈，再撐一下"},
    {"我的神器碎片被人搶走了……我記住你的名字了", "不是我！真的不是我！"},
    {"護送到一半被攔下來，油灑了一地", "去戰報裡看看是誰"},
    {"結伴同行缺一個人，誰要一起？", "等我，鞋帶綁好就來"},
    {"海棠的骰子是不是有問題？", "她說沒有。她每次都說沒有"},
    {"呱爺又開始講故事了，有人聽過結局嗎？", "結局是他睡著了"},
    {"秘境裡有一叢灌木在打呼", "小聲點，那是石墩"},
    {"今天運氣好好，連開兩個紫的", "分我一點！"},
    {"斗翁說今天會下流星", "他說的是昨天"},
    {"糯米的年糕黏在我的劍上，拔不下來"},
    {"翰林批了我的戰報，六十二分", "我五十九"},
    {"公會還有空椅子，想來的說一聲"},
    {"滴答話說到一半又停了，誰去轉一下發條", "轉了。她從上禮拜那句接著說"},
    {"無盡塔真的沒有盡頭嗎？", "有人說看見了，然後又多了一層"},
    {"天梯連贏三場，走路都有風"},
    {"換了一個團隊技，突然就過關了", "換哪個？算了，我自己試"},
    {"曙瑤講了一個笑話，全場安靜", "我笑了。半小時以後"},
    {"緋燈說她不怕黑，可是她一直點燈", "噓，別拆穿她"},
    {"竹馬說他從上面看得到我家", "那你家晾的襪子也看得到"},
    {"多出來的燈芯可以拿去煥新坊換"},
    {"黃粱睡著了還在跟我道歉", "他夢裡踩到你的腳"},
    {"開山吃了我的便當，然後幫我打贏了"},
};

constexpr Remark GUILD_REMARKS[] = {
    {"早安，大家都到了嗎？", "到了，還沒醒", 5, 11},
    {"晚安，留一盞燈就好", "留了，在門口", 21, 24},
    {"公會特訓還有幾次沒打，會長在看我……", "我也在看你"},
    {"剛捐了一點，公會的燈更亮了", "收到，我也去捐"},
    {"石墩的寶箱今天手氣不錯"},
    {"公會商店今天有歌譜，別錯過", "錢不夠，先聞一聞"},
    {"誰在公會大廳留了半碗湯？", "我的！別喝！"},
    {"新來的別客氣，想問什麼就問"},
    {"今天誰沒捐獻，誰洗碗", "我捐了！碗給下一位"},
    {"有人要一起結伴同行嗎？", "算我一個"},
    {"會長說我們排名又往前了", "那晚上加菜"},
};

bool containsAny(std::string_view words, std::initializer_list<std::string_view> any)
{
    return std::ranges::any_of(any, [&](auto word) { return words.find(word) != std::string_view::npos; });
}

}

const Remark& remarkOf(bool isForGuild, int64_t turn, int hour)
{
    std::span<const Remark> all = isForGuild ? std::span<const Remark>(GUILD_REMARKS) : WORLD_REMARKS;
    // Steps of seven mix the list, and reach each remark once: neither number of remarks is a multiple of seven.
    constexpr size_t STEP = 7;
    static_assert(std::size(WORLD_REMARKS) % STEP && std::size(GUILD_REMARKS) % STEP);
    std::vector<const Remark*> fitting; // the hour
    for (size_t i = 0; i < all.size(); i++)
        if (auto& remark = all[i * STEP % all.size()]; hour >= remark.from && hour < remark.until)
            fitting.push_back(&remark);
    return *fitting[static_cast<size_t>(turn) % fitting.size()];
}

const char* answerTo(std::string_view words, vz::Random& random)
{
    // "#1" and "#5" are emojis.
    static constexpr const char* GREETINGS[] = {"嗨！一路順風 #1", "來啦！燈給你留著", "你好你好，今天走到哪裡了？",
                                                "大家快來，有人打招呼"};
    static constexpr const char* ADVICE[] = {"我也想知道 #5", "看看「怎麼變強」，寫得很清楚",
                                             "先把等級和裝備拉到頂試試", "看看別人的推薦隊伍，我都照著站"};
    static constexpr const char* OTHERS[] = {"哈哈 #1", "真的！", "我也這麼覺得", "說得好，來碗湯", "加油！"};
    auto said = simplified(words); // whatever the player writes in
    if (containsAny(said, {"？", "?", "吗", "怎么", "请问"}))
        return random.oneOf(ADVICE);
    return containsAny(said, {"好", "嗨", "哈啰", "早", "安"}) ? random.oneOf(GREETINGS) : random.oneOf(OTHERS);
}

}
