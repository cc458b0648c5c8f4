#include "app/views/expedition/BotInfoPanel.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/expedition.h"
#include "app/views/common/Item.h"
#include "app/views/common/Role.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/countDown.h"
#include "app/views/common/heads.h"
#include "vz/Clock.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace expedition {

namespace {

enum Text : int64_t {
    TEXT_TITLE = 48255,
    TEXT_GRADE = 48256,
    TEXT_GO = 48257,
    TEXT_BASE = 48258,
    TEXT_POSSIBLE = 48259,
    TEXT_FOUND = 48260,
    TEXT_CHOOSE = 48262,
    TEXT_ONE_KEY = 48263,
    TEXT_PICK = 48271,
    TEXT_CLEAR = 48272,
    TEXT_RULES_BODY = 3002037,
    TEXT_VIP = 2496,
    TEXT_NOBODY = 8201,
    TEXT_ALL_AWAY = 8202,
    TEXT_HINT = 3002000,
    TEXT_BONUS = 3002001,
};

constexpr Size WINDOW{870, 572};
constexpr Size VIEW{508, 284};
constexpr float RIGHT = 557; // x of the column with prizes
constexpr float PRIZE = 66, PRIZE_STEP = 74;
constexpr int64_t NOBODY = 0;

/// Chooses the hero for a place: first those who are free, then those that the player doesn't have yet.
class BotSelect : public LayerDialog
{
public:
    /// `number` counts from the right, as in line-ups. `hero` keeps the place unless the player chooses another one, or
    /// nobody.
    BotSelect(int number, int64_t hero, std::vector<int64_t> taken, std::function<void(int64_t hero)> choose)
        : LayerDialog(vz::format(text(TEXT_PICK), number), {611, 505}), taken_(std::move(taken)),
          choose_(std::move(choose)), choice_(hero)
    {}
    void build() override
    {
        LayerDialog::build();
        constexpr Size CELL{126, 132};
        auto list = bg->add<vz::GridView<Candidate>>(
            {.at = {36, 104}, .anchor = {0, 0}},
            vz::GridOptions{.view = {540, 330}, .cell = CELL, .columns = 4, .gap = {5, 5}},
            [this](const Candidate& who, int) { return cellOf(who); });
        std::vector<Candidate> all;
        for (auto hero : BotModel::get().getSortedHeroList())
            if (std::ranges::find(taken_, hero->entry()) == taken_.end())
                all.push_back({.entry = hero->entry(), .grade = hero->grade(), .isOwned = true});
        for (auto& hero : app.roleModel->getNotOwnedHeroes())
            all.push_back({.entry = hero->entry(), .grade = 0, .isOwned = false});
        list->fill(all);
        kit::button(
            *bg, {.at = {205, 56}}, text(TEXT_CLEAR), kit::ButtonKind::Blue, [this] { confirm(NOBODY); }, 180);
        kit::button(
            *bg, {.at = {405, 56}}, text(WORD_ALL_RIGHT), kit::ButtonKind::Yellow, [this] { confirm(choice_); }, 180);
    }

private:
    struct Candidate
    {
        int64_t entry, grade;
        bool isOwned;
    };
    vz::Ptr<Node> cellOf(const Candidate& who)
    {
        auto cell = vz::make<Node>(Size{126, 132});
        auto icon = cell->add<HeroIcon>({.at = cell->center(), .anchor = {.5f, .5f}},
                                        HeroIcon::Data{.entry = who.entry}, 104.f);
        icon->gray = !who.isOwned;
        if (!who.isOwned) {
            icon->showHeroInfoTip();
            return cell;
        }
        kit::label(*cell, {.at = {63, 26}, .z = 2}, std::to_string(who.grade) + text(TEXT_GRADE),
                   style::LABEL.sized(17).colored(vz::Color(0xffe98a)));
        auto tick = cell->add<vz::Sprite>({.at = {100, 36}, .z = 3}, "ui/row_check_done");
        tick->visible = false;
        icon->onClick = [this, entry = who.entry, tick] {
            if (tick_)
                tick_->visible = false;
            bool isSame = choice_ == entry;
            choice_ = isSame ? NOBODY : entry;
            tick->visible = !isSame;
            tick_ = tick;
        };
        return cell;
    }
    void confirm(int64_t hero)
    {
        choose_(hero);
        close();
    }

    std::vector<int64_t> taken_;
    std::function<void(int64_t)> choose_;
    int64_t choice_;
    vz::Ref<Node> tick_;
};

}

