import type { UpdaterState } from "@shared/bridge";
import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";

/** The desktop updater's state. Undefined if there is no updater, and before its first report. */
export function useUpdaterState(): UpdaterState | undefined {
  const [state, setState] = useState<UpdaterState>();
  useEffect(() => desktopBridge()?.updater?.onState(setState), []);
  return state;
}

/** Why an idle updater cannot check for new versions, such as in a development run. Undefined if it can. */
export function updateCheckProblem(message: string | undefined): string | undefined {
  return message && message !== "up-to-date" ? message : undefined;
}

/** Whether the user must finish the installation with a terminal command, instead of by restarting the app. */
export function installsInTerminal({ installMode }: Pick<UpdaterState, "installMode">): boolean {
  return installMode === "handoff";
}
