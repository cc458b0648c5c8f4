/*
 * Builds the panels that open over the tower: the choice of opponents, buffs for stars, boxes for
 * diamonds, the skipping of floors and the offer to revive. They read the climb from ParadiseModel
 * while drawing, and their buttons ask the model for a step instead of changing the climb
 * themselves. Where a panel follows such changes, an event or updataData() leads to a refresh that
 * removes the old nodes and draws all of them again, so nothing worth keeping may live in those
 * nodes. Panels with a content_ node create it in build(), which therefore has to run before any
 * refresh.
 */
#include "app/views/pagoda/panels.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/stars.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/purchases.h"
#include "app/views/common/smallFooterButton.h"
#include "app/views/common/stage.h"
#include "app/views/dungeon/BuffTipsDialog.h"
#include "table/heroes.pb.h"
#include "table/towers.pb.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace pagoda {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_ALL_DOWN = 1537,
    TEXT_SOUP = 1538,
    TEXT_LET_BE = 1539,
    TEXT_FOR_GOLD = 1541,
    TEXT_FOR_DIAMONDS = 1542,
    TEXT_FLOOR = 1522,
    TEXT_EASY = 1620, // two more follow
    TEXT_WOUNDS = 1623,
    TEXT_STARS = 1624,
    TEXT_OPEN_AGAIN = 1625,
    TEXT_GO_ON = 1626,
    TEXT_SKIP_TO = 1627,
    TEXT_START = 1628,
    TEXT_BOXES_FOUND = 1629,
    TEXT_TO_BUFFS = 1630,
    TEXT_OFFERS_LEFT = 1631,
    TEXT_NEXT = 1632,
    TEXT_BY_ITSELF = 1633,
    TEXT_TOO_FEW_STARS = 1634,
    TEXT_NOTHING = 1635,
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a}, GREEN{0x8be07a};

/// A centred row of icons; equal prizes are merged.
void showRow(vz::Node& on, Vec2 middle, const Prizes& prizes, float width, float most)
{
    // Merging works on a copy, so the caller's list stays as it is. Prizes count as equal only if
    // both refer and category match: amounts 3 and 5 of one item become a single icon with 8, at
    // the place of the first.
    Prizes sums;
    for (auto& prize : prizes) {
        auto same = std::ranges::find_if(
            sums, [&](auto& sum) { return sum.refer() == prize.refer() && sum.category() == prize.category(); });
        if (same == sums.end())
            sums.push_back(prize);
        else
            same->set_amount(same->amount() + prize.amount());
    }
    // The max() below keeps an empty list from dividing by zero; the loop then adds nothing.
    auto count = static_cast<float>(sums.size());
    // Icons shrink when the row would get longer than `most`, counting a gap of 12 for each. With
    // width 84 and most 480, five icons keep 84, while six get (480 - 72) / 6 = 68.
    width = std::min(width, (most - 12 * count) / std::max(1.f, count));
    // Centre of the first icon. Six icons of 68 around x = 280 start at 280 - 80 * 5 / 2 = 80 and
    // end at 480.
    float x = middle.x - (width + 12) * (count - 1) / 2;
    for (auto& prize : sums) {
        on.add({.at = {x, middle.y}, .anchor = {.5f, .5f}}, itemOf(prize, width));
        x += width + 12;
    }
}

/// A button that opens a box; without a price it is free.
void addOpenButton(vz::Node& on, Vec2 at, int64_t price, std::function<void()> open)
{
    kit::button(
        on, {.at = at}, text(price > 0 ? TEXT_OPEN_AGAIN : WORD_PAGODA_OPEN_BOX), kit::ButtonKind::Blue,
        [price, open = std::move(open)] {
            // Judged at the tap and not when the button is made, since the player's diamonds may
            // have changed in between.
            if (diamondEnoughJudge(price))
                open();
        },
        200);
    if (price > 0)
        kit::price(on, {.at = at + Vec2{0, 48}, .z = 1}, "ui/res_diamond", std::to_string(price),
                   style::LABEL.sized(20), {ITEM_DIAMOND_ENTRY, price});
}

}

// --- opponents

FightInfoShowPanel::FightInfoShowPanel(ParadiseModel& model, ParadiseModel::Enemies enemies)
    : Node(vz::Stage::get().size), model_(model), enemies_(std::move(enemies))
{}

