#pragma once
#include "app/models/pagoda/ParadiseModel.h"
#include "app/views/common/LayerDialog.h"

namespace table {
class PagodaBuffInfo;

}

namespace pagoda {

/// Buffs that cost stars, each with a button. Used on a floor and after a sweep.
class BuffCards : public vz::Node
{
public:
    BuffCards(vz::Size size, ParadiseModel& model) : Node(size), model_(model) {}
    void build() override;
    void refresh();

private:
    void showBuff(int index, const table::PagodaBuffInfo& buff, float x);

    ParadiseModel& model_;
};

/// The buffs on a floor. The player can buy several before going on.
class BuySpellPanel : public LayerDialog
{
public:
    explicit BuySpellPanel(ParadiseModel& model);
    void build() override;
    bool isBuyBuff() const;

private:
    ParadiseModel& model_;
};

}
