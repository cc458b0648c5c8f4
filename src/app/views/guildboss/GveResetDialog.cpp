#include "app/views/guildboss/GveResetDialog.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/rules/guild.h"
#include "app/rules/guildboss.h"
#include "message/login.pb.h"

namespace guildboss {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_NO_RIGHT = 4274, TEXT_GO_ON = 4275, TEXT_GO_BACK = 4276, TEXT_FROM = 4277 };

}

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
    std::vector<int64_t> rules{GO_ON};
    if (model_.getGveData().stats().reached_stage() > 1) // there is no stage before the first
        rules.push_back(GO_BACK);
    Vec2 at = infoWarpBg->center() + Vec2{0, STEP / 2 * static_cast<float>(rules.size() - 1)};
    for (int64_t rule : rules) {
        auto option = infoWarpBg->add<vz::Button>({.at = at}, vz::Button::Options{.picture = "", .size = OPTION});
        option->onClick = [this, rule] { choose(rule); };
        options_.push_back(option);
        at.y -= STEP;
    }
    showOptions();
}

/// Only the leader and the vice leaders can choose. The lower a job, the higher its number.
void GveResetDialog::choose(int64_t rule)
{
    if (app.role().getRoleStats().guild_job() > VICE_LEADER)
        return toast(TEXT_NO_RIGHT);
    rule_ = rule;
    showOptions();
}

void GveResetDialog::showOptions()
{
    int64_t reached = model_.getGveData().stats().reached_stage();
    for (size_t i = 0; i < options_.size(); i++) {
        auto rule = static_cast<int64_t>(i); // `build` has added them in the order of the rules
        auto& face = *options_[i]->face();
        face.removeChildren();
        kit::row(face, {.at = face.center()}, face.size, rule == rule_ ? kit::Row::Gold : kit::Row::Plain);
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

}
