#include "server/Residents.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/notices.h"
#include "server/Server.h"
#include "server/chat.h"
#include "server/growth.h"
#include "server/guild.h"
#include "server/lineups.h"
#include "table/heroes.pb.h"
#include "vz/Clock.h"

namespace server {

namespace {

struct Person
{
    const char* name;
    int64_t hero; // the favourite, whose head is shown
    int64_t level;
    int64_t vip;
};
constexpr Person PEOPLE[] = {
    {"月下霜", 3071, 58, 12},   {"阿澈", 3131, 55, 0},        {"小滿", 3141, 57, 9},       {"半糖去冰", 3151, 14, 0},
    {"老船長", 3271, 33, 2},    {"貓有九條命", 4011, 62, 10}, {"今天不加班", 1031, 21, 1}, {"紙飛機", 2041, 26, 0},
    {"豆漿油條", 2061, 18, 0},  {"北風以北", 3161, 47, 5},    {"醒來再說", 3211, 38, 3},   {"一葉知秋", 3021, 51, 6},
    {"雨天收傘", 3061, 29, 0},  {"鹽港小販", 4401, 24, 0},    {"第七盞燈", 2091, 44, 4},   {"星星數到百", 3041, 35, 0},
    {"山有木兮", 3081, 66, 11}, {"咕嚕咕嚕", 3221, 12, 0},    {"橫著走", 4101, 53, 7},     {"路過的熊", 3101, 31, 1},
    {"慢半拍", 4201, 16, 0},    {"明天見", 3111, 41, 2},      {"不是九尾", 2031, 60, 8},   {"晨跑的魚", 3031, 27, 0},
};

constexpr const char* TALK[] = {
    "早安！今天的燈點了嗎？ #1",        "有人知道霜華要配誰嗎？",
    "前排放兩個盾，後排就能安心輸出了", "剛剛十連，四十根燈芯換來一口鍋 #12",
    "體力快滿了，記得去打精英關",       "公會特訓還有兩次沒打，會長在看我……",
    "這個赤焰怎麼打？一直打噴嚏燒到我", "卡關的話先把裝備強化到頂，很有感",
    "商店刷出金色碎片了！大家快去看",   "終於五星了！ #6 #6",
    "晚上十點的市集記得去，別睡過頭",   "好友還有位子，加我互送體力",
    "誰來切磋一下？輸了不准笑 #20",     "千燈塔爬到一半，腿痠",
    "原來點名字就能看到別人的陣容",     "今天運氣好好，連開兩個紫的",
};

/// As far as somebody of that level has come with six heroes, the favourite in front.
void dress(Player& person, int64_t favourite, int64_t level)
{
    std::vector<int64_t> others;
    for (auto& row : app.configUtils->getTable<table::HeroInfo>())
        if (row.is_active() == 1 && row.entry() != favourite)
            others.push_back(row.entry());
    std::shuffle(others.begin(), others.end(), std::mt19937_64(static_cast<uint64_t>(person.info().id())));
    others.insert(others.begin(), favourite);
    auto& lineup = lineupOf(person, LINEUP_TYPE_MAIN);
    int places = level < 15 ? 4 : level < 25 ? 5 : 6;
    for (int i = 0; i < std::min(places, static_cast<int>(others.size())); i++) {
        auto& hero = person.addHero(others[static_cast<size_t>(i)]);
        hero.set_level(level);
        hero.set_grade(level / 7);
        hero.set_star(std::min<int64_t>(level / 20, 4));
        for (auto& equip : *hero.mutable_equips())
            equip.set_level(level);
        lineup.set_units(i, hero.entry());
    }
    *person.info().mutable_units() = lineup.units();
    grow(person);
}

}

const std::vector<std::shared_ptr<Player>>& Residents::all()
{
    if (!people_.empty())
        return people_;
    for (auto& who : PEOPLE) {
        auto person = std::make_shared<Player>(server_, "");
        auto& info = person->info();
        auto number = static_cast<int64_t>(people_.size());
        info.set_id(FIRST_ID + number);
        info.set_district(server_.options().district);
        info.set_server_name(server_.options().name);
        info.set_guid(guidOf(info.id(), info.district()));
        info.set_nickname(who.name);
        info.set_avatar(who.hero);
        info.set_frame(10000);
        info.set_level(who.level);
        info.set_vip(who.vip);
        info.set_created(server_.opened());
        person->stats().set_guild_id(guildOf(server_, info.id()));
        dress(*person, who.hero, who.level);
        people_.push_back(std::move(person));
    }
    return people_;
}

bool Residents::isOne(int64_t id)
{
    return id >= FIRST_ID && id < FIRST_ID + static_cast<int64_t>(std::size(PEOPLE));
}

std::shared_ptr<Player> Residents::find(int64_t id)
{
    return isOne(id) ? all()[static_cast<size_t>(id - FIRST_ID)] : nullptr;
}

void Residents::step()
{
    constexpr int64_t SOONEST = 45, LATEST = 150; // seconds
    double now = vz::Clock::get().now();
    if (now < nextTalk_)
        return;
    bool isFirst = nextTalk_ == 0;
    nextTalk_ = now + static_cast<double>(server_.chance.between(SOONEST, LATEST));
    bool isHeard = std::ranges::any_of(server_.players(), [](auto& entry) { return !entry.second->link.expired(); });
    if (isFirst || !isHeard)
        return;
    auto speaker = server_.chance.oneOf(all());
    msg::ClientTalkMessage line;
    line.set_message_entry(NOTICE_ENTRY_TEXT);
    line.add_args(server_.chance.oneOf(TALK));
    bool isForGuild = speaker->stats().guild_id() && server_.chance.between(1, 3) == 1;
    say(*speaker, isForGuild ? GUILD : WORLD, line);
}

}
