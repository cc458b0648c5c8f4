#pragma once
#include "app/views/common/BaseDialog.h"
#include "app/views/common/kit.h"

/// What a question or notice shows. Everything is optional.
struct ConfirmDialogData
{
    std::string titleTxt;        // "notice" unless given
    std::string alertTxt;        // the message
    bool isRichText = false;     // it is a list of rich-text elements
    vz::Ptr<vz::Node> alertNode; // shown instead of any text
    std::string okTxt;           // "OK"
    std::optional<std::string> cancelTxt;
    std::function<void()> okFun;                         // after it has closed by OK
    std::function<void(BaseDialog::Answer)> closeHandle; // after it has closed in any way, before okFun
    vz::Size size{520, 385};
    vz::Node* parent = nullptr;
    std::string guide = "fox"; // who looks over the corner
};

/// The game's question: a frame with title, message, cancel and OK. About fifty dialogs draw their own content into it.
class BaseConfirmDialog : public BaseDialog
{
public:
    explicit BaseConfirmDialog(ConfirmDialogData data);
    void build() override;

    /// Always in front of what is on screen.
    BaseConfirmDialog& open();

    BaseConfirmDialog& removeAllBtn();
    /// One button only, in the middle.
    BaseConfirmDialog& showOkOnly();
    BaseConfirmDialog& setBtnVisible(bool visible);
    /// The frame covers the place of the buttons too.
    BaseConfirmDialog& setInfoBgSize();
    /// "Not again today" under the message. Whoever opens the dialog asks `isSilencedToday` first.
    BaseConfirmDialog& showSwitch(const std::string& storageKey, float under = 80);
    static bool isSilencedToday(const std::string& storageKey);

    ConfirmDialogData data;

protected:
    /// What the dialog itself does after OK.
    virtual void onOk() {}
    void afterClosed(Answer answer) override;

    /// The parchment that holds the content.
    vz::NinePatch* infoWarpBg = nullptr;
    vz::Button* okBtn = nullptr;
    vz::Button* cancelBtn = nullptr;

private:
    void showMessage();
};

/// A notice has OK alone; with a cancel text it is a question.
class AlertDialog : public BaseConfirmDialog
{
public:
    using BaseConfirmDialog::BaseConfirmDialog;
    void build() override;
};

/// A question that the player can silence for today.
class StorageKeyConfirm : public BaseConfirmDialog
{
public:
    StorageKeyConfirm(ConfirmDialogData data, std::string storageKey);
    void build() override;

private:
    std::string storageKey_;
};

/// Asks whether to pay.
class RefreshConfirm : public BaseConfirmDialog
{
public:
    struct Cost
    {
        int64_t entry = 0;
        std::string amount;
    };
    struct Options
    {
        std::vector<Cost> costs;
        std::string question;      // "go on?" unless given
        vz::Ptr<vz::Node> node;    // above the cost
        std::string message;       // instead of a cost
        std::string storageKey;    // lets the player silence the question for today
        std::function<void()> pay; // at once, not after the dialog has gone
    };
    explicit RefreshConfirm(Options options);
    void build() override;

private:
    void showCost();

    Options options_;
};
