#include "app/views/guild/members.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/guild.h"
#include "app/rules/protocol.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/heads.h"
#include "app/views/common/ignoreLateTaps.h"
#include "app/views/common/timeAgo.h"
#include "table/guild.pb.h"
#include "vz/Text.h"

namespace guild {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_APPOINT = 91200108,
    TEXT_REMOVE = 91200109,
    TEXT_DONATED = 91200110,
    TEXT_ASK_REMOVE = 91200111,
    TEXT_APPOINT_AS = 91200112,
    TEXT_ASK_APPOINT = 91200138,
    TEXT_ASK_HAND_ON = 91200139,
    TEXT_NO_LOG = 91200140,
    TEXT_VICE_LEADERS = 48202,
    TEXT_NOBODY = 91200117,
    TEXT_JOIN_SETTINGS = 91200118,
    TEXT_EDIT = 91200137,
};

constexpr float ROW = 72; // the list's end cuts a row, which shows that it scrolls
constexpr Size WIDE{HallPage::PAGE.w, ROW};

std::string jobName(int64_t job)
{
    auto row = app.configUtils->getGuildJobConfig(job);
    return row ? text(row->name()) : "";
}

template<class Who>
vz::Node* addPlayer(vz::Node& on, const Who& who)
{
    auto row = kit::row(on, {.at = on.center()}, {on.size.w, ROW - 6},
                        who.owner() == app.role().getRoleId() ? kit::Row::Gold : kit::Row::Plain);
    auto head = row->template add<PlayerHeadIcon>({.at = {46, row->center().y}},
                                                  PlayerHeadIcon::Data{who.avatar(), who.frame(), who.level()}, 56.f);
    head->onClick = [owner = who.owner(), district = who.district()] {
        app.chatModel->requestOtherInfo(owner, district, {.offersComparison = true});
    };
    kit::label(*row, {.at = {88, 45}, .anchor = {0, .5f}}, who.name(), style::PAPER.sized(20))->shrinkTo(232, 10);
    kit::label(*row, {.at = {88, 20}, .anchor = {0, .5f}},
               text(WORD_POWER_OF, {vz::numberSwitch(static_cast<double>(who.ability()))}),
               style::PAPER.sized(16).colored(style::COST));
    return row;
}

int64_t maxViceLeaders()
{
    auto guild = app.GuildModel->getGuildInfo();
    auto level = guild ? GuildModel::getLevelInfoByLevel(guild->info.level()) : nullptr;
    return level ? level->max_vice_president() : 0;
}

void askToAppoint(const msg::GuildMember& member, int64_t job)
{
    auto& model = *app.GuildModel;
    auto question = text(TEXT_ASK_APPOINT, {member.name(), jobName(job)});
    if (job == LEADER)
        question += "\n" + text(TEXT_ASK_HAND_ON);
    if (job == VICE_LEADER)
        question +=
            fmt::format("\n{}{}/{}", text(TEXT_VICE_LEADERS), model.getGuildViceChairmanNum(), maxViceLeaders());
    vz::make<BaseConfirmDialog>(
        ConfirmDialogData{.titleTxt = text(TEXT_APPOINT),
                          .alertTxt = question,
                          .okFun = [owner = member.owner(), job] { app.GuildModel->GuildAppointReq(owner, job); }})
        ->open();
}

/// Chooses a job for a member.
class AppointDialog : public LayerDialog
{
public:
    explicit AppointDialog(msg::GuildMember member)
        : LayerDialog(text(TEXT_APPOINT), {400, 420}), member_(std::move(member))
    {}
    void build() override
    {
        LayerDialog::build();
        kit::label(*bg, {.at = {200, 352}}, text(TEXT_APPOINT_AS, {member_.name()}), style::LABEL.sized(20));
        float y = 296;
        for (auto& job : app.configUtils->getTable<table::GuildJobInfo>()) {
            auto button = kit::button(
                *bg, {.at = {200, y}}, text(job.name()), kit::ButtonKind::Blue,
                [this, id = job.job()] {
                    askToAppoint(member_, id);
                    close();
                },
                220);
            bool isFull = job.job() == VICE_LEADER && app.GuildModel->getGuildViceChairmanNum() >= maxViceLeaders();
            button->setEnabled(job.job() != member_.guild_job() && !isFull);
            y -= 74;
        }
    }

private:
    msg::GuildMember member_;
};

