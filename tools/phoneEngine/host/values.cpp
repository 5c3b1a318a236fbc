#include "host.h"

struct Bytes : MutableBuffer {
  std::vector<uint8_t> content;
  explicit Bytes(std::vector<uint8_t> c) : content(std::move(c)) {}
  size_t size() const override { return content.size(); }
  uint8_t *data() override { return content.data(); }
};

void fail(Runtime &rt, const std::string &text) { throw JSError(rt, text); }

std::string readText(Runtime &rt, const Value &value) { return value.asString(rt).utf8(rt); }

Value makeText(Runtime &rt, const std::string &text) {
  return Value(rt, String::createFromUtf8(rt, text));
}

std::string readContent(Runtime &rt, const Value &value) {
  if (value.isString()) return readText(rt, value);
  auto object = value.getObject(rt);
  if (object.isArrayBuffer(rt)) {
    auto buffer = object.getArrayBuffer(rt);
    return std::string(reinterpret_cast<char *>(buffer.data(rt)), buffer.size(rt));
  }
  auto buffer = object.getPropertyAsObject(rt, "buffer").getArrayBuffer(rt);
  size_t offset = object.getProperty(rt, "byteOffset").asNumber();
  size_t length = object.getProperty(rt, "byteLength").asNumber();
  return std::string(reinterpret_cast<char *>(buffer.data(rt)) + offset, length);
}

Value makeBytes(Runtime &rt, std::vector<uint8_t> content) {
  return ArrayBuffer(rt, std::make_shared<Bytes>(std::move(content)));
}

int makeId() {
  static int lastId = 0;
  return ++lastId;
}
