#include "app/views/common/RulePanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "vz/RichText.h"
#include "vz/ScrollView.h"

RulePanel::RulePanel(std::string title, std::string text, vz::Size size)
    : LayerDialog(std::move(title), size), text_(std::move(text))
{}

void RulePanel::build()
{
    LayerDialog::build();
    vz::Size paper{bg->size.w - 60, bg->size.h - 74};
    auto card = kit::card(*bg, {.at = {bg->size.w / 2, 30}}, paper);
    card->anchor = {.5f, 0};
    auto list =
        card->add<vz::ScrollView>({.at = card->center(), .anchor = {.5f, .5f}}, vz::Size{paper.w - 44, paper.h - 28});
    auto words = list->content()->add<vz::RichText>({.anchor = {0, 1}}, paper.w - 44, style::PAPER.sized(19));
    words->setText(text_);
    list->setContentSize({paper.w - 44, std::max(words->size.h, list->size.h)});
    words->position = {0, list->content()->size.h};
    setClosedCall([] { app.events.dispatch(RULE_PANEL_CLOSE_EVENT); });
}

vz::Button* rulesButton(vz::Node& on, const vz::Place& place, int64_t title, int64_t body)
{
    return rulesButton(on, place, title, text(body));
}

vz::Button* rulesButton(vz::Node& on, const vz::Place& place, int64_t title, const std::string& body, vz::Size window)
{
    auto button = on.add<vz::Button>(place, vz::Button::Options{.picture = "ui/round", .size = {54, 54}});
    kit::label(*button->face(), {.at = {27, 27}}, "?", style::TITLE.sized(28));
    button->onClick = [title, body, window] { vz::make<RulePanel>(text(title), body, window)->open(); };
    return button;
}
