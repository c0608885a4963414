import { readFileSync } from "node:fs";
import { join } from "node:path";
import { asNumber, asText } from "../../src/session/requests/replyFields";
import { Refusal } from "../refusal";
import type { Routes } from "../routes";
import { areas } from "./areas";
import { GROUND_ZOOM, groundDrawing } from "./ground";
import { mapPicture } from "./mapPicture";

/** The live map's key. It opens nothing: the script of the local House is there for every page of it. */
const MAPS_KEY = "local-house";

const readPoint = (text: string) => {
  const [lat, lng] = text.split(",").map((part) => asNumber(part));
  return lat === undefined || lng === undefined || Math.abs(lat) > 85 || Math.abs(lng) > 180 ? [] : [{ lat, lng }];
};

/** The live map's key and script, and a picture of the map for where it can't be had. */
export const mapRoutes: Routes = ({ members, anyone }) => {
  members.get("/workspace/maps-config", () => ({ key: MAPS_KEY }));

  // A script element sends no session.
  anyone.get("/workspace/map-script.js", ({ given: { key, callback }, reply }) => {
    if (key !== MAPS_KEY) throw new Refusal(403, "The live map needs a key.");
    const drawing = JSON.stringify({
      ground: groundDrawing(),
      groundZoom: GROUND_ZOOM,
      names: areas.map(({ name, lat, lng }) => ({ name, lat, lng })),
    });
    const ready = /^[\w$]{1,60}$/.test(asText(callback)) ? `window[${JSON.stringify(callback)}]?.();` : "";
    const script = readFileSync(join(import.meta.dirname, "liveMap.js"), "utf8");
    return reply.type("text/javascript; charset=utf-8").send(`${script}\nputLiveMapOnPage(${drawing});\n${ready}\n`);
  });

  members.get("/workspace/map.png", async ({ given: { center, zoom, markers }, reply }) => {
    const [middle] = readPoint(asText(center));
    if (!middle) throw new Refusal(400, "Say where the map's centre is.");
    const near = Math.min(20, Math.max(3, asNumber(zoom) ?? 13));
    const picture = await mapPicture(middle, near, asText(markers).split("|").flatMap(readPoint));
    return reply.type("image/png").send(picture);
  });
};
