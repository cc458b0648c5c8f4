#include "app/views/battlefield/LegendOfEmpireBuffPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "table/growth.pb.h"
#include "table/spells.pb.h"
#include <numbers>

namespace battlefield {

using vz::Size;

LegendOfEmpireBuffPanel::LegendOfEmpireBuffPanel(Model& model) : Node(Size{176, 240})
{
    anchor = {0, 1};
    listen(model.events, Model::BATTLEFIELD_FRAME_NOTIFY_BUFF, [this, &model](const msg::BattlefieldGetBuffOp& op) {
        if (op.number() == model.getMyNumber())
            showBuff(op);
    });
}

/// What a buff raises, and by how much: speed or an attribute.
static std::string bonusOf(const table::BattleBuff& buff)
{
    constexpr int64_t TEXT_SPEED = 7;
    if (buff.catalog() == Model::speed_buff)
        return fmt::format("{}+{}%", text(TEXT_SPEED), buff.arg(Model::SPEED_PERCENT));
    auto attribute = app.configUtils->getAttributeInfoById(buff.arg(Model::BUFF_ATTRIBUTE));
    if (!attribute) // the buff is of a kind that never lies on the map yet
        return "";
    auto name = text(attribute->total_lang());
    return fmt::format("{}+{}%", name, buff.arg(Model::BUFF_PERCENT));
}

/// Shows a buff with its remaining time. It replaces an earlier one of the same kind.
void LegendOfEmpireBuffPanel::showBuff(const msg::BattlefieldGetBuffOp& op)
{
    constexpr Size ROW{174, 52};
    auto buffs = app.configUtils->getTable<table::BattleBuff>();
    auto buff = std::ranges::find(buffs, op.buff(), [](auto& row) { return row.id(); });
    if (buff == buffs.end())
        return;
    if (auto known = rows_.find(op.buff()); known != rows_.end())
        known->second->remove();

    auto row = add<vz::NinePatch>({.anchor = {0, 1}}, "ui/inset", ROW);
    row->add<vz::Sprite>({.at = {26, ROW.h / 2}}, buffPicture(op.buff()))->size = {48, 48};
    kit::label(*row, {.at = {56, 35}, .anchor = {0, .5f}}, bonusOf(*buff), style::LABEL.sized(17));
    auto seconds = static_cast<float>(op.seconds());
    auto bar = kit::bar(*row, {.at = {56, 14}, .anchor = {0, .5f}}, kit::Bar::Experience, {108, 14});
    bar->setPercent(100);
    bar->progressTo(0, seconds);
    row->delay(seconds, [this, id = op.buff()] {
        rows_[id]->remove();
        rows_.erase(id);
        arrange();
    });
    rows_[op.buff()] = row;
    arrange();
}

void LegendOfEmpireBuffPanel::arrange()
{
    constexpr float STEP = 58;
    float y = size.h;
    for (auto& [id, row] : rows_) {
        row->position = {0, y};
        y -= STEP;
    }
}

}
