/*
 * Fills a dialog with two scrolling lists side by side: attribute bonuses by hero vocation on the
 * left, and on the right the tiers, marked by comparing the player's hero count with each
 * requirement. Both are read once while building, so later changes don't show in an open dialog.
 * They measure infoWarpBg for their layout, so the base class's build() and the resizing of the
 * parchment have to come first.
 */
#include "app/views/bonds/FetterAttrDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/gains.h"
#include "table/bonds.pb.h"
#include "vz/Text.h"

namespace fetter {

using vz::Size;

namespace {

enum Text : int64_t { TEXT_TIERS = 4441, TEXT_TIER = 4430, TEXT_REACHED = 48493, TEXT_EVERYBODY = 4433 };

constexpr Size WINDOW{860, 560};
constexpr float LINE = 33, TIER = 76;

}

std::string groupName(int64_t vocation)
{
    // HERO_TYPE_LIST starts with vocation 1, hence the index minus one. The range check keeps 0
    // and unknown numbers out of the list; they get the text for everybody.
    bool isKnown = vocation >= ATTACK_HERO && vocation <= ASSISTANT_HERO;
    return fmt::format("【{}】", text(isKnown ? HERO_TYPE_LIST[vocation - 1] : static_cast<int>(TEXT_EVERYBODY)));
}

vz::Color groupColor(int64_t vocation)
{
    constexpr vz::Color INKS[] = {style::INK, vz::Color(0xb4302a), vz::Color(0x1f68c8), vz::Color(0x8a3fd0),
                                  vz::Color(0x2f8a34)};
    // Clamping keeps the index inside the five inks: -1 takes the first, 7 the last.
    return INKS[std::clamp<int64_t>(vocation, 0, 4)];
}

FetterAttrDialog::FetterAttrDialog() : BaseConfirmDialog({.titleTxt = text(WORD_ATTRIBUTES), .size = WINDOW}) {}

void FetterAttrDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn().setInfoBgSize(); // the parchment takes the buttons' place
    showAttributeBonuses();
    showTiers();
}

void FetterAttrDialog::showAttributeBonuses()
{
    auto& paper = *infoWarpBg;
    Size view{paper.size.w / 2 - 40, paper.size.h - 76};
    kit::label(paper, {.at = {30 + view.w / 2, paper.size.h - 34}}, text(WORD_ATTRIBUTES),
               style::PAPER.sized(21).colored(style::INK_LABEL));
    // The lines are collected before they are placed, because zero bonuses are skipped and the
    // content's height depends on how many remain.
    std::vector<vz::Ptr<Node>> lines;
    for (auto& [vocation, group] : model_.bonuses())
        for (auto [kind, value] : group) {
            if (value == 0)
                continue;
            auto line = vz::make<Node>(Size{view.w, LINE});
            auto title = kit::label(*line, {.at = {8, LINE / 2}, .anchor = {0, .5f}}, groupName(vocation),
                                    style::PAPER.colored(groupColor(vocation)));
            auto bonus = getShowStr({kind, value});
            // The name starts behind the measured width of the group's title, so a longer title
            // pushes it to the right.
            kit::label(*line, {.at = {title->size.w + 12, LINE / 2}, .anchor = {0, .5f}}, bonus.name, style::PAPER);
            kit::label(*line, {.at = {view.w - 14, LINE / 2}, .anchor = {1, .5f}}, bonus.valueText(),
                       style::PAPER.colored(style::GAIN));
            lines.push_back(line);
        }
    auto list = paper.add<vz::ScrollView>({.at = {26, 18}, .anchor = {0, 0}}, view);
    // Positions count from the lower edge, so the first line goes to the top and the rest descend.
    // With a view 400 high, 10 lines need only 330: the height stays 400 and the first line lies
    // at 367, not at the bottom.
    float height = std::max(view.h, LINE * static_cast<float>(lines.size()));
    list->setContentSize({view.w, height});
    for (auto& line : lines) {
        height -= LINE;
        list->content()->add({.at = {0, height}, .anchor = {0, 0}}, line);
    }
}

void FetterAttrDialog::showTiers()
{
    auto& paper = *infoWarpBg;
    Size view{paper.size.w / 2 - 40, paper.size.h - 76};
    float left = paper.size.w / 2 + 14;
    kit::label(paper, {.at = {left + view.w / 2, paper.size.h - 34}}, text(TEXT_TIERS),
               style::PAPER.sized(21).colored(style::INK_LABEL));
    auto list = paper.add<vz::ScrollView>({.at = {left, 18}, .anchor = {0, 0}}, view);
    auto& tiers = model_.getTotalData();
    // As in the other list, the content is at least as high as the view, so that a few tiers start
    // at the top and no tiers leave an empty list.
    float y = std::max(view.h, TIER * static_cast<float>(tiers.size()));
    list->setContentSize({view.w, y});
    int64_t count = app.role().getHeroCount();
    for (auto tier : tiers) {
        y -= TIER;
        // Meeting the number exactly is enough. With 12 heroes, a tier of 10 is gold and marked as
        // reached, while a tier of 20 stays plain and shows "12/20".
        bool isReached = count >= tier->num();
        auto row = kit::row(*list->content(), {.at = {0, y}, .anchor = {0, 0}}, {view.w, TIER - 6},
                            isReached ? kit::Row::Gold : kit::Row::Plain);
        kit::label(*row, {.at = {18, 48}, .anchor = {0, .5f}}, vz::format(text(TEXT_TIER), tier->num()), style::PAPER);
        kit::label(*row, {.at = {18, 22}, .anchor = {0, .5f}}, text(tier->des()),
                   style::PAPER.sized(16).colored(style::INK_LABEL))
            ->shrinkTo(view.w - 110, 11);
        kit::label(*row, {.at = {view.w - 18, 36}, .anchor = {1, .5f}},
                   isReached ? text(TEXT_REACHED) : fmt::format("{}/{}", count, tier->num()),
                   style::PAPER.colored(isReached ? style::GAIN : style::INK));
    }
}

}
