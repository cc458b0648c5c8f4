#include "server/mail.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/rules/exists.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/mail.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/keepNewest.h"
#include "server/timeFields.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/texts.pb.h"
#include "vz/Date.h"
#include "vz/Text.h"
#include <fmt/ranges.h>

namespace server {

namespace {

constexpr int MAX_READ_MAILS = 30;
constexpr int MAX_TEXT_MAILS = 50; // unread, without a prize

auto& mailBox(Player& player)
{
    return player.state.change<save::Letters>();
}

/// Removes prizes that no longer exist since an update, and mails that have expired. Unread mails with a prize never
/// expire: even those of a year need little space.
void removeExpired(Player& player)
{
    int64_t now = player.server.now();
    auto isOver = [now](auto& mail) { return mail.created() + mail.expires() * vz::DAY < now; };
    auto &unread = *mailBox(player).mutable_unread(), &read = *mailBox(player).mutable_read();
    for (auto mails : {&unread, &read})
        for (auto& mail : *mails)
            eraseIf(*mail.mutable_prizes(), [](auto& prize) { return !exists(prize.refer(), prize.category()); });
    eraseIf(unread, [&](auto& mail) { return isOver(mail) && mail.prizes().empty(); });
    eraseIf(read, isOver);
}

int query(Player& player, const msg::QueryMailReq&, msg::QueryMailRes& reply)
{
    removeExpired(player);
    *reply.mutable_unread_mails() = mailBox(player).unread();
    *reply.mutable_read_mails() = mailBox(player).read();
    return 0;
}

/// Items in a mail for which the player has no room now, but will have after spending some.
std::vector<int64_t> itemsWithoutRoom(Player& player, const msg::ClientMail& mail)
{
    std::map<int64_t, int64_t> sums;
    for (auto& prize : mail.prizes())
        if (prize.category() == TYPE_ITEM)
            sums[prize.refer()] += prize.amount();
    std::vector<int64_t> items;
    for (auto [item, sum] : sums) {
        auto row = tables().getItemInfoByEntry(item);
        int64_t most = row ? row->stackable() : 0;
        bool canEverFit = sum <= most; // else `open` gives what fits, and the rest is lost
        if (canEverFit && player.amount(item) + sum > most)
            items.push_back(item);
    }
    return items;
}

/// Gives the prizes. A mail may have more of an item than a player can ever hold: then the rest is lost, and the client
/// is told.
void open(Player& player, const msg::ClientMail& mail, msg::ReadMailRes& reply)
{
    for (auto& prize : mail.prizes()) {
        bool isItem = prize.category() == TYPE_ITEM;
        int64_t before = isItem ? player.amount(prize.refer()) : 0;
        player.give(prize.category(), prize.refer(), prize.amount());
        if (isItem && player.amount(prize.refer()) - before < prize.amount())
            reply.add_overflow_items(prize.refer());
        *reply.add_prizes() = prize;
    }
    reply.add_mails(mail.id());
}

/// Opens one mail, or all with prizes. A mail stays unread while the player has no room for something in it; the client
/// is told for what.
int read(Player& player, const msg::ReadMailReq& request, msg::ReadMailRes& reply)
{
    auto& box = mailBox(player);
    removeExpired(player);
    auto isAskedFor = [&](const msg::ClientMail& mail) {
        return request.open_all() ? !mail.prizes().empty() : mail.id() == request.mail_id();
    };
    google::protobuf::RepeatedPtrField<msg::ClientMail> stillUnread;
    std::set<int64_t> withoutRoom;
    for (auto& mail : box.unread()) {
        auto items = isAskedFor(mail) ? itemsWithoutRoom(player, mail) : std::vector<int64_t>();
        withoutRoom.insert(items.begin(), items.end());
        if (isAskedFor(mail) && items.empty()) {
            open(player, mail, reply);
            *box.add_read() = mail;
        } else {
            *stillUnread.Add() = mail;
        }
    }
    if (reply.mails().empty() && withoutRoom.empty())
        return proto::NOT_FOUND;
    // `open` has added those of which a part was lost. The client says of all of them that there was no room.
    reply.mutable_overflow_items()->Add(withoutRoom.begin(), withoutRoom.end());
    box.mutable_unread()->Swap(&stillUnread);
    keepNewest(*box.mutable_read(), MAX_READ_MAILS);
    reply.set_is_onekey(request.open_all());
    reply.set_unread(box.unread_size());
    return 0;
}

void sendWelcomeMail(Player& player)
{
    constexpr int64_t WELCOME_GIFT = 21, LETTER = 205, MONTH = 30; // rows of `mail_info`, and days
    Mail gift{.entry = WELCOME_GIFT, .days = MONTH};
    for (auto [item, amount] :
         {Price{ITEM_DIAMOND_ENTRY, 100}, Price{ITEM_GOLD_ENTRY, 10000}, Price{ITEM_ENERGY_ENTRY, 20}})
        *gift.prizes.Add() = makePrize(item, amount);
    sendMail(player, gift);
    sendMail(player,
             {.entry = LETTER, .arguments = {"路很長，燈要一盞一盞點。有話想說，就寫在意見箱裡。"}, .days = MONTH});
}

/// Mails whose prizes the player has no room for don't light the dot.
void updateRedDots(Player& player)
{
    setRedDot(player.state, proto::RED_MAIL,
              std::ranges::any_of(player.state.get<save::Letters>().unread(),
                                  [&player](auto& mail) { return itemsWithoutRoom(player, mail).empty(); }));
}

Feature feature(ALWAYS_OPEN, [] {
    registerTimeFields<save::Letters>({"unread.created", "read.created"});
    on<msg::QueryMailReq>(query);
    on<msg::ReadMailReq>(read);
    at(Moment::Created, sendWelcomeMail);
    at(Moment::Settled, updateRedDots);
});

}

/// Most mails have a template for their text. Then the body is a list of the template's arguments, with bars between
/// them. For the others the server writes the whole text, as the only argument.
static std::string bodyOf(const Mail& mail)
{
    constexpr int64_t WRITTEN_BY_SERVER = 1;
    constexpr std::string_view BAR = "|", WIDE_BAR = "｜";
    auto row = tables().row<table::MailInfo>(mail.entry);
    bool isWholeText = row && row->custom() == WRITTEN_BY_SERVER;
    auto arguments = mail.arguments;
    if (!isWholeText) // the client splits the body at each bar, so an argument can't have any
        for (auto& argument : arguments)
            argument = fmt::format("{}", fmt::join(vz::split(argument, BAR), WIDE_BAR));
    return fmt::format("{}", fmt::join(arguments, BAR));
}

void sendMail(Player& player, const Mail& mail)
{
    auto& box = mailBox(player);
    box.set_last(box.last() + 1);
    auto& saved = *box.add_unread();
    saved.set_id(box.last());
    saved.set_entry(mail.entry);
    saved.set_subject(mail.subject);
    saved.set_body(bodyOf(mail));
    saved.set_created(mail.written ? mail.written : player.server.now());
    saved.set_expires(mail.days ? mail.days : mail.prizes.empty() ? Mail::TEXT_MAIL_DAYS : Mail::PRIZE_MAIL_DAYS);
    saved.set_link(mail.link);
    *saved.mutable_prizes() = mail.prizes;
    auto isText = [](auto& one) { return one.prizes().empty(); };
    if (mail.prizes.empty() && std::ranges::count_if(box.unread(), isText) > MAX_TEXT_MAILS)
        box.mutable_unread()->erase(std::ranges::find_if(*box.mutable_unread(), isText)); // the oldest
}

void mailUnclaimed(Player& player, int64_t function, Prizes prizes)
{
    if (prizes.empty())
        return;
    auto row = tables().getFunctionByEntry(function);
    auto name = row ? std::to_string(row->name()) : ""; // the number of a text
    sendMail(player, {.entry = Mail::UNCLAIMED_PRIZES, .arguments = {name}, .prizes = std::move(prizes)});
}

void giveOrMail(Player& player, int64_t function, const Prizes& prizes)
{
    Prizes withoutRoom;
    for (auto& prize : prizes) {
        auto item = prize.category() == TYPE_ITEM ? tables().getItemInfoByEntry(prize.refer()) : nullptr;
        int64_t room = item && item->stackable() > 0
                           ? std::max<int64_t>(0, item->stackable() - player.amount(prize.refer()))
                           : prize.amount();
        int64_t fits = std::min(prize.amount(), room);
        player.give(prize.category(), prize.refer(), fits);
        if (fits == prize.amount())
            continue;
        auto same = std::ranges::find(withoutRoom, prize.refer(), &msg::ClientPrizeEntry::refer); // all are items
        if (same == withoutRoom.end())
            *withoutRoom.Add() = makePrize(prize.refer(), prize.amount() - fits);
        else
            same->set_amount(same->amount() + prize.amount() - fits);
    }
    mailUnclaimed(player, function, std::move(withoutRoom));
}

}
