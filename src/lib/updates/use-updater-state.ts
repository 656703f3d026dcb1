import type { UpdaterState } from "@shared/bridge";
import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";

/** The desktop updater's state. Undefined without an updater, and before its first report. */
export function useUpdaterState(): UpdaterState | undefined {
  const [state, setState] = useState<UpdaterState>();
  useEffect(() => desktopBridge()?.updater?.onState(setState), []);
  return state;
}

/** Why an idle updater cannot tell whether the app is the latest, such as in a development run. */
export function idleReason(message: string | undefined): string | undefined {
  return message && message !== "up-to-date" ? message : undefined;
}

/** Whether the user finishes the installation with a command in a terminal, instead of by a restart. */
export function usesTerminal({ installMode }: Pick<UpdaterState, "installMode">): boolean {
  return installMode === "handoff";
}
