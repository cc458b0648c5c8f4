#pragma once
#include "app/manager/screens/common.h"
#include "app/views/common/BaseView.h"

/// A page with the rules of a feature.
class RuleView : public BaseView
{
public:
    explicit RuleView(Rule rule) : rule_(std::move(rule)) {}
    void build() override;

private:
    void showRules();

    Rule rule_;
};
