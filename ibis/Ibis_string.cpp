/*
 * Holds a text as a byte vector that includes the ending zero, or that is empty when there is no
 * text. Setting, copying and resizing end the run when memory is short, so callers have no status
 * to check. A null string ends the run when it is set, measured or pointed into, while copying and
 * resizing pass over it.
 */
#include "Ibis_string.h"

#include "skua.h"

#include <cstdio>
#include <cstring>
#include <exception>
#include <new>

static void require(const Ibis_String* s, const char* message)
{
  if (s) return;
  std::fputs(message, stderr);
  Skua_abort(-1);
}

Ibis_String* Ibis_string_create() { return new (std::nothrow) Ibis_String; }

int Ibis_string_destroy(Ibis_String* s)
{
  delete s;
  return 0;
}

void Ibis_string_set(Ibis_String* s, const char* text)
{
  require(s, "Attempt to set NULL Ibis_String\n");
  try {
    s->text = text ? std::vector<char>(text, text + std::strlen(text) + 1) : std::vector<char>();
  } catch (const std::exception&) {
    std::fputs("Oops Malloc failed\n", stderr);
    Skua_abort(-1);
  }
}

std::size_t Ibis_string_length(const Ibis_String* s)
{
  require(s, "Attempt to get length of NULL Ibis_String*\n");
  return s->text.size();
}

char* Ibis_string_ptr(Ibis_String* s) { return const_cast<char*>(Ibis_string_ptr(const_cast<const Ibis_String*>(s))); }

const char* Ibis_string_ptr(const Ibis_String* s)
{
  require(s, "Attempt to get length of NULL Ibis_String*\n");
  return s->text.empty() ? nullptr : s->text.data();
}

void Ibis_string_copy(Ibis_String* dest, const Ibis_String* src)
{
  if (!dest || !src) return;
  try {
    dest->text = src->text;
  } catch (const std::exception&) {
    std::fputs("Bugger\n", stderr);
    Skua_abort(-1);
  }
}

void Ibis_string_realloc(Ibis_String* s, std::size_t size)
{
  if (!s) return;
  try {
    const bool cut = size < s->text.size();
    s->text.resize(size);
    // Cutting loses the old ending zero, so the last byte kept becomes the new one: "abcdef" cut
    // to 4 gives "abc".
    if (cut && size) s->text.back() = 0;
  } catch (const std::exception&) {
    std::printf("Ibis_string_realloc: Can't malloc size %zu\n", size);
    Skua_abort(-1);
  }
}