// Shows one card for each opponent and the team below them. Without a current floor the title
// falls back to floor 0, and showEnemy() leaves out the prizes.
void FightInfoShowPanel::build()
{
    add<MaskLayer>({.at = center()}, vz::Color(0x1a1248, 150));
    auto here = model_.floor();
    auto header = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_FLOOR, {here ? here->floor() : 0}),
                             .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_PAGODA_COIN_ENTRY},
                             .backCall = [this] { close(); },
                             .hideBg = true}));
    header->getResWidgetByIndex(2)->setBtnVisible(false);
    // Recommend the hardest opponent whose power isn't above the player's.
    int64_t best = 1, power = app.role().getTotalAbility();
    // The last match wins, so the list has to run from easy to hard. With abilities 100, 200 and
    // 300 and a power of 250, `best` becomes 2. If all opponents are stronger it stays 1, the
    // easiest.
    for (size_t i = 0; i < enemies_.size(); i++)
        if (enemies_[i].ability() <= power)
            best = static_cast<int64_t>(i) + 1;
    // Difficulties count from 1, as challengeCall() gets them; the index into enemies_ is one
    // less.
    for (int64_t difficulty = 1; difficulty <= std::ssize(enemies_); difficulty++)
        showEnemy(difficulty, difficulty == best);
    showTeam();
}

void FightInfoShowPanel::close()
{
    // The callback is moved to a local variable first, because the panel and its members may be
    // gone after remove(). Nothing below that call may use a member.
    auto back = std::move(onBack);
    remove();
    if (back)
        back();
}

// Adds the card of one opponent. `difficulty` must lie between 1 and the number of enemies, as it
// is used as an index without a check.
void FightInfoShowPanel::showEnemy(int64_t difficulty, bool isBest)
{
    constexpr int64_t QUALITIES[] = {2, 4, 6};
    auto place = static_cast<size_t>(difficulty) - 1;
    auto& enemy = enemies_[place];
    // Difficulties 1, 2 and 3 get the qualities 2, 4 and 6, which choose the card's ground, its
    // frame and the colour of the name. Higher ones would stay at 6.
    int64_t quality = QUALITIES[std::min<size_t>(place, 2)];
    constexpr Size CARD{268, 420};
    // The second card stands in the middle and its neighbours 300 to either side, so the row is
    // centred for exactly three opponents. The recommended card is larger and 12 higher.
    Vec2 at{size.w / 2 + 300 * (static_cast<float>(place) - 1), isBest ? 308.f : 296.f};
    auto card = add<Node>({.at = at, .anchor = {.5f, .5f}, .z = isBest ? 2 : 1, .scale = isBest ? 1.08f : 1}, CARD);
    if (isBest)
        kit::glow(*card, CARD);
    auto inside = card->add<Node>({.at = card->center(), .anchor = {.5f, .5f}}, Size{CARD.w - 12, CARD.h - 12});
    inside->clips = true;
    inside->add<vz::Sprite>({.at = inside->center()}, fmt::format("ui/card_ground_{}", quality))->size = {
        CARD.w * 1.1f, CARD.h * 1.1f};
    auto figure = card->add<Role>({.at = {CARD.w / 2, 196}, .z = 1}, imageOfHero(enemy.max_entry()), 1.2f);
    figure->faceAt(0);
    figure->playAction("fidle");
    // `enemy` is a reference here, but the capture copies it, so the tap doesn't depend on
    // enemies_. The dialog gets a copy of its own.
    figure->onClick = [this, enemy] { vz::make<PlayerHeroInfoDialog>(enemy)->open(this); };
    card->add<vz::Sprite>({.at = {CARD.w / 2, 6}, .anchor = {.5f, 0}, .z = 2}, "ui/card_veil")->size = {CARD.w - 16,
                                                                                                        210};
    card->add<vz::NinePatch>({.at = card->center(), .z = 3}, fmt::format("ui/card_hero_{}", quality), CARD);
    kit::stars(*card, {.at = {CARD.w / 2, CARD.h}, .anchor = {.5f, .5f}, .z = 4}, static_cast<int>(difficulty),
               MAX_STARS, 46);
    kit::label(*card, {.at = {CARD.w / 2, 166}, .z = 4}, displayInfo(enemy.max_entry(), TYPE_HERO).name,
               style::TITLE.sized(24).colored(style::quality(static_cast<int>(quality))))
        ->shrinkTo(130);
    // Difficulties 1 to 3 give the texts 1620 to 1622. A fourth would run into TEXT_WOUNDS, so
    // further difficulties need ids of their own.
    kit::label(*card, {.at = {22, 166}, .anchor = {0, .5f}, .z = 4}, text(TEXT_EASY + difficulty - 1),
               style::LABEL.sized(16).colored(PALE));
    bool isWeaker = enemy.ability() <= app.role().getTotalAbility();
    kit::label(*card, {.at = {CARD.w - 22, 166}, .anchor = {1, .5f}, .z = 4},
               vz::numberSwitch(static_cast<double>(enemy.ability())),
               style::LABEL.colored(isWeaker ? GREEN : style::NOT_ENOUGH_DARK));
    auto here = model_.floor();
    auto chapter = here ? app.configUtils->row<table::PagodaChapterInfo>(here->chapter()) : nullptr;
    if (chapter) {
        // The table holds one drop id per difficulty, separated by commas: from "11,12,13"
        // difficulty 2 takes 12. A missing or unreadable entry becomes 0.
        auto drops = vz::split(here->catalog() == paradise::BOSS ? chapter->boss_drop() : chapter->fight_drop(), ",");
        auto drop = place < drops.size() ? static_cast<int64_t>(vz::toNumber(drops[place]).value_or(0)) : 0;
        // The prizes get a layer of their own, since showRow() sets no z. At 4 they lie above the
        // veil (2) and the frame (3), which would otherwise cover them.
        auto shown = card->add<Node>({.anchor = {0, 0}, .z = 4}, CARD);
        showRow(*shown, {CARD.w / 2, 110}, app.role().getItemsByDropId(drop), 62, CARD.w - 30);
    }
    kit::button(
        *card, {.at = {CARD.w / 2, 42}, .z = 5}, text(WORD_CHALLENGE),
        isBest ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
        [this, difficulty] { model_.challengeCall(difficulty); }, CARD.w - 52);
    // The final place has to be saved before the card is put below the screen. The cards then rise
    // one after another: the first at once, the second after .08 seconds, the third after .16.
    auto home = card->position;
    card->position.y = -CARD.h;
    card->run(vz::seq(vz::wait(.08f * static_cast<float>(place)), vz::moveTo(home, .25f, vz::Ease::BackOut)));
}

