#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/profile.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/rules/profile.h"
#include "app/views/common/Item.h"
#include "app/views/common/LayerDialog.h"
#include "vz/TextField.h"
#include "vz/ranges.h"

namespace profile {

namespace {

enum Text {
    TEXT_TITLE = 91100641,
    TEXT_WHY = 91100642,
    TEXT_WRONG = 91100643,
    TEXT_PRIZES = 91100644,
    TEXT_HINT = 91100646,
    TEXT_BIND = 91100649,
    TEXT_BOUND = 91100650,
    TEXT_EMPTY = 91100651,
};

}

/// Binds a phone number to the account, once, for a prize.
class CellPhoneDialog : public LayerDialog
{
public:
    CellPhoneDialog() : LayerDialog(text(TEXT_TITLE), {655, 450}) {}
    void build() override;

private:
    void phoneBindReq();
    void onPhoneBound();
    void onItemsChanged();

    std::vector<ConfigUtils::Prize> prizes_ = app.configUtils->getPhoneBindItem();
    vz::TextField* field_ = nullptr;
    std::string number_; // the number that was sent
};

static const vz::RegisterScreen<CellPhoneDialog> registration{CELL_PHONE_DIALOG};
static const Door door{FUNCTION_PHONE_BIND, [] { app.scene->openPanel(CELL_PHONE_DIALOG); }};

void CellPhoneDialog::build()
{
    LayerDialog::build();
    float middle = bg->size.w / 2;
    auto card = kit::card(*bg, {.at = {middle, 244}}, {bg->size.w - 64, 300});
    float x = card->size.w / 2;
    kit::label(*card, {.at = {x, 262}}, text(TEXT_WHY), style::PAPER.sized(20));
    auto box = card->add<vz::NinePatch>({.at = {x, 206}}, "ui/input", vz::Size{360, 47});
    field_ = box->add<vz::TextField>(
        {.at = box->center(), .anchor = {.5f, .5f}},
        vz::TextField::Options{.size = {330, 35}, .style = style::PAPER.sized(24), .placeholder = text(TEXT_HINT)});
    constexpr float ICON = 84, STEP = 96;
    float at = x - STEP * static_cast<float>(prizes_.size() - 1) / 2;
    for (auto& prize : prizes_) {
        card->add<Item>({.at = {at, 116}}, Item::Data{prize.entry, prize.amount, prize.category}, ICON);
        at += STEP;
    }
    kit::label(*card, {.at = {x, 42}}, text(TEXT_PRIZES), style::PAPER.colored(style::INK_LABEL));
    kit::button(
        *bg, {.at = {middle, 54}}, text(TEXT_BIND), kit::ButtonKind::Yellow, [this] { phoneBindReq(); }, 184);
    listen(app.events, PHONE_BIND_RESPONSE, &CellPhoneDialog::onPhoneBound);
    listen(app.events, ITEM_INFO_CHANGED, &CellPhoneDialog::onItemsChanged);
}

void CellPhoneDialog::phoneBindReq()
{
    if (field_->text().empty())
        return toast(TEXT_EMPTY);
    if (!isPhone(field_->text()))
        return toast(TEXT_WRONG);
    number_ = field_->text();
    app.roleModel->phoneBindReq(number_);
}

void CellPhoneDialog::onPhoneBound()
{
    toast(TEXT_BOUND);
    app.roleModel->setPhone(number_);
    app.events.dispatch(REFRESH_HOME_LEFT_BTNS);
}

/// The prize for binding the phone comes as a change of the player's items. If just the items of the prize have
/// changed, announces it and closes the dialog.
void CellPhoneDialog::onItemsChanged()
{
    auto& changed = app.roleModel->getLastChangedItemList();
    bool hasAll = std::ranges::all_of(prizes_, [&](auto& prize) { return changed.contains(prize.entry); });
    if (!hasAll || changed.size() != prizes_.size())
        return;
    std::vector<GainedPrize> gained;
    for (auto& prize : prizes_)
        gained.push_back({.entry = prize.entry, .amount = prize.amount, .category = prize.category});
    app.events.dispatch(PRIZES_GAINED, gained);
    close();
}

}
