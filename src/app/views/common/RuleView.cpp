#include "app/views/common/RuleView.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/views/common/PublicPanel.h"

static const vz::RegisterScreen<RuleView> registration{RULE_VIEW};

static std::string orElse(const std::string& given, const std::string& otherwise)
{
    return given.empty() ? otherwise : given;
}

void RuleView::build()
{
    constexpr int TEXT_RULES = 2084;
    showBg("image/common/bg/hero_bg");
    auto header = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = orElse(rule_.pageName, text(TEXT_RULES)),
                             .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY}}));
    // A page to read: nothing on it changes while it is open, not even the amounts in the header.
    for (size_t i = 0; auto resource = header->getResWidgetByIndex(i); i++)
        resource->setAutoUpdateClose(true);
    showRules();
}

void RuleView::showRules()
{
    constexpr vz::Size PAPER{620, 450}, VIEW{560, 364};
    auto paper = kit::card(*this, {.at = {size.w / 2, 270}}, PAPER);
    kit::title(*paper, {.at = {PAPER.w / 2, PAPER.h - 4}}, orElse(rule_.ruleName, "No Title Text"));
    auto list = paper->add<vz::ScrollView>({.at = {PAPER.w / 2, 24}, .anchor = {.5f, 0}}, VIEW);
    auto words = kit::label(*list->content(), {.anchor = {0, 0}}, orElse(rule_.ruleText, "No Content Text"),
                            style::PAPER.sized(23).wrapped(VIEW.w));
    list->setContentSize({VIEW.w, words->size.h});
}
