#include "app/views/dungeon/DungeonRightBuffPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/views/dungeon/BuffTipsDialog.h"

namespace dungeon {

namespace {

constexpr vz::Size BOWL{226, 204};

constexpr int64_t TEXT_CHOOSE = 990236;

}

void DungeonRightBuffPanel::build()
{
    listen(app.events, DungeonModel::SHOW_DUNGEON_GET_BUFF_ENTRY, &DungeonRightBuffPanel::taken);
    DungeonRightPanel::build();
    model.queryBuffData();
}

void DungeonRightBuffPanel::show()
{
    for (size_t i = 0; i < model.buff_list.size(); i++)
        addBowl(static_cast<int64_t>(i), {STAGE.w / 2 + 250 * (static_cast<float>(i) - 1), STAGE.h / 2 - 14});
    say(text(TEXT_CHOOSE));
}

void DungeonRightBuffPanel::addBowl(int64_t index, vz::Vec2 at)
{
    auto& buff = model.buff_list[static_cast<size_t>(index)];
    auto bowl = stage->add<vz::Button>({.at = at}, vz::Button::Options{.picture = "ui/card", .size = BOWL});
    auto& face = *bowl->face();
    auto picture = face.add<vz::Node>({.at = {BOWL.w / 2, 136}, .anchor = {.5f, .5f}}, vz::Size{96, 96});
    kit::framed(*picture, BuffTipsDialog::pictureOf(buff.catalog()), 4);
    kit::label(face, {.at = {BOWL.w / 2, 62}}, BuffTipsDialog::nameOf(buff.catalog()), style::PAPER.sized(22));
    kit::label(face, {.at = {BOWL.w / 2, 32}}, fmt::format("+{}%", buff.value()),
               style::PAPER.sized(24).colored(style::GAIN));
    bowl->onClick = whileHere([this, index] { model.reqBuyBuff(index); });
}

/// A sip, then on to the next step.
void DungeonRightBuffPanel::taken()
{
    stage->run(seq(vz::scaleTo(1.08f, .12f), vz::scaleTo(1, .12f), vz::wait(.2f),
                   vz::call([] { app.events.dispatch(DungeonModel::UPDATE_WHOLE_DUNGEON_PANEL); })));
}

}
