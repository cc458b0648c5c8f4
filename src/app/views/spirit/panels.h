#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/spirit/widgets.h"
#include "vz/GridView.h"

namespace spirit {

/// Base of the windows of this feature. They are updated after each change.
class SpiritPanel : public LayerDialog
{
public:
    SpiritPanel(SpiritModel& model, std::string title, vz::Size size);
    void build() override;
    virtual void updateUI() = 0;

protected:
    /// The window's content, rebuilt after each change.
    vz::Node* sheet = nullptr;
    SpiritModel& model;
};

/// The spare spirits, to choose one for the hero.
class SpiritSelectPanel : public SpiritPanel
{
public:
    explicit SpiritSelectPanel(SpiritModel& model);
    void updateUI() override;

private:
    vz::Ptr<vz::Node> cellOf(const SpiritModel::Sprite& spirit);

    int64_t chosen_ = 0;
    vz::GridView<SpiritModel::Sprite>* list_ = nullptr;
};

/// Raises the level of the hero's spirit; continuously, while the button is held.
class SpiritUpLevelPanel : public SpiritPanel
{
public:
    explicit SpiritUpLevelPanel(SpiritModel& model);
    void build() override;
    void updateUI() override;

private:
    void showButton();
    void feed();
    void feedWhileHeld();

    int64_t shownLevel_ = 0;
    int64_t fedAtLevel_ = 0; // the level at which food was last sent
    double lastFeedTime_ = 0;
    bool isHeld_ = false;
    std::string price_;
    vz::Button* feed_ = nullptr; // kept while the rest is rebuilt, since a finger may hold it
    vz::Label* hint_ = nullptr;
};

class SpiritUpGradePanel : public SpiritPanel
{
public:
    explicit SpiritUpGradePanel(SpiritModel& model);
    void updateUI() override;
};

/// All spirits that the player has ever had, and a gift for each level of the book.
class SpiritBookPanel : public SpiritPanel
{
public:
    explicit SpiritBookPanel(SpiritModel& model);
    void build() override;
    void updateUI() override;

private:
    void showLevels(int64_t level);
};

}
