#include "host.h"

#include <cmath>
#include <map>
#include <sqlite3.h>

static std::map<int, sqlite3 *> databases;
static std::map<int, std::pair<sqlite3_stmt *, sqlite3 *>> statements;

static void check(Runtime &rt, int code, sqlite3 *db) {
  if (code != SQLITE_OK && code != SQLITE_DONE && code != SQLITE_ROW) fail(rt, sqlite3_errmsg(db));
}

static int bindValue(Runtime &rt, sqlite3_stmt *statement, int at, const Value &value) {
  if (value.isNull() || value.isUndefined()) return sqlite3_bind_null(statement, at);
  if (value.isBool()) return sqlite3_bind_int(statement, at, value.getBool());
  if (value.isNumber()) {
    double n = value.getNumber();
    return std::trunc(n) == n && std::fabs(n) < 9e15
               ? sqlite3_bind_int64(statement, at, static_cast<int64_t>(n))
               : sqlite3_bind_double(statement, at, n);
  }
  auto content = readContent(rt, value);
  auto *data = content.data();
  int size = content.size();
  return value.isString() ? sqlite3_bind_text(statement, at, data, size, SQLITE_TRANSIENT)
                          : sqlite3_bind_blob(statement, at, data, size, SQLITE_TRANSIENT);
}

static void bind(Runtime &rt, sqlite3_stmt *statement, sqlite3 *db, const Value &values) {
  sqlite3_reset(statement);
  sqlite3_clear_bindings(statement);
  if (!values.isObject()) return;
  auto list = values.getObject(rt).getArray(rt);
  int count = list.size(rt);
  if (count > sqlite3_bind_parameter_count(statement)) fail(rt, "column index out of range");
  for (int i = 0; i < count; i++) {
    check(rt, bindValue(rt, statement, i + 1, list.getValueAtIndex(rt, i)), db);
  }
}

static Value readColumn(Runtime &rt, sqlite3_stmt *statement, int i) {
  switch (sqlite3_column_type(statement, i)) {
    case SQLITE_INTEGER: return Value(static_cast<double>(sqlite3_column_int64(statement, i)));
    case SQLITE_FLOAT: return Value(sqlite3_column_double(statement, i));
    case SQLITE_TEXT: {
      auto *text = sqlite3_column_text(statement, i);
      return String::createFromUtf8(rt, text, sqlite3_column_bytes(statement, i));
    }
    case SQLITE_BLOB: {
      auto *blob = static_cast<const uint8_t *>(sqlite3_column_blob(statement, i));
      return makeBytes(rt, {blob, blob + sqlite3_column_bytes(statement, i)});
    }
    default: return Value::null();
  }
}

static Value openDatabase(Runtime &rt, const Value *args, size_t) {
  sqlite3 *db;
  int code = sqlite3_open(readText(rt, args[0]).c_str(), &db);
  if (code != SQLITE_OK) fail(rt, sqlite3_errmsg(db));
  sqlite3_extended_result_codes(db, 1);
  int id = makeId();
  databases[id] = db;
  return Value(id);
}

static Value closeDatabase(Runtime &, const Value *args, size_t) {
  int id = args[0].asNumber();
  for (auto it = statements.begin(); it != statements.end();) {
    auto [statement, db] = it->second;
    if (db != databases[id]) {
      ++it;
      continue;
    }
    sqlite3_finalize(statement);
    it = statements.erase(it);
  }
  sqlite3_close_v2(databases[id]);
  databases.erase(id);
  return Value();
}

static Value prepare(Runtime &rt, const Value *args, size_t) {
  auto *db = databases.at(args[0].asNumber());
  auto sql = readText(rt, args[1]);
  sqlite3_stmt *statement;
  check(rt, sqlite3_prepare_v2(db, sql.c_str(), sql.size(), &statement, nullptr), db);
  int id = makeId();
  statements[id] = {statement, db};
  return Value(id);
}

static Value run(Runtime &rt, const Value *args, size_t) {
  auto [statement, db] = statements.at(args[0].asNumber());
  bind(rt, statement, db, args[1]);
  int before = sqlite3_total_changes(db), code;
  while ((code = sqlite3_step(statement)) == SQLITE_ROW) {
  }
  sqlite3_reset(statement);
  check(rt, code, db);
  int changes = sqlite3_total_changes(db) == before ? 0 : sqlite3_changes(db);
  Object result(rt);
  result.setProperty(rt, "changes", changes);
  result.setProperty(rt, "lastInsertRowid", static_cast<double>(sqlite3_last_insert_rowid(db)));
  return result;
}

static Value readRows(Runtime &rt, const Value *args, size_t) {
  auto [statement, db] = statements.at(args[0].asNumber());
  bind(rt, statement, db, args[1]);
  std::vector<PropNameID> names;
  for (int i = 0; i < sqlite3_column_count(statement); i++) {
    names.push_back(PropNameID::forUtf8(rt, sqlite3_column_name(statement, i)));
  }
  std::vector<Object> rows;
  int code;
  while ((code = sqlite3_step(statement)) == SQLITE_ROW) {
    Object row(rt);
    for (size_t i = 0; i < names.size(); i++) {
      row.setProperty(rt, names[i], readColumn(rt, statement, i));
    }
    rows.push_back(std::move(row));
  }
  sqlite3_reset(statement);
  check(rt, code, db);
  Array list(rt, rows.size());
  for (size_t i = 0; i < rows.size(); i++) list.setValueAtIndex(rt, i, rows[i]);
  return Value(rt, list);
}

void defineSqlite(const Define &define) {
  define("sqlOpen", 1, openDatabase);
  define("sqlClose", 1, closeDatabase);
  define("sqlExec", 2, [](Runtime &rt, const Value *args, size_t) {
    auto *db = databases.at(args[0].asNumber());
    check(rt, sqlite3_exec(db, readText(rt, args[1]).c_str(), nullptr, nullptr, nullptr), db);
    return Value();
  });
  define("sqlInTransaction", 1, [](Runtime &, const Value *args, size_t) {
    return Value(!sqlite3_get_autocommit(databases.at(args[0].asNumber())));
  });
  define("sqlPrepare", 2, prepare);
  define("sqlRun", 2, run);
  define("sqlAll", 2, readRows);
  define("sqlFinalize", 1, [](Runtime &, const Value *args, size_t) {
    auto found = statements.find(args[0].asNumber());
    if (found == statements.end()) return Value();
    sqlite3_finalize(found->second.first);
    statements.erase(found);
    return Value();
  });
}