// Shows the heroes of the line-up with the life that is left to them on this climb. It can be
// called again, as it first removes the footer made before.
void FightInfoShowPanel::showTeam()
{
    constexpr float FOOTER = 74;
    if (footer_)
        footer_->remove();
    auto footer = footer_ = add<Node>({.anchor = {0, 0}, .z = 3}, Size{size.w, FOOTER});
    footer->add<vz::NinePatch>({.at = {size.w / 2, FOOTER}, .anchor = {.5f, 1}}, "ui/bottom", Size{size.w, 96});
    // Half of what the screen is wider than the design, so that the content stays with the middle
    // part. On narrower screens it is 0 instead of negative.
    float left = std::max(0.f, (size.w - DESIGN_SIZE.w) / 2);
    kit::label(*footer, {.at = {left + 24, 36}, .anchor = {0, .5f}}, text(TEXT_WOUNDS),
               style::LABEL.sized(19).colored(PALE));
    float x = left + 289;
    // An entry of 0 is an empty place. Such places, and heroes that the player doesn't have, are
    // skipped before x moves on, so the heads stand side by side without gaps.
    for (int64_t entry : app.role().getLineInfo()) {
        auto hero = entry ? app.role().getHeroByHeroEntry(entry) : nullptr;
        if (!hero)
            continue;
        auto& wounds = model_.climb().wounds();
        auto wound = std::ranges::find(wounds, entry, &msg::PagodaWound::hero);
        // Only heroes with a record in the wounds have a life of their own here; the others count
        // as unhurt, with 100. Values below 0 are raised to 0, which also turns the head grey.
        // From 40 downwards the bar changes its look.
        int64_t life = wound == wounds.end() ? 100 : std::max<int64_t>(0, wound->life());
        auto head =
            footer->add<HeroIcon>({.at = {x, 43}}, HeroIcon::Data{.entry = entry, .quality = hero->quality()}, 54.f);
        head->gray = life == 0;
        kit::bar(*footer, {.at = {x, 10}, .z = 1}, life > 40 ? kit::Bar::Life : kit::Bar::Foe, {58, 14})
            ->setPercent(static_cast<float>(life));
        x += 98;
    }
    smallFooterButton(*footer, size.w - 65, "ui/func_lineup", text(WORD_TEAM), [] { app.scene->pushView(LINE_VIEW); });
}

