#pragma once
#include <functional>
#include <jsi/jsi.h>
#include <string>
#include <vector>

using namespace facebook::jsi;

using Action = std::function<Value(Runtime &, const Value *arguments, size_t count)>;
/** Adds a function to the object that scripts know as `__host`. */
using Define = std::function<void(const char *name, unsigned count, Action)>;

void defineFiles(const Define &);
void defineSqlite(const Define &);
void defineDates(const Define &);

[[noreturn]] void fail(Runtime &, const std::string &text);

std::string readText(Runtime &, const Value &);
Value makeText(Runtime &, const std::string &);
/** Reads a text, an ArrayBuffer, or a view with its buffer, offset and length. */
std::string readContent(Runtime &, const Value &);
Value makeBytes(Runtime &, std::vector<uint8_t>);

/** Returns a new ID for a timer, a database, a statement or a date format. */
int makeId();
