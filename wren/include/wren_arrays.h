// Arrays with one, two, three or any number of indices over any element type, the last index running fastest.
#pragma once

#include <array>
#include <new>
#include <type_traits>
#include <utility>

namespace Wren {
template <class T> class multi1d;

namespace Internal {
struct ArrayMessages
{
  const char* borrowed; // resizing an array that borrows its elements
  const char* noMemory;
  const char* unset; // assigning a value to an array without storage
};

template <class Extents> inline constexpr ArrayMessages arrayMessages{};
template <>
inline constexpr ArrayMessages arrayMessages<std::array<int, 1>>{"invalid resize in 1d\n",
                                                                 "Unable to allocate memory in multi1d::resize()\n",
                                                                 "multi1d: left hand side not initialized in =\n"};
template <>
inline constexpr ArrayMessages arrayMessages<std::array<int, 2>>{
    "invalid resize in 2d\n", "Unable to new memory in multi2d::resize()\n", "left hand side not initialized\n"};
template <>
inline constexpr ArrayMessages arrayMessages<std::array<int, 3>>{
    "invalid resize in 3d\n", "Unable to new memory in multi3d::resize() \n", "left hand side not initialized\n"};
template <>
inline constexpr ArrayMessages arrayMessages<multi1d<int>>{
    "invalid resize in Nd\n", "Unable to new memory in multiNd::resize()\n", "left hand side not initialized\n"};

// Prints what was done wrong with an array and ends the run on every process with status 1.
[[noreturn]] void arrayMisused(const char* message);
[[noreturn]] void arrayWithoutMemory(const char* message);

// What every array consists of: its extents and its elements. An array owns its elements, or borrows them from a larger
// array that has to outlive it.
template <class T, class Extents> class ArrayStorage
{
public:
  // The first of the elements, which lie in one piece with the last index running fastest.
  T* begin() { return first; }
  T* end() { return first + count; }
  const T* begin() const { return first; }
  const T* end() const { return first + count; }

protected:
  Extents extents{};

  ArrayStorage() = default;
  explicit ArrayStorage(const Extents& extents) { allocate(extents); }
  ArrayStorage(T* first, const Extents& extents)
      : extents(extents), first(first), count(static_cast<int>(volume(extents))), borrowed(true)
  {
  }
  ArrayStorage(const ArrayStorage& other) : ArrayStorage(other.extents) { copy(other); }
  ArrayStorage(ArrayStorage&& other) noexcept
  {
    if (other.borrowed) {
      allocate(other.extents);
      copy(other);
    } else
      swap(other);
  }
  ~ArrayStorage()
  {
    if (!borrowed) delete[] first;
  }

  ArrayStorage& operator=(const ArrayStorage& other)
  {
    if (this == &other) return *this;
    if (!isRow) requireOwned();
    if (count != other.count) resize(other.extents);
    extents = other.extents;
    copy(other);
    return *this;
  }

  // Takes over the other array's memory if the sizes differ and that memory is not borrowed. Otherwise assigns the
  // elements one by one.
  ArrayStorage& operator=(ArrayStorage&& other)
  {
    if (this == &other || other.borrowed) return *this = std::as_const(other);
    if (!isRow || count != other.count) requireOwned();
    if (count == other.count) {
      extents = other.extents;
      for (int i = 0; i < count; ++i) first[i] = std::move(other.first[i]);
    } else
      swap(other);
    return *this;
  }

  void resize(const Extents& newExtents)
  {
    requireOwned();
    delete[] std::exchange(first, nullptr);
    allocate(newExtents);
  }

  template <class T1> void fill(const T1& value)
  {
    if (!first) arrayMisused(messages.unset);
    for (T& element : *this) element = value;
  }

private:
  static constexpr const ArrayMessages& messages = arrayMessages<Extents>;
  static constexpr bool isRow = std::is_same_v<Extents, std::array<int, 1>>; // borrowed rows take assignments

  T* first = nullptr;
  int count = 0;
  bool borrowed = false;

  static long volume(const Extents& extents)
  {
    long product = extents.size() > 0;
    for (int extent : extents) product *= extent;
    return product;
  }

  void requireOwned() const
  {
    if (borrowed) arrayMisused(messages.borrowed);
  }

  void allocate(const Extents& newExtents)
  {
    const long n = volume(newExtents);
    count = static_cast<int>(n);
    if (count == n && n >= 0) first = new (std::nothrow) T[n];
    if (!first) arrayWithoutMemory(messages.noMemory);
    extents = newExtents;
  }

  void copy(const ArrayStorage& other)
  {
    for (int i = 0; i < count; ++i) first[i] = other.first[i];
  }

  void swap(ArrayStorage& other) noexcept
  {
    std::swap(extents, other.extents);
    std::swap(first, other.first);
    std::swap(count, other.count);
  }
};
} // namespace Internal

template <class T> class multi2d;
template <class T> class multi3d;

// An array with one index. As in all arrays of this library, indices are not checked, new numbers are uninitialised,
// and resize() discards the old contents even if the size stays.
template <class T> class multi1d : public Internal::ArrayStorage<T, std::array<int, 1>>
{
  using Storage = Internal::ArrayStorage<T, std::array<int, 1>>;

public:
  multi1d() = default;
  explicit multi1d(int n) : Storage({n}) {}

  int size() const { return this->extents[0]; }
  T& operator[](int i) { return this->begin()[i]; }
  const T& operator[](int i) const { return this->begin()[i]; }

  void resize(int n) { Storage::resize({n}); }
  template <class T1> void resize(const multi1d<T1>&, int n) { resize(n); }

  // Assigns one value to every element.
  template <class T1>
  requires std::is_assignable_v<T&, const T1&> multi1d& operator=(const T1& value)
  {
    this->fill(value);
    return *this;
  }

  multi1d& operator+=(const multi1d& other)
  {
    if (size() != other.size()) Internal::arrayMisused("multi1d: Sizes incompatible in +=\n");
    for (int i = 0; i < size(); ++i) (*this)[i] += other[i];
    return *this;
  }

  multi1d& operator-=(const multi1d& other)
  {
    if (size() != other.size()) Internal::arrayMisused("multi1d: Sizes incompatible in -=\n");
    for (int i = 0; i < size(); ++i) (*this)[i] -= other[i];
    return *this;
  }

private:
  friend class multi2d<T>;
  multi1d(T* first, int n) : Storage(first, {n}) {}
};

template <class T> class multi2d : public Internal::ArrayStorage<T, std::array<int, 2>>
{
  using Storage = Internal::ArrayStorage<T, std::array<int, 2>>;

public:
  multi2d() = default;
  multi2d(int rows, int rowLength) : Storage({rows, rowLength}) {}

  int rowCount() const { return this->extents[0]; }
  int rowLength() const { return this->extents[1]; }

  // Row i, as an array that borrows its elements from this one: writing to it changes this array.
  multi1d<T> operator[](int i) { return row(i); }
  const multi1d<T> operator[](int i) const { return const_cast<multi2d*>(this)->row(i); }

  void resize(int rows, int rowLength) { Storage::resize({rows, rowLength}); }

  // Assigns one value to every element.
  template <class T1>
  requires std::is_assignable_v<T&, const T1&> multi2d& operator=(const T1& value)
  {
    this->fill(value);
    return *this;
  }

private:
  friend class multi3d<T>;
  multi2d(T* first, int rows, int rowLength) : Storage(first, {rows, rowLength}) {}

  multi1d<T> row(int i) { return {this->begin() + long(i) * rowLength(), rowLength()}; }
};

template <class T> class multi3d : public Internal::ArrayStorage<T, std::array<int, 3>>
{
  using Storage = Internal::ArrayStorage<T, std::array<int, 3>>;

public:
  multi3d() = default;
  multi3d(int planes, int rows, int rowLength) : Storage({planes, rows, rowLength}) {}

  int planeCount() const { return this->extents[0]; }
  int rowCount() const { return this->extents[1]; }
  int rowLength() const { return this->extents[2]; }

  // Plane i, as an array that borrows its elements from this one: writing to it changes this array.
  multi2d<T> operator[](int i) { return plane(i); }
  const multi2d<T> operator[](int i) const { return const_cast<multi3d*>(this)->plane(i); }

  void resize(int planes, int rows, int rowLength) { Storage::resize({planes, rows, rowLength}); }

  // Assigns one value to every element.
  template <class T1>
  requires std::is_assignable_v<T&, const T1&> multi3d& operator=(const T1& value)
  {
    this->fill(value);
    return *this;
  }

private:
  multi2d<T> plane(int i) { return {this->begin() + long(i) * rowCount() * rowLength(), rowCount(), rowLength()}; }
};

// An array with any number of indices. Its extents are given as a list, and so are the indices of an element.
template <class T> class multiNd : public Internal::ArrayStorage<T, multi1d<int>>
{
  using Storage = Internal::ArrayStorage<T, multi1d<int>>;

public:
  multiNd() = default;
  explicit multiNd(const multi1d<int>& extents) : Storage(extents) {}

  const multi1d<int>& size() const { return this->extents; }
  T& operator[](const multi1d<int>& index) { return this->begin()[position(index)]; }
  const T& operator[](const multi1d<int>& index) const { return this->begin()[position(index)]; }

  void resize(const multi1d<int>& extents) { Storage::resize(extents); }

  // Assigns one value to every element.
  template <class T1>
  requires std::is_assignable_v<T&, const T1&> multiNd& operator=(const T1& value)
  {
    this->fill(value);
    return *this;
  }

private:
  long position(const multi1d<int>& index) const
  {
    if (index.size() != size().size()) Internal::arrayMisused("multiNd: improper rank of array indices\n");
    long position = 0;
    for (int k = 0; k < index.size(); ++k) position = position * size()[k] + index[k];
    return position;
  }
};
} // namespace Wren
