#include "app/views/login/UpdateDialog.h"
#include "app/manager/screens/login.h"
#include "app/views/common/kit.h"
#include "app/views/common/lines.h"

namespace {

const vz::RegisterScreen<UpdateDialog> registration{UPDATE_DIALOG};
}

UpdateDialog::UpdateDialog(std::string content, std::string title, std::string button)
    : BaseDialog({700, 400}), content_(std::move(content)), title_(std::move(title)), button_(std::move(button))
{}

void UpdateDialog::build()
{
    BaseDialog::build();
    kit::panel(*this, {.at = center(), .z = -2}, size);
    float top = 40, footer = button_.empty() ? 30 : 90;
    if (!title_.empty())
        kit::title(*this, {.at = {size.w / 2, size.h - 11}}, title_);
    if (!button_.empty())
        kit::button(*this, {.at = {size.w / 2, 50}}, button_, kit::ButtonKind::Yellow, [this] { close(); });
    auto card = kit::card(*this, {.at = {size.w / 2, (size.h - top + footer) / 2}, .z = -1},
                          {size.w - 56, size.h - top - footer});
    balanceLines(*kit::label(*card, {.at = card->center()}, content_,
                             style::PAPER.sized(26).wrapped(card->size.w - 40).aligned(vz::Align::Center)));
}
