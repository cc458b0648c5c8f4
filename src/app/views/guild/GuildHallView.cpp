#include "app/views/guild/GuildHallView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/gained.h"
#include "app/manager/screens/guild.h"
#include "app/models/RoleModel.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/protocol.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/requestNowAndAfterReconnect.h"
#include "app/views/guild/BadgePanel.h"
#include "app/views/guild/CreateGuildDialog.h"
#include "app/views/guild/DonationPanel.h"
#include "app/views/guild/GuildDoor.h"
#include "app/views/guild/GuildLevelLimitedDialog.h"
#include "app/views/guild/members.h"
#include "app/views/rankings/RankingDialog.h"

static const vz::RegisterScreen<guild::GuildHallView> registration{GUILD_HALL_VIEW};
static const GuildDoor door{FUNCTION_GUILD_HALL, GUILD_HALL_VIEW};

namespace guild {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_ASK_EXIT = 2258,
    TEXT_EXPERIENCE = 2429,
    TEXT_MEMBER_COUNT = 2430,
    TEXT_PROGRESS = 2433,
    TEXT_DONATE = 2436,
    TEXT_SETTINGS = 46,
    TEXT_GUILD_ENDS = 91200141,
    TEXT_OTHER_LEADS = 91200142,
};

constexpr Size WINDOW{944, 552};
constexpr float TABS = 172;

}

/// Takes over what the server has reported: new values of the guild's fields, by the fields' numbers.
static void updateGuild(const FieldValues& changes)
{
    app.GuildModel->setGuildInfo([&](GuildModel::Guild& guild) {
        auto take = [&](int field, auto set) {
            if (auto value = changes.find(field); value != changes.end())
                std::invoke(set, guild.info, value->second);
        };
        take(proto::GUILD_EXP, &msg::EnterGuildRes::set_exp);
        take(proto::GUILD_LEVEL, &msg::EnterGuildRes::set_level);
        take(proto::GUILD_BADGE, &msg::EnterGuildRes::set_badge);
        take(proto::GUILD_MEMBER, &msg::EnterGuildRes::set_member_count);
        take(proto::GUILD_MAX_MEMBER, &msg::EnterGuildRes::set_member_max);
        take(proto::GUILD_DONATE_PROGRESS, &msg::EnterGuildRes::set_donate_progress);
    });
}

void GuildHallView::build()
{
    showBg("ui/bg_guildhall");
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(title())}));
    window_ = add<Node>({.at = {size.w / 2, (size.h - PublicPanel::HEIGHT) / 2},
                         .anchor = {.5f, .5f},
                         .scale = std::min(1.f, size.w / (TABS + WINDOW.w + 8))},
                        Size{TABS + WINDOW.w, WINDOW.h});
    auto frame = kit::panel(*window_, {.at = {TABS + WINDOW.w / 2, WINDOW.h / 2}, .z = 1}, WINDOW);
    content_ = frame->add<Node>({.at = {30, 30}, .anchor = {0, 0}}, HallPage::PAGE);
    showTopBar();
    listenToEvents();
    requestNowAndAfterReconnect(*this, [] { app.GuildModel->GuildHallInfoReq(); });
    // Both last until the hall closes.
    app.chatModel->setPlayerInfoFlag(true); // lets all models get members' cards; so far only the chat's uses them
    app.roleModel->registerSocketNotify(proto::MSG_GUILD_INFO); // the server reports the guild's changes
}

void GuildHallView::listenToEvents()
{
    listen(app.events, GUILD_HALL_INFO_RES, &GuildHallView::buildTabs);
    // GUILD_INFO_CHANGED brings news from the server. `updateGuild` puts it into the model, which then dispatches
    // GUILD_INFO_CHANGE.
    listen(app.events, GUILD_INFO_CHANGED, updateGuild);
    listen(app.events, GUILD_INFO_CHANGE, [this] {
        updateTopBar();
        if (!tabs_.empty() && app.roleModel->isInGuild())
            buildTabs(); // another job may have other pages
    });
    listen(app.events, BUY_BADGE_SUCCESS, [this](int64_t) { updateTopBar(); });
    listen(app.events, RED_POINT_CHANGED, &GuildHallView::showDots);
    listen(app.events, UPDATE_AFTER_GUILD_DONATE, &GuildHallView::onDonated);
    listen(app.events, UPDATE_AFTER_GET_DONATE_PRO_BOX, &GuildHallView::onBox);
    listen(app.events, OPEN_GUILD_DONATE_BOX_PANEL, [this](int box) {
        if (!std::exchange(isBoxOpen_, true))
            vz::make<DonateBoxAwardPanel>(box)->open(this);
    });
    listen(app.events, CLOSE_GUILD_DONATE_BOX_PANEL, [this] { isBoxOpen_ = false; });
    listen(app.events, OPEN_SET_COME_GUILD_LEVEL_LIMIT_DIALOG, [](const JoinSettings& settings) {
        vz::make<GuildLevelLimitedDialog>(text(TEXT_SETTINGS), settings)->open();
    });
    listen(app.events, OPEN_GUILD_BADGE_PANEL, [this] {
        window_->run(vz::fadeOut(.15f)); // makes room for the badges
        vz::make<BadgePanel>()->open(this).setClosedCall([this] { window_->run(vz::fadeIn(.15f)); });
    });
    listen(app.events, EXIT_GUILD_RES, &GuildHallView::exitGuild);
    listen(app.events, GUILD_NOTICE_PANEL_CHANGE_ANNOUNCEMENT, [] { vz::make<ChangeNoticePanel>()->open(); });
    listen(app.events, GUILD_NOTICE_PANEL_MASS_MAIL, [] { vz::make<MassMailDialog>()->open(); });
}

