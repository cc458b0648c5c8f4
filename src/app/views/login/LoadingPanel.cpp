#include "app/views/login/LoadingPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/common.h"
#include "app/models/RoleBase.h"
#include "app/views/common/kit.h"
#include "vz/Random.h"
#include "vz/Stage.h"
#include "vz/Storage.h"
#include <fmt/format.h>

namespace {

enum Text { TEXT_TIPS = 1256, TEXT_LOADING = 4330, TEXT_BROKEN_TABLE = 91100002 };

constexpr double TABLE_SECONDS = .05;
constexpr double TABLES_PERCENT = 96; // of the bar; signing in advances it, too
constexpr double PERCENT_AT_ONCE = 6; // drawing the bar anew for every table would slow down the loading
constexpr int64_t NEWCOMER_LEVEL = 8;

std::string oneOf(const std::vector<std::string>& list)
{
    return list.empty() ? "" : vz::Random::get().oneOf(list);
}

}

std::string LoadingPanel::background()
{
    bool isNewcomer = app.role().getRoleLevel() <= NEWCOMER_LEVEL;
    auto place = isNewcomer ? "" : oneOf(app.configUtils->getVariable("LOADING_SETTINGS").texts());
    return "image/common/bg/" + (place.empty() ? "arena_select_trial" : place);
}

void LoadingPanel::build()
{
    constexpr float BAND = 125;
    size = vz::Stage::get().size;
    tables_ = app.configs->getLuaNameList();
    percentPerTable_ = TABLES_PERCENT / static_cast<double>(std::max<size_t>(tables_.size(), 1));

    auto band = add<vz::NinePatch>({.at = {size.w / 2, BAND / 2}}, "ui/bottom", vz::Size{size.w, BAND});
    bar_ = kit::bar(*band, {.at = {size.w / 2, 52}}, kit::Bar::Experience, {size.w * .62f, 26});
    number_ = kit::label(*bar_, {.at = bar_->center(), .z = 2}, "", style::LABEL.sized(20));
    icon_ = bar_->add<vz::Sprite>({.at = {0, bar_->size.h / 2}, .z = 1}, "ui/star_small_on");
    icon_->size = {44, 44};
    kit::label(*band, {.at = {size.w / 2, 81}}, text(TEXT_LOADING), style::LABEL.sized(20));
    std::string tips = text(TEXT_TIPS);
    kit::label(*band, {.at = {size.w / 2, 21}}, oneOf(Setting(tips).texts()), style::LABEL.sized(22))
        ->shrinkTo(size.w - 40);
    loading_ = every(TABLE_SECONDS, [this] { loadNext(); });
}

void LoadingPanel::advance(double percent)
{
    percent_ = static_cast<int>(std::min(percent_ + percent, 100.));
    auto shown = static_cast<float>(percent_);
    bar_->setPercent(shown);
    number_->setText(fmt::format("{}%", percent_));
    icon_->position.x = bar_->size.w * shown / 100;
    icon_->visible = percent_ < 100;
}

void LoadingPanel::loadNext()
{
    if (tables_.empty()) {
        loading_.stop();
        return loaded_();
    }
    auto name = std::move(tables_.front());
    tables_.erase(tables_.begin());
    // The developers' tools can switch to the older way of reading tables.
    bool isRead =
        vz::Storage::get().isOn("__old_read_config__") ? app.configs->loadLua(name) : app.configs->loadLuaByProto(name);
    if (!isRead) {
        loading_.stop();
        app.scene->openPanel(TIPS_DIALOG, {.text = text(TEXT_BROKEN_TABLE, {name}), .closed = [] { app.restart(); }});
        return;
    }
    pendingPercent_ += percentPerTable_;
    if (pendingPercent_ > PERCENT_AT_ONCE)
        advance(std::exchange(pendingPercent_, 0));
}
