import type { LocalComputerStatus } from "@shared/bridge/local-computer";
import { useSyncExternalStore } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { createResponseOrder } from "@/lib/loading/response-order";
import { Observable } from "@/lib/observable/observable";
import { statusForUser } from "./status-for-user";

type ThisPc = NonNullable<NonNullable<ReturnType<typeof desktopBridge>>["localComputer"]>;

/**
 * The latest status, with the bridge that reported it. It is kept while there are no subscribers, so that a new screen
 * can show it immediately.
 */
const latest = new Observable<{ readonly from?: ThisPc; readonly status: LocalComputerStatus | null }>({
  status: null,
});
let stopFollowing: (() => void) | undefined;

/** Whether and how bots can work on this computer. Null without the desktop shell, and until the shell responds. */
export function useLocalComputerStatus(): LocalComputerStatus | null {
  return useSyncExternalStore(subscribe, currentStatus);
}

function currentStatus(): LocalComputerStatus | null {
  const { from, status } = latest.get();
  return from === desktopBridge()?.localComputer ? status : null;
}

function subscribe(changed: () => void): () => void {
  const unsubscribe = latest.subscribe(changed);
  stopFollowing ??= followShellStatus();
  return () => {
    unsubscribe();
    if (latest.isObserved) return;
    stopFollowing?.();
    stopFollowing = undefined;
  };
}

function followShellStatus(): (() => void) | undefined {
  const from = desktopBridge()?.localComputer;
  if (!from) return undefined;
  const order = createResponseOrder();
  const isCurrent = order.beginRequest();
  const publishStatus = (status: LocalComputerStatus) => latest.change({ from, status: statusForUser(status) });
  const unsubscribe = from.onState((status) => {
    order.supersedeRequests();
    publishStatus(status);
  });
  from.status().then(
    (status) => {
      if (isCurrent()) publishStatus(status);
    },
    (error: unknown) => console.warn("[orvane computer] this computer's status could not be read:", error),
  );
  return () => {
    order.supersedeRequests();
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

/** Why bots cannot work on this computer; null if it is connected and not stopped. */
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

/** The label of the global shortcut that stops all work of bots on this computer. */
export function stopShortcutText({ stopShortcut }: Pick<LocalComputerStatus, "stopShortcut">): string {
  return stopShortcut.replace("CommandOrControl", "Ctrl");
}
