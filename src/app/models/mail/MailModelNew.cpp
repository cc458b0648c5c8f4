#include "app/models/mail/MailModelNew.h"
#include "app/config/ConfigUtils.h"
#include "app/config/localized.h"
#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/manager/constants/texts.h"
#include "table/contests.pb.h"
#include "table/guild.pb.h"
#include "table/items.pb.h"
#include "table/texts.pb.h"
#include "table/towers.pb.h"
#include "vz/Json.h"
#include "vz/Text.h"

namespace {

using Arguments = std::vector<std::string>;

/// Templates with arguments that have to be translated.
enum Template : int64_t {
    UNCLAIMED_PRIZES = 80,
    ACTIVITY_ENDED = 81,
    EXPLORE_FOUND = 130,
    EXPLORE_HELPED = 131,
    GUILD_JOB = 144,
    GUILD_NEW_JOB = 145,
    RELIC_ROBBED = 149,
    CHAMPIONSHIP = 160,
    SCORE = 165,
    WISH = 166,
    WISH_OF_ALL = 167,
};
enum Wording : int64_t { BY_SERVER = 1, ARGUMENTS_ARE_TEXT_IDS = 2 };

int64_t number(const std::string& argument)
{
    return static_cast<int64_t>(vz::toNumber(argument).value_or(0));
}

template<class Row>
void replaceByName(std::string& argument, const Row* row)
{
    if (row)
        argument = text(row->name());
}

void translateTextIds(Arguments& arguments)
{
    for (auto& argument : arguments)
        argument = text(number(argument));
}

/// The server sends the lost item and the robber's name. The text shows the item's colour, its name, and the robber.
void translateRobbery(Arguments& arguments)
{
    auto item = app.configUtils->getItemInfoByEntry(number(arguments[0]));
    if (item && arguments.size() >= 2)
        arguments = {colors::toText(colors::QUALITY_COLOR[item->quality()]), text(item->name()), arguments[1]};
}

/// The activity is the id of a text, or the name of an operators' activity, such as "520".
void translateActivity(std::string& activity)
{
    if (vz::toNumber(activity))
        activity = app.configUtils->getLangText(number(activity)).value_or(activity);
}

void translateChampionshipLevel(std::string& entry)
{
    if (auto level = app.configUtils->getChampionshipScoreLevel(number(entry)))
        entry = text(number(level->name())); // this table holds the text's id as a string
}

/// The server sends ids and plain numbers. Replaces them by the words that the mail's text shows. A mail can need
/// several of these steps. Their order follows the game's rules.
void translate(const table::MailInfo& row, Arguments& arguments)
{
    if (arguments.empty())
        return;
    int64_t entry = row.entry();
    if (entry == EXPLORE_FOUND || entry == EXPLORE_HELPED) // no other step is for these
        return replaceByName(arguments[0], app.configUtils->getExploreEventInfo(number(arguments[0])));
    if ((entry == GUILD_JOB || entry == GUILD_NEW_JOB) && arguments.size() >= 2)
        replaceByName(arguments[1], app.configUtils->getGuildJobConfig(number(arguments[1])));
    if (row.custom() == ARGUMENTS_ARE_TEXT_IDS)
        translateTextIds(arguments);
    if (entry == RELIC_ROBBED)
        translateRobbery(arguments);
    if (entry == SCORE)
        arguments[0] = vz::numberText(vz::toNumber(arguments[0]).value_or(0) / 10); // sent in tenths
    if (entry == UNCLAIMED_PRIZES || entry == ACTIVITY_ENDED)
        translateActivity(arguments[0]);
    if (entry == CHAMPIONSHIP)
        translateChampionshipLevel(arguments[0]);
    bool hasPlayersWords = entry == GUILD_JOB || entry == GUILD_NEW_JOB || entry == RELIC_ROBBED; // a name
    if (!hasPlayersWords)
        std::ranges::transform(arguments, arguments.begin(), localized);
}

/// The arguments of a mail from a template, which the server sends in place of a text.
Arguments argumentsOf(const msg::ClientMail& mail)
{
    return mail.body().empty() ? Arguments() : vz::split(mail.body(), "|");
}

/// Adds the item that a wish has brought below the text.
void addPrize(vz::Json& body, const Arguments& arguments)
{
    auto item = arguments.empty() ? nullptr : app.configUtils->getItemInfoByEntry(number(arguments[0]));
    if (!item || arguments.size() < 2 || !body.is_array())
        return;
    for (int i = 0; i < 2; i++) // an empty line between them
        body.push_back({{"Type", "NEW_LINE"}});
    body.push_back({{"Type", "TEXT"},
                    {"Color", "#ffffff"},
                    {"Text", fmt::format("\t\t\t{}×{}", text(item->name()), number(arguments[1]))},
                    {"FontSize", 20},
                    {"OutlineColor", "#00000b"},
                    {"OutlineSize", 2}});
}

vz::Color paletteColor(int64_t index)
{
    constexpr vz::Color PALETTE[] = {colors::LABEL_TEXT_WHITE,  colors::LABEL_TEXT_GREEN,  colors::LABEL_TEXT_BLUE,
                                     colors::LABEL_TEXT_PURPLE, colors::LABEL_TEXT_ORANGE, colors::LABEL_TEXT_RED,
                                     colors::LABEL_TEXT_YELLOW, colors::LABEL_TEXT_BROWN};
    return PALETTE[std::clamp<int64_t>(index, 1, std::size(PALETTE)) - 1];
}

}

