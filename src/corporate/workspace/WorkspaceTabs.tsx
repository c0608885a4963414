/*
 * Draws the tab bar around whatever the workspace shows, and leaves the choice of tab to its
 * caller: `tab` comes in, `onSelect` goes out. The numbers on the labels come from the member's
 * books, so they follow these when they are read again. A launcher for meetings stands beside the
 * tabs.
 */
import type { ReactNode } from "react";
import { MeetingLauncher } from "../../meetings/launch/MeetingLauncher";
import { useHouseRecords } from "../../session/loading/houseRecords";
import { Tabs } from "../../ui/panels/Tabs";
import { DiamondGlyph } from "../../ui/primitives/DiamondGlyph";
import { HiddenText } from "../../ui/primitives/HiddenText";
import { corporateBooks, OWN_OFFICE } from "../books/corporateBooks";
import styles from "./WorkspaceTabs.module.css";

/**
 * The type is drawn from this list, and the workspace looks up the tab asked for in it, so a name
 * that isn't here opens nothing. A new id also needs its entry in the `tabs` below.
 */
export const WORKSPACE_TABS = ["build", "mandates", "proposals", "quotes", "projects"] as const;
export type WorkspaceTab = (typeof WORKSPACE_TABS)[number];

interface TabLabelProps {
  children: string;
  /** How many records it has; undefined before that is known. */
  count?: number;
  /** Something there awaits the member's answer. */
  awaited?: boolean;
}

/**
 * An unknown count shows no number, while a count of 0 shows its 0 and gives the whole label the
 * style for none. The diamond is explained in hidden text, for those who don't see it.
 */
const TabLabel = ({ children, count, awaited = false }: TabLabelProps) => (
  <span className={count === 0 ? styles.none : styles.some}>
    {children}
    {count === undefined ? null : <span className={styles.none}> {count}</span>}
    {awaited ? (
      <>
        <DiamondGlyph size={5} />
        <HiddenText>, awaits your answer</HiddenText>
      </>
    ) : null}
  </span>
);

interface WorkspaceTabsProps {
  tab: WorkspaceTab;
  onSelect: (tab: WorkspaceTab) => void;
  /** By what name others know the member in a meeting. */
  roleLabel?: string;
  /** What the tab shows. */
  children: ReactNode;
}

/** The Private Office's workspace: a project under way, and the member's books with how much each holds. */
export function WorkspaceTabs({ tab, onSelect, roleLabel, children }: WorkspaceTabsProps) {
  // Without an answer this is undefined and not an empty list, so that the label doesn't claim 0
  // before the book is read.
  const mandates = useHouseRecords(corporateBooks.mandates, OWN_OFFICE).answer;
  const proposals = useHouseRecords(corporateBooks.proposals, OWN_OFFICE).answer;
  const projects = useHouseRecords(corporateBooks.projects, OWN_OFFICE).answer;
  const isAwaited = proposals?.some(({ status }) => status === "sent");
  return (
    <Tabs
      label="Private Office"
      selected={tab}
      onSelect={onSelect}
      beside={<MeetingLauncher quiet hostName={roleLabel} />}
      tabs={[
        { id: "build", label: <TabLabel>BUILD A PROJECT</TabLabel> },
        { id: "mandates", label: <TabLabel count={mandates?.length}>MY PROJECTS</TabLabel> },
        {
          id: "proposals",
          label: (
            <TabLabel count={proposals?.length} awaited={isAwaited}>
              FROM THE HOUSE
            </TabLabel>
          ),
        },
        { id: "quotes", label: <TabLabel>QUOTES & PAYMENTS</TabLabel> },
        { id: "projects", label: <TabLabel count={projects?.length}>IN MOTION</TabLabel> },
      ]}
    >
      {children}
    </Tabs>
  );
}
