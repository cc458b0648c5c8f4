#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/guildboss.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/Fights.h"
#include "app/models/guildboss/GuildGVEModel.h"
#include "app/models/lineup/checkTeam.h"
#include "app/rules/protocol.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/heads.h"
#include "app/views/common/smallFooterButton.h"
#include "app/views/common/stage.h"
#include "app/views/guildboss/buyFight.h"
#include "app/views/older/OlderScreen.h"
#include "table/heroes.pb.h"

// The older guild boss, without stages: a single boss, and prizes to be claimed later.

namespace guildboss {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_CHEER = 2198,
    TEXT_COSTS = 2199,
    TEXT_TOGETHER = 2200,
    TEXT_EFFECT = 2202,
    TEXT_STRONGER = 2203,
    TEXT_CHEERS_LEFT = 2204,
    TEXT_NO_FIGHTS = 2208,
    TEXT_IS_FOUGHT = 2209,
    TEXT_CHEER_TITLE = 49003,
    TEXT_ACTIVITIES = 150061,
    TEXT_ATTACKS = 91200311,
    TEXT_DAILY,
    TEXT_MORE_FIGHTS,
};

constexpr int64_t LION = 2071, FIGHTER = 2011; // figures

/// The guild's activities, of which there is only one: the guild boss.
class GuildListView : public BaseView
{
public:
    void build() override
    {
        showBg("ui/bg_gve");
        attach(vz::make<PublicPanel>(
                   PublicPanel::Options{.pageName = text(TEXT_ACTIVITIES),
                                        .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY}}))
            ->showEnterAction();
        auto entry = add<vz::Button>({.at = center()}, vz::Button::Options{.picture = "", .size = {420, 200}});
        auto& face = *entry->face();
        kit::card(face, {.at = face.center()}, face.size);
        face.add<vz::Sprite>({.at = {110, 100}}, "ui/func_guildboss")->size = {130, 130};
        kit::label(face, {.at = {274, 100}}, text(WORD_GUILD_BOSS), style::PAPER.sized(32));
        entry->onClick = [] { app.scene->pushView(GUILD_GVE_VIEW); };
    }
};
const vz::RegisterScreen<GuildListView> listRegistration{GUILD_LIST_VIEW};
const OlderScreen older{"公會活動", [] { app.scene->pushView(GUILD_LIST_VIEW); }};

/// Buys more damage for all members today.
class ChargeDialog : public BaseConfirmDialog
{
public:
    ChargeDialog(std::shared_ptr<GuildGVEModel> model)
        : BaseConfirmDialog({.titleTxt = text(TEXT_CHEER_TITLE), .okTxt = text(TEXT_CHEER), .size = {510, 386}}),
          model_(std::move(model))
    {}
    void build() override
    {
        BaseConfirmDialog::build();
        int64_t left = std::max<int64_t>(0, setting("GVE_BUY_BUFF_NUM_LIMIT") - model_->getBuyBuffTimes());
        auto& paper = *infoWarpBg;
        float middle = paper.size.w / 2;
        kit::label(paper, {.at = {middle - 96, paper.size.h - 52}, .anchor = {1, .5f}}, text(TEXT_COSTS),
                   style::PAPER.sized(20));
        auto price = kit::price(paper, {.at = {middle - 90, paper.size.h - 52}, .anchor = {0, .5f}}, "ui/res_diamond",
                                fmt::format("×{}", setting("GVE_BUY_BUFF_COST")), style::PAPER.sized(20));
        kit::label(paper, {.at = {middle - 90 + price->size.w, paper.size.h - 52}, .anchor = {0, .5f}},
                   text(TEXT_TOGETHER), style::PAPER.sized(20));
        kit::label(paper, {.at = {middle, paper.size.h - 88}}, text(TEXT_CHEERS_LEFT, {left}), style::PAPER);
        auto box = kit::row(paper, {.at = {middle, 68}}, {paper.size.w - 40, 104});
        kit::label(*box, {.at = {24, 72}, .anchor = {0, .5f}}, text(TEXT_EFFECT), style::PAPER.sized(20));
        kit::label(*box, {.at = {24, 34}, .anchor = {0, .5f}},
                   fmt::format("{}{}%", text(TEXT_STRONGER), model_->getBuffEffect()),
                   style::PAPER.sized(22).colored(style::GAIN));
        auto gifts = app.roleModel->getItemsByDropId(setting("GVE_BUY_BUFF_AWARD"));
        if (!gifts.empty()) {
            kit::label(*box, {.at = {box->size.w - 112, 52}}, "+", style::PAPER.sized(30));
            box->add({.at = {box->size.w - 56, 52}, .anchor = {.5f, .5f}}, itemOf(gifts[0], 80));
        }
        okBtn->setEnabled(left > 0);
    }

private:
    void onOk() override { model_->GveBuyBuffReq(); }

