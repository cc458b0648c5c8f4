/*
 * Draws the dialogs for a hero's spirit: choosing one, raising its level or grade, and the book
 * with its gifts. Each updateUI() empties `sheet` and draws it again from the model and the config
 * tables, so a refresh can follow any change of data. Nodes that must outlive a refresh, such as
 * the list of spirits and the feeding button, are put on `bg` instead. Buttons only send requests
 * through the model, and the spirit's data isn't changed here. The dialogs for a level or a grade
 * close themselves when there is nothing left to raise or to look up.
 */
#include "app/views/spirit/panels.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/events/login.h"
#include "app/models/RoleBase.h"
#include "app/models/UserModel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/copiesOf.h"
#include "app/views/common/stripe.h"
#include "table/spells.pb.h"
#include "table/spirit.pb.h"
#include "vz/Clock.h"

namespace spirit {

using vz::Size;
using vz::Vec2;

namespace {

constexpr vz::Color COUNT{0xffe98a}, GAIN{0x8be07a};

// Null for a null spirit too, so that callers can look up a spirit and its row and then test only
// the row.
const table::ElementSprite* rowOf(const SpiritModel::Sprite* spirit)
{
    return spirit ? app.configUtils->getSpiritInfoById(spirit->entry()) : nullptr;
}

}

SpiritPanel::SpiritPanel(SpiritModel& model, std::string title, Size size)
    : LayerDialog(std::move(title), size), model(model)
{}

// The sheet has to exist before updateUI(), since the overrides begin by emptying it. It covers
// `bg` from the same corner, so positions on both are interchangeable.
void SpiritPanel::build()
{
    LayerDialog::build();
    sheet = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    updateUI();
}

// --- choosing one

SpiritSelectPanel::SpiritSelectPanel(SpiritModel& model) : SpiritPanel(model, text(TEXT_CHOOSE), {936, 552}) {}

void SpiritSelectPanel::updateUI()
{
    sheet->removeChildren();
    auto all = SpiritModel::getSortElementSprites();
    auto field = kit::field(*sheet, {.at = {308, 270}}, {560, 476});
    if (all.empty())
        return void(kit::label(*field, {.at = field->center()}, text(TEXT_NO_SPIRIT), style::LABEL.sized(20)));
    // The choice is kept as an id and looked up in the fresh list. If it is no longer there, the
    // first spirit in sorted order takes its place.
    auto known = std::ranges::find(all, chosen_, &SpiritModel::Sprite::id);
    auto chosen = known == all.end() ? all.front() : *known;
    // Has to be stored before the list is refilled, because cellOf() compares each spirit with it
    // to draw the glow.
    chosen_ = chosen->id();

    // Created once and put on `bg`, so that emptying the sheet neither destroys the list nor loses
    // its scroll position.
    if (!list_)
        list_ = bg->add<vz::GridView<SpiritModel::Sprite>>(
            {.at = {38, 40}, .anchor = {0, 0}},
            vz::GridOptions{
                .view = {540, 460}, .cell = {126, 212}, .columns = 4, .gap = {9, 14}, .margin = {6, 0, 8, 8}},
            [this](const SpiritModel::Sprite& spirit, int) { return cellOf(spirit); });
    list_->refill(copiesOf(all));

    auto row = rowOf(chosen);
    if (!row)
        return;
    sheet->add<vz::Sprite>({.at = {762, 386}}, "ui/light_round_gold")->size = {300, 300};
    figure(*sheet, {.at = {762, 314}, .scale = 1.1f}, row->kind());
    kit::label(*sheet, {.at = {762, 290}}, fullName(*row), nameStyle(row->quality(), 27));
    attributeRows(*sheet, {616, 262}, 292, bonusesOf(*chosen), nullptr, 40);
    // Reads the choice when tapped, and closes without waiting for the reply.
    kit::button(*sheet, {.at = {762, 82}}, text(TEXT_PICK), kit::ButtonKind::Yellow, [this] {
        model.equipSpiritReq(model.hero_entry, chosen_);
        close();
    });
}

// One card of the list. A spirit without a table row still gets an empty node of the cell's size.
vz::Ptr<vz::Node> SpiritSelectPanel::cellOf(const SpiritModel::Sprite& spirit)
{
    constexpr Size CELL{126, 212};
    auto row = rowOf(&spirit);
    if (!row)
        return vz::make<Node>(CELL);
    auto cell = spiritCard(*row, CELL, fmt::format("Lv.{}  +{}", spirit.level(), row->grade()));
    if (spirit.id() == chosen_)
        kit::glow(*cell, CELL);
    cell->touchable = true;
    // Keeps the id and not the reference, which may be gone by the time of the tap.
    cell->onTouch = [this, id = spirit.id()](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Ended && touch.isTap()) {
            chosen_ = id;
            // Waits for the next frame, because updateUI() refills the list and so replaces the
            // cell whose handler is still running.
            nextFrame([this] { updateUI(); });
        }
        return true;
    };
    return cell;
}

