/*
 * Lists the spare spirits in a scrolling grid and shows the chosen one beside it, with its
 * attributes and a button to give it to the hero. A tap on a cell only stores the id in `chosen_`
 * and has `updateUI` run in the next frame; `cellOf` then gives the glow to the cell with that id.
 * The request goes out when the button is pressed, and the panel closes with it.
 */
#include "app/views/spirit/SpiritSelectPanel.h"
#include "app/config/texts.h"
#include "app/views/common/copiesOf.h"
#include "app/views/common/kit.h"
#include "app/views/spirit/spiritCard.h"
#include "app/views/spirit/texts.h"
#include "table/spirit.pb.h"
#include "vz/GridView.h"

namespace spirit {

using vz::Size;

SpiritSelectPanel::SpiritSelectPanel(SpiritModel& model) : SpiritPanel(model, text(TEXT_CHOOSE), {936, 552}) {}

void SpiritSelectPanel::updateUI()
{
    sheet->removeChildren();
    auto all = SpiritModel::getSortElementSprites();
    auto field = kit::field(*sheet, {.at = {308, 270}}, {560, 476});
    if (all.empty())
        return void(kit::label(*field, {.at = field->center()}, text(TEXT_NO_SPIRIT), style::LABEL.sized(20)));
    auto known = std::ranges::find(all, chosen_, &SpiritModel::Sprite::id);
    // The choice survives a rebuild while its spirit is still in the list. Otherwise, as with the
    // initial 0, the first spirit takes its place.
    auto chosen = known == all.end() ? all.front() : *known;
    chosen_ = chosen->id();

    if (!list_) // kept while the rest is rebuilt, so that it stays scrolled
        list_ = bg->add<vz::GridView<SpiritModel::Sprite>>(
            {.at = {38, 40}, .anchor = {0, 0}},
            vz::GridOptions{
                .view = {540, 460}, .cell = {126, 212}, .columns = 4, .gap = {9, 14}, .margin = {6, 0, 8, 8}},
            [this](const SpiritModel::Sprite& spirit, int) { return cellOf(spirit); });
    // Comes after `chosen_` has been settled, because `cellOf` compares each spirit with it.
    list_->refill(copiesOf(all));

    auto row = rowOf(chosen);
    if (!row)
        return;
    sheet->add<vz::Sprite>({.at = {762, 386}}, "ui/light_round_gold")->size = {300, 300};
    figure(*sheet, {.at = {762, 314}, .scale = 1.1f}, row->kind());
    kit::label(*sheet, {.at = {762, 290}}, fullName(*row), nameStyle(row->quality(), 27));
    attributeRows(*sheet, {.at = {616, 262}, .width = 292, .rowHeight = 34}, bonusesOf(*chosen));
    kit::button(*sheet, {.at = {762, 82}}, text(TEXT_PICK), kit::ButtonKind::Yellow, [this] {
        model.equipSpiritReq(model.hero_entry, chosen_);
        close();
    });
}

vz::Ptr<vz::Node> SpiritSelectPanel::cellOf(const SpiritModel::Sprite& spirit)
{
    constexpr Size CELL{126, 212};
    auto row = rowOf(&spirit);
    // A spirit without a table row gets an empty node of full size, so that it still fills its
    // place in the grid.
    if (!row)
        return vz::make<Node>(CELL);
    auto cell = spiritCard(*row, CELL, fmt::format("Lv.{}  +{}", spirit.level(), row->grade()));
    if (spirit.id() == chosen_)
        kit::glow(*cell, CELL);
    cell->touchable = true;
    cell->onTouch = [this, id = spirit.id()](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Ended && touch.isTap()) {
            chosen_ = id;
            nextFrame([this] { updateUI(); }); // not now: this replaces the card that was tapped
        }
        return true;
    };
    return cell;
}

}
