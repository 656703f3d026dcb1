import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { useSyncExternalStore } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { createResponseOrder } from "@/lib/loading/response-order";

type ThisPc = NonNullable<NonNullable<ReturnType<typeof desktopBridge>>["localComputer"]>;

/** The latest status, and the bridge that it came from. Kept while nobody subscribes, so that a new screen has it. */
let latest: { readonly from: ThisPc; readonly status: LocalComputerStatus } | undefined;
let stopFollowing: (() => void) | undefined;
const listeners = new Set<() => void>();

/** The status of this computer as a place for bots to work. Null without the desktop shell, and until it responds. */
export function useLocalComputerStatus(): LocalComputerStatus | null {
  return useSyncExternalStore(subscribe, currentStatus);
}

function currentStatus(): LocalComputerStatus | null {
  return latest && latest.from === desktopBridge()?.localComputer ? latest.status : null;
}

function subscribe(changed: () => void): () => void {
  listeners.add(changed);
  stopFollowing ??= follow();
  return () => {
    listeners.delete(changed);
    if (listeners.size > 0) return;
    stopFollowing?.();
    stopFollowing = undefined;
  };
}

function follow(): (() => void) | undefined {
  const from = desktopBridge()?.localComputer;
  if (!from) return undefined;
  const order = createResponseOrder();
  const isCurrent = order.begin();
  const publish = (status: LocalComputerStatus) => {
    latest = { from, status };
    for (const changed of listeners) changed();
  };
  const unsubscribe = from.onState((status) => {
    order.supersede();
    publish(status);
  });
  from.status().then(
    (status) => {
      if (isCurrent()) publish(status);
    },
    (error: unknown) => console.warn("[orvane computer] this computer's status could not be read:", error),
  );
  return () => {
    order.supersede();
    unsubscribe();
  };
}

const CONNECTION_LABELS: Readonly<Record<string, string>> = {
  connected: "Connected",
  connecting: "Connecting…",
  offline: "Offline",
  rejected: "Needs reconnecting",
  replaced: "Connected from another window",
};

/** What keeps bots from working on this computer; null if it is connected and not stopped. */
export function localConnectionStatus({
  stopping,
  stopConfirmed,
  inputsReleased,
  halted,
  connection,
}: Pick<LocalComputerStatus, "stopping" | "stopConfirmed" | "inputsReleased" | "halted" | "connection">):
  | string
  | null {
  if (stopping) return "Stopping…";
  if (stopConfirmed === false) {
    return inputsReleased ? "Stop could not be confirmed" : "Stop could not be confirmed — check for held keys";
  }
  if (halted) return "Stopped on this computer";
  return connection === "connected" ? null : (CONNECTION_LABELS[connection] ?? connection);
}

/** The global shortcut that stops all work of bots on this computer, for display. */
export function stopShortcutText({ stopShortcut }: Pick<LocalComputerStatus, "stopShortcut">): string {
  return stopShortcut.replace("CommandOrControl", "Ctrl");
}
