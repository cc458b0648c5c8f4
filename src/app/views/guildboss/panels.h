#pragma once
#include "app/models/guildboss/GveModel.h"
#include "app/views/arena/AwardRender.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/LayerDialog.h"
#include "table/guild_instance.pb.h"
#include "vz/GridView.h"

namespace guildboss {

/// Fifty small boxes, of which each member can open one. Shows who has opened which, and what was in it.
class GveBoxesDialog : public LayerDialog
{
public:
    GveBoxesDialog(GveModel& model, GveModel::Box box);
    void build() override;

private:
    void show(const GveModel::Box& box);
    vz::Ptr<Node> cellOf(int64_t lid);
    void choose(int64_t lid);
    const msg::GveKillBoxRecord* ownRecord() const;

    GveModel& model_;
    GveModel::Box box_;
    vz::Label* words_ = nullptr;
    vz::GridView<int64_t>* boxGrid_ = nullptr;
};

/// Chooses the stage at which the guild continues tomorrow. Only the guild's officers can choose.
class GveResetDialog : public BaseConfirmDialog
{
public:
    explicit GveResetDialog(GveModel& model);
    void build() override;

private:
    void onOk() override;
    void showOptions();

    GveModel& model_;
    int64_t rule_;
    std::vector<vz::Button*> options_;
};

/// Prizes for each completed stage.
class GveChapterBoxPanel : public LayerDialog
{
public:
    explicit GveChapterBoxPanel(GveModel& model);
    void build() override;

private:
    vz::Ptr<arena::AwardRender> cardOf(const table::GveInfo& row);

    GveModel& model_;
    vz::GridView<const table::GveInfo*>* list_ = nullptr;
};

/// The beaten boss has run away. Fighting it again brings another prize.
class GVEDefaultBossPanel : public LayerDialog
{
public:
    GVEDefaultBossPanel(const table::GveInfo& row, std::function<void()> chase);
    void build() override;

private:
    const table::GveInfo& row_;
    std::function<void()> chase_;
};

/// Buys one more fight. The price can rise with each purchase of the day.
void buyFight(std::function<int64_t()> bought, std::function<void()> buy);

/// Opens the rankings: members by damage, guilds by stages.
void openRankings(const RankingReturn& shown = {});

}
