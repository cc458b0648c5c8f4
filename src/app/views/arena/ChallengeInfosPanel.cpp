#include "app/views/arena/ChallengeInfosPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "vz/Stage.h"

namespace arena {

using vz::Size;

namespace {

constexpr float HEIGHT = 70, MIDDLE = 32;
constexpr vz::Color PALE{0xb9c8ff}, GREEN{0x8be07a};

enum Text : int64_t { TEXT_TODAY = 1054, TEXT_OTHERS = 2570 };

}

ChallengeInfosPanel::ChallengeInfosPanel(ArenaModel& model) : Node(Size{vz::Stage::get().size.w, HEIGHT}), model_(model)
{}

void ChallengeInfosPanel::build()
{
    add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}}, "ui/bottom", size);
    auto help = add<vz::Button>({.at = {42, MIDDLE}}, vz::Button::Options{.picture = "ui/round", .size = {52, 52}});
    kit::label(*help->face(), {.at = {26, 27}}, "?", style::TITLE.sized(27));
    help->onClick = [this] { onHelp(); };
    auto words = kit::label(*this, {.at = {92, MIDDLE}, .anchor = {0, .5f}}, text(TEXT_TODAY) + "：",
                            style::LABEL.sized(20).colored(PALE));
    left_ = kit::label(*this, {.at = {96 + words->size.w, MIDDLE}, .anchor = {0, .5f}}, "",
                       style::LABEL.sized(23).colored(GREEN));
    kit::plus(*this, {.at = {words->size.w + 172, MIDDLE}}, 38, [this] { model_.addChallengeNumBtnCall(); });
    auto others = kit::button(
        *this, {.at = {size.w - 106, MIDDLE}}, text(TEXT_OTHERS), kit::ButtonKind::Small,
        [this] { model_.requestRefresh(); }, 172);
    others->setCoolDown(1); // each costs more than the one before
}

void ChallengeInfosPanel::updateUI(const msg::ArenaPlayerStats& stats)
{
    left_->setText(fmt::format("{}/{}", stats.rest_fight_times(), ArenaModel::getFreeTimes()));
    left_->setColor(stats.rest_fight_times() > 0 ? GREEN : style::NOT_ENOUGH_DARK);
    if (price_)
        price_->remove();
    vz::Place at{.at = {size.w - 206, MIDDLE}, .anchor = {1, .5f}};
    int64_t cost = ArenaModel::getRefreshCostNum(stats.refresh_times() + 1);
    if (cost)
        price_ = kit::price(*this, at, "ui/res_diamond", std::to_string(cost), style::LABEL.sized(20));
    else
        price_ = kit::label(*this, at, text(WORD_FREE), style::LABEL.sized(19).colored(GREEN));
}

}
