#include "app/views/common/ConfirmDialog.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/centerInRow.h"
#include "app/views/common/lines.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/RichText.h"
#include "vz/Stage.h"
#include "vz/Storage.h"

namespace {

enum Text : int64_t { TEXT_GO_ON = 2040, TEXT_NOT_TODAY = 2588 };

constexpr float EDGE = 26;   // from the frame to the parchment
constexpr float HEADER = 46; // height of the title's row
constexpr float FOOTER = 90; // height of the buttons' row
constexpr float SWITCH = 90; // from the parchment's middle down to the option "not again today"

std::string today()
{
    return vz::dateText("%x", vz::localDate(vz::Clock::get().serverTime()));
}

/// The guide's face looks over the left upper corner of a dialog, but never higher than the screen shows his hat.
void addGuide(vz::Node& dialog, const std::string& guide)
{
    constexpr float HAT = 60;
    float highest = (dialog.size.h + vz::Stage::get().size.h) / 2 - HAT;
    auto face = dialog.add<vz::Sprite>({.at = {46, std::min(dialog.size.h - 4, highest)}}, "figure/" + guide + "/face");
    face->size = {150, 150};
}

}

BaseConfirmDialog::BaseConfirmDialog(ConfirmDialogData data) : BaseDialog(data.size, data.parent), data(std::move(data))
{}

void BaseConfirmDialog::build()
{
    BaseDialog::build();
    setClosedCallback(data.closeHandle);

    kit::panel(*this, {.at = center()}, size);
    bool hasGuide = !data.guide.empty(); // then the title stands beside his face, otherwise in the middle
    vz::Place top{.at = {hasGuide ? 72 : size.w / 2, size.h - 40}, .anchor = {hasGuide ? 0.f : .5f, 0}, .scale = .94f};
    if (data.hasTitle)
        kit::title(*this, top, data.titleTxt.empty() ? text(WORD_NOTICE) : data.titleTxt);
    if (hasGuide)
        addGuide(*this, data.guide);
    float height = size.h - HEADER - FOOTER;
    infoWarpBg = kit::card(*this, {.at = {size.w / 2, FOOTER + height / 2}}, {size.w - 2 * EDGE, height});
    okBtn = kit::button(
        *this, {.at = {size.w / 2 + 106, 50}}, data.okTxt.empty() ? text(WORD_OK) : data.okTxt, kit::ButtonKind::Yellow,
        [this] { close(BY_OK); }, 184);
    cancelBtn = kit::button(
        *this, {.at = {size.w / 2 - 106, 50}}, data.cancelTxt.value_or(text(WORD_CANCEL)), kit::ButtonKind::Blue,
        [this] { close(BY_CANCEL); }, 184);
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
        balanceLines(*kit::label(*infoWarpBg, {.at = infoWarpBg->center()}, data.alertTxt,
                                 style::PAPER.sized(22).wrapped(width).aligned(vz::Align::Center)));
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
    infoWarpBg->size.h = size.h - HEADER - EDGE;
    infoWarpBg->position.y = EDGE + infoWarpBg->size.h / 2;
    return *this;
}

void BaseConfirmDialog::afterClosed(Answer answer)
{
    if (answer != BY_OK)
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

BaseConfirmDialog& BaseConfirmDialog::showSwitch(const std::string& storageKey, float under)
{
    auto look = style::PAPER.sized(19).colored(style::INK_LABEL);
    auto box = kit::check(
        *infoWarpBg, {}, text(TEXT_NOT_TODAY), /*isOn=*/false,
        [storageKey](bool on) { vz::Storage::get().setItem(storageKey, on ? today() : "0"); }, look);
    auto& words = *box->children().back();         // the option's text stands beside the box
    float width = words.position.x + words.size.w; // of both
    box->position = infoWarpBg->center() - vz::Vec2{width / 2, under};
    return *this;
}

bool BaseConfirmDialog::isSilencedToday(const std::string& storageKey)
{
    return vz::Storage::get().getItem(storageKey) == today();
}

StorageKeyConfirm::StorageKeyConfirm(ConfirmDialogData data, std::string storageKey)
    : BaseConfirmDialog(std::move(data)), storageKey_(std::move(storageKey))
{}

void StorageKeyConfirm::build()
{
    BaseConfirmDialog::build();
    if (!storageKey_.empty()) // otherwise the question can't be silenced
        showSwitch(storageKey_, SWITCH);
}

RefreshConfirm::RefreshConfirm(Options options)
    : BaseConfirmDialog({.alertTxt = options.message}), options_(std::move(options))
{}

/// Shows the cost and one button, which pays at once. The usual OK would wait until the dialog has closed.
void RefreshConfirm::build()
{
    BaseConfirmDialog::build();
    removeAllBtn();
    kit::button(*this, {.at = {size.w / 2, 50}}, text(WORD_CONFIRM), kit::ButtonKind::Yellow, [this] {
        bool isLateTap = isAnimating();    // a second one on the button that opened the dialog
        bool isIncomplete = !options_.pay; // only by mistake: every dialog of this kind asks whether to pay
        if (isLateTap || isIncomplete)
            return;
        close();
        options_.pay();
    });
    if (!options_.costs.empty())
        showCost();
    if (!options_.storageKey.empty())
        showSwitch(options_.storageKey, SWITCH);
}

/// The question, and below it the cost. An additional `node` stands below both and pushes them up.
void RefreshConfirm::showCost()
{
    auto middle = infoWarpBg->center();
    float up = 0;
    if (options_.node) {
        options_.node->anchor = {.5f, 0};
        infoWarpBg->add({.at = middle}, options_.node);
        up = options_.node->size.h + 8;
    }
    std::vector<vz::Node*> parts{kit::label(*infoWarpBg, {}, text(WORD_COST), style::PAPER.sized(22))};
    for (auto& cost : options_.costs)
        parts.push_back(kit::price(*infoWarpBg, {}, displayInfo(cost.entry).picture, cost.amount,
                                   style::PAPER.sized(23).colored(style::COST)));
    centerInRow(parts, middle + vz::Vec2{0, up + 14}, 10);
    balanceLines(*kit::label(*infoWarpBg, {.at = {middle.x, middle.y + up + 48}, .anchor = {.5f, 0}},
                             options_.question.empty() ? text(TEXT_GO_ON) : options_.question,
                             style::PAPER.sized(22).wrapped(400).aligned(vz::Align::Center)));
}
