import { keptValues } from "../../session/keptText/keptList";

/** A file or a voice note that the House hasn't taken yet. It lies in the page's memory alone. */
export interface WaitingFile {
  key: string;
  cid: string;
  name: string;
  mime: string;
  bytes: Blob;
  /** Of a voice note, in whole seconds. */
  duration?: number;
  state: "sending" | "waiting" | "refused";
  since: number;
  /** What the conversation was known to hold as the file was sent; absent once an answer has come. */
  known?: readonly string[];
  letPageGo: () => void;
}

const files = keptValues<readonly WaitingFile[]>([]);
const ALL = "all";
export const waitingFiles = { ...files, read: () => files.read(ALL) };

export const changeFile = (key: string, changes: Partial<WaitingFile>) =>
  files.change(ALL, (list) => list.map((file) => (file.key === key ? { ...file, ...changes } : file)));

export const addFile = (file: WaitingFile) => files.change(ALL, (list) => [...list, file]);

export function dropFile({ key, letPageGo }: WaitingFile): void {
  letPageGo();
  files.change(ALL, (list) => list.filter((file) => file.key !== key));
}

/** What files of one name have in common, as phones give to all photos: after a lost answer nobody could tell them apart. */
export const lineOf = ({ cid, name }: WaitingFile) => `${cid} ${name}`;

export const filesInLine = (line: string) =>
  waitingFiles.read().filter((file) => lineOf(file) === line && file.state !== "refused");

/** Lines of which the House may have a file that the conversation doesn't show here yet. */
export const linesBegun = new Set<string>();

/** Another window sends a file of that name: what arrives may be either, and in doubt the one that waits here hasn't. */
export function noteNamesake(line: string): void {
  linesBegun.add(line);
  for (const { key } of filesInLine(line)) changeFile(key, { known: undefined });
}
