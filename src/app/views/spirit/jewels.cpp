#include "app/views/spirit/jewels.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/copiesOf.h"
#include "app/views/spirit/texts.h"
#include "table/spirit.pb.h"

namespace spirit {

using vz::Size;
using vz::Vec2;
using Jewel = SpiritModel::Jewel;

namespace {

constexpr vz::Color COUNT{0xffe98a};

const table::ElementJewel* rowOf(const Jewel& jewel)
{
    return app.configUtils->getSpiritJewelInfoByEntry(jewel.entry());
}

const Jewel* jewelOf(int64_t id)
{
    auto found = app.roleModel->getElementJewels().find(id);
    return found == app.roleModel->getElementJewels().end() ? nullptr : &found->second;
}

vz::TextStyle named(const table::ElementJewel& row, float size)
{
    return style::TITLE.sized(size).colored(style::quality(static_cast<int>(row.quality())));
}

/// Whether the jewel has the highest level of its grade.
bool isFullyGrown(const table::ElementJewel& row)
{
    return row.up_exp() <= 0;
}

/// A jewel's attributes and power. `next` is the same jewel after an upgrade: its values are then shown as well.
void showJewelAttributes(vz::Node& on, const Column& column, const Jewel& jewel, const Jewel* next = nullptr)
{
    auto row = rowOf(jewel), nextRow = next ? rowOf(*next) : nullptr;
    auto nextBonuses = next ? bonusesOf(*next) : AttributeBonuses();
    float y = attributeRows(on, column, bonusesOf(jewel), next ? &nextBonuses : nullptr);
    auto power = [](const table::ElementJewel* row) { return std::to_string(row ? row->suggest_ability() : 0); };
    valueRow(on, {column.at.x, y}, {column.width, column.rowHeight}, text(WORD_POWER), (next ? "" : "+") + power(row),
             next ? power(nextRow) : "");
}

/// Calls `call` on the next frame, since it rebuilds the panel that contains the cell.
void onTap(vz::Node& cell, std::function<void()> call)
{
    cell.touchable = true;
    cell.onTouch = [&cell, call = std::move(call)](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Ended && touch.isTap())
            cell.nextFrame(call);
        return true;
    };
}

void jewelHolder(vz::Node& on, Vec2 at, float width, int64_t jewel)
{
    on.add<vz::Sprite>({.at = at}, "ui/glow_soft_gold")->size = {width * 1.9f, width * 1.9f};
    on.add<vz::Sprite>({.at = at}, "ui/spirit_slot_full")->size = {width, width};
    on.add<vz::Sprite>({.at = at}, displayInfo(jewel, TYPE_ELEMENT_JEWEL).picture)->size = {width * .74f, width * .74f};
}

/// The jewel on a card in the colour of its quality, with the slot in which it is worn.
void wornJewelCard(vz::Node& on, Vec2 at, const Jewel& jewel, const table::ElementJewel& row)
{
    auto window = on.add<vz::Node>({.at = at, .anchor = {.5f, .5f}}, Size{220, 312});
    window->clips = true;
    window
        ->add<vz::Sprite>({.at = window->center()},
                          fmt::format("ui/card_ground_{}", std::clamp<int64_t>(row.quality(), 1, 6)))
        ->size = {244, 336};
    jewelHolder(*window, {110, 168}, 160, jewel.entry());
    kit::label(*window, {.at = {110, 28}}, text(TEXT_IN_SLOT, {jewel.position()}));
}

void experienceBar(vz::Node& on, Vec2 at, float width, const Jewel& jewel, const table::ElementJewel& row)
{
    auto bar = kit::bar(on, {.at = at}, kit::Bar::Experience, {width, 24});
    bool isFull = isFullyGrown(row);
    bar->setPercent(isFull ? 100 : 100 * static_cast<float>(jewel.exp()) / static_cast<float>(row.up_exp()));
    kit::label(*bar, {.at = bar->center(), .z = 3},
               isFull ? text(TEXT_HIGHEST) : fmt::format("{}/{}", jewel.exp(), row.up_exp()), style::LABEL.sized(15));
}

}

