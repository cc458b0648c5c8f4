#include "app/views/guildboss/panels.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/DailyPurchase.h"
#include "app/rules/guildboss.h"
#include "app/views/common/Item.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/purchases.h"
#include "app/views/guildboss/GveItem.h"
#include "app/views/rankings/RankingDialog.h"
#include "message/login.pb.h"
#include "vz/ranges.h"

namespace guildboss {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_NOT_NOW = 4270,
    TEXT_NOT_YOURS = 4271,
    TEXT_NO_MORE = 4273,
    TEXT_NO_RIGHT = 4274,
    TEXT_GO_ON = 4275,
    TEXT_GO_BACK = 4276,
    TEXT_FROM = 4277,
    TEXT_TOO_LATE = 4474,
    TEXT_BUY = 4475,
    TEXT_DAMAGE = 48010,
    TEXT_PROGRESS = 48011,
    TEXT_SOLD_OUT = 48531,
    TEXT_LESSON = 91200305,
    TEXT_CHOOSE = 91200306,
    TEXT_FOUND = 91200307,
    TEXT_OF_OTHERS = 91200308,
    TEXT_RAN_AWAY = 91200309,
};
}

// --- boxes

GveBoxesDialog::GveBoxesDialog(GveModel& model, GveModel::Box box)
    : LayerDialog(text(box.number == LAST_HIT_BOX ? WORD_BOSS_LAST_BLOW : WORD_GUILD_BOX), {976, 540}), model_(model),
      box_(std::move(box))
{}

void GveBoxesDialog::build()
{
    constexpr Size GRID{920, 400}, LID{132, 118};
    LayerDialog::build();
    words_ = kit::label(*bg, {.at = {bg->size.w / 2, 470}}, "", style::LABEL.sized(20));
    boxGrid_ = bg->add<vz::GridView<int64_t>>(
        {.at = {bg->size.w / 2, 36}, .anchor = {.5f, 0}},
        vz::GridOptions{
            .view = GRID, .cell = LID, .columns = 6, .gap = {25, 14}, .margin = {.top = 6, .bottom = 10}, .atOnce = 24},
        [this](const int64_t& lid, int) { return cellOf(lid); });
    show(box_);
    listen(model_.events, GveModel::PROGRESS_BOX_RES, [this](const GveModel::Box& box) {
        if (box.stage != box_.stage || box.number != box_.number)
            return vz::Pass::On;
        bool hadNone = !ownRecord();
        show(box);
        if (auto found = ownRecord(); found && hadNone) {
            msg::ClientPrizeEntry prize;
            prize.set_category(TYPE_ITEM);
            prize.set_refer(found->item());
            prize.set_amount(found->amount());
            RewardsPanel::show({prize});
        }
        return vz::Pass::Stop;
    });
}

const msg::GveKillBoxRecord* GveBoxesDialog::ownRecord() const
{
    auto mine = std::ranges::find(box_.records, app.role().getRoleId(), &msg::GveKillBoxRecord::player_id);
    return mine == box_.records.end() ? nullptr : &*mine;
}

void GveBoxesDialog::show(const GveModel::Box& box)
{
    box_ = box;
    words_->setText(text(ownRecord() ? TEXT_FOUND : box_.can_get ? TEXT_CHOOSE : TEXT_OF_OTHERS));
    auto row = app.configUtils->getGveInfo(box_.stage);
    auto count = row ? std::ssize(app.configUtils->getGvePoolInfo(boxPrizePool(*row, box_.number))) : 0;
    std::vector<int64_t> lids;
    for (int64_t lid = 1; lid <= count; lid++)
        lids.push_back(lid);
    boxGrid_->refill(lids);
}

vz::Ptr<vz::Node> GveBoxesDialog::cellOf(int64_t lid)
{
    constexpr Size LID{132, 118};
    auto cell = vz::make<vz::Button>(vz::Button::Options{.picture = "", .size = LID});
    cell->onClick = [this, lid] { choose(lid); };
    auto& face = *cell->face();
    auto open = std::ranges::find(box_.records, lid, &msg::GveKillBoxRecord::index);
    bool isOpen = open != box_.records.end();
    bool isMine = isOpen && open->player_id() == app.role().getRoleId();
    kit::row(face, {.at = face.center()}, LID, isMine ? kit::Row::Mine : isOpen ? kit::Row::Done : kit::Row::Blue);
    if (!isOpen) {
        face.add<vz::Sprite>({.at = face.center()}, box_.can_get ? "ui/star_box_ready" : "ui/star_box_shut")->size = {
            76, 76};
        return cell;
    }
    face.add<Item>({.at = {LID.w / 2, 70}}, Item::Data{open->item(), open->amount()}, 68.f);
    kit::label(face, {.at = {LID.w / 2, 18}}, open->player_name(), style::PAPER.sized(16))->shrinkTo(LID.w - 16, 10);
    return cell;
}

