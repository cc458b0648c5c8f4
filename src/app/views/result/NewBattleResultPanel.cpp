#include "app/views/result/NewBattleResultPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/views/common/Item.h"
#include "message/campaign.pb.h"
#include "table/player.pb.h"
#include "table/stages.pb.h"
#include "vz/Effect.h"
#include "vz/Stage.h"

namespace result {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size CONTENT{600, 640};
constexpr int64_t TEXT_CONTINUE = 48228;
constexpr int64_t TEXT_NO_PRIZES = 2615;

}

NewBattleResultPanel::NewBattleResultPanel(FightEnd end) : Node(vz::Stage::get().size), end_(std::move(end))
{
    touchable = true;
}

void NewBattleResultPanel::build()
{
    add<vz::Shade>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x0c0a28, 130));
    // The field stays in sight beside it.
    float x = end_.isWin() ? size.w - CONTENT.w / 2 + 14 : CONTENT.w / 2 - 14;
    content_ = add<Node>({.at = {x, size.h / 2}, .anchor = {.5f, .5f}}, CONTENT);
    vz::playButtonSound(end_.isWin() ? UI_EFFECT_MUSIC::VICTORY : UI_EFFECT_MUSIC::FAILURE);
    createTitle();
    if (end_.isWin()) {
        createStars();
        createExpProgress();
        createRewards();
    } else {
        createFailUI();
    }
    createButtons();
}

template<class Part>
Part* NewBattleResultPanel::staged(Part* part)
{
    constexpr float STEP = .16f;
    part->opacity = 0;
    part->run(vz::seq(vz::wait(STEP * static_cast<float>(parts_++)), vz::fadeIn(.2f)));
    return part;
}

void NewBattleResultPanel::createTitle()
{
    float x = CONTENT.w / 2;
    if (end_.isWin()) {
        auto rays = content_->add<vz::Sprite>({.at = {x, 500}, .z = -1, .scale = 2.6f}, "ui/fx_rays");
        rays->blend = vz::Blend::Add;
        rays->opacity = .2f;
        rays->run(vz::forever(vz::rotateBy(360, 40)));
    }
    auto title = content_->add<vz::Sprite>({.at = {x, 562}}, end_.isWin() ? "image/common/other/battle_success_new.png"
                                                                        : "image/battleResult/result_top_bg_fail.png");
    title->add<vz::Sprite>({.at = title->center() + Vec2{0, 4}}, end_.isWin() ? "word/victory" : "word/defeat");
    title->scale = {1.8f, 1.8f};
    title->run(vz::scaleTo(1, .22f, vz::Ease::BackOut));
    parts_ = 2;
}

void NewBattleResultPanel::createStars()
{
    constexpr float STEP = 92;
    auto row = staged(content_->add<Node>({.at = {CONTENT.w / 2, 452}}));
    int stars = static_cast<int>(std::clamp<int64_t>(end_.star(), 1, 3));
    for (int i = 0; i < 3; i++) {
        bool isMiddle = i == 1;
        Vec2 at{STEP * static_cast<float>(i - 1), isMiddle ? 10.f : 0};
        float side = isMiddle ? 110 : 88;
        row->add<vz::Sprite>({.at = at}, "ui/star_big_off")->size = {side, side};
        if (i >= stars)
            continue;
        auto star = row->add<vz::Sprite>({.at = at, .z = 1}, "ui/star_big_on");
        star->size = {side, side};
        star->opacity = 0;
        star->scale = {2.4f, 2.4f};
        star->run(vz::seq(vz::wait(.45f + .22f * static_cast<float>(i)),
                          vz::call([] { vz::playButtonSound(UI_EFFECT_MUSIC::STAR); }),
                          vz::spawn(vz::fadeIn(.1f), vz::scaleTo(1, .2f, vz::Ease::BackOut))));
    }
    auto stage = app.configUtils->getStageInfoByEntry(end_.param->stage_entry);
    auto chapter = stage ? app.configUtils->getChapterInfo(stage->chapter()) : nullptr;
    if (end_.fightType == FIGHT_TYPE_LEVEL && chapter)
        staged(kit::label(*content_, {.at = {CONTENT.w / 2, 386}},
                          fmt::format("{}-{} {}", chapter->idx(), stage->idx(), text(stage->name())),
                          style::LABEL.sized(19)));
}

