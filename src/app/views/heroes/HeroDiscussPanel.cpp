/*
 * Shows the comments on one hero in a dialog, with a field to write a new one and two vote arrows
 * on each row. Everything travels through the model and comes back as events: build subscribes and
 * then asks for the comments, and the answer fills the list. Sending and voting only pass the
 * request on; a row changes when the event with the changed comments arrives.
 */
#include "app/views/heroes/HeroDiscussPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/views/common/heads.h"
#include "app/views/common/listWithPlaceholders.h"
#include "vz/Text.h"

namespace heroes {

namespace {

enum Text : int64_t { TEXT_SEND = 990144, TEXT_NONE = 990145, TEXT_WRITE = 990146 };
constexpr vz::Size WINDOW{680, 540}, CELL{612, 84};

}

HeroDiscussPanel::HeroDiscussPanel(int64_t hero, std::shared_ptr<SlayersModel> model)
    : LayerDialog(text(WORD_HERO_TALK), WINDOW), hero_(hero), model_(std::move(model))
{}

void HeroDiscussPanel::build()
{
    LayerDialog::build();
    // The view is 540 - 150 = 390 high and a row takes 84 + 6 = 90, so four full rows fit and a
    // strip of the fifth shows.
    list_ =
        listWithPlaceholders<Comment>(*bg, {.at = {34, 100}, .anchor = {0, 0}},
                                      vz::GridOptions{.view = {CELL.w, WINDOW.h - 150}, .cell = CELL, .gap = {0, 6}},
                                      [this](const Comment& comment, int) { return cellOf(comment); });
    empty_ = kit::label(*bg, {.at = bg->center()}, text(TEXT_NONE), style::LABEL.sized(22));
    // Hidden until an answer has come, so the player isn't told that there are no comments while
    // they are still loading.
    empty_->visible = false;

    auto box = bg->add<vz::NinePatch>({.at = {34, 58}, .anchor = {0, .5f}}, "ui/input", vz::Size{470, 52});
    words_ = box->add<vz::TextField>({.at = box->center()}, vz::TextField::Options{.size = {440, 36},
                                                                                   .style = style::PAPER.sized(18),
                                                                                   .placeholder = text(TEXT_WRITE),
                                                                                   .maxLength = 30});
    words_->onEnter = [this] { submit(); };
    kit::button(*bg, {.at = {WINDOW.w - 98, 58}}, text(TEXT_SEND), kit::ButtonKind::SmallYellow, [this] { submit(); });

    listen(app.events, SlayersModel::QUERY_HERO_DISCUSS_RES, [this](const std::vector<Comment>& comments) {
        fitHeightToRows(*list_, static_cast<int>(comments.size())); // lowers the window, too
        // Fitting the list has just changed the window's height, so the centre must be read again
        // after it.
        empty_->position = bg->center();
        empty_->visible = comments.empty();
        list_->fill(comments);
    });
    // Replaces only the rows whose id matches and leaves the rest of the list as it is. Changed
    // comments that aren't in the list are ignored.
    listen(app.events, SlayersModel::UPORDOWN_HERO_DISCUSS_RES, [this](const std::vector<Comment>& changed) {
        for (auto& comment : changed)
            for (int i = 0; i < list_->count(); i++)
                if (list_->record(i).id() == comment.id())
                    list_->refresh(i, comment);
    });
    // Comes last, so that the listeners and the nodes they use are ready however soon the answer
    // arrives.
    model_->requestDiscussPanel(hero_);
}

void HeroDiscussPanel::submit()
{
    // Only a completely empty field is refused, with the placeholder's text as the hint; spaces
    // count as text.
    if (words_->text().empty())
        return toast(text(TEXT_WRITE));
    model_->sendDiscussContent(words_->text());
    // Cleared at once, without waiting for an answer.
    words_->setText("");
}

/// An arrow that likes (`isUp`) or dislikes the comment, with the number of such votes. It is in colour once the player
/// has voted so.
void HeroDiscussPanel::addVote(Node& cell, float x, const Comment& comment, bool isUp)
{
    auto vote = cell.add<vz::Button>({.at = {x, CELL.h / 2}}, vz::Button::Options{.picture = "", .size = {60, 64}});
    auto arrow = vote->face()->add<vz::Sprite>({.at = {30, 42}}, isUp ? "ui/arrow_up" : "ui/arrow_down");
    arrow->size = {30, 30};
    // Gray is the opposite of the player's own vote, whatever the number of votes is.
    arrow->gray = !(isUp ? comment.is_up() : comment.is_down());
    kit::label(*vote->face(), {.at = {30, 16}}, std::to_string(isUp ? comment.up() : comment.down()),
               style::PAPER.sized(16));
    // Keeps a copy of the id, since the button outlives the reference to the comment. The arrow
    // and number stay unchanged here until the vote event refreshes the row.
    vote->onClick = [this, id = comment.id(), isUp] { model_->sendDiscussUpOrDown(id, isUp); };
}

vz::Ptr<vz::Node> HeroDiscussPanel::cellOf(const Comment& comment)
{
    auto cell = vz::make<Node>(CELL);
    kit::row(*cell, {.at = cell->center()}, CELL,
             comment.kind() == SlayersModel::OWN_COMMENT ? kit::Row::Gold : kit::Row::Plain);
    cell->add<PlayerHeadIcon>({.at = {48, CELL.h / 2}, .anchor = {.5f, .5f}},
                              PlayerHeadIcon::Data{comment.avater(), comment.frame(), comment.level()}, 62.f);
    kit::label(*cell, {.at = {92, 62}, .anchor = {0, .5f}}, comment.name(),
               style::PAPER.sized(16).colored(style::INK_LABEL));
    // Anchored at its top left corner, so wrapped lines grow downwards, away from the name. The
    // text ends at 92 + 360 = 452 at most, before the first vote button, which starts at 500 - 30
    // = 470.
    kit::label(*cell, {.at = {92, 48}, .anchor = {0, 1}}, comment.content(), style::PAPER.sized(17).wrapped(360));
    addVote(*cell, CELL.w - 112, comment, /*isUp=*/true);
    addVote(*cell, CELL.w - 48, comment, /*isUp=*/false);
    return cell;
}
}
