#include "app/views/heroes/ExpoPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "table/growth.pb.h"

namespace heroes {

namespace {

enum Text : int64_t { TEXT_BREAK_THROUGH = 4008, TEXT_SUCCEEDS_ONLY_FROM_HALF = 990141 };

}

/// The hero's breakthroughs, which messages and tables call "advance". Each attempt costs items. A failed one adds to
/// the bar, and once it is half full, an attempt can succeed.
void ExpoPanel::show()
{
    auto& record = hero().record;
    auto now = app.configUtils->getAdvanceByLevel(record.advance_level());
    auto next = app.configUtils->getAdvanceByLevel(record.advance_level() + 1);
    showTitle(text(WORD_ADVANCED_STEP, {record.advance_level()}));
    if (!now)
        return;
    int place = BELOW_TITLE;
    for (int i = 0; i < std::min(now->attr_class_size(), now->attr_value_size()); i++) {
        auto nextValue = next && i < next->attr_value_size() ? next->attr_value(i) : 0;
        if (now->attr_class(i))
            showAttributeBonus(place++, now->attr_class(i), now->attr_value(i), nextValue);
    }
    if (!next)
        return showHighestReached();
    showProgress(record.advance_exp(), now->max_value());
    bool isEnough = showCosts({{ITEM_ADVANCE_ENTRY, now->cost_num()}});
    bool hasPlayerLevel = app.role().getRoleLevel() >= now->required_player_level();
    if (hasPlayerLevel)
        kit::label(*card, {.at = {CARD.w / 2, 32}}, text(TEXT_SUCCEEDS_ONLY_FROM_HALF),
                   style::PAPER.sized(16).colored(style::INK_LABEL));
    else
        showLimit(text(WORD_NEEDS_PLAYER_LEVEL, {now->required_player_level()}));
    auto button = showAction(text(TEXT_BREAK_THROUGH), isEnough && hasPlayerLevel,
                             [this] { model.heroAdvanceReq(hero().entry()); });
    if (hero().getHeroRedPot(HERO_ADVANCE_RED_POT))
        kit::dot(*button);
}

/// The bar that failed attempts fill.
void ExpoPanel::showProgress(int64_t reached, int64_t needed)
{
    auto full = static_cast<float>(std::max<int64_t>(1, needed));
    auto bar = kit::bar(*card, {.at = {CARD.w / 2, 66}}, kit::Bar::Foe, {460, 26});
    bar->setPercent(100 * static_cast<float>(reached) / full);
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{} / {:.0f}", reached, full), style::LABEL.sized(17));
}

}
