#include "app/views/guild/GuildTechView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/guild.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/requestNowAndAfterReconnect.h"
#include "app/views/guild/GuildDoor.h"
#include "table/heroes.pb.h"
#include "vz/Text.h"

static const vz::RegisterScreen<guild::GuildTechView> registration{GUILD_TECH_VIEW};
static const GuildDoor door{FUNCTION_GUILD_TECH, GUILD_TECH_VIEW};

namespace guild {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 1243,
    TEXT_RULE_TITLE = 1246,
    TEXT_RULES = 1247,
    TEXT_LEARN = 48528,
    TEXT_RESEARCH = 48529,
    TEXT_NO_RIGHT = 48530,
    TEXT_LEVEL = 91200126,
    TEXT_NOT_RESEARCHED = 91200128,
    TEXT_GUILD_MONEY = 91200129,
    TEXT_NOW = 91200130,
    TEXT_NEXT = 91200131,
    TEXT_HIGHEST = 91200132,
    TEXT_NEEDS_GUILD = 91200134,
};

constexpr Size WINDOW{944, 540};

const msg::GuildTech* techOf(int64_t entry)
{
    auto guild = app.GuildModel->getGuildInfo();
    if (!guild)
        return nullptr;
    auto tech = std::ranges::find(guild->techs, entry, &msg::GuildTech::tech_entry);
    return tech == guild->techs.end() ? nullptr : &*tech;
}

void requestTechs()
{
    app.GuildModel->EnterGuildReq();    // for the guild's money
    app.GuildModel->GuildTechInfoReq(); // what the guild has researched
    app.GuildModel->getTechSerInfo();   // what the player has learned
}

bool mayResearch()
{
    return app.GuildModel->may(MAY_RESEARCH);
}

/// The gain as text; values below 1 are shares, written in percent.
std::string gain(const table::GuildTechInfo& row, int64_t level)
{
    double value = row.attr_value().empty() ? 0 : row.attr_value(0) * static_cast<double>(level);
    bool isShare = !row.attr_value().empty() && row.attr_value(0) < 1;
    return "+" + (isShare ? vz::numberText(value * 100) + "%" : vz::numberText(value));
}

}

// --- one technology

TechRender::TechRender(const table::GuildTechInfo& row, TechMode mode) : Node(CELL), row_(row), mode_(mode) {}

void TechRender::build()
{
    auto card = kit::card(*this, {.at = center()}, {CELL.w - 12, CELL.h});
    float middle = card->size.w / 2;
    card->add<vz::Sprite>({.at = {middle, CELL.h - 72}},
                          fmt::format("image/configImage/guildTechIcon/{}.png", row_.icon()))
        ->size = {88, 88};
    kit::label(*card, {.at = {middle, CELL.h - 138}}, text(row_.name()),
               style::PAPER.sized(22).aligned(vz::Align::Center));
    content_ = card->add<Node>({.anchor = {0, 0}}, card->size);
    refresh();
}

void TechRender::refresh()
{
    content_->removeChildren();
    auto tech = techOf(row_.entry());
    if (!tech)
        return;
    auto& levels = app.GuildModel->getTechInfo(); // that the player has learned
    auto known = levels.find(row_.entry());
    int64_t learned = known == levels.end() ? 0 : known->second;
    // Members learn what the guild has researched; the guild researches as far as its level allows.
    mode_ == TechMode::Learn ? showStep(learned, tech->limit())
                             : showStep(tech->limit(), canLimit_.value_or(tech->can_limit()));
}

void TechRender::updateCanLimit(int64_t canLimit)
{
    canLimit_ = canLimit;
    refresh();
}

/// Shows the present level and the next one. Up to level `limit` the next one can be bought; beyond that, a text says
/// what it still needs.
void TechRender::showStep(int64_t now, int64_t limit)
{
    float middle = content_->size.w / 2;
    auto centered = style::PAPER.aligned(vz::Align::Center);
    kit::label(*content_, {.at = {middle, 248}}, text(TEXT_LEVEL, {now, limit}),
               centered.sized(19).colored(style::INK_LABEL));
    kit::label(*content_, {.at = {middle, 212}}, text(TEXT_NOW) + " " + gain(row_, now), centered.sized(19));
    auto step = guildTechRow(row_.entry(), now + 1);
    if (!step) {
        kit::label(*content_, {.at = {middle, 60}}, text(TEXT_HIGHEST), centered.sized(20).colored(style::GAIN));
        return;
    }
    kit::label(*content_, {.at = {middle, 182}}, text(TEXT_NEXT) + " " + gain(row_, now + 1),
               centered.sized(19).colored(style::GAIN));
    if (now < limit)
        return showPurchase(*step);
    auto words =
        mode_ == TechMode::Learn ? text(TEXT_NOT_RESEARCHED) : text(TEXT_NEEDS_GUILD, {step->need_guild_level()});
    kit::label(*content_, {.at = {middle, 60}}, words,
               centered.colored(style::NOT_ENOUGH).wrapped(content_->size.w - 40));
}