    std::shared_ptr<GuildGVEModel> model_;
};

/// A prize that can be claimed now or later.
class PrizePanel : public LayerDialog
{
public:
    PrizePanel(const std::string& title, Prizes prizes, bool isReady, std::function<void()> claim)
        : LayerDialog(title, {460, 300}), prizes_(std::move(prizes)), isReady_(isReady), claim_(std::move(claim))
    {}
    void build() override
    {
        LayerDialog::build();
        float x = bg->size.w / 2 - 45 * static_cast<float>(std::ssize(prizes_) - 1);
        for (auto& prize : prizes_) {
            bg->add({.at = {x, 170}, .anchor = {.5f, .5f}}, itemOf(prize, 80));
            x += 90;
        }
        kit::button(*bg, {.at = {bg->size.w / 2, 62}}, text(WORD_CLAIM), kit::ButtonKind::Yellow, [this] {
            claim_();
            close();
        })->setEnabled(isReady_);
    }

private:
    Prizes prizes_;
    bool isReady_;
    std::function<void()> claim_;
};

/// The boss in the yard. A tap on it begins a fight, for one member at a time.
class GuildGVEView : public BaseView
{
public:
    void build() override;
    void left() override
    {
        app.roleModel->unRegisterSocketNotify(proto::MSG_GVE_INFO);
        BaseView::left();
    }

private:
    void showFooter();
    void refresh();
    void fight();
    void startBossFight(const msg::GveEnterFightRes& reply);

    std::shared_ptr<GuildGVEModel> model_ = std::make_shared<GuildGVEModel>();
    Role* bossFigure_ = nullptr;
    vz::ProgressBar* life_ = nullptr;
    vz::Label *level_ = nullptr, *rest_ = nullptr;
    vz::Node *fighter_ = nullptr, *footer_ = nullptr;
};
const vz::RegisterScreen<GuildGVEView> registration{GUILD_GVE_VIEW};

void GuildGVEView::build()
{
    showBg("ui/bg_gve");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(WORD_GUILD_BOSS), .hideBg = true}))
        ->showEnterAction();
    bossFigure_ = add<Role>({.at = {size.w / 2 + 60, 150}}, LION, 1.5f);
    bossFigure_->faceLeft(); // towards the member who fights it
    bossFigure_->onClick = [this] { fight(); };
    fighter_ = add<Node>({.at = {size.w / 2 - 150, 150}, .anchor = {0, 0}, .z = 1}, Size{0, 0});
    life_ = kit::bar(*this, {.at = {size.w / 2 + 30, size.h - 90}, .z = 2}, kit::Bar::Foe, {480, 30});
    level_ = kit::label(*life_, {.at = life_->center(), .z = 3}, "", style::LABEL.sized(20));
    constexpr int64_t ORANGE_FRAME = 5;
    add<HeroIcon>({.at = {size.w / 2 - 236, size.h - 88}, .z = 3},
                  HeroIcon::Data{.entry = LION, .quality = ORANGE_FRAME}, 74.f);
    footer_ = add<Node>({.anchor = {0, 0}, .z = 3}, Size{size.w, 78});
    listen(model_->events, GuildGVEModel::GUILD_GVE_INFO_CHANGE, &GuildGVEView::refresh);
    listen(model_->events, GuildGVEModel::GVE_ENTER_FIGHT_RES, &GuildGVEView::startBossFight);
    auto show = [](const Prizes& prizes) { RewardsPanel::show(prizes); };
    listen(model_->events, GuildGVEModel::GVE_GET_DAILY_AWARD_RES, show);
    listen(model_->events, GuildGVEModel::GVE_GET_ATTACK_AWARD_RES, show);
    app.roleModel->registerSocketNotify(proto::MSG_GVE_INFO);
    refresh();
    model_->GveEnterReq();
}

