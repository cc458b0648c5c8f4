#include "app/views/lineup/BestLineView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/screens/lineup.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/views/common/closeWhenGoingHome.h"
#include "app/views/common/heads.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/runInstead.h"

static const vz::RegisterScreen<lineup::BestLineView> registration{BEST_LINE_VIEW};
static const Door door{FUNCTION_BEST_LINE, [] {
                           if (app.role().conditionsTest(FUNCTION_TEAM_SPELLS, RoleBase::PreviewIfLocked))
                               app.scene->openPanel(BEST_LINE_VIEW);
                       }};

namespace lineup {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size FRAME{1010, 560}, CARD{286, 312};
constexpr float GAP = 20, SPEED = 5000;
constexpr float MIDDLE = 320; // of the cards

enum Text : int64_t {
    TEXT_MOST_USED = 2686,
    TEXT_OTHERS = 2687,
    TEXT_NOBODY = 2688,
    TEXT_RANK = 2689,
    TEXT_NO_MOST_USED = 8056,
    TEXT_LINE = 8057
};

}

void BestLineView::build()
{
    anchor = {0, 0};
    model_ = std::make_unique<BestLineModel>();
    listen(app.events, LINE_SHOW_BESTLINE, &BestLineView::update);
    closeWhenGoingHome(*this);
    page_ = model_->curSpellIndex();
    showFrame();
    showSpell();
    showArrows();
    constexpr double OPENED = .3; // when the window has nearly opened
    after(OPENED, [this] { requestLineups(); });
}

void BestLineView::showFrame()
{
    frame_ = kit::panel(*this, {.at = center(), .scale = .3f}, FRAME);
    frame_->opacity = 0;
    float fitting = std::min(1.f, (size.w - 40) / FRAME.w); // its close button sticks out
    frame_->run(spawn(vz::scaleTo(fitting, .4f, vz::Ease::BackOut), vz::fadeIn(.4f)));
    vz::Audio::get().play(UI_EFFECT_MUSIC::OPEN);
    description_ = frame_->add<vz::RichText>({.at = {FRAME.w / 2, FRAME.h - 62}}, FRAME.w - 240,
                                             style::LABEL.sized(18).aligned(vz::Align::Center));
    window_ =
        frame_->add<Node>({.at = {FRAME.w / 2, MIDDLE}, .anchor = {.5f, .5f}}, Size{3 * CARD.w + 2 * GAP, CARD.h});
    window_->clips = true;
    notice_ = kit::label(*frame_, {.at = {FRAME.w / 2, MIDDLE}}, text(TEXT_NOBODY), style::LABEL.sized(24));
    notice_->visible = false;
    mostUsed_ = frame_->add<Node>({.at = {(FRAME.w - 3 * CARD.w - 2 * GAP) / 2, 24}, .anchor = {0, 0}},
                                  Size{FRAME.w - 260, 130});
    showButtons();
}

/// A round button at the window's edge that turns to the next spell, or with -1 to the one before.
vz::Button* BestLineView::addArrow(float x, int by)
{
    constexpr double NO_PAUSE = 0; // `turn` makes one, for both arrows
    auto button =
        frame_->add<vz::Button>({.at = {x, MIDDLE}, .z = 3},
                                vz::Button::Options{.picture = "ui/round", .size = {56, 56}, .coolDown = NO_PAUSE});
    button->face()->add<vz::Sprite>({.at = {28, 28}}, "ui/arrow")->scale = {by < 0 ? -.5f : .5f, .5f};
    button->onClick = [this, by] { turn(by); };
    return button;
}

void BestLineView::showButtons()
{
    kit::button(
        *frame_, {.at = {FRAME.w - 118, 76}}, text(TEXT_OTHERS), kit::ButtonKind::Yellow, [this] { requestLineups(); },
        170);
    constexpr int BACK = -1, NEXT = 1;
    back_ = addArrow(8, BACK);
    next_ = addArrow(FRAME.w - 8, NEXT);
    auto cross = frame_->add<vz::Button>({.at = {FRAME.w - 14, FRAME.h - 14}, .z = 4},
                                         vz::Button::Options{.picture = "ui/close", .sound = UI_EFFECT_MUSIC::CLOSE});
    cross->onClick = [this] { close(); };
    onBackKey(*cross, [this] { close(); });
}

void BestLineView::close()
{
    if (std::exchange(isClosing_, true))
        return;
    frame_->run(seq(vz::scaleTo(1.2f, .05f), vz::scaleTo(0, .15f), vz::call([this] { remove(); })));
}

void BestLineView::showSpell()
{
    auto& spells = model_->getTeamSpellList();
    if (spells.empty())
        return;
    auto& spell = *spells[static_cast<size_t>(page_)].spell;
    if (title_)
        title_->remove();
    title_ = kit::title(*frame_, {.at = {FRAME.w / 2, FRAME.h - 8}, .z = 2}, text(spell.name()));
    description_->setText(text(spell.basic_des()));
}

/// Only spells that the player has unlocked can be reached.
void BestLineView::showArrows()
{
    auto& spells = model_->getTeamSpellList();
    auto next = static_cast<size_t>(page_) + 1;
    back_->visible = page_ > 0;
    next_->visible = next < spells.size() && app.role().getRoleLevel() >= spells[next].level;
}

void BestLineView::turn(int by)
{
    constexpr int64_t PAUSE = 600;
    int64_t now = vz::Clock::get().milliseconds();
    if (now - turnedAt_ < PAUSE) // a double tap turns one page only
        return;
    int before = page_, last = static_cast<int>(model_->getTeamSpellList().size()) - 1;
    page_ = std::clamp(page_ + by, 0, last);
    bool hasAsked = requestLineups(); // false just after a tap on "others"
    if (hasAsked)
        turnedAt_ = now;
    else // the cards would still be those of the page before
        page_ = before;
}