void askToRemove(const msg::GuildMember& member)
{
    vz::make<BaseConfirmDialog>(
        ConfirmDialogData{.alertTxt = text(TEXT_ASK_REMOVE, {member.name()}),
                          .okFun = [owner = member.owner()] { app.GuildModel->GuildKickReq(owner); }})
        ->open();
}

/// Buttons for removing a member and for appointing him to another job. Players get those that their own job allows,
/// and only for members below them.
void addOfficerButtons(vz::Node& row, const msg::GuildMember& member)
{
    auto& model = *app.GuildModel;
    auto guild = model.getGuildInfo();
    bool isSelf = member.owner() == app.role().getRoleId();
    bool hasLowerJob = guild && member.guild_job() > guild->info.job(); // the leader's job has the number 1
    if (isSelf || !hasLowerJob)
        return;
    vz::Vec2 at{row.size.w - 68, row.center().y};
    if (model.may(MAY_REMOVE)) {
        kit::button(
            row, {.at = at}, text(TEXT_REMOVE), kit::ButtonKind::Small, [member] { askToRemove(member); }, 104);
        at.x -= 110;
    }
    if (model.may(MAY_APPOINT))
        kit::button(
            row, {.at = at}, text(TEXT_APPOINT), kit::ButtonKind::Small,
            [member] { vz::make<AppointDialog>(member)->open(); }, 104);
}

vz::Ptr<vz::Node> memberRow(const msg::GuildMember& member)
{
    auto cell = vz::make<vz::Node>(WIDE);
    auto row = addPlayer(*cell, member);
    constexpr int64_t BEST_QUALITY = 5; // colours the leader's job; each job below has the next plainer colour
    auto quality = static_cast<int>(BEST_QUALITY + LEADER - member.guild_job());
    kit::label(*row, {.at = {330, 45}, .anchor = {0, .5f}}, jobName(member.guild_job()),
               style::PAPER.sized(19).colored(style::qualityInk(quality)));
    bool isHere = member.offline_time() == 0;
    kit::label(*row, {.at = {330, 20}, .anchor = {0, .5f}}, isHere ? text(WORD_ONLINE) : timeAgo(member.offline_time()),
               style::PAPER.sized(16).colored(isHere ? style::GAIN : style::INK_LABEL));
    kit::label(*row, {.at = {450, row->center().y}, .anchor = {0, .5f}}, text(TEXT_DONATED, {member.donated()}),
               style::PAPER);
    addOfficerButtons(*row, member);
    return cell;
}

vz::Ptr<vz::Node> applicationRow(const msg::GuildApply& apply, int)
{
    auto cell = vz::make<vz::Node>(WIDE);
    auto row = addPlayer(*cell, apply);
    float x = row->size.w - 68;
    for (bool agree : {true, false}) {
        kit::button(
            *row, {.at = {x, row->center().y}}, text(agree ? WORD_ACCEPT : WORD_REFUSE),
            agree ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
            [owner = apply.owner(), agree] { app.GuildModel->manageApply(owner, agree); }, 104);
        x -= 110;
    }
    return cell;
}

}

// --- members

