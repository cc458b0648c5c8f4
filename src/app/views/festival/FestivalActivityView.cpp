#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/festival.h"
#include "app/manager/screens/festival.h"
#include "app/models/home/Door.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/SmoothView.h"
#include "app/views/common/stage.h"
#include "app/views/festival/FestivalHost.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/TabGroup.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_MARKET = 9109,
    TEXT_NOTHING = 48811,
    TEXT_NEW_YEAR = 150595,
};

struct FestivalTab : vz::Button
{
    using Button::Button;
    Node* light = nullptr; // behind the chosen tab
};

/// The market during festivals: tabs on the left, the chosen activity's keeper in the middle, its panel on the right.
class FestivalActivityView : public SmoothView
{
public:
    void build() override;
    void onFocus() override;

private:
    void showSign();
    void showMiddle();
    vz::Ptr<vz::Button> tabOf(const GMActivityTab& tab);
    void fill();
    int tabToOpen(const std::vector<GMActivityTab>& activities) const;
    void showDots();

    Node* content_ = nullptr; // in the middle of wide screens
    Node* left_ = nullptr;
    vz::ScrollView* list_ = nullptr;
    vz::TabGroup<GMActivityTab>* tabs_ = nullptr;
    std::vector<std::pair<std::string, vz::Sprite*>> dots_; // by key
    FestivalHost* host_ = nullptr;
    Headline headline_;
    Node* nothing_ = nullptr;
    vz::NinePatch *window_ = nullptr, *column_ = nullptr;
};

const vz::RegisterScreen<FestivalActivityView> registration{FESTIVAL_ACTIVITY_VIEW};
const Door door{FUNCTION_FESTIVAL, FESTIVAL_ACTIVITY_VIEW};

constexpr Size TAB{142, 106};

/// Whether it is new year 2018, when the market has a name of its own. A server's clock can still be set to those days.
bool isNewYear()
{
    constexpr int64_t FROM = 1518624000, TO = 1519574399; // both exclusive
    int64_t now = vz::Clock::get().serverTime();
    return FROM < now && now < TO;
}

void FestivalActivityView::build()
{
    showBg("ui/bg_festival");
    content_ = addDesignNode(*this);
    showMiddle();
    window_ = kit::panel(*content_, {.at = {808, 287}}, {644, 562});
    host_ = content_->add<FestivalHost>({.at = {498, 18}, .anchor = {0, 0}}, ACTIVITY_POS_FESTIVAL, Size{620, 538});
    host_->onShow = [this](const GMActivityDetail* detail) { headline_.show(detail); };
    host_->showRules(*content_, {.at = {458, 598}, .z = 1});
    left_ = content_->add<Node>({.anchor = {0, 0}, .z = 1}, Size{180, content_->fromScreen({0, size.h}).y});
    showSign();
    attach(vz::make<PublicPanel>(PublicPanel::Options{
               .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY}, .hideBg = true}))
        ->showEnterAction();

    auto& events = host_->model().events;
    listen(events, FestivalActivityModel::FESTIVAL_UPDATE_WHOLE, &FestivalActivityView::fill);
    listen(events, FestivalActivityModel::FESTIVAL_UPDATE_RED_POINT, &FestivalActivityView::showDots);
    listen(app.events, UPDATE_FESTIVAL_OPEN_CHANGE_EVENT, [this](int pos) {
        if (pos == ACTIVITY_POS_FESTIVAL)
            fill();
    });
}

void FestivalActivityView::onFocus()
{
    SmoothView::onFocus();
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_FESTIVAL);
    vz::Audio::get().play("Mode_Firework");
    host_->onFocus();
    left_->position.x = -size.w;
    left_->run(vz::moveTo({}, .2f));
}

void FestivalActivityView::showSign()
{
    column_ = kit::field(*left_, {.at = {85, left_->size.h / 2 - 46}}, {158, left_->size.h - 108}, .82f);
    list_ = left_->add<vz::ScrollView>({.at = {8, 14}, .anchor = {0, 0}}, Size{154, left_->size.h - 120});
    auto sign = left_->add<vz::Sprite>({.at = {87, left_->size.h + 4}, .anchor = {.5f, 1}, .z = 1}, "ui/festival_sign");
    kit::label(*left_, {.at = {87, left_->size.h - 48}, .z = 2}, text(isNewYear() ? TEXT_NEW_YEAR : TEXT_MARKET),
               style::TITLE.sized(30).colored(vz::Color(0xfff6c8)));
    sign->size = {182, sign->size.h * 182 / std::max(1.f, sign->size.w)};
}

