#pragma once
#include "app/config/Template.h"
#include "app/rules/things.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/QuantityPicker.h"
#include "app/views/rebirth/RebirthPanel.h"
#include "message/login.pb.h"

namespace rebirth {

/// How many soul stones of one kind go.
class ExchangeDialog : public BaseConfirmDialog
{
public:
    ExchangeDialog(Model model, int64_t stone, int64_t owned);
    void build() override;

private:
    void onOk() override;

    Model model_;
    int64_t stone_;
    int64_t most_;
    QuantityPicker* picker_ = nullptr;
};

/// The last question before something is reborn or taken apart, with all that comes back.
class RebornDialog : public BaseConfirmDialog
{
public:
    struct Options
    {
        std::string question; // with colours
        std::string caption;  // before the cost
        int64_t cost;         // diamonds
        std::string title;    // above the prizes
        Prizes prizes;
        std::function<void()> act;
    };
    explicit RebornDialog(Options options);
    void build() override;

private:
    void onOk() override { options_.act(); }

    Options options_;
};

/// Shows two heroes, or one before and after, and asks.
class HeroPairDialog : public BaseConfirmDialog
{
public:
    struct Options
    {
        std::string question; // with colours
        std::shared_ptr<const HeroModel> left, right;
        int64_t cost = 0; // diamonds; 0: none is named
        std::function<void()> act;
    };
    explicit HeroPairDialog(Options options);
    void build() override;

private:
    void onOk() override { options_.act(); }

    Options options_;
};

/// Asks whether an artifact is to become another of the same quality.
class ArtifactChangeDialog : public BaseConfirmDialog
{
public:
    struct Options
    {
        Model model;
        int64_t allCost; // diamonds
        msg::ArtifactRecord leftData;
        const table::ArtifactInfo* rightData;
    };
    explicit ArtifactChangeDialog(Options options);
    void build() override;

private:
    void onOk() override;

    Options options_;
};

/// Warns of what can't be undone, until the player has had enough of it for today.
class ArtifactAlertDialog : public BaseConfirmDialog
{
public:
    using BaseConfirmDialog::BaseConfirmDialog;
    void build() override;
    static bool isSilencedToday();
};

/// The hero's name with his grade, in the colour of his quality.
std::string nameOf(const HeroModel& hero);
/// The same as two arguments of a text: colour and name.
TextArguments nameAndColor(const std::string& name, int64_t quality);
/// An artifact's name, with how often it has been refined.
std::string nameOf(const table::ArtifactInfo& artifact, int64_t refinements);

}
