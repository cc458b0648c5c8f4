#include "app/views/profile/ChangeNameDialog.h"
#include "app/config/localized.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/home.h"
#include "app/manager/toast.h"
#include "app/rules/displayInfo.h"
#include "vz/trim.h"

namespace profile {

namespace {

enum Text : int64_t { TEXT_HINT = 1482, TEXT_FREE = 1483, TEXT_EMPTY = 1484 };

constexpr int LONGEST = 30;

}

ChangeNameDialog::ChangeNameDialog(PlayerModel& model)
    : BaseConfirmDialog({.titleTxt = text(WORD_RENAME)}), model_(model)
{}

void ChangeNameDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn(); // the usual OK would close the dialog before the server has accepted the name
    addNameField();
    int64_t cost = PlayerModel::getChangeNameCostNum();
    addOkButton(cost);
    showCost(cost);
    listen(app.events, GET_NEW_NICK_NAME_EVENT,
           [this](const msg::RandomNicknameRes& reply) { name_->setText(localized(reply.new_nickname())); });
    listen(app.events, PLAYER_NICK_NAME_CHANGE_SUCCES_EVENT, [this] { close(); });
}

void ChangeNameDialog::addNameField()
{
    auto& paper = *infoWarpBg;
    float width = paper.size.w - 106;
    auto box = paper.add<vz::NinePatch>({.at = paper.center()}, "ui/input", vz::Size{width, 47});
    name_ = box->add<vz::TextField>({.at = {14, 23}, .anchor = {0, .5f}},
                                    vz::TextField::Options{.size = {width - 74, 35},
                                                           .style = style::PAPER.sized(20),
                                                           .placeholder = text(TEXT_HINT),
                                                           .maxLength = LONGEST});
    auto dice = box->add<vz::Button>({.at = {width - 26, 23}, .z = 2},
                                     vz::Button::Options{.picture = "image/common/btn/randBtn.png",
                                                         .sound = UI_EFFECT_MUSIC::UI_DICE,
                                                         .coolDown = 0});
    dice->scale = {.5f, .5f};
    dice->onClick = [this] { model_.randNickName(name_->text()); }; // the server proposes another name than this one
}

void ChangeNameDialog::addOkButton(int64_t cost)
{
    constexpr float WIDTH = 184;
    kit::button(
        *this, {.at = {size.w / 2 + 60, 50}}, text(WORD_OK), kit::ButtonKind::Yellow,
        [this, cost] {
            if (cost > 0)
                vz::playButtonSound(UI_EFFECT_MUSIC::UI_Diamond);
            confirm();
        },
        WIDTH);
}

/// The price on the left of the button, or that the change is free.
void ChangeNameDialog::showCost(int64_t cost)
{
    if (cost > 0)
        kit::price(*this, {.at = {size.w / 2 - 46, 50}, .anchor = {1, .5f}}, displayInfo(ITEM_DIAMOND_ENTRY).picture,
                   std::to_string(cost), style::LABEL.sized(22));
    else
        kit::label(*this, {.at = {size.w / 2 - 46, 50}, .anchor = {1, .5f}}, text(TEXT_FREE), style::LABEL);
}

void ChangeNameDialog::confirm()
{
    auto name = vz::trimmed(name_->text());
    name.empty() ? toast(TEXT_EMPTY) : model_.requestSetNickName(name);
}

}
