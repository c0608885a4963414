import { type KeyboardEvent, useState } from "react";
import { LoadedView } from "../../session/LoadedView";
import { Outcome } from "../../session/Outcome";
import { readAgainAfter } from "../../session/readAgainAfter";
import type { ReplyRecord } from "../../session/replyFields";
import { useAction } from "../../session/useAction";
import type { Loaded } from "../../session/useLoaded";
import { ConfirmBox } from "../../ui/ConfirmBox";
import { FactLine, factLine } from "../../ui/FactLine";
import { Part } from "../../ui/Part";
import { PORTAL_THEME } from "../../ui/palette";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { PortalButton } from "../../ui/primitives/PortalButton";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { formatRecordDate } from "../records/recordFormats";
import {
  lifecycleLabel,
  MANDATE_WORDS,
  type MandateListRow,
  mandateRows,
  openSteps,
  passes,
  STATE_FILTERS,
  type StateFilter,
  type TypeFilter,
} from "./mandateRows";
import { changeMandateStatus, type MandateStep } from "./mandateStatusRequests";
import styles from "./requirements.module.css";

type Rows = readonly ReplyRecord[];

interface MandateListSectionProps {
  purchases: Loaded<Rows>;
  disposals: Loaded<Rows>;
  onOpen: (mandate: MandateListRow) => void;
  /** Reads both lists again. */
  reload: () => Promise<void>;
}

/** All that the client has asked the House to buy and to sell. */
export function MandateListSection({ purchases, disposals, onOpen, reload }: MandateListSectionProps) {
  const [type, setType] = useState<TypeFilter>("all");
  const [state, setState] = useState<StateFilter>("all");
  const [asked, setAsked] = useState<{ id: string; step: MandateStep } | null>(null);
  const [changing, setChanging] = useState("");
  const { run, busy, told } = useAction();

  const rows = mandateRows(purchases.answer, disposals.answer);
  const counts = { purchase: purchases.answer?.length ?? 0, disposal: disposals.answer?.length ?? 0 };
  const types: [TypeFilter, string][] = [
    ["all", `All Mandates (${rows.length})`],
    ["purchase", `Purchase (${counts.purchase})`],
    ["disposal", `Disposal (${counts.disposal})`],
  ];
  // What could be read of one list shows while the other is missing, which is said.
  const hasAny = purchases.answer !== undefined || disposals.answer !== undefined;
  const error = purchases.error || disposals.error;
  const loaded: Loaded<MandateListRow[]> = {
    ...purchases,
    answer: hasAny ? rows.filter(passes(type, state)) : undefined,
    error: error && "Not all of your mandates could be read.",
    loading: purchases.loading || disposals.loading,
    notAllowed: purchases.notAllowed && disposals.notAllowed,
    reload,
  };

  const change = (row: MandateListRow, step: MandateStep) => {
    const otherwise = "The desk could not update the mandate status just now.";
    setChanging(row.id);
    run(
      () =>
        readAgainAfter(async () => {
          await changeMandateStatus(row.mandate_type, row.id, step, otherwise);
          setAsked(null);
          return undefined;
        }, reload),
      otherwise,
    );
  };

  return (
    <Part title="My Requirements · Purchase & Disposal Mandates" data-testid="client-my-requirements-panel">
      <div className={styles.filters}>
        {types.map(([key, label]) => (
          <WordButton
            key={key}
            quiet
            aria-pressed={type === key}
            onClick={() => setType(key)}
            data-testid={`mandate-filter-${key}`}
          >
            {label}
          </WordButton>
        ))}
        <span className={styles.gap} />
        {STATE_FILTERS.map(([key, label]) => (
          <WordButton
            key={key}
            quiet
            aria-pressed={state === key}
            onClick={() => setState(key)}
            data-testid={`mandate-status-filter-${key}`}
          >
            {label}
          </WordButton>
        ))}
      </div>
      <LoadedView
        loaded={loaded}
        loadingText="Consulting the record…"
        // Said only of what was read.
        isEmpty={(shown) => shown.length === 0 && !error && !loaded.loading}
        empty="No mandates match the selected filter — issue a Purchase or Disposal Mandate above or through Concierge chat."
      >
        {(shown) => (
          <ul className={styles.rows}>
            {shown.map((row) => {
              const isBusy = busy && changing === row.id;
              return (
                <li key={row.id}>
                  <MandateRow
                    row={row}
                    busy={isBusy}
                    onOpen={() => onOpen(row)}
                    onStep={(step) => (step === "activate" ? change(row, step) : setAsked({ id: row.id, step }))}
                  />
                  {asked?.id === row.id ? (
                    <ConfirmBox
                      danger={asked.step === "withdraw"}
                      confirmLabel={isBusy ? "Saving…" : "Confirm"}
                      busy={isBusy}
                      onCancel={() => setAsked(null)}
                      onConfirm={() => change(row, asked.step)}
                      data-testid={`mandate-row-confirm-${row.id}`}
                    >
                      {asked.step === "withdraw" ? `Confirm withdrawal of ${row.id}?` : `Pause ${row.id}?`}
                    </ConfirmBox>
                  ) : null}
                </li>
              );
            })}
          </ul>
        )}
      </LoadedView>
      <Outcome told={told} />
    </Part>
  );
}

interface MandateRowProps {
  row: MandateListRow;
  busy: boolean;
  onOpen: () => void;
  onStep: (step: MandateStep) => void;
}

function MandateRow({ row, busy, onOpen, onStep }: MandateRowProps) {
  const { id, mandate_type: type, lifecycle_state: state, summary, created, documents } = row;
  const { tag, tone } = MANDATE_WORDS[type];
  const { label, tone: chipTone } = lifecycleLabel(row);
  const labels = { activate: state === "draft" ? "Activate" : "Resume", pause: "Pause", withdraw: "Withdraw" };
  const idle = type === "disposal" ? PORTAL_THEME.amber : PORTAL_THEME.goldDim;
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
    event.preventDefault();
    onOpen();
  };
  return (
    <div className={styles.row} data-testid={`mandate-row-${id}`} data-mandate-type={type}>
      {/* biome-ignore lint/a11y/useSemanticElements: a button can't hold what stands beside it in the same line */}
      <div role="button" tabIndex={0} className={styles.opens} onClick={onOpen} onKeyDown={onKeyDown}>
        <DiamondGlyph size={6} color={state === "active" ? PORTAL_THEME.green : idle} />
        <div>
          <p className={styles.tag} data-tone={tone}>
            {tag}
          </p>
          <strong>{summary}</strong>
          <p className={styles.facts}>
            <FactLine>
              {factLine([
                id,
                `lodged ${formatRecordDate(created)}`,
                documents > 0 && `${documents} Vault doc${documents === 1 ? "" : "s"}`,
                "View dossier →",
              ])}
            </FactLine>
          </p>
        </div>
      </div>
      <div className={styles.steps}>
        <StatusChip tone={chipTone}>{label}</StatusChip>
        {openSteps(row).map((step) => (
          <PortalButton key={step} small danger={step === "withdraw"} disabled={busy} onClick={() => onStep(step)}>
            {labels[step]}
          </PortalButton>
        ))}
      </div>
    </div>
  );
}
