/*
 * Builds a small box that lists the buffs of a run, one line each with name and percentage, and
 * closes on a tap outside it. The constructor drops the entries that can't be shown, build() sizes
 * the box by what is left, and open() moves the box and attaches the dialog to the scene's pop
 * layer. The static lookups share one table of kinds with the other dungeon views.
 */
#include "app/views/dungeon/BuffTipsDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/views/common/ItemInfoDialog.h"
#include "app/views/common/MaskLayer.h"
#include "vz/Stage.h"

namespace dungeon {

namespace {

constexpr float WIDTH = 178, LINE = 34, LOWEST = 30;

constexpr int64_t TEXT_NONE = 48273;

struct Kind
{
    int64_t name;
    const char* picture;
};
// The position in this table is the buff's catalog number, so the order must stay: catalog 2 is
// the entry with ui/spell_crit_light.
constexpr Kind KINDS[] = {{20301, "ui/spell_attackup_fire"},  {204871, "ui/spell_rage_fire"},
                          {20304, "ui/spell_crit_light"},     {20303, "ui/spell_heal_wind"},
                          {204881, "ui/spell_armorup_water"}, {20305, "ui/spell_shield_earth"}};

bool isKnown(int64_t kind)
{
    return kind >= 0 && kind < std::ssize(KINDS);
}

}

std::string BuffTipsDialog::nameOf(int64_t kind)
{
    return isKnown(kind) ? text(KINDS[kind].name) : "";
}

const char* BuffTipsDialog::pictureOf(int64_t kind)
{
    // An unknown kind falls back to the first picture, so the result is never null.
    return KINDS[isKnown(kind) ? kind : 0].picture;
}

std::string BuffTipsDialog::soupPictureOf(int64_t kind)
{
    // The soup pictures are numbered from 1 and the kinds from 0: kind 2 gives ui/dungeon_soup_3.
    return fmt::format("ui/dungeon_soup_{}", isKnown(kind) ? kind + 1 : 1);
}

BuffTipsDialog::BuffTipsDialog(std::vector<msg::ClientDungeonBuff> buffs)
    : Node(vz::Stage::get().size), buffs_(std::move(buffs))
{
    // Filtered here so that build() can give each remaining buff a line. An unset catalog has to
    // be tested by itself, as it could otherwise read as kind 0.
    std::erase_if(buffs_, [](auto& buff) { return !buff.has_catalog() || !isKnown(buff.catalog()); });
}

void BuffTipsDialog::build()
{
    // All such small boxes close at this event, so a tap closes every one that is open.
    listen(app.events, CLOSE_ITEM_INFO_DIALOG_EVENT, [this] { remove(); });
    auto mask = add<MaskLayer>({.at = center()}, vz::Color(0, 0));
    mask->onClick = [this](vz::Vec2 at) {
        if (!box_->covers(at))
            app.events.dispatch(CLOSE_ITEM_INFO_DIALOG_EVENT);
    };

    // An empty list still gets the room of one line, for the text that says so.
    auto lines = static_cast<float>(std::max<size_t>(1, buffs_.size()));
    // Heights count from the bottom edge. Three buffs put the highest line at 30 + 34 * 2 = 98 and
    // make the box 164 high; the first buff is the lowest line.
    float top = LOWEST + LINE * (lines - 1);
    box_ = kit::card(*this, {.at = center(), .anchor = {.5f, 0}, .z = 1}, {WIDTH, top + 66});
    for (size_t i = 0; i < buffs_.size(); i++) {
        float y = LOWEST + LINE * static_cast<float>(i);
        kit::label(*box_, {.at = {WIDTH / 2 - 8, y}, .anchor = {1, .5f}}, nameOf(buffs_[i].catalog()),
                   style::PAPER.sized(20).colored(style::INK_LABEL));
        kit::label(*box_, {.at = {WIDTH / 2 + 4, y}, .anchor = {0, .5f}}, fmt::format("+{}%", buffs_[i].value()),
                   style::PAPER.sized(22).colored(style::GAIN));
    }
    if (buffs_.empty())
        kit::label(*box_, {.at = {WIDTH / 2, LOWEST}}, text(TEXT_NONE), style::PAPER)->shrinkTo(WIDTH - 24, 12);
    kit::label(*box_, {.at = {WIDTH / 2, top + 38}}, text(WORD_BUFFS_NOW), style::PAPER.sized(19));
}

/// Opens below this point, within the screen.
void BuffTipsDialog::open(std::optional<vz::Vec2> at)
{
    constexpr float BELOW = 26, SIDE = 34; // distance from the point, and from the screen's edges
    // The box hangs by the middle of its lower edge, hence the half width at the sides and the
    // full height below the point. Near an edge it is pushed back onto the screen. It is created
    // in build(), which must have run before a point is passed.
    if (at)
        box_->position = {std::clamp(at->x, SIDE + WIDTH / 2, size.w - SIDE - WIDTH / 2),
                          std::clamp(at->y - BELOW - box_->size.h, 0.f, size.h - box_->size.h)};
    app.scene->getLayerPop()->attach(shared_from_this());
}

}