void GuildHallView::left()
{
    app.chatModel->setPlayerInfoFlag(false); // only the chat's model gets players' cards again
    app.roleModel->unRegisterSocketNotify(proto::MSG_GUILD_INFO);
    BaseView::left();
}

// --- the guild

void GuildHallView::showTopBar()
{
    constexpr Size BAR{884, 84};
    auto bar = kit::card(*window_, {.at = {TABS + WINDOW.w / 2, WINDOW.h - 70}, .z = 2}, BAR);
    auto badge = bar->add<vz::Button>({.at = {50, BAR.h / 2}}, vz::Button::Options{.picture = "", .size = {72, 72}});
    badge->onClick = [] { app.GuildModel->GuildBadgeBuyInfoReq(); };
    badge_ = badge->face()->add<vz::Sprite>({.at = badge->center()}, "image/configImage/badgeIcon/1.png");
    badge_->size = {72, 72};
    name_ = kit::label(*bar, {.at = {98, 58}, .anchor = {0, .5f}}, "", style::PAPER.sized(24));
    facts_ =
        kit::label(*bar, {.at = {98, 26}, .anchor = {0, .5f}}, "", style::PAPER.sized(17).colored(style::INK_LABEL));
    experience_ = kit::bar(*bar, {.at = {430, 58}}, kit::Bar::Experience, {200, 18});
    // Badges make room for more members.
    kit::plus(*bar, {.at = {560, BAR.h / 2}}, 40, [] { app.GuildModel->GuildBadgeBuyInfoReq(); });
    kit::button(
        *bar, {.at = {668, BAR.h / 2}}, text(WORD_RANKING), kit::ButtonKind::Small,
        [] {
            vz::make<rankings::RankingDialog>(rankings::RankingDialog::Options{.tabs = {RankingModel::guilds()}})
                ->open();
        },
        116);
    kit::button(
        *bar, {.at = {798, BAR.h / 2}}, text(WORD_ANNOUNCEMENT), kit::ButtonKind::Small,
        [this] { vz::make<GuildNoticePanel>()->open(this); }, 116);
    updateTopBar();
}

void GuildHallView::updateTopBar()
{
    auto guild = app.GuildModel->getGuildInfo();
    auto level = guild ? GuildModel::getLevelInfoByLevel(guild->info.level()) : nullptr;
    if (!level)
        return;
    constexpr int64_t MEMBERS_IF_UNKNOWN = 1, MAXIMUM_IF_UNKNOWN = 25;
    auto& info = guild->info;
    if (auto badge = app.configUtils->getGuildBadgeConfig(info.badge()))
        badge_->show(fmt::format("image/configImage/badgeIcon/{}.png", badge->icon()));
    badge_->size = {72, 72};
    name_->setText(info.name());
    name_->shrinkTo(220, 14);
    facts_->setText(fmt::format("{}{}　{}{}/{}　{}{}/{}", text(WORD_LEVEL_IS), info.level(), text(TEXT_EXPERIENCE),
                                info.exp(), level->exp(), text(TEXT_MEMBER_COUNT),
                                info.has_member_count() ? info.member_count() : MEMBERS_IF_UNKNOWN,
                                info.has_member_max() ? info.member_max() : MAXIMUM_IF_UNKNOWN));
    experience_->setPercent(level->exp() ? 100 * static_cast<float>(info.exp()) / static_cast<float>(level->exp()) : 0);
}

// --- pages

int64_t GuildHallView::title() const
{
    return WORD_GUILD;
}

std::vector<GuildHallView::Page> GuildHallView::pages()
{
    std::vector<Page> pages{{TEXT_DONATE, shows<DonationPanel>(), "guild_donate"},
                            {.title = WORD_GUILD_MEMBERS, .open = shows<MemberListPanel>(), .hasExit = true}};
    if (app.GuildModel->may(MAY_APPROVE))
        pages.push_back({WORD_GUILD_APPROVAL, shows<GuildApprovePanel>(), "red_guild_apply"});
    pages.push_back({WORD_GUILD_LOG, shows<GuildLogPanel>()});
    return pages;
}

std::vector<int64_t> GuildHallView::resources(const Page& page) const
{
    return page.title == TEXT_DONATE ? std::vector<int64_t>{ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}
                                     : std::vector<int64_t>{};
}

