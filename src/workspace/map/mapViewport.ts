/** What the live map shows, as it reports it after it has come to rest. */
export interface MapViewport {
  center: { lat: number; lng: number };
  zoom: number;
  bounds: { north: number; east: number; south: number; west: number } | null;
}
