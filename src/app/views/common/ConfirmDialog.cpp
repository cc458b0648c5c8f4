#include "app/views/common/ConfirmDialog.h"
#include "app/manager/texts.h"
#include "vz/RichText.h"

namespace {

enum Text { TEXT_OK = 14, TEXT_CANCEL = 2003, TEXT_NOTICE = 2014 };

constexpr float EDGE = 26; // from the frame to the parchment
constexpr float FOOT = 90; // the place of the buttons

}

BaseConfirmDialog::BaseConfirmDialog(ConfirmDialogData data) : BaseDialog(data.size, data.parent), data(std::move(data))
{}

void BaseConfirmDialog::build()
{
    BaseDialog::build();
    setClosedCallback(data.closeHandle);

    kit::panel(*this, {.at = center(), .z = -2}, size);
    infoWarpBg = kit::card(*this, {.at = {size.w / 2, FOOT + (size.h - FOOT - 46) / 2}, .z = -1},
                           {size.w - 2 * EDGE, size.h - FOOT - 46});
    auto ribbon = kit::title(*this, {.at = {52, size.h - 40}, .anchor = {0, 0}},
                             data.titleTxt.empty() ? text(TEXT_NOTICE) : data.titleTxt, .94f);
    ribbon->z = 1;
    if (!data.guide.empty()) {
        auto head = add<vz::Sprite>({.at = {26, size.h - 20}, .z = 2}, "figure/" + data.guide + "/face");
        head->size = {150, 150};
    }
    okBtn = kit::button(
        *this, {.at = {size.w / 2 + 106, 50}}, data.okTxt.empty() ? text(TEXT_OK) : data.okTxt, kit::ButtonKind::Yellow,
        [this] { close(true); }, 184);
    cancelBtn = kit::button(
        *this, {.at = {size.w / 2 - 106, 50}}, data.cancelTxt.value_or(text(TEXT_CANCEL)), kit::ButtonKind::Blue,
        [this] { close(false); }, 184);
    showMessage();
}

void BaseConfirmDialog::showMessage()
{
    float width = infoWarpBg->size.w - 60;
    if (data.alertNode) {
        data.alertNode->anchor = {.5f, .5f};
        infoWarpBg->add({.at = infoWarpBg->center()}, data.alertNode);
    } else if (data.isRichText) {
        auto message = infoWarpBg->add<vz::RichText>({.at = infoWarpBg->center()}, width,
                                                     style::PAPER.sized(22).aligned(vz::Align::Center));
        message->setText(data.alertTxt);
    } else if (!data.alertTxt.empty()) {
        kit::label(*infoWarpBg, {.at = infoWarpBg->center()}, data.alertTxt,
                   style::PAPER.sized(22).wrapped(width).aligned(vz::Align::Center));
    }
}

BaseConfirmDialog& BaseConfirmDialog::open()
{
    openForce();
    return *this;
}

BaseConfirmDialog& BaseConfirmDialog::removeAllBtn()
{
    for (auto button : {&okBtn, &cancelBtn}) {
        if (*button)
            (*button)->remove();
        *button = nullptr;
    }
    return *this;
}

BaseConfirmDialog& BaseConfirmDialog::showOkOnly()
{
    okBtn->position.x = size.w / 2;
    cancelBtn->visible = false;
    return *this;
}

BaseConfirmDialog& BaseConfirmDialog::setBtnVisible(bool visible)
{
    okBtn->visible = cancelBtn->visible = visible;
    return *this;
}

BaseConfirmDialog& BaseConfirmDialog::setInfoBgSize()
{
    infoWarpBg->size.h = size.h - 46 - EDGE;
    infoWarpBg->position.y = EDGE + infoWarpBg->size.h / 2;
    return *this;
}

void BaseConfirmDialog::afterClosed(Answer answer)
{
    if (answer != true)
        return;
    if (data.okFun)
        data.okFun();
    onOk();
}

void AlertDialog::build()
{
    BaseConfirmDialog::build();
    if (!data.cancelTxt)
        showOkOnly();
}
