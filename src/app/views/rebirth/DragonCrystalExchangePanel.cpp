#include "app/views/rebirth/DragonCrystalExchangePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/dragonsoul.h"
#include "app/manager/screens/rebirth.h"
#include "app/manager/toast.h"
#include "app/views/common/purchases.h"
#include "app/views/dragonsoul/crystals.h"
#include "app/views/rebirth/confirmations.h"
#include "message/login.pb.h"
#include "table/dragonsoul.pb.h"

namespace rebirth {

using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_ASK_CRYSTAL = 996075,
    TEXT_CRYSTAL_YIELD = 996074,
    TEXT_NOTHING_BACK = 4480,
    TEXT_NO_CRYSTAL = 48987,
};

}

/// A crystal is taken apart: it is gone then, and the player gets back what he has put into it. Events and requests
/// call that "destroy" or "reborn".
DragonCrystalExchangePanel::DragonCrystalExchangePanel(Model model) : RebirthPanel(std::move(model))
{
    auto& events = this->model->events;
    listen(app.events, DRAGON_CRYSTAL_CHOOSE, [this](int64_t crystal) {
        if (app.scene->getTopViewName() != RENASCENCE_VIEW.name)
            return; // another screen has opened above this one since
        crystal_ = crystal;
        refresh();
    });
    listen(events, UPDATE_DRAGON_CRYSTAL_BACK_AWARDS, &DragonCrystalExchangePanel::ask);
    listen(events, DRAGON_CRYSTAL_DESTROY_SUCCESS_EVENT, [this] {
        crystal_ = 0;
        refresh();
    });
}

void DragonCrystalExchangePanel::ask(const Refund& refund)
{
    if (refund.id != crystal_)
        return; // the player has chosen another one since
    auto& crystals = app.roleModel->getDragonCrystals();
    auto crystal = crystals.find(crystal_);
    auto row =
        crystal == crystals.end() ? nullptr : app.configUtils->getDragonCrystalInfoByEntry(crystal->second.entry());
    if (!row || refund.prizes.empty())
        return toast(TEXT_NOTHING_BACK);
    vz::make<RebornDialog>(
        RebornDialog::Options{
            .question = text(TEXT_ASK_CRYSTAL, nameAndColor(text(row->name()), row->quality())),
            .cost = row->destory_cost_num(),
            .title = text(TEXT_CRYSTAL_YIELD),
            .prizes = refund.prizes,
            .act = [model = model, crystal = crystal_] { model->requestDragonCrystalReborn(crystal); }})
        ->open();
}

void DragonCrystalExchangePanel::show()
{
    auto& crystals = app.roleModel->getDragonCrystals();
    auto crystal = crystals.find(crystal_);
    Vec2 at{SIZE.w / 2, SIZE.h / 2 + 50};
    if (crystal == crystals.end())
        return showPlace(at, {180, 180}, [this] { pick(); });
    int64_t entry = crystal->second.entry();
    paper->add<Item>({.at = at}, Item::Data{.entry = entry, .category = TYPE_DRAGON_CRYSTAL}, 170.f)->onClick =
        [this](Item&) { pick(); };
    auto info = displayInfo(entry, TYPE_DRAGON_CRYSTAL);
    kit::label(*paper, {.at = at - Vec2{0, 112}}, info.name,
               style::PAPER.sized(22).colored(style::qualityInk(static_cast<int>(info.quality))));
    auto row = app.configUtils->getDragonCrystalInfoByEntry(entry);
    int64_t cost = row ? row->destory_cost_num() : 0;
    showAction(text(WORD_TAKE_APART), ITEM_DIAMOND_ENTRY, cost, [this, cost] {
        if (diamondEnoughJudge(cost))
            model->requestCheckDragonCrystalDestroyInfo(crystal_);
    });
}

/// Lets the player choose a crystal to take apart, from those that no dragon wears. The choice comes back with the
/// event DRAGON_CRYSTAL_CHOOSE.
void DragonCrystalExchangePanel::pick()
{
    if (dragonsoul::DragonCrystalBag::unequipped().empty())
        return toast(TEXT_NO_CRYSTAL);
    constexpr int64_t NO_HOLE = 0; // a hole is a dragon's place for a crystal; this one isn't chosen for a dragon
    vz::make<dragonsoul::DragonCrystalBag>(NO_HOLE, dragonsoul::DragonCrystalBag::Destroy)->open();
}

}