// The title can still read `enemy` although the parameter is moved from, because the base class is
// initialized before the member enemy_.
PlayerHeroInfoDialog::PlayerHeroInfoDialog(msg::ParadiseEnemyOption enemy)
    : LayerDialog(displayInfo(enemy.max_entry(), TYPE_HERO).name, {720, 280}), enemy_(std::move(enemy))
{}

void PlayerHeroInfoDialog::build()
{
    LayerDialog::build();
    kit::label(*bg, {.at = {360, 206}},
               fmt::format("{}  {}", text(WORD_MIGHT), vz::numberSwitch(static_cast<double>(enemy_.ability()))),
               style::LABEL.sized(21).colored(GOLD));
    constexpr float PITCH = 106;
    auto& heroes = enemy_.lineup().hero();
    // Centre of the first head, so that the row is centred at 360. Three heroes stand at 254, 360
    // and 466.
    float x = 360 - PITCH * static_cast<float>(heroes.size() - 1) / 2;
    for (auto& hero : heroes) {
        bg->add<HeroIcon>({.at = {x, 116}},
                          HeroIcon::Data{hero.entry(), hero.quality(), hero.star(), hero.level(), hero.grade()}, 96.f)
            ->showHeroInfoTip();
        x += PITCH;
    }
}

// --- buffs

void BuffCards::build()
{
    // The cards follow the climb by themselves, so the panels that contain them needn't redraw
    // them after a purchase.
    listen(model_.events, ParadiseModel::PARADISE_CHANGED, &BuffCards::refresh);
    refresh();
}

// Draws the offered buffs, with the stars that are left above them. All children are replaced, so
// whatever else is added to this node is lost with the next change.
void BuffCards::refresh()
{
    removeChildren();
    constexpr Size CARD{190, 232};
    auto& offer = model_.climb().offer();
    int64_t stars = model_.climb().star_rest();
    kit::label(*this, {.at = {size.w / 2, size.h - 14}}, text(TEXT_STARS, {stars}),
               style::LABEL.sized(20).colored(GOLD));
    // The row is centred for the whole offer, including buffs already bought, so the cards keep
    // their places after a purchase.
    float x = size.w / 2 - (CARD.w + 16) * static_cast<float>(offer.size() - 1) / 2;
    for (int i = 0; i < offer.size(); i++) {
        auto row = app.configUtils->row<table::PagodaBuffInfo>(offer[i].entry());
        if (!row)
            continue;
        auto card = add<Node>({.at = {x, CARD.h / 2}, .anchor = {.5f, .5f}}, CARD);
        kit::row(*card, {.at = card->center()}, CARD, offer[i].is_buy() ? kit::Row::Done : kit::Row::Plain);
        auto picture = card->add<Node>({.at = {CARD.w / 2, 170}, .anchor = {.5f, .5f}}, Size{84, 84});
        // The frame gets better with the price. The division drops the remainder: 3 stars give
        // quality 3, and 6 stars give 5.
        kit::framedIcon(*picture, dungeon::BuffTipsDialog::pictureOf(row->catalog()), 2 + row->star() / 2);
        kit::label(*card, {.at = {CARD.w / 2, 106}}, dungeon::BuffTipsDialog::nameOf(row->catalog()),
                   style::PAPER.sized(21));
        kit::label(*card, {.at = {CARD.w / 2, 79}}, fmt::format("+{}%", row->level()),
                   style::PAPER.sized(20).colored(style::GAIN));
        if (offer[i].is_buy()) {
            card->add<vz::Sprite>({.at = {CARD.w / 2, 36}}, "ui/row_check_done");
        } else {
            // `place` counts from 1 over the whole offer, so the third card sends 3 even if the
            // first two are bought. Place and price are copied, as the handler outlives this loop,
            // while the stars are read again at the tap.
            auto buy = kit::button(
                *card, {.at = {CARD.w / 2, 36}}, "", kit::ButtonKind::Small,
                [this, place = i + 1, price = row->star()] {
                    if (model_.climb().star_rest() < price)
                        return toast(TEXT_TOO_FEW_STARS);
                    model_.requestBuyBuffInfo(place);
                },
                150);
            buy->gray = stars < row->star();
            kit::price(*buy->face(), {.at = buy->center()}, "ui/star_small_on", std::to_string(row->star()),
                       style::BLUE_BUTTON.sized(20), stars >= row->star());
        }
        x += CARD.w + 16;
    }
}

