#include "app/views/common/Rewards.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/views/common/Item.h"
#include "vz/Stage.h"

namespace {

constexpr double BEAT = .35;
constexpr float RISE = .25f;
constexpr float STEP = 70;
constexpr vz::Size LINE{330, 60};

/// Stands its pieces side by side in the middle.
void centerInRow(vz::Node& line, const std::vector<vz::Node*>& pieces, float gap)
{
    float width = -gap;
    for (auto piece : pieces)
        width += piece->size.w + gap;
    float x = (line.size.w - width) / 2;
    for (auto piece : pieces) {
        piece->position = {x + piece->size.w * piece->anchor.x, line.size.h / 2};
        x += piece->size.w + gap;
    }
}

}

vz::Ref<Rewards> Rewards::live_;

void Rewards::addData(const std::vector<GainedReward>& rewards)
{
    if (!live_) {
        auto made = vz::make<Rewards>();
        live_ = made;
        app.scene->getLayerPop()->add({.at = vz::Stage::get().center()}, made);
    }
    live_->insert(rewards);
}

void Rewards::build()
{
    every(BEAT, [this] { showNext(); });
}

void Rewards::left()
{
    if (live_.get() == this)
        live_ = nullptr;
}

void Rewards::insert(const std::vector<GainedReward>& rewards)
{
    size_t shown = 0;
    if (isIdle() && !rewards.empty())
        show(rewards[shown++]);
    auto& waiting = app.toasts->rewards;
    waiting.insert(waiting.end(), rewards.begin() + static_cast<std::ptrdiff_t>(shown), rewards.end());
}

void Rewards::showNext()
{
    if (auto& waiting = app.toasts->rewards; !waiting.empty()) {
        auto next = waiting.front();
        waiting.pop_front();
        show(next);
    } else if (isIdle()) {
        remove();
    }
}

void Rewards::show(const GainedReward& reward)
{
    if (vz::playButtonSound)
        vz::playButtonSound("UI_UP01");
    auto line = add<vz::NinePatch>({}, "ui/ribbon_toast", LINE);
    auto label = [&](const std::string& text, vz::Color color) -> vz::Node* {
        return kit::label(*line, {}, text, style::LABEL.sized(22).colored(color));
    };
    if (!reward.name.empty()) {
        centerInRow(*line,
                    std::vector<vz::Node*>{label(reward.name, reward.valueShines ? style::CREAM : colors::GREEN4),
                                           label(reward.value, reward.valueShines ? colors::GREEN4 : style::CREAM)},
                    6);
    } else {
        auto thing = displayInfo(reward.entry, reward.category);
        std::vector<vz::Node*> pieces;
        if (reward.entry != ITEM_EXP_FLAG) {
            auto icon = line->add<Item>({}, Item::Data{reward.entry, {}, reward.category}, 48.f);
            icon->touchable = false;
            pieces.push_back(icon);
        }
        pieces.push_back(label(thing.name, style::quality(static_cast<int>(thing.quality))));
        pieces.push_back(label(fmt::format("×{}", reward.amount), style::CREAM));
        centerInRow(*line, pieces, 8);
    }
    line->opacity = 0;
    line->run(seq(vz::fadeIn(RISE), vz::wait(1), vz::fadeOut(.4f), vz::removeSelf()));
    for (auto& each : children())
        each->run(vz::moveBy({0, STEP}, RISE));
}
