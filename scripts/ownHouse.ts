import { join } from "node:path";
import { builtPage } from "../house/pages/builtPage";
import { type OpenHouse, openHouse, type PageHandler } from "../house/server";
import type { PageName } from "../web/pageBuild";
import { browserLaunch } from "./browserLaunch";

export interface OwnHouse extends OpenHouse {
  /** Plays the House: a plain request to the Desk's page. */
  askDesk<Answer>(path: string, body?: object): Promise<Answer>;
}

/**
 * A House in this process for a test or a measurement: in memory, on free ports, beside any other that is open. It
 * serves the pages of a folder, but for the files that `isGone` names.
 */
export async function openOwnHouse(folder: string, isGone = (_path: string) => false): Promise<OwnHouse> {
  const page = (name: PageName): PageHandler => {
    const serve = builtPage(join(folder, name));
    return (request, response) =>
      isGone(request.url ?? "") ? response.writeHead(404).end() : serve(request, response);
  };
  const house = await openHouse({
    dataFile: ":memory:",
    onFreePorts: true,
    pages: { client: page("client"), gate: page("gate"), desk: page("desk") },
  });
  return {
    ...house,
    async askDesk(path, body) {
      const reply = await house.desk.inject({ method: body ? "POST" : "GET", url: path, payload: body });
      if (reply.statusCode >= 400) throw new Error(`The Desk answered ${reply.statusCode} to ${path}: ${reply.body}`);
      return reply.json();
    },
  };
}

/** Starts a browser that finds the House on these ports behind its usual addresses, which the pages know each other by. */
export const launchBeside = (ports: ReadonlyMap<number, number>) => {
  const rules = [...ports].map(([usual, port]) => `MAP localhost:${usual} 127.0.0.1:${port}`);
  return { ...browserLaunch, args: [...browserLaunch.args, `--host-resolver-rules=${rules.join()}`] };
};
