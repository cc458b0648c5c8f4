#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/home.h"
#include "app/manager/screens.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/jumps.h"
#include "table/functions.pb.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/ScrollView.h"

namespace trials {

namespace {

enum Text {
    TEXT_TITLE = 150041,
    TEXT_TEAM_BONUS = 1318,
    TEXT_EXPLORE_CHEAP = 2644,
    TEXT_EXPLORE_POINTS = 2645,
    TEXT_HOURS = 48205,
    TEXT_DAYS = 48206,
    TEXT_TIMES_POINTS = 48208,
    TEXT_DROPS = 48209,
    TEXT_TIMES = 48210,
};

/// A mode of the game: its lock and dot, and the steps of the tutorial that point at its card.
struct Mode
{
    int64_t function;
    const char* picture;
    std::vector<int> guides = {};
};
const Mode MODES[]{
    {FUNCTION_ARENA, "ui/func_arena", {20230}},
    {FUNCTION_DAILY_TRAIN, "ui/func_trial"},
    {FUNCTION_ROB_HOLY_PALACE, "ui/func_artifact", {20350, 20470}},
    {FUNCTION_PAGODA, "ui/func_pagoda", {20500}},
    {FUNCTION_RESOURCE, "ui/func_resource", {20776}},
    {FUNCTION_BOT, "ui/func_bot", {31002}},
    {FUNCTION_TEAM, "ui/func_team", {20780}},
    {FUNCTION_MELEE, "ui/func_melee", {21060}},
    {FUNCTION_EXPLORE_PALACE, "ui/func_explore", {20750}},
    {FUNCTION_DUNGEON, "ui/func_dungeon", {30110}},
    {FUNCTION_TOWER, "ui/func_tower"},
};

bool isWithin(const std::vector<std::string>& window)
{
    auto date = vz::localDate(vz::Clock::get().serverTime());
    auto now = fmt::format("{:02}:{:02}", date.hour, date.min);
    return window.size() > 1 && window[0] <= now && now <= window[1];
}

/// What makes a mode worth a visit at this hour.
std::string bonusOf(int64_t function)
{
    auto& tables = *app.configUtils;
    std::string words;
    if (function == FUNCTION_EXPLORE_PALACE) {
        if (isWithin(tables.getVariable("EXPLORE_HALF_COIN_TIME").texts()))
            words = text(TEXT_EXPLORE_CHEAP);
        if (isWithin(tables.getVariable("EXPLORE_DOUBLE_SCORE_TIME").texts()))
            words += (words.empty() ? "" : "\n") + text(TEXT_EXPLORE_POINTS);
    } else if (function == FUNCTION_TEAM) {
        if (std::ranges::any_of(tables.getVariable("TEAMSTAGE_INCREASE_TIME").textPairs(), isWithin))
            words = text(TEXT_TEAM_BONUS);
    } else if (function == FUNCTION_ARENA) {
        if (auto times = app.roleModel->getActivityDropValueByType(ACTIVITY_ARENAPOINTS); times > 1)
            words = std::to_string(times) + text(TEXT_TIMES_POINTS);
    } else if (function == FUNCTION_PAGODA) {
        if (auto times = app.roleModel->getActivityDropValueByType(ACTIVITY_PARADISEBOX); times > 1)
            words = text(TEXT_DROPS) + std::to_string(times) + text(TEXT_TIMES);
    }
    return words;
}

/// Seconds until the server's tournament opens again, 0 while it is open: on the third and seventh day, later every
/// Wednesday and Saturday.
int64_t untilTournament()
{
    constexpr int64_t DAY = 86400;
    int64_t now = vz::Clock::get().serverTime(), first = vz::startOfDay(app.roleModel->get_server_open_time());
    int64_t day = vz::daysBetween(first, now);
    auto untilDay = [&](int64_t days) { return vz::startOfDay(vz::startOfDay(now) + days * DAY + DAY / 2) - now; };
    if (day == 2 || day == 6)
        return 0;
    if (day < 6)
        return untilDay((day < 2 ? 2 : 6) - day);
    constexpr int WAIT[] = {3, 2, 1, 0, 2, 1, 0}; // from Sunday on
    int64_t days = WAIT[vz::localDate(now).week];
    return days ? untilDay(days) : 0;
}

}

/// A mode's card. Locked ones say what opens them.
class ArenaSelectNewItem : public vz::Button
{
public:
    explicit ArenaSelectNewItem(const Mode& mode) : Button({.size = SIZE}), mode_(mode) {}
    static constexpr vz::Size SIZE{520, 146};

