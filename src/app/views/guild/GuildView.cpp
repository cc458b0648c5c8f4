#include "app/views/guild/GuildView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/guild.h"
#include "app/manager/screens/guild.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/views/common/SimpleChatPanel.h"
#include "app/views/guild/GuildDoor.h"
#include "app/views/guild/NoguildView.h"
#include "app/views/home/Town.h"
#include "message/login.pb.h"
#include "vz/Audio.h"

static const vz::RegisterScreen<guild::GuildView> registration{GUILD_VIEW};
static const GuildDoor door{FUNCTION_SOCIATY, GUILD_VIEW};

namespace guild {

using vz::Size;
using vz::Vec2;

namespace {

constexpr int64_t TEXT_MEMBERS = 91200106;

constexpr Size TOWN{2272, 768};
constexpr int64_t BOUNTY_STEP = 20870; // step of the tutorial

}

void GuildView::build()
{
    showTown();
    header_ = attach(
        vz::make<PublicPanel>(PublicPanel::Options{.pageName = app.role().getRoleStats().guild_name(),
                                                   .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_GUILD_TOKEN},
                                                   .hideBg = true}));
    showGuild();
    float chatWidth = size.w * 250 / 960 + 100; // wider on wide screens
    add<SimpleChatPanel>({.at = {8, 8}, .anchor = {0, 0}, .z = 100}, Size{chatWidth, 58})
        ->setShowChannel({}); // those that the player has chosen
    showArrows();
    listen(app.events, GUILD_INFO_CHANGE, [this] {
        updateGuild();
        enterGuild(); // shows the guild's notice, but only once
    });
    listen(app.events, RED_POINT_CHANGED, [this] {
        for (auto& [entry, keeper] : keepers_)
            keeper->showDot();
    });
    changeMusicWithTimeOfDay();
    app.GuildModel->EnterGuildReq();
}

/// Day and night have music of their own: begins the other one when the time comes.
void GuildView::changeMusicWithTimeOfDay()
{
    every(1, [this, before = home::Town::getBgType()]() mutable {
        auto now = home::Town::getBgType();
        bool hasChanged = now != before;
        before = now;
        if (hasChanged && hasFocus_)
            playGuildMusic();
    });
}

// --- the town

void GuildView::showTown()
{
    town_ = add<vz::ScrollView>({.anchor = {0, 0}}, size, vz::ScrollView::Way::Sideways);
    town_->bounces = false;
    town_->setContentSize({TOWN.w, size.h});
    town_->content()->add<vz::Sprite>({.at = {TOWN.w / 2, size.h / 2}}, "ui/stage_guild")->size = {
        TOWN.w, std::max(TOWN.h, size.h)};
    town_->setOffset((TOWN.w - size.w) / 2);
    showKeepers();
    town_->onScroll = [this] {
        if (arrows_)
            arrows_->remove();
    };
    town_->onRest = [this] { scrollEndCall(); }; // other NPCs are in view now, and may speak
}

void GuildView::showKeepers()
{
    constexpr double SILENCE = 2; // seconds until the NPCs begin to talk
    auto& guide = *app.guideModel;
    for (auto& row : app.configUtils->getTable<table::GuildNpcInfo>()) {
        // Some NPCs only stand around. The others each belong to a feature.
        bool hasFeature = row.fuc() != 0, isPartOfGame = Door::has(row.fuc());
        if (hasFeature && !isPartOfGame)
            continue;
        Vec2 feet{static_cast<float>(row.npc_pos_x()), static_cast<float>(row.npc_pos_y()) + (size.h - TOWN.h) / 2};
        auto keeper = town_->content()->add<GuildNpcItem>(
            {.at = feet, .anchor = {.5f, 0}, .z = static_cast<int>(row.z_order())}, row);
        keepers_[row.entry()] = keeper;
        if (row.fuc() == FUNCTION_BOUNTY) // the tutorial points at this NPC
            guide.setCheckPoint(BOUNTY_STEP, keeper->npcRole, FUNCTION_SOCIATY);
    }
    guide.check(BOUNTY_STEP); // does so now if that step is due
    delay(SILENCE, [this] {
        scrollEndCall(); // decides who speaks
        nextSpeaker();
    });
}

