import type { ComponentProps, ReactNode } from "react";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { WordButton } from "../../ui/primitives/WordButton";
import { BuyerStatus } from "./BuyerStatus";
import { Drawer } from "./Drawer";
import styles from "./ListingActionCenter.module.css";
import { ListingInterestStatus } from "./ListingInterestStatus";
import type { ListingInterest } from "./listingInterest";
import type { BuyerRequest } from "./useBuyerRequest";

interface RequestDrawerProps extends ComponentProps<typeof Drawer> {
  request: BuyerRequest;
  /** How the member stands towards the home by now: it takes the confirmation's place once that has moved on. */
  interest: ListingInterest | null;
  /** Stands below the confirmation. */
  sent?: ReactNode;
  /** Opens the drawer in which a question of the House is answered. */
  onAnswer?: () => void;
  /** Names the button that begins another request, where there can be one. */
  another: string | undefined;
}

/** A drawer whose confirmation takes the form's place: what has been sent doesn't go out twice. */
export function RequestDrawer(props: RequestDrawerProps) {
  const { request, interest, sent, onAnswer, another, children, ...drawer } = props;
  const { isSent, busy, told } = request;
  const place = useFocusKept<HTMLDivElement>(`${isSent} ${told.done} ${another}`);
  return (
    <Drawer {...drawer}>
      <div ref={place} tabIndex={-1} className={styles.request}>
        {isSent ? null : children}
        <BuyerStatus request={request} />
        {isSent ? (
          <>
            {told.done || busy ? sent : <ListingInterestStatus interest={interest} onAnswer={onAnswer} />}
            {another ? (
              <div>
                <WordButton disabled={busy} onClick={request.clear}>
                  {another}
                </WordButton>
              </div>
            ) : null}
          </>
        ) : null}
      </div>
    </Drawer>
  );
}
