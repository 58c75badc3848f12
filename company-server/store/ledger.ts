import { chmodSync, mkdirSync } from "node:fs";
import { join } from "node:path";
import Database from "libsql";
import { contentOf, UploadFolder } from "./contents";
import type { Ledger } from "./store";

/**
 * The ledger in one SQLite file, and a folder of uploads beside it. A commit returns only when the log is on the disk,
 * so that a write which was answered outlives the process and a power cut. The file belongs to one server at a time.
 */
export function openLedger(folder: string): Ledger {
  mkdirSync(folder, { recursive: true });
  // Every account of the computer could read the company's data otherwise.
  chmodSync(folder, 0o700);
  const file = join(folder, "company.sqlite");
  const db = new Database(file, { timeout: 1000 });
  try {
    db.pragma("locking_mode = EXCLUSIVE");
    db.pragma("journal_mode = WAL");
    db.pragma("synchronous = FULL");
    db.exec(`
      CREATE TABLE IF NOT EXISTS entries (space TEXT NOT NULL, key TEXT NOT NULL, text TEXT NOT NULL);
      CREATE UNIQUE INDEX IF NOT EXISTS entry ON entries (space, key);
      CREATE TABLE IF NOT EXISTS files (key TEXT PRIMARY KEY, content BLOB NOT NULL);
    `);
  } catch (error) {
    db.close();
    if (error instanceof Database.SqliteError && error.code.startsWith("SQLITE_BUSY"))
      throw new Error(`another company server already works on ${file}`);
    throw error;
  }

  const put = db.prepare(
    "INSERT INTO entries VALUES (?, ?, ?) ON CONFLICT (space, key) DO UPDATE SET text = excluded.text",
  );
  const remove = db.prepare("DELETE FROM entries WHERE space = ? AND key = ?");
  const putFile = db.prepare("INSERT OR REPLACE INTO files VALUES (?, ?)");
  const readFile = db.prepare("SELECT content FROM files WHERE key = ?");
  const removeFile = db.prepare("DELETE FROM files WHERE key = ?");
  const uploads = new UploadFolder(join(folder, "uploads"));
  const commit = db.transaction<Ledger["commit"]>((changes, files) => {
    for (const { space, key, text } of changes) {
      if (text === null) remove.run(space, key);
      else put.run(space, key, text);
    }
    for (const [key, content] of files) putFile.run(key, content);
  });

  return {
    load: () =>
      db.prepare("SELECT space, key, text FROM entries ORDER BY rowid").iterate() as Iterable<{
        space: string;
        key: string;
        text: string;
      }>,
    commit,
    takeFile: (key, parts) => uploads.take(key, parts),
    openFile(key) {
      const row = readFile.get(key) as { content: Uint8Array } | undefined;
      return row ? contentOf(row.content) : uploads.open(key);
    },
    async removeFile(key) {
      removeFile.run(key);
      await uploads.remove(key);
    },
    close() {
      // Prepared statements hold the file until they are collected, and its lock would stay with it.
      try {
        db.exec("PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL; SELECT 1 FROM entries LIMIT 1");
      } catch {
        // The disk is full, say. What was answered is in the log, and the next start reads it there.
      }
      db.close();
    },
  };
}
