/*
 * Takes secured supply into the book and offers it to clients whose interests fit. On one side an
 * officer describes a deal, may have the House draft title, basis and class, and feeds the result
 * into the inventory. On the other each item lists its matches, and moves from verification to a
 * push to a recorded request. The two sides share only the book: a fed item appears in the list
 * because both read the same record.
 */
import { Choice } from "../../../ui/fields/Choice";
import { TextAreaField, TextField } from "../../../ui/fields/Field";
import { useFocusKept } from "../../../ui/focus/useFocusKept";
import { Part } from "../../../ui/panels/Part";
import { FactLine, factLine } from "../../../ui/primitives/FactLine";
import { PortalButton } from "../../../ui/primitives/PortalButton";
import { StatusChip } from "../../../ui/primitives/StatusChip";
import type { BookRecord, InventoryItem } from "../bookRecords";
import { goToScreen } from "../deskAddress";
import { type DeskBook, requestInventory } from "../deskBook";
import { addressOfSection } from "../TheDesk";
import { useBook, useWritten } from "../useBook";
import { useDraftRun } from "../useDraftRun";
import { filledIn, structureSupply } from "./structureSupply";
import styles from "./supply.module.css";
import { feedInventory, pushTo, verifyInventory } from "./supplyActions";
import { matchingClients } from "./supplyMatching";

/**
 * These ids are the classes that `readStructured` lets through. It turns "development" into
 * "offplan", so a draft cannot choose a class that has no button here.
 */
const CLASSES = ["property", "land", "offplan"].map((id) => ({ id, label: id.toUpperCase() }));
/**
 * An item with this status shows the verify button in place of its matches. `verifyInventory` sets
 * it to "MATCHING", which brings up the list.
 */
const PENDING = "VERIFICATION PENDING";
const USUAL_BASIS = "Secured below market";
const NO_WORDS = { title: "", basis: "" };
/**
 * The empty form. `drafted` remembers what the House wrote last, which is how `filledIn` tells its
 * words from the officer's.
 */
const NOTHING = { ...NO_WORDS, described: "", preview: "", cls: "property", drafted: NO_WORDS };
const SUPPLY = "supply";

/** Where what the House has secured enters its supply, and finds its client. */
export function IntelSupplyDesk({ book }: { book: DeskBook }) {
  const inventory = useBook(book, (record) => record.inventory);
  const clients = useBook(book, (record) => record.clients);
  return (
    <div className={styles.halves}>
      <Intake book={book} />
      <Part title="Live inventory · match & push">
        {inventory.map((item) => (
          <Item key={item.id} book={book} item={item} clients={clients} />
        ))}
      </Part>
    </div>
  );
}

function Intake({ book }: { book: DeskBook }) {
  const [{ described, preview, title, cls, basis }, write] = useWritten(book, SUPPLY, NOTHING);
  // Merges into the form as it is at the time of writing, so words arriving from a draft do not
  // undo what is typed meanwhile.
  const change = (changes: Partial<typeof NOTHING>) => void write((now) => ({ ...now, ...changes }));
  const { running, start } = useDraftRun(book, SUPPLY);

  const generate = () =>
    start(SUPPLY, async () => {
      // Words of an earlier draft that broke off are still shown, and have to go before new ones
      // arrive.
      change({ preview: "" });
      // On success the preview is emptied before this resolves. On failure it stays, and the
      // description itself comes back, cut to 80 characters as basis and 44 as title.
      const found = await structureSupply(described, (words) => change({ preview: words }));
      // Uses the form of now, not that of the click. A field is replaced if it is blank or still
      // equals the last draft: "Marsa" becomes "Marsa Tower", but an edited "Marsa, block B"
      // stays.
      write((now) => filledIn(now, found));
    });
  const feed = () => {
    feedInventory(book, title.trim(), cls, basis.trim() || USUAL_BASIS);
    // `drafted` must be emptied too: a later draft that finds no title would otherwise bring back
    // the title of the item just fed. Description and class stay.
    change({ ...NO_WORDS, drafted: NO_WORDS });
  };
  return (
    <Part title="Feed a deal · Intel intake">
      <p className={styles.quiet}>
        Secured supply enters here — single assets or project allocations. Matched before any external sourcing.
      </p>
      <TextAreaField
        label="Description"
        labelHidden
        rows={3}
        value={described}
        placeholder='Describe the deal — "secured 12 units at Marsa launch, 11 under list, handover Q3" — the House structures it'
        onChange={({ target }) => change({ described: target.value })}
      />
      <div className={styles.acts}>
        <PortalButton disabled={running !== "" || !described.trim()} onClick={generate}>
          {running ? "Structuring…" : "Generate with the House"}
        </PortalButton>
      </div>
      {running || preview ? (
        <p aria-live="polite" aria-busy={running !== ""} className={styles.preview}>
          {preview}
          {running ? "▍" : null}
        </p>
      ) : null}
      <TextField
        label="Asset / allocation title"
        value={title}
        onChange={({ target }) => change({ title: target.value })}
      />
      <Choice label="Asset class" choices={CLASSES} chosen={cls} onChoose={(chosen) => change({ cls: chosen })} />
      <TextField
        label="Acquisition basis · e.g. launch −11%"
        value={basis}
        onChange={({ target }) => change({ basis: target.value })}
      />
      <div className={styles.acts}>
        <PortalButton primary disabled={!title.trim()} onClick={feed}>
          Feed into Intel
        </PortalButton>
      </div>
    </Part>
  );
}

