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
    every(INTERVAL, [this] { showNext(); });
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
        centerInRow({label(reward.name, reward.valueShines ? style::CREAM : colors::GREEN4),
                     label(reward.value, reward.valueShines ? colors::GREEN4 : style::CREAM)},
                    line->center(), 6);
    } else {
        auto info = displayInfo(reward.entry, reward.category);
        std::vector<vz::Node*> parts;
        if (reward.entry != ITEM_EXP_FLAG) {
            auto icon = line->add<Item>({}, Item::Data{reward.entry, {}, reward.category}, 48.f);
            icon->touchable = false;
            parts.push_back(icon);
        }
        parts.push_back(label(info.name, style::quality(static_cast<int>(info.quality))));
        parts.push_back(label(fmt::format("×{}", reward.amount), style::CREAM));
        centerInRow(parts, line->center(), 8);
    }
    line->opacity = 0;
    line->run(seq(vz::fadeIn(RISE), vz::wait(1), vz::fadeOut(.4f), vz::removeSelf()));
    for (auto& each : children())
        each->run(vz::moveBy({0, STEP}, RISE));
}
