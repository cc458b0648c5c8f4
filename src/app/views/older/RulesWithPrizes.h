#pragma once
#include "app/views/rankings/RankingDialog.h"

namespace rankings {

/// A dialog with rules, and the prizes below them.
class RulesWithPrizes : public LayerDialog
{
public:
    struct Part
    {
        std::string title;
        std::vector<PrizeTab::Band> bands;
    };
    RulesWithPrizes(std::string title, std::string rules, std::vector<Part> parts);
    void build() override;

private:
    std::string rules_; // may hold a list of rich-text elements
    std::vector<Part> parts_;
};

}
