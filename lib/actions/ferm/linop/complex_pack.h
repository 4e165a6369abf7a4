// One complex number from each of several sites, side by side in a vector register.
#pragma once

#include "wren_sitetypes.h"

#include <cstring>
#include <utility>

namespace Kestrel {
template <int n> struct Doubles
{
  // vector_size counts bytes, 8 to a double: Doubles<8> gives a vector of 64 bytes, which holds
  // one complex number from each of four sites.
  typedef double Vector __attribute__((vector_size(8 * n)));
};

template <int sites> class ComplexPack
{
  using Numbers = typename Doubles<2 * sites>::Vector; // real, imaginary, real, ...
  using Two = Doubles<4>::Vector;

public:
  static constexpr int width = sites;

  // A plain declaration leaves the numbers unset, but ComplexPack<1>{} is zero, because empty
  // braces clear an object whose constructor is defaulted here.
  ComplexPack() = default;

  // x[k] = the complex number k that follows each of the addresses, for even n.
  template <int n> static WREN_INLINE void load(const double* const (&from)[sites], ComplexPack* x)
  {
    // Goes in steps of two complex numbers, so an odd n would touch one number past the end.
    // memcpy asks for no alignment of the addresses.
    for (int k = 0; k < n; k += 2)
      if constexpr (sites == 1) {
        std::memcpy(&x[k].x, from[0] + 2 * k, sizeof x->x);
        std::memcpy(&x[k + 1].x, from[0] + 2 * k + 2, sizeof x->x);
      } else {
        const auto two = [&](int site) {
          Two numbers;
          std::memcpy(&numbers, from[site] + 2 * k, sizeof numbers);
          return numbers;
        };
        if constexpr (sites == 4) {
          // low holds numbers k and k + 1 of site 0, then those of site 1; high does the same for
          // sites 2 and 3. The shuffles below gather number k of the four sites, then number k +
          // 1: indices 4, 5 pick number k of site 1.
          const auto low = __builtin_shufflevector(two(0), two(1), 0, 1, 2, 3, 4, 5, 6, 7);
          const auto high = __builtin_shufflevector(two(2), two(3), 0, 1, 2, 3, 4, 5, 6, 7);
          x[k] = __builtin_shufflevector(low, high, 0, 1, 4, 5, 8, 9, 12, 13);
          x[k + 1] = __builtin_shufflevector(low, high, 2, 3, 6, 7, 10, 11, 14, 15);
        } else {
          x[k] = __builtin_shufflevector(two(0), two(1), 0, 1, 4, 5);
          x[k + 1] = __builtin_shufflevector(two(0), two(1), 2, 3, 6, 7);
        }
      }
  }
  template <int n> static WREN_INLINE void store(double* const (&to)[sites], const ComplexPack* x)
  {
    for (int k = 0; k < n; k += 2) {
      const auto put = [&](int site, const auto& numbers) { std::memcpy(to[site] + 2 * k, &numbers, sizeof numbers); };
      const Numbers &a = x[k].x, &b = x[k + 1].x;
      if constexpr (sites == 4) {
        // Undoes the shuffles of load: indices 0, 1 take site 0 from a, and 8, 9 take it from b,
        // whose numbers count from 8.
        put(0, __builtin_shufflevector(a, b, 0, 1, 8, 9));
        put(1, __builtin_shufflevector(a, b, 2, 3, 10, 11));
        put(2, __builtin_shufflevector(a, b, 4, 5, 12, 13));
        put(3, __builtin_shufflevector(a, b, 6, 7, 14, 15));
      } else if constexpr (sites == 2) {
        put(0, __builtin_shufflevector(a, b, 0, 1, 4, 5));
        put(1, __builtin_shufflevector(a, b, 2, 3, 6, 7));
      } else {
        std::memcpy(to[0] + 2 * k, &a, sizeof a);
        std::memcpy(to[0] + 2 * k + 2, &b, sizeof b);
      }
    }
  }
  void set(int site, const Wren::RComplex<double>& z)
  {
    x[2 * site] = z.real();
    x[2 * site + 1] = z.imag();
  }

  friend WREN_INLINE ComplexPack operator+(const ComplexPack& a, const ComplexPack& b) { return a.x + b.x; }
  friend WREN_INLINE ComplexPack operator*(double a, const ComplexPack& b) { return a * b.x; }

  // a + i^power b
  friend WREN_INLINE ComplexPack addTimesPowerOfI(const ComplexPack& a, int power, const ComplexPack& b)
  {
    // The mask takes the power modulo 4, also for negative ones: 5 acts as 1 and -1 as 3.
    switch (power & 3) {
    case 0:
      return a.x + b.x;
    case 1:
      // i (2 + 3i) = -3 + 2i: the parts are swapped to 3, 2 and the first changes sign.
      return a.x + b.template arranged<1, 0>() * constant(-1, 1);
    case 2:
      return a.x - b.x;
    default:
      return a.x + b.template arranged<1, 0>() * constant(1, -1);
    }
  }

private:
  template <int> friend class ComplexPackSum;
  WREN_INLINE ComplexPack(const Numbers& x) : x(x) {}

  // Numbers re and im of every complex number in its real and its imaginary place.
  template <int re, int im> WREN_INLINE Numbers arranged() const
  {
    return [this]<int... k>(std::integer_sequence<int, k...>)
    {
      // k - k % 2 is where the pair of k starts. For arranged<1, 0>, k = 4 picks number 5 and k =
      // 5 picks number 4, which is a swap.
      return __builtin_shufflevector(x, x, (k - k % 2 + (k % 2 ? im : re))...);
    }
    (std::make_integer_sequence<int, 2 * sites>());
  }
  static WREN_INLINE Numbers constant(double re, double im)
  {
    return [=]<int... k>(std::integer_sequence<int, k...>) { return Numbers{(k % 2 ? im : re)...}; }
    (std::make_integer_sequence<int, 2 * sites>());
  }

  Numbers x;
};

// A sum of products a b. The i of b's imaginary parts is applied once, at the end.
template <int sites> class ComplexPackSum
{
  using Pack = ComplexPack<sites>;

public:
  // b is used with several a: its parts are spread once.
  struct Factor
  {
    WREN_INLINE Factor(const Pack& b) : re(b.template arranged<0, 0>()), im(b.template arranged<1, 1>()) {}
    typename Pack::Numbers re, im;
  };
  WREN_INLINE void add(const Pack& a, const Factor& b)
  {
    // For a = 1 + 2i and b = 3 + 4i, re gains (3, 6) and im gains (4, 8); value() then forms (3,
    // 6) + i (4, 8) = -5 + 10i.
    re += a.x * b.re;
    im += a.x * b.im;
  }
  WREN_INLINE Pack value() const { return addTimesPowerOfI(Pack(re), 1, Pack(im)); }

private:
  typename Pack::Numbers re{}, im{};
};
} // namespace Kestrel
