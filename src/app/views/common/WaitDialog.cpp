#include "app/views/common/WaitDialog.h"
#include "app/views/common/kit.h"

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
    : BaseDialog({320, 200}), name_(std::move(name)), description_(std::move(description)), picture_(std::move(picture))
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
