#include "server/guild.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/dev.pb.h"
#include "message/player.pb.h"
#include "save/guildboss.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/chat.h"
#include "server/developer.h"
#include "server/fillPlayerInfo.h"
#include "server/friends.h"
#include "server/guildboss.h"
#include "server/keepNewest.h"
#include "server/mail.h"
#include "server/names.h"
#include "server/playerSearch.h"
#include "server/prizeboxes.h"
#include "server/refusals.h"
#include "server/sortedByKey.h"
#include "server/tasks.h"
#include "server/timeFields.h"
#include "table/guild.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Text.h"
#include "vz/bits.h"
#include "vz/trim.h"

namespace server {

namespace {

save::GuildLife& ownState(Player& player)
{
    return player.state.change<save::GuildLife>();
}

void giveBadge(save::Guild& guild, int64_t badge)
{
    auto row = tables().getGuildBadgeConfig(badge);
    if (!row)
        return;
    guild.mutable_record()->set_badge(badge);
    auto& item = *guild.mutable_record()->add_inventory();
    item.set_entry(row->item_entry());
    item.set_amount(1);
}

constexpr int64_t FIRST_BADGE = 1; // every guild has it

save::Guild& createGuild(Server& server, const std::string& name, int64_t level)
{
    auto& all = server.state.change<save::Guilds>();
    all.set_last(all.last() + 1);
    auto& guild = server.state.change<save::Guild>(all.last());
    auto& record = *guild.mutable_record();
    record.set_id(all.last());
    record.set_name(name);
    record.set_level(level);
    giveBadge(guild, FIRST_BADGE);
    for (auto& row : tables().getTable<table::GuildTechInfo>())
        guild.add_techs()->set_tech_entry(row.entry());
    unlockResearch(guild);
    return guild;
}

constexpr int64_t FIRST_BOTS = 24; // they belong to the first four guilds

/// 0 when there is none.
int64_t idOfGuildNamed(Server& server, std::string_view name)
{
    for (int64_t id : server.state.keys<save::Guild>())
        if (server.state.get<save::Guild>(id).record().name() == name)
            return id;
    return 0;
}

struct BotGuild
{
    const char* name;
    const char* notice;
    int64_t level;
};

/// Creates a guild for bots, with numbers that look as if it had been there for a while. Returns its id.
int64_t createBotGuild(Server& server, const BotGuild& kind, int64_t badge)
{
    constexpr int64_t MONEY_A_LEVEL = 300;
    auto& guild = createGuild(server, kind.name, kind.level);
    guild.mutable_record()->set_notice(kind.notice);
    if (badge != FIRST_BADGE) // `createGuild` has given that one
        giveBadge(guild, badge);
    guild.mutable_record()->set_exp(100 * kind.level);
    guild.set_is_auto_approve(guild.record().id() % 2 == 1);
    guild.set_auto_apply_level(10);
    guildMoneyOf(guild).set_amount(MONEY_A_LEVEL * kind.level);
    for (auto& tech : *guild.mutable_techs())
        tech.set_limit(tech.can_limit() / 2); // half of what the guild can research at its level
    return guild.record().id();
}

/// Creates the bots' own guilds where they are missing. Returns their ids.
std::vector<int64_t> createBotGuilds(Server& server)
{
    constexpr BotGuild ALL[] = {{"白鷺旅團", "週日八點開戰，記得佈陣", 7}, {"破曉之盾", "前排請帶兩面盾", 5},
                                {"夜航燈", "半夜也有人在，燈亮著", 9},     {"不加班茶館", "喝茶，聊天，偶爾打架", 3},
                                {"星屑郵局", "信和燈油，準時送到", 8},     {"霜原溫泉會", "打完了一起泡湯", 6},
                                {"三響班後援會", "鑼一響就集合", 4},       {"撿貝殼的人", "慢慢來，浪會等你", 2}};
    constexpr int64_t BADGES = 6;
    std::vector<int64_t> homes;
    for (auto& kind : ALL) {
        int64_t known = idOfGuildNamed(server, kind.name);
        int64_t number = std::ssize(homes) + 1;        // of the guild, from 1
        int64_t badge = FIRST_BADGE + number % BADGES; // neighbours in the list have different ones
        homes.push_back(known ? known : createBotGuild(server, kind, badge));
    }
    return homes;
}

/// The guild of a bot, by its number; 0 for one in five, which has none.
int64_t homeOf(int64_t bot, const std::vector<int64_t>& guilds)
{
    // The first bots came when there were only four guilds, and stay in them. All later ones spread over all eight.
    int64_t place = bot < FIRST_BOTS ? bot % 5 - 1 : bot % 10;
    bool hasNone = place < 0 || place >= std::ssize(guilds); // at the places -1, 8 and 9
    return hasNone ? 0 : guilds[static_cast<size_t>(place)];
}

/// The number of the first bot that hasn't joined its guild yet.
int64_t firstNewBot(const save::Guilds& all)
{
    bool isNewWorld = !all.last(); // it has no guilds
    // Older worlds don't have `settled`, but the first bots are in their guilds already.
    return isNewWorld ? 0 : std::max(all.settled(), FIRST_BOTS);
}

/// Makes a bot a member of its guild, unless only the places for players are left there.
void addBotMember(save::Guild& guild, int64_t bot)
{
    constexpr int64_t LEFT_FREE = 6; // places for players
    int64_t id = Bots::FIRST_ID + bot, members = static_cast<int64_t>(guild.jobs().size());
    if (members + LEFT_FREE >= maxMembers(guild) || guild.jobs().contains(id))
        return;
    (*guild.mutable_jobs())[id] = std::min<int64_t>(members + 1, MEMBER);  // the first becomes the leader, and so on
    (*guild.mutable_donated())[id] = 40 * (FIRST_BOTS - bot % FIRST_BOTS); // any numbers that look real
}

/// Lets all bots join their guilds who haven't yet: in a new world all, in an older one those of a later version.
void fillBotGuilds(Server& server)
{
    auto& all = server.state.change<save::Guilds>();
    int64_t first = firstNewBot(all);
    auto homes = createBotGuilds(server);
    for (int64_t bot = first; bot < Bots::COUNT; bot++)
        if (int64_t home = homeOf(bot, homes))
            addBotMember(server.state.change<save::Guild>(home), bot);
    all.set_settled(Bots::COUNT);
}

/// Converts the guilds of older worlds, and creates those of the bots.
void prepare(Server& server)
{
    Transaction::Pause pause; // this stays, also when the request under way is refused
    splitOldMessage<save::Guilds, save::Guild>(server.state);
    splitOldMessage<save::GuildBosses, save::GuildBoss>(server.state);
    splitOldMessage<save::AllGuildShares, save::GuildShares>(server.state);
    if (server.state.get<save::Guilds>().settled() < Bots::COUNT)
        fillBotGuilds(server);
}

/// The boxes that open as the guild donates. All day they are those of the level that it had when the day began.
std::vector<PrizeBox> boxesOf(const save::Guild& guild)
{
    auto level = tables().getGuildLevelConfigByLevel(guild.record().donate_level());
    return level ? prizeBoxesOf(Setting(level->donate_progress_award())) : std::vector<PrizeBox>();
}

constexpr int64_t BOXES = 4; // for donations

/// The boxes that the player has opened today, as bits.
int64_t openedBoxes(Player& player)
{
    int64_t opened = 0;
    for (int64_t box : player.state.get<save::GuildLife>().boxes())
        opened = vz::withBit(opened, box);
    return opened;
}

void setOpenedBoxes(Player& player, int64_t opened)
{
    ownState(player).clear_boxes();
    for (int64_t box = 1; box <= BOXES; box++)
        if (vz::hasBit(opened, box))
            ownState(player).add_boxes(box);
}

/// Mails a member who has donated today the full boxes that he hasn't opened. They count as opened, also in his next
/// guild.
void mailUnopenedBoxes(Player& member, const save::Guild& guild)
{
    if (member.day() != guild.day() || !member.state.get<save::GuildLife>().donate_class())
        return;
    int64_t opened = openedBoxes(member);
    auto left = takeUnopenedBoxes(member, boxesOf(guild), guild.record().donate_progress(), opened);
    setOpenedBoxes(member, opened);
    mailUnclaimed(member, FUNCTION_GUILD_HALL, std::move(left));
}

/// On a new day, forgets the donations of the day before, and notes the guild's level. That level decides which boxes
/// there are until the next day, even if the guild rises: the boxes of a higher level need more donations.
void resetDailyDonations(Server& server, save::Guild& guild)
{
    int64_t today = vz::startOfDay(server.now());
    bool isNewDay = guild.day() != today;
    auto& record = *guild.mutable_record();
    if (isNewDay) // some members had left before the boxes were full
        for (auto [id, job] : sortedByKey(guild.jobs()))
            if (auto member = isBot(id) ? nullptr : server.player(id))
                mailUnopenedBoxes(*member, guild);
    if (isNewDay || !record.has_donate_level()) // guilds of older worlds have none yet
        record.set_donate_level(record.level());
    if (!isNewDay)
        return;
    guild.set_day(today);
    record.set_donate_progress(0);
}

/// Notifies the client of its membership. It then also loads open lists of members, applications and research again.
void notifyMembership(Player& player)
{
    auto& stats = player.stats();
    auto notify = std::make_unique<msg::GuildInfoChangeNotify>();
    notify->set_guild_id(stats.guild_id());
    notify->set_guild_name(stats.guild_name());
    notify->set_guild_job(stats.guild_job());
    notify->set_guild_level(stats.guild_level());
    auto guild = guildToRead(player);
    constexpr int64_t LOWEST = 1; // without a guild, or before anybody has looked at its boxes
    notify->set_guild_donate_level(std::max(LOWEST, guild ? guild->record().donate_level() : 0));
    player.sendNotification(std::move(notify));
}

/// While the hall is open, the player's state holds the numbers that it shows, so that the client gets each change.
bool isHallOpen(Player& player)
{
    return !player.state.get<save::GuildLife>().counters().empty();
}

/// Notifies the client of its membership, and of what the hall shows while it is open. Others may have changed both.
void notifyMember(Player& player)
{
    bool hasMembershipChanged = updateMembership(player);
    if (hasMembershipChanged && !isBot(player))
        notifyMembership(player);
    auto guild = guildOf(player);
    if (!guild || !isHallOpen(player))
        return;
    resetDailyDonations(player.server, *guild);
    auto& record = guild->record();
    auto& counters = *ownState(player).mutable_counters();
    counters.Resize(proto::GUILD_DONATE_PROGRESS + 1, 0);
    counters[proto::GUILD_EXP] = record.exp();
    counters[proto::GUILD_LEVEL] = record.level();
    counters[proto::GUILD_BADGE] = record.badge();
    counters[proto::GUILD_MEMBER] = std::ssize(guild->jobs());
    counters[proto::GUILD_MAX_MEMBER] = maxMembers(*guild);
    counters[proto::GUILD_DONATE_PROGRESS] = record.donate_progress();
}

/// For other members than the one who sends the request, whose transaction is under way already.
void updateOtherMember(Player& player)
{
    player.server.change(player, [&] { return notifyMember(player), 0; });
}

/// Notifies all members who are online of what one of them has changed: levels, jobs, dots and the hall's counters.
/// However much changes in one step of the server, they get one notification after it.
void notifyMembers(Server& server, save::Guild& guild)
{
    double now = vz::Clock::get().now(); // the same during the whole step
    bool isAlreadyPlanned = guild.told() == now;
    if (isAlreadyPlanned)
        return;
    // A time and not a flag, which would stay set for ever if the server crashed before the notification.
    guild.set_told(now);
    server.later(0, [&server, id = guild.record().id()] {
        if (auto known = guildById(server, id))
            known->set_told(0); // the next change needs a notification of its own
        server.forEachInTurn(onlineMembers(server, id), updateOtherMember);
    });
}

/// Members who look at the applications see them come and go.
void notifyApprovers(Server& server, const save::Guild& guild)
{
    for (auto& member : onlineMembers(server, guild.record().id()))
        if (may(guild, member->info().id(), MAY_APPROVE))
            notifyMembership(*member);
}

void dropApplication(Server& server, save::Guild& guild, int64_t player)
{
    auto& applies = *guild.mutable_applies();
    auto isHis = [player](auto& one) { return one.owner() == player; };
    applies.erase(std::remove_if(applies.begin(), applies.end(), isHis), applies.end());
    notifyApprovers(server, guild);
}

/// The player's applications to other guilds end.
void join(Player& player, save::Guild& guild, GuildJob job)
{
    int64_t id = player.info().id();
    addMember(player, guild, job);
    for (int64_t asked : ownState(player).asked())
        if (auto other = guildById(player.server, asked))
            dropApplication(player.server, *other, id);
    ownState(player).clear_asked();
    notifyMember(player);
    logAndNotify(player.server, guild, LOG_JOINED, {player.info().nickname()});
}

constexpr int64_t WEEK = 7, MONTH = 30; // days

bool isAwayFor(Server& server, int64_t player, int64_t days)
{
    auto who = server.player(player);
    int64_t since = who ? awaySince(*who) : 1; // somebody who no longer exists has always been away
    bool isOnline = since == 0;
    return !isOnline && server.now() - since > days * vz::DAY;
}

/// The member who takes over from the leader. Players who were online this week come first, then those who were online
/// this month, then bots, who at least let others join, and last those who were away for longer. In each of these
/// groups the highest job decides, then the oldest account.
int64_t heirOf(Server& server, const save::Guild& guild)
{
    auto order = [&](auto& member) {
        auto& [id, job] = member;
        // The smallest wins: false comes before true, and the highest job has the lowest number.
        return std::tuple(isAwayFor(server, id, MONTH), isBot(id), isAwayFor(server, id, WEEK), job, id);
    };
    return std::ranges::min_element(guild.jobs(), {}, order)->first;
}

void deleteGuild(Server& server, int64_t id)
{
    server.state.remove<save::Guild>(id);
    server.state.remove<save::Talk>(id);
    server.state.remove<save::GuildShares>(id);
    removeBoss(server, id);
}

void replaceLeader(Server& server, save::Guild& guild)
{
    int64_t heir = heirOf(server, guild);
    (*guild.mutable_jobs())[heir] = LEADER;
    if (auto leader = server.player(heir))
        updateOtherMember(*leader);
}

/// When the leader leaves, another member takes over. A guild without members is deleted.
void leave(Player& player, save::Guild& guild)
{
    int64_t id = player.info().id();
    bool wasLeader = guild.jobs().at(id) == LEADER;
    if (!isBot(id))
        mailUnopenedBoxes(player, guild);
    guild.mutable_jobs()->erase(id);
    guild.mutable_donated()->erase(id);
    notifyMember(player);
    logAndNotify(player.server, guild, LOG_LEFT, {player.info().nickname()});
    if (guild.jobs().empty())
        deleteGuild(player.server, guild.record().id());
    else if (wasLeader)
        replaceLeader(player.server, guild);
}

/// The record as this member sees it.
template<class Reply>
void describe(Player& player, save::Guild& guild, Reply& reply)
{
    resetDailyDonations(player.server, guild);
    reply.ParseFromString(guild.record().SerializeAsString()); // both replies have the record's fields
    // Sent even when empty: a client keeps what isn't sent, and that may be another guild's.
    reply.set_notice(reply.notice());
    reply.set_exp(reply.exp());
    reply.set_frame(reply.frame());
    reply.set_job(guild.jobs().at(player.info().id()));
    reply.set_member_count(static_cast<int64_t>(guild.jobs().size()));
    reply.set_member_max(maxMembers(guild));
    reply.set_donate_class(ownState(player).donate_class());
    reply.set_is_salary(ownState(player).is_salary());
    for (int64_t box = 1; box <= BOXES; box++) {
        auto& stat = *reply.add_progress_award_stats();
        stat.set_idx(box);
        stat.set_is_got(vz::hasBit(openedBoxes(player), box));
    }
}

// --- finding a guild

/// The guild as the list shows it to players who look for one.
void describeForList(Player& player, const save::Guild& guild, msg::GuildListEntry& entry)
{
    entry.set_id(guild.record().id());
    entry.set_name(guild.record().name());
    entry.set_level(guild.record().level());
    entry.set_member_count(static_cast<int64_t>(guild.jobs().size()));
    entry.set_member_max(maxMembers(guild));
    entry.set_badge(guild.record().badge());
    entry.set_notice(guild.record().notice());
    entry.set_apply_limit(guild.apply_limit());
    entry.set_is_applied(std::ranges::count(ownState(player).asked(), guild.record().id()) > 0);
    if (auto leader = player.server.player(leaderOf(guild)))
        entry.set_leader(leader->info().nickname());
}

/// Finds guilds by a part of their name or their whole number. Without a word it lists all, those of high level first.
int queryGuilds(Player& player, const msg::GuildListReq& request, msg::GuildListRes& reply)
{
    constexpr size_t PAGE = 8;
    std::vector<const save::Guild*> found;
    auto word = searchKey(request.name());
    for (auto [id, guild] : guilds(player.server))
        if (searchKey(guild->record().name()).find(word) != std::string::npos || std::to_string(id) == word)
            found.push_back(guild);
    std::ranges::sort(found, std::greater(),
                      [](auto guild) { return std::pair(guild->record().level(), guild->record().id()); });
    size_t first = PAGE * static_cast<size_t>(std::max<int64_t>(request.page(), 1) - 1);
    for (size_t i = first; i < std::min(first + PAGE, found.size()); i++)
        describeForList(player, *found[i], *reply.add_guilds());
    reply.set_quit_time(ownState(player).quit_time());
    return 0;
}

/// Players who have left a guild can't join another for a day.
int joinError(Player& player, const save::Guild* guild)
{
    if (!guild)
        return proto::NOT_FOUND;
    if (guildOf(player))
        return proto::ALREADY_DONE;
    if (player.server.now() < ownState(player).quit_time() + vz::DAY)
        return RESTS_A_DAY;
    if (player.level() < guild->apply_limit())
        return proto::LEVEL_TOO_LOW;
    return static_cast<int64_t>(guild->jobs().size()) >= maxMembers(*guild) ? GUILD_FULL : int{proto::OK};
}

void describeApplicant(Player& player, msg::GuildApply& apply)
{
    auto& info = player.info();
    apply.set_owner(info.id());
    apply.set_district(info.district());
    fillPlayerInfo(apply, info);
    apply.set_vip(info.vip());
    apply.set_ability(info.ability());
}

void addApplication(Player& player, save::Guild& guild)
{
    auto& apply = *guild.add_applies();
    describeApplicant(player, apply);
    apply.set_created(player.server.now());
    notifyMembers(player.server, guild);   // for the red dot
    notifyApprovers(player.server, guild); // for the open list of applications
}

bool hasApplied(const save::Guild& guild, int64_t player)
{
    return std::ranges::count(guild.applies(), player, &msg::GuildApply::owner) > 0;
}

/// A guild that a bot leads accepts the player after some seconds.
void acceptLater(Player& player, const save::Guild& asked)
{
    auto& server = player.server;
    if (!isBot(leaderOf(asked)))
        return;
    server.later(static_cast<double>(server.botRandom.between(6, 15)),
                 [&server, id = player.info().id(), guildId = asked.record().id()] {
                     auto asker = server.player(id);
                     auto guild = guildById(server, guildId);
                     bool stillAsks = asker && guild && hasApplied(*guild, id);
                     if (stillAsks && !joinError(*asker, guild))
                         server.change(*asker, [&] { return join(*asker, *guild, MEMBER), 0; });
                 });
}

int apply(Player& player, const msg::ApplyGuildReq& request, msg::ApplyGuildRes&)
{
    constexpr int MAXIMUM = 3;
    auto guild = guildById(player.server, request.guild_id());
    if (int error = joinError(player, guild))
        return error;
    if (guild->is_auto_approve() && player.level() >= guild->auto_apply_level()) {
        join(player, *guild, MEMBER);
        return 0;
    }
    if (std::ranges::count(ownState(player).asked(), request.guild_id()))
        return proto::ALREADY_DONE;
    // Guilds that no longer exist don't answer.
    eraseIf(*ownState(player).mutable_asked(), [&](int64_t asked) { return !guildById(player.server, asked); });
    if (ownState(player).asked_size() >= MAXIMUM)
        return TOO_MANY_APPLICATIONS;
    if (!player.isWithinNoticeLimit()) // nobody may flood the guild's members with applications
        return proto::LIMIT_REACHED;
    ownState(player).add_asked(request.guild_id());
    addApplication(player, *guild);
    acceptLater(player, *guild);
    return 0;
}

/// Removes the guild from those that the player has asked. False if it wasn't among them. The guild's own list is up to
/// `dropApplication`.
bool forgetAsked(Player& player, int64_t guild)
{
    auto& asked = *ownState(player).mutable_asked();
    auto kept = std::remove(asked.begin(), asked.end(), guild);
    bool hadAsked = kept != asked.end();
    asked.erase(kept, asked.end());
    return hadAsked;
}

/// Players who went offline before they had an answer get it now.
void resumeApplications(Player& player)
{
    auto asked = ownState(player).asked();
    for (int64_t id : asked)
        if (auto guild = guildById(player.server, id))
            acceptLater(player, *guild);
        else
            forgetAsked(player, id);
}

int cancel(Player& player, const msg::GuildCancelApplyReq& request, msg::GuildCancelApplyRes&)
{
    if (!forgetAsked(player, request.guild_id()))
        return 0; // the guild has refused it meanwhile
    if (auto guild = guildById(player.server, request.guild_id()))
        dropApplication(player.server, *guild, player.info().id());
    return 0;
}

int joinAny(Player& player, const msg::AutoJoinGuildReq&, msg::AutoJoinGuildRes&)
{
    int error = NO_GUILD_TO_JOIN;
    for (auto [id, guild] : guilds(player.server)) {
        if (!guild->is_auto_approve() || player.level() < guild->auto_apply_level())
            continue;
        error = joinError(player, guild);
        if (error)
            continue;
        join(player, *guildById(player.server, id), MEMBER);
        return 0;
    }
    return error;
}

/// Some bots apply to a new guild soon. Others come over time.
void sendBotApplications(Server& server, int64_t guild)
{
    constexpr int APPLICATIONS = 3;
    for (int i = 0; i < APPLICATIONS; i++)
        server.later(static_cast<double>(server.botRandom.between(5, 60)), [&server, guild] {
            auto other = server.bots.random();
            msg::ApplyGuildReq request;
            msg::ApplyGuildRes reply;
            request.set_guild_id(guild);
            server.change(*other, [&] { return apply(*other, request, reply); });
        });
}

int create(Player& player, const msg::CreateGuildReq& request, msg::CreateGuildRes&)
{
    constexpr size_t MAX_LETTERS = 10;
    constexpr int TEXT_BAD_NAME = 91200219, TEXT_NAME_TAKEN = 91200220;
    auto name = vz::trimmed(request.name());
    if (name.empty() || vz::hasControls(name) || vz::countLetters(name) > MAX_LETTERS)
        return TEXT_BAD_NAME;
    if (!isDisplayable(name))
        return STRANGE_LETTERS;
    for (auto [id, guild] : guilds(player.server))
        if (vz::looksLike(guild->record().name(), name))
            return TEXT_NAME_TAKEN;
    if (guildOf(player))
        return proto::ALREADY_DONE;
    if (player.server.now() < ownState(player).quit_time() + vz::DAY)
        return RESTS_A_DAY;
    if (player.privilege(VIP_CREATE_GUILD_LIMITED) <= 0)
        return proto::LEVEL_TOO_LOW;
    auto cost = setting("GUILD_CREATE_COST");
    if (!player.pay({{ITEM_DIAMOND_ENTRY, cost}}))
        return proto::NOT_ENOUGH;
    constexpr int64_t FIRST_LEVEL = 1;
    auto& guild = createGuild(player.server, name, FIRST_LEVEL);
    join(player, guild, LEADER);
    sendBotApplications(player.server, guild.record().id());
    return 0;
}

// --- the hall

template<class Request, class Reply>
int enter(Player& player, const Request&, Reply& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    describe(player, *guild, reply);
    return 0;
}

/// The player leaves after the reply, on which the client shows the other guilds. If it heard of the new membership
/// first, it would go back to the town.
int exitGuild(Player& player, const msg::ExitGuildReq&, msg::ExitGuildRes&)
{
    auto& server = player.server;
    if (!guildOf(player))
        return proto::NOT_FOUND;
    server.later(0, [&server, id = player.info().id()] {
        auto leaver = server.player(id);
        auto guild = guildOf(*leaver);
        if (!guild)
            return;
        server.change(*leaver, [&] {
            leave(*leaver, *guild);
            ownState(*leaver).set_quit_time(server.now());
            return 0;
        });
    });
    return 0;
}

int queryMembers(Player& player, const msg::QueryGuildMemberReq&, msg::QueryGuildMemberRes& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    for (auto [id, job] : sortedByKey(guild->jobs())) {
        auto who = player.server.player(id);
        if (!who)
            continue;
        auto& info = who->info();
        auto& member = *reply.add_members();
        member.set_guild_job(job);
        member.set_owner(id);
        member.set_district(info.district());
        fillPlayerInfo(member, info);
        member.set_vip(info.vip());
        member.set_ability(info.ability());
        member.set_offline_time(awaySince(*who));
        auto donated = guild->donated().find(id);
        member.set_donated(donated == guild->donated().end() ? 0 : donated->second);
    }
    return 0;
}

int queryApplications(Player& player, const msg::GuildApplyListReq&, msg::GuildApplyListRes& reply)
{
    auto guild = guildOf(player);
    if (!guild || !may(*guild, player.info().id(), MAY_APPROVE))
        return proto::NOT_FOUND;
    *reply.mutable_applies() = guild->applies();
    for (auto& apply : *reply.mutable_applies())
        if (auto applicant = player.server.player(apply.owner()))
            describeApplicant(*applicant, apply); // as they are now, not when they applied
    reply.set_is_auto_approve(guild->is_auto_approve());
    reply.set_auto_apply_level(guild->auto_apply_level());
    reply.set_apply_limit(guild->apply_limit());
    return 0;
}

int approve(Player& player, const msg::ApproveGuildApplyReq& request, msg::ApproveGuildApplyRes& reply)
{
    auto guild = guildOf(player);
    if (!guild || !may(*guild, player.info().id(), MAY_APPROVE))
        return proto::NOT_FOUND;
    auto& applies = *guild->mutable_applies();
    auto asked = std::ranges::find(applies, request.owner(), &msg::GuildApply::owner);
    if (asked == applies.end())
        return proto::NOT_FOUND;
    auto other = player.server.player(request.owner());
    if (request.agree() && static_cast<int64_t>(guild->jobs().size()) >= maxMembers(*guild))
        return GUILD_FULL;
    applies.erase(asked);
    if (!other || guildOf(*other))
        return 0; // has joined another guild meanwhile
    if (!request.agree())
        return player.server.change(*other, [&] { return forgetAsked(*other, guild->record().id()), 0; });
    player.server.change(*other, [&] { return join(*other, *guild, MEMBER), 0; });
    reply.set_is_joined(true);
    return 0;
}

/// When a guild begins to accept everybody, those who have applied join at once.
void admitApplicants(Server& server, save::Guild& guild)
{
    auto waiting = guild.applies();
    for (auto& asked : waiting) {
        auto other = server.player(asked.owner());
        if (other && other->level() >= guild.auto_apply_level() && !joinError(*other, &guild))
            server.change(*other, [&] { return join(*other, guild, MEMBER), 0; });
    }
}

/// The lowest level with which players can join or apply.
int64_t levelLimit(int64_t asked)
{
    constexpr int64_t MAXIMUM = 80;
    return std::clamp<int64_t>(asked, 0, MAXIMUM);
}

int setApproval(Player& player, const msg::GuildApproveApplyAutoReq& request, msg::GuildApproveApplyAutoRes&)
{
    auto guild = guildOf(player);
    if (!guild || !may(*guild, player.info().id(), MAY_APPROVE))
        return proto::NOT_FOUND;
    guild->set_is_auto_approve(request.open());
    guild->set_auto_apply_level(levelLimit(request.level()));
    guild->set_apply_limit(levelLimit(request.limit_level()));
    if (request.open())
        admitApplicants(player.server, *guild);
    return 0;
}

int setLimit(Player& player, const msg::GuildApplyLimitReq& request, msg::GuildApplyLimitRes& reply)
{
    auto guild = guildOf(player);
    if (!guild || !may(*guild, player.info().id(), MAY_APPROVE))
        return proto::NOT_FOUND;
    guild->set_apply_limit(levelLimit(request.limit_level()));
    reply.set_limit_level(guild->apply_limit());
    return 0;
}

/// Only the leader may appoint others. Each job has room for a limited number of members.
int appoint(Player& player, const msg::GuildAppointReq& request, msg::GuildAppointRes&)
{
    auto guild = guildOf(player);
    int64_t own = player.info().id(), id = request.owner();
    auto job = tables().getGuildJobConfig(request.job());
    bool isOtherMember = guild && id != own && guild->jobs().contains(id);
    if (!job || !isOtherMember || !may(*guild, own, MAY_APPOINT))
        return proto::NOT_FOUND;
    auto count = std::ranges::count_if(guild->jobs(), [&](auto& one) { return one.second == request.job(); });
    if (request.job() != LEADER && count >= job->max_num())
        return POST_TAKEN;
    if (!player.isWithinNoticeLimit()) // nobody may flood another member with mails about new jobs
        return proto::LIMIT_REACHED;
    (*guild->mutable_jobs())[id] = request.job();
    if (request.job() == LEADER) // there is only one, so the old leader hands the job over
        (*guild->mutable_jobs())[own] = MEMBER;
    auto other = player.server.player(id);
    if (!other)
        return 0;
    logAndNotify(player.server, *guild, LOG_APPOINTED, {other->info().nickname(), std::to_string(request.job())});
    constexpr int64_t NEW_JOB = 145;
    player.server.change(*other, [&] {
        notifyMember(*other);
        sendMail(*other, {.entry = NEW_JOB, .arguments = {guild->record().name(), std::to_string(request.job())}});
        return 0;
    });
    return 0;
}

/// Members can only be removed by somebody with a higher job, which has a lower number.
bool mayKick(const save::Guild& guild, int64_t player, int64_t member)
{
    return may(guild, player, MAY_REMOVE) && guild.jobs().contains(member) &&
           guild.jobs().at(player) < guild.jobs().at(member);
}

int kickMember(Player& player, const msg::GuildKickReq& request, msg::GuildKickRes&)
{
    auto guild = guildOf(player);
    int64_t id = request.owner();
    if (!guild || !mayKick(*guild, player.info().id(), id))
        return proto::NOT_FOUND;
    auto other = player.server.player(id);
    if (!other)
        return proto::NOT_FOUND;
    // The member can join another guild at once, unless that would bring a second share in the prizes of a day.
    bool rests = tookPartToday(player.server, *guild, id);
    player.server.change(*other, [&] {
        leave(*other, *guild);
        if (rests)
            ownState(*other).set_quit_time(player.server.now());
        return 0;
    });
    return 0;
}

int setNotice(Player& player, const msg::EditGuildNoticeReq& request, msg::EditGuildNoticeRes& reply)
{
    constexpr size_t MAX_LETTERS = 30;
    auto guild = guildOf(player);
    if (!guild || !may(*guild, player.info().id(), MAY_WRITE) || vz::countLetters(request.notice()) > MAX_LETTERS)
        return proto::NOT_FOUND;
    guild->mutable_record()->set_notice(request.notice());
    reply.set_notice(request.notice());
    return 0;
}

int mailToMembers(Player& player, const msg::GuildMailReq& request, msg::GuildMailRes&)
{
    constexpr size_t MAX_LETTERS = 60;
    constexpr int64_t OWN_WORDS = 10;
    auto guild = guildOf(player);
    if (!guild || !may(*guild, player.info().id(), MAY_MAIL) || request.body().empty() ||
        vz::countLetters(request.body()) > MAX_LETTERS)
        return proto::NOT_FOUND;
    if (!mayTalkNow(player))
        return TALKS_TOO_FAST;
    Mail mail{.entry = OWN_WORDS, .arguments = {request.body()}, .subject = guild->record().name()};
    for (auto [id, job] : sortedByKey(guild->jobs()))
        if (auto member = player.server.player(id); member && member.get() != &player)
            player.server.change(*member, [&] { return sendMail(*member, mail), 0; });
    sendMail(player, mail);
    return 0;
}

int queryLog(Player& player, const msg::GuildLogListReq&, msg::GuildLogListRes& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    auto& lines = *reply.mutable_logbatch()->mutable_logs();
    lines = guild->logs();
    std::reverse(lines.begin(), lines.end());
    return 0;
}

/// Each member gets some gold a day, more from a guild of higher level.
int takeSalary(Player& player, const msg::GuildGetDailyAwardReq&, msg::GuildGetDailyAwardRes& reply)
{
    constexpr int64_t GOLD_A_LEVEL = 2000;
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    if (ownState(player).is_salary())
        return proto::ALREADY_DONE;
    ownState(player).set_is_salary(true);
    player.give(TYPE_ITEM, ITEM_GOLD_ENTRY, GOLD_A_LEVEL * guild->record().level(), reply.mutable_prizes());
    return 0;
}

// --- badges

int queryBadges(Player& player, const msg::GuildBadgeBuyInfoReq&, msg::GuildBadgeBuyInfoRes& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    reply.set_badge(guild->record().badge());
    reply.set_frame(guild->record().frame());
    *reply.mutable_badge_buyer_name() = guild->record().badge_buyer_name();
    *reply.mutable_inventory() = guild->record().inventory();
    return 0;
}

bool ownsBadge(const save::Guild& guild, int64_t badge)
{
    auto row = tables().getGuildBadgeConfig(badge);
    return row && std::ranges::count(guild.record().inventory(), row->item_entry(), &msg::GuildItem::entry);
}

/// Badges are bought in a fixed order. Any member can buy one for the guild, and gets a prize for it.
int buyBadge(Player& player, const msg::GuildBuyBadgeReq& request, msg::GuildBuyBadgeRes& reply)
{
    auto guild = guildOf(player);
    auto row = tables().getGuildBadgeConfig(request.badge_entry());
    if (!guild || !row)
        return proto::NOT_FOUND;
    if (ownsBadge(*guild, row->entry()))
        return proto::ALREADY_DONE;
    if (player.info().vip() < row->vip_limit() || (row->pre_entry() && !ownsBadge(*guild, row->pre_entry())))
        return proto::NOT_YET;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, row->cost()}}))
        return proto::NOT_ENOUGH;
    auto& record = *guild->mutable_record();
    giveBadge(*guild, row->entry());
    record.add_badge_buyer_name(player.info().nickname());
    player.give(roll(player.server, row->award(), player.level()));
    reply.set_badge_entry(row->entry());
    reply.set_max_member(maxMembers(*guild));
    return 0;
}

