#pragma once
#include "vz/Label.h"
#include "vz/ProgressBar.h"

/// Loads the data tables, one per step, so that the screen stays responsive.
class LoadingPanel : public vz::Node
{
public:
    /// `loaded` is called once, after the last table.
    explicit LoadingPanel(std::function<void()> loaded) : loaded_(std::move(loaded)) {}
    void build() override;

    /// Advances the bar by so many percent, up to 100.
    void advance(double percent);

    /// The path of a random background picture.
    static std::string background();

private:
    void loadNext();

    std::function<void()> loaded_;
    std::vector<std::string> tables_; // still to be loaded
    double percentPerTable_ = 0;
    double pendingPercent_ = 0;
    int percent_ = 0;
    vz::Timer loading_;
    vz::ProgressBar* bar_ = nullptr;
    vz::Label* number_ = nullptr;
    vz::Sprite* icon_ = nullptr;
};