GuildNpcItem* GuildView::keeper(int64_t entry) const
{
    auto found = keepers_.find(entry);
    return found == keepers_.end() ? nullptr : found->second;
}

// --- the guild

void GuildView::showGuild()
{
    constexpr Size CARD{246, 88};
    auto card = add<vz::NinePatch>({.at = {8, size.h - 68}, .anchor = {0, 1}, .z = 90}, "ui/row_list_blue", CARD);
    card->opacity = .9f;
    card->add<vz::Sprite>({.at = {43, CARD.h / 2}}, "ui/func_guild")->size = {66, 66};
    level_ = kit::label(*card, {.at = {84, 64}, .anchor = {0, .5f}}, "", style::LABEL.sized(19));
    experience_ = kit::bar(*card, {.at = {158, 42}}, kit::Bar::Experience, {148, 16});
    members_ = kit::label(*card, {.at = {84, 19}, .anchor = {0, .5f}}, "",
                          style::LABEL.sized(16).colored(vz::Color(0xb9c8ff)));
    updateGuild();
}

void GuildView::updateGuild()
{
    auto guild = app.GuildModel->getGuildInfo();
    if (!guild)
        return;
    auto level = GuildModel::getLevelInfoByLevel(guild->info.level());
    level_->setText(fmt::format("{} Lv.{}", text(WORD_GUILD), guild->info.level()));
    members_->setText(text(TEXT_MEMBERS, {guild->info.member_count(), guild->info.member_max()}));
    experience_->setPercent(
        level && level->exp() ? 100 * static_cast<float>(guild->info.exp()) / static_cast<float>(level->exp()) : 0);
}

/// When the guild's data has arrived for the first time, its notice slides in.
void GuildView::enterGuild()
{
    constexpr Size BOARD{520, 110};
    constexpr float SLIDE = .5f, STAYS = 3;
    auto guild = app.GuildModel->getGuildInfo();
    if (!guild || guild->info.notice().empty() || std::exchange(hasShownNotice_, true))
        return;
    auto board = add<vz::NinePatch>({.at = {size.w / 2, size.h + 400}, .anchor = {.5f, 1}, .z = 600}, "ui/card", BOARD);
    kit::label(*board, {.at = board->center()}, guild->info.notice(),
               style::PAPER.sized(21).aligned(vz::Align::Center).wrapped(BOARD.w - 60));
    Vec2 shown{size.w / 2, size.h - 70};
    board->run(vz::seq(vz::moveTo(shown, SLIDE, vz::Ease::BounceOut), vz::wait(STAYS - SLIDE),
                       vz::moveTo(shown + Vec2{0, 400}, SLIDE), vz::removeSelf()));
    board_ = board;
}

void GuildView::showArrows()
{
    constexpr float WAY = 30, SECONDS = 1, STAYS = 4;
    auto hint = add<Node>({.anchor = {0, 0}, .z = 100}, size);
    for (float side : {-1.f, 1.f}) {
        auto arrow = hint->add<vz::Sprite>({.at = {size.w / 2 + side * (size.w / 2 - 60), size.h / 2}}, "ui/arrow");
        arrow->scale = {side, 1};
        arrow->opacity = .2f;
        arrow->run(vz::forever(vz::seq(vz::spawn(vz::moveBy({side * WAY, 0}, SECONDS), vz::fadeTo(.9f, SECONDS)),
                                       vz::spawn(vz::moveBy({-side * WAY, 0}, SECONDS), vz::fadeTo(.2f, SECONDS)))));
    }
    hint->run(vz::seq(vz::wait(STAYS), vz::fadeOut(1), vz::removeSelf()));
    arrows_ = hint;
}

// --- coming and going

void GuildView::onFocus()
{
    FixedRateView::onFocus();
    hasFocus_ = true;
    playGuildMusic();
    header_->showEnterAction();
}

double GuildView::onLoseFocus()
{
    hasFocus_ = false;
    return FixedRateView::onLoseFocus();
}

void GuildView::left()
{
    app.guideModel->unsetCheckPoint(FUNCTION_SOCIATY);
    FixedRateView::left();
}

}