std::string timeLeft(int64_t seconds)
{
    enum : int64_t { TEXT_HOURS = 48265, TEXT_MINUTES, TEXT_SECONDS };
    int64_t hours = seconds % vz::DAY / vz::HOUR, minutes = seconds % vz::HOUR / vz::MINUTE,
            rest = seconds % vz::MINUTE;
    return seconds >= vz::DAY      ? vz::format(text(WORD_DAYS_AND_TIME), seconds / vz::DAY, hours, minutes, rest)
           : seconds >= vz::HOUR   ? vz::format(text(TEXT_HOURS), hours, minutes, rest)
           : seconds >= vz::MINUTE ? vz::format(text(TEXT_MINUTES), minutes, rest)
           : seconds > 0           ? vz::format(text(TEXT_SECONDS), rest)
                                   : "";
}

BotInfoPanel::BotInfoPanel(const BotModel::Site& site)
    : LayerDialog(text(TEXT_TITLE), WINDOW), site_(site), picks_(static_cast<size_t>(site.hero_num()))
{}

BotModel::State BotInfoPanel::state() const
{
    return BotModel::get().expedition(site_.id()).state();
}

std::vector<int64_t> BotInfoPanel::chosen() const
{
    std::vector<int64_t> heroes;
    std::ranges::copy_if(picks_, std::back_inserter(heroes), [](int64_t hero) { return hero > 0; });
    return heroes;
}

void BotInfoPanel::build()
{
    LayerDialog::build();
    showView();
    prizes_ = bg->add<Node>({.anchor = {0, 0}}, WINDOW);
    slots_ = bg->add<Node>({.anchor = {0, 0}}, WINDOW);
    showFooter();
    rulesButton(*bg, {.at = {826, 508}, .z = 3}, WORD_RULES_OF_PLAY, TEXT_RULES_BODY);

    auto& model = BotModel::get();
    listen(model.events, BotModel::BOT_GET_DETAIL_INFO_CPL, [this] {
        auto& heroes = BotModel::get().expedition(site_.id()).heroes;
        if (state() != BotModel::State::Idle) // else the player is still choosing
            for (size_t i = 0; i < picks_.size(); i++)
                picks_[i] = i < heroes.size() ? heroes[i] : 0;
        refresh();
    });
    listen(model.events, BotModel::BOT_START_SUCCESS, &BotInfoPanel::refresh);
    listen(model.events, BotModel::BOT_GET_REWARD_CPL, &BotInfoPanel::refresh); // the same heroes can be sent again
    listen(model.events, BotModel::BOT_GET_INFO_CPL, &BotInfoPanel::refresh);   // after a reconnection
    model.getDetailInfo(site_.id());
    refresh();
    setGuideSteps();
}

/// Lets the tutorial point at the two buttons, one after the other. It begins when the player has seen the panel.
void BotInfoPanel::setGuideSteps()
{
    constexpr int64_t STEP_ALL = 31004, STEP_GO = 31005;
    constexpr double LOOKING = 1;
    after(LOOKING, [this] {
        app.guideModel->setCheckPoint(STEP_ALL, all_, FUNCTION_BOT);
        app.guideModel->check(STEP_ALL);
    });
    app.guideModel->setCheckPoint(STEP_GO, go_, FUNCTION_BOT); // which comes after it
}

void BotInfoPanel::showView()
{
    auto frame = bg->add<Node>({.at = {28, 248}, .anchor = {0, 0}}, VIEW);
    frame->clips = true;
    frame->add<vz::Sprite>({.at = frame->center()}, fmt::format("ui/expedition_view_{}", site_.icon()));
    view_ = frame->add<Node>({.anchor = {0, 0}, .z = 1}, VIEW);
    constexpr float EDGE = 4;
    constexpr vz::Color GOLD{0xf3b53c};
    for (float y : {248.f, 248 + VIEW.h})
        bg->add<vz::ColorRect>({.at = {28 + VIEW.w / 2, y}, .z = 1}, Size{VIEW.w + EDGE, EDGE}, GOLD);
    for (float x : {28.f, 28 + VIEW.w})
        bg->add<vz::ColorRect>({.at = {x, 248 + VIEW.h / 2}, .z = 1}, Size{EDGE, VIEW.h + EDGE}, GOLD);
    auto plate = bg->add<vz::NinePatch>({.at = {28 + VIEW.w / 2, 508}, .z = 2}, "ui/name", Size{230, 36});
    int64_t name = site_.entry(); // the number of a text
    kit::label(*plate, {.at = plate->center()}, text(name), style::TITLE.sized(23));
}

