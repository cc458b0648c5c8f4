#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/enum.h"
#include "app/models/home/Door.h"
#include "app/views/activity/ActivityPanel.h"
#include "message/login.pb.h"
#include "table/functions.pb.h"
#include "vz/Date.h"

using vz::Size;

namespace {

enum Text : int64_t { TEXT_TIME = 48170, TEXT_DATE = 48171, TEXT_GO = 48172 };

/// What drops several times as much for a while, and the way there.
class NActivityPanel : public ActivityPanel
{
public:
    explicit NActivityPanel(msg::NActivityDrop drop) : drop_(std::move(drop)), function_(functionOf(drop_.acd_type()))
    {}
    void build() override;

private:
    static int64_t functionOf(int64_t kind);
    void go();

    msg::NActivityDrop drop_;
    int64_t function_; // where it drops
};

const vz::Shows<NActivityPanel> shows{vz::Screen<msg::NActivityDrop>{"NActivityPanel"}};

int64_t NActivityPanel::functionOf(int64_t kind)
{
    constexpr std::pair<int64_t, int64_t> FUNCTIONS[] = {
        {ACTIVITY_PARADISEBOX, FUNCTION_PAGODA}, {ACTIVITY_NORLEVEL, FUNCTION_GATES},
        {ACTIVITY_ELILEVEL, FUNCTION_ELITE},     {ACTIVITY_TRANSPORT, FUNCTION_TRANSPORT},
        {ACTIVITY_TEAM, FUNCTION_TEAM},          {ACTIVITY_TRIALSDROP, FUNCTION_DAILY_TRAIN},
        {ACTIVITY_ARENAPOINTS, FUNCTION_ARENA},
    };
    auto found = std::ranges::find(FUNCTIONS, kind, &std::pair<int64_t, int64_t>::first);
    return found == std::end(FUNCTIONS) ? 0 : found->second;
}

void NActivityPanel::build()
{
    showTitle(drop_.title());
    auto function = app.configUtils->getFunctionByEntry(function_);
    auto picture = fmt::format("image/configImage/functionIcon/{}", function ? function->icon() : 0);
    constexpr float Y = 300;
    auto rays = add<vz::Sprite>({.at = {SIZE.w / 2, Y}}, "ui/fx_rays");
    rays->size = {420, 420};
    rays->run(vz::forever(vz::rotateBy(360, 14)));
    add<vz::Sprite>({.at = {SIZE.w / 2, Y}}, picture)->size = {220, 220};
    kit::label(*this, {.at = {SIZE.w / 2 + 130, Y - 70}}, fmt::format("×{}", drop_.acd_value() + 1),
               style::TITLE.sized(72).colored(vz::Color(0xffe27a)));
    if (function)
        kit::label(*this, {.at = {SIZE.w / 2, 140}}, text(function->name()), style::TITLE.sized(34));
    auto bottom = showBottom();
    auto date = [](int64_t time) { return vz::dateText(text(TEXT_DATE), app.timeUtils.getDateBySec(time)); };
    kit::label(*bottom, {.at = {24, BOTTOM / 2}, .anchor = {0, .5f}},
               fmt::format("{} {} -- {}", text(TEXT_TIME), date(drop_.switch_().start_time()),
                           date(drop_.switch_().end_time())),
               style::LABEL.sized(20));
    kit::button(
        *bottom, {.at = {SIZE.w - 110, BOTTOM / 2}}, text(TEXT_GO), kit::ButtonKind::SmallYellow, [this] { go(); },
        170);
}

void NActivityPanel::go()
{
    if (function_)
        Door::open(function_);
}

}
