#pragma once
#include "app/models/pagoda/ParadiseModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/LayerDialog.h"

namespace pagoda {

/// Three opponents, worth one to three stars. Over the whole screen.
class FightInfoShowPanel : public vz::Node
{
public:
    FightInfoShowPanel(ParadiseModel& model, ParadiseModel::Enemies enemies);
    void build() override;

    /// The own team with its wounds; it may have changed.
    void showTeam();

    std::function<void()> onBack;

private:
    void showEnemy(int64_t difficulty, bool isBest);
    void close();

    ParadiseModel& model_;
    ParadiseModel::Enemies enemies_;
    Node* foot_ = nullptr;
};

/// Whom an opponent leads.
class PlayerHeroInfoDialog : public LayerDialog
{
public:
    explicit PlayerHeroInfoDialog(msg::ParadiseEnemyOption enemy);
    void build() override;

private:
    msg::ParadiseEnemyOption enemy_;
};

/// Buffs for stars, each with a button below it; the same on a floor and after a sweep.
class BuffCards : public vz::Node
{
public:
    BuffCards(vz::Size size, ParadiseModel& model) : Node(size), model_(model) {}
    void build() override;
    void refresh();

private:
    ParadiseModel& model_;
};

class BuySpellPanel : public LayerDialog
{
public:
    explicit BuySpellPanel(ParadiseModel& model);
    void build() override;
    bool isBuyBuff() const;

private:
    ParadiseModel& model_;
};

/// What was in the floor's box, and once more for diamonds.
class FloorBoxDetailPanel : public LayerDialog
{
public:
    FloorBoxDetailPanel(ParadiseModel& model, const Prizes& prizes);
    void build() override;
    void updataData(const Prizes& prizes);

private:
    void refresh();

    ParadiseModel& model_;
    Prizes prizes_;
    Node* content_ = nullptr;
};

/// Bargains at the end of a climb.
class BoxDetailPanel : public LayerDialog
{
public:
    explicit BoxDetailPanel(ParadiseModel& model);
    void build() override;

private:
    void refresh();
    void showBox(const msg::PagodaSuperBox& box, float x);

    ParadiseModel& model_;
    Node* content_ = nullptr;
};

/// Past all floors that were won with three stars: first what the fights pay, then the boxes, then the buffs.
class ThreeSweepPanel : public LayerDialog
{
public:
    explicit ThreeSweepPanel(ParadiseModel& model);
    void build() override;

private:
    void goOn(const Prizes& prizes);
    void refresh();
    void showStart();
    void showBoxes();
    void showBuffs();
    void showPrizes();

    ParadiseModel& model_;
    Prizes prizes_; // of the last step
    Node* content_ = nullptr;
};

/// Everybody is down: get up again or let it be. Whoever closes it stays down until he comes back to it.
class ParadiseReliveDialog : public BaseConfirmDialog
{
public:
    ParadiseReliveDialog();
    void build() override;
};

}
