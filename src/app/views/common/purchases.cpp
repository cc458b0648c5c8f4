#include "app/views/common/purchases.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleBase.h"
#include "app/models/store/RechargeModel.h"
#include "app/views/common/ConfirmDialog.h"

namespace {

enum Text {
    TEXT_DIAMONDS_SHORT = 2534,
    TEXT_RECHARGE = 2535,
};

}

void gotoRecharge(int tab)
{
    auto open = [tab] { app.scene->pushView(RECHARGE_VIEW, tab); };
    auto& model = app.rechargeModel;
    // A team's room sets this call, by which the player leaves the room.
    auto leaveRoom = model ? model->callBackBeforJudge : nullptr;
    if (!leaveRoom)
        return open();
    auto leaveAndOpen = [open, leaveRoom] {
        leaveRoom();
        open();
    };
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.alertTxt = model->beforJudgeData.alertTxt,
                                                  .okTxt = model->beforJudgeData.okTxt,
                                                  .okFun = leaveAndOpen})
        ->open();
}

void offerRecharge(const std::string& question)
{
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.alertTxt = question,
                                                  .okTxt = text(TEXT_RECHARGE),
                                                  .okFun = [] { gotoRecharge(RECHARGE_PRODUCTS); }})
        ->open();
}

bool diamondEnoughJudge(int64_t cost)
{
    bool isEnough = app.role().getDiamond() >= cost;
    if (!isEnough)
        offerRecharge(text(TEXT_DIAMONDS_SHORT));
    return isEnough;
}

void openSourceOf(int64_t item)
{
    switch (item) {
    case ITEM_GOLD_ENTRY:
        return app.scene->openPanel(GOLD_POINTING_DIALOG);
    case ITEM_DIAMOND_ENTRY:
        return gotoRecharge(RECHARGE_PRODUCTS);
    case ITEM_ENERGY_ENTRY:
        return app.scene->openPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::ENERGY});
    case ITEM_VITALITY_ENTRY:
        return app.scene->openPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::VITALITY});
    case ITEM_EXPLORE_FIGHT:
        return app.scene->openPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::TICKETS});
    }
    constexpr int64_t ANY_AMOUNT = 0;
    app.scene->openPanel(GAIN_RESOURCE_PANEL, item, ANY_AMOUNT);
}
