#pragma once
#include "app/models/ModelBase.h"
#include "message/campaign.pb.h"

/// The campaign: its stages and their fights. `app.levelModel`
class LevelModel : public ModelBase
{
public:
    LevelModel();

    /// Leads to the battle screen when the server allows it.
    void challenge(int64_t stage);

private:
    void fight(const msg::StageChallengeRes& reply);
};
