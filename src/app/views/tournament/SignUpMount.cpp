#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/countDown.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/stage.h"
#include "app/views/tournament/mounts.h"
#include "vz/Clock.h"

namespace tournament {

namespace {

enum Text : int64_t {
    TEXT_CHAMPION = 9506013,
    TEXT_JOINED = 9506017,
    TEXT_TIME_LEFT,
    TEXT_OPENS,
    TEXT_ENTRANTS,
    TEXT_BEGINS_IN,
    TEXT_GROUPS_ARE_ON = 9506095,
    TEXT_IS_OVER = 9506098,
};

/// The x of something in the left team, or of its mirror image in the right team.
float xOn(Side side, float x)
{
    return side == LEFT ? x : DESIGN_SIZE.w - x;
}

/// Where a hero of the left team stands. Those further back are smaller.
struct Stand
{
    Vec2 feet;
    float zoom;
};

void addMember(Node& content, Side side, const Stand& stand, const HeroModel* hero)
{
    Vec2 at{xOn(side, stand.feet.x), stand.feet.y};
    int z = 100 - static_cast<int>(at.y) / 4; // whoever stands lower covers the others
    content.add<vz::Sprite>({.at = at, .z = 1}, side == LEFT ? "ui/fx_ring_stand_blue" : "ui/fx_ring_stand_red")->size =
        Size{168, 63} * stand.zoom;
    if (!hero) {
        content.add<vz::Sprite>({.at = at + Vec2{0, 8}, .z = z}, "ui/plus")->size = {38, 38};
        return;
    }
    auto role = content.add<Role>({.at = at, .anchor = {.5f, 0}, .z = z}, *hero, FIGURE * stand.zoom);
    role->faceAt(DESIGN_SIZE.w / 2);
    role->touchable = false;
}

void addPlate(Node& content, Side side, int64_t name, int64_t power)
{
    auto plate = kit::row(content, {.at = {xOn(side, 125), 418}, .z = 200}, {210, 52}, kit::Row::Blue);
    kit::label(*plate, {.at = {48, 26}}, text(name),
               style::TITLE.sized(22).colored(side == LEFT ? vz::Color(0x9fd0ff) : vz::Color(0xffb0a0)));
    kit::label(*plate, {.at = {194, 26}, .anchor = {1, .5f}}, powerText(power), style::LABEL.sized(21).colored(GOLD));
}

}

void SignUpMount::build()
{
    PhasePanel::build();
    showHarbour();
    showFooter();
    content_ = addDesignNode(*this);
    content_->z = 1;
    action_ = footer_->add<Node>({.anchor = {0, 0}, .z = 1}, footer_->size);
    bool hasLastTournament = !model_->day().champion().who().name().empty();
    if (hasLastTournament)
        footerButton(*footer_, 236, "ui/func_replay", WORD_MATCH_REVIEW, [this] { setReView(true); });
    footerButton(*footer_, size.w - 66, "ui/func_lineup", WORD_MATCH_TEAMS, [this] { model_->openLineUpView(); });
    update();
    listen(model_->events, MeleeModel::UPDATE_MELEE_LINE_UP_EVENT_FOR_SIGN_UP, &SignUpMount::update);
    // The results of the last tournament, for which `update` asks. The review begins with the final.
    for (auto& event : {MeleeModel::UPDATE_ELIMINATE_MATCH_INFO_EVENT, MeleeModel::UPDATE_FINAL_MATCH_INFO_EVENT})
        listen(model_->events, event, [this] {
            if (isReView_)
                showReView(board_ ? board_->page() : PlayoffBoard::FINAL_PAGE);
        });
}

void SignUpMount::update()
{
    content_->removeChildren();
    action_->removeChildren();
    board_ = nullptr;
    if (isReView_) {
        model_->requestFinalMatchResult();
        return model_->requestEliminateResult(); // `showReView` shows the replies
    }
    content_->add<vz::Sprite>({.at = {568, 324}, .z = -2}, "ui/melee_cup");
    auto light = content_->add<vz::Sprite>({.at = {568, 350}, .z = -3}, "ui/glow_soft_gold");
    light->size = {460, 460};
    light->run(vz::forever(vz::seq(vz::fadeTo(.6f, 2.5f), vz::fadeTo(1, 2.5f))));
    if (auto& champion = model_->day().champion().who(); !champion.name().empty()) {
        auto plate = content_->add<vz::NinePatch>({.at = {568, 230}}, "ui/name", Size{230, 28});
        kit::label(*plate, {.at = plate->center()}, text(TEXT_CHAMPION, {champion.name()}),
                   style::LABEL.sized(17).colored(GOLD))
            ->shrinkTo(206, 11);
    }
    showDays();
    showTeams();
    showAction();
}

void SignUpMount::showDays()
{
    constexpr float STEP = 151;
    int64_t day = model_->day().day();
    auto phase = model_->phase();
    auto row = kit::row(*content_, {.at = {568, 540}}, {612, 68}, kit::Row::Blue);
    struct Stage
    {
        int64_t name;
        Time time;
        Phase from, to;
    };
    constexpr Stage STAGES[] = {{WORD_MATCH_SIGN_UP, SIGN_UP_OPENS, SIGN_UP, SIGN_UP},
                                {WORD_MATCH_GROUPS, GROUPS_BEGIN, GROUPS_SOON, GROUPS},
                                {WORD_MATCH_PLAYOFF, PLAYOFF_BEGINS, PLAYOFF_SOON, PLAYOFF},
                                {WORD_MATCH_FINAL, FINAL_BEGINS, FINAL_SOON, FINAL}};
    float x = 80;
    for (auto& stage : STAGES) {
        bool isNow = phase >= stage.from && phase <= stage.to;
        if (isNow)
            kit::row(*row, {.at = {x, 34}}, {138, 56}, kit::Row::Gold);
        kit::label(*row, {.at = {x, 44}, .z = 1}, text(stage.name), style::LABEL.sized(21));
        kit::label(*row, {.at = {x, 19}, .z = 1}, clockText(timeOf(day, stage.time)),
                   style::LABEL.sized(16).colored(isNow ? style::CREAM : PALE));
        if (x > 80)
            row->add<vz::Sprite>({.at = {x - STEP / 2, 34}, .z = 2, .scale = .42f}, "ui/arrow");
        x += STEP;
    }
}

void SignUpMount::showTeams()
{
    showTeam(LEFT, WORD_MATCH_TEAM_A, model_->data().lineup1(), model_->data().lineup1_ability());
    showTeam(RIGHT, WORD_MATCH_TEAM_B, model_->data().lineup2(), model_->data().lineup2_ability());
}

void SignUpMount::showTeam(Side side, int64_t name, const google::protobuf::RepeatedField<int64_t>& units,
                           int64_t power)
{
    constexpr Stand STANDS[] = {{{318, 110}, .88f}, {{92, 160}, .76f}, {{222, 194}, .7f}}; // from front to back
    std::vector<int64_t> heroes(units.begin(), units.end());
    std::erase(heroes, 0); // the line-up's free places
    for (size_t i = 0; i < std::size(STANDS); i++)
        addMember(*content_, side, STANDS[i], i < heroes.size() ? app.role().getHeroByHeroEntry(heroes[i]) : nullptr);
    addPlate(*content_, side, name, power);
    auto wholeTeam = content_->add<vz::Button>({.at = {xOn(side, 205), 250}, .z = 201},
                                               vz::Button::Options{.picture = "", .size = {390, 290}, .zooms = false});
    wholeTeam->onClick = [this] { model_->openLineUpView(); };
}

/// The sign-up button, with the remaining time and the number of entrants beside it. It opens the editor for the teams:
/// who leaves that with two complete teams is signed up.
void SignUpMount::showAction()
{
    constexpr float WIDTH = 280;
    bool hasJoined = model_->data().is_join();
    auto button = kit::button(
        *action_, {.at = {size.w / 2, 56}}, text(hasJoined ? TEXT_JOINED : WORD_MATCH_SIGN_UP), kit::ButtonKind::Yellow,
        [this] { model_->openLineUpView(); }, WIDTH);
    button->setEnabled(model_->phase() == SIGN_UP && !hasJoined);
    if (hasJoined)
        button->face()->add<vz::Sprite>({.at = {46, 34}}, "ui/row_check_done")->size = {36, 36};
    showTimeLeft();
    showEntrants();
}

void SignUpMount::showTimeLeft()
{
    auto phase = model_->phase();
    int64_t day = model_->day().day();
    auto left = kit::label(*action_, {.at = {size.w / 2 + 258, 30}}, "", style::LABEL.sized(18).colored(PALE));
    if (phase == SIGN_UP)
        countDown(*left, timeOf(day, GROUPS_ARE_DRAWN), text(TEXT_TIME_LEFT));
    else if (phase == GROUPS_SOON)
        countDown(*left, timeOf(day, GROUPS_BEGIN), text(TEXT_BEGINS_IN));
    else if (phase == GROUPS)
        left->setText(text(TEXT_GROUPS_ARE_ON));
    else // waiting for the next tournament, whose day it is; from the playoff on, other panels are shown
        left->setText(text(TEXT_OPENS, {dateOf(day), clockText(timeOf(day, SIGN_UP_OPENS))}));
    left->shrinkTo(214, 12);
}

/// The number of entrants. After sign-up, whoever has missed it sees instead when it ended.
void SignUpMount::showEntrants()
{
    auto phase = model_->phase();
    bool hasSignUpEnded = phase == GROUPS_SOON || phase == GROUPS;
    std::string news;
    if (phase == SIGN_UP)
        news = text(TEXT_ENTRANTS, {model_->day().entrants()});
    else if (hasSignUpEnded && !model_->data().is_join())
        news = text(TEXT_IS_OVER, {clockText(timeOf(model_->day().day(), GROUPS_ARE_DRAWN))});
    kit::label(*action_, {.at = {size.w / 2 - 152, 30}, .anchor = {1, .5f}}, news, style::LABEL.sized(18).colored(PALE))
        ->shrinkTo(140, 12);
}

// --- the last tournament

/// Shows a page of the last playoff. A button leads from the final to the sections, and back.
void SignUpMount::showReView(int page)
{
    content_->removeChildren();
    action_->removeChildren();
    board_ = content_->add<PlayoffBoard>({}, model_);
    board_->showPage(page);
    kit::button(*action_, {.at = {size.w / 2, 42}},
                text(page == PlayoffBoard::FINAL_PAGE ? WORD_MATCH_PLAYOFF : WORD_MATCH_FINAL), kit::ButtonKind::Small,
                [this, page] { showReView(page == PlayoffBoard::FINAL_PAGE ? 0 : PlayoffBoard::FINAL_PAGE); });
}

/// Opens the page with the last tournament, or the one with the sign-up.
void SignUpMount::setReView(bool isReView)
{
    isReView_ = isReView;
    update();
    onPageChange(); // the screen's title depends on the page
}

/// Whether the screen may close. From the last tournament, the way back leads to the sign-up instead.
bool SignUpMount::handleBack()
{
    if (!isReView_)
        return true;
    setReView(false);
    return false;
}

}
