import { parsedRecord } from "../../session/requests/replyFields";
import { deployment } from "../../shell/deploymentSettings";
import { createHostedDatabase } from "./hostedDatabase";
import { createHouseDatabase } from "./houseDatabase";
import type { RealtimeDatabase } from "./realtimeDatabase";

let database: RealtimeDatabase | undefined;

/** The page's one realtime database: the hosted one that the deployment names, or the House's. */
export function pageDatabase(): RealtimeDatabase {
  const project = parsedRecord(deployment.realtimeProject);
  database ??= Object.keys(project).length > 0 ? createHostedDatabase(project) : createHouseDatabase();
  return database;
}
