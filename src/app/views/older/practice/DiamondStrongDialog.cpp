#include "app/views/older/practice/DiamondStrongDialog.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/rules/practice.h"

namespace practice {

enum Text : int64_t { TEXT_COST = 12, TEXT_LEVELS = 992027 };

DiamondStrongDialog::DiamondStrongDialog(SlayersModel& model, int64_t hero, int place, const msg::HeroMagic& magic)
    : QuantityDialog({ITEM_DIAMOND_ENTRY}, {{ITEM_DIAMOND_ENTRY, 0}}, highestMagic() - magicLevel(magic),
                     {WORD_WAKE_BY_DIAMONDS, WORD_OK, TEXT_LEVELS, TEXT_COST}),
      model_(model), screen_(model.ownerRef()), hero_(hero), place_(place), magic_(magic)
{}

/// Shows the cancel button, which a QuantityDialog hides, and puts OK opposite to it.
void DiamondStrongDialog::build()
{
    QuantityDialog::build();
    okBtn->position.x = size.w - cancelBtn->position.x;
    cancelBtn->visible = true;
}

double DiamondStrongDialog::costOf(const Price&, int64_t levels) const
{
    return static_cast<double>(magicDiamondCost(magicExpToLevel(place_, magic_, magicLevel(magic_) + levels)));
}

const QuantityDialog::Price* DiamondStrongDialog::unaffordablePrice() const
{
    auto& price = prices_.front();
    bool canPay = static_cast<double>(app.role().getDiamond()) >= costOf(price, quantity());
    return canPay ? nullptr : &price;
}

void DiamondStrongDialog::changed()
{
    amounts.front()->setColor(unaffordablePrice() ? style::NOT_ENOUGH : style::COST);
}

void DiamondStrongDialog::onOk()
{
    if (!screen_.expired()) // the screen may have been closed meanwhile, for example by a fight
        model_.heroMagicLevelupReq(hero_, place_, magicLevel(magic_) + quantity());
}

}
