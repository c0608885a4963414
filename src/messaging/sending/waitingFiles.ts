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
