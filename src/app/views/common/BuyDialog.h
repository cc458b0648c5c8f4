#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/QuantityPicker.h"
#include "vz/Events.h"

inline constexpr vz::Event<> CLOSE_COMMONBUYDIALOG_EVENT{"CLOSE_COMMONBUYDIALOG_EVENT"};

/// Asks for a quantity of an item: icon, name, quantity, and what the units cost or bring.
class QuantityDialog : public BaseConfirmDialog
{
public:
    struct Price
    {
        int64_t entry;
        double num; // for one unit
    };
    /// Ids of the dialog's texts.
    struct Words
    {
        int64_t title, ok, quantity, price;
    };
    static const Words BUYING;

    void build() override;
    int64_t quantity() const { return picker ? picker->quantity() : 1; }

protected:
    QuantityDialog(Item::Data good, std::vector<Price> prices, int64_t most, const Words& words = BUYING);
    /// The cost of so many units. Override it when the price isn't the same for each.
    virtual double costOf(const Price& price, int64_t quantity) const
    {
        return price.num * static_cast<double>(quantity);
    }
    /// Called after the quantity has changed.
    virtual void changed() {}
    /// A price that the player can't pay, or null. OK then only says so, and the dialog stays open.
    virtual const Price* unaffordablePrice() const { return nullptr; }
    /// The displayed quantity and maximum. When items are composed, these count what is used up, not what comes out.
    virtual std::pair<int64_t, int64_t> shownCounts() const { return {quantity(), most_}; }

    Item::Data good_;
    std::vector<Price> prices_;
    int64_t most_;
    QuantityPicker* picker = nullptr;
    std::vector<vz::Label*> amounts;

private:
    void showPrices();
    void show();

    Words words_;
    vz::Label* quantityLabel_ = nullptr;
    vz::Label* maximumLabel_ = nullptr;
};

/// For goods that cost several currencies. Only as many can be chosen as the player can pay for.
class CommonBuyDialog : public QuantityDialog
{
public:
    struct Options
    {
        Item::Data goods;
        std::vector<Price> costs;
        int64_t maxNum = 999;
        std::function<void(int64_t quantity)> okFun;
    };
    explicit CommonBuyDialog(Options options);
    void build() override;

private:
    const Price* unaffordablePrice() const override;
    void changed() override;
    void onOk() override;
    std::function<void(int64_t)> buy_;
};

/// For goods that cost one currency. Its buttons stop at what the player can pay for, and OK refuses more.
class BuyGoodsDialog : public QuantityDialog
{
public:
    struct Options
    {
        Item::Data good;
        Price price;
        int64_t max_num = 1;
        std::function<void(int64_t quantity)> callBack;
    };
    explicit BuyGoodsDialog(Options options);

private:
    int64_t affordable() const;
    void changed() override;
    void onOk() override;
    std::function<void(int64_t)> buy_;
};

/// Says what is missing and where to get it.
class ResNotEnoughConfirm : public BaseConfirmDialog
{
public:
    explicit ResNotEnoughConfirm(int64_t resource) : BaseConfirmDialog({}), resource_(resource) {}
    void build() override;

private:
    int64_t resource_;
};
