/*
 * Draws one opponent's card and carries out what its button offers. The constructor copies the
 * opponent and settles the button's action from the two ranks; `build()` then stacks the picture,
 * the texts and the button accordingly. Presses go through `onButton()` to the model, while a tap
 * on the card asks for a profile. The update methods change the button that `build()` creates, so
 * they must come after it. The action itself stays fixed for the card's lifetime: new ranks need a
 * new card.
 */
#include "app/views/arena/OtherPlayerRender.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/arena.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/purchases.h"
#include "table/heroes.pb.h"
#include "vz/Effect.h"
#include "vz/Text.h"

namespace arena {

using vz::Size;
using vz::Vec2;

namespace {

constexpr vz::Color BRIGHT{0xffe98a};

/// The qualities of the cards, which decide their colours.
enum CardQuality : int { RANKED_BELOW = 2, RANKED_ABOVE = 3, TOP = 5, TOP_THREE = 6 };

enum Text : int64_t {
    TEXT_RANK = 1136,
    TEXT_SWEEP = 1407,
    TEXT_CANT_WORSHIP = 1408,
    TEXT_SWEEP_ASK = 2648,
    TEXT_SWEEP_VIP = 48204,
};

}

OtherPlayerRender::OtherPlayerRender(ArenaModel& model, const msg::ArenaOpponent& opponent, bool isLast,
                                     bool isRecommended)
    : Node(SIZE), model_(model), opponent_(opponent), isRecommended_(isRecommended)
{
    anchor = {.5f, .5f};
    touchable = true;
    onTouch = [this](const vz::Touch& touch) {
        // A touch that ends as a drag must not open the profile, because the cards lie in a strip
        // that scrolls.
        if (touch.phase == vz::Touch::Ended && touch.isTap())
            showProfile();
        return true;
    };
    // A smaller number is a better rank. If the limit were 20, a player at rank 50 could only bow
    // to rank 3, while one at rank 15 would keep the default action, a challenge.
    int64_t own = model.getPalyerInfo().rank(), rank = opponent.rank();
    bool isOutOfReach = rank <= ARENA_TOP && own > ArenaModel::getCanFightTopRank();
    bool ranksBelowPlayer = rank > own;
    if (isOutOfReach) // bowing to the best brings vitality
        buttonAction_ = ButtonAction::Worship;
    // The server offers one opponent who ranks below the player. He comes last, and can be beaten several times at
    // once, without a fight.
    if (isLast && ranksBelowPlayer)
        buttonAction_ = ButtonAction::Sweep;
}

/// The quality of the card, which depends on the opponent's rank. Outside of the best it shows whether he ranks above
/// the player.
int OtherPlayerRender::quality() const
{
    // The best are sorted out first, whatever the player's own rank. For a player at rank 50, rank
    // 48 then gives RANKED_ABOVE and rank 53 RANKED_BELOW. An equal rank, as on the player's own
    // card, counts as above.
    int64_t rank = opponent_.rank();
    if (rank <= 3)
        return TOP_THREE;
    if (rank <= ARENA_TOP)
        return TOP;
    return rank <= model_.getPalyerInfo().rank() ? RANKED_ABOVE : RANKED_BELOW;
}

void OtherPlayerRender::build()
{
    // Everything visible hangs on this inner node, so the entrance can slide and fade it without
    // moving the card from its place in the strip.
    body_ = add<Node>({.anchor = {0, 0}}, SIZE);
    // The ground is drawn at full size inside a node 16 smaller each way, which clips 8 from every
    // edge and keeps the picture within the frame.
    auto inside = body_->add<Node>({.at = center(), .anchor = {.5f, .5f}}, Size{SIZE.w - 16, SIZE.h - 16});
    inside->clips = true;
    inside->add<vz::Sprite>({.at = inside->center()}, fmt::format("ui/card_ground_{}", quality()))->size = SIZE;
    showFigure();
    // From here on the order in depth matters: the veil (2) covers the figure's feet (1), the
    // frame (3) covers both, and name, rank and button follow at 4, 5 and 6.
    body_->add<vz::Sprite>({.at = {SIZE.w / 2, 10}, .anchor = {.5f, 0}, .z = 2}, "ui/card_veil")->size = {SIZE.w - 20,
                                                                                                          120};
    body_->add<vz::NinePatch>({.at = center(), .z = 3}, fmt::format("ui/card_hero_{}", quality()), SIZE);
    auto plate = body_->add<vz::NinePatch>({.at = {SIZE.w / 2, SIZE.h - 32}, .z = 4}, "ui/name", Size{SIZE.w - 34, 34});
    kit::label(*plate, {.at = plate->center()}, opponent_.name(),
               style::LABEL.sized(20).colored(style::quality(quality())))
        ->shrinkTo(SIZE.w - 50);
    showRankAndPower();
    showButton();
}

/// The glowing ring under the figure, in the colour of the card's quality.
static const char* ringFor(int quality)
{
    // Also catches TOP_THREE, whose number is higher, so both qualities of the best share the red
    // ring.
    if (quality >= TOP)
        return "effects/effect_jjc_gqq_red/skeleton";
    return quality == RANKED_ABOVE ? "effects/effect_jjc_gqq_orange/skeleton" : "effects/effect_jjc_gqq_green/skeleton";
}

void OtherPlayerRender::showFigure()
{
    constexpr float GROUND = 128, NAME = 49, LARGEST = 1.25f; // height of the feet and of the name's plate, and a scale
    body_->add<vz::Effect>({.at = {SIZE.w / 2, GROUND}, .z = 1}, ringFor(quality()))->play("effect", vz::LOOPS);
    auto model = app.configUtils->getHeroModelInfo(opponent_.model());
    // A missing table entry only costs the card its figure: `role_` stays null and `build()` goes
    // on with the rest.
    if (!model)
        return toast(std::to_string(opponent_.model()) + text(WORD_NO_MODEL));
    auto hero = app.configUtils->getHeroInfoByEntry(model->hero_entry());
    if (!hero)
        return toast(std::to_string(model->hero_entry()) + text(WORD_NO_HERO));
    // The figure may fill what remains between the ground and the name, 374 - 49 - 128 = 197, but
    // is enlarged to 1.25 at most.
    role_ = body_->add<Role>({.at = {SIZE.w / 2, GROUND}, .z = 1}, hero->image_id(),
                             zoomToFit(SIZE.h - NAME - GROUND, hero->image_id(), LARGEST));
}

void OtherPlayerRender::showRankAndPower()
{
    constexpr float LINE = 82, EDGE = 20, FIST = 28;
    auto power = kit::label(*body_, {.at = {SIZE.w - EDGE, LINE}, .anchor = {1, .5f}, .z = 5},
                            vz::numberSwitch(static_cast<double>(opponent_.ability())), style::LABEL.sized(18));
    // The line is laid out from the right, since the width of the power's number varies. If it is
    // 60 wide, the fist begins at 227 - 20 - 60 - 28 = 119, and the rank's text at the left may
    // take 119 - 20 - 2 = 97.
    float fistLeft = SIZE.w - EDGE - power->size.w - FIST;
    body_->add<vz::Sprite>({.at = {fistLeft + FIST / 2, LINE}, .z = 5}, "ui/func_power")->size = {FIST, FIST};
    int64_t rank = opponent_.rank();
    if (rank <= 3)
        body_->add<vz::Sprite>({.at = {44, LINE + 8}, .z = 5}, fmt::format("ui/res_rank_{}", rank))->size = {54, 54};
    else
        kit::label(*body_, {.at = {EDGE, LINE}, .anchor = {0, .5f}, .z = 5},
                   fmt::format("{}：{}", text(TEXT_RANK), rank), style::LABEL.sized(18).colored(BRIGHT))
            ->shrinkTo(fistLeft - EDGE - 2, 12);
}

void OtherPlayerRender::showButton()
{
    button_ = kit::button(
        *body_, {.at = {SIZE.w / 2, 40}, .z = 6}, text(WORD_CHALLENGE),
        buttonAction_ == ButtonAction::Challenge && isRecommended_ ? kit::ButtonKind::SmallYellow
                                                                   : kit::ButtonKind::Small,
        [this] { onButton(); }, SIZE.w - 44);
    // The player may be among the opponents himself. His button is hidden rather than left out, so
    // `button()` and the update methods still have one to work with.
    if (opponent_.ruid() == model_.getPalyerInfo().ruid()) {
        button_->visible = false;
    } else if (buttonAction_ == ButtonAction::Worship) {
        button_->setTitle(text(WORD_MATCH_BOW)); // earns vitality
        vitalityIcon_ = button_->face()->add<vz::Sprite>({.at = {50, 26}}, "ui/res_vitality");
        vitalityIcon_->size = {32, 32};
        // Someone who has already bowed gets the spent look at once, by the same path as after a
        // new bow. This has to follow the creation of the icon, which that path hides.
        if (!opponent_.can_worship())
            updateAfterWorship();
    }
    updateAfterBuyNum(); // a sweep has a title of its own
}

/// The button then looks like that of a challenge, which is still out of reach.
void OtherPlayerRender::updateAfterWorship()
{
    // The card holds its own copy of the opponent, and `onButton()` reads this flag from it.
    // Without this line another press would send a second request.
    opponent_.set_can_worship(false);
    if (vitalityIcon_)
        vitalityIcon_->visible = false;
    button_->setTitle(text(WORD_CHALLENGE));
    // Grey is only a look here. The action remains Worship, so a press still reaches `onButton()`,
    // which explains the required rank.
    button_->face()->gray = true;
}

/// The button for a sweep says how many challenges it takes; when none is left, how many it usually takes.
void OtherPlayerRender::updateAfterBuyNum()
{
    if (buttonAction_ == ButtonAction::Sweep)
        button_->setTitle(text(TEXT_SWEEP, {sweepCount() > 0 ? sweepCount() : ArenaModel::getFreeTimes()}));
}

int64_t OtherPlayerRender::sweepCount() const
{
    // One sweep takes no more than a day's free challenges, even if more were bought. With 5 free
    // ones, 3 left give 3, and 8 left give 5.
    return std::min(model_.getRestFightTimes(), ArenaModel::getFreeTimes());
}

/// Asks for the opponent's profile. It opens when the reply comes.
void OtherPlayerRender::showProfile()
{
    // An opponent may be a robot, so the ruid is first split into an id and a robot flag, and the
    // request needs both.
    auto who = RoleModel::getArenaIdByRuid(opponent_.ruid());
    app.chatModel->requestOtherInfo(who.player, app.roleModel->getDistrict(),
                                    {.isRobot = who.isRobot, .lineup_entry = LINEUP_TYPE_ARENA});
}

void OtherPlayerRender::onButton()
{
    // The order of the cases matters. A bow costs no challenge, so it comes before the count is
    // checked. The VIP level is checked before the count too, so that nobody is offered challenges
    // for a sweep he isn't allowed to make.
    if (buttonAction_ == ButtonAction::Worship) {
        if (opponent_.can_worship())
            model_.requestWorship(opponent_.ruid());
        else
            toast(text(TEXT_CANT_WORSHIP, {ArenaModel::getCanFightTopRank()}));
    } else if (buttonAction_ == ButtonAction::Sweep && app.roleModel->getVip() < ArenaModel::getSweepVip()) {
        offerRecharge(text(TEXT_SWEEP_VIP, {ArenaModel::getSweepVip()}));
    } else if (model_.getRestFightTimes() <= 0) {
        model_.addChallengeNumBtnCall(/*hasNoneLeft=*/true); // offers to buy more
    } else if (buttonAction_ == ButtonAction::Sweep) {
        sweep();
    } else {
        model_.requestChallenge(opponent_);
    }
}

void OtherPlayerRender::sweep()
{
    // Above zero here, because `onButton()` has already turned away players without challenges.
    // With 3 challenges and 2 points for a win, the question would get the numbers 3, 3 and 6.
    int64_t count = sweepCount();
    vz::make<AlertDialog>(
        ConfirmDialogData{.titleTxt = text(WORD_CHALLENGE_IN_ROW),
                          .alertTxt = text(TEXT_SWEEP_ASK, {count, count, count * ArenaModel::getPointsPerWin()}),
                          .isRichText = true,
                          .okFun =
                              [self = vz::Ref<OtherPlayerRender>(this)] {
                                  // The card can be gone by the time of the answer, since the
                                  // panel removes all cards when it is refilled. The count is
                                  // worked out again, so it follows the challenges left at that
                                  // moment.
                                  if (self)
                                      self->model_.requestSweep(self->opponent_, self->sweepCount());
                              }})
        ->open();
}

void OtherPlayerRender::showEnterAction(int place)
{
    // Each place waits .05 s longer than the one before. Place 4 waits .2 s and slides for .4 s,
    // and its fade runs for the whole .6 s, so both end together.
    auto later = .05f * static_cast<float>(place);
    body_->position.x = 850;
    body_->opacity = 0;
    body_->run(spawn(seq(vz::wait(later), vz::moveTo({0, 0}, .4f, vz::Ease::SineIn)), vz::fadeIn(later + .4f)));
}

void OtherPlayerRender::playIdleOnce()
{
    // Null if the tables had no model or hero for this opponent.
    if (role_)
        role_->playAction("idle");
}

}