void MemberListPanel::build()
{
    list_ = add<vz::GridView<msg::GuildMember>>({.anchor = {0, 0}}, vz::GridOptions{.view = size, .cell = WIDE},
                                                [](const msg::GuildMember& member, int) { return memberRow(member); });
    listen(app.events, QUERY_GUILD_MEMBER_RES, [this](const msg::QueryGuildMemberRes& reply) {
        std::vector<msg::GuildMember> members(reply.members().begin(), reply.members().end());
        std::ranges::sort(members, {}, [](auto& one) { return std::pair(one.guild_job(), -one.ability()); });
        list_->refill(members);
    });
    auto loadMembers = [] {
        if (app.role().isInGuild())
            app.GuildModel->QueryGuildMemberReq();
    };
    loadMembers();
    listen(app.events, GUILD_APPOINT_RES, loadMembers);        // the player has given somebody another job
    listen(app.events, GUILD_KICK_RES, loadMembers);           // he has removed somebody
    listen(app.events, GUILD_INFO_CHANGE_NOTIFY, loadMembers); // he has got another job himself, or somebody a new name
    listen(app.events, GUILD_INFO_CHANGED, [loadMembers](const FieldValues& changes) {
        // Others have donated, joined or left.
        if (changes.contains(proto::GUILD_DONATE_PROGRESS) || changes.contains(proto::GUILD_MEMBER))
            loadMembers();
    });
}

// --- applications

void GuildApprovePanel::build()
{
    constexpr float FOOTER = 60;
    list_ = add<vz::GridView<msg::GuildApply>>({.at = {0, FOOTER}, .anchor = {0, 0}},
                                               vz::GridOptions{.view = {size.w, size.h - FOOTER}, .cell = WIDE},
                                               applicationRow);
    empty_ = kit::label(*this, {.at = center()}, text(TEXT_NOBODY), style::LABEL.sized(20));
    visible = false; // until the list has arrived
    auto show = [this] {
        ignoreTapsIfMoved();
        auto guild = app.GuildModel->getGuildInfo();
        list_->refill(guild ? guild->applies : std::vector<msg::GuildApply>());
        empty_->visible = list_->count() == 0;
        visible = true;
    };
    listen(app.events, SHOW_APPROVE_PANEL, show);
    listen(app.events, UPDATE_APPLY_PANEL_AFTER_MANAGE, show);
    listen(app.events, GUILD_INFO_CHANGE_NOTIFY, [] { // also comes when somebody has applied or withdrawn
        if (app.GuildModel->may(MAY_APPROVE))
            app.GuildModel->guildApplyListReq();
    });
    kit::button(
        *this, {.at = {size.w - 90, 24}}, text(TEXT_JOIN_SETTINGS), kit::ButtonKind::Small,
        [] {
            auto guild = app.GuildModel->getGuildInfo();
            bool isAuto = guild && guild->is_auto_approve;
            app.GuildModel->openSetLevelLimitDialog(isAuto, JoinSettings::Limit); // for the level needed to apply
        },
        164);
    app.GuildModel->guildApplyListReq();
}

/// When an application disappears from the list, the next one takes its place. A player who was about to tap the old
/// one mustn't decide on the new one: for a moment taps are ignored.
void GuildApprovePanel::ignoreTapsIfMoved()
{
    auto guild = app.GuildModel->getGuildInfo();
    int known = guild ? std::min(list_->count(), static_cast<int>(guild->applies.size())) : 0;
    for (int place = 0; place < known; place++)
        if (list_->record(place).owner() != guild->applies[static_cast<size_t>(place)].owner())
            return ignoreLateTaps(*this, size);
}

// --- the log

void GuildLogPanel::build()
{
    list_ = add<vz::ScrollView>({.at = center(), .anchor = {.5f, .5f}}, Size{size.w - 12, size.h});
    listen(app.events, GUILD_LOG_LIST_RES, &GuildLogPanel::show);
    app.GuildModel->GuildLogListReq();
}