void GuildHallView::buildTabs()
{
    auto newPages = pages();
    if (std::ranges::equal(newPages, pages_, {}, &Page::title, &Page::title))
        return; // the player has the right to see the same pages as before
    int64_t openTitle = openPage_ ? pages_[*openPage_].title : 0;
    for (auto tab : tabs_)
        tab->remove();
    if (exit_)
        exit_->remove();
    tabs_.clear();
    dots_.clear();
    openPage_.reset();
    pages_ = std::move(newPages);
    float y = WINDOW.h - 60;
    for (size_t page = 0; page < pages_.size(); page++) {
        auto tab = window_->add({.at = {TABS / 2 + 4, y}}, kit::sideTab(text(pages_[page].title), TABS + 8));
        tab->onClick = [this, page] { choose(page); };
        tabs_.push_back(tab);
        dots_.push_back(kit::dot(*tab));
        dots_.back()->position.x -= 14; // keep clear of the window's frame
        y -= 76;
    }
    exit_ = kit::button(
        *window_, {.at = {TABS / 2, 44}}, text(WORD_LEAVE_GUILD), kit::ButtonKind::Small, [] { askToLeave(); },
        TABS - 20);
    auto same = std::ranges::find(pages_, openTitle, &Page::title); // the open page stays open, if it still exists
    choose(same == pages_.end() ? 0 : static_cast<size_t>(same - pages_.begin()));
    showDots();
}

void GuildHallView::showDots()
{
    for (size_t page = 0; page < dots_.size(); page++)
        dots_[page]->visible = pages_[page].dot && app.roleModel->redDot(pages_[page].dot) > 0;
}

/// Opens the page that was open when the screen was left. By now the player may have lost the right to see it.
void GuildHallView::restore(int64_t page)
{
    if (page < std::ssize(pages_))
        choose(static_cast<size_t>(page));
}

void GuildHallView::choose(size_t page)
{
    if (openPage_ == page)
        return;
    openPage_ = page;
    for (size_t place = 0; place < tabs_.size(); place++)
        kit::styleTab(*tabs_[place], place == page);
    content_->removeChildren();
    exit_->visible = pages_[page].hasExit;
    header_->changeResGroup(resources(pages_[page]));
    if (pages_[page].open)
        pages_[page].open();
}

void GuildHallView::show(const vz::Ptr<HallPage>& page)
{
    content_->removeChildren();
    content_->add({.anchor = {0, 0}}, page);
}

// --- donations

/// Shows what the player has got, then what the guild has gained.
void GuildHallView::onDonated(const Donated& donated)
{
    showGained(prizesOf(donated.data));
    std::vector<GainedPrize> gains;
    if (auto row = GuildModel::getDonateInfoByClass(donated.donateClass))
        for (auto [name, value] :
             {std::pair(WORD_GUILD_EXPERIENCE, row->guild_exp()), std::pair(WORD_GUILD_MONEY, row->guild_money()),
              std::pair(int64_t{TEXT_PROGRESS}, row->donate_progress())})
            gains.push_back({.name = text(name), .value = fmt::format("+{}", value), .valueShines = true});
    app.events.dispatch(PRIZES_GAINED, gains);
    app.GuildModel->setGuildMoney(donated.data.guild_money());
    app.GuildModel->setGuildInfo([&](GuildModel::Guild& guild) {
        guild.info.set_donate_progress(donated.data.contri_progress());
        guild.info.set_level(donated.data.guild_level());
        guild.info.set_exp(donated.data.guild_exp());
        guild.info.set_donate_class(donated.data.donate_class());
    });
}

void GuildHallView::onBox(const DonationBox& box)
{
    showGained(prizesOf(box.data));
    app.GuildModel->setGuildInfo([&](GuildModel::Guild& guild) {
        for (auto& stat : *guild.info.mutable_progress_award_stats())
            if (stat.idx() == box.idx)
                stat.set_is_got(true);
    });
}

// --- leaving

void GuildHallView::askToLeave()
{
    auto question = text(TEXT_ASK_EXIT);
    auto guild = app.GuildModel->getGuildInfo();
    if (guild && guild->info.job() == LEADER)
        question = text(guild->info.member_count() > 1 ? TEXT_OTHER_LEADS : TEXT_GUILD_ENDS) + "\n" + question;
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.titleTxt = text(WORD_LEAVE_GUILD),
                                                  .alertTxt = question,
                                                  .okFun = [] { app.GuildModel->ExitGuildReq(); }})
        ->open();
}

/// Removes the hall and the guild's town, so that going back doesn't lead to them. If another screen is on top, it
/// stays.
void GuildHallView::exitGuild()
{
    bool isOnTop = app.scene->getTopView() == this;
    if (auto courtyard = app.scene->getView(GUILD_VIEW.name))
        app.scene->pop(*courtyard);
    pop();
    if (isOnTop)
        app.scene->pushView(NO_GUILD_VIEW);
}

}
