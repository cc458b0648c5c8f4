#pragma once
#include "app/views/common/kit.h"

namespace table {
class CarnivalInfo;
}

namespace carnival {

/// An offer of the day; there is one for everybody and one for VIPs.
class CarnivalOffer : public vz::Node
{
public:
    static constexpr vz::Size SIZE{262, 400};

    CarnivalOffer(const table::CarnivalInfo& row, int64_t day);
    void build() override;

private:
    /// Why it can't be bought now: the button's text and a message; 0: it can.
    struct Refusal
    {
        int64_t title = 0, message = 0;
    };
    Refusal refusal() const;
    void showPrice(float y, int64_t title, int64_t price);
    void buy();

    const table::CarnivalInfo& row_;
    int64_t day_;
    vz::Button* buy_ = nullptr;
};

}
