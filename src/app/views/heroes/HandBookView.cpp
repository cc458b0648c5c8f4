#include "app/views/heroes/HandBookView.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/heroes.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/heads.h"
#include "app/views/common/stage.h"
#include "app/views/common/voice.h"
#include "app/views/heroes/HeroFacts.h"

static const vz::RegisterScreen<heroes::HandBookView> registration{HAND_BOOK_VIEW};

namespace heroes {

using vz::Size;

namespace {

constexpr Size CARD{390, 480}, FACTS{540, 480};

}

void HandBookView::build()
{
    showBg("ui/bg_library");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(WORD_HEROES)}));
    auto stage = addDesignNode(*this);
    page_ = stage->add<Node>({.at = {stage->size.w / 2, 0}, .anchor = {.5f, 0}}, Size{1000, size.h});
    constexpr int NEXT = 1, PREVIOUS = -1;
    // The next hero is on the left, as in a Chinese book, which is read from right to left.
    next_ = addArrow(34, NEXT);
    previous_ = addArrow(size.w - 34, PREVIOUS);
    // The page opens at the hero who was asked for, else at the first one.
    auto wanted = std::ranges::find_if(param_.heroes, [&](auto& hero) { return hero->entry() == param_.hero_entry; });
    index_ = wanted == param_.heroes.end() ? 0 : static_cast<size_t>(wanted - param_.heroes.begin());
    updateView();
}

/// A button that shows another hero: with step 1 the next one, with -1 the one before.
vz::Button* HandBookView::addArrow(float x, int step)
{
    bool isOnLeft = x < size.w / 2;
    auto button = add<vz::Button>({.at = {x, size.h / 2 - 30}, .z = 9},
                                  vz::Button::Options{.picture = "", .size = {60, 80}, .coolDown = .1});
    auto picture = button->face()->add<vz::Sprite>({.at = button->size.center()}, "ui/arrow");
    picture->scale = {isOnLeft ? -.9f : .9f, .9f}; // the picture points to the right
    button->onClick = [this, step] { setPage(step); };
    return button;
}

/// With these the screen opens again at the same hero.
std::any HandBookView::arguments() const
{
    auto now = param_;
    if (index_ < now.heroes.size())
        now.hero_entry = now.heroes[index_]->entry();
    return HAND_BOOK_VIEW.with(now);
}

void HandBookView::setPage(int step)
{
    index_ += static_cast<size_t>(step);
    updateView();
}

void HandBookView::updateView()
{
    next_->visible = index_ + 1 < param_.heroes.size();
    previous_->visible = index_ > 0;
    page_->removeChildren();
    if (index_ >= param_.heroes.size())
        return;
    auto hero = param_.heroes[index_];
    auto card = page_->add<HeroCard>({.at = {CARD.w / 2 + 16, size.h / 2 - 30}}, *hero, CARD);
    card->onClick = [hero] { app.scene->openPanel(CARD_PANEL, {.hero = hero}); };
    voiceButton(*card, {.at = {CARD.w - 92, CARD.h - 36}, .z = 6}, hero->info());
    page_->add<HeroFacts>({.at = {page_->size.w - 16, size.h / 2 - 30}, .anchor = {1, .5f}}, *hero, FACTS);
}

}
