#include "app/views/explore/BossList.h"
#include "app/manager/setting.h"
#include "app/views/common/PublicPanel.h"
#include "vz/GridView.h"
#include "vz/Stage.h"

using vz::Size;
using vz::Vec2;

namespace explore {

namespace {

constexpr Size CARD{304, 446};
constexpr float HEAD_ROOM = 40; // heads stand out over the cards

}

BossList::BossList(ExploreModel& model) : Node(vz::Stage::get().size), model_(model)
{
    touchable = true;
    onTouch = [](auto&) { return true; };
}

void BossList::build()
{
    auto far = add<vz::Sprite>({.at = center()}, "ui/bg_explore");
    float cover = std::max(1.f, size.w / std::max(1.f, far->size.w));
    far->scale = {cover, cover};
    add<vz::Shade>({.anchor = {0, 0}}, size, vz::Color(0x1c1a56, 128));
    add<vz::Sprite>({.at = center()}, "ui/bg_explore_front")->scale = {cover, cover};
    list_ = add<vz::GridView<Boss>>({.at = {0, 94}, .anchor = {0, 0}},
                                    vz::GridOptions{.view = {size.w, CARD.h + HEAD_ROOM},
                                                    .cell = {CARD.w, CARD.h + HEAD_ROOM},
                                                    .gap = {14, 0},
                                                    .margin = {.left = 22, .right = 22},
                                                    .way = vz::ScrollView::Way::Sideways},
                                    [this](const Boss& boss, int place) { return card(boss, place); });
    auto header = attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_BOSSES), .backCall = [this] {
                                                                        if (onBack)
                                                                            onBack();
                                                                    }}));
    header->setBackAction(false);
    header->add<Tickets>({.at = {size.w - 152, PublicPanel::HEIGHT / 2}, .z = 1});

    auto foot = add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 1}, "ui/bottom", Size{size.w, 78});
    lineupButton(*foot, {.at = {52, 42}});
    own_ = kit::label(*foot, {.at = {130, 32}, .anchor = {0, .5f}}, "", style::LABEL.sized(20).colored(GOOD));
    foot->add<GoodHour>({.at = {size.w - 406, 6}, .anchor = {0, 0}, .z = 1}, EXPLORE_HALF_TIME);
    foot->add<GoodHour>({.at = {size.w - 206, 6}, .anchor = {0, 0}, .z = 1}, EXPLORE_DOUBLE_SCORE_TIME);
    listen(model_.events, ExploreModel::EXPLORE_SHARE_NTF, [this] { fill(false); });
    fill(true);
}

void BossList::fill(bool comesIn)
{
    auto bosses = model_.getBossList();
    std::ranges::stable_partition(bosses, ExploreModel::isAlive);
    list_->refill(bosses);
    own_->setText(fmt::format("{}{} {} / {}", text(TEXT_FINDER), text(TEXT_ME), model_.getMyFightBossList(),
                              setting("EXPLORE_BOSS_MAX_NUM")));
    if (!comesIn)
        return;
    // One after the other comes in from the right.
    constexpr float APART = .06f, TIME = .25f;
    float wait = 0;
    for (auto& cell : list_->content()->children()) {
        Vec2 rest = cell->position;
        cell->position = rest + Vec2{size.w, 0};
        cell->run(vz::seq(vz::wait(wait), vz::moveTo(rest, TIME, vz::Ease::SineOut)));
        wait += APART;
    }
}

vz::Ptr<vz::Node> BossList::card(const Boss& boss, int place)
{
    bool isAlive = ExploreModel::isAlive(boss), isNext = isAlive && place == 0;
    auto looks = looksOf(boss);
    auto cell = vz::make<Node>(Size{CARD.w, CARD.h + HEAD_ROOM});
    auto paper = cell->add<Node>({.anchor = {0, 0}}, CARD);
    if (isNext)
        kit::glow(*paper, CARD);
    auto ground = paper->add<Node>({.at = {6, 6}, .anchor = {0, 0}}, Size{CARD.w - 12, CARD.h - 12});
    ground->clips = true;
    ground->add<vz::Sprite>({.at = ground->center()}, fmt::format("ui/card_ground_{}", looks.quality))->size = {
        CARD.w * 1.12f, CARD.h * 1.12f};
    auto mound = ground->add<vz::Sprite>({.at = {ground->size.w / 2, 288}, .anchor = {.5f, 1}}, "ui/explore_mound");
    mound->scale = {380 / std::max(1.f, mound->size.w), 380 / std::max(1.f, mound->size.w)};
    ground->add<vz::Sprite>({.at = {ground->size.w / 2, 4}, .anchor = {.5f, 0}}, "ui/card_veil")->size = {
        ground->size.w - 8, 240};
    auto frame = paper->add<vz::NinePatch>({.at = paper->center(), .z = 1},
                                           fmt::format("ui/card_hero_{}", isAlive ? looks.quality : 1), CARD);
    auto figure = showFigure(*paper, {.at = {CARD.w / 2, 230}, .z = 2}, looks, 1.5f);
    if (!isAlive)
        ground->gray = frame->gray = figure->gray = true;

    auto color = style::quality(static_cast<int>(looks.quality));
    auto level = kit::label(*paper, {.at = {22, 160}, .anchor = {0, .5f}, .z = 3}, text(4053, {boss.boss_level()}),
                            style::LABEL.sized(19).colored(GOLD));
    kit::label(*paper, {.at = {CARD.w - 22, 160}, .anchor = {1, .5f}, .z = 3}, looks.name,
               style::LABEL.sized(22).colored(color))
        ->shrinkTo(CARD.w - 56 - level->size.w, 12);
    auto condition = paper->add<Condition>({.at = {CARD.w / 2, 144}, .z = 3}, model_, boss, Size{CARD.w - 40, 24});
    if (!isAlive)
        return cell;
    condition->onOver = [this] { fill(false); };
    struct
    {
        ExploreAttack attack;
        int64_t words;
        float x;
    } ways[] = {{EXPLORE_NORMAL, TEXT_NORMAL, 82}, {EXPLORE_SUPER, TEXT_SUPER, 222}};
    for (auto& way : ways) {
        bool isBest = isNext && way.attack == EXPLORE_SUPER;
        kit::button(
            *paper, {.at = {way.x, 39}, .z = 3}, text(way.words),
            isBest ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
            [this, boss, attack = way.attack] { explore::attack(model_, attack, boss, true); }, 136);
        showCost(*paper, {.at = {way.x, 76}, .z = 3}, way.attack, 17);
    }
    return cell;
}

}