void FestivalActivityView::showMiddle()
{
    auto gold = style::TITLE.colored(vz::Color(0xffe98a));
    headline_.title = kit::label(*content_, {.at = {310, 602}, .z = 1}, "", gold.sized(36));
    headline_.time =
        kit::label(*content_, {.at = {310, 563}, .z = 1}, "", style::LABEL.sized(17).colored(vz::Color(0xd4deff)));
    headline_.keeper = content_->add<Keeper>({.at = {322, 40}});
    nothing_ = content_->add<vz::NinePatch>({.at = {568, 220}}, "ui/ribbon_toast", Size{620, 64});
    kit::label(*nothing_, {.at = nothing_->center()}, text(TEXT_NOTHING), style::TITLE.sized(28));
    nothing_->visible = false;
}

vz::Ptr<vz::Button> FestivalActivityView::tabOf(const GMActivityTab& tab)
{
    auto button =
        vz::make<FestivalTab>(vz::Button::Options{.picture = "", .size = TAB, .sound = UI_EFFECT_MUSIC::UI_TAB_A});
    auto& face = *button->face();
    auto light = button->light = face.add<Node>({.z = -1}, TAB);
    kit::row(*light, {.at = light->center()}, TAB, kit::Row::Gold);
    auto rays = light->add<vz::Sprite>({.at = {TAB.w / 2, 66}}, "ui/fx_rays");
    rays->size = {98, 98};
    rays->run(vz::forever(vz::rotateBy(-720, 10)));
    face.add<vz::Sprite>({.at = {TAB.w / 2, 66}}, fmt::format("image/configImage/activityIcon/{}.png", tab.icon))
        ->size = {66, 66};
    kit::label(face, {.at = {TAB.w / 2, 18}}, tab.short_title, style::LABEL.sized(20))->shrinkTo(TAB.w - 8, 13);
    return button;
}

/// The tab of the activity that is shown already; else the first one with a red dot; else the first one.
int FestivalActivityView::tabToOpen(const std::vector<GMActivityTab>& activities) const
{
    auto tab = std::ranges::find(activities, host_->shown(), &GMActivityTab::keyName);
    if (tab == activities.end())
        tab = std::ranges::find_if(activities,
                                   [this](auto& each) { return host_->model().getRedPotByKeyName(each.keyName); });
    return tab == activities.end() ? 0 : static_cast<int>(tab - activities.begin());
}

/// Lists the present activities as tabs, or says that there are none.
void FestivalActivityView::fill()
{
    constexpr float STEP = 110;
    auto activities = host_->model().getLeftSimpleData();
    auto& content = *list_->content();
    content.removeChildren();
    dots_.clear();
    list_->setContentSize({154, std::max(list_->size.h, STEP * static_cast<float>(activities.size()))});
    tabs_ = content.add<vz::TabGroup<GMActivityTab>>(
        {.at = {6, content.size.h - 6}}, vz::TabGroup<GMActivityTab>::Options{.column = true, .gap = STEP - TAB.h},
        [this](const GMActivityTab& tab, int) { return tabOf(tab); });
    tabs_->onLook = [](vz::Button& tab, bool isChosen) { static_cast<FestivalTab&>(tab).light->visible = isChosen; };
    tabs_->onChange = [this](const GMActivityTab& tab) { host_->show(tab.keyName); };
    tabs_->fill(activities, tabToOpen(activities));
    for (int i = 0; i < tabs_->count(); i++)
        dots_.emplace_back(activities[static_cast<size_t>(i)].keyName, kit::dot(*tabs_->tab(i)));
    nothing_->visible = activities.empty();
    window_->visible = column_->visible = !activities.empty();
    if (activities.empty())
        host_->show("");
    showDots();
    host_->model().reqRedPointInfo();
}

void FestivalActivityView::showDots()
{
    for (auto& [key, dot] : dots_)
        dot->visible = host_->model().getRedPotByKeyName(key);
}

}
