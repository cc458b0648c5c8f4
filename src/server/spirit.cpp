#include "server/spirit.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/spirit.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/prices.h"
#include "server/replyFromState.h"
#include "table/heroes.pb.h"
#include "table/spirit.pb.h"
#include <set>

namespace server {

namespace {

constexpr int64_t NOBODY = 0; // the hero of a spirit that is free

auto& spirits(Player& player)
{
    return *player.state.change<msg::QueryMyselfHeroRes>().mutable_element_sprite();
}

auto& jewels(Player& player)
{
    return *player.state.change<msg::QueryMyselfHeroRes>().mutable_element_jewel();
}

template<class Records>
auto* find(Records& records, int64_t id)
{
    auto found = std::ranges::find_if(records, [id](auto& record) { return record.id() == id; });
    return found == records.end() ? nullptr : &*found;
}

/// The one of these spirits that the hero wears; null if there is none.
template<class Spirits>
auto* wornBy(int64_t hero, Spirits& all)
{
    auto found = std::ranges::find(all, hero, &msg::ElementSpriteRecord::hero_entry);
    bool isWorn = found != all.end() && hero != NOBODY; // NOBODY finds a free one
    return isWorn ? &*found : nullptr;
}

/// The jewel in a slot, from 1.
msg::ElementJewelRecord* jewelIn(Player& player, int64_t spirit, int64_t slot)
{
    for (auto& jewel : jewels(player))
        if (jewel.sprite_id() == spirit && jewel.position() == slot)
            return &jewel;
    return nullptr;
}

/// Takes a price from a table. Returns 0 or the error code; without a price there is nothing to buy.
int pay(Player& player, std::string_view price)
{
    auto prices = pricesIn(price);
    if (prices.empty())
        return proto::NOT_FOUND;
    return player.pay(prices) ? 0 : proto::NOT_ENOUGH;
}

// --- spirits

/// Gives a spirit to a hero, together with its jewels.
void wear(Player& player, msg::ElementSpriteRecord& spirit, int64_t hero)
{
    spirit.set_hero_entry(hero);
    for (auto& jewel : jewels(player))
        if (jewel.sprite_id() == spirit.id())
            jewel.set_hero_entry(hero);
}

int equip(Player& player, const msg::ElementSpriteEquipReq& request)
{
    auto spirit = find(spirits(player), request.sprite_id());
    if (!spirit || spirit->hero_entry() || !player.hero(request.hero_entry()))
        return proto::NOT_FOUND;
    if (auto before = wornBy(request.hero_entry(), spirits(player)))
        wear(player, *before, NOBODY);
    wear(player, *spirit, request.hero_entry());
    return 0;
}

int remove(Player& player, const msg::ElementSpriteRemoveReq& request)
{
    auto spirit = wornBy(request.hero_entry(), spirits(player));
    if (!spirit || spirit->id() != request.sprite_id())
        return proto::NOT_FOUND;
    wear(player, *spirit, NOBODY);
    return 0;
}

int raiseLevel(Player& player, const msg::ElementSpriteUpLevelReq& request)
{
    auto spirit = find(spirits(player), request.sprite_id());
    auto row = spirit ? tables().getSpiritInfoById(spirit->entry()) : nullptr;
    auto level = row ? tables().getSpiritLevelInfo(row->kind(), row->quality(), spirit->level()) : nullptr;
    if (!level)
        return proto::NOT_FOUND;
    if (spirit->level() >= SPRITE_MAX_LEVEL)
        return proto::LIMIT_REACHED;
    int error = pay(player, level->up_level_need());
    if (!error)
        spirit->set_level(spirit->level() + 1);
    return error;
}

int raiseGrade(Player& player, const msg::ElementSpriteUpGradeReq& request)
{
    auto spirit = find(spirits(player), request.sprite_id());
    auto row = spirit ? tables().getSpiritInfoById(spirit->entry()) : nullptr;
    if (!row)
        return proto::NOT_FOUND;
    if (!row->next_grade_entry())
        return proto::LIMIT_REACHED;
    int error = pay(player, row->up_grade_need());
    if (!error)
        spirit->set_entry(row->next_grade_entry());
    return error;
}

// --- jewels

void removeFromSlot(Player& player, msg::ElementJewelRecord& jewel)
{
    if (auto spirit = find(spirits(player), jewel.sprite_id()); spirit && jewel.position() <= spirit->holes_size())
        spirit->set_holes(static_cast<int>(jewel.position() - 1), 0);
    jewel.set_hero_entry(0);
    jewel.set_sprite_id(0);
    jewel.set_position(0);
}

/// Whether the spirit has a jewel of this kind in another slot than `slot`.
bool hasKindElsewhere(Player& player, int64_t spirit, int64_t kind, int64_t slot)
{
    return std::ranges::any_of(jewels(player), [&](auto& jewel) {
        if (jewel.sprite_id() != spirit || jewel.position() == slot)
            return false;
        auto row = tables().getSpiritJewelInfoByEntry(jewel.entry());
        return row && row->kind() == kind;
    });
}

/// Puts a jewel into a slot of the hero's spirit, and takes off the one that was there. A spirit can have only one
/// jewel of each kind.
int setJewel(Player& player, const msg::ElementJewelEquipReq& request)
{
    auto spirit = wornBy(request.hero_entry(), spirits(player));
    auto jewel = find(jewels(player), request.jewel_id());
    auto spiritRow = spirit ? tables().getSpiritInfoById(spirit->entry()) : nullptr;
    auto jewelRow = jewel ? tables().getSpiritJewelInfoByEntry(jewel->entry()) : nullptr;
    if (!spiritRow || !jewelRow)
        return proto::NOT_FOUND;
    bool canBeSet = jewelRow->put(), isInUse = jewel->sprite_id() != 0;
    if (!canBeSet || isInUse)
        return proto::NOT_FOUND;
    if (request.pos() < 1 || request.pos() > spiritRow->hole_open_num())
        return proto::NOT_YET;
    if (hasKindElsewhere(player, spirit->id(), jewelRow->kind(), request.pos()))
        return proto::ALREADY_DONE;
    if (auto before = jewelIn(player, spirit->id(), request.pos()))
        removeFromSlot(player, *before);
    jewel->set_hero_entry(request.hero_entry());
    jewel->set_sprite_id(spirit->id());
    jewel->set_position(request.pos());
    while (spirit->holes_size() < request.pos())
        spirit->add_holes(0);
    spirit->set_holes(static_cast<int>(request.pos() - 1), jewel->id());
    return 0;
}

int removeJewel(Player& player, const msg::ElementJewelRemoveReq& request)
{
    auto jewel = find(jewels(player), request.jewel_id());
    if (!jewel || !jewel->position() || jewel->position() != request.pos())
        return proto::NOT_FOUND;
    removeFromSlot(player, *jewel);
    return 0;
}

/// Feeds a jewel with others, one after the other, and keeps those that it can't use.
int feedJewel(Player& player, const msg::ElementJewelUpLevelReq& request)
{
    auto gradeOf = [&](const msg::ElementJewelRecord& jewel) {
        auto row = tables().getSpiritJewelInfoByEntry(jewel.entry());
        return row ? row->grade() : 0;
    };
    auto jewel = find(jewels(player), request.jewel_id());
    if (!jewel)
        return proto::NOT_FOUND;
    int64_t room = experienceRoom(*jewel), eaten = 0;
    std::set<int64_t> gone;
    for (int64_t id : request.ids()) {
        auto food = find(jewels(player), id);
        bool canUse = food && food != jewel && !food->sprite_id() && gradeOf(*food) <= gradeOf(*jewel);
        if (eaten < room && canUse && gone.insert(id).second)
            eaten += experienceFrom(*food);
    }
    if (gone.empty())
        return room ? proto::NOT_FOUND : proto::LIMIT_REACHED;
    addExperience(*jewel, eaten);
    auto& all = jewels(player);
    all.erase(std::remove_if(all.begin(), all.end(), [&](auto& each) { return gone.contains(each.id()); }), all.end());
    return 0;
}

/// Pays for a jewel's next level. Most levels come by feeding, but some have to be paid for.
int raiseJewel(Player& player, const msg::ElementJewelUpGradeReq& request)
{
    auto jewel = find(jewels(player), request.jewel_id());
    auto row = jewel ? tables().getSpiritJewelInfoByEntry(jewel->entry()) : nullptr;
    if (!row)
        return proto::NOT_FOUND;
    if (!row->next_entry())
        return proto::LIMIT_REACHED;
    if (row->up_exp() > 0) // the next level comes by feeding
        return proto::NOT_YET;
    if (int error = pay(player, row->up_need()))
        return error;
    jewel->set_entry(row->next_entry());
    // Experience that was left over from feeding may be enough for more levels.
    addExperience(*jewel, /*experience=*/0);
    return 0;
}

// --- the book

using Grades = std::map<std::pair<int64_t, int64_t>, int64_t>; // by kind and quality

/// The best grades that the player has ever had, also of spirits that are gone.
Grades bestGrades(Player& player)
{
    Grades grades;
    for (auto& record : player.state.get<msg::ElementBookQueryRes>().records())
        grades[{record.kind(), record.quality()}] = record.total_grade();
    for (auto& spirit : player.state.get<msg::QueryMyselfHeroRes>().element_sprite())
        if (auto row = tables().getSpiritInfoById(spirit.entry())) {
            auto& grade = grades[{row->kind(), row->quality()}];
            grade = std::max(grade, row->grade());
        }
    return grades;
}

int64_t sumOf(const Grades& grades)
{
    int64_t sum = 0;
    for (auto& [which, grade] : grades)
        sum += grade;
    return sum;
}

bool isPrizeClaimed(Player& player, int64_t book)
{
    auto& claimed = player.state.get<msg::ElementBookQueryRes>().award_records();
    return std::ranges::find(claimed, book, &msg::ElementBookAward::book_id) != claimed.end();
}

/// Whether the player can pay for the next level or grade of a spirit that a hero wears.
bool canRise(Player& player)
{
    auto canPay = [&](std::string_view price) {
        auto prices = pricesIn(price);
        return !prices.empty() &&
               std::ranges::all_of(prices, [&](auto& each) { return player.amount(each.item) >= each.amount; });
    };
    return std::ranges::any_of(player.state.get<msg::QueryMyselfHeroRes>().element_sprite(), [&](auto& spirit) {
        auto row = spirit.hero_entry() ? tables().getSpiritInfoById(spirit.entry()) : nullptr;
        auto level = row && spirit.level() < SPRITE_MAX_LEVEL
                         ? tables().getSpiritLevelInfo(row->kind(), row->quality(), spirit.level())
                         : nullptr;
        return (level && canPay(level->up_level_need())) ||
               (row && row->next_grade_entry() && canPay(row->up_grade_need()));
    });
}

void updateBook(Player& player)
{
    auto grades = bestGrades(player);
    int64_t total = sumOf(grades);
    auto& known = player.state.get<msg::ElementBookQueryRes>();
    if (known.total_grade() == total && known.records_size() == std::ssize(grades)) // grades never fall
        return;
    auto& book = player.state.change<msg::ElementBookQueryRes>();
    book.set_total_grade(total);
    book.clear_records();
    for (auto& [which, grade] : grades) {
        auto& record = *book.add_records();
        record.set_kind(which.first);
        record.set_quality(which.second);
        record.set_total_grade(grade);
    }
}

/// One dot says that the book has a prize, the other that a spirit can rise.
void updateRedDots(Player& player)
{
    auto& book = player.state.get<msg::ElementBookQueryRes>();
    if (book.records().empty())
        return; // the player has never had a spirit
    bool hasPrize = std::ranges::any_of(tables().getSpiritBookInfos(), [&](auto& row) {
        return row.sprite_total_grade() <= book.total_grade() && !isPrizeClaimed(player, row.entry());
    });
    setRedDot(player.state, proto::RED_ELEMENT_BOOK, hasPrize);
    constexpr int64_t OFF = 0;
    bool showsRise = !hasPrize && canRise(player); // both at once would hide the prize: the client shows only one
    setRedDot(player.state, proto::RED_SPIRIT, showsRise ? proto::CAN_RISE : OFF);
}

int claimBookPrize(Player& player, const msg::ElementBookAwardReq& request, msg::ElementBookAwardRes& reply)
{
    auto row = tables().getSpiritBookInfoByEntry(request.book_id());
    if (!row || row->sprite_total_grade() > sumOf(bestGrades(player)))
        return proto::NOT_FOUND;
    if (isPrizeClaimed(player, row->entry()))
        return proto::LIMIT_REACHED; // each prize can be claimed once
    auto& record = *player.state.change<msg::ElementBookQueryRes>().add_award_records();
    record.set_book_id(row->entry());
    record.set_award(true);
    reply.set_book_id(row->entry());
    int64_t drop = std::atoll(row->award().c_str()); // the table has it as a text
    *reply.mutable_prizes() = roll(player.server, drop, player.level());
    player.give(reply.prizes());
    return 0;
}

Feature feature(FUNCTION_ANGLE, [] {
    on<msg::ElementSpriteEquipReq>(equip);
    on<msg::ElementSpriteRemoveReq>(remove);
    on<msg::ElementSpriteUpLevelReq>(raiseLevel);
    on<msg::ElementSpriteUpGradeReq>(raiseGrade);
    on<msg::ElementJewelEquipReq>(setJewel);
    on<msg::ElementJewelRemoveReq>(removeJewel);
    on<msg::ElementJewelUpLevelReq>(feedJewel);
    on<msg::ElementJewelUpGradeReq>(raiseJewel);
    on(replyFromState<msg::ElementBookQueryReq, msg::ElementBookQueryRes>);
    on<msg::ElementBookAwardReq>(claimBookPrize);
    at(Moment::Settled, updateBook);
    at(Moment::Settled, updateRedDots);
});

}

const msg::ElementSpriteRecord* spiritOf(Player& player, int64_t hero)
{
    return wornBy(hero, player.state.get<msg::QueryMyselfHeroRes>().element_sprite());
}

AttributeBonuses spiritBookBonuses(Player& player)
{
    return bookBonuses(bookLevel(sumOf(bestGrades(player))));
}

AttributeBonuses spiritBonuses(Player& player, const msg::HeroRecord& hero)
{
    AttributeBonuses bonuses;
    auto spirit = spiritOf(player, hero.entry());
    auto row = spirit ? tables().getSpiritInfoById(spirit->entry()) : nullptr;
    if (!row)
        return bonuses;
    auto add = [&bonuses](const AttributeBonuses& more) {
        for (auto [kind, value] : more)
            bonuses[kind] += value;
    };
    add(bonusesOf(*spirit));
    int64_t grades = 0; // of the spirit's jewels, which bring the talents
    for (auto& jewel : player.state.get<msg::QueryMyselfHeroRes>().element_jewel()) {
        bool isWorn = jewel.sprite_id() == spirit->id();
        auto jewelRow = isWorn ? tables().getSpiritJewelInfoByEntry(jewel.entry()) : nullptr;
        if (!jewelRow)
            continue;
        grades += jewelRow->grade();
        add(bonusesOf(jewel));
    }
    auto info = tables().getHeroInfoByEntry(hero.entry());
    for (auto [talent, needed] : talentsOf(*row))
        if (grades >= needed && (!talent->vocation() || (info && talent->vocation() == info->vocation_id())))
            bonuses[talent->attr_class()] += talent->attr_value();
    return bonuses;
}

}
