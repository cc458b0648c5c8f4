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
    std::function<void()> okFun;                         // called after closing by OK
    std::function<void(BaseDialog::Answer)> closeHandle; // called after closing in any way, before `okFun`
    vz::Size size{520, 385};
    vz::Node* parent = nullptr;
    std::string guide = "fox"; // the figure that looks over the corner; empty: none
    bool hasTitle = true;
};

/// A question or notice: a frame with title, message, cancel and OK. Many dialogs derive from it and add their own
/// content.
class BaseConfirmDialog : public BaseDialog
{
public:
    explicit BaseConfirmDialog(ConfirmDialogData data);
    void build() override;

    /// Opens it at once, above all other dialogs, instead of adding it to the queue.
    BaseConfirmDialog& open();

    BaseConfirmDialog& removeAllBtn();
    /// One button only, in the middle.
    BaseConfirmDialog& showOkOnly();
    BaseConfirmDialog& setBtnVisible(bool visible);
    /// Extends the parchment over the place of the buttons.
    BaseConfirmDialog& setInfoBgSize();
    /// Adds the option "not again today", `under` points below the parchment's middle. Check `isSilencedToday` before
    /// opening the dialog.
    BaseConfirmDialog& showSwitch(const std::string& storageKey, float under = 80);
    static bool isSilencedToday(const std::string& storageKey);

    ConfirmDialogData data;

protected:
    /// Called after OK.
    virtual void onOk() {}
    void afterClosed(Answer answer) override;

    /// The parchment that holds the content.
    vz::NinePatch* infoWarpBg = nullptr;
    vz::Button* okBtn = nullptr;
    vz::Button* cancelBtn = nullptr;

private:
    void showMessage();
};

/// A notice, with OK only; with a cancel text, a question.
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
        vz::Ptr<vz::Node> node;    // something more to show, below the cost
        std::string message;       // instead of a cost
        std::string storageKey;    // lets the player silence the question for today
        std::function<void()> pay; // called at once, before the dialog has closed
    };
    explicit RefreshConfirm(Options options);
    void build() override;

private:
    void showCost();

    Options options_;
};
