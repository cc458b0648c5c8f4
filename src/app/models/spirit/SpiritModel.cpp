/*
 * Sends the player's requests about spirits and their jewels, answers the screens' questions about
 * them, and keeps the state of the spirit book. Spirits and jewels are read from `app.roleModel`
 * and their static data from `app.configUtils`, so the lists and sums are worked out anew on each
 * call. The replies handled here are the two for the book: a query's reply replaces `book_`, and
 * an award's reply adds to it. An upgrade has to call `prepareNotice` before its request goes out,
 * because that copies the heroes as they were.
 */
#include "app/models/spirit/SpiritModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/gained.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/gains.h"
#include "app/rules/attributes.h"
#include "table/growth.pb.h"
#include "table/spirit.pb.h"
#include "vz/Text.h"

namespace {

// A jewel without a table row gets the shared default row, so callers can read fields without a
// null check. That row is static, so the returned reference stays valid.
const table::ElementJewel& rowOf(const msg::ElementJewelRecord& jewel)
{
    auto row = app.configUtils->getSpiritJewelInfoByEntry(jewel.entry());
    return row ? *row : table::ElementJewel::default_instance();
}

// A `sprite_id` of 0 means that no spirit wears the jewel. The pointers refer to the elements that
// `getElementJewels` hands out, not to copies.
std::vector<const msg::ElementJewelRecord*> unequippedJewels()
{
    std::vector<const msg::ElementJewelRecord*> jewels;
    for (auto& [id, jewel] : app.roleModel->getElementJewels())
        if (!jewel.sprite_id())
            jewels.push_back(&jewel);
    return jewels;
}

}

SpiritModel::SpiritModel()
{
    onMessage(&SpiritModel::onElementBookQueryRes);
    onMessage(&SpiritModel::onElementBookAwardRes);
}

// --- requests

template<class Request>
void SpiritModel::sendForHero(int64_t hero, int64_t spirit)
{
    ask<Request>([&](auto& request) {
        request.set_hero_entry(hero);
        request.set_sprite_id(spirit);
    });
}

/// Called before the request for an upgrade, so that a notice can show what kind of upgrade it was (an AttrStyleTYPE),
/// and what the hero on the screen has gained. The notice also reads `hero_entry` and `sprite_id`.
void SpiritModel::prepareNotice(int upgradeKind)
{
    attrStyleType = upgradeKind;
    app.roleModel->setOldHeroList(); // copies all heroes as they are now
}

void SpiritModel::equipSpiritReq(int64_t hero, int64_t spirit)
{
    sendForHero<msg::ElementSpriteEquipReq>(hero, spirit);
}

void SpiritModel::removeSpiritReq(int64_t hero, int64_t spirit)
{
    sendForHero<msg::ElementSpriteRemoveReq>(hero, spirit);
}

void SpiritModel::upgradeLevelSpiritReq(int64_t hero, int64_t spirit)
{
    prepareNotice(AttrStyleTYPE::SPIRIT_LV_UP);
    hero_entry = hero;
    sprite_id = spirit;
    sendForHero<msg::ElementSpriteUpLevelReq>(hero, spirit);
}

void SpiritModel::upgradeGradeSpiritReq(int64_t hero, int64_t spirit)
{
    prepareNotice(AttrStyleTYPE::SPIRIT_UPGRADE);
    hero_entry = hero;
    sprite_id = spirit;
    sendForHero<msg::ElementSpriteUpGradeReq>(hero, spirit);
}

void SpiritModel::equipJewelReq(int64_t hero, int64_t jewel, int64_t slot)
{
    prepareNotice(AttrStyleTYPE::SPIRIT_JEWEL_EQUIP);
    hero_entry = hero;
    ask<msg::ElementJewelEquipReq>([&](auto& request) {
        request.set_hero_entry(hero);
        request.set_jewel_id(jewel);
        request.set_pos(slot);
    });
}

void SpiritModel::removeJewelReq(int64_t hero, int64_t jewel, int64_t slot)
{
    // Prepares no notice, unlike equipping: `attrStyleType` and the copied heroes stay as the last
    // call of `prepareNotice` left them.
    ask<msg::ElementJewelRemoveReq>([&](auto& request) {
        request.set_hero_entry(hero);
        request.set_jewel_id(jewel);
        request.set_pos(slot);
    });
}

void SpiritModel::upLevelJewelReq(int64_t jewel, const std::vector<int64_t>& materials)
{
    prepareNotice(AttrStyleTYPE::SPIRIT_JEWEL_LV_UP);
    ask<msg::ElementJewelUpLevelReq>([&](auto& request) {
        request.set_jewel_id(jewel);
        request.mutable_ids()->Add(materials.begin(), materials.end());
    });
}

void SpiritModel::upGradeJewelReq(int64_t jewel)
{
    prepareNotice(AttrStyleTYPE::SPIRIT_JEWEL_UPGRADE);
    ask(&msg::ElementJewelUpGradeReq::set_jewel_id, jewel);
}