/// Members learn for their own tokens; the guild researches for its money.
void TechRender::showPurchase(const table::GuildTechLevelup& step)
{
    float middle = content_->size.w / 2;
    auto centered = style::PAPER.aligned(vz::Align::Center);
    bool isLearning = mode_ == TechMode::Learn;
    int64_t item = isLearning ? ITEM_GUILD_TOKEN : ITEM_GUILD_MONEY;
    int64_t cost = isLearning ? step.cost_player_coin() : step.cost_guild_money();
    auto owned = [item] {
        return item == ITEM_GUILD_TOKEN ? app.role().getItemNum(item) : app.GuildModel->getGuildMoney();
    };
    auto picture = displayInfo(item).picture;
    auto amount = vz::formatThousands(cost);
    // A price in items changes its colour by itself, with what the player owns. The guild's money isn't his, so the
    // colour of such a price is set here.
    if (isLearning)
        kit::price(*content_, {.at = {middle, 118}}, picture, amount, centered.sized(20), kit::Cost{item, cost});
    else
        kit::price(*content_, {.at = {middle, 118}}, picture, amount, centered.sized(20), owned() >= cost);
    kit::button(
        *content_, {.at = {middle, 60}}, text(isLearning ? TEXT_LEARN : TEXT_RESEARCH), kit::ButtonKind::SmallYellow,
        [this, isLearning, item, cost, owned] {
            if (owned() < cost)
                return toast(text(WORD_NOT_ENOUGH, {displayInfo(item).name}));
            auto& model = *app.GuildModel;
            isLearning ? model.requestPlayerTechLevel(row_.entry()) : model.requestTechLevel(row_.entry());
        },
        150);
}

// --- the screen

void GuildTechView::build()
{
    showBg("ui/bg_research");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE), .resType = {ITEM_GUILD_TOKEN}}));
    listen(app.events, GUILD_INFO_TECH_RES, &GuildTechView::showGuild); // what the guild has researched
    listen(app.events, GET_GUILD_TECH_INFO_EVENT, [this] {              // what the player has learned
        hasOwnTechs_ = true;
        fill();
    });
    listen(app.events, UPDATE_AFTER_UP_PLAYER_TECH_LEVEL, &GuildTechView::refresh);
    listen(app.events, UPDATE_AFTER_UP_TECH_LEVEL, &GuildTechView::refresh);
    listen(app.events, UPDATE_FOR_TECH_UNLOCK_NOTIFY, [this](const msg::GuildTechUnlockNotify& notice) {
        auto cell = cells_.find(notice.tech_entry());
        if (mode_ == TechMode::Research && cell != cells_.end())
            cell->second->updateCanLimit(notice.can_limit()); // the guild can research further
    });
    // Learning raises all heroes at once: only show the rise of the total power.
    listen(app.events, SHOW_ABILITY_TIPS,
           [](const AbilityRise& rise) { return rise.playerFlag ? vz::Pass::On : vz::Pass::Stop; });
    listen(app.events, GUILD_INFO_CHANGE, &GuildTechView::refresh); // the guild's money and the player's rights
    requestNowAndAfterReconnect(*this, requestTechs);
    listen(app.events, GUILD_INFO_CHANGE_NOTIFY, [] { // another member has donated or researched something
        if (app.role().isInGuild())
            requestTechs();
    });
}

/// Builds the window when the guild's data arrives for the first time.
void GuildTechView::showGuild()
{
    constexpr float TABS = 150;
    if (window_)
        return fill();
    window_ = add<Node>({.at = {size.w / 2, (size.h - PublicPanel::HEIGHT) / 2},
                         .anchor = {.5f, .5f},
                         .scale = std::min(1.f, size.w / (TABS + WINDOW.w + 8))},
                        Size{TABS + WINDOW.w, WINDOW.h});
    auto tabs = window_->add<vz::TabGroup<TechMode>>(
        {.at = {4, WINDOW.h - 40}}, vz::TabGroup<TechMode>::Options{.column = true, .gap = 14}, [](TechMode mode, int) {
            return kit::sideTab(text(mode == TechMode::Learn ? TEXT_LEARN : TEXT_RESEARCH), TABS + 8);
        });
    auto frame = kit::panel(*window_, {.at = {TABS + WINDOW.w / 2, WINDOW.h / 2}, .z = 1}, WINDOW);
    list_ = frame->add<vz::ScrollView>({.at = {WINDOW.w / 2, 84}, .anchor = {.5f, 0}},
                                       Size{WINDOW.w - 56, TechRender::CELL.h}, vz::ScrollView::Way::Sideways);
    money_ = kit::label(*frame, {.at = {40, 50}, .anchor = {0, .5f}}, "", style::LABEL.sized(20));
    showMoney();
    rulesButton(*frame, {.at = {WINDOW.w - 56, 50}}, TEXT_RULE_TITLE, TEXT_RULES);

    tabs->onLook = kit::styleTab;
    tabs->beforeChange = [](TechMode mode) {
        bool may = mode == TechMode::Learn || mayResearch();
        if (!may)
            toast(TEXT_NO_RIGHT);
        return may;
    };
    tabs->onChange = [this](TechMode mode) { choose(mode); };
    tabs->fill({TechMode::Learn, TechMode::Research});
}

void GuildTechView::showMoney()
{
    if (!money_)
        return; // the guild's data hasn't arrived yet
    money_->visible = mayResearch();
    money_->setText(fmt::format("{} {}", text(TEXT_GUILD_MONEY), vz::formatThousands(app.GuildModel->getGuildMoney())));
}

void GuildTechView::choose(TechMode mode)
{
    mode_ = mode;
    fill();
}

void GuildTechView::fill()
{
    if (!window_ || !hasOwnTechs_)
        return; // the guild's techs or the player's haven't arrived yet
    auto& content = *list_->content();
    content.removeChildren();
    cells_.clear();
    float x = 0;
    for (auto& row : app.configUtils->getTable<table::GuildTechInfo>()) {
        if (!techOf(row.entry())) // a guild that is older than this technology doesn't have it
            continue;
        cells_[row.entry()] = content.add<TechRender>({.at = {x, 0}, .anchor = {0, 0}}, row, mode_);
        x += TechRender::CELL.w;
    }
    list_->setContentSize({std::max(list_->size.w, x), list_->size.h});
}

/// Refreshes all cells: after one was paid for, there may be too little for the others.
void GuildTechView::refresh()
{
    for (auto& [tech, cell] : cells_)
        cell->refresh();
    showMoney();
}

}
