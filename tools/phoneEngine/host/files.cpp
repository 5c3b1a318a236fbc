#include "host.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>

namespace fs = std::filesystem;

static Value readFile(Runtime &rt, const Value *args, size_t) {
  auto path = readText(rt, args[0]);
  if (!fs::exists(path)) fail(rt, "ENOENT: no such file or directory, open '" + path + "'");
  if (fs::is_directory(path)) {
    fail(rt, "EISDIR: illegal operation on a directory, read '" + path + "'");
  }
  std::ifstream file(path, std::ios::binary);
  size_t size = fs::file_size(path);
  size_t from = std::min<size_t>(size, args[1].isNumber() ? args[1].getNumber() : 0);
  size_t length = std::min<size_t>(size - from, args[2].isNumber() ? args[2].getNumber() : size);
  std::vector<uint8_t> bytes(length);
  file.seekg(from);
  file.read(reinterpret_cast<char *>(bytes.data()), length);
  return makeBytes(rt, std::move(bytes));
}

/** Mode "w" replaces the file, "a" appends to it, and "r+" writes at the offset. */
static Value writeFile(Runtime &rt, const Value *args, size_t) {
  auto path = readText(rt, args[0]), content = readContent(rt, args[1]);
  auto mode = readText(rt, args[2]);
  auto flags = std::ios::binary | std::ios::out;
  if (mode == "a") flags |= std::ios::app;
  else if (mode == "r+") flags |= std::ios::in;
  std::fstream file(path, flags);
  if (!file) fail(rt, "ENOENT: no such file or directory, open '" + path + "'");
  if (mode == "r+") file.seekp(args[3].asNumber());
  file.write(content.data(), content.size());
  return Value();
}

static Value describeFile(Runtime &rt, const Value *args, size_t) {
  struct stat found;
  if (stat(readText(rt, args[0]).c_str(), &found) != 0) return Value::null();
  Object result(rt);
  result.setProperty(rt, "size", static_cast<double>(found.st_size));
  result.setProperty(rt, "isFolder", S_ISDIR(found.st_mode));
  result.setProperty(rt, "mtimeMs", found.st_mtim.tv_sec * 1e3 + found.st_mtim.tv_nsec / 1e6);
  return result;
}

static Value listFolder(Runtime &rt, const Value *args, size_t) {
  std::vector<std::string> names;
  for (auto &entry : fs::directory_iterator(readText(rt, args[0]))) {
    names.push_back(entry.path().filename());
  }
  std::sort(names.begin(), names.end());
  Array list(rt, names.size());
  for (size_t i = 0; i < names.size(); i++) list.setValueAtIndex(rt, i, makeText(rt, names[i]));
  return Value(rt, list);
}

void defineFiles(const Define &define) {
  define("read", 3, readFile);
  define("write", 4, writeFile);
  define("stat", 1, describeFile);
  define("list", 1, listFolder);
  define("mkdir", 1, [](Runtime &rt, const Value *args, size_t) {
    return Value(fs::create_directories(readText(rt, args[0])));
  });
  define("remove", 1, [](Runtime &rt, const Value *args, size_t) {
    return Value(static_cast<double>(fs::remove_all(readText(rt, args[0]))));
  });
  define("rename", 2, [](Runtime &rt, const Value *args, size_t) {
    fs::rename(readText(rt, args[0]), readText(rt, args[1]));
    return Value();
  });
  define("copy", 2, [](Runtime &rt, const Value *args, size_t) {
    auto options = fs::copy_options::overwrite_existing | fs::copy_options::recursive;
    fs::copy(readText(rt, args[0]), readText(rt, args[1]), options);
    return Value();
  });
}
