#include "app/views/pagoda/FightInfoShowPanel.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/lineup.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/stars.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/smallFooterButton.h"
#include "app/views/common/stage.h"
#include "app/views/pagoda/prizes.h"
#include "table/heroes.pb.h"
#include "table/towers.pb.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace pagoda {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_FLOOR = 1522,
    TEXT_EASY = 1620, // two more follow
    TEXT_WOUNDS = 1623,
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a}, GREEN{0x8be07a};

/// An opponent's heroes.
class PlayerHeroInfoDialog : public LayerDialog
{
public:
    explicit PlayerHeroInfoDialog(msg::ParadiseEnemyOption enemy);
    void build() override;

private:
    msg::ParadiseEnemyOption enemy_;
};

PlayerHeroInfoDialog::PlayerHeroInfoDialog(msg::ParadiseEnemyOption enemy)
    : LayerDialog(displayInfo(enemy.max_entry(), TYPE_HERO).name, {720, 280}), enemy_(std::move(enemy))
{}

void PlayerHeroInfoDialog::build()
{
    LayerDialog::build();
    auto power = vz::numberSwitch(static_cast<double>(enemy_.ability())); // shortened, such as 20萬
    kit::label(*bg, {.at = {360, 206}}, fmt::format("{}  {}", text(WORD_MIGHT), power),
               style::LABEL.sized(21).colored(GOLD));
    constexpr float PITCH = 106;
    auto& heroes = enemy_.lineup().hero();
    float x = 360 - PITCH * static_cast<float>(heroes.size() - 1) / 2;
    for (auto& hero : heroes) {
        bg->add<HeroIcon>({.at = {x, 116}},
                          HeroIcon::Data{hero.entry(), hero.quality(), hero.star(), hero.level(), hero.grade()}, 96.f)
            ->showHeroInfoTip();
        x += PITCH;
    }
}

}

FightInfoShowPanel::FightInfoShowPanel(ParadiseModel& model, ParadiseModel::Enemies enemies)
    : Node(vz::Stage::get().size), model_(model), enemies_(std::move(enemies))
{}

void FightInfoShowPanel::build()
{
    add<MaskLayer>({.at = center()}, vz::Color(0x1a1248, 150));
    auto here = model_.floor();
    auto header = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_FLOOR, {here ? here->floor() : 0}),
                             .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_PAGODA_COIN_ENTRY},
                             .backCall = [this] { close(); },
                             .hideBg = true}));
    header->getResWidgetByIndex(2)->setBtnVisible(false); // not for sale
    // Recommend the hardest opponent whose power isn't above the player's.
    int64_t best = 1, power = app.role().getTotalAbility();
    for (size_t i = 0; i < enemies_.size(); i++)
        if (enemies_[i].ability() <= power)
            best = static_cast<int64_t>(i) + 1;
    for (int64_t difficulty = 1; difficulty <= std::ssize(enemies_); difficulty++)
        showEnemy(difficulty, difficulty == best);
    showTeam();
}

void FightInfoShowPanel::close()
{
    auto back = std::move(onBack); // outlives the panel
    remove();
    if (back)
        back();
}

void FightInfoShowPanel::showPicture(Node& card, const msg::ParadiseEnemyOption& enemy, int64_t quality)
{
    auto [width, height] = card.size;
    auto inside = card.add<Node>({.at = card.center(), .anchor = {.5f, .5f}}, Size{width - 12, height - 12});
    inside->clips = true;
    inside->add<vz::Sprite>({.at = inside->center()}, fmt::format("ui/card_ground_{}", quality))->size = {
        width * 1.1f, height * 1.1f};
    auto figure = card.add<Role>({.at = {width / 2, 196}, .z = 1}, imageOfHero(enemy.max_entry()), 1.2f);
    figure->faceLeft();
    figure->playAction("fidle"); // ready to fight
    figure->onClick = [this, enemy] { vz::make<PlayerHeroInfoDialog>(enemy)->open(this); };
    card.add<vz::Sprite>({.at = {width / 2, 6}, .anchor = {.5f, 0}, .z = 2}, "ui/card_veil")->size = {width - 16, 210};
    card.add<vz::NinePatch>({.at = card.center(), .z = 3}, fmt::format("ui/card_hero_{}", quality), card.size);
}

