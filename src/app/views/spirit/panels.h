#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/spirit/pieces.h"
#include "vz/GridView.h"

namespace spirit {

/// A window over the screen that follows what changes while it is open.
class SpiritPanel : public LayerDialog
{
public:
    SpiritPanel(SpiritModel& model, std::string title, vz::Size size);
    void build() override;
    virtual void updateUI() = 0;

protected:
    /// Everything in it, made anew with each change.
    vz::Node* sheet = nullptr;
    SpiritModel& model;
};

/// The spirits that nobody wears, for the chosen hero.
class SpiritSelectPanel : public SpiritPanel
{
public:
    explicit SpiritSelectPanel(SpiritModel& model);
    void updateUI() override;

private:
    vz::Ptr<vz::Node> cellOf(const SpiritModel::Sprite& sprite);

    int64_t chosen_ = 0;
    vz::GridView<SpiritModel::Sprite>* list_ = nullptr;
};

/// One level more for the worn spirit; as long as the button is held, one after the other.
class SpiritUpLevelPanel : public SpiritPanel
{
public:
    explicit SpiritUpLevelPanel(SpiritModel& model);
    void build() override;
    void updateUI() override;

private:
    void showButton();
    void feed();
    void feedOn();

    int64_t shownLevel_ = 0;
    int64_t fedAt_ = 0; // the level at which food was last sent
    double lastBite_ = 0;
    bool isHeld_ = false;
    std::string price_;
    vz::Button* feed_ = nullptr; // stays under the finger while the rest is made anew
    vz::Label* hint_ = nullptr;
};

class SpiritUpGradePanel : public SpiritPanel
{
public:
    explicit SpiritUpGradePanel(SpiritModel& model);
    void updateUI() override;
};

/// Everybody who was ever met, and a gift for each level of the book.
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
