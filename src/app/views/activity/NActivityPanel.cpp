#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/enum.h"
#include "app/models/home/Door.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/speech.h"
#include "message/login.pb.h"
#include "table/functions.pb.h"
#include "table/heroes.pb.h"
#include "vz/Date.h"

using vz::Size;
using vz::Vec2;

namespace {

constexpr int64_t TEXT_DATE = 48171;

constexpr float BOXES = 590; // their middle

/// The background for a function.
const char* placeOf(int64_t function)
{
    return function == FUNCTION_DAILY_TRAIN || function == FUNCTION_ELITE ? "ui/bg_tide"
           : function == FUNCTION_GATES                                   ? "ui/bg_festival"
                                                                          : "ui/bg_trials";
}

/// An activity that multiplies the drops of a function, with a button that opens it.
class NActivityPanel : public ActivityPanel
{
public:
    explicit NActivityPanel(msg::NActivityDrop drop) : drop_(std::move(drop)), function_(functionOf(drop_.acd_type()))
    {}
    void build() override;

private:
    static int64_t functionOf(int64_t kind);
    void showHost(Node& place);
    void showBoxes(Node& place, int64_t times);
    void go();

    msg::NActivityDrop drop_;
    int64_t function_; // where it drops
};

const vz::RegisterScreen<NActivityPanel> registration{vz::Screen<msg::NActivityDrop>{"NActivityPanel"}};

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
    auto place = showScene(*this);
    place->add<vz::Sprite>({.at = {448, 294}}, placeOf(function_))->size = {960, 540};
    showHost(*place);
    int64_t times = drop_.acd_value() + 1; // the value is the multiplier minus 1
    showBoxes(*place, times);
    auto function = app.configUtils->getFunctionByEntry(function_);
    auto ribbon = [&](Vec2 at, float width, const std::string& words, float size, vz::Color color) {
        auto plate = add<vz::NinePatch>({.at = at, .z = 1}, "ui/ribbon_toast", Size{width, 52});
        kit::label(*plate, {.at = plate->center()}, words, style::TITLE.sized(size).colored(color))
            ->shrinkTo(width - 40, 14);
    };
    ribbon({100, 478}, 216, drop_.title(), 31, style::CREAM);
    if (function)
        ribbon({BOXES, 462}, 236, text(function->name()), 29, vz::Color(0xffe98a));

    auto bottom = showFooter();
    auto date = [](int64_t time) { return vz::dateText(text(TEXT_DATE), app.timeUtils.getDateBySec(time)); };
    auto when = kit::label(*bottom, {.at = {22, BOTTOM / 2}, .anchor = {0, .5f}}, text(WORD_EVENT_TIME),
                           style::LABEL.sized(19).colored(vz::Color(0xd4deff)));
    kit::label(*bottom, {.at = {34 + when->size.w, BOTTOM / 2}, .anchor = {0, .5f}},
               fmt::format("{} -- {}", date(drop_.switch_().start_time()), date(drop_.switch_().end_time())),
               style::LABEL.sized(21));
    kit::button(
        *bottom, {.at = {SIZE.w - 126, BOTTOM / 2}}, text(WORD_GO), kit::ButtonKind::Yellow, [this] { go(); }, 216);
}

void NActivityPanel::showHost(Node& place)
{
    constexpr Vec2 FEET{166, 92};
    constexpr float ZOOM = 2.08f;
    if (!drop_.keeper())
        return;
    auto figure = place.add<Role>({.at = FEET}, drop_.keeper(), ZOOM);
    figure->touchable = false;
    if (drop_.says().empty())
        return;
    auto model = app.configUtils->getModelHeight(drop_.keeper());
    float head = std::clamp(ZOOM * static_cast<float>(model ? model->height_y() : 0) + 14, 200.f, 290.f);
    constexpr float TIP = .22f; // far on the left of the bubble, so that the title stays free
    speech(place, {.at = FEET + Vec2{80, head + 26}, .z = 2}, drop_.says(), Bubble::Above, TIP);
}

void NActivityPanel::showBoxes(Node& place, int64_t times)
{
    constexpr float BOX = 180, FLOOR = 112, HOPS = .35f;
    place.add<vz::Sprite>({.at = {BOXES, 234}}, "ui/light_round_white")->size = {580, 400};
    auto rays = place.add<vz::Sprite>({.at = {BOXES, 260}}, "ui/fx_rays");
    rays->size = {440, 440};
    rays->opacity = .7f;
    rays->run(vz::forever(vz::rotateBy(360, 20)));
    auto shown = std::clamp<int64_t>(times, 1, 3);
    float step = shown > 2 ? 128 : 182, first = BOXES - step * static_cast<float>(shown - 1) / 2;
    for (int64_t i = 0; i < shown; i++) {
        Vec2 at{first + step * static_cast<float>(i), FLOOR};
        place.add<vz::Sprite>({.at = at + Vec2{0, 4}}, "ui/shadow")->size = {192, 30};
        auto box = place.add<vz::Sprite>({.at = at, .anchor = {.5f, 0}}, "ui/item_box_4");
        box->size = {BOX, BOX};
        if (!i)
            continue;
        box->position.x = first; // the others hop out of the first
        float half = (at.x - first) / 2;
        box->run(vz::seq(vz::wait(.3f * static_cast<float>(i)), vz::moveBy({half, 60}, HOPS / 2, vz::Ease::SineOut),
                         vz::moveBy({half, -60}, HOPS / 2, vz::Ease::SineIn)));
    }
    auto factor = kit::label(place, {.at = {BOXES, 340}, .z = 3}, fmt::format("×{}", times),
                             {.size = 116,
                              .color = vz::Color(0xffe45a),
                              .face = vz::Face::Serif,
                              .outline = 12,
                              .outlineColor = vz::Color(0x7a1734)});
    factor->scale = {.3f, .3f};
    factor->run(vz::seq(vz::wait(.3f), vz::scaleTo(1, .3f, vz::Ease::BackOut)));
}

void NActivityPanel::go()
{
    if (function_)
        Door::open(function_);
}

}