int changeBadgeAndFrame(Player& player, const msg::GuildChangeAvatarReq& request, msg::GuildChangeAvatarRes& reply)
{
    auto guild = guildOf(player);
    int64_t badge = request.badge_entry(), frame = request.frame_entry(); // 0 keeps the old one
    if (!guild || !may(*guild, player.info().id(), MAY_WRITE) || (badge && !ownsBadge(*guild, badge)))
        return proto::NOT_FOUND;
    if (badge)
        guild->mutable_record()->set_badge(badge);
    if (frame) // any number will do, as no screen shows the frame yet
        guild->mutable_record()->set_frame(frame);
    reply.set_badge_entry(badge);
    reply.set_frame_entry(frame);
    return 0;
}

// --- donations

/// Adds a donation to the progress towards today's boxes, to the guild's money, and to what the donor has given so far.
void addDonation(Player& donor, save::Guild& guild, const table::GuildDonateInfo& row)
{
    resetDailyDonations(donor.server, guild); // a new day begins with empty boxes
    auto& record = *guild.mutable_record();
    record.set_donate_progress(record.donate_progress() + row.donate_progress());
    auto& money = guildMoneyOf(guild);
    money.set_amount(money.amount() + row.guild_money());
    // What a member has given is counted by the experience that it has brought the guild.
    (*guild.mutable_donated())[donor.info().id()] += row.guild_exp();
}