/// Asks for line-ups with the present spell. Returns false when it is too soon after the last request.
bool BestLineView::requestLineups()
{
    auto& spells = model_->getTeamSpellList();
    return !spells.empty() && model_->getBestLineInfo(spells[static_cast<size_t>(page_)].spell->entry());
}

/// When nobody on the server has a line-up with this spell, the recommended ones of the tables are shown.
void BestLineView::update(const msg::QueryRecommendLineupRes& reply)
{
    showSpell();
    std::vector<Line> lines(reply.list().begin(), reply.list().end());
    isLocalLine_ = lines.empty();
    if (isLocalLine_)
        lines = getRecommendHeros(page_);
    while (cards_.size() < lines.size()) {
        auto card = window_->add<Node>({.at = {-CARD.w, CARD.h / 2}, .anchor = {.5f, .5f}}, CARD);
        kit::card(*card, {.at = card->center()}, CARD);
        cards_.push_back({card, card->add<Node>({.anchor = {0, 0}, .z = 1}, CARD)});
    }
    for (size_t i = 0; i < cards_.size(); i++) {
        cards_[i].node->visible = i < lines.size();
        if (i < lines.size())
            fill(cards_[i], lines[i]);
    }
    showMostUsed(reply);
    showArrows();
    notice_->visible = lines.empty();
    if (!lines.empty())
        dealCards();
}

/// The line-ups that the tables recommend for the spell of a page. The first comes last, since the cards fill the
/// window from the right.
std::vector<BestLineView::Line> BestLineView::getRecommendHeros(int page) const
{
    constexpr int64_t QUALITY = 3; // shown for all of them
    int spellNumber = page + 1;    // the table counts the spells from 1, in the order of the pages
    std::vector<Line> lines;
    int number = 0;
    for (auto& row : app.configUtils->getRecommendHeroInfo(spellNumber)) {
        Line line;
        line.set_name(text(TEXT_LINE) + std::to_string(++number));
        for (double entry : Setting(row.lineup()).numbers()) {
            auto& hero = *line.mutable_lineup()->add_hero();
            hero.set_entry(static_cast<int64_t>(entry));
            hero.set_quality(QUALITY);
        }
        lines.insert(lines.begin(), line);
    }
    return lines;
}

void BestLineView::fill(Card& card, const Line& line)
{
    constexpr float ICON = 72;
    auto& on = *card.content;
    on.removeChildren();
    kit::label(on, {.at = {18, CARD.h - 26}, .anchor = {0, .5f}}, line.name(), style::PAPER.sized(20))
        ->shrinkTo(CARD.w - 90);
    if (!isLocalLine_) {
        kit::label(on, {.at = {CARD.w - 18, CARD.h - 26}, .anchor = {1, .5f}}, fmt::format("S-{}", line.server_idx()),
                   style::PAPER.sized(17).colored(style::INK_LABEL));
        if (line.rank() > 0)
            kit::label(on, {.at = {CARD.w / 2, 24}}, fmt::format("{} {}", text(TEXT_RANK), line.rank()),
                       style::PAPER.sized(18).colored(style::COST));
    }
    int place = 0;
    for (auto& hero : line.lineup().hero()) {
        if (!hero.entry())
            continue;
        auto column = static_cast<float>(place / 3), row = static_cast<float>(place % 3);
        Vec2 at{CARD.w / 2 + (column - .5f) * (ICON + 24), CARD.h - 84 - row * (ICON + 8)};
        on.add<HeroIcon>({.at = at},
                         HeroIcon::Data{hero.entry(), hero.quality(), hero.star(), isLocalLine_ ? 0 : hero.level()},
                         ICON)
            ->showHeroInfoTip();
        place++;
    }
}

void BestLineView::showMostUsed(const msg::QueryRecommendLineupRes& reply)
{
    constexpr float ICON = 76;
    mostUsed_->removeChildren();
    kit::label(*mostUsed_, {.at = {0, 116}, .anchor = {0, .5f}},
               text(reply.heroes_size() ? TEXT_MOST_USED : TEXT_NO_MOST_USED), style::LABEL.sized(19));
    float x = ICON / 2;
    for (int64_t hero : reply.heroes()) {
        mostUsed_->add<HeroIcon>({.at = {x, 48}}, HeroIcon::Data{hero}, ICON)->showHeroInfoTip();
        x += ICON + 10;
    }
}

// --- the cards

/// The cards, which show the new line-ups already, go out to the left and come in again one by one.
void BestLineView::dealCards()
{
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_SHUFFLE);
    for (auto& card : cards_) {
        card.node->stopActions();
        card.node->run(vz::moveTo({-CARD.w, CARD.h / 2}, .2f));
    }
    runInstead(*window_, seq(vz::wait(.4f), vz::call([this] { cardEnters(0); })));
}

/// The first card goes furthest to the right. Each starts when the one before it has arrived.
void BestLineView::cardEnters(size_t index)
{
    constexpr size_t PLACES = 3;
    if (index >= std::min(cards_.size(), PLACES) || !cards_[index].node->visible)
        return;
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_CARD_A);
    Vec2 to{CARD.w / 2 + static_cast<float>(PLACES - 1 - index) * (CARD.w + GAP), CARD.h / 2};
    cards_[index].node->run(
        seq(vz::moveTo(to, (to.x + CARD.w) / SPEED), vz::call([this, index] { cardEnters(index + 1); })));
}

}
