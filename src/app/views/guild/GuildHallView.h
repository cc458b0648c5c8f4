#pragma once
#include "app/manager/events/guild.h"
#include "app/manager/events/role.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"

namespace guild {

/// A page of the hall; it fills the place that it is given.
class HallPage : public vz::Node
{
public:
    static constexpr vz::Size PAGE{884, 400};
    HallPage() : Node(PAGE) {}
};

/// What holds a guild together: donations, members, applications and the log.
class GuildHallView : public BaseView
{
public:
    void build() override;
    void left() override;

private:
    enum Page { Donations, Members, Applications, Log };

    void showTopBar();
    void updateTopBar();
    void buildTabs();
    void showDots();
    void choose(Page page);
    void show(const vz::Ptr<HallPage>& page);
    void askToLeave();
    void exitGuild();
    void onDonated(const Donated& donated);
    void onBox(const DonationBox& box);

    PublicPanel* header_ = nullptr;
    vz::Node* window_ = nullptr;
    vz::Node* content_ = nullptr;
    vz::Sprite* badge_ = nullptr;
    vz::Label* name_ = nullptr;
    vz::Label* facts_ = nullptr;
    vz::ProgressBar* experience_ = nullptr;
    vz::Node* exit_ = nullptr;
    std::map<Page, vz::Button*> tabs_;
    std::map<Page, vz::Node*> dots_;
    std::optional<Page> page_;
    vz::Ref<vz::Node> boxPanel_;
};

}