/// Each member can donate once a day.
int donate(Player& player, const msg::GuildDonateReq& request, msg::GuildDonateRes& reply)
{
    auto guild = guildOf(player);
    auto row = tables().row<table::GuildDonateInfo>(request.class_());
    if (!guild || !row)
        return proto::NOT_FOUND;
    if (ownState(player).donate_class())
        return proto::ALREADY_DONE;
    if (!player.pay({{row->cost_item(), row->cost_value()}}))
        return proto::NOT_ENOUGH;
    addDonation(player, *guild, *row);
    ownState(player).set_donate_class(row->class_());
    player.give(TYPE_ITEM, ITEM_GUILD_TOKEN, row->guild_coin(), reply.mutable_prizes());
    logAndNotify(player.server, *guild, LOG_DONATED,
                 {player.info().nickname(), std::to_string(row->cost_item()) + ":" + std::to_string(row->cost_value()),
                  std::to_string(row->guild_exp())});
    addExperience(player.server, *guild, row->guild_exp());
    count(player, TASK_DONATE);
    auto& record = guild->record();
    reply.set_contri_progress(record.donate_progress());
    reply.set_guild_level(record.level());
    reply.set_guild_exp(record.exp());
    reply.set_donate_class(row->class_());
    reply.set_guild_money(guildMoneyOf(*guild).amount());
    reloadListsOfOtherMembers(player); // their list of techs shows the guild's money
    return 0;
}