BuySpellPanel::BuySpellPanel(ParadiseModel& model)
    : LayerDialog(text(WORD_PAGODA_CHOOSE_BUFF), {700, 440}), model_(model)
{
    ignoreMaskClick = true;
}

void BuySpellPanel::build()
{
    LayerDialog::build();
    bg->add<BuffCards>({.at = {350, 236}, .anchor = {.5f, .5f}}, Size{640, 270}, model_);
    kit::button(*bg, {.at = {350, 54}}, text(TEXT_GO_ON), kit::ButtonKind::Yellow, [this] { close(); });
}

// True as soon as one buff of the current offer is bought, and false for an empty offer. It asks
// the model each time, so the answer changes when the offer is replaced.
bool BuySpellPanel::isBuyBuff() const
{
    return std::ranges::any_of(model_.climb().offer(), &msg::PagodaFloorBuff::is_buy);
}

// --- boxes

FloorBoxDetailPanel::FloorBoxDetailPanel(ParadiseModel& model, const Prizes& prizes)
    : LayerDialog(text(WORD_PAGODA_BOX), {560, 400}), model_(model), prizes_(prizes)
{
    ignoreMaskClick = true;
}

// This panel listens to no event. After a box has been opened, its owner has to hand over the new
// prizes with updataData().
void FloorBoxDetailPanel::build()
{
    LayerDialog::build();
    content_ = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    refresh();
}

// Replaces the prizes shown before instead of adding to them. It needs the node made in build(),
// so it can't be called earlier.
void FloorBoxDetailPanel::updataData(const Prizes& prizes)
{
    prizes_ = prizes;
    refresh();
}

void FloorBoxDetailPanel::refresh()
{
    // Only content_ is emptied. What the base class has put on bg, and the node itself, stay.
    content_->removeChildren();
    content_->add<vz::Sprite>({.at = {280, 282}}, "ui/glow_soft_gold")->size = {340, 170};
    content_->add<vz::Sprite>({.at = {280, 282}, .z = 1}, "ui/item_box_4")->size = {120, 120};
    if (prizes_.empty())
        kit::label(*content_, {.at = {280, 166}}, text(TEXT_NOTHING), style::LABEL.colored(PALE));
    showRow(*content_, {280, 166}, prizes_, 84, 480);
    // Read anew with each refresh, since it depends on how many boxes of the floor have been
    // opened so far. With a price of 0 the button shows the words for a free box and no diamonds.
    int64_t price = paradise::priceOfOpening(model_.climb().openings());
    addOpenButton(*content_, {170, 60}, price, [this] { model_.requestBoxOpenInfo(1); });
    kit::button(
        *content_, {.at = {390, 60}}, text(TEXT_GO_ON), kit::ButtonKind::Yellow, [this] { close(); }, 200);
}

BoxDetailPanel::BoxDetailPanel(ParadiseModel& model) : LayerDialog(text(WORD_PAGODA_TOP_BOX), {880, 430}), model_(model)
{}

void BoxDetailPanel::build()
{
    LayerDialog::build();
    content_ = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    // Either event redraws all boxes, so a purchase shows up whichever of the two reports it.
    listen(model_.events, ParadiseModel::UPDATE_AFTER_BUY_SUPER_BOX_EVENT, &BoxDetailPanel::refresh);
    listen(model_.events, ParadiseModel::PARADISE_CHANGED, &BoxDetailPanel::refresh);
    refresh();
}

void BoxDetailPanel::refresh()
{
    content_->removeChildren();
    auto& boxes = model_.getMainData().boxes();
    // Cards are 192 wide with a gap of 12, which makes steps of 204. Four boxes stand at 134, 338,
    // 542 and 746, and more than four would reach beyond the dialog's width of 880.
    float x = 440 - 102 * static_cast<float>(boxes.size() - 1);
    for (auto& box : boxes) {
        showBox(box, x);
        x += 204;
    }
}

