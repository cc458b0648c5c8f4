#pragma once
#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

namespace logic {

/// The memory of one wave. Units, castings and effects point to one another until the wave ends, so everything is freed
/// together at the end.
class Arena
{
public:
    Arena() = default;
    Arena(const Arena&) = delete;
    Arena& operator=(const Arena&) = delete;
    ~Arena();

    template<class T, class... Arguments>
    T* make(Arguments&&... arguments)
    {
        T* made = new (take(sizeof(T), alignof(T))) T(std::forward<Arguments>(arguments)...);
        if constexpr (!std::is_trivially_destructible_v<T>)
            destructors_.push_back({made, [](void* object) { static_cast<T*>(object)->~T(); }});
        return made;
    }

    /// So many objects, each made by its default constructor.
    template<class T>
    std::span<T> makeArray(size_t count)
    {
        static_assert(std::is_class_v<T>);                  // plain numbers have no constructor and would stay unset
        static_assert(std::is_trivially_destructible_v<T>); // the arena won't destroy them
        T* made = static_cast<T*>(take(sizeof(T) * count, alignof(T)));
        std::uninitialized_default_construct_n(made, count);
        return {made, count};
    }

    void* take(size_t size, size_t alignment)
    {
        size_t at = (used_ + alignment - 1) & ~(alignment - 1);
        if (at + size > room_) {
            addBlock(size);
            at = 0;
        }
        used_ = at + size;
        return blocks_.back().get() + at;
    }

private:
    struct Destructor
    {
        void* object;
        void (*end)(void*);
    };

    void addBlock(size_t atLeast);

    std::vector<std::unique_ptr<std::byte[]>> blocks_;
    size_t used_ = 0;
    size_t room_ = 0;
    std::vector<Destructor> destructors_;
};

/// A growing list with memory from the arena. A copy shares the entries: only copy lists that don't grow any more.
template<class T>
class List
{
    static_assert(std::is_trivially_copyable_v<T>);

public:
    explicit List(Arena& arena) : arena_(&arena) {}

    void push_back(T entry)
    {
        if (size_ == room_)
            grow();
        data_[size_++] = entry;
    }
    void insert(size_t position, T entry)
    {
        push_back(entry);
        for (size_t i = size_ - 1; i > position; --i)
            data_[i] = data_[i - 1];
        data_[position] = entry;
    }
    void erase(size_t position)
    {
        for (size_t i = position + 1; i < size_; ++i)
            data_[i - 1] = data_[i];
        --size_;
    }
    /// Removes all entries that pass the test; the others keep their order.
    template<class Test>
    void drop(Test test)
    {
        size_t kept = 0;
        for (size_t i = 0; i < size_; ++i)
            if (!test(data_[i]))
                data_[kept++] = data_[i];
        size_ = static_cast<uint32_t>(kept);
    }
    void clear() { size_ = 0; }

    size_t size() const { return size_; }
    bool empty() const { return size_ == 0; }
    T& operator[](size_t i) { return data_[i]; }
    const T& operator[](size_t i) const { return data_[i]; }
    T& back() { return data_[size_ - 1]; }
    T* begin() { return data_; }
    T* end() { return data_ + size_; }
    const T* begin() const { return data_; }
    const T* end() const { return data_ + size_; }

private:
    void grow()
    {
        const uint32_t room = room_ ? room_ * 2 : 8;
        T* data = static_cast<T*>(arena_->take(sizeof(T) * room, alignof(T)));
        for (size_t i = 0; i < size_; ++i)
            new (data + i) T(data_[i]);
        data_ = data;
        room_ = room;
    }

    Arena* arena_;
    T* data_ = nullptr;
    uint32_t size_ = 0;
    uint32_t room_ = 0;
};

}
