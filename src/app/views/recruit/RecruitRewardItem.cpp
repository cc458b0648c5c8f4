#include "app/views/recruit/RecruitRewardItem.h"
#include "app/config/texts.h"
#include "app/manager/constants/prizes.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/heads.h"

namespace recruit {

namespace {

enum Text : int64_t { TEXT_NEW = 990040, TEXT_CONVERTED };

}

std::shared_ptr<HeroModel> previewOf(int64_t hero)
{
    msg::HeroRecord record;
    record.set_entry(hero);
    record.set_quality(displayInfo(hero, TYPE_HERO).quality);
    return std::make_shared<HeroModel>(record, HeroModel::Preview);
}

static constexpr int64_t LOWEST = 1, HIGHEST = 6; // the qualities for which there are pictures of cards

RecruitRewardItem::RecruitRewardItem(const msg::ClientPrizeEntry& prize, bool isNew)
    : Node(SIZE), prize_(prize), isNew_(isNew), quality_(std::clamp(displayInfo(prize).quality, LOWEST, HIGHEST))
{
    anchor = {.5f, .5f};
    if (prize.category() == TYPE_HERO)
        hero_ = previewOf(prize.refer());
}

/// Says on a hero's card that the player has this hero already, and gets some of his soul stones instead.
static void showConversion(vz::Node& card, int64_t stones)
{
    float width = card.size.w;
    auto line = kit::field(card, {.at = {width / 2, 66}, .z = 3}, {width - 24, 28}, .85f);
    kit::label(*line, {.at = line->center()}, text(TEXT_CONVERTED, {stones}), style::LABEL.sized(15))
        ->shrinkTo(width - 36, 11);
}

void RecruitRewardItem::build()
{
    bool shines = hero_ || quality_ >= RARE;
    if (shines) {
        auto light = kit::glow(*this, SIZE);
        light->run(vz::forever(seq(vz::fadeTo(.4f, .9f), vz::fadeTo(1, .9f))));
    }
    if (!hero_)
        return showItem();
    add<HeroCard>({.at = center()}, *hero_, SIZE);
    if (isNew_)
        kit::tag(*this, {.at = {-4, SIZE.h - 26}, .anchor = {0, .5f}, .z = 3}, text(TEXT_NEW));
    else if (int64_t stones = hero_->info().convert_num())
        showConversion(*this, stones);
}

void RecruitRewardItem::showItem()
{
    auto info = displayInfo(prize_);
    add<vz::Sprite>({.at = center()}, fmt::format("ui/card_ground_{}", quality_))->size = {SIZE.w - 8, SIZE.h - 8};
    add<vz::Sprite>({.at = {SIZE.w / 2, SIZE.h - 84}}, info.picture)->size = {104, 104};
    add<vz::NinePatch>({.at = center(), .z = 1}, fmt::format("ui/card_hero_{}", quality_), SIZE);
    kit::label(*this, {.at = {SIZE.w - 18, 58}, .anchor = {1, .5f}, .z = 2}, fmt::format("×{}", prize_.amount()),
               style::LABEL.sized(21));
    kit::label(*this, {.at = {SIZE.w / 2, 28}, .z = 2}, info.name,
               style::LABEL.sized(18).colored(style::quality(static_cast<int>(quality_))))
        ->shrinkTo(SIZE.w - 24, 11);
}

}