void BoxDetailPanel::showBox(const msg::PagodaSuperBox& box, float x)
{
    constexpr Size CARD{192, 316};
    auto card = content_->add<Node>({.at = {x, 206}, .anchor = {.5f, .5f}}, CARD);
    kit::row(*card, {.at = card->center()}, CARD, box.is_buy() ? kit::Row::Done : kit::Row::Plain);
    auto item = card->add({.at = {CARD.w / 2, 230}, .anchor = {.5f, .5f}}, itemOf(box.award(), 96));
    kit::label(*card, {.at = {CARD.w / 2, 158}}, displayInfo(box.award()).name, style::PAPER.sized(19))
        ->shrinkTo(CARD.w - 20);
    // The former price is shown only if it is higher than the current one. The line through it
    // takes its length from the finished label.
    if (box.full_price() > box.price()) {
        auto before = kit::label(*card, {.at = {CARD.w / 2, 122}}, std::to_string(box.full_price()),
                                 style::PAPER.sized(18).colored(style::INK_LABEL));
        card->add<vz::ColorRect>({.at = before->position, .anchor = {.5f, .5f}, .z = 1}, Size{before->size.w + 8, 2},
                                 style::COST);
    }
    // A bought box ends here, so it has neither a price nor a button.
    if (box.is_buy()) {
        item->showDone();
        return;
    }
    kit::price(*card, {.at = {CARD.w / 2, 94}}, "ui/res_diamond", std::to_string(box.price()), style::PAPER.sized(22),
               {ITEM_DIAMOND_ENTRY, box.price()});
    // Id and price are copied into the handler, because `box` refers to the model's data, which
    // may be replaced before the tap.
    kit::button(
        *card, {.at = {CARD.w / 2, 42}}, text(WORD_BUY), kit::ButtonKind::SmallYellow,
        [this, id = box.id(), price = box.price()] {
            if (diamondEnoughJudge(price))
                model_.buySuperBox(id);
        },
        150);
}

// --- floors that are skipped

ThreeSweepPanel::ThreeSweepPanel(ParadiseModel& model) : LayerDialog(text(WORD_FAST_CLIMB), {740, 500}), model_(model)
{}

void ThreeSweepPanel::build()
{
    LayerDialog::build();
    content_ = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    listen(model_.events, ParadiseModel::GET_SWEEP_VIEW_INFO_EVENT, &ThreeSweepPanel::onClimbChanged);
    refresh();
}

// Runs after each step of the skipping. Once the climb is at neither boxes nor buffs, the panel
// has nothing left to show and closes. If prizes arrive while no box is open, they are shown and
// the player opens the boxes with the button; without prizes all boxes are requested at once. The
// refresh at the end doesn't wait for that answer.
void ThreeSweepPanel::onClimbChanged(const Prizes& prizes)
{
    prizes_ = prizes;
    int64_t status = model_.status();
    if (status != paradise::BOXES && status != paradise::BUFFS)
        return close();
    // The boxes are opened when the player first sees them.
    if (status == paradise::BOXES && model_.climb().openings() == 0 && prizes_.empty())
        model_.requestMultBoxOpenInfo(model_.climb().boxes());
    refresh();
}

// The model's status alone decides which step is drawn, so the panel can also be opened in the
// middle of the skipping. Any status besides boxes and buffs shows the start.
void ThreeSweepPanel::refresh()
{
    content_->removeChildren();
    switch (model_.status()) {
    case paradise::BOXES:
        return showBoxes();
    case paradise::BUFFS:
        return showBuffs();
    default:
        return showStart();
    }
}

void ThreeSweepPanel::showPrizes()
{
    kit::field(*content_, {.at = {370, 236}}, {660, 130}, .8f);
    // Before the first opening an empty list only means that nothing has been opened yet, so the
    // words for "nothing" have to wait until then.
    if (prizes_.empty() && model_.climb().openings() > 0)
        kit::label(*content_, {.at = {370, 236}}, text(TEXT_NOTHING), style::LABEL.colored(PALE));
    showRow(*content_, {370, 236}, prizes_, 88, 620);
}

void ThreeSweepPanel::showStart()
{
    kit::label(*content_, {.at = {370, 290}}, text(TEXT_SKIP_TO, {model_.climb().can_clean_floor()}),
               style::LABEL.sized(22).wrapped(620));
    kit::button(*content_, {.at = {370, 70}}, text(TEXT_START), kit::ButtonKind::Yellow,
                [this] { model_.requestCleanInfo(); });
}

