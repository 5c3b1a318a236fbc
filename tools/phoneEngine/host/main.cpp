// Runs a script on the phone's engine: engine SCRIPT [ARGUMENT...]
#include "host.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <hermes/hermes.h>
#include <iostream>
#include <map>
#include <memory>
#include <sstream>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

struct Timer {
  std::shared_ptr<Function> run;
  double every;
};

/** Sorted by the time at which they run, then by ID. */
static std::map<std::pair<double, int>, Timer> timers;
static std::map<int, std::pair<double, int>> timerKeys;
static bool isFaulty = false;
static const auto start = Clock::now();

static double now() {
  return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

static void report(const JSError &error) {
  isFaulty = true;
  std::cout << "UNCAUGHT " << error.getMessage() << "\n"
            << error.getStack().substr(0, 1500) << std::endl;
}

static void defineProcess(const Define &define, std::vector<std::string> arguments) {
  define("print", 1, [](Runtime &rt, const Value *args, size_t n) {
    for (size_t i = 0; i < n; i++) {
      std::cout << (i ? " " : "") << args[i].toString(rt).utf8(rt);
    }
    std::cout << std::endl;
    return Value();
  });
  define("now", 0, [](Runtime &, const Value *, size_t) { return Value(now()); });
  define("exit", 1, [](Runtime &, const Value *args, size_t) -> Value {
    std::cout.flush();
    int code = args[0].asNumber();
    _exit(code == 0 && isFaulty ? 1 : code);
  });
  define("env", 1, [](Runtime &rt, const Value *args, size_t) {
    const char *value = getenv(readText(rt, args[0]).c_str());
    return value ? makeText(rt, value) : Value();
  });
  define("cwd", 0, [](Runtime &rt, const Value *, size_t) {
    return makeText(rt, fs::current_path());
  });
  define("pid", 0, [](Runtime &, const Value *, size_t) { return Value(getpid()); });
  define("arguments", 0, [arguments](Runtime &rt, const Value *, size_t) {
    Array list(rt, arguments.size());
    for (size_t i = 0; i < arguments.size(); i++) {
      list.setValueAtIndex(rt, i, makeText(rt, arguments[i]));
    }
    return Value(rt, list);
  });
}

static void defineTimers(const Define &define) {
  define("setTimer", 3, [](Runtime &rt, const Value *args, size_t) {
    // Without a time, the timer runs as soon as nothing else has to run.
    double ms = args[1].isNumber() ? std::max(1.0, args[1].getNumber()) : 0;
    auto run = std::make_shared<Function>(args[0].asObject(rt).asFunction(rt));
    int id = makeId();
    timerKeys[id] = {now() + ms, id};
    timers.emplace(timerKeys[id], Timer{run, args[2].getBool() ? ms : 0});
    return Value(id);
  });
  define("clearTimer", 1, [](Runtime &, const Value *args, size_t) {
    if (!args[0].isNumber()) return Value();
    auto found = timerKeys.find(static_cast<int>(args[0].getNumber()));
    if (found != timerKeys.end()) {
      timers.erase(found->second);
      timerKeys.erase(found);
    }
    return Value();
  });
}

/** Runs timers until there are none left. */
static void runTimers(Runtime &rt) {
  for (;;) {
    try {
      rt.drainMicrotasks();
    } catch (const JSError &error) {
      report(error);
    }
    if (timers.empty()) return;
    auto first = timers.begin();
    double wait = first->first.first - now();
    if (wait > 0) {
      std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(wait));
      continue;
    }
    int id = first->first.second;
    Timer timer = first->second;
    timers.erase(first);
    if (timer.every > 0) {
      timerKeys[id] = {now() + timer.every, id};
      timers.emplace(timerKeys[id], timer);
    } else {
      timerKeys.erase(id);
    }
    try {
      timer.run->call(rt);
    } catch (const JSError &error) {
      report(error);
    }
  }
}

int main(int argc, char **argv) {
  if (argc < 2) return std::cerr << "engine SCRIPT [ARGUMENT...]\n", 2;
  auto gc = hermes::vm::GCConfig::Builder().withMaxHeapSize(3u << 30).build();
  auto runtime = facebook::hermes::makeHermesRuntime(hermes::vm::RuntimeConfig::Builder()
                                                         .withMicrotaskQueue(true)
                                                         .withEnableEval(true)
                                                         .withES6Proxy(true)
                                                         .withMaxNumRegisters(1024 * 1024)
                                                         .withGCConfig(gc)
                                                         .build());
  Runtime &rt = *runtime;
  Object host(rt);
  Define define = [&](const char *name, unsigned count, Action action) {
    auto run = [action](Runtime &rt, const Value &, const Value *args, size_t n) {
      try {
        return action(rt, args, n);
      } catch (const fs::filesystem_error &error) {
        bool isMissing = error.code() == std::errc::no_such_file_or_directory;
        fail(rt, std::string(isMissing ? "ENOENT: " : "EIO: ") + error.what());
      }
    };
    auto id = PropNameID::forAscii(rt, name);
    host.setProperty(rt, name, Function::createFromHostFunction(rt, id, count, run));
  };
  defineProcess(define, {argv + 2, argv + argc});
  defineTimers(define);
  defineFiles(define);
  defineSqlite(define);
  defineDates(define);
  rt.global().setProperty(rt, "__host", host);

  std::ifstream file(argv[1], std::ios::binary);
  std::stringstream script;
  script << file.rdbuf();
  try {
    rt.evaluateJavaScript(std::make_shared<StringBuffer>(script.str()), argv[1]);
  } catch (const JSError &error) {
    report(error);
    return 1;
  }
  runTimers(rt);
  return isFaulty;
}