// --- spirits

const SpiritModel::Sprite* SpiritModel::getHeroElementSprite(int64_t hero)
{
    auto worn = app.roleModel->getHeroElementSprites(hero);
    return worn.empty() ? nullptr : worn.front();
}

// Each usable pair holds a quality and its highest grade: with a pair of 4 and 12, quality 4 gives
// 12. Pairs of another length are skipped, and a quality that isn't listed gives 0.
int64_t SpiritModel::getElementMaxGrade(int64_t quality)
{
    for (auto& pair : app.configUtils->getVariable("ELEMENT_LIMIT").pairs())
        if (pair.size() == 2 && static_cast<int64_t>(pair[0]) == quality)
            return static_cast<int64_t>(pair[1]);
    return 0;
}

std::vector<const SpiritModel::Sprite*> SpiritModel::getSortElementSprites()
{
    std::vector<const Sprite*> spare;
    for (auto& [id, spirit] : app.roleModel->getElementSprites())
        if (!spirit.hero_entry())
            spare.push_back(&spirit);
    // Strongest first. The id settles ties, so that the order is the same on each call: abilities
    // 500, 500 and 300 with ids 7, 9 and 12 come out as 9, 7, 12.
    std::ranges::sort(spare, std::greater(), [](const Sprite* spirit) {
        return std::pair(app.roleModel->getSpriteAbility(*spirit), spirit->id());
    });
    return spare;
}

/// The slots for jewels that a spirit has, with the jewels in them.
std::vector<SpiritModel::Slot> SpiritModel::parseSpriteJewelsData(const Sprite& spirit)
{
    std::vector<Slot> slots;
    auto row = app.configUtils->getSpiritInfoById(spirit.entry());
    if (!row)
        return slots;
    auto jewels = app.roleModel->getSpriteElementJewels(spirit.id());
    for (int64_t gradeThatOpensIt : slotsOf(*row)) {
        // Slots count from 1, as do the keys of `jewels`. The number comes from the size before
        // the push, so the first slot gets 0 + 1.
        auto index = static_cast<int64_t>(slots.size() + 1);
        auto jewel = jewels.find(index);
        // A slot is listed whatever the spirit's grade is, and an empty one has a null
        // `jewelData`. The caller has to check both.
        slots.push_back({.index = index,
                         .openGrade = gradeThatOpensIt,
                         .jewelData = jewel == jewels.end() ? nullptr : jewel->second});
    }
    return slots;
}

std::vector<SpiritTalent> SpiritModel::getElementSpriteTalent(int64_t hero)
{
    auto spirit = getHeroElementSprite(hero);
    auto row = spirit ? app.configUtils->getSpiritInfoById(spirit->entry()) : nullptr;
    return row ? talentsOf(*row) : std::vector<SpiritTalent>();
}

// Keeps the talents that need more than `before` and at most `now`. From 10 to 20, talents that
// need 10, 15, 20 and 25 leave those for 15 and 20.
std::vector<SpiritTalent> SpiritModel::getNewActivedTalent(int64_t hero, int64_t before, int64_t now)
{
    auto talents = getElementSpriteTalent(hero);
    std::erase_if(talents, [&](auto& each) { return each.needJewelGrade <= before || each.needJewelGrade > now; });
    return talents;
}

// --- jewels

AttributeBonuses SpiritModel::getAllJewelsAttr(int64_t spirit)
{
    AttributeBonuses sum;
    for (auto& [slot, jewel] : app.roleModel->getSpriteElementJewels(spirit))
        for (auto [kind, value] : bonusesOf(*jewel))
            sum[kind] += value;
    return sum;
}

int64_t SpiritModel::getAllJewelsGrade(int64_t spirit)
{
    int64_t sum = 0;
    for (auto& [slot, jewel] : app.roleModel->getSpriteElementJewels(spirit))
        sum += rowOf(*jewel).grade();
    return sum;
}

/// The highest level that the jewel can reach in its grade.
int64_t SpiritModel::getJewelMaxLevel(const table::ElementJewel& row)
{
    int64_t level = row.level();
    // Follows the chain of next entries until it ends or the grade changes. Levels 1, 2 and 3 of
    // grade 2, followed by level 1 of grade 3, give 3. As the level must rise with each step, a
    // chain that leads back to itself ends the loop too.
    for (auto next = app.configUtils->getSpiritJewelInfoByEntry(row.next_entry());
         next && next->grade() == row.grade() && next->level() > level;
         next = app.configUtils->getSpiritJewelInfoByEntry(next->next_entry()))
        level = next->level();
    return level;
}

static std::set<int64_t> kindsOn(int64_t spirit)
{
    std::set<int64_t> kinds;
    for (auto& [slot, jewel] : app.roleModel->getSpriteElementJewels(spirit))
        kinds.insert(rowOf(*jewel).kind());
    return kinds;
}

/// A spirit wears one jewel of a kind.
static bool canJoin(const table::ElementJewel& row, const std::set<int64_t>& worn)
{
    return row.put() && !worn.contains(row.kind());
}

