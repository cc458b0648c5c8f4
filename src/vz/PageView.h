#pragma once
#include "vz/Node.h"
#include "vz/Restorable.h"

namespace vz {

/// Pages side by side. A long enough drag turns to the next page.
class PageView : public Node, public Restorable
{
public:
    explicit PageView(Size view, bool turnsByHand = true);

    void addPage(const Ptr<Node>& page);
    void removePages();
    int page() const { return page_; } // from 0
    int count() const { return static_cast<int>(children().size()); }
    void turnTo(int page, bool atOnce = false);
    int64_t choice() const override { return count() ? page_ : -1; }
    void restore(int64_t page) override { turnTo(static_cast<int>(page), true); }

    std::function<void(int page)> onTurn;

    bool touched(const Touch& touch) override;
    bool intercepts(const Touch& touch) override;

private:
    void place(float offset);

    int page_ = 0;
    float offset_ = 0;
    float grabbed_ = 0;
    float grabbedAt_ = 0;
    bool turnsByHand_;
};

}
