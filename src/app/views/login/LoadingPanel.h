#pragma once
#include "vz/Label.h"
#include "vz/ProgressBar.h"

/// Loads the data tables, one a step, so that the bar, the tip and the picture behind stay alive.
class LoadingPanel : public vz::Node
{
public:
    /// `loaded` runs once, after the last table.
    explicit LoadingPanel(std::function<void()> loaded) : loaded_(std::move(loaded)) {}
    void build() override;

    /// Moves the bar on by so many percent, up to 100.
    void advance(double percent);

    /// What stands behind: the picture of a place, different every time.
    static std::string background();

private:
    void loadNext();

    std::function<void()> loaded_;
    std::vector<std::string> tables_; // still to come, the next one last
    double perTable_ = 0;
    double notShown_ = 0;
    int percent_ = 0;
    vz::Timer loading_;
    vz::ProgressBar* bar_ = nullptr;
    vz::Label* number_ = nullptr;
    vz::Sprite* icon_ = nullptr;
};
