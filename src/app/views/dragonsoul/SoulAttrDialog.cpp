#include "app/views/dragonsoul/SoulAttrDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/stripe.h"
#include "table/dragonsoul.pb.h"
#include "vz/Text.h"

namespace dragonsoul {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_FOR_ALL = 996007,
    TEXT_FOR_WHAT = 996067, // the first soul's text; three more follow
    TEXT_SHOW_ALL = 996101,
    TEXT_SHOW_ONE = 996102,
};

constexpr Size WINDOW{620, 430}, PAPER{556, 250}, LINE{264, 40};

}

SoulAttrDialog::SoulAttrDialog(const DragonSoulModel& model, int64_t soul, bool& isSingle)
    : LayerDialog(text(WORD_ATTRIBUTES), WINDOW), model_(model), soul_(soul), isSingle_(isSingle)
{}

void SoulAttrDialog::build()
{
    LayerDialog::build();
    auto paper = kit::card(*bg, {.at = {WINDOW.w / 2, 240}}, PAPER);
    area_ = paper->add<Node>({.anchor = {0, 0}}, PAPER);
    footer_ = kit::label(*bg, {.at = {36, 64}, .anchor = {0, .5f}}, "", style::LABEL.sized(18));
    constexpr float WIDTH = 160;
    switch_ = kit::button(
        *bg, {.at = {500, 64}}, text(TEXT_SHOW_ALL), kit::ButtonKind::Small,
        [this] {
            isSingle_ = !isSingle_;
            showAttributes();
        },
        WIDTH);
    showAttributes();
}

/// What the soul grants, or all four together.
AttributeBonuses SoulAttrDialog::getAttribute() const
{
    constexpr int64_t ALL = 0;
    return DragonSoulModel::bonuses(model_.getDragonSoulInfo(), isSingle_ ? soul_ : ALL);
}

void SoulAttrDialog::showAttributes()
{
    area_->removeChildren();
    int place = 0;
    auto line = [&](const std::string& name, const std::string& value) {
        auto column = static_cast<float>(place % 2), row = static_cast<float>(place / 2);
        auto made = stripe(*area_, {.at = {11 + 270 * column, PAPER.h - 17 - 44 * row}, .anchor = {0, 1}}, LINE);
        kit::label(*made, {.at = {12, LINE.h / 2}, .anchor = {0, .5f}}, name,
                   style::PAPER.sized(19).colored(style::INK_LABEL));
        kit::label(*made, {.at = {LINE.w - 12, LINE.h / 2}, .anchor = {1, .5f}}, value, style::PAPER.sized(19));
        place++;
    };
    for (auto [kind, value] : getAttribute()) {
        auto shown = DragonSoulModel::getShowStr(kind, value);
        line(shown.name + "：", shown.value + shown.unit);
    }
    auto soul = model_.getDragonSoulInfo().find(soul_);
    auto row = soul == model_.getDragonSoulInfo().end()
                   ? nullptr
                   : app.configUtils->getDragonSoulUpgradeInfoByLevel(soul_, soul->second.dragon_soul_level());
    if (isSingle_ && row) // each soul has its own percentage, so there is none for all four
        line(text(WORD_ALL_ATTRIBUTES), vz::numberText(row->all_upgrade_percent() * 100) + "%");
    footer_->setText(text(isSingle_ ? TEXT_FOR_WHAT + soul_ - 1 : TEXT_FOR_ALL));
    switch_->setTitle(text(isSingle_ ? TEXT_SHOW_ALL : TEXT_SHOW_ONE));
}

}
