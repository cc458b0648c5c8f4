#include "app/views/login/LangSetDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/login.h"
#include "app/views/common/kit.h"
#include "vz/ScrollView.h"
#include "vz/Storage.h"

namespace {

constexpr float ROW = 58;
constexpr float STEP = ROW + 15;

/// What a language calls itself.
std::string nameOf(std::string_view language)
{
    enum Text : int64_t { TEXT_SIMPLIFIED_CHINESE = 5010, TEXT_TRADITIONAL_CHINESE = 5012 };
    return text(language == "cn" ? TEXT_SIMPLIFIED_CHINESE : TEXT_TRADITIONAL_CHINESE);
}

const vz::RegisterScreen<LangSetDialog> registration{LANG_SET_DIALOG};
}

LangSetDialog::LangSetDialog() : BaseDialog({363, 411}), chosen_(app.prefLang) {}

void LangSetDialog::build()
{
    BaseDialog::build();
    kit::panel(*this, {.at = center(), .z = -2}, size);
    kit::title(*this, {.at = {size.w / 2, size.h - 11}}, text(LANG_SET));
    auto list = add<vz::ScrollView>({.at = {(size.w - 265) / 2, 96}}, vz::Size{265, 260});
    list->setContentSize({265, std::max(260.f, STEP * static_cast<float>(app.langs.size()))});
    for (size_t i = 0; i < app.langs.size(); i++)
        addRow(*list->content(), i);
    choose(chosen_);
    kit::button(*this, {.at = {size.w / 2, 52}}, text(WORD_OK), kit::ButtonKind::Yellow, [this] { confirm(); });
}

void LangSetDialog::addRow(vz::Node& list, size_t index)
{
    auto& language = app.langs[index];
    float y = list.size.h - STEP * static_cast<float>(index) - ROW / 2 - 8;
    auto row = list.add<vz::Button>(
        {.at = {list.size.w / 2, y}},
        vz::Button::Options{.picture = "ui/row_list_plain", .size = {265, ROW}, .coolDown = 0, .zooms = false});
    row->onClick = [this, language] { choose(language); };
    auto& face = *row->face();
    kit::label(face, {.at = {76, ROW / 2}, .anchor = {0, .5f}}, nameOf(language), style::PAPER.sized(22));
    auto box = face.add<vz::Sprite>({.at = {42, ROW / 2}}, "ui/row_check_box");
    ticks_[language] = box->add<vz::Sprite>({.at = box->center()}, "ui/row_check_on");
}

void LangSetDialog::choose(const std::string& language)
{
    chosen_ = language;
    for (auto& [each, tick] : ticks_)
        tick->visible = each == language;
}

void LangSetDialog::confirm()
{
    if (chosen_ == app.prefLang)
        return close();
    vz::Storage::get().setItem("prefLang", chosen_);
    app.restart();
}
