/*
 * Provides the frame that the panels of all step kinds share, and picks the panel for the current
 * step. build() creates the title, the clipped stage, the buff button and the footer, then calls
 * the subclass's show() to fill stage and footer; refreshUI() empties both and calls show() again.
 * The helpers here are meant for show(). They share buttons_, the count of footer buttons so far,
 * so buttons have to be added before the rewards, which take the room that is left.
 */
#include "app/views/dungeon/DungeonRightPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/common/Role.h"
#include "app/views/dungeon/BuffTipsDialog.h"
#include "app/views/dungeon/DungeonRightBattlePanel.h"
#include "app/views/dungeon/DungeonRightBuffPanel.h"
#include "app/views/dungeon/DungeonRightRewardPanel.h"
#include "app/views/dungeon/DungeonRightShopPanel.h"
#include "app/views/dungeon/DungeonRightTreasurePanel.h"
#include "table/heroes.pb.h"
#include "table/towers.pb.h"
#include "vz/Figure.h"
#include "vz/GridView.h"

namespace dungeon {

namespace {

constexpr float BUTTON = 150;

enum Text : int64_t { TEXT_ALL_DONE = 990230, TEXT_PRIZES = 990231, TEXT_BUFFS = 990242 };

/// All steps are done: the open box, and two heroes beside it.
class FinishedPanel : public DungeonRightPanel
{
    using DungeonRightPanel::DungeonRightPanel;
    void show() override
    {
        showKitchenBackground({.potX = STAGE.w / 2, .glowAt = {STAGE.w / 2, 120}});
        stage->add<vz::Sprite>({.at = {STAGE.w / 2, 144}, .z = 2}, "ui/dungeon_box_open");
        showLineupHero(0, {162, 26}, 1.8f);
        showLineupHero(1, {634, 26}, 1.8f, /*looksBack=*/true);
        showMessage(text(TEXT_ALL_DONE));
    }
};

}

// A finished run is tested first, so that it gets the closing panel whatever kind the model
// reports. Kinds without a case of their own, fights among them, get the battle panel.
vz::Ptr<DungeonRightPanel> DungeonRightPanel::make(DungeonModel& model)
{
    if (model.isMaxProgress())
        return vz::make<FinishedPanel>(model);
    switch (model.kind()) {
    case DUNGEON_BUFF:
        return vz::make<DungeonRightBuffPanel>(model);
    case DUNGEON_MAP:
        return vz::make<DungeonRightTreasurePanel>(model);
    case DUNGEON_BOX:
        return vz::make<DungeonRightRewardPanel>(model);
    case DUNGEON_STORE:
        return vz::make<DungeonRightShopPanel>(model);
    default:
        return vz::make<DungeonRightBattlePanel>(model);
    }
}

void DungeonRightPanel::build()
{
    constexpr vz::Size FOOTER{794, 100};
    kit::panel(*this, {.at = center(), .z = -1}, SIZE);
    kit::title(*this, {.at = {SIZE.w / 2, SIZE.h - 14}, .z = 2, .scale = .94f}, text(model.row().name()));
    stage = add<Node>({.at = {20, 118}, .anchor = {0, 0}}, STAGE);
    // The kitchen pictures reach beyond the stage and would otherwise cover the frame.
    stage->clips = true;
    auto buffs = kit::button(*this, {.at = {SIZE.w - 102, SIZE.h - 54}, .z = 2}, text(TEXT_BUFFS),
                             kit::ButtonKind::Small, {}, 142);
    // Set after creation because the handler needs the button itself, to open the tips below it.
    // The buffs are read at the tap, so the list is as current as the model, and copied because
    // the dialog keeps its own.
    buffs->onClick = [this, buffs] {
        auto& list = model.baseInfo()->buff_list();
        vz::make<BuffTipsDialog>(std::vector(list.begin(), list.end()))->open(buffs->onScreen(buffs->center()));
    };
    auto ground = kit::field(*this, {.at = {16, 16}, .anchor = {0, 0}}, FOOTER);
    footer = ground->add<Node>({.anchor = {0, 0}}, FOOTER);
    // Last, since show() draws into stage and footer and both must exist.
    show();
}

void DungeonRightPanel::refreshUI()
{
    stage->removeChildren();
    footer->removeChildren();
    // Without this the new buttons would start to the left of the removed ones, and none of them
    // would be yellow.
    buttons_ = 0;
    show();
}

/// Shows the kitchen behind everything. Its walls and furniture are moved sideways so that the large pot is at this x.
/// Where that leaves a gap on their left, they are shown once more. The floor looks the same everywhere, and stays.
void DungeonRightPanel::showKitchenBackground(Kitchen kitchen)
{
    constexpr float ZOOM = .84f, POT_IN_PICTURE = 490, ABOVE = 46, FLOOR_LEFT = -500;
    auto addPicture = [&](const char* name, float left) {
        return stage->add<vz::Sprite>({.at = {left, STAGE.h + ABOVE}, .anchor = {0, 1}, .z = -3, .scale = ZOOM},
                                      fmt::format("ui/battle_kitchen_{}", name));
    };
    // The pot is 490 from the picture's left edge, or 411.6 after the zoom. With potX at 694 the
    // picture starts at 282.4, which leaves a gap that the second copy fills.
    float left = kitchen.potX - POT_IN_PICTURE * ZOOM;
    for (auto name : {"far", "mid"}) { // the walls, and the furniture with the pot
        // The sprite's size is taken before scaling, so it needs the zoom for the copy's right
        // edge to meet the first picture.
        float width = addPicture(name, left)->size.w * ZOOM;
        if (left > 0)
            addPicture(name, left - width);
    }
    addPicture("near", FLOOR_LEFT);
    // The tint and the glow lie one layer above the pictures, but below everything placed at 0 or
    // higher.
    stage->add<vz::ColorRect>({.anchor = {0, 0}, .z = -2}, STAGE, vz::Color(0x2a2466, 50));
    auto warmth = stage->add<vz::Sprite>({.at = kitchen.glowAt, .z = -2}, "ui/login_glow");
    warmth->size = {720, 500};
    warmth->opacity = .6f;
}

void DungeonRightPanel::showLineupHero(size_t number, vz::Vec2 at, float scale, bool looksBack)
{
    auto units = app.role().getLineInfo();
    // Zeros are empty places in the line-up. Without them, number counts only the heroes: in {0,
    // 12, 0, 15}, number 1 is 15. If there are too few heroes, nothing is drawn.
    std::erase(units, 0);
    auto hero = number < units.size() ? app.configUtils->getHeroInfoByEntry(units[number]) : nullptr;
    if (!hero)
        return;
    stage->add<vz::Sprite>({.at = at, .z = 2, .scale = scale * shadowWidth(hero->image_id())}, "ui/shadow");
    auto figure = stage->add<vz::Figure>({.at = at, .z = 3, .scale = scale}, std::to_string(hero->image_id()));
    // Only x is multiplied, so the figure is mirrored and keeps its size.
    figure->scale.x *= looksBack ? -1 : 1;
    figure->play("hold");
}

vz::Button* DungeonRightPanel::addButton(int64_t title, std::function<void()> click)
{
    // Buttons are placed from right to left, 158 apart: in a footer 794 wide their centres are at
    // 705, 547 and 389.
    float x = footer->size.w - 14 - BUTTON / 2 - (BUTTON + 8) * static_cast<float>(buttons_);
    // The first button added is the main one, in yellow; the count goes up here, after x has used
    // it.
    auto kind = buttons_++ == 0 ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue;
    return kit::button(*footer, {.at = {x, 50}}, text(title), kind, ifStepIsOpen(std::move(click)), BUTTON);
}

std::function<void()> DungeonRightPanel::ifStepIsOpen(std::function<void()> act) const
{
    // A finished step stays on the screen until its prizes or animation are over; a new one first has the old details.
    return [this, act = std::move(act)] {
        // Tested at every tap, not once when the button is made, because the model can move on
        // while this panel is still shown. A tap that fails the test does nothing.
        if (model.curProgress() == step_ && !model.isStepLoading())
            act();
    };
}

void DungeonRightPanel::showRewards(int64_t drop)
{
    constexpr float ICON = 66, LEFT = 66;
    kit::label(*footer, {.at = {16, 50}, .anchor = {0, .5f}}, text(TEXT_PRIZES),
               style::LABEL.sized(19).colored(vz::Color(0xffe98a)));
    // The row of prizes ends 14 before the leftmost button. With two buttons the room is 794 - 66
    // - 20 - 316 = 392, so it ends at 458 and the button begins at 472. More prizes are reached by
    // scrolling sideways.
    float room = footer->size.w - LEFT - 20 - (BUTTON + 8) * static_cast<float>(buttons_);
    footer
        ->add<vz::GridView<msg::ClientPrizeEntry>>(
            {.at = {LEFT, 50}, .anchor = {0, .5f}},
            vz::GridOptions{.view = {room, ICON + 8},
                            .cell = {ICON, ICON},
                            .gap = {6, 6},
                            .margin = {.left = 4, .top = 4},
                            .way = vz::ScrollView::Way::Sideways},
            [](const msg::ClientPrizeEntry& prize, int) -> vz::Ptr<vz::Node> { return itemOf(prize, ICON); })
        ->fill(app.role().getItemsByDropId(drop));
}

void DungeonRightPanel::showMessage(const std::string& words)
{
    // Centred on the whole footer, so it suits steps that add no buttons or rewards there.
    kit::label(*footer, {.at = footer->center()}, words, style::LABEL.sized(22).colored(vz::Color(0xffe98a)))
        ->shrinkTo(footer->size.w - 30, 14);
}

}
