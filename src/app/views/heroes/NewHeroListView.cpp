#include "app/views/heroes/NewHeroListView.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/Sockets.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/events/role.h"
#include "app/manager/screens.h"
#include "app/manager/texts.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/NewHeroListItem.h"
#include "app/views/common/PublicPanel.h"
#include "message/hero.pb.h"
#include "table/functions.pb.h"

static const vz::Shows<heroes::NewHeroListView> shows{NEW_HERO_LIST_VIEW};

namespace heroes {

using vz::Size;

namespace {

constexpr float FOOT = 80, COLUMN = 186;

enum Text : int64_t {
    TEXT_ALL = 2737,
    TEXT_OWNED = 990006,
    TEXT_CAN_CALL = 990005,
    TEXT_POWER = 990007,
    TEXT_ASK = 990008
};

}

void NewHeroListView::build()
{
    showBg("ui/home_dusk")->tint = vz::Color(0x5a62a0);
    attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(app.configUtils->getFunctionByEntry(FUNCTION_HERO)->name()),
                             .resType = {ITEM_DIAMOND_ENTRY, ITEM_GOLD_ENTRY, ITEM_ENERGY_ENTRY}}));
    add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 2}, "ui/bottom", Size{size.w, FOOT});
    foot_ = add<Node>({.anchor = {0, 0}, .z = 3}, Size{size.w, FOOT});
    std::vector<std::string> titles{text(TEXT_ALL)};
    for (int vocation : HERO_TYPE_LIST)
        titles.push_back(text(vocation));
    kit::column(*this, {.at = {size.w - COLUMN + 8, FOOT + 8}, .anchor = {0, 0}}, {COLUMN - 14, size.h - FOOT - 84},
                titles, [this](int vocation) {
                    vocation_ = vocation;
                    fill();
                });
    listen(app.events, NEW_HERO, &NewHeroListView::fill);
    listen(app.events, HERO_LIST_VIEW_RED_POT_REFRESH, &NewHeroListView::fill);
}

void NewHeroListView::onFocus()
{
    fill();
}

/// Two rows, the lower one half a card further on.
void NewHeroListView::fill()
{
    constexpr float STEP = 230, LEFT = 44;
    auto cell = NewHeroListItem::SIZE;
    auto tab = HeroListModel().getHeroListByTab(vocation_);
    auto entries = tab.there;
    entries.insert(entries.end(), tab.lacking.begin(), tab.lacking.end());
    if (list_)
        list_->remove();
    Size view{size.w - COLUMN, size.h - FOOT - 62};
    auto list = add<vz::ScrollView>({.at = {0, FOOT}, .anchor = {0, 0}, .z = 1}, view, vz::ScrollView::Way::Sideways);
    list_ = list;
    auto columns = static_cast<float>((entries.size() + 1) / 2);
    list->setContentSize({std::max(view.w, LEFT + columns * STEP + cell.w / 2 + 30), view.h});
    bool isFirst = true;
    for (size_t i = 0; i < entries.size(); i++) {
        auto column = static_cast<float>(i / 2);
        bool isLower = i % 2;
        auto item = list->content()->add<NewHeroListItem>(
            {.at = {LEFT + column * STEP + (isLower ? STEP / 2 : 0), isLower ? 16 : view.h - cell.h - 16},
             .anchor = {0, 0}},
            entries[i]);
        item->onClick = [this, entry = entries[i]] { choose(entry); };
        if (entries[i].hero && std::exchange(isFirst, false) && app.guideModel)
            for (int64_t step : {10190, 10180, 10220, 10260})
                app.guideModel->setCheckPoint(step, item, FUNCTION_HERO_LIST);
    }
    showSum();
}

void NewHeroListView::showSum()
{
    HeroListModel model;
    auto all = model.getAllHerosData();
    auto owned = std::ranges::count_if(all, [](auto& entry) { return entry.hero != nullptr; });
    auto ready = std::ranges::count_if(all, [](auto& entry) { return entry.stone && entry.stone->canActive; });
    foot_->removeChildren();
    float x = 34;
    auto fact = [&](int64_t name, const std::string& value) {
        auto label = kit::label(*foot_, {.at = {x, 34}, .anchor = {0, .5f}}, text(name),
                                style::LABEL.sized(19).colored(vz::Color(0xb9c8ff)));
        auto number = kit::label(*foot_, {.at = {x + label->size.w + 10, 34}, .anchor = {0, .5f}}, value,
                                 style::LABEL.sized(22).colored(vz::Color(0xffe98a)));
        x = number->position.x + number->size.w + 44;
    };
    fact(TEXT_OWNED, fmt::format("{} / {}", owned, all.size()));
    fact(TEXT_CAN_CALL, std::to_string(ready));
    fact(TEXT_POWER, std::to_string(app.roleModel->getTotalAbility()));
}

void NewHeroListView::choose(const HeroListModel::Entry& entry)
{
    if (entry.hero)
        return app.scene->pushView(HERO_VIEW, {.hero_entry = entry.hero->entry()});
    if (!entry.stone || !entry.stone->canActive)
        return app.scene->openPanel(GAIN_RESOURCE_PANEL, entry.info().item(), HeroListModel::getActiveHeroCost(entry));
    ConfirmDialogData data{.alertTxt =
                               text(TEXT_ASK, {HeroListModel::getActiveHeroCost(entry), text(entry.info().name())})};
    data.okFun = [entry = entry.info().entry()] {
        msg::HeroCallReq request;
        request.set_hero_entry(entry);
        app.sockets->send(SOCKET_GAME, request, app.roleModel->life());
    };
    vz::make<AlertDialog>(std::move(data))->open();
}

}
