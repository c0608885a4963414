import { areas, findArea } from "../places/areas";
import { metresBetween } from "../places/placeSearch";

/** Roads are longer than the line through the air; trains go round, and have to be reached on foot. */
const travel = { detour: 1.3, drive_kmh: 42, transit_kmh: 28, parking_min: 4, walking_min: 12 };
const hubs = ["DIFC", "Downtown Dubai", "Dubai Marina", "Palm Jumeirah", "Saadiyat Island"];

/** How long the way to the places takes to which most people go; none from a community that the House doesn't know. */
export function travelFrom(community: string): object[] {
  const home = findArea(community);
  if (!home) return [];
  return areas
    .filter((hub) => hubs.includes(hub.name) && hub.emirate === home.emirate && hub !== home)
    .map((hub) => {
      const km = (metresBetween(home, hub) / 1000) * travel.detour;
      return {
        destination: hub.name,
        drive_time_minutes: Math.round(travel.parking_min + (km / travel.drive_kmh) * 60),
        transit_minutes: Math.round(travel.walking_min + (km / travel.transit_kmh) * 60),
        distance_km: Math.round(km * 10) / 10,
      };
    });
}