void GuildGVEView::refresh()
{
    constexpr float SECONDS = .3f;
    auto& boss = model_->getGuildGVEInfo();
    life_->progressTo(100 - static_cast<float>(boss.boss_progress()), SECONDS);
    level_->setText(text(WORD_LV_OF, {boss.boss_level()}));
    fighter_->removeChildren();
    bossFigure_->playAction(boss.fight_owner() ? "hit" : "idle");
    if (boss.fight_owner()) {
        auto fighter = fighter_->add<Role>({}, FIGHTER, 1.3f);
        fighter->touchable = false;
        fighter->playAction("skill0");
        kit::label(*fighter_, {.at = {0, 260}}, text(WORD_LV_OF, {boss.fight_level()}) + boss.fight_name(),
                   style::LABEL.sized(21));
    }
    showFooter();
}

void GuildGVEView::showFooter()
{
    footer_->removeChildren();
    footer_->add<vz::NinePatch>({.at = {size.w / 2, 78}, .anchor = {.5f, 1}}, "ui/bottom", Size{size.w, 96});
    float x = std::max(0.f, (size.w - DESIGN_SIZE.w) / 2) + 50; // on wide screens the buttons stay in the middle
    auto next = [&](const char* picture, int64_t name, std::function<void()> click) {
        auto button = smallFooterButton(*footer_, x, picture, text(name), std::move(click));
        x += 110;
        return button;
    };
    next("ui/func_rules", WORD_RULES_OF_PLAY,
         [] { vz::make<RulePanel>(text(WORD_RULES_OF_PLAY), text(WORD_BOSS_RULES))->open(); });
    auto attacks = next("ui/item_box_3", TEXT_ATTACKS, [this] {
        vz::make<PrizePanel>(text(TEXT_ATTACKS), model_->getAttackAwards(), model_->canClaimAttacks(), [this] {
            model_->GveGetAttackAwardReq();
        })->open(this);
    });
    auto daily = next("ui/func_gift", TEXT_DAILY, [this] {
        vz::make<PrizePanel>(text(TEXT_DAILY), model_->getDailyAwardDrop(), model_->canClaimDaily(), [this] {
            model_->GveGetDailyAwardReq();
        })->open(this);
    });
    next("ui/func_power", TEXT_CHEER, [this] { vz::make<ChargeDialog>(model_)->open(); });
    next("ui/plus", TEXT_MORE_FIGHTS, [model = model_] {
        buyFight([model] { return model->getBuyFightTimes(); }, [model] { model->GveBuyFightTimesReq(); });
    });
    if (model_->canClaimAttacks())
        kit::dot(*attacks);
    if (model_->canClaimDaily())
        kit::dot(*daily);
    kit::label(*footer_, {.at = {size.w - 40, 36}, .anchor = {1, .5f}},
               text(WORD_BOSS_TIMES_LEFT, {model_->getRestFightTimes()}), style::LABEL.sized(22));
}

void GuildGVEView::fight()
{
    if (!checkTeam())
        return;
    if (model_->getRestFightTimes() <= 0)
        return toast(TEXT_NO_FIGHTS);
    auto& boss = model_->getGuildGVEInfo();
    boss.fight_owner() ? toast(text(TEXT_IS_FOUGHT, {boss.fight_name()})) : model_->GveEnterFightReq();
}

void GuildGVEView::startBossFight(const msg::GveEnterFightRes& reply)
{
    constexpr int64_t STAGE = 1000; // where these fights take place
    openFight({.fight_arg = reply.fight_arg(), .stage_entry = STAGE, .back = GUILD_GVE_VIEW});
}

}

}