// --- levels

constexpr float MIDDLE = 592; // x of the middle of the texts beside the picture

SpiritUpLevelPanel::SpiritUpLevelPanel(SpiritModel& model) : SpiritPanel(model, text(TEXT_FEEDING), {800, 516}) {}

// A new login clears isHeld_, so feeding doesn't go on by itself until the button is pressed
// again. The touch handler reacts only to the start of a touch, so a release leaves the flag set.
void SpiritUpLevelPanel::build()
{
    SpiritPanel::build();
    // The connection was lost meanwhile
    listen(app.userModel->events, EVENT_LOGIN_SUCCESS, [this] { isHeld_ = false; });
}

// Puts the button and its hint on `bg`: each feeding leads to a redrawn sheet, and a button on it
// would vanish in the middle of a hold.
void SpiritUpLevelPanel::showButton()
{
    feed_ = kit::button(
        *bg, {.at = {MIDDLE, 74}}, text(TEXT_FEED), kit::ButtonKind::Yellow, [this] { feed(); }, 240);
    feed_->onHold = [this] { feedWhileHeld(); };
    feed_->onTouch = [this](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Began) {
            isHeld_ = true;
            // Forgets the last feeding, so a new press can feed even if the level hasn't changed
            // since then.
            fedAtLevel_ = 0;
        }
        return true;
    };
    hint_ = kit::label(*bg, {.at = {MIDDLE, 28}}, text(TEXT_HOLD), style::LABEL.sized(16));
}

