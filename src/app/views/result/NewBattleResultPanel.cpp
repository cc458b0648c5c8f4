#include "app/views/result/NewBattleResultPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/fight.h"
#include "app/manager/events/teamfight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/profile.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/result/StatisticsPanel.h"
#include "app/views/result/sharing.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/stages.pb.h"
#include "vz/Stage.h"
#include "vz/ranges.h"

namespace result {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size CONTENT{600, 640};
constexpr float MIDDLE = CONTENT.w / 2;
constexpr float STEP = .1f, FADE = .3f;

enum Text : int64_t {
    TEXT_REPORT = 1051,
    TEXT_SHARE = 2609,
    TEXT_AGAIN = 2610,
    TEXT_REWARDS = 2612,
    TEXT_ADVICE = 2614,
    TEXT_NO_PRIZES = 2615,
    TEXT_POINTS_WON = 2616,
    TEXT_DAMAGE_DONE = 2617,
    TEXT_OPENING = 2620, // brackets
    TEXT_CLOSING = 2621,
    TEXT_MOST = 2640,
    TEXT_POWER_HELP = 2670,
    TEXT_SHARE_OF_DAMAGE = 2674,
    TEXT_DAMAGE = 2728,
    TEXT_CONTINUE = 48228,
    TEXT_STATISTICS = 48239,
    TEXT_LEVEL = 91100491,
};

}

NewBattleResultPanel::NewBattleResultPanel(FightEnd end)
    : Node(vz::Stage::get().size), end_(std::move(end)), extra_(vz::readJson(end_.param->resultExtraData)),
      page_(Page::of(end_.fightType))
{
    touchable = true;
    if (extra_.is_null())
        extra_ = vz::Json::object();
}

static std::map<int64_t, const Page*>& pages()
{
    static std::map<int64_t, const Page*> all;
    return all;
}

Page::Page(int fightType, Show show, When when, Room room) : show(show), when(when), room(room)
{
    pages()[fightType] = this;
}

const Page* Page::of(int64_t fightType)
{
    auto known = pages().find(fightType);
    return known == pages().end() ? nullptr : known->second;
}

const FightTraits& NewBattleResultPanel::traits() const
{
    return FightKind::of(end_.fightType).traits;
}

void NewBattleResultPanel::build()
{
    add<vz::Shade>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x0c0a28, isWide() ? 190 : isSpecial() ? 170 : 130));
    // The field stays in sight beside it.
    float x = isSpecial() || isWide() ? size.w / 2 : end_.isWin() ? size.w - MIDDLE + 14 : MIDDLE - 14;
    content_ = add<Node>({.at = {x, size.h / 2}, .anchor = {.5f, .5f}}, CONTENT);
    vz::playButtonSound(isSpecial()    ? UI_EFFECT_MUSIC::FINISH
                        : end_.isWin() ? UI_EFFECT_MUSIC::VICTORY
                                       : UI_EFFECT_MUSIC::FAILURE);
    createTitle();
    createContent();
    createButtons();
    delay(STEP * static_cast<float>(parts_) + FADE, [this] {
        if (onShown)
            onShown();
    });
}

void NewBattleResultPanel::fadeIn(vz::Node& part, std::function<void()> then)
{
    part.opacity = 0;
    part.run(
        vz::seq(vz::wait(STEP * static_cast<float>(parts_++)), vz::fadeIn(FADE), vz::call([then = std::move(then)] {
                    if (then)
                        then();
                })));
}

void NewBattleResultPanel::createTitle()
{
    if (end_.isWin() || isSpecial()) {
        auto rays = content_->add<vz::Sprite>({.at = {MIDDLE, 500}, .z = -1, .scale = 2.6f}, "ui/fx_rays");
        rays->blend = vz::Blend::Add;
        rays->opacity = .2f;
        rays->run(vz::forever(vz::rotateBy(360, 40)));
    }
    auto title =
        content_->add<vz::Sprite>({.at = {MIDDLE, 562}}, isSpecial()    ? "image/common/other/battle_over_new.png"
                                                         : end_.isWin() ? "image/common/other/battle_success_new.png"
                                                                        : "image/battleResult/result_top_bg_fail.png");
    title->add<vz::Sprite>({.at = title->center() + Vec2{0, 4}}, isSpecial()    ? "word/over"
                                                                 : end_.isWin() ? "word/victory"
                                                                                : "word/defeat");
    title->scale = {0, 0};
    title->run(vz::scaleTo(1, .5f, vz::Ease::BackOut));
    parts_ = 4;
}

