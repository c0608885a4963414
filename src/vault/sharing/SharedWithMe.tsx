import { useState } from "react";
import { LoadedView } from "../../session/loading/LoadedView";
import { useLoaded } from "../../session/loading/useLoaded";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { LazyPart } from "../../ui/lazy/LazyPart";
import { lazyView } from "../../ui/lazy/lazyView";
import { PanelHead } from "../../ui/panels/PanelHead";
import { Tabs } from "../../ui/panels/Tabs";
import { ErrorStrip } from "../../ui/primitives/ErrorStrip";
import { FactLine, factLine } from "../../ui/primitives/FactLine";
import { StatusChip } from "../../ui/primitives/StatusChip";
import { WordButton } from "../../ui/primitives/WordButton";
import { formatDocDate, formatDocumentSize } from "../documents/documentFormat";
import type { ShareRecord } from "../documents/documentRecords";
import type { DocApi } from "../documents/documentsClient";
import { docApi } from "../sharedDocApi";
import { sharedFilesErrorText } from "./shareRules";
import styles from "./sharing.module.css";

const DocumentViewer = lazyView(async () => (await import("../documents/DocumentViewer")).DocumentViewer);

/** The House writes a day and a time with a blank between them, which not every browser reads. */
export const formatShareDate = (created: string) => {
  const shown = formatDocDate(created.replace(" ", "T"));
  return shown === created.replace(" ", "T") ? created : shown;
};

interface SharedWithMeProps {
  api?: DocApi;
  /** Opens a document in the host's own place. */
  onOpen?: (id: string) => void;
  compact?: boolean;
}

/** The documents that others shared with the member, and those that the member shared and may take back. */
export function SharedWithMe({ api = docApi, onOpen, compact = false }: SharedWithMeProps) {
  const [tab, setTab] = useState<"with" | "by">("with");
  const [opened, setOpened] = useState("");
  const [revoking, setRevoking] = useState<ReadonlySet<string>>(new Set());
  const [error, setError] = useState("");
  const isSent = tab === "by";
  const shares = useLoaded(
    tab,
    () =>
      (isSent ? api.sharedByMe() : api.sharedWithMe()).catch((failure) => {
        throw new Error(sharedFilesErrorText(failure));
      }),
    { onReturn: true },
  );

  const revoke = async (id: string) => {
    if (revoking.has(id)) return;
    setRevoking((ids) => new Set(ids).add(id));
    setError("");
    try {
      await api.revokeShare(id);
      await shares.reload();
    } catch (failure) {
      setError(sharedFilesErrorText(failure));
    }
    setRevoking((ids) => new Set([...ids].filter((each) => each !== id)));
  };

  return (
    <div className={compact ? undefined : styles.shared}>
      {compact ? null : <PanelHead title="Shared files" />}
      <Tabs
        label="Shared files"
        selected={tab}
        tabs={[
          { id: "with", label: "Shared with me" },
          { id: "by", label: "Shared by me" },
        ]}
        onSelect={(chosen) => {
          setTab(chosen);
          setError("");
        }}
      >
        <ErrorStrip>{error}</ErrorStrip>
        <LoadedView
          loaded={shares}
          loadingText="Loading shared files…"
          empty={isSent ? "You have not shared any files yet." : "Nothing has been shared with you yet."}
        >
          {(records) => (
            <ul className={styles.shares}>
              {records.map((share) => (
                <SharedFile
                  key={share.share_id}
                  share={share}
                  isSent={isSent}
                  revoking={revoking.has(share.share_id)}
                  onOpen={() => (onOpen ?? setOpened)(share.node_id)}
                  onRevoke={() => void revoke(share.share_id)}
                />
              ))}
            </ul>
          )}
        </LoadedView>
      </Tabs>
      {opened ? (
        <LazyPart>
          <DocumentViewer nodeId={opened} api={api} context={{ label: "Shared file" }} onClose={() => setOpened("")} />
        </LazyPart>
      ) : null}
    </div>
  );
}

interface SharedFileProps {
  share: ShareRecord;
  isSent: boolean;
  revoking: boolean;
  onOpen: () => void;
  onRevoke: () => void;
}

function SharedFile({ share, isSent, revoking, onOpen, onRevoke }: SharedFileProps) {
  const [who, about] = isSent ? [share.to_name, share.to_label] : [share.from_name, share.from_label];
  const row = useFocusKept<HTMLLIElement>(share.revoked_ts);
  const size = formatDocumentSize(share.size);
  const person = [`${isSent ? "To" : "From"} ${who || "—"}`, about, formatShareDate(share.created)];
  return (
    <li ref={row} tabIndex={-1} className={styles.share}>
      <p className={styles.name}>
        <b>{share.name || share.node_id}</b>
        {!isSent && share.ext ? <StatusChip tone="dim">{share.ext}</StatusChip> : null}
        {!isSent && size ? <StatusChip tone="dim">{size}</StatusChip> : null}
        {isSent && share.revoked_ts ? <StatusChip tone="red">Revoked</StatusChip> : null}
      </p>
      <small>
        <FactLine>{factLine(person)}</FactLine>
      </small>
      {share.note ? <p className={styles.written}>{share.note}</p> : null}
      <div className={styles.acts}>
        <WordButton onClick={onOpen}>Open</WordButton>
        {isSent && !share.revoked_ts ? (
          <WordButton quiet disabled={revoking} onClick={onRevoke}>
            {revoking ? "Revoking…" : "Revoke"}
          </WordButton>
        ) : null}
      </div>
    </li>
  );
}
