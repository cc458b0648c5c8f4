#include "app/manager/constants/fights.h"
#include "app/manager/screens/collection.h"
#include "app/models/logic/constants.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/SpellTips.h"
#include "table/bonds.pb.h"
#include "table/spells.pb.h"

using vz::Size;

namespace fetter {

namespace {

constexpr Size CELL{305, 160};
constexpr float STRIP = 200, GAP = 10;

/// The list shows one spell of each of these kinds, in this order.
enum SpellSlot : size_t { SPECIAL, ULTIMATE, SKILL, PASSIVE, OF_OTHER_FORM, SLOTS };

using BossSpells = std::array<int64_t, SLOTS>; // 0: the boss has none of this kind

SpellSlot slotOf(const table::SpellInfo& spell)
{
    if (spell.class_() == logic::SPELL_CLASS_SUPER)
        return ULTIMATE;
    return spell.class_() == logic::SPELL_CLASS_SKILL ? SKILL : PASSIVE;
}

BossSpells spellsOf(int64_t hero)
{
    BossSpells spells{};
    if (auto known = app.configUtils->getPokedexNpcByEntry(hero))
        spells[SPECIAL] = known->special_spell();
    auto own = app.configUtils->getHeroSpellInfo(hero);
    if (!own)
        return spells;
    for (int64_t entry : own->spell())
        if (auto spell = entry ? app.configUtils->getSpellInfoByEntry(entry) : nullptr)
            spells[slotOf(*spell)] = entry;
    spells[OF_OTHER_FORM] = own->tran_spell();
    return spells;
}

/// A spell. A tap shows the full description.
class BossSpellCell : public vz::Button
{
public:
    /// `slot` is the spell's position in the list, from 1.
    BossSpellCell(int64_t spell, int slot) : Button({.picture = "", .size = CELL, .zooms = false}), spell_(spell)
    {
        onClick = [spell, slot] { vz::make<NPCSpellTips>(spell, slot)->open(); };
    }
    void build() override
    {
        Button::build();
        auto spell = app.configUtils->getSpellInfoByEntry(spell_);
        if (!spell)
            return;
        kit::row(*face(), {.at = center()}, CELL, kit::Row::Plain);
        auto slot = face()->add<Node>({.at = {52, CELL.h - 52}, .anchor = {.5f, .5f}, .z = 1}, Size{78, 78});
        constexpr int64_t QUALITY = 4; // the same frame for all
        kit::framedIcon(*slot, spellPicture(*spell), QUALITY, .86f);
        kit::label(*face(), {.at = {102, CELL.h - 34}, .anchor = {0, .5f}, .z = 1}, text(spell->name()),
                   style::PAPER.sized(21).colored(style::COST))
            ->shrinkTo(CELL.w - 118, 13);
        auto words = face()->add<Node>({.at = {102, 14}, .anchor = {0, 0}, .z = 1}, Size{CELL.w - 116, CELL.h - 68});
        words->clips = true; // a tap shows the whole text
        kit::label(*words, {.at = {0, words->size.h}, .anchor = {0, 1}}, text(spell->basic_des()),
                   style::PAPER.sized(16).wrapped(words->size.w));
    }

private:
    int64_t spell_;
};

}

/// The page of a boss, whose figure stands on its name.
class BossDetailView : public BaseView
{
public:
    explicit BossDetailView(int64_t hero = 0) : hero_(hero) {}
    void build() override;

private:
    void showFigure();
    void showSpells();
    void addNextSpell(const BossSpells& spells, vz::Node& list, float left);

    int64_t hero_;
    size_t next_ = 0; // index of the next spell to add
};

static const vz::RegisterScreen<BossDetailView> registration{BOSS_DETAIL_VIEW};

void BossDetailView::build()
{
    showBg("ui/bg_summon");
    auto ring = add<vz::Sprite>({.at = {size.w / 2, size.h / 2 + 60}}, "ui/fx_ring_magic_blue");
    ring->size = {460, 460};
    ring->run(vz::forever(vz::rotateBy(360, 40)));
    showFigure();
    showSpells();
    auto header = attach(vz::make<PublicPanel>(PublicPanel::Options{.hideBg = true}));
    header->setBackAction(false); // the header needn't slide out: it disappears together with the screen
}

void BossDetailView::showFigure()
{
    auto boss = app.configUtils->getHeroInfoByEntry(hero_);
    if (!boss)
        return;
    auto figure = add<Role>({.at = {size.w / 2, 268}, .z = 1}, boss->image_id(), 1.55f);
    figure->touchable = false;
    figure->playAction("fidle"); // stands ready to fight
    auto plate = add<vz::NinePatch>({.at = {size.w / 2, 234}, .z = 2}, "ui/name", Size{330, 50});
    kit::label(*plate, {.at = plate->center()}, text(boss->name()),
               style::TITLE.sized(26).colored(style::quality(static_cast<int>(boss->quality()))));
    if (boss->class_() == BOSS_CLASS)
        kit::tag(*plate, {.at = {plate->size.w - 8, plate->size.h}}, "BOSS");
}

/// Shows the boss's spells in a strip at the lower edge. One spell is added in each frame, so that no frame takes long;
/// the list appears when it is complete.
void BossDetailView::showSpells()
{
    constexpr int64_t TEXT_SPELLS = 4003;
    auto spells = spellsOf(hero_);
    auto count = static_cast<float>(std::ranges::count_if(spells, [](int64_t spell) { return spell > 0; }));
    if (count == 0)
        return;
    auto strip = kit::field(*this, {.at = {size.w / 2, STRIP / 2}, .z = 1}, {size.w, STRIP}, .85f);
    strip->cascades = false; // its content isn't transparent
    float whole = count * (CELL.w + GAP) - GAP, left = std::max(0.f, (size.w - whole) / 2); // few are centred
    kit::title(*strip, {.at = {left + 100, STRIP}, .scale = .7f}, text(TEXT_SPELLS));
    auto view = strip->add<vz::ScrollView>({.anchor = {0, 0}}, Size{size.w, STRIP}, vz::ScrollView::Way::Sideways);
    view->setContentSize({std::max(size.w, whole), STRIP});
    view->content()->visible = false;
    everyFrame([this, spells, view, left](float) {
        if (next_ < spells.size())
            return addNextSpell(spells, *view->content(), left);
        view->content()->visible = true;
        everyFrame({}); // ends these calls
    });
}

void BossDetailView::addNextSpell(const BossSpells& spells, vz::Node& list, float left)
{
    int64_t spell = spells[next_++];
    if (!spell) // the boss has none of this kind
        return;
    auto before = static_cast<float>(list.children().size());
    auto slot = static_cast<int>(next_); // from 1
    list.add<BossSpellCell>({.at = {left + before * (CELL.w + GAP), 12}, .anchor = {0, 0}}, spell, slot);
}

}