MailModelNew::MailModelNew()
{
    onMessage(&MailModelNew::onQueryMailRes);
    onRefusal<msg::ReadMailRes>(&MailModelNew::onReadMailRefused);
    onMessage(&MailModelNew::onReadMailRes);
}

MailModelNew::Mails MailModelNew::sorted(Mails mails)
{
    std::ranges::stable_sort(mails, std::greater(),
                             [](auto& mail) { return std::pair(mail.entry() == PINNED, mail.created()); });
    return mails;
}

void MailModelNew::ReadOneMailReq(int64_t id)
{
    if (!isMailRead(id))
        ask(&msg::ReadMailReq::set_mail_id, id);
}

void MailModelNew::onQueryMailRes(const msg::QueryMailRes& reply)
{
    unread_.assign(reply.unread_mails().begin(), reply.unread_mails().end());
    read_.assign(reply.read_mails().begin(), reply.read_mails().end());
    events.dispatch(MAIL_QUERY_SUCCESS);
}

/// The server may have opened the mail before the connection broke.
void MailModelNew::onReadMailRefused(const Reply& reply)
{
    if (reply.head.status() == TIPS_OFFLINE)
        QueryMailReq();
}

void MailModelNew::onReadMailRes(const msg::ReadMailRes& reply)
{
    for (int64_t id : reply.mails()) {
        auto mail = std::ranges::find(unread_, id, &msg::ClientMail::id);
        if (mail == unread_.end())
            continue;
        read_.insert(read_.begin(), *mail);
        unread_.erase(mail);
    }
    stillUnread_ = reply.unread(); // on the server, where new ones may have arrived since the last query
    events.dispatch(MAIL_READ_SUCCESS, reply);
}

bool MailModelNew::canAward() const
{
    return std::ranges::any_of(unread_, [](auto& mail) { return !mail.prizes().empty(); });
}

bool MailModelNew::isMailRead(int64_t id) const
{
    return std::ranges::find(read_, id, &msg::ClientMail::id) != read_.end();
}

// --- texts

const table::MailInfo* MailModelNew::getModelByEntry(int64_t entry)
{
    return app.configUtils->row<table::MailInfo>(entry);
}

vz::Color MailModelNew::getMailSenderColor(int64_t entry)
{
    auto row = getModelByEntry(entry);
    return paletteColor(row ? row->sender_color() : 1);
}

vz::Color MailModelNew::getMailSubjectColor(int64_t entry)
{
    auto row = getModelByEntry(entry);
    return paletteColor(row ? row->subject_color() : 1);
}

/// Most mails get their text from a template, which the server only fills with arguments. The server writes the others.
MailModelNew::MailText MailModelNew::getShowText(const msg::ClientMail& mail)
{
    auto row = getModelByEntry(mail.entry());
    if (!row)
        return {};
    if (row->custom() == BY_SERVER)
        return {.subject = mail.subject(), .body = mail.body(), .days = mail.expires(), .isPlain = true};
    Arguments arguments = argumentsOf(mail);
    translate(*row, arguments);
    auto body = app.configUtils->getLangJson(row->body(), {arguments.begin(), arguments.end()});
    if (mail.entry() == WISH || mail.entry() == WISH_OF_ALL)
        addPrize(body, argumentsOf(mail)); // not the translated ones: it needs the item's id
    return {.subject = text(row->subject()), .body = body.is_null() ? "" : vz::writeJson(body), .days = mail.expires()};
}
