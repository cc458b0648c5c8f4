/*
 * Holds what the spirit windows share: the base panel, rows of values, and the display and check
 * of prices. A price is passed around as text and parsed by itemsOf wherever it is needed. canPay
 * and pay both rely on firstLacking, so a button's colour and the effect of a tap follow the same
 * rule.
 */
#include "app/views/spirit/SpiritPanel.h"
#include "app/models/RoleBase.h"
#include "app/views/common/GainResourcePanel.h"
#include "app/views/common/Item.h"
#include "app/views/common/kit.h"

namespace spirit {

using vz::Size;
using vz::Vec2;

namespace {

constexpr vz::Color CAPTION{0xb9c8ff}, GAIN{0x8be07a};

// The first item of which the player has too few, with the full amount needed rather than the
// difference. Empty if he can pay, which includes a price without items.
std::optional<msg::ClientPrizeEntry> firstLacking(std::string_view price)
{
    for (auto& each : itemsOf(price))
        if (app.role().getItemNum(each.refer()) < each.amount())
            return each;
    return {};
}

}

Prizes itemsOf(std::string_view price)
{
    return prizesOf(Setting(price)); // a price is written like a list of prizes
}

void valueRow(vz::Node& on, Vec2 at, Size size, const std::string& name, const std::string& now,
              const std::string& next)
{
    auto row = kit::field(on, {.at = at, .anchor = {0, 1}}, size);
    float width = size.w, middle = size.h / 2;
    kit::label(*row, {.at = {16, middle}, .anchor = {0, .5f}}, name, style::LABEL.colored(CAPTION));
    // A single value stands at the right in the colour of a gain. With `next`, that colour and
    // place go to the new value, and the present one moves left of the arrow.
    if (next.empty())
        return void(kit::label(*row, {.at = {width - 16, middle}, .anchor = {1, .5f}}, now,
                               style::LABEL.sized(19).colored(GAIN)));
    kit::label(*row, {.at = {width * .56f, middle}, .anchor = {1, .5f}}, now, style::LABEL.sized(19));
    row->add<vz::Sprite>({.at = {width * .65f, middle}, .scale = .38f}, "ui/arrow");
    kit::label(*row, {.at = {width - 16, middle}, .anchor = {1, .5f}}, next, style::LABEL.sized(20).colored(GAIN));
}

float attributeRows(vz::Node& on, const Column& column, const AttributeBonuses& now, const AttributeBonuses* next)
{
    constexpr float GAP = 6;
    Vec2 at = column.at;
    // The rows follow `now`. A kind that `next` doesn't contain leaves `after` empty, so its row
    // shows the present value alone.
    for (auto [kind, value] : now) {
        std::string after;
        if (next && next->contains(kind))
            after = SpiritModel::valueText(kind, next->at(kind));
        // The plus marks a plain bonus; in a comparison with `next` it is left out.
        valueRow(on, at, {column.width, column.rowHeight}, SpiritModel::attributeName(kind),
                 (next ? "" : "+") + SpiritModel::valueText(kind, value), after);
        // Rows hang from their upper edge, so y falls: with a height of 34 and a start at 426, the
        // second row is at 386.
        at.y -= column.rowHeight + GAP;
    }
    return at.y;
}

void showPrice(vz::Node& on, Vec2 at, std::string_view price, float width, float gap)
{
    auto items = itemsOf(price);
    // Moves from the middle of the whole row to the centre of the first icon. Two items at the
    // default sizes stand 62 to the left and 62 to the right.
    at.x -= (width + gap) * static_cast<float>(items.size() - 1) / 2;
    for (auto& each : items) {
        int64_t item = each.refer(), needed = each.amount();
        auto icon = on.add<Item>({.at = at}, Item::Data{.entry = item, .num = 0}, width);
        icon->showNeed(needed);
        icon->onClick = [item, needed](Item&) { vz::make<GainResourcePanel>(item, needed)->open(); };
        at.x += width + gap;
    }
}

bool canPay(std::string_view price)
{
    return !firstLacking(price);
}

void pay(std::string_view price, const std::function<void()>& act)
{
    if (auto lacking = firstLacking(price))
        vz::make<GainResourcePanel>(lacking->refer(), lacking->amount())->open();
    else
        act();
}

vz::Button* payButton(vz::Node& on, Vec2 at, const std::string& title, std::string_view price,
                      std::function<void()> act, float width)
{
    // The price is copied into a string because the tap comes later, when the text behind the view
    // may be gone. pay() then checks again what the player owns at that moment.
    auto button = kit::button(
        on, {.at = at}, title, kit::ButtonKind::Yellow,
        [price = std::string(price), act = std::move(act)] { pay(price, act); }, width);
    // Worked out once, when the button is made; a later change shows only after the button has
    // been built anew.
    button->gray = !canPay(price);
    return button;
}

SpiritPanel::SpiritPanel(SpiritModel& model, std::string title, Size size)
    : LayerDialog(std::move(title), size), model(model)
{}

// The sheet must exist before updateUI, which draws on it. updateUI is called here and not in the
// constructor, where the derived class's version couldn't be reached yet.
void SpiritPanel::build()
{
    LayerDialog::build();
    sheet = bg->add<Node>({.anchor = {0, 0}}, bg->size);
    updateUI();
}

}
