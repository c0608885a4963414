export type ChartType = "bar" | "line" | "area" | "pie" | "stacked_bar";

export interface ChartSeries {
  name: string;
  /** One value per label; null where the register has none. */
  data: (number | null)[];
}

/** Every chart of the terminal, whatever draws it. */
export interface ChartSpec {
  /** The type first shown; the member may switch it. */
  type: ChartType;
  title: string;
  x: string[];
  series: ChartSeries[];
  unit: string;
  source: string;
  estimate: boolean;
  /** Monthly register charts only: the months covered, the one loaded in part and those the House doesn't hold. */
  windowRange?: string;
  partialMonth?: string | null;
  missingMonths?: string[];
}

/** The colours of series and slices, in their order. */
export const CHART_PALETTE = ["#C9A961", "#7FA6C4", "#5CB57F", "#D9A441", "#B98BC9", "#C4574A"];
