#include "app/rules/spirit.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/spirit.pb.h"

namespace {

/// Reads pairs of numbers from a column such as "3,5;4,10". Parts of another form are left out.
std::vector<std::pair<int64_t, int64_t>> pairsOf(std::string_view column)
{
    std::vector<std::pair<int64_t, int64_t>> pairs;
    for (auto& part : Setting(column).parts(';')) {
        auto numbers = Setting(part).parts(',');
        bool isPair = numbers.size() == 2 && !numbers[0].empty();
        if (isPair)
            pairs.emplace_back(std::atoll(numbers[0].c_str()), std::atoll(numbers[1].c_str()));
    }
    return pairs;
}

template<class Row>
AttributeBonuses bonusesIn(const Row* row)
{
    AttributeBonuses bonuses;
    if (row)
        addBonuses(bonuses, row->attr_kind(), row->attr_value());
    return bonuses;
}

/// Adds the prizes from a column such as "20,2301,100;20,200132,8": category, entry, amount.
void add(Prizes& refund, std::string_view column)
{
    for (auto& prize : prizesOf(Setting(column)))
        if (prize.refer() && prize.amount() > 0)
            refund.push_back(prize);
}

}

std::vector<int64_t> slotsOf(const table::ElementSprite& spirit)
{
    std::vector<int64_t> slots(static_cast<size_t>(std::max<int64_t>(0, spirit.hole_num())));
    for (auto [slot, grade] : pairsOf(spirit.hole_limit()))
        if (slot > spirit.hole_open_num() && slot <= spirit.hole_num())
            slots[static_cast<size_t>(slot - 1)] = grade;
    return slots;
}

std::vector<SpiritTalent> talentsOf(const table::ElementSprite& spirit)
{
    std::vector<SpiritTalent> talents;
    for (auto [entry, grade] : pairsOf(spirit.extra_skill_info()))
        if (auto talent = tables().getSpiritTalentByEntry(entry))
            talents.push_back({talent, grade});
    return talents;
}

AttributeBonuses bonusesOf(const msg::ElementSpriteRecord& spirit)
{
    auto row = tables().getSpiritInfoById(spirit.entry());
    return bonusesIn(row ? tables().getSpiritLevelInfo(row->kind(), row->quality(), spirit.level()) : nullptr);
}

AttributeBonuses bonusesOf(const msg::ElementJewelRecord& jewel)
{
    return bonusesIn(tables().getSpiritJewelInfoByEntry(jewel.entry()));
}

AttributeBonuses bookBonuses(int64_t level)
{
    return bonusesIn(tables().getSpiritBookInfoByLevel(level));
}

int64_t bookLevel(int64_t totalGrade)
{
    int64_t level = 0, place = 0;
    for (auto& row : tables().getSpiritBookInfos()) {
        place++;
        if (row.sprite_total_grade() <= totalGrade)
            level = place;
    }
    return level;
}

Prizes refundFor(const msg::ElementSpriteRecord& spirit)
{
    Prizes refund;
    auto row = tables().getSpiritInfoById(spirit.entry());
    if (!row)
        return refund;
    add(refund, row->destroy_grade_part());
    if (auto level = tables().getSpiritLevelInfo(row->kind(), row->quality(), spirit.level()))
        add(refund, level->destroy_level_part());
    return refund;
}

Prizes refundFor(const msg::ElementJewelRecord& jewel)
{
    Prizes refund;
    if (auto row = tables().getSpiritJewelInfoByEntry(jewel.entry()))
        add(refund, row->destroy());
    return refund;
}

// --- jewels

int64_t experienceFrom(const msg::ElementJewelRecord& jewel)
{
    auto row = tables().getSpiritJewelInfoByEntry(jewel.entry()); // each level has a row of its own
    return row ? row->base_exp() + jewel.exp() : 0;
}

int64_t experienceRoom(const msg::ElementJewelRecord& jewel)
{
    // The last level of a grade has no `up_exp`.
    int64_t room = -jewel.exp();
    for (auto row = tables().getSpiritJewelInfoByEntry(jewel.entry()); row && row->up_exp() > 0;
         row = tables().getSpiritJewelInfoByEntry(row->next_entry()))
        room += row->up_exp();
    return std::max<int64_t>(0, room);
}

void addExperience(msg::ElementJewelRecord& jewel, int64_t experience)
{
    jewel.set_exp(jewel.exp() + experience);
    for (;;) {
        auto row = tables().getSpiritJewelInfoByEntry(jewel.entry());
        if (!row || row->up_exp() <= 0 || !row->next_entry() || jewel.exp() < row->up_exp())
            return;
        jewel.set_exp(jewel.exp() - row->up_exp());
        jewel.set_entry(row->next_entry()); // each level has its own entry
    }
}