void ThreeSweepPanel::showBoxes()
{
    auto& climb = model_.climb();
    int64_t boxes = climb.boxes(), price = 0;
    bool isShut = climb.openings() < boxes;
    // Shut boxes are opened first; when none is left, the button offers all of them again. With 5
    // boxes and 2 openings it opens 3 and adds up the prices for n = 2, 3 and 4. With 5 openings
    // it opens 5, for n = 5 to 9.
    int64_t times = isShut ? boxes - climb.openings() : boxes;
    for (int64_t n = climb.openings(); n < climb.openings() + times; n++)
        price += paradise::priceOfOpening(n, boxes);
    content_->add<vz::Sprite>({.at = {370, 366}}, "ui/item_box_4")->size = {100, 100};
    kit::label(*content_, {.at = {370, 322}, .z = 1}, text(TEXT_BOXES_FOUND, {boxes}),
               style::LABEL.sized(20).colored(GOLD));
    showPrizes();
    addOpenButton(*content_, {240, 70}, price, [this, times] { model_.requestMultBoxOpenInfo(times); });
    kit::button(
        *content_, {.at = {500, 70}}, text(TEXT_TO_BUFFS), kit::ButtonKind::Yellow,
        [this] { model_.requestBuffInfo(); }, 230);
}

// The cards redraw themselves, whereas the number of offers left changes only with a refresh of
// this panel. The two buttons let the buffs be bought automatically or go on to the next offer.
void ThreeSweepPanel::showBuffs()
{
    kit::label(*content_, {.at = {370, 428}}, text(TEXT_OFFERS_LEFT, {model_.climb().offers()}),
               style::LABEL.sized(19).colored(PALE));
    content_->add<BuffCards>({.at = {370, 268}, .anchor = {.5f, .5f}}, Size{660, 270}, model_);
    kit::button(
        *content_, {.at = {240, 70}}, text(TEXT_BY_ITSELF), kit::ButtonKind::Blue,
        [this] { model_.requestAutoBuyBuffInfo(); }, 230);
    kit::button(
        *content_, {.at = {500, 70}}, text(TEXT_NEXT), kit::ButtonKind::Yellow,
        [this] { model_.requestNextBuffInfo(); }, 230);
}

// --- after a defeat

/// The dialog can outlive the screen and its model.
static std::function<void()> asks(void (ParadiseModel::*request)())
{
    // The model is looked up at the tap instead of being captured, and without one the tap does
    // nothing. In the call below, `*` binds before `.*`, so the model is dereferenced first and
    // `request` is then called on it.
    return [request] {
        if (app.paradiseModel)
            (*app.paradiseModel.*request)();
    };
}

ParadiseReliveDialog::ParadiseReliveDialog() : BaseConfirmDialog({.titleTxt = text(WORD_PAGODA_REVIVE)}) {}

void ParadiseReliveDialog::build()
{
    BaseConfirmDialog::build();
    // The base class brings its own buttons, which have to go before the two of this dialog are
    // added.
    removeAllBtn();
    auto middle = infoWarpBg->center();
    kit::label(*infoWarpBg, {.at = middle + Vec2{0, 30}}, text(TEXT_ALL_DOWN), style::PAPER.sized(22));
    infoWarpBg->add<vz::ColorRect>({.at = middle, .anchor = {.5f, .5f}}, Size{300, 2}, style::INK_LABEL);
    kit::label(*infoWarpBg, {.at = middle - Vec2{0, 30}}, text(TEXT_SOUP), style::PAPER.sized(22));
    kit::button(*this, {.at = {size.w / 2 - 120, 50}}, text(TEXT_LET_BE), kit::ButtonKind::Blue,
                asks(&ParadiseModel::giveUpReliveCall), 190);
    // Unlike the buttons, this needs the model at once: the dialog may only be built while
    // app.paradiseModel exists. `money` is the entry of the item to pay with, and it chooses both
    // the button's words and the picture beside the price.
    auto [money, amount] = app.paradiseModel->getReliveCost();
    auto revive = kit::button(*this, {.at = {size.w / 2 + 120, 50}},
                              text(money == ITEM_GOLD_ENTRY ? TEXT_FOR_GOLD : TEXT_FOR_DIAMONDS),
                              kit::ButtonKind::Yellow, asks(&ParadiseModel::costReliveCall), 200);
    kit::price(*this, {.at = revive->position + Vec2{0, 72}, .z = 3}, displayInfo(money).picture,
               std::to_string(amount), style::PAPER.sized(20), {money, amount});
}

}
