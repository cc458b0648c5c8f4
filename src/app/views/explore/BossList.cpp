#include "app/views/explore/BossList.h"
#include "app/config/tables.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/explore/BonusTime.h"
#include "app/views/explore/BossCard.h"
#include "app/views/explore/attack.h"
#include "vz/GridView.h"
#include "vz/Stage.h"

using vz::Size;
using vz::Vec2;

namespace explore {

BossList::BossList(ExploreModel& model) : Node(vz::Stage::get().size), model_(model)
{
    touchable = true;
    onTouch = [](auto&) { return true; }; // takes all taps, which would else reach the screen behind
}

void BossList::build()
{
    auto far = add<vz::Sprite>({.at = center()}, "ui/bg_explore");
    float cover = std::max(1.f, size.w / std::max(1.f, far->size.w));
    far->scale = {cover, cover};
    add<vz::ColorRect>({.anchor = {0, 0}}, size, vz::Color(0x1c1a56, 128));
    add<vz::Sprite>({.at = center()}, "ui/bg_explore_front")->scale = {cover, cover};
    list_ = add<vz::GridView<Boss>>({.at = {0, 94}, .anchor = {0, 0}}, BossCard::row(size.w),
                                    [this](const Boss& boss, int place) { return card(boss, place); });
    auto header = attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_BOSSES), .backCall = [this] {
                                                                        if (onBack)
                                                                            onBack();
                                                                    }}));
    header->setBackAction(false); // the header needn't slide out: it disappears together with this list
    header->add<Tickets>({.at = {size.w - 152, PublicPanel::HEIGHT / 2}, .z = 1});

    auto footer =
        add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 1}, "ui/bottom", Size{size.w, 78});
    lineupButton(*footer, {.at = {52, 42}});
    own_ = kit::label(*footer, {.at = {130, 32}, .anchor = {0, .5f}}, "", style::LABEL.sized(20).colored(GOOD));
    footer->add<BonusTime>({.at = {size.w - 406, 6}, .anchor = {0, 0}, .z = 1}, EXPLORE_HALF_TIME);
    footer->add<BonusTime>({.at = {size.w - 206, 6}, .anchor = {0, 0}, .z = 1}, EXPLORE_DOUBLE_SCORE_TIME);
    listen(model_.events, ExploreModel::EXPLORE_SHARE_NTF, &BossList::refresh);
    listen(model_.events, ExploreModel::ENTER_EXPLORE_SUCCESS, &BossList::refresh); // after a reconnection
    refresh();
    playEntrance(*list_);
}

/// Shows the bosses, and how many of those that the player has found are still alive.
void BossList::refresh()
{
    list_->refill(model_.aliveFirst());
    constexpr int64_t TEXT_FOUND_BY_ME = 996152;
    size_t ownAlive = model_.getMyFightBossList(); // which counts them
    own_->setText(fmt::format("{} {} / {}", text(TEXT_FOUND_BY_ME), ownAlive, setting("EXPLORE_BOSS_MAX_NUM")));
}

vz::Ptr<vz::Node> BossList::card(const Boss& boss, int place)
{
    bool isAlive = ExploreModel::isAlive(boss), isNext = isAlive && place == 0;
    auto card = vz::make<BossCard>(model_, boss, isNext);
    if (!isAlive)
        return card;
    card->healthBar()->onBossOver = [this] { refresh(); }; // a boss who is beaten or gone moves to the end
    struct
    {
        ExploreAttack attack;
        int64_t words;
        float x;
    } options[] = {{EXPLORE_NORMAL, TEXT_NORMAL, 82}, {EXPLORE_SUPER, TEXT_SUPER, 222}};
    for (auto& option : options) {
        bool isBest = isNext && option.attack == EXPLORE_SUPER;
        kit::button(
            *card, {.at = {option.x, 39}, .z = 3}, text(option.words),
            isBest ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
            [this, boss, attack = option.attack] { explore::attack(model_, attack, boss, From::List); }, 136);
        showCost(*card, {.at = {option.x, 76}, .z = 3}, option.attack, 17);
    }
    return card;
}

}
