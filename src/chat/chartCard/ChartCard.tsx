import { useMemo, useRef, useState } from "react";
import { Outcome } from "../../session/actions/Outcome";
import { useAction } from "../../session/actions/useAction";
import { failureText } from "../../session/requests/replyFailure";
import { getStoredToken } from "../../session/sessionStore";
import { API_BASE_URL } from "../../shell/apiAddresses";
import { canvasReadsTrue } from "../../shell/canvasReadsTrue";
import { ChartArea, type DrawnChart } from "../../ui/charts/ChartArea";
import { chartOption } from "../../ui/charts/chartOption";
import type { ChartSpec, ChartType } from "../../ui/charts/chartSpec";
import { Dialog } from "../../ui/dialogs/Dialog";
import { saveFile } from "../../ui/files/saveFile";
import { Card, CardSource } from "../../ui/panels/Card";
import { SignGlyph } from "../../ui/primitives/SignGlyph";
import { WordButton } from "../../ui/primitives/WordButton";
import { PORTAL_THEME } from "../../ui/styles/palette";
import { dataUrlToBlob } from "../../vault/upload/documentPayload";
import styles from "./ChartCard.module.css";
import { ChartTable } from "./ChartTable";
import { chartCsv, chartFileSlug } from "./chartFiles";
import { chartInWords, dataBadge, sourceLine } from "./chartWords";
import { saveChart } from "./saveChart";

const TYPE_LABELS: Record<ChartType, string> = {
  bar: "BAR",
  line: "LINE",
  area: "AREA",
  stacked_bar: "STACKED",
  pie: "PIE",
};

function typesFor({ type, series }: ChartSpec): ChartType[] {
  if (type === "pie") return ["pie"];
  return series.length > 1 ? ["bar", "line", "area", "stacked_bar"] : ["bar", "line", "area"];
}

/** Pies have slices only of what there is. */
const hasFigures = ({ series }: ChartSpec, type: ChartType) =>
  series.some(({ data }) => data.some((value) => typeof value === "number" && (type !== "pie" || value > 0)));

interface ChartCardProps {
  /** One without labels or series shows nothing. */
  spec: ChartSpec | null | undefined;
  /** Of the chart itself, in pixels. */
  height?: number;
  /** This is the enlarged copy. */
  full?: boolean;
  /** Closes the enlarged copy. */
  onClose?: () => void;
}

/** A chart inside a reply, which the member may redraw, read as a table, enlarge, download and file. */
export function ChartCard({ spec, ...card }: ChartCardProps) {
  // The enlarged copy doesn't ask again: it opens with a press.
  const [givesPicture] = useState(canvasReadsTrue);
  return spec?.x?.length && spec.series?.length ? <DrawableChart {...card} {...{ spec, givesPicture }} /> : null;
}

interface DrawableChartProps extends ChartCardProps {
  spec: ChartSpec;
  givesPicture: boolean;
}

function DrawableChart({ spec, givesPicture, height = 280, full = false, onClose }: DrawableChartProps) {
  // Choices and receipts belong to the chart they were made for.
  const [chosen, setChosen] = useState<{ spec: ChartSpec; type: ChartType }>();
  const [filed, setFiled] = useState<ChartSpec>();
  const [asTable, setAsTable] = useState(false);
  const [enlarged, setEnlarged] = useState(false);
  const { run, busy: saving, told } = useAction();
  const chart = useRef<DrawnChart>(null);

  const type = chosen?.spec === spec ? chosen.type : spec.type;
  const isFiled = filed === spec && told.done !== "";
  const option = useMemo(() => chartOption(spec, type), [spec, type]);
  const badge = dataBadge(spec);
  const fileName = chartFileSlug(spec.title);

  const picture = () =>
    chart.current?.getDataURL({
      type: "png",
      pixelRatio: 2,
      backgroundColor: PORTAL_THEME.panel,
      excludeComponents: ["dataZoom"],
    });
  const downloadPicture = () => {
    const content = picture();
    if (content) saveFile(dataUrlToBlob(content, "image/png"), `${fileName}.png`);
  };
  const downloadFigures = () => saveFile(new Blob([chartCsv(spec)], { type: "text/csv" }), `${fileName}.csv`);
  const fileToVault = () =>
    run(
      async () => {
        const content = picture();
        if (!content) return;
        setFiled(spec);
        const names = await saveChart(API_BASE_URL, getStoredToken(), spec, content);
        return `Filed to your Vault: ${names.join(" + ")}`;
      },
      (failure) => `Could not save to the Vault — ${failureText(failure, "the vault did not answer")}`,
    );

  return (
    <Card wide title={spec.title || "Chart"} state={badge.text} stateTone={badge.tone}>
      <div className={styles.controls}>
        <div className={styles.choices}>
          {asTable
            ? null
            : typesFor(spec).map((one) => (
                <WordButton quiet key={one} aria-pressed={one === type} onClick={() => setChosen({ spec, type: one })}>
                  {TYPE_LABELS[one]}
                </WordButton>
              ))}
          <WordButton quiet onClick={() => setAsTable(!asTable)}>
            {asTable ? "CHART" : "TABLE"}
          </WordButton>
        </div>
        {full && onClose ? (
          <WordButton quiet onClick={onClose}>
            CLOSE
          </WordButton>
        ) : null}
      </div>
      {asTable ? <ChartTable spec={spec} height={height} /> : null}
      {!asTable && hasFigures(spec, type) ? (
        <ChartArea option={option} height={height} label={chartInWords(spec)} chart={chart} />
      ) : null}
      {!asTable && !hasFigures(spec, type) ? <p className={styles.empty}>There are no figures to draw.</p> : null}
      <div className={styles.choices}>
        {full ? null : (
          <WordButton quiet onClick={() => setEnlarged(true)}>
            FULL SIZE
          </WordButton>
        )}
        {givesPicture && !asTable ? (
          <WordButton quiet onClick={downloadPicture}>
            PNG
          </WordButton>
        ) : null}
        <WordButton quiet onClick={downloadFigures}>
          CSV
        </WordButton>
        {givesPicture && !asTable ? (
          <WordButton quiet={!isFiled} disabled={saving} onClick={fileToVault}>
            {saving ? (
              "SAVING…"
            ) : isFiled ? (
              <>
                SAVED <SignGlyph sign="check" size={10} />
              </>
            ) : (
              "SAVE TO VAULT"
            )}
          </WordButton>
        ) : null}
      </div>
      {filed === spec ? <Outcome told={told} /> : null}
      <CardSource>{sourceLine(spec)}</CardSource>
      {enlarged ? (
        <Dialog
          label={`${spec.title || "Chart"}, full size`}
          title={null}
          width={1200}
          onClose={() => setEnlarged(false)}
        >
          <DrawableChart
            full
            spec={spec}
            givesPicture={givesPicture}
            height={Math.max(360, Math.round(window.innerHeight * 0.62))}
            onClose={() => setEnlarged(false)}
          />
        </Dialog>
      ) : null}
    </Card>
  );
}
