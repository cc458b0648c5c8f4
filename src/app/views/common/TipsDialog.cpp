#include "app/views/common/TipsDialog.h"
#include "app/manager/screens.h"
#include "app/views/common/kit.h"

static const vz::Shows<TipsDialog> shows{TIPS_DIALOG};

TipsDialog::TipsDialog(std::string content, std::string title, std::string button)
    : BaseDialog({520, 385}), content_(std::move(content)), title_(std::move(title)), button_(std::move(button))
{}

void TipsDialog::build()
{
    BaseDialog::build();
    kit::panel(*this, {.at = center(), .z = -2}, size);
    float foot = button_.empty() ? 30 : 92, head = title_.empty() ? 30 : 46;
    auto paper = kit::card(*this, {.at = {size.w / 2, (foot + size.h - head) / 2}, .z = -1},
                           {size.w - 56, size.h - foot - head});
    if (!title_.empty())
        kit::title(*this, {.at = {size.w / 2, size.h - 10}}, title_);
    kit::label(*paper, {.at = paper->center()}, content_,
               style::PAPER.sized(24).wrapped(paper->size.w - 50).aligned(vz::Align::Center));
    if (!button_.empty())
        kit::button(*this, {.at = {size.w / 2, 50}}, button_, kit::ButtonKind::Yellow, [this] { close(); });
}

WaitDialog::WaitDialog() : BaseDialog({200, 80})
{
    setOutClose(false);
}

void WaitDialog::build()
{
    BaseDialog::build();
    closeBtn()->visible = false;
    auto dots = kit::label(*this, {.at = {70, 40}, .anchor = {0, .5f}}, "", style::LABEL.sized(36));
    every(.5, [dots, count = 0]() mutable {
        count = (count + 1) % 4;
        dots->setText(std::string(static_cast<size_t>(count), '.'));
    });
}

TypeRewardInfoDialog::TypeRewardInfoDialog(std::string name, std::string description, std::string picture)
    : BaseDialog({320, 200}), name_(std::move(name)), description_(std::move(description)),
      picture_(std::move(picture))
{}

void TypeRewardInfoDialog::build()
{
    auto words = vz::make<vz::Label>(description_, style::LABEL.sized(20).wrapped(260).aligned(vz::Align::Left));
    auto picture = vz::make<vz::Sprite>(picture_);
    float h = words->size.h;
    size = {320, h + picture->size.h + 90};
    BaseDialog::build();
    kit::panel(*this, {.at = center(), .z = -1}, size);
    add({.at = {30, 30}, .anchor = {0, 0}}, words);
    add({.at = {30, h + 50}, .anchor = {0, 0}}, picture);
    kit::label(*this, {.at = {picture->size.w + 44, h + 50 + picture->size.h / 2}, .anchor = {0, .5f}}, name_,
               style::LABEL.sized(23))
        ->shrinkTo(180);
}
