#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/rankings.h"
#include "app/views/common/footerButton.h"
#include "app/views/tournament/mounts.h"
#include "vz/Audio.h"
#include "vz/Random.h"

namespace tournament {

namespace {

enum Text : int64_t { TEXT_RESULT = 9506051, TEXT_RANKING, TEXT_NEXT, TEXT_HAS_BOWED };

void cheer(Role& role)
{
    role.playAction("style", vz::ONCE, [role = &role] { role->playAction("idle"); });
}

}

/// Between two tournaments: the last one's champion on the podium, the playoff's results, and when the next one begins.
void ChampionMount::build()
{
    PhasePanel::build();
    showHarbour();
    content_ = scene_->add<Node>({.anchor = {0, 0}}, DESIGN_SIZE);
    createFooter();
    listen(model_->events, MeleeModel::MELEE_MOBAI_PACKET_SUCCES_EVENT, [this](const Prizes&) { showWorship(); });
    for (auto& event : {MeleeModel::UPDATE_ELIMINATE_MATCH_INFO_EVENT, MeleeModel::UPDATE_FINAL_MATCH_INFO_EVENT})
        listen(model_->events, event, [this] {
            if (board_)
                board_->showPage(board_->page());
        });
    update();
    auto page = pageBeforeFight();
    page ? showBoard(*page) : showConfetti();
}

/// The page of the playoff's board from which the player has watched a fight. Nothing if he comes from elsewhere.
std::optional<int> ChampionMount::pageBeforeFight() const
{
    if (!tabBefore_)
        return {};
    // He may have left during the playoff. Its screen had more tabs than the board has pages.
    return std::min(tabBefore_ - 1, PlayoffBoard::FINAL_PAGE);
}

void ChampionMount::createFooter()
{
    footerButton(*footer_, 59, "ui/func_arena", TEXT_RESULT, [this] { showBoard(PlayoffBoard::FINAL_PAGE); });
    footerButton(*footer_, 171, "ui/func_tournament", WORD_MATCH_PLAYOFF,
                 [this] { showBoard(PlayoffBoard::FIRST_SECTION); });
    footerButton(*footer_, 283, "ui/func_rank", TEXT_RANKING,
                 [] { app.scene->pushView(RANKING_VIEW, int64_t{RANKING_PRACTISE}); }); // the tournament's
    int64_t day = model_->day().day();
    kit::label(*footer_, {.at = {size.w / 2, 28}},
               text(TEXT_NEXT, {dateOf(day), clockText(timeOf(day, SIGN_UP_OPENS))}),
               style::LABEL.sized(20).colored(vz::Color(0xffe6b6)));
    worshipButton_ = kit::button(
        *footer_, {.at = {size.w - 146, 42}, .z = 1}, "", kit::ButtonKind::Yellow, // `update` draws its face
        [this] { model_->requestMobai(); }, 256);
}

void ChampionMount::update()
{
    if (!board_)
        showStage();
    bool hasBowed = model_->worshipTimes() > 0;
    worshipButton_->setEnabled(!hasBowed);
    worshipButton_->face()->removeChildren();
    kit::label(*worshipButton_->face(), {.at = {148, 36}}, text(hasBowed ? TEXT_HAS_BOWED : WORD_MATCH_BOW),
               style::YELLOW_BUTTON.sized(27));
    worshipButton_->face()
        ->add<vz::Sprite>({.at = {56, 36}}, hasBowed ? "ui/row_check_done" : "ui/res_vitality")
        ->size = {40, 40};
    if (!hasBowed)
        kit::dot(*worshipButton_->face());
}

void ChampionMount::showStage()
{
    // The champion is drawn last, in front of the others.
    constexpr Step STEPS[] = {{.place = 2, .x = 292, .top = 216, .width = 224, .figureZoom = 1.15f},
                              {.place = 3, .x = 844, .top = 200, .width = 224, .figureZoom = 1.15f},
                              {.place = 1, .x = 568, .top = 280, .width = 284, .figureZoom = 1.4f}};
    content_->removeChildren();
    board_ = nullptr;
    champion_ = nullptr;
    content_->add<vz::Sprite>({.at = {568, 390}, .z = -3}, "ui/glow_soft_gold")->size = {720, 720};
    for (auto& step : STEPS)
        showStep(step);
}

/// The list has both finalists, and then the third. Null if there is none.
static const msg::Fighter* fighterAt(int place, const msg::FinalInfo& final)
{
    int champion = final.winner() == final.player1() ? 0 : 1;
    int index = place == 1 ? champion : place == 2 ? 1 - champion : 2;
    return index < final.fighters_size() ? &final.fighters(index) : nullptr;
}

static Role& addFigure(Node& podium, const msg::Fighter& fighter, Vec2 feet, float zoom)
{
    auto role =
        podium.add<Role>({.at = feet, .anchor = {.5f, 0}, .z = 1}, imageOfHero(fighter.avatar()), FIGURE * zoom);
    bool isOnRight = feet.x > DESIGN_SIZE.w / 2;
    role->faceAt(feet.x + (isOnRight ? -1.f : 1.f));
    role->touchable = false;
    return *role;
}

void ChampionMount::showStep(const Step& step)
{
    constexpr Size PICTURE{270, 170};
    float pictureScale = step.width / PICTURE.w;
    content_
        ->add<vz::Sprite>({.at = {step.x, step.top + 23 * pictureScale}, .anchor = {.5f, 1}},
                          fmt::format("ui/melee_step_{}", step.place))
        ->size = PICTURE * pictureScale;
    auto fighter = fighterAt(step.place, model_->final());
    if (!fighter)
        return;
    auto& role = addFigure(*content_, *fighter, {step.x, step.top - 2}, step.figureZoom);
    bool isChampion = step.place == 1;
    float down = isChampion ? 56 : 44, shield = isChampion ? 76 : 54;
    content_->add<vz::Sprite>({.at = {step.x, step.top - down}, .z = 2}, fmt::format("ui/rank_shield_{}", step.place))
        ->size = {shield, shield};
    if (isChampion)
        return celebrate(role, fighter->name());
    kit::label(*content_, {.at = {step.x, step.top - 91}, .z = 2}, fighter->name(), style::LABEL.sized(21))
        ->shrinkTo(180, 12);
}

void ChampionMount::celebrate(Role& champion, const std::string& name)
{
    champion_ = &champion;
    auto ribbon = content_->add<vz::NinePatch>({.at = {568, 153}, .z = 3}, "ui/title", Size{340, 62});
    kit::label(*ribbon, {.at = ribbon->center() + Vec2{0, 2}}, name, style::TITLE.colored(GOLD))->shrinkTo(200);
    champion.run(vz::forever(vz::seq(vz::call([role = &champion] { cheer(*role); }), vz::wait(6))));
}

void ChampionMount::showBoard(int page)
{
    content_->removeChildren();
    champion_ = nullptr;
    board_ = content_->add<PlayoffBoard>({}, model_);
    board_->showPage(page);
}

/// Whether the screen may close. From the playoff's board, the way back leads to the podium instead.
bool ChampionMount::handleBack()
{
    if (!board_)
        return true;
    showStage();
    return false;
}

void ChampionMount::showConfetti()
{
    constexpr uint32_t COLORS[] = {0xe2453f, 0xffc531, 0x3b83e6, 0x4fb84a, 0xf58fae, 0xfffbe6};
    constexpr int PIECES = 70;
    auto& chance = vz::Random::get();
    auto between = [&](int64_t least, int64_t most) { return static_cast<float>(chance.between(least, most)); };
    for (int i = 0; i < PIECES; i++) {
        auto slip = content_->add<vz::ColorRect>({.at = {between(60, 1076), 660}, .anchor = {.5f, .5f}, .z = 20},
                                                 Size{12, 8}, vz::Color(chance.oneOf(COLORS)));
        float seconds = between(24, 40) / 10;
        slip->run(
            vz::seq(vz::wait(between(0, 40) / 10),
                    vz::spawn(vz::moveBy({between(-60, 60), -680}, seconds), vz::rotateBy(between(200, 900), seconds)),
                    vz::removeSelf()));
    }
}

void ChampionMount::showWorship()
{
    update();
    if (!champion_) // the board is shown in place of the podium
        return;
    vz::Audio::get().play("Mode_Heart");
    auto heart = scene_->add<vz::Sprite>({.at = {930, 60}, .z = 30}, "ui/res_vitality");
    heart->size = {46, 46};
    heart->run(vz::seq(vz::moveTo(champion_->position + Vec2{0, 110}, .6f, vz::Ease::SineOut), vz::fadeOut(.3f),
                       vz::removeSelf()));
    cheer(*champion_);
}

}
