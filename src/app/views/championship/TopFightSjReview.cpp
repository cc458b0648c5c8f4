/*
 * Lays out a dialog with the player's result for one season: level icon and name, score, fights
 * and wins, and place in the local ranking. The data comes from the review message handed to the
 * constructor, so the dialog requests nothing and listens to no event. The model only supplies the
 * icon and name of the level.
 */
#include "app/views/championship/TopFightSjReview.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/models/arena/ArenaModel.h"
#include "app/views/championship/openTopFightRanks.h"

namespace championship {

namespace {

enum Text : int64_t {
    TEXT_NO_LOCAL_PLACE = 990704,
    TEXT_REVIEW = 990711,
    TEXT_RECORD,
    TEXT_PLACE,
    TEXT_FETCH_PRIZES,
    TEXT_GO_ON,
};

constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff};

}

// The base class is initialised before the members, so the title still reads the round from
// `review` before the message is moved into `review_`.
TopFightSjReview::TopFightSjReview(std::shared_ptr<TopFightModel> model, msg::ChampionshipReview review)
    : LayerDialog(text(TEXT_REVIEW, {review.season_round()}), {480, 470}), model_(std::move(model)),
      review_(std::move(review))
{}

void TopFightSjReview::build()
{
    LayerDialog::build();
    float middle = bg->size.w / 2;
    auto light = bg->add<vz::Sprite>({.at = {middle, 320}}, "ui/glow_soft_gold");
    light->size = {330, 300};
    light->opacity = .7f;
    bg->add<vz::Sprite>({.at = {middle, 326}}, model_->getLevelIcon(review_.score_level()))->size = {170, 170};
    kit::label(*bg, {.at = {middle, 222}}, model_->getLevelName(review_.score_level()),
               style::TITLE.sized(32).colored(GOLD));
    kit::price(*bg, {.at = {middle, 186}}, "ui/res_honour", std::to_string(review_.score()), style::LABEL.sized(24));
    kit::label(*bg, {.at = {middle, 152}}, text(TEXT_RECORD, {review_.fights(), review_.wins()}),
               style::LABEL.sized(19).colored(PALE));
    int64_t rank = review_.local_rank(); // 0 for a player without a place in the ranking
    kit::label(*bg, {.at = {middle, 124}}, rank ? text(TEXT_PLACE, {rank}) : text(TEXT_NO_LOCAL_PLACE),
               style::LABEL.sized(19));
    // A place alone is not enough for this hint: the setting must also hold a prize for it.
    if (rank && dropOfRank(app.configUtils->getVariable(LOCAL_PRIZES).pairs(), rank))
        kit::label(*bg, {.at = {middle, 98}}, text(TEXT_FETCH_PRIZES), style::LABEL.sized(16).colored(PALE));
    kit::button(*bg, {.at = {middle, 52}}, text(TEXT_GO_ON), kit::ButtonKind::Yellow, [this] { close(); });
}

}
