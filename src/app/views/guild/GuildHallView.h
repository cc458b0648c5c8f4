#pragma once
#include "app/manager/events/guild.h"
#include "app/manager/events/role.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "vz/Restorable.h"

namespace guild {

/// Base of the pages of the guild hall.
class HallPage : public vz::Node
{
public:
    static constexpr vz::Size PAGE{884, 400};
    HallPage() : Node(PAGE) {}
};

/// The guild hall: donations, members, applications and the log.
class GuildHallView : public BaseView, public vz::Restorable
{
public:
    void build() override;
    void left() override;
    int64_t choice() const override { return openPage_ ? static_cast<int64_t>(*openPage_) : -1; }
    void restore(int64_t page) override;

protected:
    /// A tab on the left.
    struct Page
    {
        int64_t title;
        std::function<void()> open; // none: an empty page
        const char* dot = nullptr;  // name of its red dot
        bool hasExit = false;       // shows the button for leaving the guild
    };
    virtual int64_t title() const;
    virtual std::vector<Page> pages();
    /// The currencies in the header while a page is open.
    virtual std::vector<int64_t> resources(const Page& page) const;
    void show(const vz::Ptr<HallPage>& page);
    static void askToLeave();
    template<class Panel>
    std::function<void()> shows()
    {
        return [this] { show(vz::make<Panel>()); };
    }

private:
    void listenToEvents();
    void showTopBar();
    void updateTopBar();
    void buildTabs();
    void showDots();
    void choose(size_t page);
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
    std::vector<Page> pages_;
    std::vector<vz::Button*> tabs_;
    std::vector<vz::Node*> dots_;
    std::optional<size_t> openPage_;
    bool isBoxOpen_ = false; // the prizes of a donation box are shown
};

}