void GveBoxesDialog::choose(int64_t lid)
{
    auto state = model_.getStageStats(box_.stage);
    if (box_.number == LAST_HIT_BOX && (state == GveModel::OPEN || state == GveModel::PAST))
        return toast(TEXT_NOT_NOW);
    if (!box_.can_get || vz::contains(box_.records, lid, &msg::GveKillBoxRecord::index))
        return toast(TEXT_NOT_YOURS);
    box_.can_get = false; // until the reply arrives
    model_.openBox(box_.stage, box_.number, lid);
}

// --- tomorrow

GveResetDialog::GveResetDialog(GveModel& model)
    : BaseConfirmDialog({.titleTxt = text(WORD_BOSS_TOMORROW), .guide = "lion"}), model_(model),
      rule_(model.getGveData().stats().reset_rule())
{}

void GveResetDialog::build()
{
    constexpr Size OPTION{395, 72};
    constexpr float STEP = 88;
    BaseConfirmDialog::build();
    showOkOnly();
    int64_t reached = std::max<int64_t>(1, model_.getGveData().stats().reached_stage());
    auto middle = infoWarpBg->center();
    for (int64_t rule : {GO_ON, GO_BACK}) {
        if (rule == GO_BACK && reached == 1)
            continue;
        float up = reached == 1 ? 0 : rule == GO_ON ? STEP / 2 : -STEP / 2;
        auto option = infoWarpBg->add<vz::Button>({.at = middle + Vec2{0, up}},
                                                  vz::Button::Options{.picture = "", .size = OPTION});
        option->onClick = [this, rule] {
            if (app.role().getRoleStats().guild_job() > VICE_LEADER)
                return toast(TEXT_NO_RIGHT);
            rule_ = rule;
            showOptions();
        };
        options_.push_back(option);
    }
    showOptions();
}

void GveResetDialog::showOptions()
{
    int64_t reached = model_.getGveData().stats().reached_stage();
    for (size_t i = 0; i < options_.size(); i++) {
        auto rule = static_cast<int64_t>(i);
        auto& face = *options_[i]->face();
        face.removeChildren();
        kit::row(face, {.at = face.center()}, face.size, rule == rule_ ? kit::Row::Mine : kit::Row::Plain);
        kit::label(face, {.at = face.center()},
                   text(rule == GO_BACK ? TEXT_GO_BACK : TEXT_GO_ON) + text(TEXT_FROM, {nextStartStage(reached, rule)}),
                   style::PAPER.sized(20))
            ->shrinkTo(face.size.w - 40);
    }
}

void GveResetDialog::onOk()
{
    if (rule_ != model_.getGveData().stats().reset_rule())
        model_.gveSetResetRuleReq(rule_);
}

// --- completed stages

GveChapterBoxPanel::GveChapterBoxPanel(GveModel& model)
    : LayerDialog(text(WORD_BOSS_CLEAR_BOXES), {850, 520}), model_(model)
{}

void GveChapterBoxPanel::build()
{
    using arena::AwardRender;
    constexpr float GAP = 12;
    LayerDialog::build();
    auto now = static_cast<int>(model_.getStage()) - 1;
    list_ = bg->add<vz::GridView<const table::GveInfo*>>(
        {.at = {bg->size.w / 2, 40}, .anchor = {.5f, 0}},
        vz::GridOptions{.view = {bg->size.w - 44, AwardRender::SIZE.h + 24},
                        .cell = AwardRender::SIZE,
                        .gap = {GAP, 0},
                        .margin = {.left = 6, .top = 12},
                        .way = vz::ScrollView::Way::Sideways,
                        .atOnce = now + 4},
        [this](auto& row, int) { return cardOf(*row); });
    std::vector<const table::GveInfo*> stages;
    for (auto& row : app.configUtils->getTable<table::GveInfo>())
        stages.push_back(&row);
    list_->fill(stages);
    list_->setOffset(static_cast<float>(std::max(0, now - 1)) * (AwardRender::SIZE.w + GAP));
    listen(model_.events, GveModel::GVE_NOTIFY_VIEW, [this] {
        for (int i = 0; i < list_->count(); i++)
            if (auto card = list_->cell<AwardRender>(i))
                card->show(model_.getStageBox(i + 1) == GveModel::CLAIMED ? AwardRender::Claimed
                           : model_.getStageBox(i + 1) == GveModel::READY ? AwardRender::Ready
                                                                          : AwardRender::NotYet);
    });
}