void BotInfoPanel::showFooter()
{
    kit::label(*bg, {.at = {106, 212}}, text(TEXT_CHOOSE), style::LABEL.sized(17).colored(vz::Color(0xb9c8ff)));
    all_ = kit::button(
        *bg, {.at = {106, 175}}, text(TEXT_ONE_KEY), kit::ButtonKind::Small, [this] { pickAll(); }, 150);
    go_ = kit::button(
        *bg, {.at = {702, 178}}, text(TEXT_GO), kit::ButtonKind::Yellow, [this] { sendOrClaim(); }, 230);
    kit::field(*bg, {.at = {435, 79}}, {814, 94}, .8f);
    bg->add<vz::Sprite>({.at = {76, 79}, .z = 1}, "ui/item_art_hourglass")->size = {62, 62};
    time_ = kit::label(*bg, {.at = {179, 78}, .z = 1}, "", style::LABEL.sized(27));
    bar_ = kit::bar(*bg, {.at = {539, 96}, .z = 1}, kit::Bar::Experience, {560, 24});
    hint_ = kit::label(*bg, {.at = {539, 56}, .z = 1}, "", style::LABEL.sized(18).colored(vz::Color(0xc6cdf0)));
}

// --- what changes

void BotInfoPanel::refresh()
{
    bool isIdle = state() == BotModel::State::Idle, isBack = state() == BotModel::State::Finished;
    all_->setEnabled(isIdle);
    go_->setEnabled(isIdle || isBack);
    go_->setTitle(text(isBack ? WORD_CLAIM_PRIZES : TEXT_GO));
    showHeroes();
    showSlots();
    showPrizes();
    showHint();
    showTime();
}

void BotInfoPanel::showHeroes()
{
    constexpr struct
    {
        Vec2 feet;
        float zoom;
    } STANDING[] = {{{153, 28}, 1.18f}, {{61, 44}, 1}, {{243, 46}, 1}};
    view_->removeChildren();
    auto heroes = chosen();
    if (heroes.empty() || state() == BotModel::State::Finished)
        return;
    if (state() == BotModel::State::Running)
        return showWalkingHero(heroes.front());
    for (size_t i = std::min(heroes.size(), std::size(STANDING)); i-- > 0;) // the first one stands in front
        if (auto hero = app.roleModel->getHeroByHeroEntry(heroes[i]))
            view_->add<Role>({.at = STANDING[i].feet}, *hero, STANDING[i].zoom);
}

void BotInfoPanel::showWalkingHero(int64_t entry)
{
    constexpr float SPEED = 200; // points per second
    auto hero = app.roleModel->getHeroByHeroEntry(entry);
    if (!hero)
        return;
    auto role = view_->add<Role>({.at = {40, 32}}, *hero, 1.18f);
    role->opacity = 0;
    role->run(vz::fadeIn(.8f));
    role->playAction("move");
    role->moveTo({200, 32}, SPEED, [role] { role->playAction("move"); });
}

void BotInfoPanel::showSlots()
{
    slots_->removeChildren();
    for (size_t i = 0; i < picks_.size(); i++) {
        float x = 259 + 108 * static_cast<float>(i);
        auto icon =
            slots_->add<HeroIcon>({.at = {x, 186}, .anchor = {.5f, .5f}}, HeroIcon::Data{.entry = picks_[i]}, 96.f);
        icon->onClick = [this, i] { pick(static_cast<int>(i)); };
        if (!picks_[i] && state() == BotModel::State::Idle)
            slots_->add<vz::Sprite>({.at = {x, 186}, .z = 1}, "ui/plus")->size = {40, 40};
        if (auto hero = app.roleModel->getHeroByHeroEntry(picks_[i]))
            kit::label(*slots_, {.at = {x, 148}, .z = 2}, std::to_string(hero->grade()) + text(TEXT_GRADE),
                       style::LABEL.sized(17).colored(vz::Color(0xffe98a)));
    }
}

std::vector<int64_t> BotInfoPanel::chosenGrades() const
{
    std::vector<int64_t> grades;
    for (int64_t entry : chosen())
        if (auto hero = app.roleModel->getHeroByHeroEntry(entry))
            grades.push_back(hero->grade());
    return grades;
}

void BotInfoPanel::showPrizes()
{
    constexpr vz::Color GOLD{0xffe98a};
    prizes_->removeChildren();
    auto title = [&](float y, int64_t words) {
        return kit::label(*prizes_, {.at = {RIGHT, y}, .anchor = {0, .5f}}, text(words),
                          style::LABEL.sized(19).colored(GOLD));
    };
    ExpeditionBonus bonus(chosenGrades(), app.roleModel->getVip());
    auto base = title(514, TEXT_BASE);
    showVip(RIGHT + base->size.w + 14, 514);
    auto prizes = app.roleModel->getItemsByDropId(site_.base_drop());
    for (auto& prize : prizes)
        prize.set_amount(bonus.amountOf(prize.refer(), prize.amount()));
    showRow(464, prizes, /*hasAmounts=*/true);
    title(409, TEXT_POSSIBLE);
    showRow(361, app.roleModel->getItemsByDropId(site_.random_drop()), /*hasAmounts=*/false);
    title(309, TEXT_FOUND);
    for (int i = 0; i < 4; i++)
        kit::field(*prizes_, {.at = {RIGHT + PRIZE / 2 + PRIZE_STEP * static_cast<float>(i), 262}}, {64, 64}, .7f);
    showRow(262, BotModel::get().expedition(site_.id()).found, /*hasAmounts=*/true);
}