void NewBattleResultPanel::createContent()
{
    if (isSpecial()) {
        createSpecialUI();
        rewards(end_.prizes);
    } else if (page_ && (end_.isWin() || page_->when == Page::WonOrLost)) {
        page_->show(*this);
    } else if (end_.isWin()) {
        constexpr int PAYING[] = {FIGHT_TYPE_TEMPLE, FIGHT_TYPE_PK, FIGHT_TYPE_DUNGEON, FIGHT_TYPE_TOWER,
                                  FIGHT_TYPE_HALVANE_ONE_TURN};
        if (!end_.prizes.empty() || vz::contains(PAYING, end_.fightType)) // others needn't say that there is nothing
            rewards(end_.prizes, true);
    } else {
        createFailUI();
    }
}

// --- the buttons

bool NewBattleResultPanel::isStoryStage() const
{
    return app.configUtils->getStoryStageInfoConfigByEntry(end_.param->stage_entry);
}

bool NewBattleResultPanel::canShare() const
{
    return traits().notice && !end_.param->isShare && end_.isWin() &&
           std::ranges::any_of(end_.fightResults, [](auto& result) { return !result.reporter_id().empty(); });
}

std::vector<NewBattleResultPanel::Option> NewBattleResultPanel::options()
{
    constexpr int64_t STATISTICS_FROM = 9;
    std::vector<Option> row;
    if (canShare())
        row.push_back({TEXT_SHARE, [this] { share(); }});
    if (end_.team)
        row.push_back({TEXT_REPORT, end_.team->report});
    row.push_back({TEXT_AGAIN, [this] { replay(); }});
    if (!end_.team && !isStoryStage() && app.role().getRoleLevel() >= STATISTICS_FROM)
        row.push_back({TEXT_STATISTICS, [this] { vz::make<StatisticsPanel>(end_)->open(this); }});
    return row;
}

void NewBattleResultPanel::createButtons()
{
    auto row = options();
    constexpr float WIDTH = 146;
    float x = MIDDLE - WIDTH * static_cast<float>(row.size() - 1) / 2;
    for (auto& [title, click] : row) {
        staged(kit::button(*content_, {.at = {x, 160}}, text(title), kit::ButtonKind::Small, click));
        x += WIDTH;
    }
    auto leave = staged(
        kit::button(*content_, {.at = {MIDDLE, 76}}, text(TEXT_CONTINUE), kit::ButtonKind::Yellow, end_.leave, 214));
    onBackKey(*leave, [leave] { leave->click(); });
}

void NewBattleResultPanel::share()
{
    auto& title = end_.param->title;
    shareFight(end_, traits().notice, title.empty() ? end_.names[1] : title);
}

void NewBattleResultPanel::replay()
{
    if (end_.team) {
        if (end_.team->replay)
            end_.team->replay();
        return;
    }
    auto& param = *end_.param;
    param.isReplay = true;
    if (end_.isReporter)
        return app.scene->openView(BATTLE_VIEW, std::make_shared<FightParam>(param));
    std::vector<std::string> reports;
    for (auto& result : end_.fightResults)
        reports.push_back(result.reporter_id());
    if (std::ranges::any_of(reports, [](auto& id) { return !id.empty(); }))
        app.role().reportFight(reports, param.stage_entry, param);
    else
        app.role().replayFight(end_.fightResults, param);
}

// --- what each kind of fight tells

void NewBattleResultPanel::caption(int64_t textId, float y)
{
    auto plate = staged(content_->add<vz::NinePatch>({.at = {MIDDLE, y}}, "ui/name", Size{230, 38}));
    kit::label(*plate, {.at = plate->center()}, text(textId), style::LABEL.sized(20));
    plate->gray = !end_.isWin() && !isSpecial();
}

