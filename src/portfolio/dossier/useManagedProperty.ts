/*
 * Loads one property by its id and bundles the record with the actions on it. Apart from
 * `dispose`, the actions go through `change`, which sends the request, merges the reply into the
 * loaded record and then lets the form close. They share one `useAction`, so `busy` and `told`
 * speak for whichever action ran last.
 */
import { useEffect, useState } from "react";
import { readAgainAfter, requireSeen } from "../../session/actions/readAgainAfter";
import { useAction } from "../../session/actions/useAction";
import { useHouseRecords } from "../../session/loading/houseRecords";
import type { ReplyRecord } from "../../session/requests/replyFields";
import { managedProperty, sellHolding, tellBookChanged } from "../book/managedBook";
import { type PropertyLease, type SpaMilestone, withChanges } from "../book/managedPropertyRecords";
import { clientRealEstateApi } from "../book/realEstateApi";

const TOLD_MS = 3000;

/** One holding, and what can be done with it. Each action tells how it ended. */
export function useManagedProperty(id: string) {
  const { answer, error, loading, reload } = useHouseRecords(managedProperty, id, {
    otherwise: "Failed to load property dossier.",
    anew: true,
  });
  const { run, busy, told, clear } = useAction();
  // Kept apart from `busy`, which is shared, so that a valuation refresh can be told from other
  // work.
  const [isRefreshing, setRefreshing] = useState(false);
  // Only success messages are timed; a failure gets no timer here. The cleanup stops the old timer
  // when a new message comes, which would otherwise be wiped too early.
  useEffect(() => {
    if (!told.done) return;
    const timer = setTimeout(clear, TOLD_MS);
    return () => clearTimeout(timer);
  }, [told, clear]);

  /** A change of the record, which the reply says in part or whole. `after` closes the form that it came from. */
  const change = (act: () => Promise<ReplyRecord>, done: string, otherwise: string, after?: () => void) =>
    run(
      () =>
        readAgainAfter(async () => {
          // If the request fails, nothing below runs: the record stays as it was and the form
          // stays open.
          const reply = await act();
          if (answer) managedProperty.change(id, (now) => withChanges(now, reply));
          after?.();
          return done;
        }, tellBookChanged),
      otherwise,
    );

  return {
    property: answer,
    loading,
    busy,
    isRefreshing,
    told,
    error,
    reload,
    refreshDldValuation: () =>
      change(
        () => {
          setRefreshing(true);
          return clientRealEstateApi.refreshValuation(id).finally(() => setRefreshing(false));
        },
        "DLD Valuation model updated with latest registered transactions.",
        "Failed to refresh DLD valuation.",
      ),
    recordLease: (lease: PropertyLease, after: () => void) =>
      change(
        async () => {
          // The following lease counts before the current one, and an empty object stands for
          // none. Without an argument it looks at the record this page shows.
          const lastOf = (home = answer) => home?.next_lease ?? home?.lease_info ?? {};
          // Compares a fresh reading with what the page showed before anything is sent. If this
          // throws, `createLease` is not reached.
          requireSeen(lastOf(await managedProperty.read(id)), lastOf(), lease);
          return clientRealEstateApi.createLease(id, lease);
        },
        "Ejari Tenancy lease recorded successfully.",
        "Failed to record lease.",
        after,
      ),
    addSpaMilestone: (milestone: Omit<SpaMilestone, "id" | "paid_at">, after: () => void) =>
      change(
        () => clientRealEstateApi.addMilestone(id, milestone),
        "SPA payment milestone registered.",
        "Failed to record milestone.",
        after,
      ),
    // Takes the id of the milestone, not of the property. The time of payment is the moment of the
    // click by the browser's clock, in UTC.
    markMilestonePaid: (milestone: string) =>
      change(
        () => clientRealEstateApi.updateMilestone(milestone, { status: "paid", paid_at: new Date().toISOString() }),
        "Milestone marked as paid.",
        "Failed to update milestone.",
      ),
    // `category` comes after the spread, so the merged record reads "completed" whatever the reply
    // says.
    transitionToCompleted: () =>
      change(
        async () => ({
          ...(await clientRealEstateApi.updateProperty(id, { transition_to_completed: true })),
          category: "completed",
        }),
        "Asset transitioned to Completed managed portfolio status.",
        "Failed to transition asset.",
      ),
    // Calls `run` directly, so no reply is merged into the record here.
    dispose: () =>
      run(async () => {
        await sellHolding(id);
        return "The House has taken up this sale. It stands under House Acquisitions & Disposals.";
      }, "The House could not take up this sale."),
  };
}

export type ManagedPropertyState = ReturnType<typeof useManagedProperty>;