void SpiritUpLevelPanel::updateUI()
{
    // Comes first, since the rest of the method shows, hides and greys these nodes.
    if (!feed_)
        showButton();
    sheet->removeChildren();
    auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry);
    auto row = rowOf(spirit);
    // A row exists only if the spirit does, so this one test also guards the use of `spirit`. A
    // missing spirit, row or level closes the panel below.
    auto level = row ? app.configUtils->getSpiritLevelInfo(row->kind(), row->quality(), spirit->level()) : nullptr;
    if (!level)
        return close();
    auto window = sheet->add<Node>({.at = {209, 250}, .anchor = {.5f, .5f}}, Size{362, 440});
    // The background picture is much larger than the window: it reaches from x = -844.5 to 384.5,
    // of which only 0 to 362 may show.
    window->clips = true;
    window->add<vz::Sprite>({.at = {-230, 250}}, "ui/bg_spirit")->size = {1229, 691};
    window->add<vz::Sprite>({.at = {181, 250}}, "ui/light_round_gold")->size = {420, 420};
    window->add<vz::Sprite>({.at = {196, 68}, .scale = .86f}, "ui/spirit_burner");
    auto picture = figure(*window, {.at = {181, 150}, .scale = 1.5f}, row->kind());
    // Stores the new level and gets the one shown before. The picture hops only if the level rose,
    // say from 12 to 13, and not when the former value is 0. feedWhileHeld() also relies on
    // shownLevel_ to notice that a feeding took effect.
    if (int64_t before = std::exchange(shownLevel_, spirit->level()); before && before < shownLevel_)
        picture->run(
            vz::seq(vz::moveBy({0, 26}, .14f, vz::Ease::QuadOut), vz::moveBy({0, -26}, .18f, vz::Ease::QuadIn)));

    constexpr float X = 414;
    kit::label(*sheet, {.at = {MIDDLE, 440}}, fullName(*row), nameStyle(row->quality(), 28));
    auto steps = kit::field(*sheet, {.at = {MIDDLE, 383}}, {356, 66});
    bool isLast = spirit->level() >= SPRITE_MAX_LEVEL;
    kit::label(*steps, {.at = {isLast ? 178.f : 94.f, 33}}, fmt::format("Lv.{}", spirit->level()),
               style::LABEL.sized(28));
    // A copy with the level raised by one, from which bonusesOf() works out the values after
    // feeding. At the highest level it stays as it is and no second column is shown.
    auto raised = *spirit;
    if (!isLast) {
        raised.set_level(spirit->level() + 1);
        steps->add<vz::Sprite>({.at = {178, 33}, .scale = .7f}, "ui/arrow");
        kit::label(*steps, {.at = {264, 33}}, fmt::format("Lv.{}", raised.level()),
                   style::LABEL.sized(30).colored(GAIN));
    }
    auto next = bonusesOf(raised);
    attributeRows(*sheet, {X, 336}, 356, bonusesOf(*spirit), isLast ? nullptr : &next, 44);
    // Hiding the button also ends a hold, as feedWhileHeld() checks that it is visible.
    feed_->visible = hint_->visible = !isLast;
    if (isLast)
        return void(kit::label(*sheet, {.at = {MIDDLE, 66}}, text(TEXT_HIGHEST), style::TITLE.colored(COUNT)));
    // Kept for feed(), which can run long after this method. Each redraw replaces it with the
    // price of the level now shown.
    price_ = level->up_level_need();
    showPrice(*sheet, {MIDDLE, 160}, price_);
    feed_->gray = !canPay(price_);
}

// Looks the spirit up again once pay() runs the callback, and sends nothing if it is gone. Level
// and time are noted before the request, so that feedWhileHeld() can hold back the next one.
void SpiritUpLevelPanel::feed()
{
    pay(price_, [this] {
        auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry);
        if (!spirit)
            return;
        fedAtLevel_ = spirit->level();
        lastFeedTime_ = vz::Clock::get().now();
        model.upgradeLevelSpiritReq(model.hero_entry, spirit->id());
    });
}

/// While the button is held: feeds again after the last reply, as long as there is food.
void SpiritUpLevelPanel::feedWhileHeld()
{
    constexpr double PACE = .15;
    // After feeding at level 12, fedAtLevel_ and shownLevel_ are both 12, which blocks the next
    // feeding until updateUI() shows 13. In addition, at least .15 seconds must pass: after a
    // feeding at 10.00 the next comes at 10.15 or later.
    bool isHungry = isHeld_ && fedAtLevel_ != shownLevel_ && vz::Clock::get().now() >= lastFeedTime_ + PACE;
    if (feed_->visible && !feed_->gray && isHungry)
        feed();
}

// --- grades

SpiritUpGradePanel::SpiritUpGradePanel(SpiritModel& model) : SpiritPanel(model, text(TEXT_GRADE_UP), {660, 532}) {}

