import { newId, type Store } from "../store";

/*
 * The bytes of a file, kept in the parts in which they came. A resumable upload adds parts until the file is whole, and
 * nothing has to be put together or moved.
 */

export function fileTables(store: Store): void {
  store.createTables(`
    create table if not exists file_parts (
      file_id text not null, first_byte integer not null, length integer not null, bytes blob not null,
      primary key (file_id, first_byte)) without rowid;
  `);
}

export const newFile = () => newId("file");

/** How many bytes of a file are held, from its beginning without a gap. */
export const heldBytes = (store: Store, fileId: string) =>
  store.first<{ held: number }>("select coalesce(sum(length), 0) as held from file_parts where file_id = ?", fileId)
    ?.held ?? 0;

export function addBytes(store: Store, fileId: string, bytes: Buffer): void {
  if (bytes.length === 0) return;
  store.insert("file_parts", { file_id: fileId, first_byte: heldBytes(store, fileId), length: bytes.length, bytes });
}

export function readBytes(store: Store, fileId: string): Buffer {
  const parts = store.all<{ bytes: ArrayBuffer }>(
    "select bytes from file_parts where file_id = ? order by first_byte",
    fileId,
  );
  return Buffer.concat(parts.map(({ bytes }) => Buffer.from(bytes)));
}
