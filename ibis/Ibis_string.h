// The text that travels between the caller and the record library.
#pragma once

#include <cstddef>
#include <vector>

struct Ibis_String
{
  std::vector<char> text; // with the zero that ends it, or empty
};

Ibis_String* Ibis_string_create();
int Ibis_string_destroy(Ibis_String* s);
void Ibis_string_set(Ibis_String* s, const char* text);
std::size_t Ibis_string_length(const Ibis_String* s); // counts the zero that ends the text
char* Ibis_string_ptr(Ibis_String* s);                // null when it is empty
const char* Ibis_string_ptr(const Ibis_String* s);
void Ibis_string_copy(Ibis_String* dest, const Ibis_String* src);
void Ibis_string_realloc(Ibis_String* s, std::size_t size); // keeps the text that fits and adds zeros