void BotInfoPanel::showHint()
{
    auto grades = chosenGrades();
    if (grades.empty())
        return hint_->setText(text(TEXT_HINT));
    ExpeditionBonus bonus(grades, app.roleModel->getVip());
    hint_->setText(text(TEXT_BONUS, {grades.size(), bonus.gradeSum, fmt::format("{}%", bonus.gradeBonus)}));
}

void BotInfoPanel::showRow(float y, const Prizes& prizes, bool hasAmounts)
{
    constexpr int SEEN = 4;
    auto cellOf = [hasAmounts](const msg::ClientPrizeEntry& prize, int) {
        Item::Data data{.entry = prize.refer(), .category = prize.category()};
        if (hasAmounts)
            data.num = prize.amount();
        auto cell = vz::make<Node>(Size{PRIZE, PRIZE + 8});
        cell->add<Item>({.at = cell->center(), .anchor = {.5f, .5f}}, data, PRIZE);
        return cell;
    };
    auto list =
        prizes_->add<vz::GridView<msg::ClientPrizeEntry>>({.at = {RIGHT, y}, .anchor = {0, .5f}},
                                                          vz::GridOptions{.view = {SEEN * PRIZE_STEP, PRIZE + 8},
                                                                          .cell = {PRIZE, PRIZE + 8},
                                                                          .gap = {PRIZE_STEP - PRIZE, 0},
                                                                          .way = vz::ScrollView::Way::Sideways},
                                                          cellOf);
    list->fill(prizes);
    list->scrolls = std::ssize(prizes) > SEEN;
}

void BotInfoPanel::showVip(float x, float y)
{
    constexpr float SIDE = 24;
    auto style = style::LABEL.sized(16).colored(vz::Color(0x8be07a));
    auto say = [&](const std::string& words) {
        x += kit::label(*prizes_, {.at = {x, y}, .anchor = {0, .5f}}, words, style)->size.w + 4;
    };
    int64_t vip = app.roleModel->getVip();
    say(text(TEXT_VIP) + std::to_string(vip));
    for (int64_t item : ExpeditionBonus::vipItems()) {
        prizes_->add<vz::Sprite>({.at = {x, y}, .anchor = {0, .5f}}, displayInfo(item).picture)->size = {SIDE, SIDE};
        x += SIDE;
    }
    say(fmt::format("+{}%", ExpeditionBonus::vipPercent(vip)));
}

void BotInfoPanel::showTime()
{
    auto& expedition = BotModel::get().expedition(site_.id());
    int64_t duration = site_.finish_time();
    moving_.stop();
    bar_->setPercent(0);
    if (state() == BotModel::State::Idle)
        return time_->setText(timeLeft(duration));
    if (state() == BotModel::State::Finished)
        return time_->setText("");
    auto move = [this, end = expedition.endTime, duration] {
        bar_->setPercent(static_cast<float>(static_cast<double>(end) - vz::Clock::get().serverTime()) * 100 /
                         static_cast<float>(std::max<int64_t>(1, duration)));
    };
    move();
    moving_ = bar_->every(1, move);
    // The last finds arrive with the end of the expedition.
    countDown(*time_, expedition.endTime, timeLeft, [this] { BotModel::get().getDetailInfo(site_.id()); });
}

// --- what the player does

void BotInfoPanel::pick(int slot)
{
    if (state() != BotModel::State::Idle)
        return;
    int number = static_cast<int>(picks_.size()) - slot; // the dialog's title counts from the right, as in line-ups
    vz::make<BotSelect>(number, picks_[static_cast<size_t>(slot)], chosen(),
                        [self = vz::Ref<BotInfoPanel>(this), slot](int64_t hero) {
                            if (!self)
                                return;
                            self->picks_[static_cast<size_t>(slot)] = hero;
                            self->refresh();
                        })
        ->open();
}

void BotInfoPanel::pickAll()
{
    auto free = BotModel::get().getSortedHeroList();
    if (free.empty())
        toast(TEXT_ALL_AWAY);
    for (size_t i = 0; i < picks_.size(); i++)
        picks_[i] = i < free.size() ? free[i]->entry() : 0;
    refresh();
}

void BotInfoPanel::sendOrClaim()
{
    if (state() == BotModel::State::Finished)
        return BotModel::get().getReward(site_.id());
    auto heroes = chosen();
    heroes.empty() ? toast(TEXT_NOBODY) : BotModel::get().startBot(site_.id(), heroes);
}

}
