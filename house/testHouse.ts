import { asRecord, asText, parsedRecord, type ReplyRecord } from "../src/session/requests/replyFields";
import { openApi } from "./api";
import { type Mail, readMails } from "./outbox";

type Method = "GET" | "POST" | "PUT" | "PATCH" | "DELETE";

export interface Answer {
  status: number;
  body: ReplyRecord;
}

/** A House in memory with its demo members, for tests that send requests as the pages do. */
export async function openTestHouse() {
  const { app, desk, house, close } = await openApi();

  async function call(method: Method, path: string, body?: object, token = ""): Promise<Answer> {
    const headers = token ? { authorization: `Bearer ${token}` } : {};
    const reply = await app.inject({ method, url: `/api${path}`, headers, payload: body });
    return { status: reply.statusCode, body: parsedRecord(reply.body) };
  }

  return {
    app,
    desk,
    house,
    close,
    get: (path: string, token = "") => call("GET", path, undefined, token),
    post: (path: string, body?: object, token = "") => call("POST", path, body, token),
    call,
    /** Plays the House: a plain request to the Desk's page. */
    atDesk: async (path: string, body?: object): Promise<Answer> => {
      const reply = await desk.inject({ method: body ? "POST" : "GET", url: path, payload: body });
      return { status: reply.statusCode, body: asRecord(reply.json()) };
    },
    /** The token of a new session. */
    signIn: async (code: string) => asText((await call("POST", "/auth/login", { code })).body.token),
    latestMail: (to: string): Mail => {
      const [mail] = readMails(house.store, to);
      if (!mail) throw new Error(`The House has mailed nothing to ${to}`);
      return mail;
    },
  };
}

export type TestHouse = Awaited<ReturnType<typeof openTestHouse>>;

/** What a link of a mail carries, such as its `magic` token. */
export const linkParameter = (mail: Mail, name: string) => new URL(mail.link).searchParams.get(name) ?? "";
