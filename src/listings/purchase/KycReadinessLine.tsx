/*
 * Turns the outcome of loading a buyer's KYC file into one status sentence. A single state word is
 * worked out first and then picks the wording, the data-state attribute and whether the button to
 * the account's KYC is there.
 */
import type { Loaded } from "../../session/loading/useLoaded";
import { WordButton } from "../../ui/primitives/WordButton";
import { type KycDocumentFile, kycReadinessLines } from "../../vault/kyc/kycRecords";
import { openAccountKyc } from "../../vault/kyc/kycRequests";
import styles from "./BuyPropertyDrawer.module.css";

/** Whether a buyer's papers are ready for a contract. They may ask to buy either way. */
export function KycReadinessLine({ kyc: { answer, error } }: { kyc: Loaded<KycDocumentFile> }) {
  // The order matters: an answer counts before an error, so an error beside an answer isn't shown.
  // An answer without readiness falls to "lacking", and "checking" is left for when neither has
  // come.
  const state = answer?.readiness?.ready ? "ready" : answer ? "lacking" : error ? "unreadable" : "checking";
  return (
    <p role="status" className={styles.kyc} data-state={state} data-testid="buy-kyc-readiness">
      {state === "checking" ? "Checking your KYC file…" : null}
      {state === "unreadable"
        ? "KYC status could not be read right now — you may still submit your Buy Request."
        : null}
      {state === "ready" ? "KYC Verified on File — will be reused automatically." : null}
      {state === "lacking" ? (
        <>
          Action needed before contract signing:{" "}
          {kycReadinessLines(answer?.readiness).join(" · ") || "Passport / Corporate KYC missing or expired"} — you may
          still submit your Buy Request now.{" "}
          <WordButton data-testid="buy-open-account-kyc" onClick={openAccountKyc}>
            Open Account KYC
          </WordButton>
        </>
      ) : null}
    </p>
  );
}
