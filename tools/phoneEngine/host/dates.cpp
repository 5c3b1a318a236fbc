#include "host.h"

#include <algorithm>
#include <map>
#include <unicode/ucal.h>
#include <unicode/udat.h>
#include <unicode/udatpg.h>

// The parts that the date formats of Android and Apple are made of.

static std::map<int, UDateFormat *> formats;

/** Returns the format's ID and the pattern for the skeleton. */
static Value openFormat(Runtime &rt, const Value *args, size_t) {
  auto locale = readText(rt, args[0]);
  auto skeleton = args[1].asString(rt).utf16(rt), timeZone = args[2].asString(rt).utf16(rt);
  UErrorCode status = U_ZERO_ERROR;
  auto *generator = udatpg_open(locale.c_str(), &status);
  std::u16string pattern(200, 0);
  pattern.resize(udatpg_getBestPattern(generator, skeleton.data(), skeleton.size(), pattern.data(),
                                       pattern.size(), &status));
  udatpg_close(generator);
  auto *format = udat_open(UDAT_PATTERN, UDAT_PATTERN, locale.c_str(), timeZone.data(),
                           timeZone.size(), pattern.data(), pattern.size(), &status);
  if (U_FAILURE(status)) fail(rt, u_errorName(status));
  int id = makeId();
  formats[id] = format;
  Array result(rt, 2);
  result.setValueAtIndex(rt, 0, id);
  result.setValueAtIndex(rt, 1, String::createFromUtf16(rt, pattern));
  return Value(rt, result);
}

/** Returns the text, followed by the kind, start and end of each field. */
static Value format(Runtime &rt, const Value *args, size_t) {
  UErrorCode status = U_ZERO_ERROR;
  auto *fields = ufieldpositer_open(&status);
  char16_t buffer[300];
  int size = udat_formatForFields(formats.at(args[0].asNumber()), args[1].asNumber(), buffer, 300,
                                  fields, &status);
  if (U_FAILURE(status)) fail(rt, u_errorName(status));
  std::vector<int> places;
  int kind, begin, end;
  while ((kind = ufieldpositer_next(fields, &begin, &end)) >= 0) {
    places.insert(places.end(), {kind, begin, end});
  }
  ufieldpositer_close(fields);
  Array result(rt, places.size() + 1);
  result.setValueAtIndex(rt, 0, String::createFromUtf16(rt, buffer, size));
  for (size_t i = 0; i < places.size(); i++) result.setValueAtIndex(rt, i + 1, places[i]);
  return Value(rt, result);
}

static std::string toLower(std::string name) {
  std::transform(name.begin(), name.end(), name.begin(), ::tolower);
  return name;
}

/**
 * Returns the time zone's name as the database spells it, or nothing. Without a name, returns the
 * phone's own time zone.
 */
static Value findTimeZone(Runtime &rt, const Value *args, size_t) {
  UErrorCode status = U_ZERO_ERROR;
  if (!args[0].isString()) {
    char16_t name[100];
    int size = ucal_getDefaultTimeZone(name, 100, &status);
    return Value(rt, String::createFromUtf16(rt, name, size));
  }
  static std::map<std::string, std::string> names;
  if (names.empty()) {
    auto *zones = ucal_openTimeZones(&status);
    while (const char *name = uenum_next(zones, nullptr, &status)) names[toLower(name)] = name;
    uenum_close(zones);
  }
  auto found = names.find(toLower(readText(rt, args[0])));
  return found == names.end() ? Value() : makeText(rt, found->second);
}

void defineDates(const Define &define) {
  define("dateOpen", 3, openFormat);
  define("dateFormat", 2, format);
  define("timeZone", 1, findTimeZone);
}