// --- the bag

SpiritJewelBagPanel::SpiritJewelBagPanel(SpiritModel& model, int64_t slot)
    : SpiritPanel(model, text(TEXT_JEWELS), {936, 552}), slot_(slot)
{}

/// Whether the spirit can wear the jewel in this slot. It wears only one jewel of each kind, so another one of that
/// kind has to take its place.
bool SpiritJewelBagPanel::mayAdd(const Jewel& jewel) const
{
    auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry);
    if (!spirit)
        return false;
    if (SpiritModel::getCanAddJewel(jewel, spirit->id())) // none of its kind is worn
        return true;
    auto worn = app.roleModel->getSpriteElementJewels(spirit->id());
    auto inThisSlot = worn.find(slot_);
    auto row = rowOf(jewel), old = inThisSlot == worn.end() ? nullptr : rowOf(*inThisSlot->second);
    bool isWearable = row && row->put();
    bool replacesItsKind = isWearable && old && row->kind() == old->kind();
    return replacesItsKind;
}

void SpiritJewelBagPanel::updateUI()
{
    sheet->removeChildren();
    auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry);
    if (!spirit)
        return close();
    auto field = kit::field(*sheet, {.at = {308, 270}}, {560, 476});
    auto all = SpiritModel::jewelsToAdd(spirit->id());
    auto chosen = std::ranges::find(all, chosen_, &Jewel::id);
    if (chosen == all.end())
        chosen = all.begin(); // at first, the best one
    chosen_ = all.empty() ? 0 : (*chosen)->id();
    if (!list_) // kept while the rest is rebuilt, so that it stays scrolled
        list_ = bg->add<vz::GridView<Jewel>>(
            {.at = {38, 40}, .anchor = {0, 0}},
            vz::GridOptions{
                .view = {540, 460}, .cell = {122, 142}, .columns = 4, .gap = {10, 12}, .margin = {8, 0, 8, 8}},
            [this](const Jewel& jewel, int) { return cellOf(jewel); });
    list_->refill(copiesOf(all));
    if (all.empty())
        kit::label(*field, {.at = field->center()}, text(TEXT_NO_JEWEL), style::LABEL.sized(20));
    else
        showChosen(**chosen);
}

void SpiritJewelBagPanel::showChosen(const Jewel& chosen)
{
    auto row = rowOf(chosen);
    if (!row)
        return;
    jewelHolder(*sheet, {762, 412}, 150, chosen.entry());
    kit::label(*sheet, {.at = {762, 312}}, text(row->name()), named(*row, 27));
    kit::label(*sheet, {.at = {762, 282}}, fmt::format("Lv.{}", row->level()));
    showJewelAttributes(*sheet, {.at = {616, 262}, .width = 292, .rowHeight = 34}, chosen);
    bool may = mayAdd(chosen);
    if (!may)
        kit::label(*sheet, {.at = {762, 122}}, text(TEXT_SAME_KIND),
                   style::LABEL.sized(16).colored(style::NOT_ENOUGH_DARK));
    kit::button(*sheet, {.at = {762, 74}}, text(TEXT_PUT_ON), kit::ButtonKind::Yellow, [this] {
        model.equipJewelReq(model.hero_entry, chosen_, slot_);
        close();
    })->setEnabled(may);
}