void NewBattleResultPanel::growth(const Need& need)
{
    if (has("old_level"))
        level(shown("old_level"), shown("old_exp"), shown("add_xp"), need, 346);
}

void NewBattleResultPanel::level(int64_t old, int64_t oldExp, int64_t gain, const Need& need, float y)
{
    constexpr float EMPTY = 5; // a new level isn't quite empty
    auto valueOf = [&](int64_t level, int64_t exp, bool isEnd) {
        int64_t whole = need(level);
        float part = whole > 0 ? static_cast<float>(exp) / static_cast<float>(whole) : 0;
        bool isMost = isEnd && level >= app.configUtils->getPlayerMaxLevel();
        return static_cast<float>(level) * 100 + (isMost ? 100 * part : EMPTY + (100 - EMPTY) * part);
    };
    int64_t level = old, exp = oldExp + gain;
    while (gain > 0 && need(level) > 0 && exp >= need(level))
        exp -= need(level++);

    float from = valueOf(old, oldExp, false), to = valueOf(level, exp, true);
    auto base = static_cast<float>(old) * 100;
    auto row = content_->add<Node>({.at = {MIDDLE, y}});
    auto name = [](int64_t level) { return text(TEXT_LEVEL) + std::to_string(level); };
    auto label = kit::label(*row, {.at = {-148, 0}, .anchor = {1, .5f}}, name(old), style::LABEL.sized(21));
    auto bar = kit::bar(*row, {}, kit::Bar::Experience, {276, 22});
    bool isMost = old >= app.configUtils->getPlayerMaxLevel();
    bar->setPercent(isMost ? 0 : from - base);
    if (isMost)
        kit::label(*row, {.z = 2}, text(TEXT_MOST), style::LABEL.sized(16));
    auto gained =
        kit::label(*row, {.at = {148, 0}, .anchor = {0, .5f}}, "", style::LABEL.sized(21).colored(colors::GREEN4));
    staged(row, [=] {
        if (gain == 0 || isMost)
            return;
        float seconds = (to - from) / 100;
        bar->runLaps(from - base, to - base, 100, [label, name, old](int lap) { label->setText(name(old + lap)); });
        auto count = vz::tween(std::max(.1f, seconds - .1f), [gained, gain](Node&, float part) {
            gained->setText(fmt::format("+{:.0f}", static_cast<float>(gain) * part));
        });
        gained->run(vz::seq(std::move(count), vz::fadeOut(1)));
    });
}

void NewBattleResultPanel::rewards(const Prizes& given, bool isHigher)
{
    constexpr float SHOWN = 5;
    constexpr int64_t EXTRA = 2;
    constexpr float WIDTH = 94, SIDE = 84;
    float y = isHigher ? 330 : 262;
    if (isHigher)
        caption(TEXT_REWARDS, y + 84);
    auto band = staged(content_->add<vz::NinePatch>({.at = {MIDDLE, y}}, "ui/ribbon_toast", Size{520, 118}));
    if (given.empty()) {
        kit::label(*band, {.at = band->center()}, text(TEXT_NO_PRIZES), style::LABEL);
        return;
    }
    // What came on top stands first; the rest is shown once of each kind.
    Prizes extra, usual;
    for (auto& prize : given)
        if (prize.extra() == EXTRA)
            extra.insert(extra.begin(), prize);
        else
            usual.push_back(prize);
    auto prizes = RoleBase::merged(extra);
    std::ranges::move(RoleBase::merged(usual), std::back_inserter(prizes));
    auto count = static_cast<float>(prizes.size());
    Size view{std::min(count, SHOWN) * WIDTH, SIDE + 8};
    auto row =
        band->add<vz::ScrollView>({.at = band->center(), .anchor = {.5f, .5f}}, view, vz::ScrollView::Way::Sideways);
    row->setContentSize({count * WIDTH, view.h});
    float x = WIDTH / 2;
    for (auto& prize : prizes)
        row->content()->add({.at = {std::exchange(x, x + WIDTH), view.h / 2}, .anchor = {.5f, .5f}},
                            itemOf(prize, SIDE));
}

