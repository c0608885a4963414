/*
 * Opens the House on this machine, holds its ports with a waiting page, then puts the real pages
 * behind them and prints how to get in. Each request looks its handler up in the shared `pages`,
 * so replacing that one variable changes what the open ports serve. The order matters: the folder
 * must exist before the House opens its data file, and the ports must be held before pages are
 * built. A failure on the way ends the process with code 1.
 */
import { mkdirSync } from "node:fs";
import { createServer } from "node:http";
import { join } from "node:path";
import { findSeatByCode } from "../house/accounts";
import { demoMembers } from "../house/membership/demoMembers";
import { builtPage } from "../house/pages/builtPage";
import { DESK_PAGE_PORT, openHouse, type PageHandler } from "../house/server";
import type { Store } from "../house/store";
import { PORTAL_DEV_PORTS } from "../src/shell/portalNames";
import { buildPages, PAGES, type PageName } from "../web/pageBuild";
import { openLiveApi } from "./liveApi";
import { livePage } from "./livePages";
import { localFolder } from "./localFolder";

const live = process.argv.includes("--live");
const inMemory = process.argv.includes("--memory");

/** Its number grows when a table of the House changes its columns; data of an earlier shape stays beside it. */
const dataFile = join(localFolder, "house-2.db");

/**
 * The 503 carries Refresh: 1, so a browser that came too early asks again after a second, until
 * the real page answers.
 */
const preparing: PageHandler = (_request, response) => {
  response.writeHead(503, { Refresh: "1" }).end("The pages are being prepared.");
};
/**
 * The cast restores the key type that Object.fromEntries loses; it holds because each name in
 * PAGES gets an entry.
 */
const forEachPage = <Value>(make: (page: PageName) => Value) =>
  Object.fromEntries(PAGES.map((page) => [page, make(page)])) as Record<PageName, Value>;

let pages = forEachPage(() => preparing);

/** Live pages have websockets of their own, which arrive through the House's ports. */
const pageSockets = forEachPage(() => createServer());

async function preparePages(): Promise<typeof pages> {
  if (live) {
    // The results are taken by position, so PAGES must keep the order client, gate, desk.
    const [client, gate, desk] = await Promise.all(PAGES.map((page) => livePage(page, pageSockets[page])));
    return { client, gate, desk } as typeof pages;
  }
  const folder = join(localFolder, "pages");
  await buildPages(PAGES, folder);
  return forEachPage((page) => builtPage(join(folder, page)));
}

/**
 * The first row sets the number of columns, the longest cell their widths. Rows [ab, c] and [a,
 * cde] give widths 2 and 3, so "a" is padded to two before the gap of three spaces.
 */
const columns = (rows: string[][]) => {
  const widths = (rows[0] ?? []).map((_, column) => Math.max(...rows.map((row) => row[column]?.length ?? 0)));
  return rows.map((row) => `  ${row.map((text, column) => text.padEnd(widths[column] ?? 0)).join("   ")}`.trimEnd());
};

function greeting(store: Store): string {
  const address = (port: number) => `http://localhost:${port}/`;
  // One row for each seat, so a member with two seats appears twice. A code that no longer finds a
  // seat in the store is not printed.
  const codes = demoMembers.flatMap(({ name, about, seats }) =>
    seats.map(({ accessCode, organisation }) => [
      name,
      findSeatByCode(store, accessCode) ? accessCode : "(has a new code)",
      organisation ? `${about} (${organisation})` : about,
    ]),
  );
  const passwords = demoMembers.flatMap((member) =>
    "password" in member
      ? [
          [
            member.email,
            member.password,
            "authenticatorKey" in member ? `authenticator key ${member.authenticatorKey}` : "",
          ],
        ]
      : [],
  );
  return [
    "",
    "The House is open.",
    "",
    ...columns([
      ["The gate", address(PORTAL_DEV_PORTS.gate), "start here, with an access code"],
      ["The Client Terminal", address(PORTAL_DEV_PORTS.client), ""],
      ["The House Desk", address(PORTAL_DEV_PORTS.desk), "what the House's own people see"],
      ["The Desk's page", address(DESK_PAGE_PORT), "what the House has mailed, and what it may decide"],
    ]),
    "",
    "Access codes",
    ...columns(codes),
    "",
    "E-mail and password",
    ...columns(passwords),
    "",
    `${inMemory ? "Nothing is kept" : `Everything is kept in ${localFolder}`}. Ctrl+C closes the House.`,
  ].join("\n");
}

try {
  mkdirSync(localFolder, { recursive: true });
  // First the ports: a second House must not build over the pages of the first.
  const house = await openHouse({
    dataFile: inMemory ? ":memory:" : dataFile,
    pages: forEachPage((page) => (request, response) => pages[page](request, response)),
    pageSockets: live ? pageSockets : undefined,
    openApi: live ? openLiveApi : undefined,
  });
  for (const signal of ["SIGINT", "SIGTERM"] as const) {
    // Even a close that fails ends the process. As the handler serves once, a second Ctrl+C meets
    // Node's default and stops at once.
    process.once(signal, () => house.close().finally(() => process.exit()));
  }
  // The codes are read as the House opens, but printed only when the pages can be used.
  const words = greeting(house.house.store);
  pages = await preparePages();
  console.log(words);
} catch (failure) {
  console.error(failure instanceof Error ? failure.message : failure);
  process.exit(1);
}
