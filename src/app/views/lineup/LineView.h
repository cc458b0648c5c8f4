#pragma once
#include "app/models/RoleModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/Role.h"

namespace lineup {

/// Who fights and where: heroes are moved about on the field, or put there and taken away by their cards.
/// Other modes derive their own.
class LineView : public BaseView
{
public:
    void build() override;
    double onLoseFocus() override;

protected:
    using Units = RoleModel::Units;

    // --- what modes do otherwise
    virtual std::string title() const;
    virtual Units load() const;
    /// Tells the server; called once when the screen is left with another line-up than it came with.
    virtual void save(const Units& units);
    virtual size_t mostHeroes() const;

    const Units& units() const { return units_; }

private:
    void showField();
    void placeHeroes();
    void showCards();
    void showSum();
    void tapped(int64_t hero);
    bool drag(size_t slot, const vz::Touch& touch);

    Units units_, before_;
    vz::Node* field_ = nullptr;
    std::vector<vz::Sprite*> slots_;
    std::map<size_t, Role*> roles_; // by slot
    vz::Ref<vz::Node> cards_;
    float scrolled_ = 0;
    vz::Label* power_ = nullptr;
    vz::Label* limit_ = nullptr;
};

}