void NewBattleResultPanel::valueRow(float y, int64_t value, const std::string& gain, int64_t change)
{
    constexpr float COUNTS = .5f;
    auto row = content_->add<Node>({.at = {MIDDLE, y}});
    row->add<vz::NinePatch>({.z = -1}, "ui/name", Size{300, 42}); // somebody may stand behind it
    auto number = kit::label(*row, {.anchor = {0, .5f}}, std::to_string(value), style::LABEL.sized(28));
    auto more = kit::label(*row, {.anchor = {0, .5f}}, text(TEXT_OPENING) + gain + text(TEXT_CLOSING),
                           style::LABEL.sized(21).colored(colors::GREEN4));
    float width = number->size.w + 12 + more->size.w;
    number->position.x = -width / 2;
    more->position.x = number->size.w + 12 - width / 2;
    auto count = [number, value, change](Node&, float part) {
        number->setText(std::to_string(value - std::llround(static_cast<float>(change) * (1 - part))));
    };
    staged(row, [number, change, count] {
        if (change)
            number->run(vz::tween(COUNTS, count));
    });
}

void NewBattleResultPanel::createSpecialUI()
{
    double damage = 0;
    for (auto& result : end_.fightResults) {
        for (auto& unit : result.attacker_stats())
            damage += unit.damage();
        damage += result.attacker_team_stats().damage();
    }
    auto counts = [this](float y, const std::string& before, double number, const vz::TextStyle& look) {
        auto label = kit::label(*content_, {.at = {MIDDLE, y}}, before + "0", look);
        staged(label, [label, before, number] {
            label->run(vz::tween(.5f, [label, before, number](Node&, float part) {
                label->setText(fmt::format("{}{:.0f}", before, std::floor(number * part)));
            }));
        });
    };
    if (end_.param->points) {
        counts(430, text(TEXT_POINTS_WON), static_cast<double>(*end_.param->points), style::LABEL.sized(23));
        counts(392, text(TEXT_DAMAGE_DONE), damage, style::LABEL.sized(23));
        return;
    }
    caption(TEXT_DAMAGE, 440);
    counts(396, "", damage, style::TITLE.sized(32).colored(colors::GOLD));
    if (int64_t share = shown("damage_per"); share > 0)
        staged(kit::label(*content_, {.at = {MIDDLE, 356}},
                          text(TEXT_SHARE_OF_DAMAGE, {fmt::format("{:g}", static_cast<double>(share) / 100)}),
                          style::LABEL.colored(colors::GREEN4)));
}

/// How to come back stronger.
void NewBattleResultPanel::createFailUI()
{
    staged(kit::label(*content_, {.at = {MIDDLE, 430}}, text(TEXT_ADVICE), style::LABEL.sized(20)));
    auto tip = staged(
        content_->add<vz::Button>({.at = {MIDDLE, 316}}, vz::Button::Options{.picture = "", .size = {180, 140}}));
    auto& face = *tip->face();
    auto frame = face.add<vz::Sprite>({.at = {90, 84}}, "image/common/border/quality_1.png");
    frame->size = {100, 100};
    constexpr float PULSE = .75f;
    kit::glow(*frame, frame->size)->run(vz::forever(vz::seq(vz::fadeTo(.3f, PULSE), vz::fadeTo(1, PULSE))));
    auto function = app.configUtils->getFunctionByEntry(FUNCTION_CULTIVATE_HELP);
    auto icon = face.add<vz::Sprite>(
        {.at = {90, 84}}, fmt::format("image/configImage/functionIcon/{}.png", function ? function->icon() : 0));
    icon->size = {76, 76};
    kit::label(face, {.at = {90, 16}}, text(TEXT_POWER_HELP), style::LABEL.sized(19));
    tip->onClick = [] { app.scene->openPanel(POWER_HELP_PANEL); };
}

}
