#pragma once
#include "app/views/common/FixedRateView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/guild/GuildNpcItem.h"
#include "vz/ScrollView.h"

namespace guild {

/// The guild's town at night, wider than the screen. Its NPCs open the guild's features.
class GuildView : public FixedRateView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    void left() override;

    GuildNpcItem* keeper(int64_t entry) const;

private:
    void showTown();
    void showKeepers();
    void showGuild();
    void updateGuild();
    void changeMusicWithTimeOfDay();
    void showArrows();
    void enterGuild();

    // --- speech bubbles (GuildTalk.cpp)
    void scrollEndCall(); // decides which NPCs speak: those in view
    void nextSpeaker();
    void speak(GuildNpcItem& keeper);
    static std::vector<int64_t> getNpcDialog(const table::GuildNpcInfo& row);
    vz::Vec2 bubblePlace(const GuildNpcItem& keeper, float height) const;
    void showBubble(const GuildNpcItem& keeper, const std::string& sentence);
    void clearNpcTalk();

    PublicPanel* header_ = nullptr;
    vz::ScrollView* town_ = nullptr;
    std::map<int64_t, GuildNpcItem*> keepers_;
    vz::Label* level_ = nullptr;
    vz::Label* members_ = nullptr;
    vz::ProgressBar* experience_ = nullptr;
    vz::Ref<vz::Node> arrows_;
    vz::Ref<vz::Node> board_; // shows the notice
    bool hasShownNotice_ = false;
    bool hasFocus_ = false;

    std::vector<GuildNpcItem*> speakers_; // visible NPCs, those with news first
    size_t speaker_ = 0;
    vz::Ref<vz::Node> bubble_;
    vz::Timer talk_;
};

}
