/*
 * Lets the player pick one of several soups as a buff. show() sets the scene and adds a bowl for
 * each entry of the model's buff_list; a tap stores the index and sends it to the model. When the
 * event for a taken buff arrives, onBuffTaken plays the animation and then asks for the whole
 * dungeon panel to be updated. The bowls' order in bowls_ matches buff_list, which is how the
 * chosen one is found again.
 */
#include "app/views/dungeon/DungeonRightBuffPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/views/dungeon/BuffTipsDialog.h"
#include "vz/Figure.h"

namespace dungeon {

namespace {

constexpr vz::Size BOWL{184, 278};

constexpr int64_t TEXT_CHOOSE = 990236;
constexpr const char* COOK = "2061"; // figure

}

void DungeonRightBuffPanel::build()
{
    // Registered before the query, so that the listener is in place before any buff can be taken.
    listen(app.events, DungeonModel::SHOW_DUNGEON_GET_BUFF_ENTRY, &DungeonRightBuffPanel::onBuffTaken);
    DungeonRightPanel::build();
    model.queryBuffData();
}

void DungeonRightBuffPanel::show()
{
    constexpr float BETWEEN_BOWLS = 198;
    showKitchenBackground({.potX = 694, .glowAt = {344, 188}});
    stage->add<vz::Figure>({.at = {112, 36}, .scale = 1.46f}, COOK)->play("idle");
    stage->add<vz::Sprite>({.at = {-84, 172}, .anchor = {0, 1}, .z = 1, .scale = 1.02f}, "ui/meal_table");
    // show() also runs on a refresh, after the stage has dropped its children; the old pointers
    // must not be kept.
    bowls_.clear();
    // Bowls stand 198 apart and are 184 wide, which leaves 14 between them: the centres are at
    // 276, 474 and 672.
    for (size_t i = 0; i < model.buff_list.size(); i++)
        addBowl(static_cast<int64_t>(i), {276 + BETWEEN_BOWLS * static_cast<float>(i), 147});
    showMessage(text(TEXT_CHOOSE));
}

void DungeonRightBuffPanel::addBowl(int64_t index, vz::Vec2 at)
{
    auto& buff = model.buff_list[static_cast<size_t>(index)];
    // The button has no picture of its own; it is the tap area, and the soup and its card lie on
    // its face so that they move with it.
    auto bowl = stage->add<vz::Button>({.at = at, .z = 3}, vz::Button::Options{.picture = "", .size = BOWL});
    auto& face = *bowl->face();
    face.add<vz::Sprite>({.at = {BOWL.w / 2, 176}}, BuffTipsDialog::soupPictureOf(buff.catalog()))->scale = {.97f,
                                                                                                             .97f};
    auto card = kit::card(face, {.at = {BOWL.w / 2, 37}}, {176, 74});
    kit::label(*card, {.at = {76, 37}, .anchor = {1, .5f}}, BuffTipsDialog::nameOf(buff.catalog()),
               style::PAPER.sized(23));
    kit::label(*card, {.at = {92, 37}, .anchor = {0, .5f}}, fmt::format("+{}%", buff.value()),
               style::PAPER.sized(25).colored(style::GAIN));
    // The bowls can still be tapped while they show which one was taken.
    bowl->onClick = ifStepIsOpen([this, index] {
        // Stored before the request, because onBuffTaken reads it to tell the bowls apart.
        chosen_ = index;
        model.reqBuyBuff(index);
    });
    bowls_.push_back(bowl);
}

/// The chosen bowl is lifted, the others sink behind the table. Then the next step follows.
void DungeonRightBuffPanel::onBuffTaken()
{
    constexpr float MOVE = .25f;
    for (size_t i = 0; i < bowls_.size(); i++) {
        bool isChosen = static_cast<int64_t>(i) == chosen_;
        // The table is at 1 and the bowls start at 3. At 0 the others pass behind the table as
        // they sink, and at 4 the chosen one stays in front.
        bowls_[i]->z = isChosen ? 4 : 0;
        bowls_[i]->run(vz::moveBy({0, isChosen ? 26.f : -200.f}, MOVE, vz::Ease::SineInOut));
    }
    // Half a second in all: the move takes .25, and the result stays visible for another .25.
    stage->run(
        seq(vz::wait(2 * MOVE), vz::call([] { app.events.dispatch(DungeonModel::UPDATE_WHOLE_DUNGEON_PANEL); })));
}

}