/// A new grade doesn't change the attributes, only the spell and the number of jewels.
void SpiritUpGradePanel::updateUI()
{
    sheet->removeChildren();
    auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry);
    auto now = rowOf(spirit);
    // Null at the last grade as well as for a missing spirit or row. So the panel closes itself
    // when it is redrawn after the final upgrade.
    auto next = now && now->next_grade_entry() ? app.configUtils->getSpiritInfoById(now->next_grade_entry()) : nullptr;
    if (!next)
        return close();
    auto card = kit::card(*sheet, {.at = {330, 296}}, {604, 380});
    // Draws one of the two spirits. The zoom enlarges the glow and the figure together: 1.25 gives
    // a glow of 300 instead of 240.
    auto side = [&](const table::ElementSprite& row, float x, float zoom) {
        card->add<vz::Sprite>({.at = {x, 296}}, "ui/light_round_gold")->size = Size{240, 240} * zoom;
        figure(*card, {.at = {x, 230}, .scale = .85f * zoom}, row.kind());
        kit::label(*card, {.at = {x, 203}}, fullName(row), nameStyle(row.quality(), 24));
    };
    side(*now, 132, 1);
    side(*next, 472, 1.25f);
    card->add<vz::Sprite>({.at = {302, 282}, .scale = 1.2f}, "ui/arrow");

    constexpr float WORDS = 212;
    float y = 182;
    // Adds a stripe with its top at `y`, then moves `y` below it. The spell's stripe starts at 182
    // and the next at 182 - 48 - 4 = 130; without a spell, the slots move up to 182.
    auto line = [&](const std::string& name, const std::string& before, const std::string& after, float height) {
        auto row = stripe(*card, {.at = {24, y}, .anchor = {0, 1}}, {556, height});
        float middle = height / 2;
        kit::label(*row, {.at = {12, middle}, .anchor = {0, .5f}}, name, style::PAPER.colored(style::INK_LABEL));
        kit::label(*row, {.at = {80, middle}, .anchor = {0, .5f}}, before, style::PAPER.sized(16).wrapped(WORDS));
        row->add<vz::Sprite>({.at = {313, middle}, .scale = .36f}, "ui/arrow");
        kit::label(*row, {.at = {340, middle}, .anchor = {0, .5f}}, after,
                   style::PAPER.sized(16).colored(style::GAIN).wrapped(WORDS));
        y -= height + 4;
    };
    // Both columns describe the spell of the present grade, and only the spell level comes from
    // the next one.
    if (auto spell = app.configUtils->getSpellInfoByEntry(now->base_skill_entry()))
        line(text(TEXT_SKILL), spellText(*spell, spell->effect_des(), now->base_skill_level()),
             spellText(*spell, spell->effect_des(), next->base_skill_level()), 48);
    line(text(TEXT_SLOTS), std::to_string(now->hole_open_num()), std::to_string(next->hole_open_num()), 28);
    showPrice(*card, {302, 52}, now->up_grade_need(), 72);
    // The price stands in the row of the grade that is left, not in that of the new one.
    payButton(*sheet, {330, 66}, text(TEXT_GRADE_UP), now->up_grade_need(), [this] {
        if (auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry))
            model.upgradeGradeSpiritReq(model.hero_entry, spirit->id());
    });
}

// --- the book

SpiritBookPanel::SpiritBookPanel(SpiritModel& model) : SpiritPanel(model, text(TEXT_BOOK), {1016, 560}) {}

// Draws what the model already knows, then asks for the book.
void SpiritBookPanel::build()
{
    SpiritPanel::build();
    model.elementBookQueryReq();
}

void SpiritBookPanel::updateUI()
{
    sheet->removeChildren();
    auto card = kit::card(*sheet, {.at = {360, 271}}, {656, 486});
    std::vector<const table::ElementSprite*> all;
    for (auto& row : app.configUtils->getSpiritBookInfo())
        all.push_back(&row);
    // Lowest quality first and, because of the minus sign, the highest kind first within a
    // quality: (2, kind 5) comes before (2, kind 3).
    std::ranges::sort(all, std::less(), [](auto row) { return std::pair(row->quality(), -row->kind()); });
    constexpr int COLUMNS = 7;
    for (size_t i = 0; i < all.size(); i++) {
        auto column = static_cast<float>(i % COLUMNS), line = static_cast<float>(i / COLUMNS);
        int64_t grade = model.getElementBookNowGrade(all[i]->kind(), all[i]->quality());
        auto caption = fmt::format("{}/{}", grade, SpiritModel::getElementMaxGrade(all[i]->quality()));
        card->add({.at = {16 + 90 * column, 472 - 154 * line}, .anchor = {0, 1}},
                  spiritCard(*all[i], {84, 144}, caption, grade > 0));
    }
    showLevels(model.getElementBookNowLevel());
}

