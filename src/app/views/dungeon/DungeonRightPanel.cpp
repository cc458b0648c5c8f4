#include "app/views/dungeon/DungeonRightPanel.h"
#include "app/config/texts.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/dungeon/BuffTipsDialog.h"
#include "app/views/dungeon/DungeonRightBattlePanel.h"
#include "app/views/dungeon/DungeonRightBuffPanel.h"
#include "app/views/dungeon/DungeonRightRewardPanel.h"
#include "app/views/dungeon/DungeonRightShopPanel.h"
#include "app/views/dungeon/DungeonRightTreasurePanel.h"
#include "table/towers.pb.h"

namespace dungeon {

namespace {

enum Text : int64_t { TEXT_ALL_DONE = 990230, TEXT_REWARDS = 990231, TEXT_BUFFS = 990242 };

class AllDone : public DungeonRightPanel
{
    using DungeonRightPanel::DungeonRightPanel;
    void show() override
    {
        stage->add<vz::Sprite>({.at = stage->center()}, "ui/star_box_open")->size = {150, 150};
        say(text(TEXT_ALL_DONE));
    }
};

}

vz::Ptr<DungeonRightPanel> DungeonRightPanel::make(DungeonModel& model)
{
    if (model.isMaxProgress())
        return vz::make<AllDone>(model);
    switch (model.kind()) {
    case DungeonModel::Buff:
        return vz::make<DungeonRightBuffPanel>(model);
    case DungeonModel::Map:
        return vz::make<DungeonRightTreasurePanel>(model);
    case DungeonModel::Box:
        return vz::make<DungeonRightRewardPanel>(model);
    case DungeonModel::Store:
        return vz::make<DungeonRightShopPanel>(model);
    default:
        return vz::make<DungeonRightBattlePanel>(model);
    }
}

void DungeonRightPanel::build()
{
    auto window = kit::panel(*this, {.at = center(), .z = -1}, SIZE);
    kit::title(*window, {.at = {SIZE.w / 2, SIZE.h - 14}}, text(model.row().name()), .9f);
    vz::Vec2 middle{SIZE.w / 2, SIZE.h - 50 - STAGE.h / 2};
    kit::field(*this, {.at = middle}, STAGE, .8f);
    stage = add<Node>({.at = middle, .anchor = {.5f, .5f}}, STAGE);
    auto buffs = kit::button(*this, {.at = middle + vz::Vec2{STAGE.w / 2 - 68, -STAGE.h / 2 - 34}, .z = 1},
                             text(TEXT_BUFFS), kit::ButtonKind::Small, {}, 116);
    buffs->onClick = [this, buffs] {
        auto& list = model.baseInfo()->buff_list();
        vz::make<BuffTipsDialog>(std::vector(list.begin(), list.end()))->open(buffs->onScreen(buffs->center()));
    };
    foot = add<Node>({.anchor = {0, 0}}, vz::Size{SIZE.w, SIZE.h - 56 - STAGE.h});
    show();
}

void DungeonRightPanel::refreshUI()
{
    stage->removeChildren();
    foot->removeChildren();
    buttons_ = 0;
    show();
}

vz::Button* DungeonRightPanel::addButton(int64_t title, std::function<void()> click)
{
    constexpr float WIDTH = 164;
    float x = SIZE.w - 40 - WIDTH / 2 - (WIDTH + 10) * static_cast<float>(buttons_);
    auto kind = buttons_++ == 0 ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue;
    return kit::button(*foot, {.at = {x, 66}}, text(title), kind, whileHere(std::move(click)), WIDTH);
}

std::function<void()> DungeonRightPanel::whileHere(std::function<void()> act) const
{
    return [this, act = std::move(act)] {
        if (model.curProgress() == step_)
            act();
    };
}

void DungeonRightPanel::showRewards(int64_t drop)
{
    constexpr float ICON = 70;
    kit::label(*foot, {.at = {38, 136}, .anchor = {0, .5f}}, text(TEXT_REWARDS),
               style::LABEL.colored(vz::Color(0xffe98a)));
    float x = 38 + ICON / 2;
    for (auto& prize : app.role().getItemsByDropId(drop)) {
        if (x > 280)
            break;
        foot->add({.at = {x, 76}, .anchor = {.5f, .5f}}, itemOf(prize, ICON));
        x += ICON + 8;
    }
}

void DungeonRightPanel::say(const std::string& words)
{
    kit::label(*foot, {.at = {SIZE.w / 2, 144}}, words, style::LABEL.sized(19).colored(vz::Color(0xb9c8ff)));
}

}
