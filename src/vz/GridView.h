#pragma once
#include "vz/ScrollView.h"
#include <iterator>

namespace vz {

struct GridOptions
{
    Size view;
    Size cell;       // empty: the size of the first cell
    int columns = 1; // in a grid that scrolls sideways: rows
    Vec2 gap;        // between cells; negative lets them overlap
    Insets margin;
    ScrollView::Way way = ScrollView::Way::Down;
    int atOnce = 8;   // cells created at once; the others follow, one a frame
    double pause = 0; // seconds between those that follow
};

/// A scrolling list or grid with a cell for each record. The cells of long lists are created over several frames, so
/// that a screen opens at once.
template<class Record>
class GridView : public ScrollView
{
public:
    using MakeCell = std::function<Ptr<Node>(const Record& record, int index)>;

    GridView(const GridOptions& options, MakeCell makeCell)
        : ScrollView(options.view, options.way), options_(options), makeCell_(std::move(makeCell))
    {}

    /// Replaces all records and scrolls to the top.
    template<class Records>
    void fill(const Records& records)
    {
        clear();
        refill(records);
    }
    /// Replaces all records and keeps the scroll position.
    template<class Records>
    void refill(const Records& records)
    {
        removeAll();
        for (auto& record : records)
            items_.push_back({record, nullptr});
        startFilling();
    }
    void insert(Record record, int index = -1)
    {
        auto at = index < 0 || index > count() ? items_.end() : items_.begin() + index;
        items_.insert(at, {std::move(record), nullptr});
        startFilling();
    }
    void removeAt(int index)
    {
        if (index < 0 || index >= count())
            return;
        if (items_[index].cell)
            items_[index].cell->remove();
        items_.erase(items_.begin() + index);
        arrange();
    }
    void clear()
    {
        removeAll();
        arrange();
        scrollTo(0);
    }
    /// Replaces the cell of a record that has changed.
    void refresh(int index, const Record& record)
    {
        if (index < 0 || index >= count())
            return;
        if (items_[index].cell)
            items_[index].cell->remove();
        items_[index] = {record, nullptr};
        createCell(index);
        arrange();
    }

    /// The height that so many records need in a list that scrolls down.
    float heightOf(int records) const
    {
        auto& o = options_;
        int lines = (records + o.columns - 1) / std::max(o.columns, 1);
        return o.margin.top + o.margin.bottom + static_cast<float>(lines) * (o.cell.h + o.gap.y) -
               (lines ? o.gap.y : 0);
    }
    int count() const { return static_cast<int>(items_.size()); }
    const Record& record(int index) const { return items_[index].record; }
    /// Null while the cell hasn't been created yet.
    template<class Cell = Node>
    Cell* cell(int index) const
    {
        return index >= 0 && index < count() ? static_cast<Cell*>(items_[index].cell.get()) : nullptr;
    }

    /// Called after all cells have been created.
    std::function<void()> onFilled;

private:
    struct Item
    {
        Record record;
        Ptr<Node> cell;
    };

    /// Removes all records and their cells.
    void removeAll()
    {
        filling_.stop();
        for (auto& item : items_)
            if (item.cell)
                item.cell->remove();
        items_.clear();
    }
    void startFilling()
    {
        filling_.stop();
        for (int made = 0; made < options_.atOnce; made++)
            if (!createNextCell())
                break;
        arrange();
        continueFilling();
    }
    void continueFilling()
    {
        if (std::ranges::all_of(items_, [](auto& item) { return item.cell != nullptr; })) {
            if (onFilled)
                nextFrame([this] { // when the screen that fills the list exists completely
                    if (onFilled)  // it may have been taken back
                        onFilled();
                });
            return;
        }
        filling_ = after(options_.pause, [this] {
            createNextCell();
            arrange();
            continueFilling();
        });
    }
    /// Creates the next missing cell, beginning with those in view. False when none is missing.
    bool createNextCell()
    {
        int first = firstInView();
        for (int i = 0; i < count(); i++)
            if (int next = (first + i) % count(); !items_[next].cell) {
                createCell(next);
                return true;
            }
        return false;
    }
    /// The first record that is in view, or 0 when the list is scrolled beyond its records.
    int firstInView() const
    {
        auto& o = options_;
        float step = isSideways() ? o.cell.w + o.gap.x : o.cell.h + o.gap.y;
        float passed = offset() - (isSideways() ? o.margin.left : o.margin.top);
        int first = step > 0 && passed > 0 ? static_cast<int>(passed / step) * o.columns : 0;
        return first < count() ? first : 0;
    }
    /// Creates the cell of a record. `arrange` then places it.
    void createCell(int index)
    {
        auto cell = makeCell_(items_[index].record, index);
        if (!cell) // the record has nothing to show; its place stays free
            cell = make<Node>();
        if (options_.cell.w <= 0) // no size was given: all cells get the room of the first one
            options_.cell = cell->size;
        items_[index].cell = cell;
        content()->attach(cell);
    }
    /// Sets the size of the content and places the cells. A line is a row of cells or, in a grid that scrolls sideways,
    /// a column.
    void arrange()
    {
        auto& o = options_;
        int lines = (count() + o.columns - 1) / std::max(o.columns, 1);
        float stepX = o.cell.w + o.gap.x, stepY = o.cell.h + o.gap.y;
        if (isSideways())
            setContentSize({std::max(size.w, o.margin.left + o.margin.right + static_cast<float>(lines) * stepX -
                                                 (lines ? o.gap.x : 0)),
                            size.h});
        else
            setContentSize({size.w, std::max(size.h, heightOf(count()))});
        for (int i = 0; i < count(); i++) {
            if (!items_[i].cell)
                continue;
            auto across = static_cast<float>(i % o.columns), along = static_cast<float>(i / o.columns);
            float column = isSideways() ? along : across, row = isSideways() ? across : along;
            Vec2 corner{o.margin.left + column * stepX, content()->size.h - o.margin.top - row * stepY - o.cell.h};
            auto& cell = *items_[i].cell;
            cell.position = corner + Vec2{o.cell.w * cell.anchor.x, o.cell.h * cell.anchor.y};
        }
    }

    GridOptions options_;
    MakeCell makeCell_;
    std::vector<Item> items_;
    Timer filling_;
};

}
