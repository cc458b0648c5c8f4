#include "app/views/login/ExchangeAwradCodeDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/login.h"
#include "app/manager/toast.h"
#include "app/models/UserModel.h"

namespace {

enum Text : int64_t { TEXT_ENTER_CODE = 48483, TEXT_NO_CODE = 48484 };

constexpr double BETWEEN_TRIES = 3; // seconds: slows down whoever tries many codes

const vz::RegisterScreen<ExchangeAwradCodeDialog> registration{EXCHANGE_AWARD_CODE_DIALOG};
}

ExchangeAwradCodeDialog::ExchangeAwradCodeDialog() : AlertDialog({.titleTxt = text(WORD_GIFT_CODE)}) {}

void ExchangeAwradCodeDialog::build()
{
    AlertDialog::build();
    removeAllBtn();
    auto box = add<vz::NinePatch>({.at = infoWarpBg->position}, "ui/input", vz::Size{270, 47});
    code_ =
        box->add<vz::TextField>({.at = box->center()}, vz::TextField::Options{.size = {236, 35},
                                                                              .style = style::PAPER.sized(24),
                                                                              .placeholder = text(TEXT_ENTER_CODE)});
    kit::button(*this, {.at = {size.w / 2, 50}}, text(WORD_ALL_RIGHT), kit::ButtonKind::Yellow, [this] {
        exchange();
    })->setCoolDown(BETWEEN_TRIES);
}

void ExchangeAwradCodeDialog::exchange()
{
    if (code_->text().empty())
        return toast(TEXT_NO_CODE);
    app.userModel->exchageAwardCode(code_->text());
}