void SpiritBookPanel::showLevels(int64_t level)
{
    constexpr float X = 716, MIDDLE = 850;
    auto& tables = *app.configUtils;
    auto levels = tables.getSpiritBookInfos();
    if (levels.empty())
        return;
    auto now = tables.getSpiritBookInfoByLevel(level);
    auto next = tables.getSpiritBookInfoByLevel(level + 1);
    // Past the last level there is no next row, so the last level's total remains the goal. This
    // needs a table that isn't empty, hence the early return above.
    int64_t total = model.getElementBookTotalGrade(), goal = (next ? next : levels.last())->sprite_total_grade();
    kit::label(*sheet, {.at = {MIDDLE, 492}}, fmt::format("{} {}", now ? text(now->name()) : text(TEXT_LEVEL), level),
               style::TITLE.sized(30).colored(vz::Color(0xffd45a)));
    auto bar = kit::bar(*sheet, {.at = {MIDDLE, 451}}, kit::Bar::Experience, {268, 26});
    // The lower limit of 1 prevents a division by zero.
    bar->setPercent(100 * static_cast<float>(total) / static_cast<float>(std::max<int64_t>(1, goal)));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}/{}", total, goal), style::LABEL.sized(16));
    attributeRows(*sheet, {X, 426}, 268, bookBonuses(level), nullptr, 40);

    // Shows three levels around the first gift that can be claimed, else around the next one.
    const table::ElementBook* waiting = nullptr;
    // Takes the first row in table order that is reached but not yet claimed.
    for (auto& row : levels)
        if (!waiting && row.sprite_total_grade() <= total && !model.isAward(row.entry()))
            waiting = &row;
    int64_t middle = waiting ? waiting->level() : std::min(level + 1, levels.last()->level());
    // Keeps three levels in view at both ends. With 10 levels and a middle of 10, it starts at 8;
    // with a middle of 1, it starts at 1. The inner maximum keeps the upper bound from falling
    // below 1, which std::clamp requires, and the loop skips levels that don't exist.
    int64_t first = std::clamp<int64_t>(middle - 1, 1, std::max<int64_t>(1, levels.last()->level() - 2));
    for (int64_t at = first; at < first + 3; at++) {
        auto row = tables.getSpiritBookInfoByLevel(at);
        if (!row)
            continue;
        bool isTaken = model.isAward(row->entry()), isReached = row->sprite_total_grade() <= total;
        auto kind = isTaken ? kit::Row::Done : isReached ? kit::Row::Mine : kit::Row::Blue;
        auto line = kit::row(*sheet, {.at = {MIDDLE, 258 - 64 * static_cast<float>(at - first)}}, {264, 56}, kind);
        kit::label(*line, {.at = {26, 28}}, std::to_string(at), style::TITLE.sized(22));
        kit::label(*line, {.at = {72, 28}}, text(row->name()), style::LABEL.sized(20));
        auto box =
            line->add<vz::Button>({.at = {208, 30}}, vz::Button::Options{.picture = isTaken     ? "ui/star_box_open"
                                                                                    : isReached ? "ui/star_box_ready"
                                                                                                : "ui/star_box_shut",
                                                                         .size = {62, 62}});
        // Only shows what the box holds, whatever its state; claiming is left to the button below.
        // The award is a number stored as text.
        box->onClick = [drop = row->award(), name = row->name()] {
            vz::make<BoxRewardsDialog>(text(name), std::atoll(drop.c_str()))->open();
        };
        if (isReached && !isTaken)
            kit::dot(*line);
    }
    // Claims just the one gift found above, so several waiting gifts are claimed one after
    // another. The 0 is never sent by a tap, as the button is disabled when nothing waits.
    auto claim = kit::button(*sheet, {.at = {MIDDLE, 62}}, text(TEXT_CLAIM), kit::ButtonKind::Yellow,
                             [this, book = waiting ? waiting->entry() : 0] { model.elementBookAwardReq(book); });
    claim->setEnabled(waiting);
}

}