static void showFacts(vz::Node& card, const msg::ParadiseEnemyOption& enemy, int64_t difficulty, int64_t quality)
{
    float width = card.size.w;
    kit::label(card, {.at = {width / 2, 166}, .z = 4}, displayInfo(enemy.max_entry(), TYPE_HERO).name,
               style::TITLE.sized(24).colored(style::quality(static_cast<int>(quality))))
        ->shrinkTo(130);
    kit::label(card, {.at = {22, 166}, .anchor = {0, .5f}, .z = 4}, text(TEXT_EASY + difficulty - 1),
               style::LABEL.sized(16).colored(PALE));
    bool isWeaker = enemy.ability() <= app.role().getTotalAbility();
    kit::label(card, {.at = {width - 22, 166}, .anchor = {1, .5f}, .z = 4},
               vz::numberSwitch(static_cast<double>(enemy.ability())),
               style::LABEL.colored(isWeaker ? GREEN : style::NOT_ENOUGH_DARK));
}

/// Adds an opponent's card, which comes up from below the screen. The recommended one is larger and glows.
void FightInfoShowPanel::showEnemy(int64_t difficulty, bool isBest)
{
    constexpr int64_t QUALITIES[] = {2, 4, 6};
    auto place = static_cast<size_t>(difficulty) - 1;
    auto& enemy = enemies_[place];
    int64_t quality = QUALITIES[std::min<size_t>(place, 2)];
    constexpr Size CARD{268, 420};
    Vec2 at{size.w / 2 + 300 * (static_cast<float>(place) - 1), isBest ? 308.f : 296.f};
    auto card = add<Node>({.at = at, .anchor = {.5f, .5f}, .z = isBest ? 2 : 1, .scale = isBest ? 1.08f : 1}, CARD);
    if (isBest)
        kit::glow(*card, CARD);
    showPicture(*card, enemy, quality);
    kit::stars(*card, {.at = {CARD.w / 2, CARD.h}, .anchor = {.5f, .5f}, .z = 4}, static_cast<int>(difficulty),
               MAX_STARS, 46);
    showFacts(*card, enemy, difficulty, quality);
    if (auto here = model_.floor()) {
        auto shown = card->add<Node>({.anchor = {0, 0}, .z = 4}, CARD);
        auto prizes = app.role().getItemsByDropId(paradise::dropOfFight(*here, difficulty));
        showRow(*shown, {CARD.w / 2, 110}, prizes, 62, CARD.w - 30);
    }
    kit::button(
        *card, {.at = {CARD.w / 2, 42}, .z = 5}, text(WORD_CHALLENGE),
        isBest ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
        [this, difficulty] { model_.challengeCall(difficulty); }, CARD.w - 52);
    auto home = card->position;
    card->position.y = -CARD.h;
    card->run(vz::seq(vz::wait(.08f * static_cast<float>(place)), vz::moveTo(home, .25f, vz::Ease::BackOut)));
}

/// The health that a hero has left in this climb, in per cent. The server notes less than 0 for the fallen.
static int64_t lifeOf(int64_t hero, const msg::PagodaClimb& climb)
{
    auto& wounds = climb.wounds();
    auto wound = std::ranges::find(wounds, hero, &msg::PagodaWound::hero);
    return wound == wounds.end() ? 100 : std::max<int64_t>(0, wound->life());
}

void FightInfoShowPanel::showTeam()
{
    constexpr float FOOTER = 74;
    constexpr int64_t LOW = 40; // per cent; up to this the bar is red
    if (footer_)
        footer_->remove();
    auto footer = footer_ = add<Node>({.anchor = {0, 0}, .z = 3}, Size{size.w, FOOTER});
    footer->add<vz::NinePatch>({.at = {size.w / 2, FOOTER}, .anchor = {.5f, 1}}, "ui/bottom", Size{size.w, 96});
    float left = std::max(0.f, (size.w - DESIGN_SIZE.w) / 2);
    kit::label(*footer, {.at = {left + 24, 36}, .anchor = {0, .5f}}, text(TEXT_WOUNDS),
               style::LABEL.sized(19).colored(PALE));
    float x = left + 289;
    for (int64_t entry : app.role().getLineInfo()) {
        auto hero = entry ? app.role().getHeroByHeroEntry(entry) : nullptr;
        if (!hero)
            continue;
        int64_t life = lifeOf(entry, model_.climb());
        auto head =
            footer->add<HeroIcon>({.at = {x, 43}}, HeroIcon::Data{.entry = entry, .quality = hero->quality()}, 54.f);
        head->gray = life == 0;
        kit::bar(*footer, {.at = {x, 10}, .z = 1}, life > LOW ? kit::Bar::Life : kit::Bar::Foe, {58, 14})
            ->setPercent(static_cast<float>(life));
        x += 98;
    }
    smallFooterButton(*footer, size.w - 65, "ui/func_lineup", text(WORD_TEAM), [] { app.scene->pushView(LINE_VIEW); });
}

}
