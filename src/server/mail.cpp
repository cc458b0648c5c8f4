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
#include "server/moments.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/texts.pb.h"
#include "vz/Date.h"
#include "vz/Text.h"
#include <fmt/ranges.h>

namespace server {

namespace {

constexpr int MAX_READ_LETTERS = 30;
constexpr int MAX_TEXT_LETTERS = 50; // unread letters without a prize

auto& mailBox(Player& player)
{
    return player.state.change<save::Letters>();
}

/// Removes prizes that no longer exist since an update, and letters that have expired. An unread letter with a prize
/// never expires: a year of them is 30 KB.
void tidy(Player& player)
{
    int64_t now = player.server.now();
    auto isOver = [now](auto& letter) { return letter.created() + letter.expires() * vz::DAY < now; };
    auto &unread = *mailBox(player).mutable_unread(), &read = *mailBox(player).mutable_read();
    for (auto letters : {&unread, &read})
        for (auto& letter : *letters)
            eraseIf(*letter.mutable_prizes(), [](auto& prize) { return !exists(prize.refer(), prize.category()); });
    eraseIf(unread, [&](auto& letter) { return isOver(letter) && letter.prizes().empty(); });
    eraseIf(read, isOver);
}

int query(Player& player, const msg::QueryMailReq&, msg::QueryMailRes& reply)
{
    tidy(player);
    *reply.mutable_unread_mails() = mailBox(player).unread();
    *reply.mutable_read_mails() = mailBox(player).read();
    return 0;
}

/// Items in a letter for which the player has no room now, but will have after spending some.
std::vector<int64_t> surplusIn(Player& player, const msg::ClientMail& letter)
{
    std::map<int64_t, int64_t> sums;
    for (auto& prize : letter.prizes())
        if (prize.category() == TYPE_ITEM)
            sums[prize.refer()] += prize.amount();
    std::vector<int64_t> surplus;
    for (auto [item, sum] : sums) {
        auto row = tables().getItemInfoByEntry(item);
        int64_t most = row ? row->stackable() : 0;
        if (sum <= most && player.amount(item) + sum > most)
            surplus.push_back(item);
    }
    return surplus;
}

/// Gives the prizes. What exceeds an item's limit is lost, and the client is told.
void open(Player& player, const msg::ClientMail& letter, msg::ReadMailRes& reply)
{
    for (auto& prize : letter.prizes()) {
        bool isItem = prize.category() == TYPE_ITEM;
        int64_t before = isItem ? player.amount(prize.refer()) : 0;
        player.give(prize.category(), prize.refer(), prize.amount());
        if (isItem && player.amount(prize.refer()) - before < prize.amount())
            reply.add_overflow_items(prize.refer());
        *reply.add_prizes() = prize;
    }
    reply.add_mails(letter.id());
}

int read(Player& player, const msg::ReadMailReq& request, msg::ReadMailRes& reply)
{
    auto& letters = mailBox(player);
    tidy(player);
    auto isMeant = [&](const msg::ClientMail& letter) {
        return request.open_all() ? !letter.prizes().empty() : letter.id() == request.mail_id();
    };
    google::protobuf::RepeatedPtrField<msg::ClientMail> rest;
    std::set<int64_t> full;
    for (auto& letter : letters.unread()) {
        auto surplus = isMeant(letter) ? surplusIn(player, letter) : std::vector<int64_t>();
        full.insert(surplus.begin(), surplus.end());
        if (isMeant(letter) && surplus.empty()) {
            open(player, letter, reply);
            *letters.add_read() = letter;
        } else {
            *rest.Add() = letter;
        }
    }
    if (reply.mails().empty() && full.empty())
        return proto::NOT_FOUND;
    reply.mutable_overflow_items()->Add(full.begin(), full.end());
    letters.mutable_unread()->Swap(&rest);
    keepNewest(*letters.mutable_read(), MAX_READ_LETTERS);
    reply.set_is_onekey(request.open_all());
    reply.set_unread(letters.unread_size());
    return 0;
}

/// The letters that every new player gets.
void welcome(Player& player)
{
    Letter gift{.entry = 21, .days = 30};
    for (auto [item, amount] :
         {Price{ITEM_DIAMOND_ENTRY, 100}, Price{ITEM_GOLD_ENTRY, 10000}, Price{ITEM_ENERGY_ENTRY, 20}})
        *gift.prizes.Add() = makePrize(item, amount);
    sendLetter(player, gift);
    sendLetter(player, {.entry = 205, .arguments = {"路很長，燈要一盞一盞點。有話想說，就寫在意見箱裡。"}, .days = 30});
}

/// Letters whose prizes the player has no room for don't light the dot.
void showDot(Player& player)
{
    setDot(player.state, proto::RED_POINT_CHANGED, proto::RED_MAIL,
           std::ranges::any_of(player.state.look<save::Letters>().unread(),
                               [&player](auto& letter) { return surplusIn(player, letter).empty(); }));
}

Feature feature(ALWAYS_OPEN, [] {
    registerTimeFields<save::Letters>({"unread.created", "read.created"});
    on<msg::QueryMailReq>(query);
    on<msg::ReadMailReq>(read);
    at(Moment::Created, welcome);
    at(Moment::Settled, showDot);
});

}

/// Bars separate the arguments of a template, so a bar within an argument becomes a wide one.
static std::string bodyOf(const Letter& letter)
{
    constexpr int64_t OWN_WORDS = 1;
    constexpr std::string_view BAR = "|", WIDE_BAR = "｜";
    auto row = tables().row<table::MailInfo>(letter.entry);
    auto arguments = letter.arguments;
    if (!row || row->custom() != OWN_WORDS)
        for (auto& argument : arguments)
            argument = fmt::format("{}", fmt::join(vz::split(argument, BAR), WIDE_BAR));
    return fmt::format("{}", fmt::join(arguments, BAR));
}

void sendLetter(Player& player, const Letter& letter)
{
    auto& mail = *mailBox(player).add_unread();
    mailBox(player).set_last(mailBox(player).last() + 1);
    mail.set_id(mailBox(player).last());
    mail.set_entry(letter.entry);
    mail.set_subject(letter.subject);
    mail.set_body(bodyOf(letter));
    mail.set_created(letter.written ? letter.written : player.server.now());
    mail.set_expires(letter.days             ? letter.days
                     : letter.prizes.empty() ? Letter::TEXT_LETTER_DAYS
                                             : Letter::REWARD_LETTER_DAYS);
    mail.set_link(letter.link);
    *mail.mutable_prizes() = letter.prizes;
    auto isWords = [](auto& mail) { return mail.prizes().empty(); };
    auto& unread = *mailBox(player).mutable_unread();
    if (letter.prizes.empty() && std::ranges::count_if(unread, isWords) > MAX_TEXT_LETTERS)
        unread.erase(std::ranges::find_if(unread, isWords)); // the oldest
}

void mailUnclaimed(Player& player, int64_t function, Prizes prizes)
{
    constexpr int64_t LEFT_BEHIND = 80;
    auto row = tables().getFunctionByEntry(function);
    if (!prizes.empty())
        sendLetter(
            player,
            {.entry = LEFT_BEHIND, .arguments = {row ? std::to_string(row->name()) : ""}, .prizes = std::move(prizes)});
}

void giveOrMail(Player& player, int64_t function, const Prizes& prizes)
{
    Prizes rest;
    for (auto& prize : prizes) {
        auto item = prize.category() == TYPE_ITEM ? tables().getItemInfoByEntry(prize.refer()) : nullptr;
        int64_t room = item && item->stackable() > 0
                           ? std::max<int64_t>(0, item->stackable() - player.amount(prize.refer()))
                           : prize.amount();
        int64_t fits = std::min(prize.amount(), room);
        player.give(prize.category(), prize.refer(), fits);
        if (fits < prize.amount()) {
            auto& kept = *rest.Add();
            kept = prize;
            kept.set_amount(prize.amount() - fits);
        }
    }
    mailUnclaimed(player, function, std::move(rest));
}

}
