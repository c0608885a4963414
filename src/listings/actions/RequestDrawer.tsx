import type { ComponentProps, ReactNode } from "react";
import { useFocusKept } from "../../ui/focus/useFocusKept";
import { WordButton } from "../../ui/primitives/WordButton";
import { BuyerStatus } from "./BuyerStatus";
import { Drawer } from "./Drawer";
import styles from "./ListingActionCenter.module.css";
import type { BuyerRequest } from "./useBuyerRequest";

interface RequestDrawerProps extends ComponentProps<typeof Drawer> {
  request: BuyerRequest;
  /** Stands below the confirmation. */
  sent?: ReactNode;
  /** Names the button that begins another request. */
  another: string;
  onAnother?: () => void;
}

/** A drawer whose confirmation takes the form's place: what has been sent doesn't go out twice. */
export function RequestDrawer({ request, sent, another, onAnother, children, ...drawer }: RequestDrawerProps) {
  const isSent = Boolean(request.told.done);
  const place = useFocusKept<HTMLDivElement>(isSent);
  return (
    <Drawer {...drawer}>
      <div ref={place} tabIndex={-1} className={styles.request}>
        {isSent ? null : children}
        <BuyerStatus request={request} />
        {isSent ? (
          <>
            {sent}
            <div>
              <WordButton
                onClick={() => {
                  onAnother?.();
                  request.clear();
                }}
              >
                {another}
              </WordButton>
            </div>
          </>
        ) : null}
      </div>
    </Drawer>
  );
}