/// A jewel in the bag, grey if it can't go into this slot. A tap chooses it.
vz::Ptr<vz::Node> SpiritJewelBagPanel::cellOf(const Jewel& jewel)
{
    bool isChosen = jewel.id() == chosen_;
    auto cell = vz::make<vz::NinePatch>(isChosen ? "ui/row_list_mine" : "ui/row_list_blue", Size{122, 142});
    auto row = rowOf(jewel);
    if (!row)
        return cell;
    if (isChosen)
        kit::glow(*cell, cell->size);
    auto icon =
        cell->add<Item>({.at = {61, 92}}, Item::Data{.entry = jewel.entry(), .category = TYPE_ELEMENT_JEWEL}, 78.f);
    icon->touchable = false;
    icon->gray = !mayAdd(jewel);
    kit::label(*cell, {.at = {61, 36}}, text(row->name()),
               style::LABEL.sized(16).colored(style::quality(static_cast<int>(row->quality()))))
        ->shrinkTo(112, 11);
    kit::label(*cell, {.at = {61, 16}}, fmt::format("Lv.{}", row->level()), style::LABEL.sized(15));
    onTap(*cell, [this, id = jewel.id()] {
        chosen_ = id;
        updateUI();
    });
    return cell;
}

// --- one jewel

JewelPanel::JewelPanel(SpiritModel& model, int64_t jewel, int64_t title, Size size)
    : SpiritPanel(model, text(title), size), jewel_(jewel)
{}

void JewelPanel::updateUI()
{
    sheet->removeChildren();
    auto jewel = jewelOf(jewel_);
    auto row = jewel ? rowOf(*jewel) : nullptr;
    if (row)
        show(*jewel, *row);
    else
        close();
}

SpiritJewelAttrPanel::SpiritJewelAttrPanel(SpiritModel& model, int64_t jewel)
    : JewelPanel(model, jewel, TEXT_JEWELS, {600, 470})
{}

void SpiritJewelAttrPanel::show(const Jewel& jewel, const table::ElementJewel& row)
{
    if (!jewel.position())
        return close(); // taken off
    wornJewelCard(*sheet, {138, 268}, jewel, row);
    constexpr float X = 272, WIDTH = 298;
    int64_t most = SpiritModel::getJewelMaxLevel(row);
    auto name = kit::label(*sheet, {.at = {X, 396}, .anchor = {0, .5f}}, text(row.name()), named(row, 27));
    kit::label(*sheet, {.at = {X + name->size.w + 14, 394}, .anchor = {0, .5f}},
               fmt::format("Lv.{} / {}", row.level(), most), style::LABEL.sized(18));
    experienceBar(*sheet, {X + WIDTH / 2, 358}, WIDTH, jewel, row);
    showJewelAttributes(*sheet, {.at = {X, 334}, .width = WIDTH, .rowHeight = 38}, jewel);
    kit::label(*sheet, {.at = {X + WIDTH / 2, 182}}, text(row.description()),
               style::LABEL.sized(16).colored(vz::Color(0xffe6b6)));
    showButtons(jewel, row);
}

/// A jewel first rises in level, until it is fully grown, and only then in grade.
void SpiritJewelAttrPanel::showButtons(const Jewel& jewel, const table::ElementJewel& row)
{
    bool canRiseInGrade = isFullyGrown(row) && row.next_entry();
    kit::button(
        *sheet, {.at = {343, 140}}, text(TEXT_JEWEL_GRADE_UP), kit::ButtonKind::Small,
        [this, canRiseInGrade] {
            if (!canRiseInGrade)
                return toast(TEXT_NEEDS_FULL_LEVEL);
            model.events.dispatch(SpiritModel::OPEN_JEWEL_UPGRADE_PANEL_EVENT, jewel_);
        },
        142)
        ->setEnabled(row.next_entry() != 0);
    kit::button(
        *sheet, {.at = {499, 140}}, text(TEXT_REPLACE), kit::ButtonKind::Small,
        [this, slot = jewel.position()] {
            close();
            model.events.dispatch(SpiritModel::OPEN_JEWEL_BAG_PANEL_EVENT, slot);
        },
        142);
    kit::button(
        *sheet, {.at = {138, 62}}, text(TEXT_TAKE_OFF), kit::ButtonKind::Blue,
        [this, slot = jewel.position()] { model.removeJewelReq(model.hero_entry, jewel_, slot); }, 188);
    kit::button(
        *sheet, {.at = {420, 62}}, text(TEXT_LEVEL_UP), kit::ButtonKind::Yellow,
        [this] { model.events.dispatch(SpiritModel::OPEN_JEWEL_UPLEVEL_PANEL_EVENT, jewel_); }, 240)
        ->setEnabled(!isFullyGrown(row));
}

