#include "app/views/battle/developer.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/views/battle/BattleView.h"
#include "app/views/common/ConfirmDialog.h"
#include "table/growth.pb.h"
#include "vz/Audio.h"
#include "vz/TextField.h"

namespace battle {

using vz::Size;
using vz::Vec2;

AttributePanel::AttributePanel()
{
    anchor = {0, 0};
    visible = false;
}

void AttributePanel::build()
{
    constexpr int64_t TEXT_LIFE = 500000926, TEXT_ANGER = 500000264;
    constexpr int LAST_SHOWN = logic::UNIT_ATTR_GET_HEAL_MUL; // most of the attributes after it have no name
    add<vz::ColorRect>({.at = {14, 30}, .anchor = {0, 1}}, Size{286, 290}, vz::Color(0x0c0a28, 150));
    name_ = kit::label(*this, {.at = {20, 17}, .anchor = {0, .5f}}, "", style::LABEL.sized(14));
    std::vector<std::pair<int, std::string>> attributes{{logic::UNIT_ATTR_HP, text(TEXT_LIFE)},
                                                        {logic::UNIT_ATTR_ANGER, text(TEXT_ANGER)}};
    for (auto& row : app.configUtils->getAttributeList())
        if (row.attr_id() <= LAST_SHOWN)
            attributes.emplace_back(static_cast<int>(row.attr_id()), text(row.total_lang()) + ":");
    for (size_t i = 0; i < attributes.size(); i++) {
        auto column = static_cast<float>(i % 2), line = static_cast<float>(i / 2);
        Vec2 at{20 + 140 * column, -15 * line};
        auto name = kit::label(*this, {.at = at, .anchor = {0, .5f}}, attributes[i].second, style::LABEL.sized(12));
        values_.emplace_back(
            attributes[i].first,
            kit::label(*this, {.at = at + Vec2{name->size.w + 5, 0}, .anchor = {0, .5f}}, "", style::LABEL.sized(12)));
    }
    listen(app.events, ON_BATTLE_ROLE_CLICKED, [this](BattleRole* role) {
        role_ = role;
        name_->setText(role->getNameStr());
    });
    everyFrame([this](float) { refresh(); });
}

/// Shows the present attributes of the chosen fighter.
void AttributePanel::refresh()
{
    visible = isRecording && role_; // "recording" only means that the panel is on
    if (!visible)
        return;
    for (auto& [id, label] : values_) {
        auto value = vz::numberText(role_->unit()->Get(id));
        // What has changed is green for a frame.
        label->setColor(value == label->text() ? colors::WHITE : colors::GREEN4);
        label->setText(value);
    }
}

void openVolumeDialog()
{
    constexpr int64_t TEXT_VOLUME = 48254;
    constexpr const char* KEY = "MUSIC_VOLUMN";
    auto content = vz::make<vz::Node>(Size{400, 160});
    kit::label(*content, {.at = {200, 130}}, text(TEXT_VOLUME), style::PAPER.sized(24));
    auto number = kit::label(*content, {.at = {200, 86}}, "", style::PAPER.sized(18));
    auto slider =
        content->add<vz::Slider>({.at = {200, 46}, .anchor = {.5f, .5f}},
                                 vz::Slider::Pictures{"ui/bar_bg", "ui/row_step_knob", "ui/bar_exp"}, Size{300, 20});
    auto volume = std::make_shared<double>(vz::Storage::get().getNumber(KEY, 1));
    auto change = [number, volume](int percent) {
        *volume = percent / 100.;
        vz::Audio::get().setMusicVolume(static_cast<float>(*volume));
        number->setText(fmt::format("{:.2f}", *volume));
    };
    slider->setMaximum(100);
    slider->setValue(static_cast<int>(*volume * 100));
    slider->onChange = change;
    change(slider->value());
    ConfirmDialogData data{.alertNode = content, .cancelTxt = text(WORD_CANCEL)};
    data.okFun = [volume] { vz::Storage::get().setItem(KEY, *volume); };
    vz::make<BaseConfirmDialog>(std::move(data))->open();
}

void openBackgroundDialog(BattleView& view)
{
    constexpr int64_t TEXT_FIRST_STAGE = 48250; // its number, as an example
    auto content = vz::make<vz::NinePatch>("ui/input", Size{300, 50});
    auto field = content->add<vz::TextField>(
        {.at = {12, 0}, .anchor = {0, 0}}, vz::TextField::Options{.size = {276, 50}, .style = style::PAPER.sized(18)});
    field->setText(text(TEXT_FIRST_STAGE));
    ConfirmDialogData data{.alertNode = content, .cancelTxt = text(WORD_CANCEL)};
    data.okFun = [&view, owner = view.ownerRef(), content, field] {
        auto entry = vz::toNumber(field->text());
        auto stage = entry ? BattleStage::find(FIGHT_TYPE_LEVEL, static_cast<int64_t>(*entry)) : std::nullopt;
        if (!owner.expired() && stage)
            view.field().showBackground(BackgroundOptions{.kind = stage->backgroundKind,
                                                          .id = stage->background,
                                                          .screens = std::max(1, view.model().waves()),
                                                          .shift = static_cast<float>(stage->backgroundShift)});
    };
    vz::make<AlertDialog>(std::move(data))->open();
}

}
