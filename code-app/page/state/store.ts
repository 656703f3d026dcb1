import type { Overview, ProviderEntry } from "@shared/code/daemon-protocol";
import type { CodeNews } from "@shared/code/news";
import type { CodeSession } from "@shared/code/session";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { useSyncExternalStore } from "react";
import type { DaemonClient } from "../../client/daemon-client";
import type { PhoneAccessState } from "../../desktop/phone-access/phone-access-state";
import { host } from "./host";
import { parseRoute, type Route, routePath } from "./route";

export interface Bot {
  readonly id: string;
  readonly name: string;
}

interface PageState {
  readonly route: Route;
  /** The daemon's client; undefined while it is not connected. */
  readonly client?: DaemonClient;
  readonly connectionError?: string;
  /** The last known projects and chats; undefined before the first connection. */
  readonly overview?: Overview;
  readonly serverId: string;
  readonly engines: readonly ProviderEntry[];
  readonly user?: CodeSession["user"];
  readonly bots: readonly Bot[];
  readonly bot?: Bot;
  /** Whether this page is a pop-out, which shows a single chat. */
  readonly isPopOut: boolean;
  /** The ids of the chats that are open in pop-outs. */
  readonly poppedOut: readonly string[];
  readonly phoneAccess?: PhoneAccessState;
  /** Failed operations. Each is listed until it is retried successfully or dismissed. */
  readonly failures: readonly Failure[];
}

interface Failure {
  /** Identifies the operation, so that retrying it replaces the failure. */
  readonly operation: string;
  readonly reason: string;
}

/** The storage key of the path of the last chat or project. */
const LAST_PATH_KEY = "last-path";
/** The failure of operations that need the daemon. It is dismissed once the daemon is connected. */
export const NOT_CONNECTED = "The daemon is not connected yet. Try again in a moment.";
/** The operation that opens a link of a reply. */
export const OPEN_LINK = "open link";

let state: PageState = {
  ...{ route: firstRoute(), serverId: "local", isPopOut: false },
  ...{ engines: [], bots: [], poppedOut: [], failures: [] },
};
const listeners = new Set<() => void>();

export function pageState(): PageState {
  return state;
}

export function updatePageState(change: Partial<PageState>): void {
  state = { ...state, ...change };
  for (const listener of listeners) listener();
}

export function usePageState(): PageState {
  return useSyncExternalStore(subscribe, pageState);
}

/** Navigates to a route. Replaces the history entry, because the iframe shares its history with the main page. */
export function navigate(route: Route): void {
  const path = routePath(route, state.serverId);
  history.replaceState(null, "", path);
  updatePageState({ route });
  dismissFailure(OPEN_LINK); // It concerns the chat that the user leaves.
  if (route.screen === "settings" || route.screen === "thread") return;
  try {
    localStorage.setItem(LAST_PATH_KEY, path);
  } catch {
    // The storage is full. After a restart, the page then opens an earlier chat or the first project.
  }
}

/**
 * Returns the route of the link that opens the page. Without one, returns the last chat or project, so that after a
 * restart the user's next message does not go to another project.
 */
function firstRoute(): Route {
  const lastPath = location.pathname === "/" && localStorage.getItem(LAST_PATH_KEY);
  return parseRoute(lastPath ? new URL(lastPath, location.origin) : location);
}

/**
 * Runs an action. If it fails, shows the error above every screen, also in the app's other modes. `operation`
 * identifies the action for a retry. Resolves to whether it succeeded.
 */
export async function runAction(action: () => Promise<unknown>, operation: string): Promise<boolean> {
  const isFromUser = document.hasFocus();
  dismissFailure(operation);
  try {
    await action();
    return true;
  } catch (error) {
    const reason = reasonOf(error);
    dismissFailure(operation);
    updatePageState({ failures: [...state.failures, { operation, reason }] });
    if (isFromUser && !document.hasFocus()) notifyMainApp({ title: "Orvane Code", body: reason });
    return false;
  }
}

/** Dismisses the failure of an operation. If `reason` is given, only a failure for that reason. */
export function dismissFailure(operation: string, reason?: string): void {
  const failures = state.failures.filter(
    (failure) => failure.operation !== operation || (reason !== undefined && failure.reason !== reason),
  );
  if (failures.length < state.failures.length) updatePageState({ failures });
}

/** Sends a notice to the main app, which shows it in every mode. */
export function notifyMainApp(news: CodeNews): void {
  host.invoke("orvane-host:news", news).catch(ignored("this page shows it too"));
}

export function requireDaemon(): DaemonClient {
  if (!state.client) throw new Error(NOT_CONNECTED);
  return state.client;
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
