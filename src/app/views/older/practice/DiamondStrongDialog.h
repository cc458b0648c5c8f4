#pragma once
#include "app/models/heroes/SlayersModel.h"
#include "app/views/common/BuyDialog.h"

namespace practice {

/// Buys levels of one part of a hero's magic, for diamonds alone.
class DiamondStrongDialog : public QuantityDialog
{
public:
    DiamondStrongDialog(SlayersModel& model, int64_t hero, int place, const msg::HeroMagic& magic);
    void build() override;

private:
    double costOf(const Price& price, int64_t levels) const override;
    void changed() override;
    const Price* unaffordablePrice() const override;
    void onOk() override;

    SlayersModel& model_;
    vz::OwnerRef screen_;
    int64_t hero_;
    int place_;
    msg::HeroMagic magic_;
};

}