    void build() override
    {
        Button::build();
        auto function = app.configUtils->getFunctionByEntry(mode_.function);
        bool isOpen = app.roleModel->isOpen(mode_.function);
        auto& on = *face();
        kit::row(on, {.at = center()}, SIZE, isOpen ? kit::Row::Blue : kit::Row::Done);
        auto icon = on.add<vz::Sprite>({.at = {82, SIZE.h / 2}}, mode_.picture);
        icon->size = {112, 112};
        icon->gray = !isOpen;
        kit::label(on, {.at = {156, 98}, .anchor = {0, .5f}}, function ? text(function->name()) : "",
                   style::TITLE.sized(30));
        auto words = isOpen ? bonusOf(mode_.function) : app.roleModel->getFunctionLockText(function);
        auto color = isOpen ? vz::Color(0x8be07a) : style::SHORT_DARK;
        if (words.empty() && function && mode_.function != FUNCTION_MELEE) {
            words = text(function->function_info());
            color = vz::Color(0xb9c8ff);
        }
        line_ = kit::label(on, {.at = {156, 48}, .anchor = {0, .5f}}, words,
                           style::LABEL.colored(color).wrapped(330).aligned(vz::Align::Left));
        dot_ = kit::dot(on);
        refreshRedPoint();
        onClick = [this] { open(); };
        if (isOpen && mode_.function == FUNCTION_MELEE) {
            countDown();
            every(1, [this] { countDown(); });
        }
    }

    void refreshRedPoint() { dot_->visible = app.roleModel->getRedPointState(mode_.function) == 1; }
    const Mode& mode() const { return mode_; }

private:
    void open()
    {
        if (mode_.function == FUNCTION_RESOURCE || mode_.function == FUNCTION_DAILY_TRAIN ||
            mode_.function == FUNCTION_TEAM) {
            if (!app.roleModel->conditionsTest(mode_.function, RoleModel::Message_))
                return;
            if (mode_.function == FUNCTION_TEAM)
                return app.scene->pushView(vz::Screen<>{"TeamLevelView"});
            if (mode_.function == FUNCTION_DAILY_TRAIN)
                return app.scene->pushView(vz::Screen<>{"TrainViewNew"});
            constexpr int64_t DAILY_STAGES = 4;
            return app.scene->pushView(LEVEL_VIEW, {.levelType = DAILY_STAGES});
        }
        app.events.dispatch(OPEN_FUNCTION, mode_.function);
    }

    void countDown()
    {
        constexpr int64_t MINUTE = 60, HOUR = 3600, DAY = 86400;
        int64_t left = untilTournament();
        line_->visible = left > 0;
        auto clock = std::tuple(left % DAY / HOUR, left % HOUR / MINUTE, left % MINUTE);
        auto [hours, minutes, seconds] = clock;
        line_->setText(left < DAY ? vz::format(text(TEXT_HOURS), hours, minutes, seconds)
                                  : vz::format(text(TEXT_DAYS), left / DAY, hours, minutes, seconds));
    }

    const Mode& mode_;
    vz::Label* line_ = nullptr;
    vz::Sprite* dot_ = nullptr;
};

/// The way to everything that can be fought for besides the journey.
class ArenaSelectViewNew : public BaseView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;

private:
    std::vector<ArenaSelectNewItem*> cards_;
    PublicPanel* header_ = nullptr;
    vz::ScrollView* list_ = nullptr;
};

static const vz::Shows<ArenaSelectViewNew> shows{vz::Screen<>{"ArenaSelectViewNew"}};

void ArenaSelectViewNew::build()
{
    constexpr float GAP = 12;
    showBg("ui/bg_arena");
    add<vz::Shade>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x14123a, 110));
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE)}));
    list_ = add<vz::ScrollView>({.anchor = {0, 0}}, vz::Size{size.w, size.h - 62});
    constexpr vz::Size CARD = ArenaSelectNewItem::SIZE;
    auto rows = static_cast<float>((std::size(MODES) + 1) / 2);
    list_->setContentSize({size.w, std::max(list_->size.h, rows * (CARD.h + GAP) + 2 * GAP)});
    for (auto& mode : MODES) {
        auto place = cards_.size();
        float x = size.w / 2 + (place % 2 ? 1.f : -1.f) * (CARD.w + GAP) / 2;
        float y = list_->content()->size.h - GAP - (static_cast<float>(place / 2) + .5f) * (CARD.h + GAP);
        cards_.push_back(list_->content()->add<ArenaSelectNewItem>({.at = {x, y}, .anchor = {.5f, .5f}}, mode));
    }
    int64_t step = app.guideModel->getLastGuideId();
    auto row = step ? app.configUtils->getNewPlayerGuideInfo(step) : nullptr;
    for (auto card : cards_)
        for (int guide : card->mode().guides)
            if (row && row->nextid() == guide)
                list_->scrollToChild(*card);
}

/// The cards come in from both sides, one after the other.
void ArenaSelectViewNew::onFocus()
{
    header_->showEnterAction();
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_TRIAL);
    float place = 0;
    for (auto card : cards_) {
        card->refreshRedPoint();
        card->stopActions();
        float side = card->position.x < size.w / 2 ? -1.f : 1.f;
        float x = size.w / 2 + side * (ArenaSelectNewItem::SIZE.w + 12) / 2;
        card->position.x = x + side * 720;
        card->run(seq(vz::wait(.06f * ++place), vz::moveTo({x, card->position.y}, .1f), vz::call([card] {
                          for (int guide : card->mode().guides) {
                              app.guideModel->setCheckPoint(guide, card, FUNCTION_TRAIN);
                              app.guideModel->check(guide);
                          }
                      })));
    }
}

double ArenaSelectViewNew::onLoseFocus()
{
    app.guideModel->unsetCheckPoint(FUNCTION_TRAIN);
    return 0;
}

}
