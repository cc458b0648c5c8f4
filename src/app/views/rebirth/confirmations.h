#pragma once
#include "app/config/Template.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/rebirth/RebirthPanel.h"
#include "message/login.pb.h"

namespace rebirth {

/// Asks for confirmation before something is reborn or dismantled, and shows what comes back.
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

/// Asks for confirmation with two heroes, or one before and after.
class HeroPairDialog : public BaseConfirmDialog
{
public:
    struct Options
    {
        std::string question; // with colours
        std::shared_ptr<const HeroModel> left, right;
        int64_t cost = 0; // diamonds; 0: not shown
        std::function<void()> act;
    };
    explicit HeroPairDialog(Options options);
    void build() override;

private:
    void onOk() override { options_.act(); }

    Options options_;
};

/// Asks for confirmation before an artifact is turned into another one of the same quality.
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

/// The hero's name with the grade, in the colour of the quality.
std::string nameOf(const HeroModel& hero);
/// The same as two arguments of a text: colour and name.
TextArguments nameAndColor(const std::string& name, int64_t quality);
/// An artifact's name with its refinement level.
std::string nameOf(const table::ArtifactInfo& artifact, int64_t refinements);

/// Asks before something is lost for ever.
void confirmLoss(vz::Node& panel, int64_t question, std::function<void()> goOn);

}