int openBox(Player& player, const msg::GuildProgressAwardReq& request, msg::GuildProgressAwardRes& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    resetDailyDonations(player.server, *guild);
    int64_t opened = openedBoxes(player);
    int error = openPrizeBox(player, boxesOf(*guild), guild->record().donate_progress(), request.idx(), opened,
                             reply.mutable_prizes());
    setOpenedBoxes(player, opened);
    return error;
}

// --- days and dots

void beginDay(Player& player)
{
    if (auto guild = guildOf(player))
        resetDailyDonations(player.server, *guild); // needs what the player did on his last day
    ownState(player).set_donate_class(0);
    ownState(player).clear_boxes();
    ownState(player).set_is_salary(false);
}

bool canOpenBox(Player& player, const save::Guild& guild)
{
    bool hasDayBegun = guild.day() == vz::startOfDay(player.server.now()); // else nobody has donated today
    return hasDayBegun && hasUnopenedBox(boxesOf(guild), guild.record().donate_progress(), openedBoxes(player));
}

void updateRedDots(Player& player)
{
    auto guild = guildToRead(player);
    bool hasApplications = guild && !guild->applies().empty() && may(*guild, player.info().id(), MAY_APPROVE);
    setRedDot(player.state, proto::RED_GUILD_APPLY, hasApplications);
    setRedDot(player.state, proto::RED_GUILD_DONATE,
              guild && (!player.state.get<save::GuildLife>().donate_class() || canOpenBox(player, *guild)));
}

