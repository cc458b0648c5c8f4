#include "app/views/common/Rewards.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/views/common/Item.h"
#include "app/views/common/centerInRow.h"
#include "vz/Stage.h"

namespace {

constexpr double INTERVAL = .35;
constexpr float RISE = .25f;
constexpr float STEP = 70;
constexpr vz::Size LINE{330, 60};
}

vz::Ref<Rewards> Rewards::live_;

void Rewards::addData(const std::vector<GainedPrize>& prizes)
{
    if (!live_) {
        auto made = vz::make<Rewards>();
        live_ = made;
        app.scene->getLayerPop()->add({.at = vz::Stage::get().center()}, made);
    }
    live_->insert(prizes);
}

void Rewards::build()
{
    every(INTERVAL, [this] { showNext(); });
}

void Rewards::left()
{
    if (live_.get() == this)
        live_ = nullptr;
}

/// The prizes still to be shown. The app keeps them, since a change of scenes ends this node.
std::deque<GainedPrize>& Rewards::waitingPrizes()
{
    return app.toasts->prizes;
}

/// Shows the first prize at once unless others are still visible. The rest follows one by one.
void Rewards::insert(const std::vector<GainedPrize>& prizes)
{
    size_t shown = 0;
    if (isIdle() && !prizes.empty())
        show(prizes[shown++]);
    auto& waiting = waitingPrizes();
    waiting.insert(waiting.end(), prizes.begin() + static_cast<std::ptrdiff_t>(shown), prizes.end());
}

void Rewards::showNext()
{
    if (auto& waiting = waitingPrizes(); !waiting.empty()) {
        auto next = waiting.front();
        waiting.pop_front();
        show(next);
    } else if (isIdle()) {
        remove();
    }
}

static vz::Node* addWords(vz::Node& line, const std::string& words, vz::Color color)
{
    return kit::label(line, {}, words, style::LABEL.sized(22).colored(color));
}

static void showValue(vz::Node& line, const GainedPrize& prize)
{
    constexpr float GAP = 6;
    auto name = addWords(line, prize.name, prize.valueShines ? style::CREAM : colors::GREEN4);
    auto value = addWords(line, prize.value, prize.valueShines ? colors::GREEN4 : style::CREAM);
    centerInRow({name, value}, line.center(), GAP);
}

static void showPrize(vz::Node& line, const GainedPrize& prize)
{
    constexpr float GAP = 8;
    auto info = displayInfo(prize.entry, prize.category);
    std::vector<vz::Node*> parts;
    if (prize.entry != ITEM_EXP_FLAG) {
        auto icon = line.add<Item>({}, Item::Data{.entry = prize.entry, .category = prize.category}, 48.f);
        icon->touchable = false;
        parts.push_back(icon);
    }
    parts.push_back(addWords(line, info.name, style::quality(static_cast<int>(info.quality))));
    parts.push_back(addWords(line, fmt::format("×{}", prize.amount), style::CREAM));
    centerInRow(parts, line.center(), GAP);
}

/// Adds a line in the middle. It fades in while it and all older ones rise by a step.
void Rewards::show(const GainedPrize& prize)
{
    vz::playButtonSound("UI_UP01");
    auto line = add<vz::NinePatch>({}, "ui/ribbon_toast", LINE);
    bool isValue = !prize.name.empty(); // the names of items and heroes come from the tables
    isValue ? showValue(*line, prize) : showPrize(*line, prize);
    line->opacity = 0;
    line->run(seq(vz::fadeIn(RISE), vz::wait(1), vz::fadeOut(.4f), vz::removeSelf()));
    for (auto& each : children())
        each->run(vz::moveBy({0, STEP}, RISE));
}
