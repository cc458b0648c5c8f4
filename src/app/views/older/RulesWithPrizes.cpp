/*
 * Lays out a scrolling dialog in two passes: the first adds up the heights of the rules, titles
 * and prize rows to size the content, and the second places them from the top down.
 */
#include "app/views/older/RulesWithPrizes.h"
#include "vz/RichText.h"

namespace rankings {

RulesWithPrizes::RulesWithPrizes(std::string title, std::string rules, std::vector<Part> parts)
    : LayerDialog(std::move(title), {690, 520}), rules_(std::move(rules)), parts_(std::move(parts))
{}

void RulesWithPrizes::build()
{
    constexpr float WIDTH = PrizeTab::ROW.w, TITLE = 56, STEP = PrizeTab::ROW.h + 8;
    LayerDialog::build();
    kit::card(*bg, {.at = {bg->size.w / 2, 28}, .anchor = {.5f, 0}}, {WIDTH + 30, 436});
    auto view = bg->add<vz::ScrollView>({.at = {bg->size.w / 2, 36}, .anchor = {.5f, 0}, .z = 1}, vz::Size{WIDTH, 420});
    auto& list = *view->content();
    auto rules = list.add<vz::RichText>({.anchor = {0, 1}}, WIDTH - 20, style::PAPER.sized(19));
    rules->setText(rules_);
    float height = rules->size.h;
    // A part with three bands takes TITLE + 3 * STEP. The second loop must lower y by the same
    // amounts.
    for (auto& part : parts_)
        height += TITLE + STEP * static_cast<float>(part.bands.size());
    // At least as tall as the view, so that short content still starts at its upper edge.
    view->setContentSize({WIDTH, std::max(height, view->size.h)});
    float y = list.size.h;
    rules->position = {10, y};
    y -= rules->size.h;
    for (auto& part : parts_) {
        kit::label(list, {.at = {WIDTH / 2, y - TITLE / 2}}, part.title, style::PAPER.sized(24));
        y -= TITLE;
        for (auto& band : part.bands) {
            list.add({.at = {0, y}, .anchor = {0, 1}}, PrizeTab::rowOf(band));
            y -= STEP;
        }
    }
}

}