vz::Ptr<arena::AwardRender> GveChapterBoxPanel::cardOf(const table::GveInfo& row)
{
    using arena::AwardRender;
    int64_t stage = row.stage();
    auto state = model_.getStageBox(stage);
    return vz::make<AwardRender>(
        AwardRender::Options{.title = text(TEXT_LESSON_NUMBER, {stage}),
                             .quality = static_cast<int>(std::clamp<int64_t>(2 + stage / 8, 2, 6)),
                             .awards = app.role().getItemsByDropId(row.clear_award()),
                             .state = state == GveModel::CLAIMED ? AwardRender::Claimed
                                      : state == GveModel::READY ? AwardRender::Ready
                                                                 : AwardRender::NotYet,
                             .claim = [this, stage] { model_.gveGetStageBoxReq(stage); },
                             .notReachedText = text(WORD_NOT_REACHED)});
}

// --- the escaped boss

GVEDefaultBossPanel::GVEDefaultBossPanel(const table::GveInfo& row, std::function<void()> chase)
    : LayerDialog(text(WORD_BOSS_RUNS), {560, 420}), row_(row), chase_(std::move(chase))
{}

void GVEDefaultBossPanel::build()
{
    LayerDialog::build();
    kit::card(*bg, {.at = {280, 236}}, {500, 270});
    auto boss = bg->add<Role>({.at = {140, 128}}, figureOf(row_), .9f);
    boss->touchable = false;
    boss->playAction("move");
    kit::label(*bg, {.at = {372, 290}}, text(TEXT_RAN_AWAY), style::PAPER.sized(19).wrapped(250));
    float x = 300;
    for (auto& prize : app.role().getItemsByDropId(guildboss::FIGHT_DROP)) {
        bg->add({.at = {x, 164}, .anchor = {.5f, .5f}}, itemOf(prize, 76));
        x += 90;
    }
    kit::button(*bg, {.at = {280, 56}}, text(WORD_BOSS_CHASE), kit::ButtonKind::Yellow, [this] {
        close();
        chase_();
    });
}

// --- more fights

void buyFight(std::function<int64_t()> bought, std::function<void()> buy)
{
    if (!GveModel::isFightTimeEnabed())
        return toast(TEXT_TOO_LATE);
    int64_t price = GUILD_BOSS_FIGHTS.cost(bought(), 1);
    if (price <= 0)
        return toast(TEXT_SOLD_OUT);
    auto pay = [bought, buy, price] {
        int64_t before = bought();
        if (GUILD_BOSS_FIGHTS.cost(before, 1) != price)
            return buyFight(bought, buy); // one has been bought meanwhile, so the next has another price
        if (!diamondEnoughJudge(price))
            return;
        before < GUILD_BOSS_FIGHTS.most(app.role().getVip()) ? buy() : toast(TEXT_NO_MORE);
    };
    vz::make<RefreshConfirm>(RefreshConfirm::Options{.costs = {{ITEM_DIAMOND_ENTRY, std::to_string(price)}},
                                                     .question = text(TEXT_BUY),
                                                     .pay = pay})
        ->open();
}

// --- rankings

void openRankings(const RankingReturn& shown)
{
    using Row = RankingModel::Row;
    auto asks = [](GveRanking kind) {
        return RankingModel::rankingRequest<msg::GveLadderRes>(&msg::GveLadderReq::set_ladder_type, kind);
    };
    std::vector<RankingModel::Tab> tabs{
        {.rank_type = RANKING_GVE,
         .fun_id = FUNCTION_GUILD_GVE,
         .name = TEXT_DAMAGE,
         .columns = RankingModel::withPlayerColumns({&Row::level, &Row::guid_name, &Row::arg2}),
         .ownColumns = {&Row::rank, &Row::guid_name, &Row::arg2},
         .title = {WORD_RANK, WORD_PLAYER, WORD_ITS_GUILD, TEXT_DAMAGE},
         .values = {&Row::guid_name, &Row::arg2},
         .request = asks(RANKING_GVE)},
        {.rank_type = RANKING_GVE_SOCIATY,
         .cell_type = RANKING_TYPE_SOCIATY,
         .fun_id = FUNCTION_GUILD_GVE,
         .name = TEXT_PROGRESS,
         .columns = {&Row::rank, &Row::district, &Row::guid, &Row::name, &Row::avatar, &Row::arg1, &Row::stage,
                     &Row::arg2, &Row::guid_people, &Row::guid_level},
         .ownColumns = {&Row::rank, &Row::guid, &Row::name, &Row::avatar, &Row::arg1, &Row::stage, &Row::arg2},
         .title = {WORD_RANK, WORD_ITS_GUILD, TEXT_LESSON, TEXT_PROGRESS},
         .values = {&Row::stage, &Row::arg2},
         .request = asks(RANKING_GVE_SOCIATY)}};
    auto back = [](const RankingReturn& where) {
        return ReturnTarget([stage = app.GuildModel->gveModel().getStage(), where] {
            app.GuildModel->gveModel().gveEnterReq(stage, where);
        });
    };
    vz::make<rankings::RankingDialog>(
        rankings::RankingDialog::Options{.tabs = std::move(tabs), .shown = shown, .back = back})
        ->open();
}

}
