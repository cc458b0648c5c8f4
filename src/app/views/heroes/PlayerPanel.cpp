#include "app/views/heroes/PlayerPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/stage.h"
#include "app/views/heroes/HeroFacts.h"

static const vz::RegisterScreen<heroes::PlayerPanel> registration{PLAYER_PANEL};

namespace heroes {

using vz::Size;

namespace {

constexpr Size WINDOW{980, 562}, FACTS{528, 504};

}

void PlayerPanel::build()
{
    showBg("ui/bg_roster");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(WORD_HEROES), .hideBg = true}));
    auto stage = addDesignNode(*this);
    window_ = kit::panel(*stage, {.at = {stage->size.w / 2, 6}, .anchor = {.5f, 0}}, WINDOW);
    detail_ = window_->add({.at = {32, 28}, .anchor = {0, 0}}, vz::make<HeroAttrDetailPanel>(/*isOwn=*/false));
    detail_->onOtherHero = [this](int step) { turn(step); };
    badge_ = add<AbilityBadge>({.at = {size.w / 2 - 130, size.h - 33}, .anchor = {0, .5f}, .z = 3});
    auto wanted = std::ranges::find_if(param_.heroes, [&](auto& hero) { return hero->entry() == param_.hero_entry; });
    index_ = wanted == param_.heroes.end() ? 0 : static_cast<size_t>(wanted - param_.heroes.begin());
    showHero();
}

void PlayerPanel::turn(int by)
{
    if (param_.heroes.empty())
        return;
    index_ = (index_ + param_.heroes.size() + static_cast<size_t>(by)) % param_.heroes.size();
    showHero();
}

void PlayerPanel::showHero()
{
    if (index_ >= param_.heroes.size())
        return;
    auto& hero = *param_.heroes[index_];
    detail_->updatePanelData(hero);
    badge_->setAbility(hero.ability());
    if (facts_)
        facts_->remove();
    facts_ = window_->add<HeroFacts>({.at = {WINDOW.w - 30, 28}, .anchor = {1, 0}}, hero, FACTS);
}

}