/**
 * A requested item is known by its deal: for INV-91 and CL-001, a deal of that client whose asset
 * is "INV-91-a". The suffix must match the one given when the deal is made, or the request button
 * would stay.
 */
const isRequested = (deals: BookRecord["deals"], { id }: InventoryItem, clientId: string) =>
  deals.some((deal) => deal.clientId === clientId && deal.asset.id === `${id}-a`);

interface ItemProps {
  book: DeskBook;
  item: InventoryItem;
  clients: BookRecord["clients"];
}

function Item({ book, item, clients }: ItemProps) {
  const { id, kind, title, basis, units, status, pushed } = item;
  // Read here so that the request button goes once the client has a deal for this item.
  const deals = useBook(book, (record) => record.deals);
  // The key changes when a press alters the item, as from "MATCHING" to "LIVECL-001" after a first
  // push. The pressed button is gone by then, and the section's `tabIndex` of -1 lets it take the
  // focus instead.
  const place = useFocusKept<HTMLElement>(status + pushed);
  const request = (clientId: string) => {
    // The request is written before the screen changes, so the messages opened for this client
    // come after it.
    requestInventory(book, clientId, item);
    goToScreen(`${addressOfSection("messages")}?client=${encodeURIComponent(clientId)}`);
  };
  return (
    <section ref={place} tabIndex={-1} aria-label={title} className={styles.item}>
      <p className={styles.line}>
        <span className={styles.id}>{id}</span>
        <StatusChip tone="dim">{kind}</StatusChip>
        <StatusChip tone={status === "LIVE" ? "green" : "amber"}>{status}</StatusChip>
      </p>
      <p className={styles.title}>{title}</p>
      <p className={styles.quiet}>
        <FactLine>{factLine([basis, `${units} ${units > 1 ? "units" : "unit"}`])}</FactLine>
      </p>
      {status === PENDING ? (
        <>
          <p className={styles.quiet}>Client consignment — independent authentication required before matching.</p>
          <div className={styles.acts}>
            <PortalButton small onClick={() => verifyInventory(book, id)}>
              Verify · authentication passed
            </PortalButton>
          </div>
        </>
      ) : (
        <ul className={styles.matches}>
          {matchingClients(item, clients).map(({ client, score }) => (
            <li key={client.id}>
              <span className={styles.client}>
                {client.name}
                <small>{factLine([`Tier ${client.tier ?? "—"}`, client.kyc])}</small>
              </span>
              <span className={score > 0.8 ? styles.good : styles.fair}>{score.toFixed(2)}</span>
              {pushed.includes(client.id) ? (
                <>
                  <StatusChip tone="green">PUSHED</StatusChip>
                  {isRequested(deals, item, client.id) ? null : (
                    <PortalButton
                      small
                      aria-label={`Record their request: ${client.name}`}
                      onClick={() => request(client.id)}
                    >
                      Record their request
                    </PortalButton>
                  )}
                </>
              ) : (
                <PortalButton small aria-label={`Push to ${client.name}`} onClick={() => pushTo(book, id, client.id)}>
                  Push
                </PortalButton>
              )}
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