void subscribe(Player& player, const msg::SubscribeReq& request)
{
    if (request.msg() == proto::MSG_GUILD_INFO)
        ownState(player).mutable_counters()->Resize(1, 0); // for `isHallOpen`; `notifyMember` fills in the numbers
}

void unsubscribe(Player& player, const msg::UnSubscribeReq& request)
{
    if (request.msg() == proto::MSG_GUILD_INFO)
        ownState(player).clear_counters();
}

void changeLevel(Player& player, const msg::DevChangeGuildLevelReq& request)
{
    auto guild = guildOf(player);
    if (!guild || !tables().getGuildLevelConfigByLevel(request.level()))
        return;
    guild->mutable_record()->set_level(request.level());
    guild->mutable_record()->set_exp(0);
    addExperience(player.server, *guild, 0); // adapts what depends on the level
    notifyMembers(player.server, *guild);
}

Feature feature(FUNCTION_SOCIATY, [] {
    registerTimeFields<save::GuildLife>({"quit_time"});
    on<msg::GuildListReq>(queryGuilds);
    on<msg::ApplyGuildReq>(apply);
    on<msg::GuildCancelApplyReq>(cancel);
    on<msg::AutoJoinGuildReq>(joinAny);
    on<msg::CreateGuildReq>(create);
    on<msg::EnterGuildReq>(enter<msg::EnterGuildReq, msg::EnterGuildRes>);
    on<msg::GuildHallInfoReq>(enter<msg::GuildHallInfoReq, msg::GuildHallInfoRes>);
    on<msg::ExitGuildReq>(exitGuild);
    on<msg::QueryGuildMemberReq>(queryMembers);
    on<msg::GuildApplyListReq>(queryApplications);
    on<msg::ApproveGuildApplyReq>(approve);
    on<msg::GuildApproveApplyAutoReq>(setApproval);
    on<msg::GuildApplyLimitReq>(setLimit);
    on<msg::GuildAppointReq>(appoint);
    on<msg::GuildKickReq>(kickMember);
    on<msg::EditGuildNoticeReq>(setNotice);
    on<msg::GuildMailReq>(mailToMembers);
    on<msg::GuildLogListReq>(queryLog);
    on<msg::GuildGetDailyAwardReq>(takeSalary);
    on<msg::GuildBadgeBuyInfoReq>(queryBadges);
    on<msg::GuildBuyBadgeReq>(buyBadge);
    on<msg::GuildChangeAvatarReq>(changeBadgeAndFrame);
    on<msg::GuildDonateReq>(donate);
    on<msg::GuildProgressAwardReq>(openBox);
    at(Moment::NewDay, beginDay);
    at(Moment::SignedIn, resumeApplications);
    at(Moment::ProfileChanged, reloadListsOfOtherMembers);
    at(Moment::Changed, notifyMember);
    at(Moment::Settled, updateRedDots);
});
Feature openToAll(ALWAYS_OPEN, [] {
    command<msg::DevChangeGuildLevelReq, msg::DevChangeGuildLevelRes>(changeLevel);
    on<msg::SubscribeReq>(subscribe);
    on<msg::UnSubscribeReq>(unsubscribe);
});

}