/// The arguments of an entry's text. For some the server sends ids, which are replaced by names.
static std::vector<std::string> argumentsOf(const msg::GuildLog& log)
{
    std::vector<std::string> arguments(log.args().begin(), log.args().end());
    if (arguments.size() < 2)
        return arguments;
    auto& what = arguments[1];
    auto number = [](const std::string& word) { return static_cast<int64_t>(vz::toNumber(word).value_or(0)); };
    if (log.entry() == LOG_APPOINTED)
        what = jobName(number(what));
    if (log.entry() == LOG_DONATED) {
        auto gift = vz::split(what, ":"); // "item:amount"
        if (gift.size() > 1)
            what = gift[1] + displayInfo(number(gift[0])).name;
    }
    if (log.entry() == LOG_RESEARCHED)
        if (auto tech = app.configUtils->row<table::GuildTechInfo>(what))
            what = text(tech->name());
    return arguments;
}

void GuildLogPanel::show()
{
    constexpr size_t IN_VIEW = 9;
    constexpr float GAP = 5, FAINT = .4f;
    const float LINE = list_->size.h / IN_VIEW;
    auto& logs = app.GuildModel->logs();
    auto& content = *list_->content();
    content.removeChildren();
    // Each entry stands on a field. If there are few, faint fields fill the rest of the window.
    size_t places = std::max(IN_VIEW, static_cast<size_t>(logs.size()));
    list_->setContentSize({list_->size.w, LINE * static_cast<float>(places)});
    for (size_t place = 0; place < places; place++)
        kit::field(content, {.at = {content.size.w / 2, content.size.h - LINE * (static_cast<float>(place) + .5f)}},
                   {content.size.w, LINE - GAP}, place < static_cast<size_t>(logs.size()) ? 1 : FAINT);
    if (logs.empty())
        kit::label(content, {.at = content.center()}, text(TEXT_NO_LOG), style::LABEL.sized(20));
    float y = content.size.h - LINE / 2;
    for (auto& log : logs) {
        auto row = app.configUtils->row<table::GuildLog>(log.entry());
        auto arguments = argumentsOf(log);
        auto date = app.timeUtils.getDateBySec(log.created());
        kit::label(content, {.at = {20, y}, .anchor = {0, .5f}},
                   fmt::format("{}/{} {:02}:{:02}", date.month, date.day, date.hour, date.min),
                   style::LABEL.sized(16).colored(vz::Color(0xa9b6f0)));
        if (row)
            kit::label(content, {.at = {142, y}, .anchor = {0, .5f}},
                       text(row->body(), {arguments.begin(), arguments.end()}), style::LABEL);
        y -= LINE;
    }
}

// --- the notice

GuildNoticePanel::GuildNoticePanel() : LayerDialog(text(WORD_GUILD_NOTICE), {520, 330}) {}

void GuildNoticePanel::build()
{
    LayerDialog::build();
    auto& model = *app.GuildModel;
    auto card = kit::card(*bg, {.at = {bg->size.w / 2, 190}}, {460, 170});
    auto guild = model.getGuildInfo();
    auto notice = guild && !guild->info.notice().empty() ? guild->info.notice() : text(WORD_GUILD_NOTICE_HINT);
    kit::label(*card, {.at = card->center()}, notice, style::PAPER.sized(20).aligned(vz::Align::Center).wrapped(410));
    float x = bg->size.w / 2 - (model.may(MAY_MAIL) ? 96.f : 0.f);
    auto button = [&](int64_t title, const vz::Event<>& event) {
        kit::button(
            *bg, {.at = {x, 64}}, text(title), kit::ButtonKind::Blue,
            [this, event] {
                close();
                app.events.dispatch(event);
            },
            176);
        x += 192;
    };
    if (model.may(MAY_WRITE))
        button(TEXT_EDIT, GUILD_NOTICE_PANEL_CHANGE_ANNOUNCEMENT);
    if (model.may(MAY_MAIL))
        button(WORD_GUILD_MASS_MAIL, GUILD_NOTICE_PANEL_MASS_MAIL);
}

}
