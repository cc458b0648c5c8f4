#pragma once
#include "vz/Button.h"
#include "vz/Restorable.h"

namespace vz {

/// A row or column of tabs, one of which is selected: at the beginning the first.
template<class Value>
class TabGroup : public Node, public Restorable
{
public:
    struct Options
    {
        bool column = false;
        float gap = 0; // negative lets them overlap
    };
    using MakeTab = std::function<Ptr<Button>(const Value& value, int index)>;

    TabGroup(Options options, MakeTab makeTab) : options_(options), makeTab_(std::move(makeTab)) {}

    /// Sets the look of a tab, selected or not.
    std::function<void(Button& tab, bool chosen)> onLook;
    /// Returns false to keep the old tab, and may tell the player why. Not called for the first selection.
    std::function<bool(const Value& value)> beforeChange;
    std::function<void(const Value& value)> onChange;

    void fill(std::vector<Value> values, int chosen = 0)
    {
        removeChildren();
        tabs_.clear();
        values_ = std::move(values);
        chosen_ = -1;
        float at = 0;
        for (int i = 0; i < static_cast<int>(values_.size()); i++) {
            auto tab = makeTab_(values_[i], i);
            tab->onClick = [this, i] { choose(i); };
            tab->anchor = {0, options_.column ? 1.f : 0.f};
            tab->position = options_.column ? Vec2{0, -at} : Vec2{at, 0};
            at += (options_.column ? tab->size.h : tab->size.w) + options_.gap;
            tabs_.push_back(attach(tab));
            if (onLook)
                onLook(*tab, false);
        }
        if (!values_.empty())
            change(std::clamp(chosen, 0, static_cast<int>(values_.size()) - 1));
    }

    /// Selects a tab like a tap, with `beforeChange` and `onChange`.
    void choose(int index)
    {
        if (index == chosen_ || index < 0 || index >= static_cast<int>(values_.size()))
            return;
        if (beforeChange && !beforeChange(values_[index]))
            return;
        change(index);
    }
    /// Only shows a tab as selected, without calling `onChange`.
    void mark(int index)
    {
        for (int i = 0; i < static_cast<int>(tabs_.size()); i++)
            if (onLook)
                onLook(*tabs_[i], i == index);
        chosen_ = index;
    }

    int chosen() const { return chosen_; }
    int64_t choice() const override { return chosen_; }
    void restore(int64_t tab) override { choose(static_cast<int>(tab)); }
    const Value& value() const { return values_[chosen_]; }
    Button* tab(int index) const { return tabs_[index]; }
    int count() const { return static_cast<int>(tabs_.size()); }

private:
    /// Selects a tab and reports it, without asking `beforeChange`.
    void change(int index)
    {
        mark(index);
        if (onChange)
            onChange(Value(values_[index])); // a copy, since the call may fill the tabs anew
    }

    Options options_;
    MakeTab makeTab_;
    std::vector<Value> values_;
    std::vector<Button*> tabs_;
    int chosen_ = -1;
};

}
