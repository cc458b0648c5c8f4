#include "app/views/recruit/RecruitRewardsPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/prizes.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/heroes.h"
#include "app/models/role/rows.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/rays.h"
#include "app/views/recruit/RecruitRewardItem.h"
#include "vz/Stage.h"
#include "vz/Storage.h"

namespace recruit {

namespace {

enum Text : int64_t { TEXT_NOT_TODAY = 2589, TEXT_RESULT = 990037, TEXT_AGAIN };

constexpr size_t IN_A_ROW = 5;

}

RecruitRewardsPanel::RecruitRewardsPanel(Options options) : Node(vz::Stage::get().size), options_(std::move(options))
{
    touchable = true;
}

/// Up to five cards stand in a row in the middle of the screen, more in two rows. Each row is centred.
static vz::Vec2 placeOfCard(size_t index, size_t count, float middle)
{
    constexpr float COLUMN = 172, ROW = 212;
    size_t row = index / IN_A_ROW, columns = std::min(IN_A_ROW, count - row * IN_A_ROW);
    float x = middle + (static_cast<float>(index % IN_A_ROW) - static_cast<float>(columns - 1) / 2) * COLUMN;
    return {x, count > IN_A_ROW ? 418 - ROW * static_cast<float>(row) : 330};
}

void RecruitRewardsPanel::build()
{
    showRays(*this)->z = -2;
    auto title = add<vz::Sprite>({.at = {size.w / 2, size.h - 44}}, "image/common/other/battle_success_new.png");
    title->scale = {.7f, .7f};
    kit::label(*this, {.at = {size.w / 2, size.h - 52}, .z = 1}, text(TEXT_RESULT), style::TITLE.sized(30));

    auto& prizes = options_.showData.prizes;
    auto unseen = options_.showData.newHeroes;
    for (size_t i = 0; i < prizes.size(); i++) {
        // If a new hero was drawn twice, only his first card is marked as new.
        bool isNew = prizes[i].category() == TYPE_HERO && unseen.erase(prizes[i].refer());
        auto card = add<RecruitRewardItem>({.at = placeOfCard(i, prizes.size(), size.w / 2)}, prizes[i], isNew);
        card->visible = false;
        cards_.push_back(card);
    }
    showButtons();
    delay(.1, [this] { reveal(0); });
}

static void flashAndShake(vz::Node& panel, vz::Vec2 at)
{
    auto flash = panel.add<vz::Sprite>({.at = at, .z = 5, .scale = .4f}, "ui/fx_burst");
    flash->blend = vz::Blend::Add;
    flash->run(seq(spawn(vz::scaleTo(2, .35f), vz::fadeOut(.35f)), vz::removeSelf()));
    app.events.dispatch(RECRUIT_REWARDS_PANEL_SHAKE_VIEW, {.shakeNum = 6, .range = 7});
}

/// A card has reached its place. A hero is introduced before the next card comes.
void RecruitRewardsPanel::onRevealed(size_t index)
{
    auto& card = *cards_[index];
    bool isSpecial = card.isHero() || card.quality() >= RARE;
    if (isSpecial)
        flashAndShake(*this, card.position);
    auto next = [this, index] { reveal(index + 1); };
    if (card.isHero())
        showHero(options_.showData.prizes[index].refer(), next);
    else
        delay(isSpedUp_ ? 0 : .06, next);
}

/// Lets a card fly from the middle of the screen to its place. The others follow one after the other.
void RecruitRewardsPanel::reveal(size_t index)
{
    if (index >= cards_.size())
        return onAllRevealed();
    auto& card = *cards_[index];
    auto place = card.position;
    float full = cards_.size() > 1 ? 1 : 1.3f; // a single card is larger
    float seconds = isSpedUp_ ? .1f : .22f;
    card.visible = true;
    card.position = center();
    card.scale = {.1f, .1f};
    card.rotation = index % 2 ? 40 : -40;
    vz::playButtonSound(UI_EFFECT_MUSIC::RECRUIT_KAPAI);
    card.run(seq(spawn(vz::moveTo(place, seconds, vz::Ease::SineOut), vz::rotateTo(0, seconds),
                       vz::scaleTo(full * 1.12f, seconds)),
                 vz::scaleTo(full, .1f, vz::Ease::SineIn), vz::call([this, index] { onRevealed(index); })));
}

void RecruitRewardsPanel::onAllRevealed()
{
    for (auto button : {static_cast<Node*>(backBtn_), repeatButton_})
        if (button) {
            button->visible = true;
            button->run(vz::fadeIn(.2f));
        }
    app.events.dispatch(RECRUIT_REWARDS_PANEL_REWARDS_SHOW_OVER);
}

/// Shows a hero's card; `then` continues with the next prize.
void RecruitRewardsPanel::showHero(int64_t entry, std::function<void()> then)
{
    delay(isSpedUp_ ? .1 : .3, [this, entry, then = std::move(then)] {
        bool isNew = options_.showData.newHeroes.contains(entry);
        if (!isNew && BaseConfirmDialog::isSilencedToday(options_.hideKnownCardsKey))
            return then();
        auto owner = ownerRef();
        app.scene->openPanel(CARD_PANEL, {previewOf(entry), isNew, [owner, then] {
                                              if (!owner.expired())
                                                  then();
                                          }});
    });
}

bool RecruitRewardsPanel::touched(const vz::Touch& touch)
{
    if (touch.phase == vz::Touch::Ended)
        isSpedUp_ = true;
    return true;
}

/// With the check box, the player turns off the cards of known heroes for the rest of the day. Not all draws offer it.
void RecruitRewardsPanel::showCheckBox()
{
    auto key = options_.hideKnownCardsKey;
    if (key.empty())
        return;
    kit::check(
        *this, {.at = {36, 50}, .z = 5}, text(TEXT_NOT_TODAY), BaseConfirmDialog::isSilencedToday(key),
        [key](bool on) { vz::Storage::get().setItem(key, on ? today() : "0"); }, style::LABEL);
}

/// The buttons for going back and for the same draw again. They stay hidden until all cards are shown.
void RecruitRewardsPanel::showButtons()
{
    showCheckBox();
    bool hasAgain = options_.drawAgain && options_.cost > 0;
    backBtn_ = kit::button(
        *this, {.at = {size.w / 2 - (hasAgain ? 134 : 0), 50}, .z = 5}, text(WORD_ALL_RIGHT), kit::ButtonKind::Blue,
        [] { app.events.dispatch(RECRUIT_REWARDS_PANEL_BACK); }, 208);
    onBackKey(*backBtn_, [this] {
        if (backBtn_->visible) // the key can't skip the cards either
            backBtn_->click();
    });
    backBtn_->opacity = 0;
    backBtn_->visible = false;
    if (hasAgain)
        showRepeatButton();
}

/// The price stands on the left of the button, its title in the room beside it.
void RecruitRewardsPanel::showRepeatButton()
{
    auto again = kit::button(
        *this, {.at = {size.w / 2 + 146, 50}, .z = 5}, "", kit::ButtonKind::Yellow, [this] { options_.drawAgain(); },
        256);
    auto& face = *again->face();
    kit::Cost cost{options_.costItem, options_.cost}; // the price is red while the player has less
    auto price = kit::price(face, {.at = {22, 36}, .anchor = {0, .5f}}, displayInfo(cost.item).picture,
                            vz::formatThousands(cost.amount), style::LABEL.sized(21), cost);
    float left = 26 + price->size.w;
    kit::label(face, {.at = {(left + 236) / 2, 36}}, text(TEXT_AGAIN, {options_.showData.gachaTenFlag ? 10 : 1}),
               style::YELLOW_BUTTON.sized(23))
        ->shrinkTo(230 - left, 12);
    again->opacity = 0;
    again->visible = false;
    repeatButton_ = again;
}

}
