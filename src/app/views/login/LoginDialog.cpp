#include "app/views/login/LoginDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/login.h"
#include "app/manager/toast.h"
#include "app/models/UserModel.h"
#include "app/views/common/kit.h"
#include "vz/trim.h"

namespace {

enum Text : int64_t { TEXT_TITLE = 48698, TEXT_ACCOUNT = 48699, TEXT_NO_NAME = 48701 };

constexpr int LONGEST = 30;

const vz::RegisterScreen<LoginDialog> registration{LOGIN_DIALOG};
}

LoginDialog::LoginDialog() : BaseDialog({447, 295}) {}

void LoginDialog::build()
{
    BaseDialog::build();
    position.y = 189; // below the name of the game
    setOutClose(false);
    closeBtn()->visible = false;

    kit::panel(*this, {.at = center(), .z = -2}, size);
    kit::title(*this, {.at = {size.w / 2, size.h - 11}}, text(TEXT_TITLE));
    auto card = kit::card(*this, {.at = {size.w / 2, 181}}, {399, 132});
    kit::label(*card, {.at = {20, 101}, .anchor = {0, .5f}}, text(TEXT_ACCOUNT),
               style::PAPER.sized(20).colored(style::INK_LABEL));
    auto box = card->add<vz::NinePatch>({.at = {card->size.w / 2, 53}}, "ui/input", vz::Size{367, 50});
    name_ = box->add<vz::TextField>(
        {.at = box->center()},
        vz::TextField::Options{.size = {330, 40}, .style = style::PAPER.sized(22), .maxLength = LONGEST});
    name_->setText(app.userModel->getUsername());
    name_->onEnter = [this] { signIn(); };
    name_->focus();
    kit::button(
        *this, {.at = {size.w / 2, 65}}, text(WORD_SIGN_IN), kit::ButtonKind::Yellow, [this] { signIn(); }, 220);
}

void LoginDialog::signIn()
{
    auto typed = name_->text();
    if (typed.empty())
        return toast(TEXT_NO_NAME);
    auto name = vz::trimmed(typed);
    if (name.empty())
        name = typed; // a name may consist of spaces
    app.userModel->setUsername(name);
    app.userModel->setToken(name); // a real sign-in would give a secret one
    close();
}
