import { useState } from "react";
import type { ClientProfile } from "../../session/clientProfile";
import { firstId, type ReplyRecord } from "../../session/replyFields";
import { raise } from "../../shell/houseEvents";
import { DisposalForm } from "./DisposalForm";
import { sellDraftOf } from "./disposalIntake";

interface DisposalFormPanelProps {
  client: Pick<ClientProfile, "id">;
  /** What asked for the form, with the draft that it begins with. */
  command?: ReplyRecord;
}

/** The form beside the conversation. From there a recorded sale leads to its dossier. */
export function DisposalFormPanel({ client, command = {} }: DisposalFormPanelProps) {
  /** Counts the forms that are done with: the next one begins anew. */
  const [done, setDone] = useState(0);
  const draft = sellDraftOf(command);
  const finish = () => setDone((count) => count + 1);
  return (
    <DisposalForm
      // The same draft asked for again is the one that is being written.
      key={`${done} ${JSON.stringify(draft)}`}
      embedded
      client={client}
      prefill={draft}
      onClose={() => {
        finish();
        raise("zq:panel-close", undefined);
      }}
      onSubmitted={(sale) => {
        finish();
        raise("zq:open-panel", { id: "requirements", title: "My Requirements", entity_id: firstId(sale, "id") });
      }}
    />
  );
}
