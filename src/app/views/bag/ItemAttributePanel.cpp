/*
 * Builds the details of one bag record and the buttons for what can be done with it. show()
 * empties content_, draws the head and then takes one of three ways: artifact, rune or ordinary
 * item. Texts run from the top downwards, each showText call returning the height for the next,
 * while price and buttons have fixed places at the bottom. An ordinary item's buttons open other
 * screens; a rune's button sends a query, and the event that answers it opens the confirmation.
 */
#include "app/views/bag/ItemAttributePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/common.h"
#include "app/models/RoleModel.h"
#include "app/models/bag/recipes.h"
#include "app/models/heroes/gains.h"
#include "app/rules/practice.h"
#include "app/views/bag/SellOrUseConfirmDialog.h"
#include "app/views/bag/screens.h"
#include "app/views/common/Item.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "vz/Text.h"
#include "vz/at.h"
#include "vz/zip.h"

namespace bag {

namespace {

enum Text : int64_t {
    TEXT_OWNED = 2751,
    TEXT_CONTENTS = 2752,
    TEXT_CHOICES = 2753,
    TEXT_WORN = 2754,
    TEXT_LOOSE = 2755,
    TEXT_VALUE = 2756,
    TEXT_REFINED = 2757,
    TEXT_MORE = 2759,
    TEXT_LEVEL_NEEDED = 2760,
};

constexpr float MARGIN = 22;

struct Action
{
    int64_t title;
    std::function<void()> run;
};

/// An action that opens a dialog for an item.
Action opening(const vz::Screen<BagItemRef>& dialog, const BagItemRef& item, int64_t title)
{
    // Dialog and item are copied into the function, since it runs at a later tap, when the
    // references passed here may no longer be valid.
    return {title, [item, dialog] { app.scene->openPanel(dialog, item); }};
}

/// What can be done with an item, depending on its class: use it, take it apart, or compose something of it. Empty if
/// nothing can be done.
std::optional<Action> mainAction(const BagRecord& record)
{
    // The record must have its info. Only showItem leads here, so artifacts and runes don't reach
    // this point.
    auto& item = *record.info;
    BagItemRef ref{record.entry, record.num};
    // This item is recognized by its entry before its class is looked at, so its class has no say
    // in the action.
    if (record.entry == ITEM_GOLD_DIAMOND_ENTRY)
        return Action{WORD_EXCHANGE, [] { app.scene->openPanel(GOLD_DIAMOND_EXCHANGE_DIALOG); }};
    int64_t kind = item.class_();
    if (kind == ITEM_CLASS_PARCEL || kind == ITEM_CLASS_SUPPLY)
        return opening(USE_DIALOG, ref, WORD_USE);
    if (kind == ITEM_CLASS_CHOICE)
        return opening(BOX_USE_DIALOG, ref, WORD_USE);
    bool isSoulStone = kind == GHOST_ITEM;
    if (isSoulStone || kind == STAR_ITEM) {
        ref.isMagic = isSoulStone; // the dialog's mark for soul stones, which yield something else
        // Arguments such as 7 and 3 count as a yield; a lone 7, or 0 and 3, don't, and then the
        // item gets no main action. The test is the same for soul stones and other items.
        bool hasYield = item.arg_size() > 1 && item.arg(0) > 0;
        if (!hasYield)
            return {};
        return opening(DISINTEGRATE_DIALOG, ref, WORD_TAKE_APART);
    }
    // A recipe whose target is 0 means that nothing can be composed of this item.
    bool isPartOfSomething = recipeFor(record.entry).target != 0;
    if (!isPartOfSomething)
        return {};
    bool isGem = kind == ITEM_CLASS_RUNES; // in spite of the name: runes themselves are of another class
    bool isDragonCrystal = kind == ITEM_CLASS_DRAGON_CRYSTAL;
    // Gems and dragon crystals have a dialog of their own, which composes them without a further question.
    return opening(isGem || isDragonCrystal ? COMPOSE_DIALOG : COMPOUND_DIALOG, ref, WORD_COMPOSE);
}

/// The content of a box: the first prize of each choice, or everything in a parcel.
Prizes contentsOf(const table::ItemInfo& item)
{
    if (item.arg().empty())
        return {};
    if (item.class_() == ITEM_CLASS_PARCEL)
        return app.roleModel->getItemsByDropId(item.arg(0));
    // Items of other classes leave this list empty, which makes showContents draw nothing. Choices
    // without a prize are left out, unlike in the dialog that opens such boxes: these icons are
    // only looked at, so their places needn't match the server's numbering.
    Prizes choices;
    if (item.class_() == ITEM_CLASS_CHOICE)
        for (auto& choice : app.configUtils->getDropSelectInfoByRefer(item.arg(0)))
            if (auto prizes = app.roleModel->getItemsByDropId(choice.drop_id()); !prizes.empty())
                choices.push_back(prizes.front());
    return choices;
}

}

void ItemAttributePanel::build()
{
    kit::card(*this, {.at = center()}, size);
    // Everything that changes with the record goes into this node, above the card. Thus hide() can
    // remove all of it at once and the card stays.
    content_ = add<vz::Node>({.anchor = {0, 0}, .z = 1}, size);
    // Listening starts here and not in showRune, which runs again for each rune shown and would
    // add another listener every time.
    listen(app.events, QUERY_RUNE_DECOMPOSE_RES, &ItemAttributePanel::askToDecompose);
}

void ItemAttributePanel::show(const BagRecord& record)
{
    // Without this, the new details would be drawn over those of the record shown before.
    hide();
    showHead(record);
    if (record.artifact)
        showArtifact(*record.artifact);
    else if (record.rune)
        showRune(record);
    else
        showItem(record);
}

void ItemAttributePanel::showHead(const BagRecord& record)
{
    constexpr float ICON = 104;
    // The category has to match the record, as both the name and the icon are looked up by entry
    // and category together.
    auto category = record.artifact ? TYPE_ARTIFACT : TYPE_ITEM;
    auto info = displayInfo(record.entry, category);
    auto icon = content_->add<Item>({.at = {MARGIN + ICON / 2, SIZE.h - MARGIN - ICON / 2}},
                                    Item::Data{.entry = record.entry, .category = category}, ICON);
    icon->touchable = false; // a tap would open a dialog with the details that are shown here
    // The texts start at 22 + 104 + 14 = 140, which leaves 322 - 140 - 14 = 168 for the name.
    // Longer names are shrunk to that width.
    float x = MARGIN + ICON + 14;
    kit::label(*content_, {.at = {x, SIZE.h - 48}, .anchor = {0, .5f}}, info.name,
               {.size = 24, .color = style::qualityInk(static_cast<int>(info.quality)), .face = vz::Face::Serif})
        ->shrinkTo(SIZE.w - x - 14);
    auto caption = kit::label(*content_, {.at = {x, SIZE.h - 82}, .anchor = {0, .5f}}, text(TEXT_OWNED),
                              style::PAPER.colored(style::INK_LABEL));
    auto shortAmount = vz::numberSwitch(static_cast<double>(record.num)); // such as 123萬
    kit::label(*content_, {.at = {x + caption->size.w, SIZE.h - 82}, .anchor = {0, .5f}}, shortAmount,
               style::PAPER.sized(21));
}

/// Returns where the next text begins.
float ItemAttributePanel::showText(float y, const std::string& words, vz::Color color)
{
    // The anchor makes y the upper edge of the text, which wraps at 322 - 44 = 278. A text of
    // height 40 that starts at 356 therefore returns 356 - 40 - 8 = 308.
    auto label = kit::label(*content_, {.at = {MARGIN, y}, .anchor = {0, 1}}, words,
                            style::PAPER.colored(color).wrapped(SIZE.w - 2 * MARGIN));
    return y - label->size.h - 8;
}

void ItemAttributePanel::showItem(const BagRecord& record)
{
    auto& item = *record.info;
    float y = showText(SIZE.h - 142, displayInfo(record.entry).description);
    if (auto strength = app.configUtils->getItemAttrInfo(record.entry))
        for (auto [kind, value] : vz::zip(strength->attr_class(), strength->attr_value()))
            if (kind) {
                auto gain = getShowStr({kind, value});
                y = showText(y, fmt::format("{} {}", gain.name, gain.valueText()), style::GAIN);
            }
    // The needed level is only mentioned while the player is below it; reaching it exactly is
    // enough to make the line disappear.
    if (item.required_level() > app.roleModel->getRoleLevel())
        y = showText(y, text(TEXT_LEVEL_NEEDED, {item.required_level()}), style::NOT_ENOUGH);
    showContents(y, item);
    // This is the same test as for the sell button in showActions, so price and button appear
    // together.
    if (item.price() > 0) {
        auto caption = kit::label(*content_, {.at = {MARGIN, 104}, .anchor = {0, .5f}}, text(TEXT_VALUE),
                                  style::PAPER.colored(style::INK_LABEL));
        kit::price(*content_, {.at = {MARGIN + caption->size.w + 10, 104}, .anchor = {0, .5f}},
                   displayInfo(ITEM_GOLD_ENTRY).picture, vz::formatThousands(item.price()), style::PAPER.sized(20));
    }
    showActions(record);
}

void ItemAttributePanel::showContents(float y, const table::ItemInfo& item)
{
    constexpr float ICON = 82, STEP = 92;
    auto contents = contentsOf(item);
    if (contents.empty())
        return;
    y = showText(y, text(item.class_() == ITEM_CLASS_CHOICE ? TEXT_CHOICES : TEXT_CONTENTS), style::INK_LABEL);
    // The anchor is the lower left corner, so the strip's height is subtracted from y to put it
    // below its caption.
    auto strip = content_->add<vz::ScrollView>({.at = {MARGIN, y - ICON - 4}, .anchor = {0, 0}},
                                               vz::Size{SIZE.w - 2 * MARGIN, ICON + 4}, vz::ScrollView::Way::Sideways);
    // The content may be wider than the strip, which then scrolls: five prizes need 5 * 92 = 460,
    // while 278 are visible.
    strip->setContentSize({STEP * static_cast<float>(contents.size()), ICON + 4});
    // This is the middle of the first icon. The following ones are at 133 and 225, with a gap of
    // 10 between icons.
    float x = ICON / 2;
    for (auto& prize : contents) {
        strip->content()->add({.at = {x, ICON / 2 + 2}}, itemOf(prize, ICON));
        x += STEP;
    }
}

void ItemAttributePanel::showArtifact(const Artifact& artifact)
{
    auto& record = artifact.record;
    float y = SIZE.h - 142;
    // Materials have neither a level nor a wearer to show, so for them the attributes start right
    // at the top.
    if (!artifact.isMaterial()) {
        auto levels = text(WORD_LV_OF, {record.level()});
        if (record.refine_level())
            levels += "  " + text(TEXT_REFINED, {record.refine_level()});
        y = showText(y, levels);
        auto hero = app.configUtils->getHeroInfoByEntry(record.hero_entry());
        // If no hero is found for hero_entry, the line for an artifact that nobody wears is shown
        // instead of a name.
        y = showText(y, hero ? text(TEXT_WORN, {text(hero->name())}) : text(TEXT_LOOSE), style::INK_LABEL);
    }
    auto& info = *artifact.info;
    for (auto [kind, base, growth] : vz::zip(info.attr_class(), info.attr_base(), info.attr_grow()))
        if (kind) {
            // The value grows linearly with the level: a base of 100 and a growth of 5 give 150 at
            // level 10. Attributes that don't come out above zero are skipped.
            auto gain = getShowStr({kind, base + growth * static_cast<double>(record.level())});
            if (gain.number > 0)
                y = showText(y, fmt::format("{} {}", gain.name, gain.valueText()), style::GAIN);
        }
}

/// Shows the rune's attributes, each with its stars at the right, and the button for taking the rune apart. The answer
/// to its request comes to `askToDecompose`.
void ItemAttributePanel::showRune(const BagRecord& record)
{
    constexpr int NO_EMPTY_STARS = 0;
    constexpr float STAR = 14;
    float y = showText(SIZE.h - 142, displayInfo(record.entry).description);
    auto& rune = *record.rune;
    // The shorter of the two lists ends the loop, so neither kind nor value is read past its end.
    for (int i = 0; i < std::min(rune.attr_class_size(), rune.attr_value_size()); i++) {
        auto gain = getShowStr({rune.attr_class(i), static_cast<double>(rune.attr_value(i))});
        // The stars must be placed before showText moves y on, or they would stand beside the next
        // attribute.
        kit::stars(*content_, {.at = {SIZE.w - 76, y - 12}}, static_cast<int>(vz::at(rune.star(), i)), NO_EMPTY_STARS,
                   STAR);
        y = showText(y, fmt::format("{} {}", gain.name, gain.valueText()), style::GAIN);
    }
    kit::button(*content_, {.at = {SIZE.w / 2, 50}}, text(WORD_TAKE_APART), kit::ButtonKind::Yellow,
                [id = record.id] { BagModel::QueryRuneDecomposeReq(id); });
}

void ItemAttributePanel::askToDecompose(int64_t rune)
{
    constexpr int64_t AMOUNT = 1; // each rune is a record of its own
    auto& runes = app.roleModel->getRunes();
    // The rune is looked up afresh, because the answer comes some time after the tap and the rune
    // may be gone by then. In that case, or if its info is missing, no question appears.
    auto owned = runes.find(rune);
    if (owned == runes.end())
        return;
    auto info = runeInfo(owned->second.item_entry());
    if (!info)
        return;
    vz::make<SellOrUseConfirmDialog>(
        SellOrUseConfirmDialog::Options{
            .title = WORD_TAKE_APART,
            .item = {{.entry = info->item(), .amount = AMOUNT, .category = TYPE_ITEM}},
            .getData = {{ITEM_STAR_STONE_ENTRY, info->star_stone()}},
            .okFun = [rune, item = info->item()] { BagModel::RuneDecomposeReq(rune, item, AMOUNT); }})
        ->open();
}

void ItemAttributePanel::showActions(const BagRecord& record)
{
    static constexpr int64_t ANY_AMOUNT = 0;
    // The order matters twice: if there are more than two actions, the first ones are dropped, and
    // the last one is highlighted if it is the main action. An item that can be found, sold and
    // used thus keeps the buttons for selling and using.
    std::vector<Action> actions;
    auto main = mainAction(record);
    bool canBeFoundSomewhere = !Setting(record.info->access()).pairs().empty();
    if (canBeFoundSomewhere)
        actions.push_back(
            {TEXT_MORE, [entry = record.entry] { app.scene->openPanel(GAIN_RESOURCE_PANEL, entry, ANY_AMOUNT); }});
    if (record.info->price() > 0)
        actions.push_back(
            {WORD_SELL, [ref = BagItemRef{record.entry, record.num}] { app.scene->openPanel(SELL_DIALOG, ref); }});
    if (main)
        actions.push_back(*main);
    if (actions.size() > 2)
        actions.erase(actions.begin(), actions.end() - 2);
    // The buttons are centered as a group, with a step of (322 - 16) / 2 = 153. A single one
    // stands at 161, two stand at 84.5 and 237.5.
    float step = (SIZE.w - 16) / 2, x = SIZE.w / 2 - step / 2 * static_cast<float>(actions.size() - 1);
    for (size_t i = 0; i < actions.size(); i++, x += step) {
        bool isMain = main && i + 1 == actions.size();
        kit::button(*content_, {.at = {x, 50}}, text(actions[i].title),
                    isMain ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue, actions[i].run, step - 6);
    }
}

}
