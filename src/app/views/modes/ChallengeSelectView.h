#pragma once
#include "app/views/common/BaseView.h"

namespace modes {

/// The hub of the modes that several servers share: team stages, escort and the real-time ladder.
class ChallengeSelectView : public BaseView
{
public:
    void build() override;
    void left() override;
};

}
