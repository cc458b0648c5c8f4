#pragma once
#include "app/models/pagoda/ParadiseModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/LayerDialog.h"

namespace pagoda {

/// Full-screen choice between three opponents, worth one to three stars.
class FightInfoShowPanel : public vz::Node
{
public:
    FightInfoShowPanel(ParadiseModel& model, ParadiseModel::Enemies enemies);
    void build() override;

    /// Shows the player's team with its wounds; called again when the line-up may have changed.
    void showTeam();

    std::function<void()> onBack;

private:
    void showEnemy(int64_t difficulty, bool isBest);
    void close();

    ParadiseModel& model_;
    ParadiseModel::Enemies enemies_;
    Node* footer_ = nullptr;
};

/// An opponent's heroes.
class PlayerHeroInfoDialog : public LayerDialog
{
public:
    explicit PlayerHeroInfoDialog(msg::ParadiseEnemyOption enemy);
    void build() override;

private:
    msg::ParadiseEnemyOption enemy_;
};

/// Buffs that cost stars, each with a button. Used on a floor and after a sweep.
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

/// The prizes of the floor's box, with a button to open it again for diamonds.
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

/// Special offers at the end of a climb.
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

/// Skips all floors that were won with three stars before: first the fights' prizes, then the boxes, then the buffs.
class ThreeSweepPanel : public LayerDialog
{
public:
    explicit ThreeSweepPanel(ParadiseModel& model);
    void build() override;

private:
    void onClimbChanged(const Prizes& prizes);
    void refresh();
    void showStart();
    void showBoxes();
    void showBuffs();
    void showPrizes();

    ParadiseModel& model_;
    Prizes prizes_; // prizes of the last step
    Node* content_ = nullptr;
};

/// After a defeat: asks whether to revive the team. If the dialog is closed, the team stays as it is until the player
/// comes back.
class ParadiseReliveDialog : public BaseConfirmDialog
{
public:
    ParadiseReliveDialog();
    void build() override;
};

}
