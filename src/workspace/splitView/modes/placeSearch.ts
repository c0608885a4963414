import type { PlaceResult } from "../../../chat/places/searchPlaces";

/** A place as the panel shows it; what stands after the first line comes when it is opened. */
export interface PlaceRecord extends PlaceResult {
  phone?: string;
  website?: string;
  hours?: string[];
}