/// From the level before, through every new one, to where the player is now.
void NewBattleResultPanel::createExpProgress()
{
    auto reply = dynamic_cast<const msg::StageCompletedRes*>(end_.serverResult.get());
    if (!reply)
        return;
    int64_t level = reply->old_level() ? reply->old_level() : app.roleModel->getRoleLevel();
    auto whole = [](int64_t level) {
        auto row = app.configUtils->getPlayerInfo(level);
        return row ? std::max<int64_t>(1, row->need_exp()) : 1;
    };
    float from = 100 * static_cast<float>(reply->old_exp()) / static_cast<float>(whole(level)), to = from;
    int64_t left = reply->add_xp(), held = reply->old_exp(), reached = level;
    while (left > 0 && held + left >= whole(reached) && whole(reached) > 1) {
        left -= whole(reached) - held;
        held = 0;
        reached++;
    }
    to = 100 * (static_cast<float>(reached - level) + static_cast<float>(held + left) / static_cast<float>(whole(reached)));

    auto row = staged(content_->add<Node>({.at = {CONTENT.w / 2, 348}}));
    auto label = kit::label(*row, {.at = {-150, 0}, .anchor = {1, .5f}}, fmt::format("Lv.{}", level), style::LABEL.sized(21));
    auto bar = kit::bar(*row, {.at = {0, 0}}, kit::Bar::Experience, {276, 22});
    kit::label(*row, {.at = {150, 0}, .anchor = {0, .5f}}, fmt::format("+{}", reply->add_xp()),
               style::LABEL.sized(21).colored(colors::GREEN4));
    bar->setPercent(from);
    bar->delay(.6, [bar, label, from, to, level] {
        bar->runLaps(from, to, 120, [label, level](int lap) { label->setText(fmt::format("Lv.{}", level + lap)); });
    });
}

void NewBattleResultPanel::createRewards()
{
    constexpr size_t SHOWN = 5;
    constexpr float STEP = 94, SIDE = 84;
    auto band = staged(content_->add<vz::NinePatch>({.at = {CONTENT.w / 2, 266}}, "ui/ribbon_toast", Size{520, 118}));
    auto prizes = RoleModel::merged(end_.prizes);
    if (prizes.empty()) {
        kit::label(*band, {.at = band->center()}, text(TEXT_NO_PRIZES), style::LABEL);
        return;
    }
    size_t count = std::min(prizes.size(), SHOWN);
    float x = band->center().x - STEP * static_cast<float>(count - 1) / 2;
    for (size_t i = 0; i < count; i++, x += STEP)
        band->add({.at = {x, band->center().y}, .anchor = {.5f, .5f}}, itemOf(prizes[i], SIDE));
}

void NewBattleResultPanel::createFailUI()
{
    constexpr int64_t TEXT_ADVICE = 2614;
    auto card = staged(kit::card(*content_, {.at = {CONTENT.w / 2, 330}}, {440, 170}));
    kit::label(*card, {.at = card->center()}, text(TEXT_ADVICE), style::PAPER.sized(21).wrapped(390).aligned(vz::Align::Center));
}

void NewBattleResultPanel::createButtons()
{
    auto leave = staged(kit::button(*content_, {.at = {CONTENT.w / 2, 74}}, text(TEXT_CONTINUE), kit::ButtonKind::Yellow,
                                    end_.leave, 214));
    onBackKey(*leave, [leave] { leave->click(); });
}

}