std::map<int64_t, const save::Guild*> guilds(Server& server)
{
    prepare(server);
    std::map<int64_t, const save::Guild*> guilds;
    for (int64_t id : server.state.keys<save::Guild>())
        guilds[id] = &server.state.get<save::Guild>(id);
    return guilds;
}

save::Guild* guildById(Server& server, int64_t id)
{
    prepare(server);
    bool isThere = id && server.state.get<save::Guild>(id).has_record();
    return isThere ? &server.state.change<save::Guild>(id) : nullptr;
}

int64_t guildIdOf(Player& player)
{
    // The id in the player's own state is updated a moment after the guild's list of members, so the list decides.
    int64_t id = player.stats().guild_id();
    bool belongs = id && player.server.state.get<save::Guild>(id).jobs().contains(player.info().id());
    return belongs ? id : 0;
}

const save::Guild* guildToRead(Player& player)
{
    int64_t id = guildIdOf(player);
    return id ? &player.server.state.get<save::Guild>(id) : nullptr;
}

save::Guild* guildOf(Player& player)
{
    return guildById(player.server, guildIdOf(player));
}

bool hasApprover(Server& server, const save::Guild& guild)
{
    return std::ranges::any_of(guild.jobs(), [&](auto& member) {
        auto& [id, job] = member;
        bool canAnswer = isBot(id) ? job == LEADER : hasGuildRight(job, MAY_APPROVE);
        return canAnswer && !isAwayFor(server, id, MONTH);
    });
}

