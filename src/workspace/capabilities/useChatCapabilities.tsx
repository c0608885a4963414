/*
 * Binds a conversation's capabilities to React: it builds them for a session and thread, enters
 * the current conversation, and subscribes to their catalog and filters. The caller gets these
 * back with the panel views and the suggested commands. A new token or thread builds everything
 * anew, while a new conversation id within the same thread keeps an open operation.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useSyncExternalStore } from "react";
import type { AiSurface } from "../../chat/stream/aiStreamTypes";
import type { HouseMode } from "../../session/houseMode";
import { getStoredToken } from "../../session/sessionStore";
import { hear } from "../../shell/houseEvents";
import { lazyView } from "../../ui/lazy/lazyView";
import type { PanelCustomViews } from "../splitView/panelCommand";
import { type CapabilityHost, type ChatCapabilities, createChatCapabilities } from "./chatCapabilities";
import { suggestedCapabilityCommands } from "./matching/suggestedCapabilityCommands";

/**
 * Both panels are loaded by dynamic import, apart from this module.
 */
const ChatCapabilityPanel = lazyView(async () => (await import("./ChatCapabilityPanel")).ChatCapabilityPanel);
const ActionHistory = lazyView(async () => (await import("./ActionHistory")).ActionHistory);

/** The open operation, as it changes. */
function OpenReceipt({ capabilities: { operation, decide, openRecord } }: { capabilities: ChatCapabilities }) {
  const { receipt, deciding, error } = useSyncExternalStore(operation.subscribe, operation.get);
  return (
    <ChatCapabilityPanel
      operation={receipt}
      busy={deciding}
      error={error}
      onDecide={(verdict) => void decide(verdict)}
      onOpenRecord={openRecord}
    />
  );
}

/**
 * Defined outside the hook so that it stays the same function; a new one on each render would make
 * React subscribe again.
 */
const onRenewal = (changed: () => void) => hear("zq:session-restored", changed);

interface ChatCapabilitiesOptions extends CapabilityHost {
  conversationId?: string;
  /** Where the conversation goes on when the House keeps it under another id. */
  thread?: string;
  surface?: AiSurface;
  houseMode?: HouseMode;
}

/** What the open conversation can do with the House's capabilities. Another session begins anew, as another conversation does. */
export function useChatCapabilities({
  conversationId = "",
  thread = conversationId,
  surface,
  houseMode = "real_estate",
  ...host
}: ChatCapabilitiesOptions) {
  const { nativePanels } = host;
  const token = useSyncExternalStore(onRenewal, getStoredToken);
  // The callbacks may be new on every render. Reading them through a ref lets the capabilities
  // call the latest ones without being rebuilt, which would lose the open operation.
  const given = useRef<CapabilityHost>(host);
  useLayoutEffect(() => {
    given.current = host;
  });
  // `conversationId` is left out on purpose: going from C-1 to C-2 under thread TH-1 keeps the
  // instance. Without a `thread` the id stands in for it, and then a new id does rebuild.
  const capabilities = useMemo(
    () => createChatCapabilities({ token, thread, surface, houseMode }, () => given.current),
    [token, thread, surface, houseMode],
  );
  // Runs again for a new instance or a new id; what `enter` returns is handed to React as the
  // effect's cleanup.
  useEffect(() => capabilities.enter(conversationId), [capabilities, conversationId]);

  const catalog = useSyncExternalStore(capabilities.catalog.subscribe, capabilities.catalog.get);
  const panelFilters = useSyncExternalStore(capabilities.panelFilters.subscribe, capabilities.panelFilters.get);
  /** The panels that belong to the conversation's operations. */
  const views = useMemo<PanelCustomViews>(
    () => ({
      chat_operation: () => <OpenReceipt capabilities={capabilities} />,
      // `seq` as the key remounts the history at each opening, so it is read again rather than
      // shown as it was.
      chat_operations: ({ seq }) => (
        <ActionHistory key={seq} conversationId={conversationId} onOpen={capabilities.openReceipt} />
      ),
    }),
    [capabilities, conversationId],
  );
  /** What the member can ask for, each with words that do. */
  const commands = useMemo(
    () => (catalog ? suggestedCapabilityCommands(catalog, nativePanels, houseMode) : []),
    [catalog, nativePanels, houseMode],
  );
  return { capabilities, panelFilters, views, commands };
}
