#include "server/Player.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/equipment.h"
#include "app/rules/exists.h"
#include "app/rules/prize.h"
#include "app/rules/spirit.h"
#include "message/arena.pb.h"
#include "message/hero.pb.h"
#include "message/player.pb.h"
#include "server/Server.h"
#include "server/arena.h"
#include "server/changes.h"
#include "server/guide.h"
#include "server/mail.h"
#include "server/runs.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "table/player.pb.h"
#include "vz/Clock.h"
#include "vz/Log.h"
#include "vz/Text.h"
#include "vz/rateLimit.h"

namespace server {

Player::Player(Server& server, std::string account)
    : server(server), account(std::move(account)), state(&server.toSave, &server.world)
{}

std::string_view Player::privilegeText(int entry)
{
    auto row = tables().getVipInfo(entry);
    if (!row || row->vip().empty())
        return "";
    int highest = row->vip_size() - 1; // levels above the table's last one have the same
    return row->vip(std::clamp(static_cast<int>(info().vip()), 0, highest));
}

int64_t Player::privilege(int entry)
{
    return static_cast<int64_t>(vz::toNumber(privilegeText(entry)).value_or(0));
}

// --- heroes

const msg::HeroRecord* Player::hero(int64_t entry)
{
    auto& heroes = state.get<msg::QueryMyselfHeroRes>().heroes();
    auto known = std::ranges::find(heroes, entry, &msg::HeroRecord::entry);
    return known == heroes.end() ? nullptr : &*known;
}

msg::HeroRecord* Player::changeHero(int64_t entry)
{
    if (!hero(entry))
        return nullptr;
    auto& heroes = *state.change<msg::QueryMyselfHeroRes>().mutable_heroes();
    return &*std::ranges::find(heroes, entry, &msg::HeroRecord::entry);
}

msg::HeroRecord& Player::addHero(int64_t entry)
{
    constexpr int FIRST_QUALITY = 10; // of every piece of equipment
    auto& hero = *state.change<msg::QueryMyselfHeroRes>().add_heroes();
    hero.set_entry(entry);
    hero.set_level(1);
    hero.mutable_star_items()->Resize(STAR_ITEMS, 0); // places for the items that the next star needs
    auto row = tables().getHeroInfoByEntry(entry);
    if (!row)
        return hero;
    hero.set_quality(row->quality());
    for (int64_t piece : row->equip()) {
        int position = hero.equips_size();
        auto& equip = *hero.add_equips();
        equip.set_entry(piece);
        equip.set_position(position);
        equip.set_hero_entry(entry);
        equip.set_quality(FIRST_QUALITY);
        equip.set_level(0);
        equip.set_awaken_level(0);
    }
    return hero;
}

// --- what the player owns

int64_t Player::amount(int64_t entry)
{
    auto& all = state.get<msg::QueryMyselfRes>().inventory();
    auto item = std::ranges::find(all, entry, &msg::InventoryItem::entry);
    return item == all.end() ? 0 : item->amount();
}

void Player::add(int64_t entry, int64_t amount)
{
    auto& all = *state.change<msg::QueryMyselfRes>().mutable_inventory();
    auto known = std::ranges::find(all, entry, &msg::InventoryItem::entry);
    auto item = known == all.end() ? all.Add() : &*known;
    item->set_entry(entry);
    int64_t total = item->amount() + amount;
    auto row = tables().getItemInfoByEntry(entry);
    bool hasLimit = row && row->stackable() > 0;
    if (hasLimit && amount > 0) // who has more than the limit already keeps it
        total = std::max(item->amount(), std::min(total, row->stackable()));
    item->set_amount(total);
}

bool Player::pay(const std::vector<Price>& prices)
{
    std::map<int64_t, int64_t> sums; // for each item, since several prices may name the same one
    for (auto [item, amount] : prices) {
        if (amount < 0)
            return false;
        if (item) // tables have 0 where nothing is asked for
            sums[item] += amount;
    }
    for (auto [item, sum] : sums)
        if (amount(item) < sum)
            return false;
    for (auto [item, sum] : sums)
        if (sum > 0)
            add(item, -sum);
    return true;
}

/// A hero whom the player already has is converted to soul stones.
static void giveHero(Player& player, int64_t entry, int64_t amount)
{
    auto row = tables().getHeroInfoByEntry(entry);
    if (!player.hero(entry)) {
        player.addHero(entry);
        amount--;
    }
    if (amount > 0)
        player.add(row->item(), row->convert_num() * amount);
}

/// Makes things that each have an id and values of their own, such as a level, and adds them to the player's list.
/// `prepare` sets the first values of one.
static void create(Server& server, auto& list, int64_t entry, int64_t amount, auto prepare)
{
    for (int64_t i = 0; i < amount; i++) {
        auto& made = *list.Add();
        made.set_id(server.newId());
        made.set_entry(entry);
        prepare(made);
    }
}

void Player::give(int64_t category, int64_t entry, int64_t amount, Prizes* prizes)
{
    if (amount <= 0)
        return;
    // Items needn't have a row in the tables: of them only the amount is saved.
    if (category != TYPE_ITEM && !exists(entry, category))
        return vz::logError("a prize names {} of the kind {}, which doesn't exist", entry, category);
    if (prizes)
        *prizes->Add() = makePrize(entry, amount, category);
    auto& owned = state.change<msg::QueryMyselfHeroRes>();
    switch (category) {
    case TYPE_HERO:
        return giveHero(*this, entry, amount);
    case TYPE_ARTIFACT:
        return create(server, *owned.mutable_artifacts(), entry, amount,
                      [](auto& artifact) { artifact.mutable_gemstone()->Resize(GEM_SOCKETS, 0); });
    case TYPE_DRAGON_CRYSTAL:
        return create(server, *owned.mutable_dragon_crystal(), entry, amount,
                      [](auto& crystal) { crystal.set_level(1); });
    case TYPE_SPRITE:
        return create(server, *owned.mutable_element_sprite(), entry, amount, [](auto& spirit) {
            spirit.set_level(1);
            spirit.mutable_holes()->Resize(SPIRIT_HOLES, 0);
        });
    case TYPE_ELEMENT_JEWEL:
        return create(server, *owned.mutable_element_jewel(), entry, amount, [](auto&) {});
    default:
        add(entry, amount);
    }
}

void Player::give(const Prizes& prizes)
{
    for (auto& prize : prizes)
        give(prize.category(), prize.refer(), prize.amount());
}

void Player::give(const ::Prizes& prizes)
{
    for (auto& prize : prizes)
        give(prize.category(), prize.refer(), prize.amount());
}

void Player::addExperience(int64_t experience)
{
    changeInfo().set_xp(info().xp() + experience);
    for (;;) {
        auto row = tables().getPlayerInfo(level());
        if (!row || row->need_exp() <= 0)
            return changeInfo().set_xp(0); // the highest level takes no more
        if (info().xp() < row->need_exp())
            return;
        changeInfo().set_xp(info().xp() - row->need_exp());
        changeInfo().set_level(level() + 1);
        showLessons(*this); // for what this level has opened
        Prizes recovered;
        *recovered.Add() = makePrize(ITEM_ENERGY_ENTRY, row->recovery_energy());
        *recovered.Add() = makePrize(ITEM_VITALITY_ENTRY, row->recovery_power());
        giveOrMail(*this, FUNCTION_HERO_LV_UP, recovered);
    }
}

void Player::send(const Message& message)
{
    if (auto open = connection.lock())
        open->send(message);
}

/// Changes and new heroes add up. Of everything else only the newest counts.
static bool replaces(const Message& newer, const Message& older)
{
    return newer.GetDescriptor() == older.GetDescriptor() && !dynamic_cast<const msg::ClientNotification*>(&newer) &&
           !dynamic_cast<const msg::HeroGetNotify*>(&newer);
}

/// After this one the client queries everything, so it needs no older ones. If it gets lost, the client notices the new
/// day by itself.
static bool beginsDay(const Message& notification)
{
    return dynamic_cast<const msg::MyselfZeroNotify*>(&notification);
}

/// Notifications with the time when each was sent.
using SentNotifications = std::list<std::pair<double, std::shared_ptr<Message>>>;

/// Adds a notification to those that are sent again when the player signs in, and removes an older one that it
/// replaces. If the current request is refused after all, both steps are undone.
static void keep(SentNotifications& kept, double now, const std::shared_ptr<Message>& sent)
{
    auto older = std::ranges::find_if(kept, [&](auto& each) { return replaces(*sent, *each.second); });
    if (older != kept.end()) {
        Transaction::onRollback([&kept, replaced = *older] { kept.push_back(replaced); });
        kept.erase(older);
    }
    kept.emplace_back(now, sent);
    Transaction::onRollback([&kept, sent] { std::erase_if(kept, [&](auto& each) { return each.second == sent; }); });
}

/// Removes what was sent too long ago to be needed again. The server may notice only after minutes that a connection is
/// dead. But a client that has been cut off for longer than this has to start again, and then queries everything.
static void removeOld(SentNotifications& kept, double now)
{
    constexpr double SECONDS_KEPT = RECONNECT_TIMEOUT;
    while (!kept.empty() && kept.front().first < now - SECONDS_KEPT)
        kept.pop_front();
}

void Player::sendNotification(std::unique_ptr<Message> notification)
{
    constexpr size_t MAX_KEPT = 1000; // more would hold up the server whenever the player signs in
    if (isBot(*this))
        return; // bots never sign in, so nobody would fetch it
    double now = vz::Clock::get().now();
    bool isConnected = !connection.expired();
    if (isConnected) // while the player is away all of them stay, as he may have missed even the oldest
        removeOld(notifications_, now);
    if (notifications_.size() >= MAX_KEPT)
        notifications_.pop_front();
    send(*notification);
    if (beginsDay(*notification)) {
        notifications_.clear();
        if (isConnected)
            return; // otherwise the client gets it when it is back
    }
    keep(notifications_, now, std::move(notification));
}

void Player::resendNotifications()
{
    // Values and opponents may have changed since these were sent: the client must get the present ones.
    std::vector<msg::ClientNotification*> changesOfValues;
    for (auto& [time, notification] : notifications_)
        if (auto change = dynamic_cast<msg::ClientNotification*>(notification.get()))
            changesOfValues.push_back(change);
    refreshValues(changesOfValues);
    for (auto& [time, notification] : notifications_) {
        if (auto opponents = dynamic_cast<msg::ArenaOppoChangeNotify*>(notification.get()))
            renewOpponents(*this, *opponents);
        send(*notification);
        time = vz::Clock::get().now(); // it is kept as long as a new one, since this connection may break as well
    }
    // If this one gets lost again, the client notices the new day by itself.
    std::erase_if(notifications_, [](auto& each) { return beginsDay(*each.second); });
}

bool Player::isWithinNoticeLimit()
{
    constexpr int AT_ONCE = 30;
    constexpr double SECONDS_FOR_EACH = 10; // after these thirty
    return vz::isWithinRate(noticeLimit, SECONDS_FOR_EACH, AT_ONCE);
}

std::string guidOf(int64_t id, int64_t district)
{
    std::string guid;
    for (int64_t part : {id, district})
        for (int shift = 0; shift < 32; shift += 8)
            guid += static_cast<char>(part >> shift);
    return guid;
}

int64_t idOf(std::string_view guid)
{
    int64_t id = 0;
    for (size_t i = 0; i < 4 && guid.size() == 8; i++)
        id |= static_cast<int64_t>(static_cast<uint8_t>(guid[i])) << 8 * i;
    return id;
}

// --- drops

Prizes roll(Server& server, int64_t drop, int64_t level)
{
    Prizes prizes;
    for (auto& group : tables().rows<table::DropGroup>("drop_id", drop)) {
        if (server.random.real() >= group.probability())
            continue;
        auto rows = tables().rows<table::DropBase>("drop_group_id", group.drop_group_id());
        auto row = server.random.draw(rows, [level](auto& row) {
            return level >= row.min_level() && level <= row.max_level() ? row.weight() : 0;
        });
        if (row != rows.end())
            *prizes.Add() = makePrize(row->item_id(), row->amount(), row->drop_type());
    }
    return prizes;
}

}
