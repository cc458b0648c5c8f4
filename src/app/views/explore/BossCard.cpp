#include "app/views/explore/BossCard.h"
#include "app/manager/constants/words.h"
#include "app/models/heroes/HeroModel.h"
#include "table/towers.pb.h"

namespace explore {

using vz::Size;
using vz::Vec2;

static constexpr Size CARD{304, 446};
static constexpr float HEAD_ROOM = 40; // heads stick out above the cards

BossCard::BossCard(const ExploreModel& model, const Boss& boss, bool isNext)
    : Node(Size{CARD.w, CARD.h + HEAD_ROOM}), model_(model), boss_(boss), isNext_(isNext)
{}

/// The layout of a list of such cards.
vz::GridOptions BossCard::row(float width)
{
    return {.view = {width, CARD.h + HEAD_ROOM},
            .cell = {CARD.w, CARD.h + HEAD_ROOM},
            .gap = {14, 0},
            .margin = {.left = 22, .right = 22},
            .way = vz::ScrollView::Way::Sideways};
}

/// The picture of a card: the boss on a mound, in a frame of its quality. All of it is grey once the boss can't be
/// fought any more.
static void addPicture(vz::Node& paper, const BossDetails& details, bool isAlive)
{
    auto ground = paper.add<vz::Node>({.at = {6, 6}, .anchor = {0, 0}}, Size{CARD.w - 12, CARD.h - 12});
    ground->clips = true;
    ground->add<vz::Sprite>({.at = ground->center()}, fmt::format("ui/card_ground_{}", details.quality))->size = {
        CARD.w * 1.12f, CARD.h * 1.12f};
    auto mound = ground->add<vz::Sprite>({.at = {ground->size.w / 2, 288}, .anchor = {.5f, 1}}, "ui/explore_mound");
    mound->scale = {380 / std::max(1.f, mound->size.w), 380 / std::max(1.f, mound->size.w)};
    ground->add<vz::Sprite>({.at = {ground->size.w / 2, 4}, .anchor = {.5f, 0}}, "ui/card_veil")->size = {
        ground->size.w - 8, 240};
    constexpr int64_t PLAIN = 1; // quality of the frame
    auto frame = paper.add<vz::NinePatch>({.at = paper.center(), .z = 1},
                                          fmt::format("ui/card_hero_{}", isAlive ? details.quality : PLAIN), CARD);
    auto figure = showFigure(paper, {.at = {CARD.w / 2, 230}, .z = 2}, details, 1.5f);
    if (!isAlive)
        ground->gray = frame->gray = figure->gray = true;
}

void BossCard::build()
{
    auto details = bossDetailsOf(boss_);
    auto paper = add<Node>({.anchor = {0, 0}}, CARD);
    if (isNext_)
        kit::glow(*paper, CARD);
    addPicture(*paper, details, ExploreModel::isAlive(boss_));
    auto color = style::quality(static_cast<int>(details.quality));
    auto level = kit::label(*paper, {.at = {22, 160}, .anchor = {0, .5f}, .z = 3},
                            text(WORD_LV_OF, {boss_.boss_level()}), style::LABEL.sized(19).colored(GOLD));
    kit::label(*paper, {.at = {CARD.w - 22, 160}, .anchor = {1, .5f}, .z = 3}, details.name,
               style::LABEL.sized(22).colored(color))
        ->shrinkTo(CARD.w - 56 - level->size.w, 12);
    healthBar_ = paper->add<BossHealthBar>({.at = {CARD.w / 2, 144}, .z = 3}, model_, boss_, Size{CARD.w - 40, 24});
}

void playEntrance(vz::ScrollView& row)
{
    constexpr float APART = .06f, TIME = .25f;
    float wait = 0;
    for (auto& cell : row.content()->children()) {
        Vec2 rest = cell->position;
        cell->position = rest + Vec2{row.size.w, 0};
        cell->run(vz::seq(vz::wait(wait), vz::moveTo(rest, TIME, vz::Ease::SineOut)));
        wait += APART;
    }
}

}
