#include "DML.h"

#include "DML_route.h"

#include <array>
#include <bit>
#include <cstring>

#ifdef __PCLMUL__
#include <immintrin.h>
#endif

// CRC-32 of ISO-HDLC: the remainder of the message as a polynomial over GF(2), the lowest bit being the highest power.
static constexpr std::uint32_t polynomial = 0xEDB88320;

// table[k][b]: the byte b with k zero bytes behind it.
static constexpr auto table = [] {
  std::array<std::array<std::uint32_t, 256>, 8> t{};
  for (std::uint32_t b = 0; b < 256; ++b) {
    std::uint32_t crc = b;
    for (int bit = 0; bit < 8; ++bit) crc = crc >> 1 ^ (crc & 1 ? polynomial : 0);
    t[0][b] = crc;
  }
  for (int k = 1; k < 8; ++k)
    for (int b = 0; b < 256; ++b) t[k][b] = t[k - 1][b] >> 8 ^ t[0][t[k - 1][b] & 0xFF];
  return t;
}();

// Eight bytes a step, each from its own table.
static std::uint32_t crcByTable(std::uint32_t crc, const unsigned char* p, std::size_t n)
{
  for (; n >= 8; p += 8, n -= 8) {
    const std::uint32_t low = crc ^ (p[0] | p[1] << 8 | p[2] << 16 | std::uint32_t(p[3]) << 24);
    crc = table[7][low & 0xFF] ^ table[6][low >> 8 & 0xFF] ^ table[5][low >> 16 & 0xFF] ^ table[4][low >> 24] ^
          table[3][p[4]] ^ table[2][p[5]] ^ table[1][p[6]] ^ table[0][p[7]];
  }
  for (; n; ++p, --n) crc = crc >> 8 ^ table[0][(crc ^ *p) & 0xFF];
  return crc;
}

#ifdef __PCLMUL__
// x^n modulo the polynomial, as the carry-less product of reflected words wants it: one place higher.
static consteval long long power(int n)
{
  std::uint32_t r = 0x80000000;
  for (int i = 0; i < n; ++i) r = r >> 1 ^ (r & 1 ? polynomial : 0);
  return (long long)r << 1;
}

// a, moved ahead of the bits that the two powers of x in k stand for, and b: congruent to the message a .. b.
static inline __m128i fold(__m128i a, __m128i b, __m128i k)
{
  return _mm_xor_si128(b, _mm_xor_si128(_mm_clmulepi64_si128(a, k, 0x00), _mm_clmulepi64_si128(a, k, 0x11)));
}

// Folds 64 bytes a step into four remainders and those into one, whose CRC is the message's.
static std::uint32_t crcByFolding(std::uint32_t crc, const unsigned char*& p, std::size_t& n)
{
  const __m128i by64 = _mm_set_epi64x(power(512 - 32), power(512 + 32));
  const __m128i by16 = _mm_set_epi64x(power(128 - 32), power(128 + 32));
  alignas(64) __m128i r[4];
#if defined __VPCLMULQDQ__ && defined __AVX512F__
  const __m512i k = _mm512_maskz_broadcast_i32x4(0xFFFF, by64);
  __m512i all = _mm512_xor_si512(_mm512_loadu_si512(p), _mm512_zextsi128_si512(_mm_cvtsi32_si128(int(crc))));
  for (p += 64, n -= 64; n >= 64; p += 64, n -= 64)
    all = _mm512_ternarylogic_epi64(_mm512_clmulepi64_epi128(all, k, 0x00), _mm512_clmulepi64_epi128(all, k, 0x11),
                                    _mm512_loadu_si512(p), 0x96); // exclusive or of the three
  _mm512_store_si512(r, all);
#else
  const auto load = [&p](int i) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(p) + i); };
  for (int i = 0; i < 4; ++i) r[i] = load(i);
  r[0] = _mm_xor_si128(r[0], _mm_cvtsi32_si128(int(crc)));
  for (p += 64, n -= 64; n >= 64; p += 64, n -= 64)
    for (int i = 0; i < 4; ++i) r[i] = fold(r[i], load(i), by64);
#endif
  for (int i = 1; i < 4; ++i) r[0] = fold(r[0], r[i], by16);

  unsigned char rest[16];
  _mm_storeu_si128(reinterpret_cast<__m128i*>(rest), r[0]);
  return crcByTable(0, rest, sizeof rest);
}
#endif

std::uint32_t DML_crc32(std::uint32_t crc, const void* buffer, std::size_t length)
{
  if (!buffer) return 0;
  auto* p = static_cast<const unsigned char*>(buffer);
  crc = ~crc;
#ifdef __PCLMUL__
  if (length >= 64) crc = crcByFolding(crc, p, length);
#endif
  return ~crcByTable(crc, p, length);
}

void DML_checksum_init(DML_Checksum* checksum) { *checksum = {}; }

void DML_checksum_accum(DML_Checksum* checksum, DML_SiteRank rank, const char* datum, std::size_t size)
{
  const std::uint32_t crc = DML_crc32(0, datum, size);
  checksum->suma ^= std::rotl(crc, int(rank % 29));
  checksum->sumb ^= std::rotl(crc, int(rank % 31));
}

void DML_checksum_combine(DML_Checksum* checksum)
{
  DML_global_xor(&checksum->suma);
  DML_global_xor(&checksum->sumb);
}

void DML_checksum_peq(DML_Checksum* a, const DML_Checksum* b)
{
  a->suma ^= b->suma;
  a->sumb ^= b->sumb;
}