// The kinds come from all jewels on the spirit, so one that it already wears can't be added again.
bool SpiritModel::getCanAddJewel(const Jewel& jewel, int64_t spirit)
{
    return canJoin(rowOf(jewel), kindsOn(spirit));
}

// An equal grade is still allowed: with a highest grade of 3, a jewel of grade 3 passes and one of
// grade 4 doesn't.
bool SpiritModel::getCanSwallowJewel(const Jewel& jewel, int64_t highestGrade)
{
    return rowOf(jewel).grade() <= highestGrade;
}

std::vector<const SpiritModel::Jewel*> SpiritModel::jewelsToAdd(int64_t spirit)
{
    auto jewels = unequippedJewels();
    // In descending order true comes before false, so jewels that can join lead and the others
    // follow instead of being dropped. The capture works out the worn kinds once, not for each
    // comparison.
    std::ranges::sort(jewels, std::greater(), [worn = kindsOn(spirit)](const Jewel* jewel) {
        auto& row = rowOf(*jewel);
        return std::tuple(canJoin(row, worn), row.suggest_ability(), row.quality(), row.grade(), row.level(),
                          row.entry(), jewel->id());
    });
    return jewels;
}

std::vector<const SpiritModel::Jewel*> SpiritModel::jewelsToSwallow(const Jewel& eater)
{
    auto jewels = unequippedJewels();
    // The eater may itself be unequipped, and it can't be its own material.
    std::erase_if(jewels, [&](auto jewel) { return jewel->id() == eater.id(); });
    // Ascending, so the least valuable come first and those of too high a grade last. For an eater
    // of grade 3, jewels of quality 1 and grade 4, quality 2 and grade 3, and quality 1 and grade
    // 2 come out in exactly the reverse order.
    std::ranges::sort(jewels, std::less(), [highest = rowOf(eater).grade()](const Jewel* jewel) {
        auto& row = rowOf(*jewel);
        bool isTooGood = !getCanSwallowJewel(*jewel, highest);
        return std::tuple(isTooGood, row.quality(), row.grade(), row.level(), row.entry(), jewel->id());
    });
    return jewels;
}

// --- the book

void SpiritModel::onElementBookQueryRes(const msg::ElementBookQueryRes& reply)
{
    book_ = reply;
    // Has to be set before the event: a listener that asks `isCanRewardElementBook` would
    // otherwise get false.
    isBookKnown_ = true;
    events.dispatch(UPDATE_SPRITE_BOOK_PANEL_EVENT);
}

void SpiritModel::onElementBookAwardRes(const msg::ElementBookAwardRes& reply)
{
    // Recorded here so that `isAward` is true without another query, and before the events so that
    // their listeners already see it. A second record for the same book would change nothing, as
    // `isAward` looks for any match.
    auto& record = *book_.add_award_records();
    record.set_book_id(reply.book_id());
    record.set_award(true);
    events.dispatch(UPDATE_SPRITE_BOOK_REWARD_EVENT);
    events.dispatch(SHOW_ELEMENT_SPRITE_REWARDS, withoutEmpty(prizesOf(reply)));
}

int64_t SpiritModel::getElementBookNowGrade(int64_t kind, int64_t quality) const
{
    for (auto& record : book_.records())
        if (record.kind() == kind && record.quality() == quality)
            return record.total_grade();
    return 0;
}

bool SpiritModel::isAward(int64_t book) const
{
    return std::ranges::any_of(book_.award_records(),
                               [book](auto& record) { return record.book_id() == book && record.award(); });
}

bool SpiritModel::isCanRewardElementBook() const
{
    // Until the book is known, `book_` has no award records, and a row that needs a total grade of
    // 0 would wrongly count as claimable. Afterwards, with a total of 30, an unclaimed row that
    // needs 30 counts, and one that needs 31 doesn't.
    return isBookKnown_ && std::ranges::any_of(app.configUtils->getSpiritBookInfos(), [this](auto& row) {
               return row.sprite_total_grade() <= book_.total_grade() && !isAward(row.entry());
           });
}

// --- texts

std::string SpiritModel::attributeName(int64_t bonusClass)
{
    auto attribute = app.configUtils->getAttributeInfoById(attributeOfClass(bonusClass));
    return attribute ? text(attribute->total_lang()) : "";
}

std::string SpiritModel::valueText(int64_t bonusClass, double value)
{
    // Three scales end up as text: 1250 hundredths of a percent become 12.5%, a fraction of 0.125
    // becomes 12.5% too, and a plain 99.2 is rounded up to 100. The class is checked first, so its
    // scale wins over the attribute's.
    if (isInHundredthsOfPercent(bonusClass))
        return fmt::format("{:.1f}%", value / 100);
    auto attribute = app.configUtils->getAttributeInfoById(attributeOfClass(bonusClass));
    if (attribute && isFraction(*attribute))
        return fmt::format("{:.1f}%", value * 100);
    return vz::numberText(std::ceil(value));
}