int64_t maxMembers(const save::Guild& guild)
{
    auto level = tables().getGuildLevelConfigByLevel(guild.record().level());
    constexpr int64_t AT_FIRST_LEVEL = 25;
    int64_t most = level ? level->max_member() : AT_FIRST_LEVEL; // a newer version's tables may lack the guild's level
    for (auto& row : tables().getTable<table::GuildBadgeInfo>())
        if (ownsBadge(guild, row.entry()))
            most += row.member_add();
    return most;
}

int64_t leaderOf(const save::Guild& guild)
{
    auto leader = std::ranges::find_if(guild.jobs(), [](auto& member) { return member.second == LEADER; });
    return leader == guild.jobs().end() ? 0 : leader->first;
}

void addMember(Player& player, save::Guild& guild, GuildJob job)
{
    (*guild.mutable_jobs())[player.info().id()] = job;
    player.changeStats().set_guild_id(guild.record().id());
}

/// The guild that lists the player as a member, or null. Only for a bot all guilds are searched, because its own state
/// isn't saved with the guild's id.
static const save::Guild* findGuildOf(Player& player)
{
    prepare(player.server); // in an older world, `guildToRead` wouldn't find any before
    auto own = guildToRead(player);
    if (own || !isBot(player))
        return own;
    for (auto [id, guild] : guilds(player.server))
        if (guild->jobs().contains(player.info().id()))
            return guild;
    return nullptr;
}

