import { SignGlyph } from "../ui/primitives/SignGlyph";
import { GateButton, GateSection, GateWordmark } from "./gateViewKit";

export function DeskUnreachableScreen({ retry }: { retry: () => void }) {
  return (
    <>
      <GateWordmark />
      <GateSection label="Desk Unreachable" mark={<SignGlyph sign="warning" />}>
        <div role="alert">
          <p>The desk is unreachable right now.</p>
          <p>Your entry was not recorded. Please try again in a moment.</p>
        </div>
        <GateButton primary onClick={retry}>
          Retry
        </GateButton>
      </GateSection>
    </>
  );
}