// --- using up others

SpiritJewelUpLevelPanel::SpiritJewelUpLevelPanel(SpiritModel& model, int64_t jewel)
    : JewelPanel(model, jewel, TEXT_JEWEL_FEEDING, {936, 552})
{}

/// The jewels that can be used up on the left, what they bring on the right.
void SpiritJewelUpLevelPanel::show(const Jewel& jewel, const table::ElementJewel& row)
{
    std::erase_if(chosen_, [](int64_t id) { return !jewelOf(id); }); // those have been used up
    auto field = kit::field(*sheet, {.at = {308, 270}}, {560, 476});
    auto all = SpiritModel::jewelsToSwallow(jewel);
    highestGrade_ = row.grade(); // jewels of higher grades are grey in the list
    if (all.empty())
        kit::label(*field, {.at = field->center()}, text(TEXT_NO_JEWEL), style::LABEL.sized(20));
    if (!list_) // kept while the rest is rebuilt, so that it stays scrolled
        list_ = bg->add<vz::GridView<Jewel>>(
            {.at = {36, 94}, .anchor = {0, 0}},
            vz::GridOptions{.view = {544, 408}, .cell = {94, 94}, .columns = 5, .gap = {13, 9}, .margin = {8, 0, 6, 6}},
            [this](const Jewel& material, int) { return cellOf(material); });
    list_->refill(copiesOf(all));
    kit::label(*field, {.at = {24, 34}, .anchor = {0, .5f}}, text(TEXT_CHOSEN, {chosen_.size()}),
               style::LABEL.sized(20).colored(COUNT));
    kit::button(
        *field, {.at = {484, 34}}, text(TEXT_CHOOSE_ALL), kit::ButtonKind::Small,
        [this] {
            if (auto jewel = jewelOf(jewel_))
                chooseAll(*jewel);
        },
        120);
    preview(jewel, row);
}

vz::Ptr<vz::Node> SpiritJewelUpLevelPanel::cellOf(const Jewel& jewel)
{
    auto item = vz::make<Item>(Item::Data{.entry = jewel.entry(), .category = TYPE_ELEMENT_JEWEL}, 94.f);
    auto row = rowOf(jewel);
    kit::label(*item, {.at = {47, 14}, .z = 3}, fmt::format("Lv.{}", row ? row->level() : 1), style::LABEL.sized(15));
    bool may = SpiritModel::getCanSwallowJewel(jewel, highestGrade_);
    item->gray = !may;
    if (chosen_.contains(jewel.id())) {
        item->setSelected(true);
        item->add<vz::Sprite>({.at = {76, 78}, .z = 4}, "ui/row_check_done")->size = {40, 40};
    }
    item->onClick = [this, may, id = jewel.id()](Item& item) {
        if (!may)
            return;
        if (!chosen_.erase(id))
            chosen_.insert(id);
        item.nextFrame([this] { updateUI(); }); // not now: this replaces the cell that was tapped
    };
    return item;
}

/// Chooses as many jewels as are needed for the highest level of this grade, but none that is precious. The list begins
/// with the least valuable ones, and ends with those that can't be used up.
void SpiritJewelUpLevelPanel::chooseAll(const Jewel& jewel)
{
    constexpr int64_t PLAIN = 3; // jewels of a higher quality are precious
    int64_t missing = experienceRoom(jewel);
    chosen_.clear();
    for (auto material : SpiritModel::jewelsToSwallow(jewel)) {
        if (missing <= 0 || !SpiritModel::getCanSwallowJewel(*material, highestGrade_))
            break;
        if (rowOf(*material)->quality() > PLAIN) {
            if (chosen_.empty())
                toast(TEXT_NONE_PLAIN);
            break;
        }
        chosen_.insert(material->id());
        missing -= experienceFrom(*material);
    }
    nextFrame([this] { updateUI(); }); // not now: this replaces the button that was tapped
}