bool updateMembership(Player& player)
{
    int64_t own = player.info().id();
    auto guild = findGuildOf(player);
    msg::RoleStats stats = player.stats();
    stats.set_guild_id(guild ? guild->record().id() : 0);
    stats.set_guild_name(guild ? guild->record().name() : "");
    stats.set_guild_job(guild ? guild->jobs().at(own) : 0);
    stats.set_guild_level(guild ? guild->record().level() : 0);
    auto membership = [](const msg::RoleStats& of) {
        return std::tuple(of.guild_id(), of.guild_level(), of.guild_job(), of.guild_name());
    };
    if (membership(stats) == membership(player.stats()))
        return false;
    player.changeStats() = stats;
    return true;
}

std::string guildNameOf(Player& player)
{
    auto guild = guildToRead(player);
    return guild ? guild->record().name() : "";
}

std::vector<std::shared_ptr<Player>> onlineMembers(Server& server, int64_t guild)
{
    auto members = server.onlinePlayers();
    std::erase_if(members, [guild](auto& member) { return guildIdOf(*member) != guild; });
    return members;
}

std::vector<std::shared_ptr<Player>> otherOnlineMembers(Player& player)
{
    int64_t guild = guildIdOf(player);
    if (!guild)
        return {};
    auto members = onlineMembers(player.server, guild);
    std::erase_if(members, [&player](auto& member) { return member.get() == &player; });
    return members;
}

void reloadListsOfOtherMembers(Player& player)
{
    for (auto& member : otherOnlineMembers(player))
        notifyMembership(*member);
}

bool may(const save::Guild& guild, int64_t player, GuildRight right)
{
    auto job = guild.jobs().find(player);
    return job != guild.jobs().end() && hasGuildRight(job->second, right);
}

msg::GuildItem& guildMoneyOf(save::Guild& guild)
{
    return ::guildMoneyOf(*guild.mutable_record()->mutable_inventory());
}

void logAndNotify(Server& server, save::Guild& guild, int64_t entry, const std::vector<std::string>& arguments)
{
    constexpr int KEPT = 40;
    auto& line = *guild.add_logs();
    line.set_entry(entry);
    line.mutable_args()->Add(arguments.begin(), arguments.end());
    line.set_created(server.now());
    keepNewest(*guild.mutable_logs(), KEPT);
    notifyMembers(server, guild);
}

/// Tells members which techs can be researched further than before.
static void notifyUnlockedResearch(Server& server, const save::Guild& guild,
                                   const google::protobuf::RepeatedPtrField<msg::GuildTech>& before)
{
    for (int i = 0; i < before.size(); i++) {
        auto& tech = guild.techs(i);
        if (tech.can_limit() <= before[i].can_limit())
            continue;
        msg::GuildTechUnlockNotify notify;
        notify.set_guild(guild.record().id());
        notify.set_tech_entry(tech.tech_entry());
        notify.set_can_limit(tech.can_limit());
        for (auto& member : onlineMembers(server, guild.record().id()))
            member->send(notify);
    }
}

void addExperience(Server& server, save::Guild& guild, int64_t experience)
{
    auto& record = *guild.mutable_record();
    record.set_exp(record.exp() + experience);
    for (;;) {
        auto row = tables().getGuildLevelConfigByLevel(record.level());
        if (!row || record.exp() < row->exp() || !tables().getGuildLevelConfigByLevel(record.level() + 1))
            break;
        record.set_exp(record.exp() - row->exp());
        record.set_level(record.level() + 1);
        logAndNotify(server, guild, LOG_LEVEL_UP, {std::to_string(record.level())});
    }
    auto before = guild.techs();
    unlockResearch(guild);
    notifyUnlockedResearch(server, guild, before);
}

void unlockResearch(save::Guild& guild)
{
    for (auto& tech : *guild.mutable_techs()) {
        int64_t highest = 0;
        for (auto& row : tables().getGuildTechLevelInfoByEntry(tech.tech_entry()))
            if (row.need_guild_level() <= guild.record().level())
                highest = std::max(highest, row.level());
        tech.set_can_limit(highest);
    }
}

}
