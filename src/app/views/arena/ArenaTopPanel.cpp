#include "app/views/arena/ArenaTopPanel.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/rankings.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleBase.h"
#include "app/models/arena/ArenaModel.h"
#include "vz/Stage.h"

namespace arena {

using vz::Size;
using vz::Vec2;

namespace {

constexpr float HEIGHT = 112;
constexpr float STEP = 1 / 9.f, FIRST = 1 - 5.6f * STEP; // of the buttons, in widths of the panel
constexpr vz::Color PALE{0xb9c8ff}, BRIGHT{0xffe98a};

/// From left to right, with their captions.
constexpr std::pair<const char*, int64_t> BUTTONS[] = {{"ui/func_rank", 2048},     {"ui/func_replay", 1051},
                                                       {"ui/func_shop", 2021},     {"ui/func_gift", 1295},
                                                       {"ui/func_treasury", 4124}, {"ui/func_lineup", 1555}};

}

ArenaTopPanel::ArenaTopPanel(const msg::ArenaEnterRes& data)
    : Node(Size{vz::Stage::get().size.w - 28, HEIGHT}), data_(data)
{}

void ArenaTopPanel::build()
{
    kit::row(*this, {.at = center()}, size, kit::Row::Blue);
    showPlayer();
    float x = size.w * FIRST;
    for (size_t i = 0; i < std::size(BUTTONS); i++) {
        addButton(static_cast<Button>(i), x);
        x += size.w * STEP;
    }
    constexpr float AT_ONCE = 0, LATER = 6; // seconds
    constexpr const char* DIAMONDS = "image/configImage/itemIcon/3";
    constexpr const char* HERO = "image/configImage/heroIcon2/3121"; // 洪鐘
    addPrizeBubble(RankPrizes, DIAMONDS, AT_ONCE);
    addPrizeBubble(ScorePrizes, HERO, LATER);
    showStoreDot();
    listen(app.events, RED_POINT_CHANGED, &ArenaTopPanel::showStoreDot);
}

void ArenaTopPanel::addButton(Button place, float x)
{
    auto [picture, caption] = BUTTONS[place];
    auto button = add<vz::Button>({.at = {x, HEIGHT / 2}}, vz::Button::Options{.size = {96, 100}});
    button->face()->add<vz::Sprite>({.at = {48, 62}}, picture)->size = {66, 66};
    kit::label(*button->face(), {.at = {48, 16}}, text(caption), style::LABEL.sized(18))->shrinkTo(116);
    button->onClick = [this, place] { onButton(place); };
    buttons_.push_back(button);
    auto dot = button->add<vz::Sprite>({.at = {78, 90}, .z = 5}, "ui/dot");
    dot->size = {24, 24};
    dot->visible = false;
    dots_.push_back(dot);
}

/// Shows a bubble above a button now and then, with a possible prize. The two buttons alternate.
void ArenaTopPanel::addPrizeBubble(Button place, const char* picture, float later)
{
    constexpr float BUBBLE = 64, REST = 6;
    auto bubble =
        buttons_[place]->add<Node>({.at = {18, 82}, .anchor = {.5f, .5f}, .z = 4, .scale = 0}, Size{BUBBLE, BUBBLE});
    bubble->add<vz::NinePatch>({.at = bubble->center()}, "ui/row_talk_you", bubble->size);
    bubble->add<vz::Sprite>({.at = bubble->center() + Vec2{0, 4}}, picture)->size = {42, 42};
    std::vector<vz::ActionPtr> beats;
    beats.push_back(vz::wait(later));
    for (float size : {.8f, .7f, .8f, .7f, .8f, 0.f})
        beats.push_back(vz::scaleTo(size, 1));
    beats.push_back(vz::wait(REST - later));
    bubble->run(vz::forever(vz::sequence(std::move(beats))));
}

void ArenaTopPanel::showPlayer()
{
    constexpr float LEFT = 116, HALF_ICON = 36;
    add({.at = {60, HEIGHT / 2}}, PlayerHeadIcon::mine(88));
    auto line = [this](float y, int64_t caption) {
        auto words = kit::label(*this, {.at = {LEFT, y}, .anchor = {0, .5f}}, text(caption),
                                style::LABEL.sized(17).colored(PALE));
        return kit::label(*this, {.at = {LEFT + words->size.w + 8, y}, .anchor = {0, .5f}}, "",
                          style::LABEL.sized(21).colored(BRIGHT));
    };
    kit::label(*this, {.at = {LEFT, 88}, .anchor = {0, .5f}}, app.role().getNickName(), style::LABEL.sized(21))
        ->shrinkTo(size.w * FIRST - HALF_ICON - LEFT);
    rank_ = line(57, WORD_PLACE);
    power_ = line(26, WORD_POWER);
    updateUI(data_);
}

void ArenaTopPanel::updateUI(const msg::ArenaEnterRes& data)
{
    rank_->setText(std::to_string(data.player().rank()));
    power_->setText(std::to_string(data.player().ability()));
}

void ArenaTopPanel::showStoreDot()
{
    showDot(Store, app.role().redDot("red_arena_store_out_side") > 0);
}

void ArenaTopPanel::onButton(Button place)
{
    auto& model = *app.arenaModel;
    switch (place) {
    case Ranking:
        return app.scene->pushView(RANKING_VIEW, RANKING_ARENA);
    case Reports:
        return model.requestBattleReport();
    case Store:
        return app.scene->pushView(STORE_VIEW, STORE_ARENA_ENTRY);
    case RankPrizes:
        return model.awardBtnCall();
    case ScorePrizes:
        return model.scoreBtnCall();
    case LineUp:
        return app.scene->pushView(LINE_VIEW, {.lineType = LINEUP_TYPE_ARENA});
    }
}

}