/// The jewel as it would be after using up the chosen ones. Experience beyond the highest level of its grade is lost.
Jewel SpiritJewelUpLevelPanel::afterFeeding(const Jewel& jewel) const
{
    int64_t gain = 0;
    for (int64_t id : chosen_)
        gain += experienceFrom(*jewelOf(id));
    auto after = jewel;
    addExperience(after, std::min(gain, experienceRoom(jewel)));
    return after;
}

/// Shows what the chosen jewels would bring: the level, the attributes, and the button to use them up.
void SpiritJewelUpLevelPanel::preview(const Jewel& jewel, const table::ElementJewel& row)
{
    constexpr float MIDDLE = 762, X = 616, WIDTH = 292;
    auto raised = afterFeeding(jewel);
    auto after = rowOf(raised);
    jewelHolder(*sheet, {MIDDLE, 412}, 140, jewel.entry());
    kit::label(*sheet, {.at = {MIDDLE, 318}}, text(row.name()), named(row, 26));
    auto bar = kit::bar(*sheet, {.at = {MIDDLE, 284}}, kit::Bar::Experience, {WIDTH, 26});
    bool isFull = !after || isFullyGrown(*after), rises = after && after->level() > row.level();
    bar->setPercent(isFull ? 100 : 100 * static_cast<float>(raised.exp()) / static_cast<float>(after->up_exp()));
    kit::label(*bar, {.at = bar->center(), .z = 3},
               rises ? fmt::format("Lv.{} → Lv.{}", row.level(), after->level()) : fmt::format("Lv.{}", row.level()),
               style::LABEL.sized(17));
    showJewelAttributes(*sheet, {.at = {X, 262}, .width = WIDTH, .rowHeight = 34}, jewel, &raised);
    kit::button(*sheet, {.at = {MIDDLE, 70}}, text(TEXT_LEVEL_UP), kit::ButtonKind::Yellow, [this] {
        model.upLevelJewelReq(jewel_, {chosen_.begin(), chosen_.end()});
    })->setEnabled(!chosen_.empty() && experienceRoom(jewel) > 0);
}

// --- the next grade

SpiritJewelUpGradePanel::SpiritJewelUpGradePanel(SpiritModel& model, int64_t jewel)
    : JewelPanel(model, jewel, TEXT_JEWEL_GRADE_UP, {660, 532})
{}

/// The jewel now and in its next grade, and the price. Only a fully grown jewel can get the next grade, in which it can
/// grow again. So the panel closes after the upgrade.
void SpiritJewelUpGradePanel::show(const Jewel& jewel, const table::ElementJewel& row)
{
    auto raised = jewel;
    raised.set_entry(row.next_entry());
    auto next = isFullyGrown(row) ? rowOf(raised) : nullptr;
    if (!next)
        return close();
    auto showJewel = [&](const table::ElementJewel& row, float x, float width) {
        jewelHolder(*sheet, {x, 400}, width, row.entry());
        kit::label(*sheet, {.at = {x, 312}}, text(row.name()), named(row, 24));
    };
    showJewel(row, 176, 112);
    showJewel(*next, 484, 136);
    sheet->add<vz::Sprite>({.at = {330, 400}, .scale = 1.2f}, "ui/arrow");
    showJewelAttributes(*sheet, {.at = {52, 286}, .width = 556, .rowHeight = 34}, jewel, &raised);
    showPrice(*sheet, {330, 130}, row.up_need(), 70);
    payButton(*sheet, {330, 56}, text(TEXT_JEWEL_GRADE_UP), row.up_need(), [this] { model.upGradeJewelReq(jewel_); });
}

}
